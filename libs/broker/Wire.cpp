#include "libs/broker/Wire.h"

#include "libs/program/Script.h"
#include "platform/net/http.h"
#include "platform/text/time.h"
#include "platform/xml/dom.h"

namespace gxp {

namespace {

constexpr int PageMarket = 6;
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

Wire::Wire(ITSObj& plugin, const GxSetup& setup, const CString& settings, DWORD supportTrade)
    : m_plugin(plugin)
    , m_setup(setup)
    , m_settings(settings)
{
    m_plugin.LoadTextResources();
    m_plugin.SetSupportFlags(supportTrade);
    m_plugin.SetUnitSizeProvider(this);
    m_plugin.SetGlobalOption(0);
    m_plugin.SetSimulation(0);
    m_plugin.SetInterrupted(0);
}

Wire::~Wire()
{
    m_plugin.SetUnitSizeProvider(nullptr);
    m_plugin.Release();
}

int Wire::GetUnitSize(const CString& stockId, int* isFound)
{
    constexpr int Usual = 1000;
    int size = m_setup.getLotSize ? m_setup.getLotSize(stockId) : Usual;
    *isFound = size > 0;
    return size > 0 ? size : Usual;
}

bool Wire::SpeakFor(const std::shared_ptr<Session>& session, const Servers& servers)
{
    std::pair wanted(servers, session != nullptr);
    if (m_configured == wanted && m_speaker == session)
        return true;
    m_speaker = session;
    if (session)
        m_plugin.SetSessionLists({ session->uid },
            session->accountIds.empty() ? TSTexts { session->uid } : session->accountIds, session->loginInfo);
    else
        m_plugin.SetSessionLists({ "-" }, { "-" }, "");
    if (m_configured != wanted) {
        m_configured.reset();
        if (!m_plugin.Init(MakeInitData(m_settings, m_setup.keyFile, servers, !session)))
            return false;
        m_plugin.SetLoginContext(servers.proxy, "127.0.0.1;localhost", "", "");
        m_configured = wanted;
    }
    if (session) { // Init forgets keys, so they come last
        m_plugin.SetAesSeed(session->uid, session->seed);
        m_plugin.SetUserKey(session->uid, session->checkKey);
        m_plugin.SetLoginInfoText(session->loginInfo);
    }
    return true;
}

void Wire::Run(Reply& reply, int market, int command, const GXP_ACCOUNT_INFO& account, const TSRows& rows,
    const TSCARecord* signature)
{
    auto identity = ToPlugin(account);
    reply.outcome
        = m_plugin.RunBatchByUrl(market, command, { &identity }, signature, rows, nullptr, reply.xml, &reply.set);
    FollowClock(reply);
}

void Wire::RunPage(Reply& reply, const CString& page, const std::vector<GXP_ACCOUNT_INFO>& accounts, const TSTexts& row)
{
    std::deque<TSAccount> identities;
    TSAccounts pointers;
    for (auto& account : accounts)
        pointers.push_back(&identities.emplace_back(ToPlugin(account)));
    int command = accounts.front().accountKind == GX_ACCOUNT_OVERSEAS ? OverseasPageCommand : PageCommand;
    reply.outcome = m_plugin.RunByUrl(PageMarket, command, page, pointers, { row }, nullptr, reply.xml, &reply.set);
    FollowClock(reply);
}

// The broker refuses forms whose stamp is far from its own time.
void Wire::FollowClock(const Reply& reply)
{
    auto serverTime = ReadMoment(reply.set.ServerTime).ToTime();
    if (serverTime <= 0)
        return;
    m_clockOffset = static_cast<int>(CTime::GetCurrentTime().GetTime() - serverTime);
    m_plugin.SetGlobalOption(m_clockOffset);
}

std::int64_t Wire::GetServerTime() const
{
    return CTime::GetCurrentTime().GetTime() - m_clockOffset;
}

}
