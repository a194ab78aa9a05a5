/*
 * Builds a table in which later tick records can restate an earlier row. ReadRows feeds the
 * records one by one into m_bills, which is made with m_filter and turns them into rows; GetCell
 * and DrawRowBackground then ask it which records a row stands on. The two message handlers change
 * m_filter and restart, since a filter takes effect only when the list is built anew.
 */
#include "panes/tick/tables/TickTSModuleWnd.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/tables/TableColors.h"
#include "panes/tick/tables/TradeCells.h"

#include <cmath>

using namespace market;

IMPLEMENT_DYNCREATE(CTickTSModuleWnd, RIRBaseWnd)

BEGIN_MESSAGE_MAP(CTickTSModuleWnd, RIRBaseWnd)
ON_MESSAGE(WM_BILLS_FILTER, OnFilterText)
ON_MESSAGE(WM_BILLS_DEALTYPE, OnSetDealType)
END_MESSAGE_MAP()

namespace {

// The strings of a field's values follow one another.
struct Names {
    int first, last;
    UINT firstId;
};
constexpr Names BillTypes { 1, 5, 60170 }, DealTypes { 1, 2, 60180 }, Remarks { 0, 2, 60190 };

// A value outside the range gives "--". In BillTypes, 3 becomes string 60170 + 3 - 1 = 60172;
// Remarks starts at 0, so its 0 is 60190 itself.
ValueCell NameCell(Names names, int value)
{
    bool isKnown = value >= names.first && value <= names.last;
    return LabelCell(
        isKnown ? GetString(names.firstId + static_cast<UINT>(value - names.first)) : "--", ColorValue, DT_LEFT);
}

}

std::vector<TableColumn> CTickTSModuleWnd::GetColumns(CStockKey& key)
{
    auto columns = RIRBaseWnd::GetColumns(key);
    if (key.GetSymbolType() == TypeBills) {
        columns = { MakeColumn(FieldTime, 39003), MakeColumn(FieldBillType, 39020), MakeColumn(FieldBillDeal, 39021),
            MakeColumn(FieldBillTenor, 39022), MakeColumn(FieldLastVolume, 39023), MakeColumn(FieldPrice, 39024),
            MakeColumn(FieldBillRemark, 39025) };
    }
    for (auto& column : columns)
        column.title = LabelCell(column.title.text, table_color::BillTitle, DT_CENTER);
    return columns;
}

CTickTable::Looks CTickTSModuleWnd::GetLooks(CStockKey&)
{
    return { .gaps = { .isInCells = true }, .padding = 6 };
}

CTickTable::Rows CTickTSModuleWnd::ReadRows(CStockKey& key, bool fromStart)
{
    int count = key.GetTickCurrentIndex(SetTrades);
    // Fewer records than were already read means that the old rows no longer match the tick list,
    // so reading starts again from record 0.
    bool hasOlderChanged = fromStart || count < m_bills.GetRecordCount();
    if (hasOlderChanged)
        m_bills = BillList(m_filter);
    while (m_bills.GetRecordCount() < count) {
        auto read = [&](int field) { return key.GetTickField(SetTrades, m_bills.GetRecordCount(), field); };
        // The |= runs Add every time. A short-circuiting || would skip it once the flag is true,
        // the record count would stand still and the loop would not end.
        hasOlderChanged |= m_bills.Add({ read(FieldBillSerial), read(FieldBillType), read(FieldBillDeal),
            read(FieldBillTenor), read(FieldBillRemark) });
    }
    return { m_bills.GetCount(), hasOlderChanged };
}

ValueCell CTickTSModuleWnd::GetCell(CStockKey& key, int row, int field)
{
    constexpr double Million = 1e6;
    RecordRef latest { SetTrades, m_bills.GetLatestRecord(row) };
    int value = key.GetTickField(SetTrades, latest.index, field);
    switch (field) {
    case FieldTime:
        // The time comes from GetRecord, the other fields from the row's latest record. A
        // cancelled row adds the latter's time to its remark.
        return { .text = GetRecordText(key, { SetTrades, m_bills.GetRecord(row) }, field), .align = DT_LEFT };
    case FieldBillType:
        return NameCell(BillTypes, value);
    case FieldBillDeal:
        return NameCell(DealTypes, value);
    case FieldPrice:
        // With 4 decimals, a value of 15250 gives 15250 * 100 / 10000, shown as 152.5000.
        return value <= 0 ? MissingCell()
                          : ValueCell { FormatText("%.4f", value * 100.0 / std::pow(10, key.GetDecimalPt())) };
    case FieldLastVolume:
        if (value == 0 || value == INT_MIN)
            return MissingCell();
        // 50000 at a unit of 1000 gives 50.00. Dividing by the double first keeps the product out
        // of int arithmetic, where it could overflow.
        return { FormatText("%.2f", value / Million * key.GetField(FieldVolumeUnit)) };
    case FieldBillRemark: {
        auto cell = NameCell(Remarks, value);
        if (value == BillList::Cancellation)
            cell.text += "(" + GetRecordText(key, latest, FieldTime) + ")";
        return cell;
    }
    default:
        return GetTradeCell(key, latest, latest, field, GetLimits());
    }
}

void CTickTSModuleWnd::DrawHeader(CellPainter& painter, CStockKey& key, const CRect& header)
{
    DrawBoxes(painter, header, table_color::BillTitleBack);
    // DrawBoxes leaves out the upper edge and no line stands above the header, so the edge is
    // drawn here. The titles follow last, or the fills would cover them.
    painter.Fill(GetPlacedColumns().GetRow(header.top, header.top + 1), table_color::BillFrame);
    RIRBaseWnd::DrawHeader(painter, key, header);
}

void CTickTSModuleWnd::DrawRowBackground(CellPainter& painter, CStockKey& key, int row, const CRect& line)
{
    switch (key.GetTickField(SetTrades, m_bills.GetLatestRecord(row), FieldBillRemark)) {
    case BillList::Normal:
        return DrawBoxes(painter, line, row % 2 ? table_color::OddBill : table_color::EvenBill);
    case BillList::Correction:
        return DrawBoxes(painter, line, table_color::CorrectedBill);
    case BillList::Cancellation:
        return DrawBoxes(painter, line, table_color::CancelledBill);
    default:
        return DrawBoxes(painter, line, ColorPaneBack);
    }
}

// The upper edge belongs to the line above, so that rows can scroll.
void CTickTSModuleWnd::DrawBoxes(CellPainter& painter, const CRect& line, int color) const
{
    auto& columns = GetPlacedColumns();
    painter.Fill(columns.GetRow(line.top, line.bottom), table_color::BillFrame);
    // The frame is what the insides leave uncovered: a pixel at the left of each column, one at
    // the bottom, and one at the right of the last column only, so that neighbours share a single
    // line.
    for (int column = 0; column < columns.GetCount(); ++column) {
        auto inside = columns.GetCell(column, line.top, line.bottom - 1);
        inside.DeflateRect(1, 0, column + 1 == columns.GetCount() ? 1 : 0, 0);
        if (!inside.IsRectEmpty())
            painter.Fill(inside, color);
    }
}

CString CTickTSModuleWnd::GetModuleParam() const
{
    // Bill types with bits 1 and 3 set and a deal type of 2 give "10&2".
    return FormatText("%d&%d", static_cast<int>(m_filter.billTypes.to_ulong()), m_filter.dealType);
}

LRESULT CTickTSModuleWnd::OnFilterText(WPARAM, LPARAM text)
{
    if (!text)
        return 0;
    m_filter.Parse(*reinterpret_cast<const CString*>(text));
    Restart(Start::Reloaded);
    return 1;
}

LRESULT CTickTSModuleWnd::OnSetDealType(WPARAM dealType, LPARAM)
{
    m_filter.dealType = LOWORD(dealType);
    Restart(Start::Reloaded);
    return 1;
}
