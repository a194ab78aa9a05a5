#pragma once

#include "shell/IMainFrame.h"

class CTradeBarCtxInterface;
class ICompanionBridge;
class IServerTimeNotify;
class IWVApp;

// What a feature answers for its owner. IMainFrame and IFrameMgr ask the one that has the interface, else the owner
// itself.

// ---- Of a main frame

class IPagesFeature {
public:
    virtual bool ShowPageSaveDialog(CString& path, bool& isSystemPage) = 0;
    virtual bool ShowLayoutSaveDialog(CString& path) = 0;

protected:
    ~IPagesFeature() = default;
};

class IRecentPagesFeature {
public:
    virtual void AddRecentFile(CqoDoc* document) = 0;

protected:
    ~IRecentPagesFeature() = default;
};

class IAutoPlayFeature {
public:
    virtual void StopCountdownTimer() = 0;

protected:
    ~IAutoPlayFeature() = default;
};

class ISymbolBoxFeature {
public:
    virtual bool ParseSymbolInput(const CString& typed, CString& symbol) = 0;
    virtual CString GetSymbolEditText() = 0;
    virtual void SetSymbolBoxText(const CString& text, bool takesFocus) = 0;
    virtual void OnSymbolChosen(const CString& symbol) = 0;

protected:
    ~ISymbolBoxFeature() = default;
};

class ISymbolPagesFeature {
public:
    virtual bool OpenSymbol(const CString& symbol) = 0;
    virtual void OpenSymbolChartPage(const CString& symbol, int kind) = 0;

protected:
    ~ISymbolPagesFeature() = default;
};

class ISymbolMenuFeature {
public:
    virtual CString GetCurrentSymbolText() = 0;
    virtual void SetCurrentSymbolText(const CString& symbol) = 0;
    virtual std::unique_ptr<CMenu> BuildSymbolMenu(int type, int subType, const CString& symbol) = 0;
    virtual void OpenUrlItem(int code, const CString& symbol) = 0;

protected:
    ~ISymbolMenuFeature() = default;
};

class IBarControlsFeature {
public:
    virtual void SyncGroupBars(int mode, const CListID& list) = 0;
    virtual void ReloadGroupBars() = 0;
    virtual int GetToolBarIconCommand(UINT command) = 0;
    virtual void ShowLastTool(UINT command) = 0; // of drawing, on the pop-up that offers it

protected:
    ~IBarControlsFeature() = default;
};

class IInspectorFeature {
public:
    virtual CWnd* GetInspectorBar() = 0;
    virtual void HideInspector(int flag) = 0;

protected:
    ~IInspectorFeature() = default;
};

class IAlertInspectorFeature {
public:
    virtual IWVSymbolAlertInspector* GetAlertInspector() = 0;
    virtual void HideAlertInspector() = 0;

protected:
    ~IAlertInspectorFeature() = default;
};

class IToolsFeature {
public:
    virtual CToolMgr* GetToolMgr() = 0;

protected:
    ~IToolsFeature() = default;
};

class ITradeFeature {
public:
    virtual bool FillTradePaneFromQuote(CStockKey* symbol, int field, bool onlyAsks, int argument, int value) = 0;
    virtual bool SendPriceToTradePane(CStockKey* symbol, double price, int side, bool onlyAsks) = 0;
    virtual void OpenOrderDialog(COrder* order) = 0;
    virtual void OnTradeViewShown(bool isShown) = 0;

protected:
    ~ITradeFeature() = default;
};

// ---- Of the frame manager

class IClockFeature {
public:
    virtual void AddServerTimeNotify(IServerTimeNotify* listener) = 0;
    virtual void RemoveServerTimeNotify(IServerTimeNotify* listener) = 0;

protected:
    ~IClockFeature() = default;
};

class IMiniTradeFeature {
public:
    virtual bool ShowMiniTradeWithOrder(const COrder& order, int priceRule, IMainFrame& frame) = 0;
    virtual CTradeBarCtxInterface* FindMiniTradeForm(IMainFrame& frame) const = 0; // null: none is on the screen

protected:
    ~IMiniTradeFeature() = default;
};

class IQuickTradeFeature {
public:
    virtual bool ShowQuickTradeWithOrder(const COrder& order) = 0; // false: no ladder takes its symbol

protected:
    ~IQuickTradeFeature() = default;
};

class ICompanionFeature {
public:
    virtual ICompanionBridge* GetCompanionBridge() = 0;

protected:
    ~ICompanionFeature() = default;
};

class IPluginFeature {
public:
    virtual IWVApp* GetWVApp() = 0; // as plug-ins see the program

protected:
    ~IPluginFeature() = default;
};

class IMiniModeFeature {
public:
    virtual bool IsMiniMode() const = 0;
    virtual bool IsHidden() const = 0; // all of the program
    virtual int GetHotkey(int kind) const = 0; // 0 mini mode, 1 hidden; 0: the desktop gives none
    // Shows the main frames again, if they are hidden: that one in front, else the one that was there.
    virtual void ReturnToNormal(CWnd* front = nullptr) = 0;

protected:
    ~IMiniModeFeature() = default;
};

// The notices of orders and fills.
class IReportNoticesFeature {
public:
    virtual void HideReportNotices() = 0;
    virtual void ShowMissedReports() = 0; // that a hidden program kept to itself

protected:
    ~IReportNoticesFeature() = default;
};
