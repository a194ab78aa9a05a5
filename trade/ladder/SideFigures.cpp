/*
 * Adds up orders, positions and holdings for a ladder's side bar, and paints figures as a table of
 * labels, buys and sells. The three sums depend on nothing but the rows they are given; the window
 * takes finished text, so whoever calls Show has to format them first. Show replaces the whole
 * list and asks for a repaint, and OnPaint then draws the titles and a line for each figure.
 */
#include "trade/ladder/SideFigures.h"

#include "libs/orders/forms/FormControls.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/win/adapt.h"

// Nothing is erased before painting, so OnPaint has to cover the whole client area, or old pixels
// would stay.
BEGIN_MESSAGE_MAP(SideFigures, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

namespace {

constexpr UINT TodayText = 59673, FiguresBuyText = 59678, FiguresSellText = 59679;
constexpr int Padding = 8, LabelShare = 40; // percent

// The cell is filled with the grid colour and then, but for its right and bottom pixel, with the
// background: what is left is the grid line.
void DrawCell(CDC& dc, CRect cell, const CString& text, COLORREF background, COLORREF color)
{
    dc.FillSolidRect(cell, theme::Adapt(theme::Grid));
    cell.DeflateRect(0, 0, 1, 1);
    dc.FillSolidRect(cell, background);
    dc.SetTextColor(color);
    dc.DrawText(text, cell, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
}

}

// Of 10 ordered, 3 cancelled and 4 filled, 3 are open. A refused order adds to `failed` alone, or
// it would seem to be open.
DaySum DaySum::Of(const std::vector<COrder>& orders, bool isBuy)
{
    DaySum sum;
    for (auto& order : orders) {
        if (isBuy ? !order.IsBuy() : !order.IsSell())
            continue;
        if (order.GetOutcome() == OrderOutcome::Refused) {
            sum.failed += order.origQty - order.cancelQty;
            continue;
        }
        sum.ordered += order.origQty;
        sum.cancelled += order.cancelQty;
        sum.open += order.origQty - order.cancelQty - order.filledQty;
        sum.filled += order.filledQty;
    }
    return sum;
}

// The average is weighted by quantity over both sides together: 2 bought at 100 and 1 sold at 130
// give 110. Without positions it stays 0.
PositionSum PositionSum::Of(const std::vector<COrder>& positions)
{
    PositionSum sum;
    double amount = 0;
    for (auto& position : positions) {
        if (position.HasTwoLegs()) // its price is that of a difference
            continue;
        (position.IsBuy() ? sum.bought : sum.sold) += position.origQty;
        amount += position.origQty * position.avgPrice;
    }
    if (auto count = sum.bought + sum.sold)
        sum.averagePrice = amount / static_cast<double>(count);
    return sum;
}

StockBalances StockBalances::Of(const std::vector<COrder>& holdings)
{
    StockBalances sum;
    for (auto& row : holdings) {
        sum.cash += row.holding.depository.today / row.GetVolUnit();
        sum.margin += row.holding.margin.today / row.GetVolUnit();
        sum.shortSale += row.holding.shortSale.today / row.GetVolUnit();
    }
    return sum;
}

BOOL SideFigures::Create(CWnd* parent, UINT id)
{
    return CWnd::Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(), parent, id);
}

void SideFigures::Show(std::vector<SideFigure> figures)
{
    m_figures = std::move(figures);
    Invalidate(FALSE);
}

// Measured on the screen's context, so the window needn't exist yet, and in the bold font, which
// large figures use.
int SideFigures::GetLineHeight() const
{
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, XTPPaintManager()->GetRegularBoldFont());
    return dc.GetTextExtent("國").cy + Padding;
}

void SideFigures::DrawLine(CDC& dc, const CRect& line, const SideFigure& figure)
{
    auto& look = TradeLook::Around(*this);
    int middle = line.left + line.Width() * LabelShare / 100;
    int last = figure.isShared ? line.right : (middle + line.right) / 2;
    DrawCell(dc, { line.left, line.top, middle, line.bottom }, GetString(figure.labelId), look.band, look.text);
    auto* manager = XTPPaintManager();
    CContextObjHandler font(&dc, figure.isLarge ? manager->GetRegularBoldFont() : manager->GetRegularFont());
    DrawCell(
        dc, { middle, line.top, last, line.bottom }, figure.buy, look.field, figure.isShared ? look.text : look.buy);
    if (!figure.isShared)
        DrawCell(dc, { last, line.top, line.right, line.bottom }, figure.sell, look.field, look.sell);
}

void SideFigures::OnPaint()
{
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    dc.SetBkMode(TRANSPARENT);
    CContextObjHandler font(&dc, XTPPaintManager()->GetRegularFont());
    CRect line { client.left, client.top, client.right, client.top + GetLineHeight() };
    DrawLine(dc, line, { TodayText, GetString(FiguresBuyText), GetString(FiguresSellText) });
    for (auto& figure : m_figures) {
        line.OffsetRect(0, line.Height());
        DrawLine(dc, line, figure);
    }
    dc.FillSolidRect(CRect(client.left, line.bottom, client.right, client.bottom), theme::Adapt(theme::Face));
}
