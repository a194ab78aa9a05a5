/*
 * Links the quick-trade windows of add-ons with the broker and the quote service. A message window
 * of its own receives quote notices, trade notices, replies and timers. A question goes through
 * Send, which files it in m_queries under an id that is also its timer; the reply or the timeout
 * gets it back through Take, and the result is passed to the window if that still shows the same
 * account and symbol. Trade notices start automatic questions, and m_given remembers what position
 * each window should reach, so that lists which lag behind a fill are asked for again.
 */
#include "host/plugins/WVQTHelperImp.h"

#include "host/plugins/NoticeMatch.h"
#include "host/plugins/PluginHost.h"
#include "host/plugins/QTReplies.h"
#include "libs/broker/gxlists.h"
#include "libs/market/DataSets.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/TradeViewDialogs.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeMessages.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/TradedSymbol.h"
#include "services/accounts/TradeSvcAccount.h"
#include "shell/FrameMessages.h"
#include "shell/IFrameMgr.h"
#include "trade/views/TradeHost.h"
#include "util/ProgramLog.h"

#include <ranges>

constexpr UINT AnswerMs = 60'000;
// Queries use the timer ids 0 to 9999, so 10000 is free for the lag timer.
constexpr UINT_PTR QueryIds = 10'000, LagTimer = QueryIds;

static int AccountKindOfQuery(int market)
{
    return market == QTStock ? GX_ACCOUNT_STOCK : GX_ACCOUNT_FUTOPT;
}

BOOL CWVQTHelperImp::Create(CWnd* parent, UINT id)
{
    // Never visible, but needed before the first question: replies and timers are addressed to
    // this window.
    if (!CWnd::Create(nullptr, "", WS_CHILD, CRect(), parent, id))
        return FALSE;
    GetTradeHub()->AddNotifyWnd(m_hWnd);
    return TRUE;
}

void CWVQTHelperImp::Term()
{
    // Windows and listener go first, so that nothing that arrives during the cancelling can reach
    // them. The exchange empties the map before the loop, which therefore doesn't walk a container
    // that a cancelled request might change. Without a message window, the rest is skipped.
    m_windows = {};
    m_listener = nullptr;
    for (auto& [id, query] : std::exchange(m_queries, {}))
        query.request->Cancel();
    if (!m_hWnd)
        return;
    GetTradeHub()->RemoveNotifyWnd(m_hWnd);
    DestroyWindow();
}

LRESULT CWVQTHelperImp::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_RW_NOTIFY:
        OnQuoteNotice(wParam, lParam);
        return 0;
    case WM_TRADESESSION:
        m_lagPause.Reset();
        m_isLagging = false; // the next question needn't wait for an earlier pause
        OnTradeNotice(reinterpret_cast<const GXP_NOTIFY*>(lParam));
        return 0;
    case WM_TRADE_REQUERY:
        if (!wParam) // else one view asks for its peers
            OnTradeNotice(nullptr);
        return 0;
    case WM_TRADEREQUEST:
        // The id comes back in lParam. A reply to a question that has timed out or was withdrawn
        // finds no entry, gets a query without a window and is dropped.
        if (auto query = Take(static_cast<UINT_PTR>(lParam)); query.window) {
            CComPtr<ITSResult> result;
            if (query.request->GetResult(&result))
                OnReply(query, *result);
        }
        return 0;
    case WM_TIMER:
        // The lag timer shares WM_TIMER with the timeouts. A null notice makes the windows ask
        // again without news from the broker.
        if (wParam == LagTimer) {
            KillTimer(LagTimer);
            m_isLagging = false;
            OnTradeNotice(nullptr);
        } else if (auto query = Take(wParam); query.window) {
            query.request->Cancel();
            // The user is told of a timeout only while the window still shows what was asked
            // about.
            if (FindAccount(query))
                TellFailure(query, QTTimeout, &query.type);
        }
        return 0;
    default:
        return CWnd::WindowProc(message, wParam, lParam);
    }
}

// ---- The windows --------------------------------------------------------------------------------------------------

std::vector<IWVQTWnd*> CWVQTHelperImp::GetWindows() const
{
    // A copy, because a window that is called may register or unregister windows. Loops that call
    // into windows therefore test Has again before each call.
    std::vector<IWVQTWnd*> windows;
    std::ranges::copy_if(m_windows, std::back_inserter(windows), [](auto* window) { return window != nullptr; });
    return windows;
}

bool CWVQTHelperImp::Has(IWVQTWnd* window) const
{
    return window && std::ranges::find(m_windows, window) != m_windows.end();
}

int CWVQTHelperImp::RegisterWnd(IWVQTWnd* window)
{
    auto place = std::ranges::find(m_windows, nullptr);
    // -1 for null, for a window that is already registered and for a full table. Otherwise the
    // result is the index of the slot, which stays the window's own until it unregisters.
    if (!window || Has(window) || place == m_windows.end())
        return -1;
    *place = window;
    return static_cast<int>(place - m_windows.begin());
}

int CWVQTHelperImp::UnregisterWnd(IWVQTWnd* window, int* isLast)
{
    if (!Has(window))
        return 0;
    *std::ranges::find(m_windows, window) = nullptr;
    // Queries and position counts are tied to the window's pointer, which may be dangling after
    // this call. What is under way is cancelled along with its timer, or a late answer would be
    // given to a window that is gone.
    m_given.erase(window);
    std::erase_if(m_queries, [&](auto& query) {
        if (query.second.window != window)
            return false;
        query.second.request->Cancel();
        KillTimer(query.first);
        return true;
    });
    // Posted, not sent, so the frame manager acts on it after this call has returned.
    if (GetFrameMgr())
        GetFrameMgr()->GetWnd()->PostMessage(
            WM_FRAMEMGR_FRAMEGONE, reinterpret_cast<WPARAM>(window->GetPluginObject()));
    if (isLast)
        *isLast = GetWindows().empty();
    return 1;
}

int CWVQTHelperImp::CanRegister()
{
    return std::ranges::find(m_windows, nullptr) != m_windows.end();
}

int CWVQTHelperImp::Broadcast(int command)
{
    if (!m_hWnd)
        return 0;
    // With no window open, quick trade is opened first. The loop fetches the list anew, so a
    // window that registers during the opening gets the command too.
    if (auto* host = FindFrameMgrFeature<CPluginHost>(); GetWindows().empty() && host)
        host->OpenQuickTrade();
    for (auto* window : GetWindows()) {
        if (Has(window))
            window->OnCommand(command);
    }
    return 1;
}

// ---- Small questions ----------------------------------------------------------------------------------------------

int CWVQTHelperImp::IsAccountSigned(AccInfo* account)
{
    return account && account->signFlag == 1;
}

int CWVQTHelperImp::HasSignedAccount()
{
    auto* service = GetActiveSvcAccount();
    auto* user = service ? service->FindAccount(service->UID()) : nullptr;
    // Looks at the accounts of the active user; one with a sign flag of 1 is enough.
    return user && std::ranges::count(user->GetAccounts(), 1, &AccInfo::signFlag) > 0;
}

int CWVQTHelperImp::CanHedge(const CString& symbol, AccInfo* account)
{
    return DealMgr()->CanHedge(symbol, account);
}

CString CWVQTHelperImp::GetTradeID(const CString& symbol)
{
    constexpr int Futures = 3;
    char tradeId[20] = {}, id[20] = {};
    // The second lookup needs the result of the first. If either leaves id empty, the symbol
    // itself is returned.
    if (RwGetTradeID(symbol, tradeId))
        RwGetWVID(Futures, tradeId, id);
    return *id ? CString(id) : symbol;
}

CString CWVQTHelperImp::GetTradeIDOfSymbol(const CString& symbol)
{
    CStaticKey key;
    CString text;
    key.GetFieldString(symbol, 0, text); // binds it
    auto id = GetTradedSymbol(key);
    // A key without a traded symbol falls back on the symbol as given.
    return GetTradeID(id.IsEmpty() ? symbol : id);
}

CString CWVQTHelperImp::GetDefAccount(const CString& kindKey)
{
    auto* store = DealMgr()->GetAccMgrIF();
    return store ? store->GetDefAccount(kindKey) : CString();
}

void CWVQTHelperImp::SetLastTradeID(int kind, const CString& account)
{
    // Each of the three kinds has its own last account; another kind changes nothing.
    if (kind == GX_DEAL_STOCK)
        CDealMgr::strAccLastTradeID = account;
    else if (kind == GX_DEAL_FUTURES)
        CDealMgr::strAccLastTradeIDFutOpt = account;
    else if (kind == GX_DEAL_OVERSEAS)
        CDealMgr::strAccLastTradeIDHK = account;
}

// ---- Quotes -------------------------------------------------------------------------------------------------------

void CWVQTHelperImp::OnQuoteNotice(WPARAM kind, LPARAM payload)
{
    // Comes before the notice is read, as the tick count below is not worth updating for nobody.
    if (!m_listener && GetWindows().empty())
        return;
    auto notice = DataNotify::FromMessage(kind, payload);
    CString symbol = notice.GetSymbolID() ? notice.GetSymbolID() : "";
    int code = -1, ticks = 0, count = 0;
    if (notice.GetKind() == RWS_ExchSymbolChage) {
        code = QTSymbolsChanged;
        // This notice concerns the symbols as a whole, so no single one is named.
        symbol.Empty();
    } else if (notice.AsSunrise())
        code = QTSunrise;
    else if (notice.AsTick()) {
        // The key is fetched only if trades are among the changed data; otherwise ticks is -1,
        // which tells the windows that there are no new trades to count.
        auto* key = notice.ListsSet(market::SetTrades) ? GetTradeHub()->GetPoolStockKey(symbol) : nullptr;
        code = notice.GetKind() == RWS_SymbolTick ? QTTick : QTSymbolChanged;
        ticks = key ? key->UpdateTick(market::SetTrades) : -1;
        count = 1;
    } else if (auto* change = notice.AsTickListChange(); change && change->set == market::SetTrades)
        code = QTTickListChanged;
    // Notices of other kinds have no code and are not passed on.
    if (code < 0)
        return;
    for (auto* window : GetWindows()) {
        if (Has(window))
            window->OnQuoteNotice(symbol, code, ticks, count);
    }
    if (m_listener)
        m_listener->OnQuoteNotice(symbol, code, ticks, count);
}

// ---- Questions to the broker --------------------------------------------------------------------------------------

int CWVQTHelperImp::Query(
    IWVQTWnd* window, int market, int type, AccInfo* account, const CString& symbol, int isAutomatic, CWnd* parent)
{
    if (!window || !account)
        return 0;
    // Not a question to the broker: for stocks a dialog shows the quota, for the other market
    // nothing happens, and no result follows through the window.
    if (type == QTAmount) {
        COrder order;
        order.symbol = symbol;
        order.SetAccount(*account);
        CTradeServiceMgr services;
        if (market == QTStock)
            qoTradeViewQuotaDetail(parent, &order, &services);
        return 1;
    }
    CQTReqInfo query { .window = window, .type = type, .market = market == QTStock ? QTStock : QTFutOpt };
    query.service = FindServiceOf(account->id, account->kind);
    query.account = account->id;
    query.symbol = symbol;
    query.isAutomatic = isAutomatic;
    Send(query);
    return 1;
}

// Null for a pair of type and market that has no request, such as the quota of futures; Send then
// reports failure.
CComPtr<ITSRequest> CWVQTHelperImp::MakeRequest(ITSObject& service, const CQTReqInfo& query) const
{
    CComPtr<ITSRequest> request;
    bool isStock = query.market == QTStock;
    if (query.type == QTOrders)
        GxPRequest_QueryOrders(&service, &request, { .isAutomatic = query.isAutomatic, .oid = query.oid });
    else if (query.type == QTHoldings && isStock)
        GxPRequest_QueryHoldings(&service, &request, { .isAutomatic = query.isAutomatic });
    else if (query.type == QTHoldings)
        GxPRequest_TFXQueryOI(&service, &request, { .isAutomatic = query.isAutomatic });
    else if ((query.type == QTQuota || query.type == QTDayTrade) && isStock) {
        CComPtr<ITSParam> parameters;
        GxPCreateTSParam(&parameters);
        // The broker wants the code without its market: "1234.XY" becomes "1234". A symbol without
        // a point gives an empty text.
        parameters->values = { query.symbol.Left(std::max(0, query.symbol.ReverseFind('.'))) };
        GxPRequest_MIXQueryData(&service, &request, query.type == QTQuota ? "eQuota2" : "eDayTrade", parameters);
    }
    return request;
}

// Few queries of one kind are under way: the first to be answered asks once more for those that were left out.
bool CWVQTHelperImp::LeavesToNext(const CQTReqInfo& query)
{
    constexpr int MostAwaited = 2; // by each window, of one kind
    // The order's id isn't part of the key, so questions about different orders of one account
    // count together.
    auto keyOf = [](const CQTReqInfo& info) {
        return std::tie(info.window, info.type, info.market, info.service, info.account, info.symbol);
    };
    auto awaited = m_queries | std::views::values
        | std::views::filter([&](auto& other) { return keyOf(other) == keyOf(query); });
    // What the user asked for goes out regardless of the number under way. A question about a
    // single order isn't of that sort, even if it isn't marked automatic.
    bool isAskedFor = !query.isAutomatic && query.oid.IsEmpty(); // by the user
    if (isAskedFor || std::ranges::distance(awaited) < MostAwaited)
        return false;
    // With two alike under way, a third is dropped and the first marked. When that one is answered
    // or times out, Take sends a single new question, which stands for however many were dropped.
    awaited.front().isOutdated = true;
    return true;
}

bool CWVQTHelperImp::Send(CQTReqInfo query)
{
    // True also for a question that was left out, since a later one will cover it. False means
    // that nothing went out and nothing will.
    if (LeavesToNext(query))
        return true;
    auto service = DealMgr()->GetTSObject(query.service);
    GXP_ACCOUNT_INFO info;
    if (!service
        || !DealMgr()->BuildRequestAccInfo(service, info, query.account, "5", AccountKindOfQuery(query.market)))
        return false;
    query.request = MakeRequest(*service, query);
    // Wraps around to stay below LagTimer: 9999 is followed by 0.
    auto id = (m_lastId + 1) % QueryIds;
    if (!query.request || query.request->SetAccountInfo(info) < 0)
        return false;
    m_lastId = id;
    if (query.request->Call({ m_hWnd, WM_TRADEREQUEST, id }) < 0)
        return false;
    // Filed after Call has succeeded, so a failed one leaves neither entry nor timer behind. The
    // query is moved from here and mustn't be read below.
    m_queries[id] = std::move(query);
    SetTimer(id, AnswerMs);
    return true;
}

CWVQTHelperImp::CQTReqInfo CWVQTHelperImp::Take(UINT_PTR id)
{
    KillTimer(id);
    // Taking the entry out makes sure that a question is finished once, by reply or by timeout. It
    // also lowers the count in LeavesToNext before the follow-up is sent. An unknown id gives an
    // empty query.
    auto node = m_queries.extract(id);
    auto query = node ? std::move(node.mapped()) : CQTReqInfo();
    if (query.isOutdated)
        Ask(query, query.type);
    return query;
}

void CWVQTHelperImp::OnReply(CQTReqInfo& query, ITSResult& result)
{
    int code = result.GetResultCode();
    bool isBehind = code == GXP_OK && query.type == QTOrders && GxPResult_IsBehind(result);
    if (isBehind)
        AskAgainSoon();
    // A question about one order is handled by itself. An error is passed on as an empty list,
    // which makes UpdateOrder ask for the whole list.
    if (!query.oid.IsEmpty()) {
        UpdateOrder(query, code == GXP_OK ? ReadOrders(result, {}) : std::vector<COrder>());
        return;
    }
    auto account = FindAccount(query);
    if (!account)
        return;
    // A failed quota question isn't reported here but goes on to ReadQuota, which decides whether
    // there is something to deliver.
    if (code != GXP_OK && query.type != QTQuota) {
        CString text;
        if (!DealMgr()->GetConfigObject().XferErrorCode(code, &text))
            text = FormatText(
                "%d|Error Code:%s\nError Message:%s", query.type, result.GetCodeText(), result.GetMsgText());
        TellFailure(query, QTFailure, &text);
        return;
    }
    bool isStock = query.market == QTStock;
    if (int hasChanged = 0; isBehind) // what the list lacks isn't gone
        GiveUpdates(query, *account, ReadOrders(result, query.symbol), hasChanged);
    else if (query.type == QTOrders)
        Deliver(query, ReadOrders(result, query.symbol));
    else if (query.type == QTHoldings)
        GivePositions(query, isStock ? ReadStockHoldings(result, query.symbol) : ReadPositions(result, query.symbol));
    else if (auto answer = query.type == QTQuota ? ReadQuota(result.GetXML()) : ReadDayTrade(result.GetXML()))
        Deliver(query, { *std::move(answer) });
}

// What the program has asked for by itself, it asks for again.
void CWVQTHelperImp::TellFailure(const CQTReqInfo& query, QTErrorKind kind, void* argument)
{
    if (query.isAutomatic)
        AskAgainSoon();
    query.window->OnQueryError(kind, argument);
}

void CWVQTHelperImp::AskAgainSoon()
{
    // While a timer runs, further calls neither restart it nor use up the next pause, so a burst
    // of notices leads to one repeat.
    if (!std::exchange(m_isLagging, true))
        SetTimer(LagTimer, m_lagPause.GetNextMs());
}

std::optional<AccInfo> CWVQTHelperImp::FindAccount(const CQTReqInfo& query)
{
    // The user may have switched account or symbol since the question was sent. The answer then
    // belongs to nothing on view, and callers drop it. A query without a symbol never matches.
    AccInfo account;
    if (!query.window->GetAccount(&account) || account.kind != AccountKindOfQuery(query.market)
        || query.account != account.id || query.symbol.IsEmpty() || query.window->GetSymbol() != query.symbol)
        return {};
    return account;
}

int CWVQTHelperImp::Deliver(const CQTReqInfo& query, std::vector<COrder> orders)
{
    auto account = FindAccount(query);
    if (!account)
        return 0;
    CPtrArray given;
    for (auto& order : orders) {
        order.TSID = query.service;
        if (query.type == QTOrders || query.type == QTHoldings)
            order.SetAccount(*account);
        // The array ends with this call, but the orders don't: they pass to the window.
        given.Add(new COrder(std::move(order)));
    }
    return query.window->OnQueryResult(query.market, query.type, &given);
}

void CWVQTHelperImp::GivePositions(const CQTReqInfo& query, std::vector<COrder> positions)
{
    auto& given = Given(query);
    given.held = CountHeld(positions, query.symbol);
    // With no repeats left the list is taken as it is and becomes the new expected position. Say 5
    // are held and a fill adds 2: OnTradeNotice expects 7, and a list that still says 5 is asked
    // for again until it catches up or the repeats are used up.
    if (!given.questions)
        given.expected = given.held;
    if (given.AreComplete())
        given.questions = GivenPositions::MostQuestions;
    else
        AskAgainSoon();
    // Read before Deliver, because the window may unregister in that call, which erases the entry
    // behind given. For the same reason Has is tested before the window is called again.
    bool areOld = given.AreOld();
    // For stocks the window's answer doesn't count as a refusal, though the list is still
    // delivered.
    bool isTaken = Deliver(query, std::move(positions)) || query.market == QTStock;
    if ((areOld || !isTaken) && Has(query.window))
        query.window->OnPositionRefreshFailed();
}

CWVQTHelperImp::GivenPositions& CWVQTHelperImp::Given(const CQTReqInfo& query)
{
    auto& given = m_given[query.window];
    // Counts of another account or symbol say nothing about this one, so the entry starts afresh.
    if (given.account != query.account || given.symbol != query.symbol)
        given = { query.account, query.symbol };
    return given;
}

// ---- Trade notices ------------------------------------------------------------------------------------------------

void CWVQTHelperImp::OnTradeNotice(const GXP_NOTIFY* notice)
{
    for (auto* window : GetWindows()) {
        AccInfo account;
        if (!Has(window) || !window->GetAccount(&account))
            continue;
        auto service = FindServiceOf(account.id, account.kind);
        // A null notice must not come out as partial work: the code below reads the notice's
        // fields unless the work is a full refresh.
        auto work = MatchAccountKey(notice, service, account.id, account.kind);
        if (work == NoticeWork::None || (account.kind != GX_ACCOUNT_STOCK && account.kind != GX_ACCOUNT_FUTOPT))
            continue;
        CQTReqInfo query { .window = window, .market = account.kind == GX_ACCOUNT_STOCK ? QTStock : QTFutOpt };
        query.symbol = window->GetSymbol();
        query.service = service;
        query.account = account.id;
        if (int hasChanged = 0; notice)
            GiveUpdates(query, account, ReadOrders(notice->accepted, query.symbol), hasChanged);
        auto& given = Given(query);
        bool mayHaveFills = work == NoticeWork::Refresh || notice->hasFill;
        if (!notice) {
            // Comes from the lag timer or a requery and uses up one repeat, which is what ends the
            // asking.
            given.questions = std::max(0, given.questions - 1);
        } else if (mayHaveFills) {
            auto filled = CountFilled(*notice, query.symbol);
            // Adds the fill to what was expected, such as 5 + 2 = 7. If either number is unknown
            // the sum is too, and no guess is kept.
            given.expected = given.expected && filled ? std::optional(*given.expected + *filled) : std::nullopt;
            given.questions = GivenPositions::MostQuestions;
            AskAgainSoon(); // also if no list comes
        }
        if (given.AreOld())
            window->OnPositionRefreshFailed();
        if (mayHaveFills)
            Ask(query, QTHoldings);
        if (work == NoticeWork::Refresh) {
            Ask(query, QTOrders);
            continue;
        }
        for (auto& order : notice->orders) {
            query.oid = order.oid;
            query.hasFill = notice->hasFill;
            // Orders are asked for one by one, which spares the whole list. That list is the
            // fallback for an order without an id or a question that couldn't be sent.
            if (query.oid.IsEmpty() || !Send(query))
                Ask(query, QTOrders);
        }
    }
}

void CWVQTHelperImp::Ask(const CQTReqInfo& query, int type)
{
    // Built anew and not copied, so that the order's id, its fill mark and the old request don't
    // carry over. Being automatic, it is subject to the limit in LeavesToNext.
    CQTReqInfo next { .window = query.window, .type = type, .market = query.market };
    next.symbol = query.symbol;
    next.service = query.service;
    next.account = query.account;
    next.isAutomatic = 1;
    Send(next);
}

void CWVQTHelperImp::UpdateOrder(const CQTReqInfo& query, std::vector<COrder> orders)
{
    AccInfo account;
    int hasChanged = 0;
    if (!query.window->GetAccount(&account) || query.account != account.id)
        return;
    // The empty list has to be tested here, since GiveUpdates would call it a success.
    bool isUpdated = !orders.empty() && GiveUpdates(query, account, std::move(orders), hasChanged);
    if (!isUpdated) {
        WriteProgramLog(LogError, "CWVQTHelperImp: order %s could not be updated alone", query.oid);
        Ask(query, QTOrders);
    }
    // An order that couldn't be updated may hide a fill, so the holdings are fetched as well.
    if (!isUpdated || hasChanged)
        Ask(query, QTHoldings);
}

// False: the window wants all of them.
bool CWVQTHelperImp::GiveUpdates(
    const CQTReqInfo& query, const AccInfo& account, std::vector<COrder> orders, int& hasChanged)
{
    bool isTaken = true;
    for (auto& order : orders) {
        if (auto symbol = query.window->GetSymbol(); !COrderUtil::IsOrderOf(order, symbol)) {
            // An order for another symbol isn't shown in this window, but its fill may still
            // change the holding on view; the caller then asks for the holdings.
            hasChanged |= query.hasFill && ChangesHolding(order, symbol);
            continue;
        }
        order.TSID = query.service;
        order.SetAccount(account);
        auto* given = new COrder(std::move(order));
        // &= keeps going after a refusal, so the remaining orders still reach the window, and one
        // refusal is enough for false.
        isTaken &= query.market == QTStock ? query.window->UpdateOneStock(given, query.hasFill) != 0
                                           : query.window->UpdateOneFutopt(given, &hasChanged, query.hasFill) != 0;
    }
    return isTaken;
}
