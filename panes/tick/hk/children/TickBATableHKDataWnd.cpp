/*
 * Keeps the broker queue of a stock for the tables derived from it. LoadRows subscribes to the
 * queue, parses it and calls OnQueueRead; later notifications come through TakeChange, which
 * parses again and calls OnQueueChange.
 */
#include "panes/tick/hk/children/TickBATableHKDataWnd.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"

IMPLEMENT_DYNAMIC(CTickBATableHKDataWnd, CTickRowsWnd)

CTickBATableHKDataWnd::CTickBATableHKDataWnd(UINT scrollBarId)
    : HKTable(scrollBarId, RowView::Fixed)
{
}

void CTickBATableHKDataWnd::LoadRows(CStockKey& key, Start)
{
    // A symbol of another type leaves the queue empty, and OnQueueRead still runs, so that a
    // derived table can drop its former rows.
    m_queue.Clear();
    if (key.GetSymbolType() == market::TypeGeneralStock) {
        Subscribe(CStockKey::ModifyHKTickID(market::SetMakers));
        m_queue.Parse(key);
    }
    OnQueueRead(key);
}

void CTickBATableHKDataWnd::TakeChange(CStockKey& key, const DataNotify& notify)
{
    int set = CStockKey::ModifyHKTickID(market::SetMakers);
    // New broker names count as a change although the queue itself may be the same.
    bool hasNewNames = notify.GetInfoTable() == market::InfoBrokers;
    if (!hasNewNames && !notify.ListsSet(set) && !notify.ChangesAnySet({ set }))
        return;
    m_queue.Parse(key);
    OnQueueChange(key);
}

CTickBATableHKDataWnd::Halves CTickBATableHKDataWnd::GetTitles(int height, int reservedRight) const
{
    constexpr int Margin = 2, HalfGap = 3;
    auto inner = GetInnerRect();
    inner.DeflateRect(Margin, Margin, Margin + reservedRight, Margin);
    int middle = inner.CenterPoint().x, bottom = std::min<int>(inner.top + height, inner.bottom);
    return { { inner.left, inner.top, middle - HalfGap, bottom },
        { middle + HalfGap, inner.top, inner.right, bottom } };
}
