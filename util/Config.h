#pragma once

#include "platform/afx.h"
#include "platform/xml/dom.h"

class CPaneData;

// The folders of the program and of its user. Results end without a separator.
class CConfig {
public:
    BOOL SetRoot();

    CString GetRootFolder() const { return m_root; }
    CString GetConfigFolder() const { return m_root + "\\Config"; }
    CString GetSystemFolder() const { return m_root + "\\System"; }
    CString GetWebTemplateFolder() const { return GetSystemFolder() + "\\WebTemplate"; }
    CString GetLogFolder() const { return m_root + "\\Log"; }

    CString GetUserRootFolder() const { return m_root + "\\User"; }
    CString GetUserFolder() const { return GetUserRootFolder() + GetUserSubFolder(TRUE); }
    CString GetUserFolder(const CString& user) const;
    CString GetUserFolder(int withName) const { return withName ? GetUserFolder() : GetUserRootFolder(); }
    CString GetUserDataFolder() const { return GetUserFolder() + "\\Data"; }
    CString GetUserPageFolder() const { return GetUserFolder() + "\\Page"; }
    CString GetUserLayoutFolder() const { return GetUserFolder() + "\\Layout"; }
    CString GetUserFavoriteFolder() const { return GetUserFolder() + "\\Favorite"; }
    CString GetUserRecentFolder() const { return GetUserFolder() + "\\Recent"; }
    CString GetRecentFolder() const { return GetUserRecentFolder(); }
    void CreateUserFolders() const;

    // Any id of the login service: each has a folder of its own, below that of all users.
    void SetUserFolderName(const CString& user);
    CString GetUserSubFolder(BOOL withBackslash) const
    {
        return withBackslash && !m_user.IsEmpty() ? "\\" + m_user : m_user;
    }

    CString NewTempFileName() const;
    // A delivered file named like the program wins over the resource library's copy.
    bool LoadMainConfigXml(XmlDocument& document) const;
    // The accounts that the fill-report panes of delivered pages share: one element "Page".
    bool LoadMatchReportXml(XmlDocument& document) const;
    bool SaveMatchReportXml(const XmlDocument& document) const;

private:
    CString GetMatchReportFile() const { return GetUserDataFolder() + "\\MatchReport.xml"; }

    CString m_root;
    CString m_user;
};

// The user's own folder, or the one for all users when settings aren't kept by account.
CString GetSettingsFolder();
