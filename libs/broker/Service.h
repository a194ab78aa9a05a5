#pragma once

#include "libs/broker/gxlogin.h"
#include "libs/broker/ReportChannel.h"
#include "libs/broker/Workers.h"
#include "platform/sec/secret.h"

#include <map>
#include <set>
#include <unordered_map>

namespace gxp {

// A broker's file.
struct ServiceFile {
    CString module;
    CString name;
    CString server; // ends in "/"
    CString loginPath;
    CString settings; // TSInitData, without servers
    CComPtr<ITSConfig> config;

    // `server`: in place of the file's own.
    static std::optional<ServiceFile> Load(const CString& path, const CString& server);
};

class Service : public ITSObject, IUnitSizeProvider {
public:
    Service(ITSObj& plugin, const ServiceFile& file, const GxSetup& setup);
    // Before the plug-in goes. Requests fail from here on.
    void Stop();

    CString GetTSID() const override { return m_tsid; }
    CString GetName() const override { return m_file.name; }
    ITSConfig* GetConfig() const override { return m_file.config; }
    std::vector<AccInfo> GetAccounts() const override;
    void SetAccounts(const std::vector<AccInfo>& accounts) override; // one without a password keeps its user's
    int GetCAInfo(int accountKind, GXP_CAINFO& info, const CString& uid) const override;
    bool RequirePassword(const GXP_ACCOUNT_INFO& account) override;
    int GetConnState() const override;
    void SetConnState(int state) override { m_state = std::min<int>(state, GXP_LOGGED_IN); }
    bool HearsReports() const override;
    int GetLoginSerial(const CString& uid) const override;
    std::optional<GXP_TDATE> GetTDate(int dateType) const override;
    bool IsHalted(int dateType) const override;
    std::int64_t GetServerTime() const override { return m_wires.clock.GetTime(); }
    void DoubtServerTime() override { m_wires.clock.Forget(); }
    void SetSimulation(bool isOn) override { m_wires.isSimulation = isOn; }

    std::atomic<DWORD> serviceType = 0;
    CString GetTextResource(int index) const;
    HBITMAP LoadLogo() const;

    // Sessions; any thread. Without a user id: the first.
    std::shared_ptr<Session> FindSession(const CString& uid = {}) const;
    void AddSession(std::shared_ptr<Session> session, const ReportChannel::Address& reports);
    // In place of an older one of that user, which it has ended at the broker. False: he isn't in any more.
    bool RenewSession(std::shared_ptr<Session> session, const ReportChannel::Address& reports);
    void EndSessions(const CString& uid);
    void SetPassword(const CString& uid, const CString& password); // in place of those that were possible
    // Until it is known whether a change from or to it was done, it may be the right one. False: that was so before.
    bool AddPossiblePassword(const CString& uid, const CString& password);
    void DropPossiblePassword(const CString& uid, const CString& password);
    void TrustPassword(const CString& uid, const CString& password); // it may have been refused before

    // Keeps the number of an accepted order. False: another order has it.
    bool TakeOrderNumber(const GXP_ORDER& order, const GXP_ORDER_ANSWER& answer);
    // Keeps what a reply to orders said. Answers how long ago the very same came first; none: it is new.
    std::optional<std::int64_t> TakeReply(const Reply& reply);
    // An answer that never came may still do so, as that to a later request about the same order.
    void NoteMissingAnswer(const GXP_ORDER& order);
    bool MissesAnswer(const GXP_ORDER& order) const;

    // False when the service has stopped.
    bool Push(Workers::Kind kind, Workers::Job job, const void* owner = nullptr, bool needsLine = true);
    void GiveUp(const void* owner) { m_workers.GiveUp(owner); }

    // Within a job.
    Servers GetLoginServers(const CString& proxy) const;
    static bool SpeakFor(Wire& wire, const std::shared_ptr<Session>& session);
    static void LogOut(Wire& wire, const std::shared_ptr<Session>& session);
    void Heed(Wire& wire, Session& session, const Reply& reply); // what a failure says of the session
    void QueryDates(Wire& wire, Reply& reply, Records& records, const Session& session);
    // What needs the password of the account's user. While several are possible, one that is refused gives way to the
    // next: never two of them are right, so the broker does it once. None is sent again, since he may count them.
    // Answers as `TakeReply` does.
    std::optional<std::int64_t> RunWithPassword(Wire& wire, Reply& reply, oryx::Market market, int command,
        GXP_ACCOUNT_INFO account, const TSRows& rows, const TSCARecord* signature, const TSPatience& patience = {});

private:
    struct Login {
        std::shared_ptr<Session> session;
        std::unique_ptr<ReportChannel> reports;
    };

    int GetUnitSize(const CString& stockId, int* isFound) override;
    // That in use, then the newest; none that was refused.
    std::optional<CSecret> FindPassword(const GXP_ACCOUNT_INFO& account) const;
    void NoteRefusedPassword(const GXP_ACCOUNT_INFO& account); // the one it has
    void ReplacePassword(const CString& uid, const CString& old, const CString& fresh);
    // Under the lock. Each market may have a password of its own, so its account comes before its user's others.
    const AccInfo* FindAccountOf(const CString& uid, const CString& id, int kind) const;
    Login OpenLogin(std::shared_ptr<Session> session, const ReportChannel::Address& reports);
    void Check(const std::shared_ptr<Session>& session);
    void KeepUp();
    void TellSessionEnded(Session& session);

    const ServiceFile m_file;
    const std::function<int(const CString&)> m_getLotSize;
    CString m_tsid;
    std::atomic<int> m_state = GXP_IDLE;

    mutable std::mutex m_lock;
    std::vector<Login> m_logins;
    int m_loginSerial = 0;
    std::map<CString, int> m_userSerials; // after the last logout of each
    std::vector<AccInfo> m_accounts;
    std::map<CString, std::vector<CSecret>> m_possiblePasswords; // by user id
    std::map<std::pair<CString, int>, std::vector<CSecret>> m_refusedPasswords; // and kind: futures may have their own
    std::deque<GXP_TDATE> m_dates;
    std::set<CString> m_orderNumbers;
    std::unordered_map<std::size_t, std::int64_t> m_replies; // by their marks: when they came
    std::set<CString> m_unanswered; // orders
    bool m_isStopped = false;

    WireSetup m_wires;
    Workers m_workers;
};

// The identity of pages that are about the user and no account.
GXP_ACCOUNT_INFO IdentityOf(const CString& uid);

// The services that GxInitData has started.
CComPtr<Service> FindService(const char* tsid);

}
