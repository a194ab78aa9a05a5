/*
 * Keeps the history of strategies in step with the orders sent for them, and tells the user when
 * legs were filled unevenly. An accepted leg becomes a unit of a record in Add; Update then turns
 * the fills in the progress lists into held volume, gains and messages. The unit's order name
 * links the two: once the opening or the closing orders have ended it is emptied, and the unit
 * takes no more fills. The tracker drives both steps from two window messages, so a leg has to be
 * added before its fills can count.
 */
#include "trade/strategy/SentStrategies.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/SentOrder.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeUtility.h"
#include "libs/orders/UnreadBoxes.h"
#include "shell/FrameMgrFeature.h"
#include "trade/strategy/PastOrders.h"
#include "trade/strategy/TrackedStrategy.h"

namespace {

class CStrategyTracker : public CFrameMgrFeature {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override
    {
        DealMgr()->AddNotifyWnd(ManagerWnd()->GetSafeHwnd());
        m_past = std::make_unique<PastOrders>([this] { OnOrdersChanged(0, 0); });
        return true;
    }
    void OnLoginState(int) override // before the lists of a trade login come
    {
        if (auto* center = DealMgr()->GetTradeCenter())
            center->AddNotifyWnd(ManagerWnd()->GetSafeHwnd());
    }
    void Term() override
    {
        DealMgr()->RemoveNotifyWnd(ManagerWnd()->GetSafeHwnd());
        m_past.reset();
    }

private:
    LRESULT OnOrderNotice(WPARAM notice, LPARAM orders)
    {
        bool isAnswer = notice == NoticeOrderAnswered || notice == NoticeBatchAnswered;
        auto* history = StrategyMgr();
        auto* center = DealMgr()->GetTradeCenter();
        // Add stands last because it changes the history, and `orders` is read as an array of
        // orders for the two answer notices alone.
        if (!isAnswer || !history || !center || !m_sent.Add(*history, *reinterpret_cast<const COrderArray*>(orders)))
            return 0;
        // An order may be filled by the time it is answered. The result isn't needed, as Add has
        // already changed the history.
        TakeUpdate(*history, *center);
        TellStrategiesChanged();
        return 0;
    }

    LRESULT OnOrdersChanged(WPARAM, LPARAM)
    {
        m_boxes.ShowOnlyTo(DealMgr()->GetLogins().GetAccounts(), DealMgr()->GetActServiceTSID());
        auto* history = StrategyMgr();
        auto* center = DealMgr()->GetTradeCenter();
        if (history && history->GetCount() && center && TakeUpdate(*history, *center))
            TellStrategiesChanged();
        return 0;
    }

    bool TakeUpdate(CStrategyMgr& history, const CTradeCenter& center)
    {
        auto progress = center.GetProgress();
        // insert leaves names that are there already, so for an order in both lists the trade
        // center's progress counts.
        if (m_past)
            progress.insert(m_past->GetProgress().begin(), m_past->GetProgress().end());
        auto changes = SentStrategies::Update(history, progress);
        // Update may have removed the record, and then TellUnread can't find its text. For a
        // record that stays, TellUnread meets the same text again and m_told stops a second box.
        for (auto& uneven : changes.uneven)
            Tell(uneven);
        TellUnread(history);
        if (m_past && !center.IsBusy()) { // filled on an earlier day, while the program was closed
            // `progress` includes what m_past has brought so far, so an order found there isn't
            // missed any more.
            for (auto& [account, day] : SentStrategies::FindMissed(history, progress))
                m_past->Ask(account, day);
        }
        return changes.any;
    }

    // The program may have ended before the user read it.
    void TellUnread(CStrategyMgr& history)
    {
        for (int i = 0; i < history.GetCount(); ++i) {
            auto& record = *history.GetStrategy(i);
            for (auto& text : record.Unread) {
                if (!text.IsEmpty() && IsOfThisLogin(record) && !HaveAllLegsEnded(record))
                    Tell({ record.Key, record.Account, text });
            }
        }
    }

    void Tell(const SentStrategies::Uneven& uneven)
    {
        // The text ends with the time at which it was made, so a later unevenness of the same
        // strategy is a new message.
        if (std::ranges::count(m_told, uneven))
            return;
        m_told.push_back(uneven);
        m_boxes.Show(nullptr, uneven.text, MB_OK | MB_ICONWARNING,
            { { DealMgr()->GetActServiceTSID(), uneven.account, GX_ACCOUNT_FUTOPT } }, [uneven] { OnRead(uneven); });
    }

    static void OnRead(const SentStrategies::Uneven& uneven)
    {
        auto* history = StrategyMgr();
        // Looked up by key when the box is read, since the record may have been removed while the
        // box was open.
        auto* record = history ? history->FindStrategy(uneven.strategy) : nullptr;
        if (!record)
            return;
        // Clears the slot only if it still holds this text; a newer message stays unread.
        std::ranges::replace(record->Unread, uneven.text, CString());
        history->OnChanged();
    }

    SentStrategies m_sent;
    std::vector<SentStrategies::Uneven> m_told;
    UnreadBoxes m_boxes;
    std::unique_ptr<PastOrders> m_past;

    DECLARE_MESSAGE_MAP()
};

// By the broker's clock, as his lists.
int GetDateOf(const COrder& order)
{
    // Year, month and day as one number, so that an earlier day is a smaller number, as FindMissed
    // needs.
    return atoi(CTradeUtility::GetBrokerTime(order.TSID).Format("%Y%m%d"));
}

// Also one of an earlier run. What is left of its orders may go to another account, and is a strategy of its own there.
CStrategyRecord* FindOpened(CStrategyMgr& history, const COrder& leg)
{
    for (int i = 0; i < history.GetCount(); ++i) {
        auto* record = history.GetStrategy(i);
        if (record->Tag == leg.tag && record->Account == leg.account)
            return record;
    }
    return nullptr;
}

// The pointer leads into record.Units and is good until units are added or erased.
CStrategyUnit* FindUnit(CStrategyRecord& record, const CString& order)
{
    auto found = std::ranges::find(record.Units, order, &CStrategyUnit::Order);
    return found == record.Units.end() ? nullptr : &*found;
}

// Ends that much of what the others hold.
void CloseUnits(CStrategyRecord& record, const CStrategyUnit& closing, int contracts, double price)
{
    for (auto& unit : record.Units) {
        // A closing purchase ends sold units (Vol below 0), a closing sale bought ones.
        if (unit.Closes || (unit.Vol < 0) != (closing.Ordered > 0) || !IsSameHolding(unit.ProdID, closing.ProdID))
            continue;
        // Keeps the sign of Vol. With Vol -5 and 3 contracts to close, `closed` is -3, Vol becomes
        // -2 and no contracts are left for the next unit. Contracts beyond what the units hold
        // have no effect.
        int closed = std::clamp(unit.Vol, -contracts, contracts);
        int pointValue = unit.PointValue ? unit.PointValue : GetPointValue(unit.ProdID);
        record.Gained += CountGain(closed, unit.Price, price, pointValue);
        unit.Vol -= closed;
        contracts -= std::abs(closed);
    }
}

// What it has cost or brought, unless the user knows better.
bool TakeCost(CStrategyUnit& unit, double averagePrice)
{
    bool isTold = !unit.HasOwnPrice && averagePrice > 0;
    // The price is exchanged only when `isTold`. Until there is an average price, the unit keeps
    // the one that Add gave it.
    return isTold && std::exchange(unit.Price, averagePrice) != averagePrice;
}

// The progress holds totals, so only the difference from unit.Filled is applied. The same list
// taken twice changes nothing the second time.
bool TakeFills(CStrategyRecord& record, const std::map<CString, SentProgress>& progress)
{
    bool hasChanged = false;
    for (auto& unit : record.Units) {
        auto order = unit.Order.IsEmpty() ? progress.end() : progress.find(unit.Order);
        if (order == progress.end())
            continue;
        int more = order->second.filled - unit.Filled;
        if (unit.Closes && more < 0) // a list may lag behind the last one, and that would count twice
            continue;
        // Must be read before TakeCost replaces the price. If 2 were filled at 10 and the list now
        // says 5 at an average of 13, the 3 new ones went at (65 - 20) / 3 = 15.
        double before = unit.Price * unit.Filled;
        hasChanged |= TakeCost(unit, order->second.GetAveragePrice());
        unit.Filled += more;
        hasChanged |= more != 0;
        // Adds the difference instead of setting Vol, because closing orders may have lowered Vol
        // in the meantime. A smaller total takes volume back.
        if (!unit.Closes)
            unit.Vol += unit.Ordered < 0 ? -more : more;
        else if (more > 0)
            CloseUnits(record, unit, more, (unit.Price * unit.Filled - before) / more);
    }
    return hasChanged;
}

// Of an order that no list has told of yet, all that was known to be open.
int CountWaiting(const CStrategyUnit& unit, const SentStrategies::Progress& progress)
{
    if (unit.Order.IsEmpty())
        return 0;
    auto told = progress.find(unit.Order);
    auto order = told == progress.end() ? SentProgress { .filled = unit.Filled } : told->second;
    // Refused contracts that the broker's answer told of but the list doesn't show yet. With 10
    // ordered, 3 refused, and a list of 4 filled, 2 cancelled and 2 refused, one is unlisted and
    // 10 - 4 - 2 - 1 = 3 still wait.
    int unlisted = std::max(unit.Refused - order.refused, 0);
    return std::max(std::abs(unit.Ordered) - order.filled - order.cancelled - unlisted, 0);
}

// The opening or the closing ones of a strategy, when something was waited for until now.
bool HaveOrdersEnded(const CStrategyRecord& record, bool closes, const SentStrategies::Progress& progress)
{
    // Stays false when the names are empty already, so Update handles the end of the same orders
    // once.
    bool wasWaiting = false;
    for (auto& unit : record.Units) {
        if (unit.Closes != closes || unit.Order.IsEmpty())
            continue;
        // An order that isn't listed counts as unfinished, whatever CountWaiting makes of it: its
        // fills may still be unknown.
        if (!progress.contains(unit.Order) || CountWaiting(unit, progress) > 0)
            return false;
        wasWaiting = true;
    }
    return wasWaiting;
}

// What a strategy should have of a contract, and has got.
struct LegSum {
    CString product;
    bool isSold = false;
    int ordered = 0, filled = 0;
    int refused = 0; // of `ordered`, and not sent again
};

// Units of the same holding and side are added up, so that a refused part that was ordered again
// doesn't look like one more leg.
std::vector<LegSum> SumLegs(const CStrategyRecord& record, bool closes)
{
    std::vector<LegSum> legs;
    for (auto& unit : record.Units) {
        if (unit.Closes != closes || unit.Ordered == 0)
            continue;
        bool isSold = unit.Ordered < 0;
        auto leg = std::ranges::find_if(
            legs, [&](auto& known) { return known.isSold == isSold && IsSameHolding(known.product, unit.ProdID); });
        if (leg == legs.end())
            leg = legs.insert(leg, { unit.ProdID, isSold });
        int count = std::abs(unit.Ordered);
        // After an order for 5 with 2 refused, another for 2 leaves `ordered` at 5 and brings
        // `refused` to 0. A further order for 3 makes `ordered` 8.
        int again = count <= leg->refused ? count : 0; // more than was refused is an equal leg
        leg->ordered += count - again;
        leg->filled += unit.Filled;
        leg->refused += unit.Refused - again;
    }
    return legs;
}

// Empty when all legs were filled alike.
CString DescribeUneven(const CStrategyRecord& record, bool closes)
{
    constexpr UINT HeadText = 45600, ClosingHeadText = 45601, LegText = 45602;
    bool isUneven = false;
    auto* account = DealMgr()->GetLogins().FindAccount(record.Account, GX_DEAL_OPTION);
    CString text = account ? "\n" + CString(account->dispId) : CString();
    for (auto legs = SumLegs(record, closes); auto& leg : legs) {
        // Compares the filled shares by cross multiplication, without rounding. Ordered 2 and 4,
        // filled 1 and 2 is even (2 * 2 = 1 * 4); filled 1 and 3 is not (6 against 4). A single
        // leg is compared with itself and can't be uneven.
        isUneven |= leg.filled * legs.front().ordered != legs.front().filled * leg.ordered;
        COrder order;
        COrderUtil::SetSymbol(order, leg.product);
        text += CString(
            FormatText(GetString(LegText), CTradeFormatUtil::FormatBSString(leg.isSold ? GX_BS_SELL : GX_BS_BUY),
                order.FormatSymbolString(0), leg.ordered, leg.filled));
    }
    if (!isUneven)
        return {};
    auto time = CTradeUtility::GetBrokerTime().Format("\n\n（%m/%d %H:%M:%S）"); // it may be read on another day
    return GetString(closes ? ClosingHeadText : HeadText) + text + time;
}

}

REGISTER_FEATURE(CStrategyTracker)

BEGIN_MESSAGE_MAP(CStrategyTracker, CFrameMgrFeature)
ON_MESSAGE(WM_ORDER_NOTICE, OnOrderNotice)
ON_MESSAGE(WM_TRADE_ORDERS_CHANGED, OnOrdersChanged)
END_MESSAGE_MAP()

void TellStrategiesChanged()
{
    DealMgr()->SendNotifyWndMsg(WM_STRATEGIES_CHANGED, 0, 0);
}

CString DescribeStillOpening(const CStrategyRecord& record, const CTradeCenter& center)
{
    constexpr UINT StillOpeningLegText = 45619;
    CString lines;
    // Uses the trade center's progress alone. An order that isn't in it counts with what was
    // neither filled nor refused so far.
    for (auto progress = center.GetProgress(); auto& unit : record.Units) {
        int waiting = unit.Closes ? 0 : CountWaiting(unit, progress);
        if (waiting == 0)
            continue;
        COrder order;
        COrderUtil::SetSymbol(order, unit.ProdID);
        lines += CString(FormatText(GetString(StillOpeningLegText),
            CTradeFormatUtil::FormatBSString(unit.Ordered < 0 ? GX_BS_SELL : GX_BS_BUY), order.FormatSymbolString(0),
            waiting));
    }
    return lines;
}

bool SentStrategies::Add(CStrategyMgr& history, const COrderArray& answered)
{
    bool hasAdded = false;
    for (auto* order : answered) {
        if (!(order->state & ORDER_STRATEGYLEG) || order->tag.IsEmpty()
            || order->GetOutcome() != OrderOutcome::Accepted)
            continue;
        bool closes = order->ClosesStrategy();
        // A closing leg names the record by its key; an opening one is matched by tag and account,
        // and gets a new record below if there is none.
        auto* record = closes ? history.FindStrategy(order->tag) : FindOpened(history, *order);
        if (closes && !record) // what it ends isn't tracked, and nothing is held after it
            continue;
        int refused = static_cast<int>(GetRefusedQty(*order));
        // Also keeps an order from being added again after its unit was removed or its name
        // emptied. A repeated answer then just corrects the refused count, if the unit is still
        // waiting.
        if (!order->CID.IsEmpty() && !m_added.insert(order->CID).second) {
            if (auto* unit = record ? FindUnit(*record, order->CID) : nullptr)
                unit->Refused = refused;
            continue;
        }
        if (!record) {
            CStrategyRecord made { .Account = order->account, .Tag = order->tag, .CreateDate = GetDateOf(*order) };
            record = history.FindStrategy(history.AddStrategy(made));
        }
        if (std::ranges::count(record->Units, order->CID, &CStrategyUnit::Order)) // a part of it was told before
            continue;
        int volume = static_cast<int>(order->GetQty());
        // Vol isn't set here, since volume comes from fills in TakeFills. The price is provisional
        // until an average is known. Ordered carries the side: a sale of 3 is -3.
        record->Units.push_back({ .ProdID = order->symbol,
            .Price = order->HasLimitPrice() ? order->price : order->RTPrice,
            .Order = order->CID,
            .Ordered = order->IsSell() ? -volume : volume,
            .Closes = closes,
            .Refused = refused,
            .LastDay = GetLastDay(order->symbol),
            .PointValue = GetPointValue(order->symbol) });
        hasAdded = true;
    }
    if (hasAdded)
        history.OnChanged();
    return hasAdded;
}

SentStrategies::Changes SentStrategies::Update(CStrategyMgr& history, const Progress& progress)
{
    Changes changes;
    // Without any progress no record is touched. Counting down lets RemoveStrategy take one out
    // without skipping another.
    for (int i = progress.empty() ? 0 : history.GetCount(); i-- > 0;) {
        auto& record = *history.GetStrategy(i);
        bool hasChanged = TakeFills(record, progress);
        for (bool closes : { false, true }) {
            if (!HaveOrdersEnded(record, closes, progress))
                continue;
            // Even when all went well the emptied names have to reach the history.
            hasChanged = true;
            auto text = DescribeUneven(record, closes);
            if (!closes || !text.IsEmpty()) // an opening leg that was ordered again may have made it whole
                record.Unread[closes] = text;
            if (!text.IsEmpty())
                changes.uneven.push_back({ record.Key, record.Account, text });
            // From here on HaveOrdersEnded and CountWaiting see these orders as done. This has to
            // follow DescribeUneven and the fills taken above.
            for (auto& unit : record.Units) {
                if (unit.Closes == closes)
                    unit.Order.Empty();
            }
        }
        changes.any |= hasChanged;
        if (!hasChanged)
            continue;
        // Drops opening units that hold nothing any more and closing ones whose orders have ended.
        // A unit with an order name stays, as it may still be filled.
        std::erase_if(record.Units, [](auto& unit) { return unit.Vol == 0 && unit.Order.IsEmpty(); });
        // Passes a copy of the key, because the record that owns it is being removed.
        if (record.Units.empty())
            history.RemoveStrategy(CString(record.Key));
    }
    if (changes.any)
        history.OnChanged();
    return changes;
}

std::map<CString, int> SentStrategies::FindMissed(CStrategyMgr& history, const Progress& progress)
{
    std::map<CString, int> missed;
    for (int i = 0; i < history.GetCount(); ++i) {
        auto& record = *history.GetStrategy(i);
        auto isMissed = [&](auto& unit) { return !unit.Order.IsEmpty() && !progress.contains(unit.Order); };
        // Without a creation day there is no day to ask from.
        if (record.CreateDate == 0 || std::ranges::none_of(record.Units, isMissed))
            continue;
        // One entry for each account, with the earliest day of its records, so that one question
        // covers them all.
        auto& day = missed.try_emplace(record.Account, record.CreateDate).first->second;
        day = std::min(day, record.CreateDate);
    }
    return missed;
}
