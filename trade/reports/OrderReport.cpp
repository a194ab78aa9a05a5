/*
 * Turns the broker's order records into report lines and keeps beside them what a list doesn't
 * tell: the user's ticks and the state of a cancellation. Records enter through Take, which stores
 * them, has the rows arranged and then drops ticks that no row can carry. Cancellations come
 * separately through TakeCancellation and stay on their line until an answer or an up-to-date list
 * clears them. IsShown and CanTick read both, so a new filter or a cancellation can change which
 * rows appear and which take a tick.
 */
#include "trade/reports/OrderReport.h"

#include "libs/broker/gxlists.h"

namespace {

constexpr LONGLONG LongValidRank = 1LL << 60; // above any time
constexpr int InTransitState = 10;

}

bool OrderReport::Take(ITSResult& result, bool isWhole)
{
    CComPtr<ITSResultQueryOrder> orders;
    if (!GxPResult_Orders(&result, &orders))
        return false;
    // The records are moved out of the result object, so nobody can read them from it afterwards.
    Take(std::move(orders->records), isWhole, GxPResult_IsBehind(result));
    return true;
}

void OrderReport::Take(std::deque<GXP_ORDER_RECORD> records, bool isWhole, bool isBehind)
{
    for (auto& record : records) {
        CString key = record.Key();
        // A list that is behind may be older than the cancellation.
        if (auto* line = FindLine(key); !isBehind && line && line->cancellation && !line->cancellation->IsLeaving())
            SetCancellation(*line, {});
        auto second = record.created.ToKey() / 1000; // an accepted order has no milliseconds until a list tells them
        // Long-valid orders get a band of ranks of their own: created at second 5, an ordinary
        // order ranks 5 and a long-valid one 2^60 + 5. Within each band the time still decides.
        auto rank = second + (record.priceType == GX_PT_LONGVALID ? LongValidRank : 0);
        auto stamp = record.updated.ToKey();
        // The record is moved here, so key, rank and stamp must be taken from it beforehand.
        Put(key, std::move(record), rank, stamp);
    }
    // A partial list says nothing about the orders it leaves out.
    if (isWhole)
        DropUntold();
    Arrange();
    DropUselessTicks();
}

void OrderReport::Reset(const CString& tsid, const AccInfo& account)
{
    m_ticked.clear();
    Report::Reset(tsid, account);
}

bool OrderReport::IsInTransit(const Line* line)
{
    return RecordOf(*line).state == InTransitState;
}

bool OrderReport::HasOrdersInTransit() const
{
    return std::ranges::any_of(GetLines(), IsInTransit);
}

std::set<CString> OrderReport::GetOrdersInTransit() const
{
    std::set<CString> oids;
    for (auto* line : GetLines()) {
        if (IsInTransit(line))
            oids.insert(line->key);
    }
    return oids;
}

void OrderReport::SetFilter(OrderFilter filter)
{
    m_filter = filter;
    Touch();
    Arrange();
    DropUselessTicks();
}

bool OrderReport::IsShown(const Line& line) const
{
    auto& order = RecordOf(line);
    bool isAccepted = order.status == GXP_STATUS_ACCEPTED;
    if (m_filter == OrderFilter::Working && line.cancellation) // it goes with the answer to its user's press
        return line.cancellation->IsLeaving();
    switch (m_filter) {
    case OrderFilter::Working:
        return isAccepted && order.filled < order.current;
    case OrderFilter::Filled:
        return isAccepted && order.filled > 0;
    case OrderFilter::Failed:
        return !isAccepted;
    default:
        return true;
    }
}

// Rows without a key and rows of a leg take no tick. An order whose cancellation is still leaving
// does, so its tick lasts until the answer.
bool OrderReport::CanTick(int row) const
{
    auto state = GetRowState(row);
    if (state.key.IsEmpty() || state.leg)
        return false;
    auto& line = GetLine(row);
    return RecordOf(line).actions & GXP_CAN_CANCEL && (!line.cancellation || line.cancellation->IsLeaving());
}

bool OrderReport::IsTicked(int row) const
{
    return CanTick(row) && m_ticked.contains(GetLine(row).key);
}

void OrderReport::Tick(const CString& key, bool isTicked)
{
    if (!CanTick(FindRow(key)))
        return;
    if (isTicked ? m_ticked.insert(key).second : m_ticked.erase(key) > 0)
        Touch(*FindLine(key));
}

void OrderReport::TickAll(bool isTicked)
{
    for (int row = 0; row < GetRowCount(); ++row)
        Tick(GetLine(row).key, isTicked);
}

void OrderReport::TickSide(GXP_SIDE side)
{
    for (int row = 0; row < GetRowCount(); ++row) {
        auto& order = RecordOf(GetLine(row));
        bool isRoll = order.deal == GX_DEAL_FUTURES2 && order.side2 != GXP_SIDE_NONE; // named by its far month's side
        // The same call unticks rows of the other side. A roll with side buy and side2 sell is
        // ticked for sell and unticked for buy.
        Tick(order.Key(), (isRoll ? order.side2 : order.side) == side);
    }
}

void OrderReport::TakeCancellation(const CString& key, const OrderResult& result)
{
    auto* line = FindLine(key);
    if (!line)
        return;
    bool isClosed = result.IsLeaving() || result.GetOutcome() == OrderOutcome::Accepted;
    SetCancellation(*line, isClosed ? std::optional(result) : std::nullopt);
    // A refusal keeps the tick, so the user can try again at once. Any other answer removes it.
    if (!result.IsLeaving() && result.GetOutcome() != OrderOutcome::Refused)
        m_ticked.erase(key);
    Arrange();
}

void OrderReport::SetCancellation(Line& line, std::optional<OrderResult> result)
{
    line.cancellation = std::move(result);
    line.order.reset();
    Touch(line);
}

std::vector<COrder> OrderReport::GetTickedOrders() const
{
    std::vector<COrder> orders;
    for (int row = 0; row < GetRowCount(); ++row) {
        if (IsTicked(row))
            orders.push_back(GetRowOrder(row));
    }
    return orders;
}

// No tick waits out of sight.
void OrderReport::DropUselessTicks()
{
    // Rows are looked up as last arranged, so this has to run after Arrange.
    std::erase_if(m_ticked, [this](auto& key) { return !CanTick(FindRow(key)); });
}
