#pragma once

#include "shell/IMainFrame.h"

class CChildViewWnd;
class CDialog;
class CFeatureList;
class CFrameWnd;
class CPageViewWnd;
class CPaneWnd;
class CQOToolBar;
class CRegConfig;
class CXTPCommandBars;
enum FrameBar : UINT;

// What a tab of the main frame leads to; kind 0 can't be chosen.
enum WorkKind : int {
    WorkNone = 0,
    WorkQuotes = 1,
    WorkReports = 2,
    WorkTrade = 3,
    WorkWealth = 4, // to 6
};

// What a frame keeps from one start to the next, beside its bars.
struct FrameSettings {
    int ShowSync = 0;
    int ColorSet = 0;
    int ShowTickPane = 1;
    int MatchPage = 0;
    int FXOIPage = 0;
    int MatchColorSet = 0;
    int ShowBottomNewsBar = 0;
    int ShowMatchReporBar = 0;
    int Floaging = 0;
    int ShowEasyBar = 1;
    int ShowStatusBar = 1;
};

// A main frame as its features see it.
class IFeatureFrame : public IMainFrame {
public:
    enum DisplayMode { Normal, FullScreen, Bare };

    virtual const CFeatureList& GetFeatures() const = 0;
    virtual CFrameWnd& GetFrameWnd() = 0;
    virtual bool RunModal(CDialog& dialog) = 0; // true: IDOK; refused while another modal operation runs

    // Settings
    virtual CRegConfig* GetRegConfig() = 0;
    virtual CString GetSection() const = 0; // the user's own when he wants that, else that of the machine
    virtual FrameSettings& GetFrameSettings() = 0;

    // Bars and menus
    virtual CXTPCommandBars& GetBars() = 0;
    virtual CQOToolBar* GetFrameBar(FrameBar id) const = 0;
    virtual int GetDisplayMode() const = 0;
    virtual void SetDisplayMode(int mode) = 0;

    // Workspaces
    using IMainFrame::ActivateWorkspace;
    virtual int GetWorkspaceKind(int workspace) const = 0; // a WorkKind
    virtual void SwitchWorkspace(int workspace, bool redraws = true, bool locks = true) = 0; // as the user does
    virtual bool ActivateWorkspace(int workspace, bool redraws, bool locks) = 0;
    // While all frames are hidden no page rotates; a dialog that was opened meanwhile ends when they come back.
    virtual void SetFrameActive(bool isActive) = 0;
    virtual void CloseActivePageDialog() = 0; // before they are hidden

    // The page in view
    virtual CChildViewWnd* GetActiveContent() = 0;
    virtual CPageViewWnd* GetActivePageView() = 0;
    virtual CPaneWnd* GetActivePane() = 0;
    virtual bool SaveModifiedPages() = 0; // false: the user has cancelled

    // Addresses
    virtual bool CanOpenUrl(const CString& address) const = 0; // the program has what it leads to
    virtual bool OpenUrlInWorkspace(const CString& address, int workspace, int flags) = 0;
    // In the active workspace, and the recent pages forget what can't be opened; null: failed, and the user knows it,
    // unless it was asked quietly.
    virtual CqoDoc* OpenDocumentUrl(const CString& address, int flags) = 0;
    virtual CqoDoc* NewPageDocument(const CString& layout, bool isSystemLayout) = 0;
};

std::vector<IFeatureFrame*> GetFeatureFrames(); // in the order of their creation
std::vector<CqoDoc*> GetDocumentsOfAllFrames(); // those of pages
