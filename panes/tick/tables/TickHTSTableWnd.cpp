/*
 * Shows one of two views under a band with two buttons: the block trade list of the base class, or
 * a depth ladder with order statistics below it. m_showsList decides between them. A click sets it
 * and restarts the window, and the table rectangle, the handling of notifications and the drawing
 * then follow it. The quote view keeps no data between paints but reads the key again each time.
 */
#include "panes/tick/tables/TickHTSTableWnd.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/tables/OrderStatistics.h"
#include "shell/AppValues.h"
#include "ui/table/DepthLadder.h"
#include "ui/table/StripControls.h"

namespace {

// The two ids must stay adjacent, because the message map takes them as one range.
constexpr UINT QuoteButtonId = 1101, BlockListButtonId = 1102;
constexpr UINT QuoteBitmap = 7644, ListBitmap = 7650; // + color style
constexpr UINT OrderTotalsTextId = 40121;
constexpr int ButtonBandHeight = 32, ButtonWidth = 32;

}

IMPLEMENT_DYNCREATE(CTickHTSTableWnd, CTickTSWnd)

BEGIN_MESSAGE_MAP(CTickHTSTableWnd, CTickTSWnd)
ON_COMMAND_RANGE(QuoteButtonId, BlockListButtonId, OnSelectView)
END_MESSAGE_MAP()

bool CTickHTSTableWnd::CreateControls()
{
    // The base class comes first, and the first failure ends creation. WS_GROUP on the first
    // button opens a group that the second one joins.
    if (!CTickTSWnd::CreateControls() || !CreateButton(m_quoteButton, QuoteButtonId, WS_GROUP)
        || !CreateButton(m_listButton, BlockListButtonId))
        return false;
    LoadButtonPictures();
    return true;
}

void CTickHTSTableWnd::OnColorChange()
{
    // Without a window there are no buttons yet that could take new pictures.
    if (GetSafeHwnd())
        LoadButtonPictures();
    CTickTSWnd::OnColorChange();
}

void CTickHTSTableWnd::LoadButtonPictures()
{
    // The color style is added to the resource id, so style 1 loads 7645 here and 7651 for the
    // list. A style of 6 would already reach the list's first picture.
    m_quoteButton.InitBitmap(QuoteBitmap + GetColorStyle(), { ButtonWidth, ControlSize }, 0);
    m_listButton.InitBitmap(ListBitmap + GetColorStyle(), { ButtonWidth, ControlSize }, 0);
}

void CTickHTSTableWnd::OnSelectView(UINT id)
{
    // The exchange stores the new choice and yields the old one, so a click on the view already
    // shown does not restart anything.
    if (bool showsList = id == BlockListButtonId; std::exchange(m_showsList, showsList) != showsList)
        Restart(Start::Reloaded);
}

CTickRowsWnd::Notice CTickHTSTableWnd::GetNotice(CStockKey&)
{
    return AppValues().CanEditSystemPage() ? Notice()
                                           : Notice { GetString(texts::BlockTradesElsewhere), Notice::AtTop };
}

int CTickHTSTableWnd::FindRowOfTick(CStockKey&, int tickIndex)
{
    // A tick index outside the loaded records has no row and gives -1.
    return tickIndex >= 0 && tickIndex < m_rows.GetRecordCount() ? m_rows.RowOf(tickIndex) : -1;
}

void CTickHTSTableWnd::TakeChange(CStockKey& key, const DataNotify& notify)
{
    if (m_showsList)
        CTickTSWnd::TakeChange(key, notify);
    else if (notify.IsQuote())
        Repaint();
}

CRect CTickHTSTableWnd::GetViewRect() const
{
    auto area = GetInnerRect();
    // The limit keeps the area from turning upside down: in a pane lower than the band it is
    // empty.
    area.top = std::min(area.top + ButtonBandHeight, area.bottom);
    return area;
}

CRect CTickHTSTableWnd::GetTableRect() const
{
    return m_showsList ? GetViewRect() : CRect();
}

void CTickHTSTableWnd::ArrangeAround(CStockKey&)
{
    constexpr int Gap = 2;
    CRect place(CPoint(1, 1 + (ButtonBandHeight - ControlSize) / 2), CSize(ButtonWidth, ControlSize));
    m_quoteButton.SetCheck(!m_showsList);
    m_listButton.SetCheck(m_showsList);
    PlaceControl(m_quoteButton, place);
    PlaceControl(m_listButton, place + CPoint(ButtonWidth + Gap, 0));
}

void CTickHTSTableWnd::DrawContent(CDC* dc, CStockKey& key)
{
    if (m_showsList)
        CTickTSWnd::DrawContent(dc, key);
    else if (market::IsTypeAmong(key.GetSymbolType(), market::TypeFutures, market::TypeOption))
        DrawQuoteView(dc, key, GetViewRect());
}

void CTickHTSTableWnd::DrawQuoteView(CDC* dc, CStockKey& key, CRect area) const
{
    auto painter = GetPainter(dc);
    int line = painter.GetLineHeight();
    auto book = DepthBlock::OfBlockTrades(key);
    DepthLadder ladder(DepthLadder::ShortBars);
    ladder.Measure(painter, book);
    // The ladder has to be measured with the book before it is fitted between the edges, and
    // fitted before it is drawn.
    ladder.Fit(area.left, area.right);
    area.top = ladder.Draw(painter, book, area.top, area.bottom) + line;
    // One blank line follows the ladder. If no whole line is left after that, the title and the
    // statistics are both dropped.
    if (area.top + line > area.bottom)
        return;
    painter.Draw(
        LabelCell(OrderTotalsTextId, ColorPlain, DT_LEFT), { area.left, area.top, area.right, area.top + line });
    area.top += line;
    DrawCellGrid(painter, BuildBlockStatistics(key), area);
}
