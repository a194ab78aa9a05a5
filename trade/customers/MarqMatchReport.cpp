/*
 * Shows reports one after another in a ticker. Messages only fill the lists; when the marquee asks
 * for its next item, TakeNextItem pops a report and wraps it in an item. The item keeps its own
 * copy, lays it out as cells once and draws them in the colors of the report table.
 */
#include "trade/customers/MarqMatchReport.h"

#include "pages/settings/ModeData.h"
#include "trade/customers/ReportGrid.h"

namespace {

// Behind a price that has a quantity
constexpr const char* Times = " *";
constexpr int LimitText = 347, LimitUpBack = 28, LimitDownBack = 29;

class CMarqMatchReportItem : public CMarqueeItem {
public:
    explicit CMarqMatchReportItem(CMatchReportShowItem item)
        : CMarqueeItem({ .leading = 50, .between = 5 })
        , m_item(std::move(item))
    {
        // The mark is part of the price cell's text, so that the cell has room for both; DrawCell
        // parts them again at a limit price.
        auto price = m_item.priceText + (m_item.quantityText.IsEmpty() ? "" : Times);
        // The remark must stay last, since DrawCell knows it by its place; it has no column to
        // take a color from.
        m_cells = { { .text = m_item.timeText, .font = FontDigit, .color = FillTime },
            { .text = m_item.accountText, .font = FontDigit, .color = FillAccount },
            { .text = m_item.symbolName, .part = NamePart, .color = FillProduct },
            { .text = m_item.sideText, .color = FillSide }, { .text = m_item.kindText, .color = FillKind },
            { .text = price, .font = FontDigit, .color = FillPrice },
            { .text = m_item.quantityText, .font = FontDigit, .color = FillQuantity }, { .text = m_item.remark } };
    }

    CString GetToolTipText(int part) const override { return part == NamePart ? m_item.symbol : CString(); }

private:
    enum Part { NamePart = 1 };

    CRect GetHotLine(int) const override { return {}; }

    // A cell's color is its column in the table of reports.
    void DrawCell(const MarqueeCanvas& canvas, const MarqueeCell& cell, CRect place) const override
    {
        if (&cell == &m_cells.back())
            return DrawCellText(canvas, cell, place, canvas.colors.GetColor(ColorPlain));
        auto color = FillReportCellColor(canvas.colors.GetStyleColumn(), cell.color, m_item.side);
        bool isAtLimit = m_item.IsAtUpLimit() || m_item.IsAtDownLimit();
        if (cell.color != FillPrice || !isAtLimit)
            return DrawCellText(canvas, cell, place, color);
        // Only the price gets the limit's background. In a cell from 0 to 60 with a mark 10 wide,
        // the price takes 0 to 50 and the mark 50 to 60.
        auto mark = cell, price = cell;
        mark.text = m_item.quantityText.IsEmpty() ? "" : Times;
        price.text = m_item.priceText;
        auto markPlace = place;
        markPlace.left = place.right -= MeasureCell(canvas.dc, *canvas.fonts.digits, mark).cx;
        canvas.dc.FillSolidRect(place, canvas.colors.GetColor(m_item.IsAtUpLimit() ? LimitUpBack : LimitDownBack));
        DrawCellText(canvas, price, place, canvas.colors.GetColor(LimitText));
        DrawCellText(canvas, mark, markPlace, color);
    }

    CMatchReportShowItem m_item;
};

}

void CMarqMatchReport::AddTradeMessages(const CMsgSymbol& message)
{
    // Asked before the lines are added, to notice the first report; later ones wait in the lists
    // for their turn.
    bool wasEmpty = m_reports.IsEmpty();
    m_reports.AddMessageLines(message);
    if (wasEmpty && !m_reports.IsEmpty())
        ResetItems(); // in place of the word that there are none
}

void CMarqMatchReport::ClearReports()
{
    m_reports.Clear();
    // Items already made hold copies of their reports, so clearing the lists doesn't reach them.
    ResetItems();
}

std::unique_ptr<CMarqueeItem> CMarqMatchReport::TakeNextItem()
{
    return std::make_unique<CMarqMatchReportItem>(m_reports.PopNext());
}

MarqueeFonts CMarqMatchReport::GetFonts() const
{
    auto* settings = m_owner.GetFillSettings();
    return settings ? FitFonts(settings->GetChosenFont()) : MarqueeFonts();
}

void CMarqMatchReport::OnBackgroundMenu(CPoint screen)
{
    // Handed on as a right click on this window, with the point in screen coordinates, so that the
    // parent decides on the menu.
    GetParent()->SendMessage(WM_CONTEXTMENU, reinterpret_cast<WPARAM>(m_hWnd), MAKELPARAM(screen.x, screen.y));
}
