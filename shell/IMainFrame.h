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

// A main frame as the windows inside it see it.
class IMainFrame {
public:
    virtual ~IMainFrame() = default;

    virtual CWnd* GetWnd() = 0;
    virtual int FrameNumber() const = 0; // from 1
    virtual CColorSet* GetColorSet() = 0;

    // Display
    virtual bool IsDispMode2() const = 0;
    virtual bool IsShowSync() const = 0;
    virtual void SetShowSync(bool show) = 0;
    virtual void ShowCommandBars(bool show) = 0;
    virtual void RefreshCommandUI() = 0;
    virtual CWnd* GetStatusBarWnd() = 0;
    virtual void SetStatusText(const CString& text) = 0;

    // Workspaces 0 to 3 hold pages, 4 modules, 5 trading; -1: none yet
    virtual int GetCurrentWorkspace() const = 0;
    int GetMode() const { return GetCurrentWorkspace(); }
    virtual bool ActivateWorkspace(int workspace) = 0;
    virtual bool IsInCurrentWorkspace(CWnd* window) = 0;
    virtual CString GetHomeAddress(int workspace) const = 0;
    virtual CqoDoc* GetWorkspaceDoc(int workspace) = 0;
    virtual CqoDoc* GetActiveDoc() = 0;
    virtual CqoView* GetActiveDocView() = 0;
    virtual bool DoesActivePaneTakeDelete() = 0; // even from the symbol box
    virtual void FollowActivePane() = 0;

    virtual bool OpenUrl(const CString& address, int flag = 0) = 0; // a command, module, page, web page or help

    // ---- What its features answer (FeatureRoles.h): none, empty or false for a frame that lacks the feature

    // Pages
    bool ShowPageSaveDialog(CString& path, bool& isSystemPage); // what the user answers; false: cancelled
    bool ShowLayoutSaveDialog(CString& path);
    void AddRecentFile(CqoDoc* document);
    void StopCountdownTimer(); // ends auto-play

    // The symbol box
    bool ParseSymbolInput(const CString& typed, CString& symbol);
    CString GetSymbolEditText();
    void SetSymbolBoxText(const CString& text, bool takesFocus = true);
    bool OpenSymbol(const CString& symbol);
    void OpenSymbolChartPage(const CString& symbol, int kind); // 1 trend, 0 technical analysis

    // The menu of a symbol, and the symbol that its commands act on
    CString GetCurrentSymbolText();
    void SetCurrentSymbolText(const CString& symbol);
    void SetMenuSymbol(const CString& symbol) { SetCurrentSymbolText(symbol); }
    // Null when none is configured, or the symbol is unknown.
    std::unique_ptr<CMenu> BuildSymbolMenu(const CString& symbol);
    std::unique_ptr<CMenu> GetSymbolMenu(const CStockAttr* symbol);
    void OpenUrlItem(int code, const CString& symbol);

    // Bars
    void SyncGroupBars(int mode, const CListID& list);
    void ReloadGroupBars();
    int GetToolBarIconCommand(UINT command); // -1: on no bar
    CWnd* GetInspectorBar();
    void HideInspector(int flag = 0);
    IWVSymbolAlertInspector* GetAlertInspector();
    void HideAlertInspector();
    CToolMgr* GetToolMgr();

    // Trading: whether the docked trade pane takes a price, and handing it over
    bool FillTradePaneFromQuote(CStockKey* symbol, int field, bool onlyAsks, int argument = -1, int value = -1);
    bool SendPriceToTradePane(CStockKey* symbol, double price, int side, bool onlyAsks);
    void OpenOrderDialog(COrder* order);
    void OnTradeViewShown(bool isShown);
};

// The main frame around a window; null outside of one. Without a window: the first main frame.
IMainFrame* GetMainFrameOf(const CWnd* window);
bool IsMainFrameDispMode2(const CWnd* window);
