/*
 * Keeps the broker's orders and fills by account number and answers the trade windows from them.
 * Notices and timers mark accounts as due, AskWhatIsDue starts the requests, and OnAnswer merges
 * what comes, tells the windows when the account's round is over and asks for what fell due
 * meanwhile. Because lists may lag behind what was just sent, accepted reductions and new prices
 * are noted beside the records and laid over them for a while. KeepOnly has to name an account
 * first: without a book, queries and notes for it are dropped.
 */
#include "libs/orders/TradeCenter.h"

#include "libs/broker/gxlists.h"
#include "libs/broker/GxObj.h"
#include "libs/orders/BrokerCalls.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/SentOrder.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "platform/base/clock.h"

#include <ranges>
#include <set>

namespace {

constexpr UINT_PTR RetryTimer = 1, LagTimer = 2;
constexpr UINT RetryMs = 3000;
constexpr std::size_t MostSingleQueries = 4; // beyond them the whole list is cheaper

// Not every list has times, but none that comes lags for so long.
bool MayLag(std::int64_t notedAt, std::int64_t lastListAt)
{
    constexpr std::int64_t LongestLag = 10'000'000;
    // Holds while no order list has come since the note, however long that takes, and otherwise
    // until LongestLag has passed.
    return lastListAt < notedAt || GetSteadyTime() - notedAt < LongestLag;
}

// That the broker has taken. The exchange may still refuse it.
struct Reduction {
    double newQty = 0; // fills included
    GXP_TIME listed; // what the lists knew of the order then
    std::int64_t notedAt = 0;

    // Any later state shows what became of it.
    bool IsPending(const GXP_ORDER_RECORD& order, std::int64_t lastListAt) const
    {
        // A later time in the record means that the lists have caught up. An unchanged time proves
        // nothing, so MayLag sets the end.
        return order.updated <= listed && MayLag(notedAt, lastListAt);
    }
};

// That the broker is asked for, one after the other.
struct NewPrices {
    std::vector<double> prices; // all that a list may still show: first those that were listed when a change left
    std::int64_t notedAt = 0;
};

template <class Value>
const Value& Find(const std::map<CString, Value>& values, const CString& key) // empty for an unknown one
{
    // Static because it is returned by reference and has to outlive the call.
    static const Value none;
    auto value = values.find(key);
    return value == values.end() ? none : value->second;
}

double GetCancelledOf(const GXP_ORDER_RECORD& order)
{
    // The larger of the two keeps fills from counting as cancelled when `current` is below them:
    // qty 10, current 4 and filled 6 give 4, not 6.
    return order.qty - std::max(order.current, order.filled);
}

// Only a limit can have been changed; of others not every list tells the kind.
CString FormatPriceNow(const COrder& sent, const GXP_ORDER_RECORD& record)
{
    auto now = sent;
    if (sent.HasLimitPrice()) {
        now.priceType = record.priceType;
        now.price = record.price;
    }
    return CTradeFormatUtil::FormatPrice(now);
}

bool IsOlder(const GXP_ORDER_RECORD& told, const GXP_ORDER_RECORD& known)
{
    return told.updated < known.updated;
}
bool IsOlder(const GXP_MATCH_RECORD&, const GXP_MATCH_RECORD&)
{
    // Fills carry no order in time here, so Merge lets the one told last stand.
    return false;
}

// With `wholeKind` they are all of that kind of account, which has a number of its own or shares it.
template <class Record>
void Merge(std::map<CString, Record>& known, std::deque<Record>& told, int wholeKind = GX_ACCOUNT_NONE)
{
    // A whole list replaces what was known of its kind, so a record missing from it disappears.
    // The old times go as well, which leaves IsOlder to judge records told twice or by a partial
    // answer.
    std::erase_if(known, [=](auto& entry) { return AccountKindOf(entry.second.deal) == wholeKind; });
    for (auto& record : told) {
        // With a hint try_emplace returns just the place, so the size shows whether the key was
        // new. If it wasn't, nothing has been moved out of `record` yet, and it can still replace
        // the known one. Afterwards `told` is used up.
        auto count = known.size();
        auto place = known.try_emplace(known.end(), record.Key(), std::move(record)); // lists are mostly in this order
        if (known.size() == count && !IsOlder(record, place->second))
            place->second = std::move(record);
    }
}

}

// An account has one round of queries under way at a time; what is reported meanwhile is asked for after it.
class CTradeCenter::Queries : public BrokerCalls {
public:
    struct Book {
        std::set<int> kinds; // of account that have this number
        std::map<CString, GXP_ORDER_RECORD> orders;
        std::map<CString, GXP_MATCH_RECORD> fills;
        std::map<CString, Reduction> reductions;
        std::map<CString, NewPrices> newPrices; // by order
        std::int64_t lastListAt = 0; // of orders
        std::set<CString> dueOrders;
        std::set<CString> behind; // asked for again in a moment; empty: all
        FillEcho fillEcho;
        bool isAllDue = false;
        // Holds further queries of this account back until OnRetry clears it.
        bool hasFailed = false;
        // Counts requests whose answers are awaited; orders and fills are separate ones.
        int running = 0;

        bool IsFree() const { return !running && !hasFailed; }

        // True: some have gone, whose client has left. Another's may have the same number.
        bool SetKinds(const std::set<int>& present)
        {
            // Both comparisons need the old `kinds`, so they come before the assignment. From {1}
            // to {1, 2} the lists fall due; from {1, 2} to {1} the records of kind 2 go.
            isAllDue |= !std::ranges::includes(kinds, present);
            bool hasLost = !std::ranges::includes(present, kinds);
            kinds = present;
            auto isGone = [&](auto& entry) { return !kinds.contains(AccountKindOf(entry.second.deal)); };
            if (hasLost) {
                std::erase_if(orders, isGone);
                std::erase_if(fills, isGone);
            }
            return hasLost;
        }
    };

    explicit Queries(const NotifyWindows& windows)
        : m_windows(windows)
    {
        GetTradeHub()->AddNotifyWnd(m_hWnd);
    }

    void Want(const CString& account, const CString& oid = {})
    {
        // Looked up with `find`, so that a notice about an account not in KeepOnly's list makes no
        // book for it.
        auto book = books.find(account);
        if (book == books.end())
            return;
        if (oid.IsEmpty())
            book->second.isAllDue = true;
        else
            book->second.dueOrders.insert(oid);
    }

    void WantAll()
    {
        for (auto& [account, book] : books)
            book.isAllDue = true;
    }

    void AskWhatIsDue()
    {
        auto service = DealMgr()->GetTSObject();
        if (!service)
            return;
        for (auto& [account, book] : books) {
            // Counts pairs of order and kind: 3 orders under a number shared by 2 kinds make 6,
            // more than 4, so the whole list is asked for instead. Orders of a busy account stay
            // in the set and add up until it is free.
            book.isAllDue |= book.dueOrders.size() * book.kinds.size() > MostSingleQueries;
            if (!book.isAllDue && book.IsFree())
                Ask(*service, account, std::exchange(book.dueOrders, {}));
        }
        AskForLists(*service);
    }

    const Book& Read(const CString& account) const { return Find(books, account); }

    std::map<CString, Book> books;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_TRADESESSION && lParam)
            OnNotice(*reinterpret_cast<const GXP_NOTIFY*>(lParam));
        else if (message == WM_TRADE_REQUERY && !wParam)
            WantAll();
        else if (message == WM_TIMER && wParam == LagTimer)
            OnLagOver();
        else if (message == WM_TIMER)
            OnRetry();
        else
            return BrokerCalls::WindowProc(message, wParam, lParam);
        // The handlers above just mark what is due or lift a hold; the asking happens here, after
        // them.
        AskWhatIsDue();
        return 0;
    }

private:
    // One account after the other: what the user is looking at needn't wait for those of all his customers.
    void AskForLists(ITSObject& service)
    {
        auto isDue = [](auto& entry) { return entry.second.isAllDue && entry.second.IsFree(); };
        // Ends as soon as the account just asked has a request running; its last answer comes back
        // here through AskWhatIsDue. If nothing could be started, the next account gets its turn,
        // and since isAllDue is cleared beforehand the loop runs out.
        while (!Read(m_lastListed).running) {
            // Takes turns by account number, so that a busy account can't hold up the rest. With
            // A, B and C due and B listed last, C is next, then A from the start.
            auto next = std::find_if(books.upper_bound(m_lastListed), books.end(), isDue);
            if (next == books.end())
                next = std::ranges::find_if(books, isDue);
            if (next == books.end())
                return;
            auto& [account, book] = *next;
            m_lastListed = account;
            book.isAllDue = false;
            book.dueOrders.clear();
            // The empty number asks for the whole list, which covers the single orders cleared
            // above.
            Ask(service, account, { CString() });
        }
    }

    void Ask(ITSObject& service, const CString& account, const std::set<CString>& orders)
    {
        for (auto& oid : orders) {
            for (int kind : books[account].kinds)
                Ask(service, account, kind, oid);
        }
    }

    void OnNotice(const GXP_NOTIFY& notice)
    {
        // Something new has happened, so the pauses for lagging lists start over.
        m_lagPause.Reset();
        if (auto book = books.find(notice.account); book != books.end() && !notice.accepted.empty()) {
            // Copied because Merge moves the records out, and the notice is const.
            auto accepted = notice.accepted;
            Merge(book->second.orders, accepted);
            m_windows.Post(WM_TRADE_ORDERS_CHANGED);
        }
        for (auto& [account, book] : books) {
            if (notice.kind == GXP_NOTIFY_STATE && notice.hasFill) // after a gap in the reports
                book.fillEcho.Start();
        }
        if (notice.kind == GXP_NOTIFY_STATE || notice.account.IsEmpty())
            return WantAll();
        // Without an order number the whole list falls due. The same holds for an order below
        // whose oid is empty.
        if (notice.orders.empty())
            Want(notice.account);
        for (auto& order : notice.orders)
            Want(notice.account, order.oid);
    }

    void OnRetry()
    {
        // A window timer repeats until it is killed. The failure has already set isAllDue, so
        // lifting hasFailed is enough for the query to go out again.
        KillTimer(RetryTimer);
        for (auto& [account, book] : books)
            book.hasFailed = false;
    }

    void OnLagOver()
    {
        KillTimer(LagTimer);
        for (auto& [account, book] : books) {
            // The set is emptied first, so that a list which still lags next time counts as new in
            // OnAnswer and sets the timer again.
            for (auto& oid : std::exchange(book.behind, {}))
                Want(account, oid);
        }
    }

    void Ask(ITSObject& service, const CString& account, int kind, const CString& oid)
    {
        GXP_QUERY_INFO query { .isAutomatic = 1, .oid = oid };
        CComPtr<ITSRequest> orders, fills;
        GxPRequest_QueryOrders(&service, &orders, query);
        GxPRequest_QueryMatches(&service, &fills, query);
        // The two requests differ in converter and in the map that takes the records. Both are
        // captured by value, because the answers may come after this call has returned.
        auto receive = [=, this](auto convert, auto member) {
            return [=, this](ITSResult& result) { OnAnswer(account, kind, oid, result, convert, member); };
        };
        auto& running = books[account].running;
        // Adds just the requests that have started, since OnAnswer takes one off for each answer.
        running += Start(service, orders, account, kind, receive(GxPResult_Orders, &Book::orders));
        running += Start(service, fills, account, kind, receive(GxPResult_Matches, &Book::fills));
    }

    template <class Record>
    void OnAnswer(const CString& account, int kind, const CString& oid, ITSResult& result,
        int (*convert)(ITSResult*, ITSRecords<Record>**, const GXP_FILTER_INFO*),
        std::map<CString, Record> Book::* list)
    {
        // KeepOnly may have dropped the account while the query ran.
        auto found = books.find(account);
        if (found == books.end())
            return;
        auto& book = found->second;
        // A book that was dropped and made anew starts at 0 while answers to the old one's
        // requests may still come, hence the floor.
        book.running = std::max(0, book.running - 1);
        bool isWanted = book.kinds.contains(kind); // its client may have left
        if (CComPtr<ITSRecords<Record>> records; isWanted && convert(&result, &records, nullptr)) {
            bool isBehind = GxPResult_IsBehind(result);
            // A lagging list is merged like a partial one: it may lack orders that are known
            // already, and taking it as whole would make them vanish.
            Merge(book.*list, records->records, oid.IsEmpty() && !isBehind ? kind : GX_ACCOUNT_NONE);
            if constexpr (std::is_same_v<Record, GXP_ORDER_RECORD>)
                book.lastListAt = GetSteadyTime();
            // Orders and fills of one query may both lag. Just the first of them takes a pause
            // from m_lagPause, so that one query doesn't lengthen the wait twice.
            if (isBehind && book.behind.insert(oid).second)
                SetTimer(LagTimer, m_lagPause.GetNextMs());
            AwaitFills(book);
        } else if (isWanted) {
            // Asks for the whole list later, whichever order the failed query was for. Without the
            // hold of hasFailed, AskWhatIsDue below would repeat the query at once.
            book.isAllDue = book.hasFailed = true;
            SetTimer(RetryTimer, RetryMs);
        }
        // Waits for the last answer of the round, so that the windows find its orders and fills
        // together.
        if (!book.running)
            m_windows.Post(WM_TRADE_ORDERS_CHANGED);
        AskWhatIsDue();
    }

    void AwaitFills(Book& book)
    {
        // Decided at the end of a round, and not while a lag is noted, because the timer for that
        // brings another query anyway.
        if (book.running || !book.behind.empty())
            return;
        if (auto nextMs = book.fillEcho.GetNextMs()) {
            // An empty number, so OnLagOver asks for the whole list.
            book.behind.insert(CString());
            SetTimer(LagTimer, *nextMs);
        }
    }

    const NotifyWindows& m_windows;
    LagPause m_lagPause;
    CString m_lastListed; // account
};

CTradeCenter::CTradeCenter()
    : m_queries(std::make_unique<Queries>(m_windows))
{
}

// Defined here, where Queries is a complete type, as the deleter of its unique_ptr needs.
CTradeCenter::~CTradeCenter() = default;

GX_DEAL CTradeCenter::GetDealType(const CString& symbol) const
{
    auto known = FindSymbol(symbol);
    return known ? DealKindOf(*known) : GX_DEAL_NONE;
}

std::vector<COrder> CTradeCenter::GetQueryData(
    int market, int kind, const CString& symbol, const CString& account) const
{
    // The broker's code finds a continuous contract's orders too.
    auto known = FindSymbol(symbol);
    CString code = known && !known->tradeId.empty() ? CString(known->tradeId) : CodeOf(symbol);
    std::vector<COrder> found;
    // `import` is the COrder method that reads this type of record. GX_DEAL_NONE, an empty code
    // and an empty account each leave their filter out.
    auto collect = [&](auto& records, auto import) {
        for (auto& [key, record] : records) {
            if ((market == GX_DEAL_NONE || record.deal == market) && (code.IsEmpty() || record.symbol == code))
                (found.emplace_back().*import)(record);
        }
    };
    for (auto& [id, book] : m_queries->books) {
        if (!account.IsEmpty() && id != account)
            continue;
        if (kind == Orders)
            collect(book.orders, &COrder::ImportQueryResData);
        else
            collect(book.fills, &COrder::ImportMatchResData);
    }
    return found;
}

const std::map<CString, GXP_MATCH_RECORD>& CTradeCenter::GetFills(const CString& account) const
{
    return m_queries->Read(account).fills;
}

ListedOrders CTradeCenter::GetListed(const CString& account) const
{
    return { m_queries->Read(account).orders | std::views::values, GetFills(account) };
}

bool CTradeCenter::IsOfAnother(const CString& account, const CString& oid, const CString& cid) const
{
    auto& orders = m_queries->Read(account).orders;
    auto order = orders.find(oid);
    // An order listed without a name can't be told apart, so it counts as not being another's.
    return order != orders.end() && !order->second.cid.IsEmpty() && order->second.cid != cid;
}

bool CTradeCenter::TakeFills(COrder& order) const
{
    auto& book = m_queries->Read(order.account);
    auto record = book.orders.find(order.OID);
    if (order.OID.IsEmpty() || record == book.orders.end())
        return false;
    // A copy, so that the reduction is laid over the figures without changing the book.
    auto listed = record->second;
    if (auto reduction = book.reductions.find(order.OID);
        reduction != book.reductions.end() && reduction->second.IsPending(listed, book.lastListAt)) {
        // Listed with 10 in force after a reduction to 6, 4 move from current to cancelled. If the
        // list already shows 5, nothing moves.
        double more = std::max(0., listed.current - reduction->second.newQty);
        listed.current -= more;
        listed.cancelled += more;
    }
    COrder now;
    now.ImportQueryResData(listed);
    // Fills don't go back: a list that knows fewer than the order itself lags behind, and the
    // order is left as it was.
    if (now.GetFilledQty() < order.GetFilledQty())
        return false;
    for (auto quantity : { &COrder::orderQty, &COrder::filledQty, &COrder::cancelQty })
        order.*quantity = now.*quantity;
    for (auto quantity : { &COrder::orderQtyF, &COrder::filledQtyF, &COrder::cancelQtyF })
        order.*quantity = now.*quantity;
    return true;
}

void CTradeCenter::NoteReduction(const COrder& order)
{
    auto found = m_queries->books.find(order.account);
    if (found == m_queries->books.end())
        return;
    auto& book = found->second;
    auto& listed = Find(book.orders, order.OID);
    Reduction latest { order.newQty, listed.updated, GetSteadyTime() };
    auto [known, isFirst] = book.reductions.try_emplace(order.OID, latest);
    // Reductions to 6 and to 8 noted in this order leave 6 while the first is pending. Once the
    // lists have caught up with it, the new figure stands alone.
    if (!isFirst && known->second.IsPending(listed, book.lastListAt)) // an earlier one may be noted after a later one
        latest.newQty = std::min(latest.newQty, known->second.newQty);
    known->second = latest;
}

void CTradeCenter::NoteNewPrice(const COrder& order)
{
    auto found = m_queries->books.find(order.account);
    if (found == m_queries->books.end())
        return;
    auto& book = found->second;
    auto& asked = book.newPrices[order.OID];
    // The listed price goes in front, the new one to the back. Changes to 11 and then to 12 while
    // 10 is listed give 10, 10, 11, 12, so back() is the price asked for last.
    asked.prices.insert(asked.prices.begin(), Find(book.orders, order.OID).price);
    asked.prices.push_back(order.price);
    asked.notedAt = GetSteadyTime();
}

void CTradeCenter::DropNewPrice(const COrder& order)
{
    // Erased by value and not from the back: dropping 11 from 10, 10, 11, 12 leaves 12 as the
    // price to come.
    if (auto book = m_queries->books.find(order.account); book != m_queries->books.end())
        std::erase(book->second.newPrices[order.OID].prices, order.price); // a later change may have left already
}

bool CTradeCenter::MayHaveNewPrice(const COrder& listed) const
{
    auto& prices = Find(m_queries->Read(listed.account).newPrices, listed.OID).prices;
    // Has no time limit, unlike FindNewPrice: it holds until the listed price equals the one asked
    // for last.
    return !prices.empty() && prices.back() != listed.price;
}

std::optional<double> CTradeCenter::FindNewPrice(const COrder& listed) const
{
    auto& book = m_queries->Read(listed.account);
    auto& asked = Find(book.newPrices, listed.OID);
    // With 10, 10, 11, 12 noted, a listed 11 still lags and gives 12, while a listed 13 comes from
    // elsewhere and gives nothing. The count also keeps back() off an empty vector.
    if (!std::ranges::count(asked.prices, listed.price) || !MayLag(asked.notedAt, book.lastListAt))
        return {};
    return asked.prices.back();
}

SentState CTradeCenter::GetStateOf(const COrder& sent) const
{
    SentState state { .orderNo = sent.orderNo };
    if (sent.CID.IsEmpty())
        return state;
    std::set<CString> prices;
    for (auto& [key, record] : m_queries->Read(sent.account).orders) {
        // Adds up the pieces of a split order: A7_1 with 3 filled and A7_2 with 2 make 5 for A7.
        if (!IsPieceOf(record.cid, sent.CID))
            continue;
        double cancelled = GetCancelledOf(record);
        state.isListed = true;
        if (record.oid == sent.OID)
            state.orderNo = record.orderNo;
        state.isOpen |= record.current > record.filled;
        state.isReserved |= record.isPreOrder;
        state.filled += record.filled;
        // What is filled or still open: of 10 with current 7 and 3 filled, 3 are cancelled and 7
        // in force.
        state.inForce += record.qty - cancelled;
        state.cancelled += cancelled;
        if (cancelled > 0)
            state.text = record.stateText;
        // Pieces at the same price name it once; different ones are joined in the order of the
        // records.
        if (auto price = FormatPriceNow(sent, record); prices.insert(price).second)
            state.price += (state.price.IsEmpty() ? "" : "、") + price;
    }
    return state;
}

std::map<CString, SentProgress> CTradeCenter::GetProgress() const
{
    std::map<CString, SentProgress> orders;
    for (auto& [account, book] : m_queries->books) {
        for (auto& [key, record] : book.orders) {
            if (record.cid.IsEmpty())
                continue;
            auto& sum = orders[GetWholeOf(record.cid)];
            auto cancelled = GetCancelledOf(record);
            sum.filled = COrderUtil::Double2Long(sum.filled + record.filled);
            // Weighted by quantity, so that amount over filled gives the average across pieces: 2
            // at 100 and 3 at 101 make 503, or 100.6 each.
            sum.amount += record.filled * record.avgPrice;
            sum.cancelled = COrderUtil::Double2Long(sum.cancelled + cancelled);
            // A refused quantity is in `cancelled` as well, so the two mustn't be added.
            if (record.status == GXP_STATUS_FAILED)
                sum.refused = COrderUtil::Double2Long(sum.refused + cancelled);
        }
    }
    return orders;
}

void CTradeCenter::SetQueryData()
{
    m_queries->WantAll();
    m_queries->AskWhatIsDue();
}

void CTradeCenter::Refresh(const CString& account)
{
    m_queries->Want(account);
    m_queries->AskWhatIsDue();
}

void CTradeCenter::KeepOnly(const std::vector<AccInfo>& accounts)
{
    std::map<CString, std::set<int>> kinds;
    for (auto& account : accounts)
        kinds[account.id].insert(account.kind);
    auto& books = m_queries->books;
    bool hasLost = std::erase_if(books, [&](auto& book) { return !kinds.contains(book.first); }) > 0;
    // A book made here has no kinds yet, so SetKinds marks its lists as due. With |= SetKinds runs
    // even when hasLost is already true, which || would prevent.
    for (auto& [account, present] : kinds)
        hasLost |= books[account].SetKinds(present);
    if (hasLost)
        m_windows.Post(WM_TRADE_ORDERS_CHANGED);
    m_queries->AskWhatIsDue();
}

bool CTradeCenter::IsBusy() const
{
    return m_queries->IsBusy();
}

int CTradeCenter::QueryGenAPI(
    HWND owner, const CString& page, ITSParam* parameters, int accountKind, const CString& account)
{
    GxTSInfo info;
    // Tries the services in turn until one can make the request and start it. The result is that
    // request's id, which the answer carries too, or 0 when none could.
    for (int i = 0; GxPGetTSInfo(i, &info); ++i) {
        CComPtr<ITSObject> service;
        CComPtr<ITSRequest> request;
        if (!GxPGetTSObject(info.id, &service) || !GxPRequest_MIXQueryData(service, &request, page, parameters))
            continue;
        int id = request->GetID();
        auto tell = [=](ITSResult& result) {
            int code = result.GetResultCode();
            // On the heap because the posted message is read after this callback has returned. The
            // deleter goes along, since an LPARAM doesn't tell what type is behind it.
            auto* answer = new CGenAPIResult { code, id, page, code ? result.GetMsgText() : result.GetInfoXML() };
            PostMessageOwned(owner, WM_ORDER_NOTICE, NoticeGenApi, reinterpret_cast<LPARAM>(answer),
                [](LPARAM payload) { delete reinterpret_cast<CGenAPIResult*>(payload); });
        };
        if (m_queries->Start(*service, request, account, accountKind > 0 ? accountKind : GX_ACCOUNT_NONE, tell))
            return id;
    }
    return 0;
}
