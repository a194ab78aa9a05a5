#include "libs/broker/Wire.h"

#include "libs/program/Script.h"
#include "platform/net/http.h"
#include "platform/text/time.h"
#include "platform/xml/dom.h"

#include <chrono>

namespace gxp {

namespace {

constexpr int PageCommand = 5;
constexpr int OverseasPageCommand = 6;

TSAccount ToPlugin(const GXP_ACCOUNT_INFO& account)
{
    return { account.account, account.account, account.tradeKey, account.password, account.uid, account.accountKind,
        account.source, account.creator };
}

CString MakeInitData(const CString& settings, const CString& keyFile, const Servers& servers, bool sendsPassword)
{
    XmlDocument document;
    auto root = document.LoadText(settings) ? document.GetRoot() : document.CreateRoot("TSInitData");
    if (!keyFile.IsEmpty())
        root.AddChild("KeyFile").SetText(keyFile);
    root.AddChild("StockServer").SetText(servers.query);
    root.AddChild("StockServerForTrade").SetText(servers.order);
    root.AddChild("HKStockServer").SetText(servers.overseasQuery);
    root.AddChild("HKStockServerForTrade").SetText(servers.overseasOrder);
    for (auto* level : { "StockPwdLevel", "FuturePwdLevel", "HKPwdLevel" })
        root.AddChild(level).SetText(sendsPassword ? "1" : "0");
    return document.GetXml();
}

}

int Reply::GetCode() const
{
    int code = std::atoi(set.Code);
    return outcome == TSRUN_SUCCESS ? GXP_OK : code ? code : GXP_INTERNAL_ERROR;
}

CString Reply::GetMessage() const
{
    XmlDocument document; // the plug-in keeps it escaped
    return InUsersScript(document.LoadText("<m>" + set.Message + "</m>") ? document.GetRoot().GetText() : set.Message);
}

Wire::Wire(WireSetup& setup)
    : m_setup(setup)
    , m_line(*setup.plugin.OpenLine())
{
    m_line.SetSupportFlags(setup.supportTrade);
}

Wire::~Wire()
{
    m_line.Release();
}

bool Wire::SpeakFor(const std::shared_ptr<Session>& session, const Servers& servers)
{
    std::pair wanted(servers, session != nullptr);
    if (m_configured == wanted && m_speaker == session)
        return true;
    m_speaker = session;
    if (session)
        m_line.SetSessionLists({ session->uid },
            session->accountIds.empty() ? TSTexts { session->uid } : session->accountIds, session->loginInfo);
    else
        m_line.SetSessionLists({ "-" }, { "-" }, "");
    if (m_configured != wanted) {
        m_configured.reset();
        if (!m_line.Init(MakeInitData(m_setup.settings, m_setup.keyFile, servers, !session)))
            return false;
        m_line.SetLoginContext(servers.proxy, "", "", "");
        m_configured = wanted;
    }
    if (session) { // Init forgets keys, so they come last
        m_line.SetAesSeed(session->uid, session->seed);
        m_line.SetUserKey(session->uid, session->checkKey);
        m_line.SetLoginInfoText(session->loginInfo);
    }
    return true;
}

void Wire::Run(Reply& reply, oryx::Market market, int command, const GXP_ACCOUNT_INFO& account, const TSRows& rows,
    const TSCARecord* signature, const TSPatience& patience)
{
    FollowSetup(patience);
    auto identity = ToPlugin(account);
    int asked = m_setup.clock.Ask();
    reply.outcome = m_line.RunBatchByUrl(
        static_cast<int>(market), command, { &identity }, signature, rows, nullptr, reply.xml, &reply.set);
    m_setup.clock.Hear(ReadMoment(reply.set.ServerTime).ToTime(), asked);
}

void Wire::RunList(Reply& reply, oryx::Market market, int command, const GXP_ACCOUNT_INFO& account, const TSRows& rows)
{
    constexpr int Patience = 4, LongestConnecting = 10; // seconds
    bool wantsRows = reply.set.WantsRowsInXml;
    auto start = std::chrono::steady_clock::now();
    Run(reply, market, command, account, rows, nullptr, { Patience, Patience });
    if (reply.outcome == TSRUN_SUCCESS || std::chrono::steady_clock::now() - start < std::chrono::seconds(Patience))
        return;
    reply = {};
    reply.set.WantsRowsInXml = wantsRows;
    Run(reply, market, command, account, rows, nullptr, { .connecting = LongestConnecting });
}

void Wire::RunDates(Reply& reply, const GXP_ACCOUNT_INFO& account)
{
    constexpr int Command = 61;
    m_line.SetSupportFlags(m_setup.supportTrade | GX_SUPPORT_STOCK);
    Run(reply, oryx::Market::Stock, Command, account, { {} });
    m_line.SetSupportFlags(m_setup.supportTrade);
}

void Wire::RunPage(Reply& reply, const CString& page, const std::vector<GXP_ACCOUNT_INFO>& accounts, const TSTexts& row)
{
    FollowSetup({});
    std::deque<TSAccount> identities;
    TSAccounts pointers;
    for (auto& account : accounts)
        pointers.push_back(&identities.emplace_back(ToPlugin(account)));
    int command = accounts.front().accountKind == GX_ACCOUNT_OVERSEAS ? OverseasPageCommand : PageCommand;
    int asked = m_setup.clock.Ask();
    reply.outcome = m_line.RunByUrl(
        static_cast<int>(oryx::Market::Mix), command, page, pointers, { row }, nullptr, reply.xml, &reply.set);
    m_setup.clock.Hear(ReadMoment(reply.set.ServerTime).ToTime(), asked);
}

void Wire::FollowSetup(const TSPatience& patience)
{
    m_line.SetPatience(patience);
    m_line.SetGlobalOption(m_setup.clock.GetOffset());
    m_line.SetSimulation(m_setup.isSimulation);
}

}
