#pragma once

#include "libs/broker/Conversions.h"
#include "libs/broker/GxObj.h"
#include "libs/broker/ServerClock.h"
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
    bool HasBrokersReason() const { return set.CodeText != set.Code; } // of a failure; ours are mere numbers
};

// What the wires of a service share.
struct WireSetup {
    ITSObj& plugin;
    CString keyFile;
    CString settings; // TSInitData, without servers
    DWORD supportTrade = 0;
    ServerClock clock = {};
    std::atomic<bool> isSimulation = false;
};

// A line of the plug-in, as its one thread uses it. It speaks for one session at a time.
class Wire {
public:
    explicit Wire(WireSetup& setup);
    Wire(const Wire&) = delete;
    ~Wire();

    // Without a session: for logging in, with the password in every form.
    bool SpeakFor(const std::shared_ptr<Session>& session, const Servers& servers);
    CString GetUnreadKeyFile() const { return m_line.GetUnreadKeyFile(); } // after SpeakFor has failed
    void Run(Reply& reply, oryx::Market market, int command, const GXP_ACCOUNT_INFO& account, const TSRows& rows,
        const TSCARecord* signature = nullptr, const TSPatience& patience = {});
    // Those of all markets are on a page of the securities, also where the service doesn't deal in these.
    void RunDates(Reply& reply, const GXP_ACCOUNT_INFO& account);
    void RunPage(Reply& reply, const CString& page, const std::vector<GXP_ACCOUNT_INFO>& accounts, const TSTexts& row);
    // As Run, for what only reads: a silent broker is soon asked again.
    void RunList(Reply& reply, oryx::Market market, int command, const GXP_ACCOUNT_INFO& account, const TSRows& rows);
    void CheckTradeConnection(oryx::Market market) { m_line.CheckTradeConnection(static_cast<int>(market)); }

    void SetInterrupted(bool isOn) { m_line.SetInterrupted(isOn); } // any thread

private:
    void FollowSetup(const TSPatience& patience);

    WireSetup& m_setup;
    ITSObj& m_line;
    std::optional<std::pair<Servers, bool>> m_configured; // and whether for a session
    std::shared_ptr<Session> m_speaker;
};

}
