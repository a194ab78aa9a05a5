#pragma once

#include "util/HttpDownload.h"

#include <vector>

// One of the firm's programs on this machine.
struct CAppMenuItem {
    struct Release {
        CString installDate;
        CString version;
    };

    CString id;
    CString name;
    CString executable;
    CString version;
    CString installDate;
    std::vector<Release> history; // before this version
    UINT command = 0; // none for this program itself
    UpgradeInfo upgrade;
    CString offeredVersion; // whole, while the one above may be cut

    bool HasUpdate() const { return *upgrade.address; }
    // Taken when it is newer than the installed and the offered one; an earlier download of the same goes on.
    void OfferUpdate(const CString& newVersion, const CString& language, const CString& address);
    void DropDownload(); // with the offer
    CString GetUpgradeFilePath() const; // in the folder of downloads
};

class CAppMenuMap {
public:
    static constexpr UINT FirstCommand = 1900;
    static constexpr UINT LastCommand = 1909;
    static constexpr UINT HelpOffset = 100; // a program's command less this shows its help

    void Load();
    const CAppMenuItem* Find(UINT command) const;
    std::vector<CAppMenuItem>& GetPrograms() { return m_items; }

private:
    std::vector<CAppMenuItem> m_items;
};
