/*
 * Shows the orders of one set as a table that grows: ReadRows takes in the records that have come
 * since its last call, and GetCell turns a row into text. m_rows leads from a row to its record,
 * so GetCell depends on what ReadRows has stored. The numbering of orders with the same time runs
 * on from one batch to the next through m_lastTime and m_lastNumber. The drawing methods put a
 * frame around the table and a single title above it.
 */
#include "unplaced/level2/TickSingleBAOrderWnd.h"

#include "libs/quotes/StockKey.h"
#include "panes/tick/tables/TradeCells.h"
#include "unplaced/level2/Level2Pane.h"

using namespace market;

IMPLEMENT_DYNCREATE(CTickSingleBAOrderWnd, CTickTable)

bool CTickSingleBAOrderWnd::IsSymbolSupported()
{
    return HasLevel2Right(GetStockKey());
}

std::vector<TableColumn> CTickSingleBAOrderWnd::GetColumns(CStockKey&)
{
    return { { FieldTime, {} }, { FieldPrice, {} }, { FieldLastVolume, {} } };
}

CTickTable::Rows CTickSingleBAOrderWnd::ReadRows(CStockKey& key, bool fromStart)
{
    if (fromStart) {
        m_rows.clear();
        m_lastTime = INT_MIN;
    }
    int known = static_cast<int>(m_rows.size());
    for (int record = known; record < key.GetTickCurrentIndex(SetSingleOrders); ++record)
        m_rows.push_back({ record, 0 });
    auto fresh = std::span(m_rows).subspan(static_cast<std::size_t>(known));
    // The sort covers the new rows alone. Rows taken in earlier keep their places and numbers, and
    // records of equal position stay in the order in which they came.
    std::ranges::stable_sort(
        fresh, {}, [&](auto& row) { return key.GetTickField(SetSingleOrders, row.record, FieldPosition); });
    for (auto& row : fresh) {
        int time = key.GetTickField(SetSingleOrders, row.record, FieldTime);
        if (time == INT_MIN)
            continue;
        // Three orders of one time get 0, 2 and 3, since max lifts the 0 of the first to 1 before
        // the step. An order without a time was passed over above and does not break the run.
        m_lastNumber = std::exchange(m_lastTime, time) == time ? std::max(m_lastNumber, 1) + 1 : 0;
        row.number = m_lastNumber;
    }
    // The row that comes to the top shows its time in place of its number.
    return { static_cast<int>(m_rows.size()), !fresh.empty() };
}

ValueCell CTickSingleBAOrderWnd::GetCell(CStockKey& key, int row, int field)
{
    auto [record, number] = m_rows[row];
    if (field == FieldPrice)
        return PriceCell(key, key.GetTickField(SetSingleOrders, record, field), GetLimits());
    if (field == FieldLastVolume)
        return VolumeCell(key, key.GetTickField(SetSingleOrders, record, field), field);
    // A number stands for "same time as before", which says nothing in the top slot, so that row
    // falls through to its time.
    if (number && m_view.SlotOf(row) != 0)
        return { .text = FormatText("%d", number) };
    return { .text = GetRecordText(key, { SetSingleOrders, record }, field) };
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

CRect CTickSingleBAOrderWnd::GetTableRect() const
{
    CRect client;
    GetClientRect(&client);
    auto table = LeaveBottomBand(*this, client);
    table.DeflateRect(1, 1);
    table.bottom = std::max(table.bottom, table.top);
    return table;
}

void CTickSingleBAOrderWnd::DrawContent(CDC* dc, CStockKey& key)
{
    auto frame = GetTableRect();
    frame.InflateRect(1, 1);
    dc->Draw3dRect(frame, GetColor(level2_color::Border), GetColor(level2_color::Border));
    CTickTable::DrawContent(dc, key);
}

void CTickSingleBAOrderWnd::DrawHeader(CellPainter& painter, CStockKey&, const CRect& header)
{
    constexpr UINT TitleId = 62630;
    painter.Fill(header, level2_color::Header);
    painter.Draw(LabelCell(TitleId, level2_color::HeaderText, DT_CENTER), header);
}
