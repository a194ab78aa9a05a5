#pragma once

#include "platform/afx.h"

class CColorSet;
class CListID;
class COrder;
class CStockAttr;
class CStockKey;
class CToolMgr;
class CqoDoc;
class CqoView;
class IWVSymbolAlertInspector;

// A main frame as the windows inside it see it. Every operation has an answer for a frame that lacks the thing asked
// for: none, empty or false.
class IMainFrame {
public:
    virtual ~IMainFrame() = default;

    virtual CWnd* GetWnd() = 0;
    virtual int FrameNumber() const { return 0; }
    virtual CColorSet* GetColorSet() { return nullptr; }

    // Mode and display
    virtual int GetMode() const { return 0; } // 4 to 8 are special, 5 is trading
    virtual bool IsDispMode2() const { return false; }
    virtual bool IsShowSync() const { return false; }
    virtual void SetShowSync(bool show) { }
    virtual CString GetHomeAddress(int mode) const { return {}; }

    // Documents
    virtual CqoDoc* GetActiveDoc() { return nullptr; }
    virtual CqoView* GetActiveDocView() { return nullptr; }
    virtual bool IsInCurrentWorkspace(CWnd* window) { return false; }
    virtual bool DoesActivePaneTakeDelete() { return false; } // even from the symbol box
    virtual int GetActiveChildNo() const { return -1; }
    virtual CqoDoc* OpenNewPage(const CString& layout, int flag) { return nullptr; }
    // Workspaces 0 to 3 hold pages, 4 modules, 5 trading
    virtual int GetCurrentWorkspace() const { return -1; }
    virtual CqoDoc* GetWorkspaceDoc(int workspace) { return nullptr; }
    virtual bool ActivateWorkspace(int workspace) { return false; }
    virtual void OnTradeViewShown(bool isShown) { }
    // What the user answers; false: cancelled.
    virtual bool ShowPageSaveDialog(CString& path, bool& isSystemPage) { return false; }
    virtual bool ShowLayoutSaveDialog(CString& path) { return false; }
    virtual void AddRecentFile(CqoDoc* document) { }

    // Addresses: commands, modules, pages, web and help
    virtual bool OpenUrl(const CString& address, int flag = 0) { return false; }
    virtual void OpenUrlItem(int code, const CString& symbol) { }
    virtual void OpenSymbolChartPage(const CString& symbol, int kind, int cell = -1) {
    } // 1 trend, 0 technical analysis
    virtual bool OpenSymbol(const CString& symbol, int flag = 0) { return false; }

    // The symbol box and the frame's symbol
    virtual bool ParseSymbolInput(const CString& typed, CString& symbol) { return false; }
    virtual CString GetSymbolEditText() const { return {}; }
    virtual void SetSymbolBoxText(const CString& text, bool takesFocus = true, bool isRecorded = false) { }
    virtual void SetCurrentSymbol(const CString& symbol) { }
    virtual CString GetCurrentSymbolText() const { return {}; }
    virtual void SetCurrentSymbolText(const CString& symbol) { } // what the symbol menu's commands act on
    void SetMenuSymbol(const CString& symbol) { SetCurrentSymbolText(symbol); }
    // A new menu that the caller deletes; null when none is configured.
    virtual CMenu* BuildSymbolMenu(int type, int subType, const CString& symbol) { return nullptr; }
    CMenu* GetSymbolMenu(const CStockAttr* symbol);

    // Bars
    virtual void FollowActivePane() { }
    virtual void SyncGroupBars(int mode, const CListID& list) { }
    virtual void ReloadGroupBars() { }
    virtual int GetToolBarIconCommand(UINT command) const { return -1; }
    virtual CWnd* GetInspectorBar() { return nullptr; }
    virtual void HideInspector(int flag = 0) { }
    virtual IWVSymbolAlertInspector* GetAlertInspector() { return nullptr; }
    virtual void HideAlertInspector() { }
    virtual CWnd* GetStatusBarWnd() { return nullptr; }
    virtual void SetStatusText(const CString& text) { }
    virtual void ShowCommandBars(bool show) { }
    virtual void RefreshCommandUI(int flag = 0) { }
    virtual CToolMgr* GetToolMgr() { return nullptr; }
    virtual void StopCountdownTimer() { }

    // Trading: whether the docked trade pane takes a price, and handing it over
    virtual bool FillTradePaneFromQuote(CStockKey* symbol, int field, bool onlyAsks, int = -1, int = -1)
    {
        return false;
    }
    virtual bool SendPriceToTradePane(CStockKey* symbol, double price, int side, bool onlyAsks) { return false; }
    virtual void OpenOrderDialog(COrder* order) { }

    // Kept for the life of the frame
    virtual int LookupViewTab(const CString& key, int& tab) { return 0; }
    virtual void StoreViewTab(const CString& key, int tab) { }
};

// The main frame around a window; null outside of one. Without a window: the first main frame.
IMainFrame* GetMainFrameOf(const CWnd* window);
bool IsMainFrameDispMode2(const CWnd* window);
