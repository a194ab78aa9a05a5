#include "libs/broker/Reports.h"

#include "libs/broker/ReportedOrders.h"
#include "libs/broker/TaggedText.h"
#include "libs/program/Script.h"
#include "platform/sync/queue.h"

#include <algorithm>
#include <deque>
#include <mutex>
#include <set>

namespace {

constexpr std::size_t MostNamedOrders = 6;
constexpr std::size_t KeptLines = 300; // of an account; whoever shows reports lists no more
constexpr std::size_t KeptTexts = 20'000;

using Key = std::pair<CString, CString>; // channel, account

struct Subscription {
    Key key;
    std::size_t read = 0; // since the first line
    bool isAnnounced = false;
};

// What was added lately.
class RecentTexts {
public:
    bool Add(const CString& text) // false: it is there
    {
        if (m_older.contains(text) || !m_newer.insert(text).second)
            return false;
        if (m_newer.size() == KeptTexts)
            m_older = std::exchange(m_newer, {});
        return true;
    }

private:
    std::set<CString> m_newer, m_older;
};

struct Lines {
    std::deque<CString> texts; // the newest
    std::size_t dropped = 0; // before them
    RecentTexts known; // texts and fills: a report may come again

    std::size_t GetEnd() const { return dropped + texts.size(); }
};

struct Hub {
    std::mutex lock;
    HWND noticeWindow = nullptr;
    std::deque<GXP_NOTIFY> notices;
    HWND lineWindow = nullptr;
    std::map<Key, Lines> lines;
    std::map<int, Subscription> subscriptions;
    int lastSubscription = 0;

    // Those that somebody has still to read stay.
    void Add(const Key& key, CString text)
    {
        auto& [texts, dropped, known] = lines[key];
        texts.push_back(std::move(text));
        if (texts.size() > KeptLines) {
            auto read = dropped + texts.size() - KeptLines;
            for (auto& [number, subscription] : subscriptions) {
                if (subscription.key == key)
                    read = std::min(read, subscription.read);
            }
            for (; dropped < read; ++dropped)
                texts.pop_front();
        }
        Announce(key);
    }

    void Announce(const Key& key)
    {
        for (auto& [number, subscription] : subscriptions) {
            if (subscription.key == key && lineWindow && !std::exchange(subscription.isAnnounced, true))
                PostMessage(lineWindow, WM_TRADEMSG, TradeMsgLines, number);
        }
    }

    void Post(const GXP_NOTIFY& notice)
    {
        notices.push_back(notice);
        if (noticeWindow)
            PostMessage(noticeWindow, WM_TRADESESSION, notice.kind);
    }

    void Merge(const GXP_NOTIFY& notice)
    {
        auto waiting = std::ranges::find_if(notices, [&](auto& other) {
            return other.kind != GXP_NOTIFY_STATE && other.tsid == notice.tsid && other.account == notice.account
                && other.accountKind == notice.accountKind;
        });
        if (waiting == notices.end())
            return Post(notice);
        waiting->hasFill |= notice.hasFill;
        waiting->accepted.insert(waiting->accepted.end(), notice.accepted.begin(), notice.accepted.end());
        waiting->fills.insert(waiting->fills.end(), notice.fills.begin(), notice.fills.end());
        if (waiting->kind == GXP_NOTIFY_CHANGED)
            return;
        if (notice.orders.empty()) {
            waiting->kind = GXP_NOTIFY_CHANGED;
            return waiting->orders.clear();
        }
        auto& orders = waiting->orders;
        auto& order = notice.orders.front();
        auto known = std::ranges::find_if(
            orders, [&](auto& other) { return other.oid == order.oid && other.orderNo == order.orderNo; });
        if (known == orders.end())
            orders.push_back(order);
        else
            known->hasFill |= order.hasFill;
        if (orders.size() > MostNamedOrders)
            orders.clear();
        waiting->kind = orders.empty() ? GXP_NOTIFY_CHANGED : orders.size() == 1 ? GXP_NOTIFY_ORDER : GXP_NOTIFY_ORDERS;
    }
};

Hub& GetHub()
{
    static auto& hub = *new Hub; // channels may still speak while the program ends
    return hub;
}

GX_TT TradeTypeOf(const CTaggedText& report)
{
    if (report.GetType() == CTaggedText::FuturesOptions) {
        bool hasTwoLegs = !report.Get(CTaggedText::Leg2).IsEmpty();
        if (report.Get(CTaggedText::ProductLetter) == "O")
            return hasTwoLegs ? GX_TT_OPTION2 : GX_TT_OPTION;
        return hasTwoLegs ? GX_TT_FUTURES2 : GX_TT_FUTURES;
    }
    if (report.GetType() == CTaggedText::Emerging)
        return GX_TT_EMERGING;
    if (report.GetType() != CTaggedText::Securities)
        return GX_TT_OVERSEAS;
    switch (report.Get(CTaggedText::TradeTypeDigit)[0]) {
    case '2':
        return GX_TT_ODD;
    case '3':
        return GX_TT_FIXED;
    case '4':
        return GX_TT_EMERGING;
    case '7':
        return GX_TT_INTRADAYODD;
    default:
        return GX_TT_BOARD;
    }
}

GXP_TIME ReportTimeOf(const CTaggedText& report)
{
    auto fillTime = report.GetInt(CTaggedText::FillTime);
    return { report.GetInt(CTaggedText::Date), fillTime ? fillTime : report.GetInt(CTaggedText::Time) };
}

GXP_NOTIFY NoticeOf(const CTaggedText& report)
{
    bool isFutures = report.GetType() == CTaggedText::FuturesOptions;
    GXP_NOTIFY::Order order { TradeTypeOf(report), report.Get(CTaggedText::OID), report.Get(CTaggedText::OrderNo),
        report.Get(isFutures ? CTaggedText::Leg1 : CTaggedText::Symbol), report.Get(CTaggedText::Leg2),
        !report.Get(CTaggedText::FillTime).IsEmpty() };
    int accountKind = isFutures             ? GX_ACCOUNT_FUTOPT
        : order.tradeType == GX_TT_OVERSEAS ? GX_ACCOUNT_OVERSEAS
                                            : GX_ACCOUNT_STOCK;
    return { .kind = GXP_NOTIFY_ORDER, .accountKind = accountKind, .hasFill = order.hasFill, .orders = { order } };
}

// Its order has no id here: the whole account is asked for anew.
GXP_NOTIFY NoticeOfFixedReport(int kind)
{
    constexpr int Securities = 3, Contracts = 4, Emerging = 6;
    int accountKind = kind == Contracts          ? GX_ACCOUNT_FUTOPT
        : kind == Securities || kind == Emerging ? GX_ACCOUNT_STOCK
                                                 : GX_ACCOUNT_OVERSEAS;
    return { .kind = GXP_NOTIFY_CHANGED, .accountKind = accountKind, .hasFill = true };
}

}

namespace gxp {

void PostNotice(const GXP_NOTIFY& notice)
{
    auto& hub = GetHub();
    std::lock_guard guard(hub.lock);
    hub.Post(notice);
    if (notice.code == GXP_STATE_RECONNECTED && hub.lineWindow)
        PostMessage(hub.lineWindow, WM_TRADEMSG, TradeMsgStatus, notice.code);
}

void PostChannelState(bool isUp)
{
    auto& hub = GetHub();
    std::lock_guard guard(hub.lock);
    if (hub.lineWindow)
        PostMessage(hub.lineWindow, WM_TRADEMSG, TradeMsgChannelState, isUp ? TradeMsgChannelUp : TradeMsgChannelDown);
}

void AddOrder(const CString& tsid, const GXP_ACCOUNT_INFO& account, const GXP_NOTIFY::Order& order,
    std::deque<GXP_ORDER_RECORD> accepted)
{
    GetReportedOrders().Add({ tsid, account.account, account.accountKind }, order.oid, {}, false);
    auto& hub = GetHub();
    std::lock_guard guard(hub.lock);
    hub.Merge({ .kind = GXP_NOTIFY_ORDER,
        .tsid = tsid,
        .uid = account.uid,
        .account = account.account,
        .accountKind = account.accountKind,
        .orders = { order },
        .accepted = std::move(accepted) });
}

static void AddFixedReport(
    int kind, const CString& tsid, const CString& uid, const CString& account, const CString& text)
{
    auto notice = NoticeOfFixedReport(kind);
    notice.tsid = tsid;
    notice.uid = uid;
    notice.account = account;
    auto& hub = GetHub();
    std::lock_guard guard(hub.lock);
    bool isNew = hub.lines[{ tsid, account }].known.Add(text);
    if (isNew)
        notice.fills = { text };
    hub.Merge(notice);
    if (isNew)
        hub.Add({ tsid, account }, text);
}

void AddReport(const CString& tsid, const CString& uid, const CString& account, const CString& text)
{
    CTaggedText report(text);
    if (int kind = GetFixedReportKind(text))
        return AddFixedReport(kind, tsid, uid, account, text);
    if (report.GetType() == CTaggedText::NoReport)
        return;
    auto notice = NoticeOf(report);
    notice.tsid = tsid;
    notice.uid = uid;
    notice.account = account;
    auto oid = report.Get(CTaggedText::OID);
    GetReportedOrders().Add({ tsid, account, notice.accountKind }, oid, ReportTimeOf(report), notice.hasFill);

    auto& hub = GetHub();
    std::lock_guard guard(hub.lock);
    auto& known = hub.lines[{ tsid, account }].known;
    auto fill = report.Get(CTaggedText::FillID);
    if (!fill.IsEmpty()) // each day may begin with the same numbers
        fill = FormatText("%d/%s/%s", report.GetInt(CTaggedText::Date), oid, fill);
    bool isNew = report.IsPossible() && known.Add(text) && (fill.IsEmpty() || known.Add(fill));
    if (isNew && notice.hasFill)
        notice.fills = { text };
    hub.Merge(notice);
    if (isNew)
        hub.Add({ tsid, account }, InUsersScript(text));
}

void AddFollowedLine(const CString& channel, const CString& account, const CString& text)
{
    auto& hub = GetHub();
    std::lock_guard guard(hub.lock);
    hub.Add({ channel, account }, InUsersScript(text));
}

void ForgetReports(const CString& channel, const CString& account)
{
    GetReportedOrders().Forget(channel, account);
    RewindReports(channel, account);
    auto& hub = GetHub();
    std::lock_guard guard(hub.lock);
    hub.lines.erase({ channel, account });
    std::erase_if(hub.notices, [&](auto& notice) { return notice.tsid == channel && notice.account == account; });
}

void ForgetNotices()
{
    GetReportedOrders().Forget();
    auto& hub = GetHub();
    std::lock_guard guard(hub.lock);
    hub.notices.clear();
    hub.lines.clear();
    for (auto& [number, subscription] : hub.subscriptions)
        subscription.read = 0;
}

void RewindReports(const CString& channel, const CString& account)
{
    auto& hub = GetHub();
    std::lock_guard guard(hub.lock);
    for (auto& [number, subscription] : hub.subscriptions) {
        if (subscription.key == Key(channel, account))
            subscription.read = 0;
    }
}

void AnnounceReports(const CString& channel, const CString& account)
{
    auto& hub = GetHub();
    std::lock_guard guard(hub.lock);
    hub.Announce({ channel, account });
}

}

void GxSetNotifyWnd(HWND window)
{
    auto& hub = GetHub();
    std::lock_guard guard(hub.lock);
    hub.noticeWindow = window;
    if (window && !hub.notices.empty())
        PostMessage(window, WM_TRADESESSION, hub.notices.front().kind);
}

int GxGetNotify(GXP_NOTIFY* notice)
{
    auto& hub = GetHub();
    std::lock_guard guard(hub.lock);
    if (hub.notices.empty())
        return 0;
    *notice = std::move(hub.notices.front());
    hub.notices.pop_front();
    return 1;
}

void GxMsgConnect(HWND window)
{
    auto& hub = GetHub();
    std::lock_guard guard(hub.lock);
    hub.lineWindow = window;
}

int GxMsgSubscribe(const char* channel, const char* account)
{
    auto& hub = GetHub();
    std::lock_guard guard(hub.lock);
    hub.subscriptions[++hub.lastSubscription].key = { channel, account };
    return hub.lastSubscription;
}

void GxMsgUnsubscribe(int subscription)
{
    auto& hub = GetHub();
    std::lock_guard guard(hub.lock);
    hub.subscriptions.erase(subscription);
}

std::vector<CString> GxMsgRead(int number)
{
    auto& hub = GetHub();
    std::lock_guard guard(hub.lock);
    auto found = hub.subscriptions.find(number);
    if (found == hub.subscriptions.end())
        return {};
    auto& subscription = found->second;
    auto& lines = hub.lines[subscription.key];
    subscription.isAnnounced = false;
    auto first = std::clamp(std::exchange(subscription.read, lines.GetEnd()), lines.dropped, lines.GetEnd());
    return { lines.texts.begin() + static_cast<std::ptrdiff_t>(first - lines.dropped), lines.texts.end() };
}
