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

// The hidden window that owns the main frames and what the program has one of. Absent things answer none, empty or
// false.
class IFrameMgr {
public:
    virtual ~IFrameMgr() = default;

    virtual CWnd* GetWnd() = 0;

    virtual int GetMainFrameCount() const { return 0; }
    virtual IMainFrame* GetMainFrame(int index) { return nullptr; }
    virtual IMainFrame* GetActiveMainFrame() { return GetMainFrame(0); }
    virtual BOOL SendToAllMainFrames(UINT message, WPARAM wParam = 0, LPARAM lParam = 0, bool onlyWhenReady = false)
    {
        return FALSE;
    }

    virtual long long GetServerTime(int force = 0) { return 0; } // seconds since 1970
    virtual void AddServerTimeNotify(IServerTimeNotify* listener) { }
    virtual void RemoveServerTimeNotify(IServerTimeNotify* listener) { }

    virtual int GetConnStatus() const { return 0; }
    virtual void SetReloginAfterLogout(int on) { } // for the next logout only
    virtual bool IsMiniMode() const { return false; }

    // Over the given window, or the frame manager's; always on top.
    virtual int ShowAppMessage(const CString& text, CWnd* owner, UINT style) { return 0; }
    virtual BOOL ShowModelessDialog(CDialog* dialog, UINT templateId) { return FALSE; }
    virtual int RunModal(CDialog* dialog) { return 0; }

    virtual ICompanionBridge* GetCompanionBridge() { return nullptr; }
    virtual IWVApp* GetWVApp() { return nullptr; }
    virtual BOOL ShowMiniTradeWithOrder(COrder* order, IMainFrame* frame) { return FALSE; }
    virtual bool GetHtmlData(const CString& key, CString& value) { return false; }
    virtual bool SetHtmlData(const CString& key, const CString& value) { return false; }
    virtual void RecycleBrowserWindow(HWND window) { }
};

// Null before the frame manager exists and after its end.
IFrameMgr* GetFrameMgr();
void SetFrameMgr(IFrameMgr* frameMgr);

void BringWindowToFront(CWnd* window); // a minimised one comes back maximised
