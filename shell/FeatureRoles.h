#pragma once

#include "shell/IMainFrame.h"

class ICompanionBridge;
class IWVApp;

// Operations of IMainFrame and IFrameMgr that a feature answers: the owner hands them to the one that has the
// interface.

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

// Of the frame manager.
class IMiniTradeFeature {
public:
    virtual bool ShowMiniTradeWithOrder(const COrder& order, IMainFrame& frame) = 0;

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
    virtual int GetHotkey(int kind) const = 0; // 0 mini mode, 1 hidden; 0: the desktop gives none
    virtual void ReturnToNormal() = 0; // shows the main frames again, if they are hidden

protected:
    ~IMiniModeFeature() = default;
};

// Of the frame manager: the notices of orders and fills.
class IReportNoticesFeature {
public:
    virtual void HideReportNotices() = 0;

protected:
    ~IReportNoticesFeature() = default;
};
