/*
 * Turns trades into ticker items and hands them to the marquee one at a time. MatchSource puts
 * trades into a locked buffer from the service's thread, and TakeNextItem draws from that buffer
 * whenever the marquee wants another item. An item formats its texts and colors once, when it is
 * made, so a later trade of the same symbol shows up as a new item. Clicks and menus on a name go
 * on to the pane.
 */
#include "alerts/monitor/trades/MarqueeMatch.h"

#include "alerts/monitor/RIRModeData.h"
#include "alerts/monitor/RIRPaneWnd.h"
#include "alerts/monitor/trades/MatchCells.h"
#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/login/QOSProxy.h"
#include "libs/market/Fields.h"
#include "libs/text/Texts.h"
#include "platform/gdi/guards.h"
#include "platform/text/time.h"

namespace {

constexpr UINT WindowId = 9031, NoTradeText = 47247;

// An item of a trade has four cells: name, time, price and change. An item without a trade has two
// cells and an empty symbol, and the other methods tell the two kinds apart by that symbol.
class CMarqueeMatchItem : public CMarqueeItem {
public:
    enum Part { NamePart = 1, PricePart = 2, ChangePart = 3 };

    explicit CMarqueeMatchItem(const MatchGridItem& item)
        : CMarqueeItem({ .leading = 50, .between = 5 })
        , m_symbol(item.symbol)
    {
        MatchSymbol symbol(item.symbol);
        auto price = FormatMatchCell(symbol, item.trade, market::FieldPrice);
        auto change = FormatMatchCell(symbol, item.trade, market::FieldChange);
        // The background belongs to the price cell and the trend to the change cell, but they are
        // kept in the item because MarqueeCell is filled without them here. DrawCell and
        // HasTriangle find their cell by its part.
        m_backColor = price.backColor;
        m_trend = change.trend;
        m_cells = { { .text = symbol.GetLabel(market::FieldName), .part = NamePart },
            { .text = FormatMatchCell(symbol, item.trade, market::FieldTime).text, .font = FontDigit },
            { .text = price.text, .font = FontDigit, .part = PricePart, .color = price.color },
            { .text = change.GetTextBesideTriangle(), .font = FontDigit, .part = ChangePart, .color = change.color } };
    }
    // While there is no trade
    CMarqueeMatchItem(const CString& text, const CString& time)
        : CMarqueeItem({ .leading = 50, .between = 5 })
    {
        m_cells = { { .text = text }, { .text = time, .font = FontDigit } };
    }

    const CString& GetSymbol() const { return m_symbol; }
    CString GetToolTipText(int) const override
    {
        // Cells 0 and 2 are the name and the price. The test for a symbol must come first, since
        // an item without a trade has no cell 2.
        return m_symbol.IsEmpty() ? CString() : m_cells[0].text + " " + m_cells[2].text;
    }

private:
    bool HasTriangle(const MarqueeCell& cell) const { return cell.part == ChangePart && m_trend != 0; }

    // Makes room for the triangle that DrawCell puts before the text: a square as high as the text
    // and 2 pixels more. A text 16 high becomes 18 wider. Both methods have to use the same sum,
    // or the text would leave its place.
    CSize MeasureCell(CDC& dc, CFontRef& font, const MarqueeCell& cell) const override
    {
        auto size = CMarqueeItem::MeasureCell(dc, font, cell);
        return { size.cx + (HasTriangle(cell) ? size.cy + 2 : 0), size.cy };
    }

    void DrawCell(const MarqueeCanvas& canvas, const MarqueeCell& cell, CRect place) const override
    {
        if (cell.part == PricePart && m_backColor >= 0)
            canvas.dc.FillSolidRect(place, canvas.colors.GetColor(m_backColor));
        if (HasTriangle(cell)) {
            // In a place 16 high the square has sides of 14, and after the deflation the triangle
            // is 10 wide and 8 high. The text then starts 18 further right.
            auto side = place.Height() - 2;
            CRect mark(CPoint(place.left + 1, place.top + 1), CSize(side, side));
            mark.DeflateRect(2, 3);
            CColorText color(&canvas.dc, canvas.colors.GetColor(cell.color));
            CDrawFunc::DrawTriangle(&canvas.dc, mark, m_trend > 0);
            place.left += place.Height() + 2;
        }
        CMarqueeItem::DrawCell(canvas, cell, place);
    }

    CString m_symbol;
    int m_backColor = -1;
    int m_trend = 0;
};

// The cast holds because TakeNextItem makes no other type of item. A new type there would need a
// check here.
const CString& SymbolOf(const CMarqueeItem& item)
{
    return static_cast<const CMarqueeMatchItem&>(item).GetSymbol();
}

}

IMPLEMENT_DYNAMIC(CMarqueeMatch, CMarquee)

bool CMarqueeMatch::Create(RIRPaneWnd& pane)
{
    m_pane = &pane;
    // Without a list there is nothing to filter trades by, so creation fails before a source
    // exists.
    if (!pane.GetSymbolList() || !CMarquee::Create(&pane, WindowId))
        return false;
    SetSpeed(pane.GetSettings()->GetMarqueeSpeed());
    // The receiver runs on the service's thread. It touches nothing but m_trades, which has its
    // own lock; window calls don't belong in it.
    m_source.emplace(*pane.GetSymbolList(), [this](const MatchGridItem& item) { m_trades.Add(item); });
    ResetItems();
    SetScrollState(true);
    return true;
}

void CMarqueeMatch::Layout(const CRect& client, const CRect&)
{
    MoveWindow(client.left, client.top, client.Width(), client.Height());
}

void CMarqueeMatch::ApplyFieldSettings()
{
    SetSpeed(m_pane->GetSettings()->GetMarqueeSpeed());
    RemeasureAndRedraw();
}

void CMarqueeMatch::ShowTrades(const std::vector<MatchGridItem>& trades)
{
    // The trades have to come oldest first, since the buffer puts each one it gets before the
    // others. The last one added is the first to be shown.
    for (auto& trade : trades)
        m_trades.Add(trade);
    ResetItems();
}

// Trades go before messages, so known trades keep running even when the connection is lost. Both
// messages have an empty symbol, which keeps them from reacting to clicks.
std::unique_ptr<CMarqueeItem> CMarqueeMatch::TakeNextItem()
{
    if (auto trade = m_trades.Take())
        return std::make_unique<CMarqueeMatchItem>(*trade);
    if (!QOSIsLogin())
        return std::make_unique<CMarqueeMatchItem>(GetString(texts::NotConnected), CString());
    return std::make_unique<CMarqueeMatchItem>(
        GetString(NoTradeText), CTime::GetCurrentTime().Format("%Y/%m/%d %H:%M:%S"));
}

MarqueeFonts CMarqueeMatch::GetFonts() const
{
    return FitFonts(m_pane->GetSettings()->GetChosenFont());
}

void CMarqueeMatch::OnBackgroundMenu(CPoint screen)
{
    m_pane->ShowPaneMenu(screen);
}

bool CMarqueeMatch::OnItemPressed(const CMarqueeItem& item, int part, bool isDoubleClick)
{
    // Returning false tells the marquee that the press was not used here, as with a press on the
    // price or on a message.
    if (part != CMarqueeMatchItem::NamePart || SymbolOf(item).IsEmpty())
        return false;
    m_pane->FollowSymbol(SymbolOf(item), isDoubleClick);
    return true;
}

bool CMarqueeMatch::OnItemMenu(const CMarqueeItem& item, int part, CPoint screen)
{
    if (part != CMarqueeMatchItem::NamePart || SymbolOf(item).IsEmpty())
        return false;
    // The copy lives until the call returns, whatever becomes of the item while the menu is open.
    m_pane->ShowSymbolMenu(CString(SymbolOf(item)), screen);
    return true;
}
