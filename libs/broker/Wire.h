#pragma once

#include "libs/broker/Conversions.h"
#include "libs/broker/GxObj.h"
#include "libs/web/WebRequest.h"

namespace gxp {

struct Servers {
    CString query;
    CString order;
    CString overseasQuery;
    CString overseasOrder;
    CString proxy;

    bool operator==(const Servers&) const = default;
};

// What the broker handed out for one user id. Only `hasEnded` changes.
struct Session {
    CString uid;
    TSTexts accountIds;
    CString loginInfo;
    CString seed;
    CString checkKey;
    Servers servers;
    std::vector<GXP_CAINFO> certificates;
    std::atomic<bool> hasEnded = false; // nothing more may leave
    std::atomic<bool> isKnownLost = false; // the broker has forgotten it, and the user was told
};

struct Reply {
    int outcome = TSRUN_FAILURE;
    CString xml;
    CResultSet set; // dies on the worker, while the plug-in is loaded

    int GetCode() const;
    CString GetMessage() const;
};

// A plug-in as the worker of its service uses it. The plug-in speaks for one session at a time.
class Wire : IUnitSizeProvider {
public:
    Wire(ITSObj& plugin, const GxSetup& setup, const CString& settings, DWORD supportTrade);
    ~Wire() override;

    // Without a session: for logging in, with the password in every form.
    bool SpeakFor(const std::shared_ptr<Session>& session, const Servers& servers);
    void Run(Reply& reply, int market, int command, const GXP_ACCOUNT_INFO& account, const TSRows& rows,
        const TSCARecord* signature = nullptr);
    void RunPage(Reply& reply, const CString& page, const std::vector<GXP_ACCOUNT_INFO>& accounts, const TSTexts& row);

    ITSObj& GetPlugin() const { return m_plugin; }
    std::int64_t GetServerTime() const; // any thread

private:
    int GetUnitSize(const CString& stockId, int* isFound) override;
    void FollowClock(const Reply& reply);

    ITSObj& m_plugin;
    GxSetup m_setup;
    CString m_settings;
    std::optional<std::pair<Servers, bool>> m_configured; // and whether for a session
    std::shared_ptr<Session> m_speaker;
    std::atomic<int> m_clockOffset = 0; // local less the server's
};

}
