/*
 * Lists trades in a narrow table, with a title and trend marks in its header. The base classes
 * supply the rows and cells; this class picks the columns, cuts the seconds off the times and
 * keeps the trend text, which it reads on load and on each change before the base class has its
 * turn. DrawHeader notes where the marks went, so that a new trend repaints only that rectangle.
 */
#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/hk/children/HKTable.h"
#include "panes/tick/tables/RIRBaseWnd.h"
#include "panes/tick/tables/TradeCells.h"
#include "panes/tick/TickModeData.h"
#include "ui/grid/QuoteCellMarks.h"

using namespace market;

// The trades of a Hong Kong stock by the minute, under the directions of the last ones.
class CTickTSHKModuleWnd : public HKTable<RIRBaseWnd> {
public:
    DECLARE_DYNCREATE(CTickTSHKModuleWnd)

protected:
    bool IsSupported(CStockKey&) override { return true; }
    std::vector<TableColumn> GetColumns(CStockKey& key) override;
    ValueCell GetCell(CStockKey& key, int row, int field) override;
    Looks GetLooks(CStockKey&) override
    {
        return { .gaps = { .least = 1 }, .shrinksColumns = true, .keepsScrollBar = true };
    }
    void LoadRows(CStockKey& key, Start start) override;
    void TakeChange(CStockKey& key, const DataNotify& notify) override;
    void DrawHeader(CellPainter& painter, CStockKey& key, const CRect& header) override;

private:
    CString m_trend;
    CRect m_trendRect; // where it was drawn
};

IMPLEMENT_DYNCREATE(CTickTSHKModuleWnd, RIRBaseWnd)

namespace {

constexpr UINT TitleId = 42150;

// A column is at least as wide.
CString GetSample(int field)
{
    constexpr std::pair<int, const char*> Samples[]
        = { { FieldTime, "12:58" }, { FieldPrice, "99.99" }, { FieldLastVolume, "99.9K" }, { FieldVolume, "99.99M" } };
    auto found = std::ranges::find(Samples, field, [](auto& sample) { return sample.first; });
    // Fields without a sample of their own get the width of two dashes.
    return found == std::end(Samples) ? "--" : found->second;
}

CString ReadTrend(CStockKey& key)
{
    CString trend;
    key.GetFieldString(FieldTrend, trend);
    return trend;
}

}

std::vector<TableColumn> CTickTSHKModuleWnd::GetColumns(CStockKey& key)
{
    auto fields = GetTradeFields(key.GetSymbolType());
    // Bid and ask give way to the price, but only where the price is among the fields; a symbol
    // type without it keeps both.
    if (std::ranges::count(fields, FieldPrice))
        std::erase_if(fields, [](int field) { return field == FieldBid || field == FieldAsk; });
    std::vector<TableColumn> columns;
    for (int field : fields)
        columns.push_back({ field, { .text = GetSample(field) } });
    return columns;
}

ValueCell CTickTSHKModuleWnd::GetCell(CStockKey& key, int row, int field)
{
    constexpr int WithSeconds = 8, WithoutSeconds = 5;
    auto cell = RIRBaseWnd::GetCell(key, row, field);
    // Only text in the form of 10:15:30 is cut, to 10:15; other text of eight characters stays
    // whole. The length is tested first, which keeps the indexes within the text.
    if (field == FieldTime && cell.text.GetLength() == WithSeconds && cell.text[2] == ':' && cell.text[5] == ':')
        cell.text = cell.text.Left(WithoutSeconds);
    return cell;
}

void CTickTSHKModuleWnd::LoadRows(CStockKey& key, Start start)
{
    // Without this, the first change would be compared with the trend of the stock shown before.
    m_trend = ReadTrend(key);
    HKTable::LoadRows(key, start);
}

void CTickTSHKModuleWnd::TakeChange(CStockKey& key, const DataNotify& notify)
{
    // The exchange stores the new trend and hands back the former one for the comparison, so the
    // member is up to date before the header is painted.
    if (auto trend = ReadTrend(key); std::exchange(m_trend, trend) != trend)
        Repaint(&m_trendRect);
    HKTable::TakeChange(key, notify);
}

void CTickTSHKModuleWnd::DrawHeader(CellPainter& painter, CStockKey&, const CRect& header)
{
    constexpr int Gap = 3;
    auto title = LabelCell(TitleId, ColorPlain, DT_LEFT);
    auto marks = header;
    // The marks start after the title and a gap on either side of it: at 56 for a header from 0
    // and a title 50 wide. A header narrower than that leaves them an empty rectangle at its right
    // edge, not a reversed one.
    marks.left = std::min(header.left + Gap + painter.GetWidth(title) + Gap, header.right);
    m_trendRect = marks;
    painter.Draw(title, { header.left + Gap, header.top, marks.left, header.bottom });
    // The digit font is selected for the marks alone. The former one goes back, so that whatever
    // is drawn on this DC afterwards keeps its font.
    auto* old = painter.GetDC()->SelectObject(GetFontRef(FontDigit)->GetFont());
    DrawTrendMarks(painter.GetDC(), marks, m_trend.GetString(), painter.GetColors());
    painter.GetDC()->SelectObject(old);
}
