/*
 * Gives tests concrete frames, managers and trade features for code that wants the interfaces; the
 * answers are null, false, zero or empty, apart from the frame's number. The classes don't know of
 * one another: the manager reports no frames even where a test has made a PlainMainFrame. A test
 * whose code must find its frame overrides GetMainFrameCount and GetMainFrame together.
 */
#pragma once

#include "shell/FeatureRoles.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"

// Owners of windows under test that have nothing and do nothing; a test overrides what it needs.

class PlainMainFrame : public IMainFrame {
public:
    CWnd* GetWnd() override { return nullptr; }
    // Places named for this frame begin with "frame 1/", apart from "frame 0/" for no frame. Two
    // of these frames share their places unless a test gives one another number.
    int FrameNumber() const override { return 1; }
    CColorSet* GetColorSet() override { return nullptr; }
    bool IsDispMode2() const override { return false; }
    bool IsShowSync() const override { return false; }
    void SetShowSync(bool) override { }
    void ShowCommandBars(bool) override { }
    void RefreshCommandUI() override { }
    CWnd* GetStatusBarWnd() override { return nullptr; }
    void SetStatusText(const CString&) override { }
    int GetCurrentWorkspace() const override { return 0; }
    bool ActivateWorkspace(int) override { return false; }
    bool IsInCurrentWorkspace(CWnd*) override { return false; }
    CString GetHomeAddress(int) const override { return {}; }
    CqoDoc* GetWorkspaceDoc(int) override { return nullptr; }
    CqoDoc* GetActiveDoc() override { return nullptr; }
    CqoView* GetActiveDocView() override { return nullptr; }
    bool DoesActivePaneTakeDelete() override { return false; }
    void FollowActivePane() override { }
    bool OpenUrl(const CString&, int) override { return false; }
};

// Interface must declare these functions as virtual, or the overrides don't compile. Further pure
// ones that it may have are left to the test.
template <class Interface> class PlainManager : public Interface {
public:
    CWnd* GetWnd() override { return nullptr; }
    // Loops over the frames, like the one in FindFrameOf, end before their first step.
    int GetMainFrameCount() const override { return 0; }
    IMainFrame* GetMainFrame(int) override { return nullptr; }
    BOOL SendToAllMainFrames(UINT, WPARAM, LPARAM, bool) override { return FALSE; }
    int ShowAppMessage(const CString&, CWnd*, UINT) override { return 0; }
    BOOL ShowModelessDialog(CDialog*, UINT) override { return FALSE; }
    // Returns at once, so no test hangs in a dialog. 0 is neither IDOK nor IDCANCEL.
    int RunModal(CDialog*) override { return 0; }
};
using PlainFrameMgr = PlainManager<IFrameMgr>;

// Takes the price of a click on a quote, and nothing else.
class PlainTradeFeature : public ITradeFeature {
public:
    bool SendPriceToTradePane(CStockKey*, double, int, bool) override { return false; }
    void OpenOrderDialog(COrder*) override { }
    void OnTradeViewShown(bool) override { }
};
