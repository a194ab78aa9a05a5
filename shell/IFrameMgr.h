#pragma once

#include "platform/afx.h"

class CDialog;
class CPropertySheet;
class COrder;
class IMainFrame;
class IWVApp;

// Called once a second while it is registered, on the user-interface thread.
class IServerTimeNotify {
public:
    virtual void OnServerTimeNotify() = 0;

protected:
    ~IServerTimeNotify() = default;
};

// The companion program for the US market.
class ICompanionBridge {
public:
    virtual void ExecTick(const CString& symbol) = 0; // shows its trend chart
    virtual void Execk(const CString& symbol) = 0; // its technical analysis
    virtual void OpenPage(const CString& number) { }
    virtual bool CheckEOD(int exchange) { return true; } // true: the user has no live quotes of it

protected:
    ~ICompanionBridge() = default;
};

// The hidden window that owns the main frames and what the program has one of.
class IFrameMgr {
public:
    virtual ~IFrameMgr() = default;

    virtual CWnd* GetWnd() = 0;

    virtual int GetMainFrameCount() const = 0;
    virtual IMainFrame* GetMainFrame(int index) = 0; // null outside
    virtual IMainFrame* GetActiveMainFrame() { return GetMainFrame(0); }
    virtual BOOL SendToAllMainFrames(UINT message, WPARAM wParam = 0, LPARAM lParam = 0, bool onlyWhenReady = false)
        = 0;

    // Over the given window, or the frame manager's; always on top.
    virtual int ShowAppMessage(const CString& text, CWnd* owner, UINT style) = 0;
    virtual BOOL ShowModelessDialog(CDialog* dialog, UINT templateId) = 0;
    virtual int RunModal(CDialog* dialog) = 0;

    // ---- What its features answer (FeatureRoles.h): none, empty or false when the program lacks the feature

    long long GetServerTime(); // seconds since 1970
    void AddServerTimeNotify(IServerTimeNotify* listener);
    void RemoveServerTimeNotify(IServerTimeNotify* listener);

    bool IsMiniMode();
    ICompanionBridge* GetCompanionBridge();
    bool ShowMiniTradeWithOrder(const COrder* order, int priceRule, IMainFrame* frame);
};

// Null before the frame manager exists and after its end.
IFrameMgr* GetFrameMgr();
void SetFrameMgr(IFrameMgr* frameMgr);

void BringWindowToFront(CWnd* window); // a minimised one comes back maximised
