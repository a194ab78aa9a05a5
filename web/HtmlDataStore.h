#pragma once

#include "platform/text/string.h"

// Texts that pages keep from one run to the next.
class CHtmlDataStore {
public:
    static CHtmlDataStore OfUser(); // whoever that is now
    CHtmlDataStore(const CString& folder, const CString& name)
        : m_folder(folder)
        , m_file("HtmlData" + name + ".db")
    {
    }

    bool Read(const CString& key, CString& value) const; // false: nothing was ever stored
    bool Write(const CString& key, const CString& value) const;

private:
    CString m_folder;
    CString m_file;
};
