#pragma once

#include "host/companion/CompanionMessage.h"
#include "host/companion/UserWVUSDlg.h"
#include "libs/program/TaskQueue.h"
#include "platform/net/pipe.h"
#include "services/ServiceHost.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameMgrFeature.h"

#include <deque>
#include <mutex>

constexpr UINT WM_COMPANION_MESSAGE = WM_USER + 0x229; // to the frame manager: one has come

// Speaks with the companion program for the US market: shows symbols there, keeps its lists, and takes what it hands
// back. Nothing of it sends an order.
class CWVUSNamedPipeMgr : public CFrameMgrFeature,
                          public ICompanionBridge,
                          public ICompanionFeature,
                          public ICompanionHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override;
    void DestroyWindows() override;
    void Term() override { m_pipe.Close(); }
    void OnLoginState(int state) override;

    ICompanionBridge* GetCompanionBridge() override; // null when the broker doesn't want it
    void Execk(const CString& symbol) override { Open("execk", "execk", "id", symbol.SpanExcluding("|")); }
    void ExecTick(const CString& symbol) override { Open("exectick", "exectick", "id", symbol.SpanExcluding("|")); }
    void OpenPage(const CString& number) override { Open("openpageno", "openpage", "pageno", number); }
    bool CheckEOD(int exchange) override;
    void ShowCompanionDownload() override;

    void SetEnable(bool isEnabled) { m_isEnabled = isEnabled; }
    bool CheckInstaller();
    bool AskInstall(); // true: its download has begun
    void SyncSymbolList(int type, const CString& id, const CString& name, const CString& symbols);
    void closewvus() { SendData({ "closewvus", {} }); }

private:
    enum class Status { Unknown, NotInstalled, LoggedOut, Launched, LoggedIn };

    void Open(const char* action, const char* launchAction, const char* name, const CString& value);
    bool CheckReady(const CString& launchAction); // else it was started, offered, or the user knows why not
    void Launch(const CString& action);
    void SendData(const CompanionMessage& message);

    bool HandleAction(const CompanionMessage& message);
    bool QuoteToTrade(const CompanionMessage& message);
    bool SyncAllUSList();
    bool RefreshAllHoldings();

    LRESULT OnMessage(WPARAM, LPARAM);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);

    CUserWVUSDlg m_setup { *this };
    bool m_isEnabled = false; // a trade service is logged in
    Status m_status = Status::Unknown;
    CTaskQueue m_sender { "Companion" };
    std::mutex m_lock;
    std::deque<CString> m_received;
    PipeServer m_pipe; // last: its thread uses the rest

    DECLARE_MESSAGE_MAP()
};
