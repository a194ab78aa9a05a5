/*
 * Feeds a marquee with the signals of the pane's data manager, one item at a time. Each signal
 * becomes a row of cells with time, name, price, change and message, and while there is none a
 * placeholder runs instead. m_isWaiting links the two: taking an item sets it, and news of signals
 * then throws the placeholder out. Presses and menus on a stock's name go on to the pane.
 */
#include "alerts/signal/pane/MarqSignal.h"

#include "alerts/signal/pane/SignalCells.h"
#include "alerts/signal/pane/SignalPaneWnd.h"
#include "alerts/signal/SignalUIDataManager.h"
#include "libs/controls/DrawFunc.h"
#include "libs/login/QOSProxy.h"
#include "libs/text/Texts.h"
#include "platform/gdi/guards.h"
#include "platform/text/time.h"
#include "util/Values.h"

namespace {

constexpr UINT NoSignalText = 47246;
constexpr int ChangeGap = 5; // behind the triangle

class CMarqSignalItem : public CMarqueeItem {
public:
    static constexpr int NamePart = 1; // the only one that answers the pointer

    CMarqSignalItem(const CSignalItem& item, const CString& message, int messageColor)
        : CMarqueeItem({ .leading = 50, .between = 5 })
        , m_symbol(item.symbol)
    {
        auto price = FormatSignalCell(item, SignalPrice), change = FormatSignalCell(item, SignalChange);
        m_priceBack = price.backColor;
        m_trend = change.trend;
        // The order must be that of the enum Cell, by which measuring and drawing find the price
        // and the change. The name has no colour here, as DrawCell takes it from the symbol.
        m_cells = { { .text = item.timeText, .font = FontDigit },
            { .text = FormatSymbolTitle(item.symbol, {}, TRUE), .part = NamePart },
            { .text = price.text, .font = FontDigit, .color = price.color },
            { .text = change.text, .font = FontDigit, .color = change.color },
            { .text = message, .color = messageColor } };
    }
    // While there is no signal
    CMarqSignalItem(const CString& time, const CString& message)
        : CMarqueeItem({ .leading = 50, .between = 5 })
    {
        // Has no cells at the places of price and change, so neither a background nor a triangle
        // is drawn. m_symbol stays empty, which makes the pane's handlers ignore the item.
        m_cells = { { .text = time, .font = FontDigit }, { .text = message } };
    }

    const CString& GetSymbol() const { return m_symbol; }
    CString GetToolTipText(int part) const override { return part == NamePart ? m_cells[NameCell].text : CString(); }

private:
    enum Cell { TimeCell, NameCell, PriceCell, ChangeCell };
    // Tells a cell by its address, so it works only for references into m_cells, not for a copy of
    // a cell.
    bool Is(const MarqueeCell& cell, Cell which) const { return &cell - m_cells.data() == which; }

    CSize MeasureCell(CDC& dc, CFontRef& font, const MarqueeCell& cell) const override
    {
        auto size = CMarqueeItem::MeasureCell(dc, font, cell);
        // The change gets room for a square as high as the text, and the gap. A text of 40 by 16
        // becomes 40 + 16 + 5 = 61 wide. DrawCell moves the text by the same sum, so both must
        // change together.
        return { size.cx + (Is(cell, ChangeCell) ? size.cy + ChangeGap : 0), size.cy };
    }

    void DrawCell(const MarqueeCanvas& canvas, const MarqueeCell& cell, CRect place) const override
    {
        if (cell.part == NamePart)
            return DrawCellText(canvas, cell, place, GetSymbolColor(m_symbol, &canvas.colors));
        // -1 stands for no background of its own.
        if (Is(cell, PriceCell) && m_priceBack >= 0)
            canvas.dc.FillSolidRect(place, canvas.colors.GetColor(m_priceBack));
        if (Is(cell, ChangeCell)) {
            CRect mark(place.TopLeft(), CSize(place.Height(), place.Height()));
            mark.DeflateRect(3, 4);
            // Without a trend the triangle is left out, but its room stays empty, as MeasureCell
            // has counted it.
            if (m_trend != 0) {
                CColorText color(&canvas.dc, canvas.colors.GetColor(cell.color));
                CDrawFunc::DrawTriangle(&canvas.dc, mark, m_trend > 0);
            }
            place.left += place.Height() + ChangeGap;
        }
        CMarqueeItem::DrawCell(canvas, cell, place);
    }

    CString m_symbol;
    int m_priceBack = -1;
    int m_trend = 0;
};

// The cast relies on TakeNextItem making no other kind of item. The result is a reference, so the
// empty string must be static to outlive the call.
const CString& SymbolAt(const CMarqueeItem& item, int part)
{
    static const CString None;
    return part == CMarqSignalItem::NamePart ? static_cast<const CMarqSignalItem&>(item).GetSymbol() : None;
}

}

IMPLEMENT_DYNAMIC(CMarqSignal, CMarquee)

std::unique_ptr<CMarqueeItem> CMarqSignal::TakeNextItem()
{
    auto item = m_data.NextMarqueeItem();
    m_isWaiting = !item;
    if (item) {
        // A copy, because SubstituteParams changes the text in place and the item is shared with
        // the lists.
        auto message = item->alertName;
        m_data.SubstituteParams(*item, message);
        return std::make_unique<CMarqSignalItem>(*item, message, m_pane.GetColorOfAlert(item->alertId));
    }
    if (!QOSIsLogin())
        return std::make_unique<CMarqSignalItem>(CString(), GetString(texts::NotConnected));
    return std::make_unique<CMarqSignalItem>(
        CTime::GetCurrentTime().Format("%Y/%m/%d %H:%M:%S"), GetString(NoSignalText));
}

void CMarqSignal::ReadNewSignals()
{
    // Only a placeholder is cut short; signals that are already running go on, and the new ones
    // follow through TakeNextItem. Clearing the flag keeps further news from resetting the items
    // again before the next one is taken.
    if (std::exchange(m_isWaiting, false))
        ResetItems();
}

MarqueeFonts CMarqSignal::GetFonts() const
{
    auto* settings = m_pane.GetSettings();
    return settings ? FitFonts(settings->GetChosenFont()) : MarqueeFonts();
}

void CMarqSignal::OnBackgroundMenu(CPoint screen)
{
    m_pane.ShowPaneMenu(screen);
}

bool CMarqSignal::OnItemPressed(const CMarqueeItem& item, int part, bool isDoubleClick)
{
    auto& symbol = SymbolAt(item, part);
    // Empty for any part but the name, and for the placeholder.
    if (symbol.IsEmpty())
        return false;
    m_pane.FollowSymbol(symbol, isDoubleClick);
    return true;
}

bool CMarqSignal::OnItemMenu(const CMarqueeItem& item, int part, CPoint screen)
{
    auto& symbol = SymbolAt(item, part);
    if (symbol.IsEmpty())
        return false;
    m_pane.ShowSignalSymbolMenu(symbol, screen);
    return true;
}
