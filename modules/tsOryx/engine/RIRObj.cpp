/*
 * Sets up a service object and keeps its state between runs: settings, servers, session lists,
 * texts, and the times of resets and trade traffic. Init reads the XML document, starts the cipher
 * engine and creates the request manager, which needs a user and an account from an earlier
 * SetSessionLists. The setters for proxy, seed, check key and login text write into that manager,
 * so they follow Init and return 0 without it.
 */
#include "modules/tsOryx/engine/RIRObj.h"

#include "modules/tsOryx/engine/Cipher.h"
#include "modules/tsOryx/engine/Log.h"
#include "modules/tsOryx/engine/Texts.h"
#include "platform/file/path.h"
#include "platform/res/resource.h"
#include "platform/text/time.h"

#include <algorithm>

extern "C" const ResourceTable* tsOryxResources();

namespace oryx {

namespace {

constexpr int SecondsOfDay = 86400;
constexpr int DefaultUnitSize = 1000;
// The position here is the index that GetTextResource takes: 0 gives 3001, 1 gives 3000. The list
// may not grow past m_texts, which has five entries.
constexpr UINT TextIds[] = { 3001, 3000, 3002, 3003, 3004 };

// The next moment with this time of day (hhmm); null when there is no such time.
std::optional<std::int64_t> NextTimeOfDay(int time)
{
    // 200 splits into 2 and 0, so 02:00; 2400 and 175 are refused, which makes ReadSettings and
    // then Init fail.
    if (time / 100 > 23 || time % 100 > 59)
        return {};
    auto now = CTime::GetCurrentTime();
    CTime moment(now.GetYear(), now.GetMonth(), now.GetDay(), time / 100, time % 100, 0);
    // At 01:30:20 a time of 130 is already past, so a day is added; at 01:30:00 or earlier,
    // today's moment is kept.
    return moment.GetTime() + (moment < now ? SecondsOfDay : 0);
}

}

CString GetModuleText(UINT id)
{
    return tsOryxResources()->FindString(id);
}

RIRObj& GetServiceObject()
{
    static RIRObj object;
    return object;
}

// Drops the request manager with its keys, the texts and the activity times, while the service
// object keeps its settings and session lists for a later Init.
void RIRObj::Release()
{
    m_requests.reset();
    m_hasTexts = false;
    std::fill(std::begin(m_lastTradeActivity), std::end(m_lastTradeActivity), 0);
    for (auto& text : m_texts)
        text.clear();
    // Has to stay the last step, because no member may be touched once the line is gone.
    if (m_isLine)
        delete this;
}

// The line starts with default settings and no manager, since nothing is copied from this object;
// it needs its own session lists and Init. The caller ends it with Release.
ITSObj* RIRObj::OpenLine()
{
    auto* line = new RIRObj;
    line->m_isLine = true;
    return line;
}

int RIRObj::GetServiceName(CString* name)
{
    if (name)
        *name = GetModuleText(IdServiceName);
    return name != nullptr;
}

int RIRObj::GetTSID(CString* id)
{
    if (id)
        *id = GetModuleText(IdServiceId);
    return id != nullptr;
}

// ---- Configuration ------------------------------------------------------------------------------------------------

int RIRObj::Init(const CString& configuration)
{
    CXmlDoc document;
    if (!document.LoadXml(configuration))
        return 0;
    // The installed key file is the fallback when the document names none. Its path stays in
    // m_unreadKeyFile only if the engine does not start, which lets a caller tell this failure
    // from a bad reset time.
    CString keyFile = FindInstalledFile("Plugin/tsOryx.keys");
    SelectText(document.Root, "/TSInitData/KeyFile", keyFile);
    m_unreadKeyFile = StartCipherEngine(keyFile) ? CString() : keyFile;
    if (!m_unreadKeyFile.IsEmpty() || !ReadSettings(document.Root))
        return 0;
    // Comes after ReadSettings because the manager takes the cipher settings when it is
    // constructed. A repeated Init builds a new one, without the seeds and check keys set before.
    CreateRequestManager();

    auto folder = GetProgramFolder() + "/Log";
    auto name = GetModuleText(IdServiceName);
    theSessionLog.storage(folder, "QO", name, FALSE);
    theSessionLog(LogInformation)
        .Write("VERIZ Init OK Enc=%d EncMethod=%s", m_settings.Encrypt, m_settings.EncryptMethod);
    theTradeLog.storage(folder, "TS", name, TRUE);
    return 1;
}

// A missing element leaves its member alone, unless another setting stands in for it.
bool RIRObj::ReadSettings(XmlElement root)
{
    auto& s = m_settings;
    auto text = [&](const char* name, CString& value) {
        return SelectText(root, FormatText("/TSInitData/%s", name).c_str(), value);
    };
    auto number = [&](const char* name, int& value) {
        return SelectUInt(root, FormatText("/TSInitData/%s", name).c_str(), value);
    };
    auto textOr = [&](const char* name, CString& value, const CString& other) {
        if (!text(name, value))
            value = other;
    };
    auto numberOr = [&](const char* name, int& value, int other) {
        if (!number(name, value))
            value = other;
    };

    text("StockServer", s.StockServer);
    text("HKStockServer", s.HKStockServer);
    number("StockTradeCheckPeriod", s.StockTradeCheckPeriod);
    number("HKStockTradeCheckPeriod", s.HKStockTradeCheckPeriod);
    number("StockPwdLevel", s.StockPwdLevel);
    number("FuturePwdLevel", s.FuturePwdLevel);
    number("HKPwdLevel", s.HKPwdLevel);
    number("Encrypt", s.Encrypt);
    text("EncryptMethod", s.EncryptMethod);
    number("LogLevel", s.LogLevel);
    number("SocketOrder", s.SocketOrder);
    number("SocketEncrypt", s.SocketEncrypt);
    number("StockOrderExpireTime", s.StockOrderExpireTime);
    number("FutureOrderExpireTime", s.FutureOrderExpireTime);
    number("StockResetTime", s.StockResetTime);
    number("FutureResetTime", s.FutureResetTime);

    auto stockReset = NextTimeOfDay(s.StockResetTime);
    auto futureReset = NextTimeOfDay(s.FutureResetTime);
    if (!stockReset || !futureReset)
        return false;
    m_nextStockReset = *stockReset;
    m_nextFutureReset = *futureReset;

    number("QOSEncrypt", s.QOSEncrypt);
    text("QOSEncryptMethod", s.QOSEncryptMethod);
    // The fallbacks need the plain values read first. With SocketTimeout 30 and no
    // TradeSocketTimeout, the trade value becomes 30, not its default of 120.
    textOr("StockServerForTrade", s.StockServerForTrade, s.StockServer);
    textOr("HKStockServerForTrade", s.HKStockServerForTrade, s.HKStockServer);
    text("StockServerSim", s.StockServerSim);
    textOr("StockServerSimForTrade", s.StockServerSimForTrade, s.StockServerSim);
    number("SocketTimeout", s.SocketTimeout);
    number("HttpTimeout", s.HttpTimeout);
    numberOr("TradeSocketTimeout", s.TradeSocketTimeout, s.SocketTimeout);
    numberOr("TradeHttpTimeout", s.TradeHttpTimeout, s.HttpTimeout);
    numberOr("MultiTradeSocketTimeout", s.MultiTradeSocketTimeout, s.SocketTimeout);
    numberOr("MultiTradeHttpTimeout", s.MultiTradeHttpTimeout, s.HttpTimeout);
    return true;
}

// Without a user and an account there is none, and every run fails.
void RIRObj::CreateRequestManager()
{
    m_requests.reset();
    if (m_userIds.empty() || m_accountIds.empty())
        return;
    m_requests = std::make_unique<CReqMgr>(
        m_line, m_settings.Encrypt != 0, m_settings.SocketEncrypt != 0, m_settings.EncryptMethod);
    m_requests->SetDefaultIds(m_userIds.front(), m_accountIds.front());
}

// An empty query address skips its whole group, even when an order address is given. The
// simulation mode decides which stock order address changes, so it has to be set beforehand.
void RIRObj::SetServers(const CString& query, const CString& order, const CString& hkQuery, const CString& hkOrder)
{
    auto& s = m_settings;
    if (!query.IsEmpty()) {
        s.StockServer = query;
        if (m_isSimulation)
            s.StockServerSimForTrade = order.IsEmpty() ? s.StockServerSim : order;
        else
            s.StockServerForTrade = order.IsEmpty() ? query : order;
    }
    if (!hkQuery.IsEmpty()) {
        s.HKStockServer = hkQuery;
        s.HKStockServerForTrade = hkOrder.IsEmpty() ? hkQuery : hkOrder;
    }
}

void RIRObj::SetSessionLists(const TSTexts& userIds, const TSTexts& accountIds, const CString& loginInfo)
{
    if (m_isLine) { // which speaks for one login at a time
        m_userIds.clear();
        m_accountIds.clear();
    }
    AddMissing(m_userIds, userIds);
    AddMissing(m_accountIds, accountIds);
    m_loginInfo = loginInfo;
    if (m_requests && !m_userIds.empty() && !m_accountIds.empty())
        m_requests->SetDefaultIds(m_userIds.front(), m_accountIds.front());
}

void RIRObj::SetGlobalOption(int clockOffset)
{
    SetClockOffset(clockOffset);
}

int RIRObj::SetLoginContext(const CString& proxy, const CString& proxyBypass, const CString&, const CString&)
{
    if (m_requests)
        m_requests->SetLoginContext(proxy, proxyBypass);
    return m_requests != nullptr;
}

int RIRObj::SetAesSeed(const CString& userId, const CString& seed)
{
    if (m_requests)
        m_requests->SetAesSeed(userId, seed);
    return m_requests != nullptr;
}

int RIRObj::SetUserKey(const CString& userId, const CString& checkKey)
{
    if (m_requests)
        m_requests->SetUserKey(userId, checkKey);
    return m_requests != nullptr;
}

int RIRObj::SetLoginInfoText(const CString& text)
{
    if (m_requests)
        m_requests->SetLoginInfoText(text);
    return m_requests != nullptr;
}

// ---- What the module carries for the program ----------------------------------------------------------------------

int RIRObj::LoadTextResources()
{
    for (std::size_t i = 0; i < std::size(TextIds); ++i)
        m_texts[i] = tsOryxResources()->FindText(ResourceKind::File, TextIds[i]);
    m_hasTexts = true;
    return 1;
}

// The pointer belongs to m_texts and stays valid until the next LoadTextResources or Release. Null
// covers texts not loaded, an index out of range and an empty text.
const char* RIRObj::GetTextResource(int index)
{
    bool isThere = m_hasTexts && index >= 0 && index < std::ssize(m_texts) && !m_texts[index].empty();
    return isThere ? m_texts[index].c_str() : nullptr;
}

// A null isFound also gives 1000, because the provider is asked only when there is a flag to fill.
int RIRObj::GetUnitSize(const CString& stockId, int* isFound)
{
    return m_unitSizeProvider && isFound ? m_unitSizeProvider->GetUnitSize(stockId, isFound) : DefaultUnitSize;
}

// ---- Days and connections -----------------------------------------------------------------------------------------

int RIRObj::AdvanceResetTime(int market)
{
    // Market 2 has the stock time and market 4 the futures time; others give 0. A time that has
    // come moves by one day per call, so after a gap of several days 1 is returned repeatedly
    // until the time lies ahead.
    auto* next = market == 2 ? &m_nextStockReset : market == 4 ? &m_nextFutureReset : nullptr;
    if (!next || *next > CTime::GetCurrentTime().GetTime())
        return 0;
    *next += SecondsOfDay;
    return 1;
}

// Markets 2 and 4 share slot 0, and market 5 has slot 1. With a period of 60 and activity at 1000,
// the check falls due at 1061, as the comparison is strict. A period of 0 turns it off.
bool RIRObj::IsCheckDue(int market, int period)
{
    if (period <= 0 || (market != 2 && market != 4 && market != 5))
        return false;
    std::lock_guard lock(m_lock);
    return m_lastTradeActivity[market == 5] + period < CTime::GetCurrentTime().GetTime();
}

void RIRObj::MarkTradeActivity(int market)
{
    std::lock_guard lock(m_lock);
    if (market == 2 || market == 4 || market == 5)
        m_lastTradeActivity[market == 5] = CTime::GetCurrentTime().GetTime();
}

void RIRObj::CheckTradeConnection(int market)
{
    bool isHK = market == 5;
    if (!m_requests
        || !IsCheckDue(market, isHK ? m_settings.HKStockTradeCheckPeriod : m_settings.StockTradeCheckPeriod))
        return;
    TSRequestRecord record;
    record.Url = (isHK ? HKServers() : StockServers()).order.TrimRight('/') + "/check.aspx";
    if (!m_requests->Send(record))
        theTradeLog(LogError).Write("CheckTradeConnection Fail Cmd=[%d] Url=[%s]", market, record.Url);
    // Marked even after a failure, so the next try waits a full period.
    MarkTradeActivity(market);
}

}
