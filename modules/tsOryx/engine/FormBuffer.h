#pragma once

#include "libs/broker/tsobj.h"

namespace oryx {

// Writes the form of one request: fields joined by "&", values in Big5 and URL-encoded.
class CFormBuffer {
public:
    // `stamp`: the time that the form carries and is proved with.
    CFormBuffer(CString clientText, CString stamp)
        : m_clientText(std::move(clientText))
        , m_stamp(std::move(stamp))
    {
        m_text.reserve(1024);
    }

    void SetSessionInfo(const TSTexts& userIds, const TSTexts& accountIds, const CString& loginInfo);
    // Who asks. Several accounts go as lists, with the password and source of the last one.
    void AddStandardFields(const TSAccounts& accounts, bool sendsPassword);
    void AddCAFields(const TSCARecord& ca);
    void AddParameters(const TSTexts& row); // p0, p1 ...
    void AddJoinedField(std::string_view name, const TSTexts& row); // values joined by "|"
    void AddField(std::string_view name, std::string_view value);

    std::string TakeText() { return std::move(m_text); }

private:
    std::string m_text;
    CString m_clientText;
    CString m_stamp;
    TSTexts m_userIds;
    TSTexts m_accountIds;
    CString m_loginInfo;
};

}
