#pragma once

#include "services/LoginControl.h"
#include "services/ServiceHost.h"
#include "shell/FrameMgrFeature.h"

// The user's files that all main frames share.
class CUserFiles : public CFrameMgrFeature, public IUserFilesHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    // To the user's own folder and sections, or back to those of the machine. Where others lie already he chooses.
    void MoveUserSettings(CWnd* parent, bool toPerUser);
    // What it replaces is kept in the target's folder "Replaced".
    static bool CopyUserFolder(const CString& source, const CString& target);

    void LoadPageNumbers(const CString& folder) override;
    void ReloadMainConfiguration() override;
    void ReloadDefaults() override;
    void RebuildCommandBars() override;
    void RefreshColors() override; // the user has changed those of symbols or fields
    void ShowHKUpdateCommand(bool isOn) override;
    int EditSymbolLists(HWND owner, int listType) override;
    int EditTitles(HWND owner) override;
    std::unique_ptr<IAutoPlayList> CreateAutoPlayList() override;

private:
    void ReloadColorList1(); // of symbols, in all frames
    void ReloadColorList2(); // of fields

    void OnEditLists(UINT id);
    void OnUpdateSystem();
    void OnUpdateForUser(CCmdUI* command) { command->Enable(IsLoggedIn()); }

    DECLARE_MESSAGE_MAP()
};
