/*
 * Declares the one object through which plug-ins reach the program. Most getters hand out pointers
 * to its own members, so these remain its property and end with it. Its owner calls Init first,
 * EndTasks before the libraries are unloaded, and Term last.
 */
#pragma once

#include "host/plugins/Listeners.h"
#include "host/plugins/WVFontImp.h"
#include "host/plugins/WVHelperImp.h"
#include "host/plugins/WVQTHelperImp.h"
#include "host/plugins/WVTradeHelperImp.h"
#include "host/plugins/WVUtilImp.h"
#include "libs/addons/WVApp.h"
#include "trade/ladder/TaskMgr.h"

class IFeatureFrame;
class IFeatureFrameMgr;

// The program as its plug-ins see it. There is one.
class CWVAppImp : public IWVApp {
public:
    // Keeps a reference, so the manager must live longer than this object.
    explicit CWVAppImp(IFeatureFrameMgr& manager);

    BOOL Init();
    void EndTasks() { m_tasks.Shutdown(); } // while the code of the plug-ins that made them is there
    void Term() { m_qtHelper.Term(); }
    CWVHelperImp& Helper() { return m_helper; }

    void NotifyLoginState(bool isLoggedIn); // of a trade service
    void NotifyConnection(bool isLost);
    // Just stores what GetCmdConnection reports; the sinks aren't told.
    void SetCmdConnection(bool isOn) { m_cmdConnection = isOn; }

    int GetLoginState() override;
    RwService::IRwService* GetRwService() override;
    RwCmdSvr::IRwCmdService* GetCmdService() override;
    // 1 if there is a command service, 0 if not, asked afresh at each call.
    int GetCmdInitResult() override { return GetCmdService() != nullptr; }
    int GetCmdConnection() override { return m_cmdConnection; }
    // 1 if the sink was added, 0 if it is null or already listed.
    int AddEventSink(IWVAppEventSink* sink) override { return m_vecSinks.Add(sink); }
    int RemoveEventSink(IWVAppEventSink* sink) override { return m_vecSinks.Remove(sink); }
    IWVHelper* GetHelper() override { return &m_helper; }
    IWVTradeHelper* GetTradeHelper() override { return &m_tradeHelper; }
    // Null until Init has created the window, so callers have to test it.
    IWVQTHelper* GetQTHelper() override { return m_qtHelper.m_hWnd ? &m_qtHelper : nullptr; }
    IMITHost* GetMITHost() override { return &m_tasks; }
    void AddSymbolsToList(HWND owner, const CString& symbols, BOOL isGroup) override;
    void* GetInterface(int id) override;
    BOOL OpenUrlItem(const CString& text, int kind) override;
    void TrackMenu(CMenu* menu, int, int x, int y, CWnd* owner) override;
    IWVFontMgr* GetFontMgr() override { return &m_fonts; }
    CString ExpandUserMacro(CString& out, const CString& name) override;
    CString GetAppInfo(CString& out, const CString& key) override;
    BOOL CheckDB() override;
    // The caller gets ownership of the menu; null without a frame or a symbol.
    CMenu* BuildSymbolMenu(const CString& symbol) override;
    IWVColorSet* GetColorSet() override;
    int Reserved22() override { return 0; }
    int Reserved23() override { return 0; }
    CString SearchSymbol(CString& out, HWND owner, const CString& text, int) override;
    void ShowSymbolListDialog(HWND owner) override;
    void NotifySymbolListChanged(BOOL isChanged, const CString& list) override;

private:
    IFeatureFrame* GetFrame() const; // the first; null: none
    IFeatureFrame* GetNormalFrame() const; // which leaves a bare screen for it

    IFeatureFrameMgr& m_manager;
    // Holds bare pointers and doesn't own them. A plug-in must remove its sink before the sink
    // goes away, or the next notice would call into freed memory.
    Listeners<IWVAppEventSink> m_vecSinks;
    // Changed through SetCmdConnection alone, and false until its first call.
    bool m_cmdConnection = false;
    CWVHelperImp m_helper;
    CWVTradeHelperImp m_tradeHelper;
    CTaskMgr m_tasks;
    CWVQTHelperImp m_qtHelper;
    CWVFontImp m_fonts;
    CWVUtilImp m_util;
};
