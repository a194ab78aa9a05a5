/*
 * Lists block trade quotes, single trades, or combination orders and trades, by the list kind in
 * the mode data. That kind decides the tick set, the columns and the extra drawing, so the methods
 * have to agree on it. ReadRows keeps one band flag per record, which DrawRowBackground uses to
 * shade the records of one combination alike. The quotes also get a line above the table with the
 * time of their update.
 */
#include "panes/tick/tables/TickHTCTableWnd.h"

#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/tables/TableColors.h"
#include "panes/tick/tables/TradeCells.h"
#include "panes/tick/TickModeData.h"
#include "shell/AppValues.h"

using namespace market;

IMPLEMENT_DYNCREATE(CTickHTCTableWnd, CTickTable)

namespace {

constexpr UINT CombinationScrollBarId = 7609;
constexpr UINT UpdatedTextId = 41110;
constexpr int LeastUpdateHeight = 32, UpdateMargin = 2;

// Other texts are shown unchanged, which is how GetCell gets "--" through for an unknown product.
ValueCell SideCell(const CString& side)
{
    if (side == "0" || side == "1")
        return LabelCell(side == "0" ? texts::Bought : texts::Sold, side == "0" ? ColorUp : ColorDown, DT_CENTER);
    return LabelCell(side, ColorValue, DT_CENTER);
}

}

CTickHTCTableWnd::CTickHTCTableWnd()
    : CTickTable(CombinationScrollBarId)
{
}

int CTickHTCTableWnd::GetList() const
{
    return GetModeData()->GetHTType();
}

int CTickHTCTableWnd::GetTickListKind() const
{
    constexpr int Sets[] = { 0, SetBlockOrderList, SetBlockTrades, SetCombinationOrders, SetCombinationTrades };
    // The list kind is the index here, so the order of the sets has to match it. A kind outside
    // the table gives 0, as the first entry does: nothing to subscribe and no rows.
    return GetList() >= 0 && GetList() < std::ssize(Sets) ? Sets[GetList()] : 0;
}

CTickRowsWnd::Notice CTickHTCTableWnd::GetNotice(CStockKey&)
{
    if (GetList() != NoList || AppValues().CanEditSystemPage())
        return {};
    return { GetString(texts::BlockTradesElsewhere), Notice::AtTop };
}

std::vector<int> CTickHTCTableWnd::GetSets(CStockKey&)
{
    return GetTickListKind() ? std::vector { GetTickListKind() } : std::vector<int>();
}

std::vector<TableColumn> CTickHTCTableWnd::GetColumns(CStockKey&)
{
    auto time = MakeColumn(FieldTime, 38994, DT_LEFT), product = MakeColumn(FieldId, 39016, DT_LEFT);
    auto bid = MakeColumn(FieldBid, 41106), ask = MakeColumn(FieldAsk, 41108);
    auto price = MakeColumn(FieldPrice, 40128), contracts = MakeColumn(FieldLastVolume, 40127);
    switch (GetList()) {
    case Quotes:
        return { product, bid, MakeColumn(FieldBestBidVolume, 41107), ask, MakeColumn(FieldBestAskVolume, 41109) };
    case SingleTrades:
        return { time, product, bid, ask, price, contracts };
    case CombinationOrders:
        return { product, MakeColumn(FieldOrderSide, 40125, DT_CENTER), MakeColumn(FieldPrice, 40126), contracts };
    case CombinationTrades:
        return { time, product, price, contracts };
    default:
        return {};
    }
}

CTickTable::Looks CTickHTCTableWnd::GetLooks(CStockKey&)
{
    return { .gaps = { .least = 0 }, .padding = 4, .hasOrderButton = HasTrades(), .fillsWidth = true };
}

CTickTable::Rows CTickHTCTableWnd::ReadRows(CStockKey& key, bool fromStart)
{
    int set = GetTickListKind(), count = set ? std::max(key.GetTickCurrentIndex(set), 0) : 0;
    // A count below the number of flags means that the records began anew, so old flags no longer
    // fit.
    if (fromStart || !HasTrades() || count < std::ssize(m_isOddBand))
        m_isOddBand.clear();
    auto known = static_cast<int>(m_isOddBand.size());
    for (int record = known; record < count; ++record) {
        // The band flips where the combination differs from that of the record before:
        // combinations 7, 7, 9, 9, 4 give even, even, odd, odd, even. The test for record 0 also
        // keeps back() off an empty vector.
        bool startsBand = record > 0
            && key.GetTickField(set, record, FieldCombination) != key.GetTickField(set, record - 1, FieldCombination);
        m_isOddBand.push_back(record > 0 && m_isOddBand.back() != startsBand);
    }
    // With bands, a new record can move the lower edge of the row before it, so more than the new
    // row has to be drawn.
    return { count, !HasTrades() || (HasBands() && count > known) };
}

ValueCell CTickHTCTableWnd::GetCell(CStockKey& key, int row, int field)
{
    RecordRef record { GetTickListKind(), row };
    // The time comes first because it doesn't need the product, and so shows even for an unknown
    // one.
    if (field == FieldTime)
        return { .text = GetRecordText(key, record, field), .align = DT_LEFT };
    auto id = GetRecordText(key, record, FieldId);
    // A record names its own product, which may differ from the table's symbol, so prices are
    // formatted by the product.
    CStockAttr product(id);
    bool isKnown = product.GetSymbolNo() != NoSymbol;
    int value = key.GetTickField(record.set, row, field);
    switch (field) {
    case FieldId:
        if (isKnown)
            product.GetName(id);
        return LabelCell(id, ColorValue, DT_LEFT);
    case FieldOrderSide:
        return SideCell(isKnown ? GetRecordText(key, record, field) : "--");
    case FieldPrice:
    case FieldBid:
    case FieldAsk:
        return isKnown ? PriceCell(product, value, {}) : MissingCell();
    default:
        return isKnown ? VolumeCell(key, value, field) : MissingCell();
    }
}

CString CTickHTCTableWnd::GetMark(CStockKey& key, int row)
{
    // Only an "M", in either case, is passed on as a mark.
    auto mark = GetList() == CombinationTrades ? GetRecordMark(key, { SetCombinationTrades, row }) : CString();
    return mark.CompareNoCase("M") == 0 ? mark : CString();
}

CRect CTickHTCTableWnd::GetTableRect() const
{
    auto table = GetInnerRect();
    if (GetList() == Quotes) {
        int height = std::max(LeastUpdateHeight, GetMetrics(true).GetTextHeight() + UpdateMargin);
        // Limited to the bottom, so a very low window gives an empty table rather than an inverted
        // one.
        table.top = std::min(table.top + height, table.bottom);
    }
    return table;
}

void CTickHTCTableWnd::DrawRowBackground(CellPainter& painter, CStockKey&, int row, const CRect& line)
{
    if (!HasBands())
        return;
    // Relies on ReadRows having stored a flag for this row.
    bool isOdd = m_isOddBand[row];
    auto isEdge
        = [&](int other) { return other < 0 || other >= std::ssize(m_isOddBand) || m_isOddBand[other] != isOdd; };
    // The row number changes by this much one line further down: -1 when the newest is at the top.
    int down = GetView().IsNewestAtTop() ? -1 : 1;
    auto band = GetPlacedColumns().GetRow(line.top, line.bottom);
    painter.Fill(band, table_color::BandFrame + !isOdd);
    // The frame color fills the whole line, then the band color covers it except for one pixel at
    // the sides, and at the top or bottom where the neighbor belongs to another band. Rows of one
    // combination thus share a single frame.
    band.DeflateRect(1, isEdge(row - down), 1, isEdge(row + down));
    painter.Fill(band, table_color::Band + !isOdd);
}

void CTickHTCTableWnd::DrawContent(CDC* dc, CStockKey& key)
{
    CTickTable::DrawContent(dc, key);
    if (GetList() != Quotes)
        return;
    CString date, time;
    key.GetFieldString(FieldBlockDate, date);
    key.GetFieldString(FieldTime, time);
    auto line = GetInnerRect();
    // Uses the strip that GetTableRect leaves free above the table.
    line.bottom = GetTableRect().top;
    line.DeflateRect(2, UpdateMargin, 0, 0);
    GetPainter(dc, true).Draw(LabelCell(GetString(UpdatedTextId) + date + " " + time, ColorPlain, DT_LEFT), line);
}
