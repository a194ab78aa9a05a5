#pragma once

#include "platform/afx.h"

class IMITHost;
class IWVColorSet;
class IWVFontMgr;
class IWVHelper;
class IWVQTHelper;
class IWVTradeHelper;
struct MSG;
namespace RwCmdSvr {
class IRwCmdService;
}
namespace RwService {
class IRwService;
}

// The host as plug-ins see it. User-interface thread.

// Of a plug-in.
class IWVAppEventSink {
public:
    virtual void OnLoginStateChanged(int state) = 0; // of the trade service: 0 logged in, 1 logged out
    virtual void OnConnectionChanged(bool isLost) = 0; // of the quotes

protected:
    ~IWVAppEventSink() = default;
};

enum WVInterface : int { WVAlertMgr = 7, WVSymbolAlertMgr = 17, WVSymbolAlertData = 18, WVUtil = 20 };

class IWVApp {
public:
    virtual int GetLoginState() = 0; // 0 logged in, 1 logged out, 2 without a main frame
    virtual RwService::IRwService* GetRwService() = 0;
    virtual RwCmdSvr::IRwCmdService* GetCmdService() = 0;
    virtual int GetCmdInitResult() = 0;
    virtual int GetCmdConnection() = 0;
    virtual int AddEventSink(IWVAppEventSink* sink) = 0;
    virtual int RemoveEventSink(IWVAppEventSink* sink) = 0;
    virtual IWVHelper* GetHelper() = 0;
    virtual IWVTradeHelper* GetTradeHelper() = 0;
    virtual IWVQTHelper* GetQTHelper() = 0;
    virtual IMITHost* GetMITHost() = 0;
    // Nothing, while another dialog runs.
    virtual void AddSymbolsToList(HWND owner, const CString& symbols, BOOL isGroup) = 0;
    virtual void* GetInterface(int id) = 0; // a WVInterface
    virtual BOOL OpenUrlItem(const CString& text, int kind) = 0; // 0 technical analysis, 1 trend
    virtual void TrackMenu(CMenu* menu, int, int x, int y, CWnd* owner) = 0; // the owner gets the chosen command
    virtual IWVFontMgr* GetFontMgr() = 0;
    virtual CString ExpandUserMacro(CString& out, const CString& name) = 0;
    virtual CString GetAppInfo(CString& out, const CString& key) = 0;
    virtual BOOL CheckDB() = 0; // no dialog runs
    virtual CMenu* BuildSymbolMenu(const CString& symbol) = 0; // the caller's
    virtual IWVColorSet* GetColorSet() = 0;
    virtual ~IWVApp() = default;
    virtual int Reserved22() = 0;
    virtual int Reserved23() = 0;
    virtual CString SearchSymbol(CString& out, HWND owner, const CString& text, int) = 0;
    virtual void ShowSymbolListDialog(HWND owner) = 0;
    virtual void NotifySymbolListChanged(BOOL isChanged, const CString& list) = 0;
};

// ---- The plug-in's side -------------------------------------------------------------------------------------------

class IExtUIWindow;

class IExtUIWindowEvent {
public:
    virtual void OnWindowNotify(int, int) = 0;
    virtual void OnWindowEvent(IExtUIWindow* window, int code) = 0; // 2: it has closed, and is given back
    virtual ~IExtUIWindowEvent() = default;
};

// A window of a plug-in.
class IExtUIWindow {
public:
    virtual void Show(bool isShown) = 0;
    virtual bool IsVisible() = 0;
    virtual bool IsAlive() = 0;
    virtual void AttachEventSink(IExtUIWindowEvent* sink) = 0;
    virtual void DetachEventSink(IExtUIWindowEvent* sink) = 0;

protected:
    ~IExtUIWindow() = default;
};

// The functions that a plug-in exports, with C names; only the first is needed.
using WVPluginInitFunction = IExtUIWindow*(IWVApp* app, CWnd* frameManager);
using WVPluginFiniFunction = void(IExtUIWindow* window);
using WVPluginPreTranslateMessageFunction = int(MSG* message); // non-zero: it has taken the message
using WVPluginUIActionFunction = void(IExtUIWindow* window, int action, int value);
// 0 with the text of the active account: how many orders wait. 1: the version.
using WVPluginCmdFunction = double(int command, const char* text);
