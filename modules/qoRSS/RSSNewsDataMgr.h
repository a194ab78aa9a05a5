#pragma once

#include "platform/text/string.h"

#include <vector>

// The user's choice of news providers, kept in "RSSNewsSetting.xml". For the thread with the windows.
class CRSSNewsDataMgr {
public:
    static CRSSNewsDataMgr& Instance();

    // False: the user may not use these news; the file then counts as missing.
    void SetAuthorizedExch(bool isAuthorized) { m_isAuthorized = isAuthorized; }
    bool GetAuthorizedExch() const { return m_isAuthorized; }
    bool InitFolderPath(const CString& folder);
    bool FindSettingXML() const;
    bool Load();
    bool Save() const;

    void SetRSSNewsSels(std::vector<CString> ids) { m_ids = std::move(ids); }
    const std::vector<CString>& GetRSSNewsSels() const { return m_ids; }

private:
    std::vector<CString> m_ids;
    CString m_path;
    bool m_isAuthorized = false;
};
