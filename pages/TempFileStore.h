#pragma once

#include "util/SqlCloth.h"

// Texts of pages that were left, for the way back, and of system pages that are being saved. Only for this run; one
// store, user-interface thread.
class CTempFileStore {
public:
    static CTempFileStore& Instance();

    bool InsertFile(const CString& key, CMemFile& file, CString& error);
    bool LoadFile(const CString& key, CMemFile& file, CString& error);
    bool UpdateFile(const CString& key, CMemFile& file, CString& error);
    bool DeleteFile(const CString& key, CString& error);

    bool Exists() const;
    bool DeleteStore();
    static CString GetDbName();
    static CString GetDbFolder();

private:
    bool Open();
    template <class Operation> bool Do(Operation&& operation) { return Open() && operation(); }

    CSqlCloth m_store;
    bool m_isOpen = false;
};
