/*
 * Draws the curves of a strategy as a chart, with a cross and a tip that follow the pointer. Show
 * chooses the figure and the curves and asks for a repaint. Painting builds the plot from the data
 * and the window's size and keeps it in m_plot; the mouse handlers use that same plot to turn
 * pixels into prices and values, so the tip agrees with what was last painted. Curves go by index:
 * the legs first, then the whole.
 */
#include "trade/strategy/AnalysisGraphic.h"

#include "libs/orders/TradeFormatUtil.h"
#include "libs/text/Texts.h"
#include "platform/gdi/shade.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/win/adapt.h"

BEGIN_MESSAGE_MAP(CAnalysisGraphic, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_KEYDOWN()
ON_WM_GETDLGCODE()
END_MESSAGE_MAP()

namespace {

enum Text : UINT { PointerText = 37363 };

class StyledPen {
public:
    StyledPen(CDC& dc, int style, int width, COLORREF color)
        : m_pen(style, width, color)
        , m_selected(&dc, &m_pen)
    {
    }

private:
    // The order of the members matters: the pen must exist before it is selected, and the
    // selection must end before the pen is destroyed.
    CPen m_pen;
    CContextObjHandler<CPen> m_selected;
};

// The palette was made for a white ground.
COLORREF GetVisibleColor(COLORREF color)
{
    // Moves each part halfway to white: RGB(0, 94, 32) becomes RGB(127, 174, 143).
    auto halfWhite = [](int part) { return (part + 255) / 2; };
    bool isLost = IsDark(color) && IsDark(theme::Adapt(theme::Field));
    return isLost ? RGB(halfWhite(GetRValue(color)), halfWhite(GetGValue(color)), halfWhite(GetBValue(color))) : color;
}

void DrawLine(CDC& dc, CPoint from, CPoint to)
{
    dc.MoveTo(from);
    dc.LineTo(to);
}

}

// The window starts with an empty rectangle, so it shows nothing until it is given a size. The tip
// is created only if the window was.
BOOL CAnalysisGraphic::CreateGraph(CWnd* parent)
{
    return Create(AfxRegisterWndClass(0), "", WS_CHILD | WS_VISIBLE | WS_TABSTOP, CRect(), parent, 0)
        && m_tip.CreateTip(this);
}

void CAnalysisGraphic::Show(CurveValue kind, int curves)
{
    m_kind = kind;
    m_curves = curves;
    m_tip.Hide();
    Invalidate();
}

CString CAnalysisGraphic::FormatValue(double value) const
{
    return FormatText(m_kind == CurveProfit ? "%.2f" : "%.4f", ToDisplayPrecision(value));
}

// The whole is drawn last, over its legs.
std::vector<int> CAnalysisGraphic::GetShownCurves() const
{
    // A chosen leg that is no longer there falls through, and the whole is shown alone.
    if (m_curves >= FirstLeg && m_curves - FirstLeg < m_data.GetWhole())
        return { m_curves - FirstLeg };
    std::vector<int> curves;
    // With two legs and AllCurves the result is 1, 0, 2, so the first leg lies over the second.
    for (int leg = m_data.GetWhole() - 1; leg >= 0 && m_curves == AllCurves; --leg)
        curves.push_back(leg);
    curves.push_back(m_data.GetWhole());
    return curves;
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CAnalysisGraphic::OnPaint()
{
    CPaintDC paint(this);
    CXTPClientRect client(this);
    // The drawing is made in memory and copied when dc is destroyed. It is declared after paint
    // and so goes first, while the target still exists.
    CXTMemDC dc(&paint, client, theme::Adapt(theme::Face));
    Paint(dc, client);
}

CurvePlot CAnalysisGraphic::MakePlot(CDC& dc) const
{
    CurvePlot plot { CXTPClientRect(this), m_data.GetPointCount() };
    for (int curve = 0; plot.points && curve <= m_data.GetWhole(); ++curve) // so that a chosen one keeps its size
        plot.range = std::max(plot.range, m_data.GetRange(curve, m_kind));
    // The negative end of the range stands for the widest label and sets the left margin. The two
    // lines of height at the bottom leave room for the prices.
    auto widest = dc.GetTextExtent(FormatValue(-plot.range) + "  ");
    plot.area.DeflateRect(widest.cx, widest.cy, widest.cy, 2 * widest.cy);
    return plot;
}

void CAnalysisGraphic::Paint(CDC& dc, const CRect&)
{
    CContextObjHandler font(&dc, XTPPaintManager()->GetRegularFont());
    // Stored before the early return, so that the pointer handlers also learn of a plot without
    // points or room.
    m_plot = MakePlot(dc);
    if (!m_plot.points || m_plot.area.Width() <= 0 || m_plot.area.Height() <= 0)
        return;
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(theme::Adapt(theme::Text));
    dc.FillSolidRect(m_plot.area, theme::Adapt(theme::Field));
    DrawValueAxis(dc, m_plot);
    DrawPriceAxis(dc, m_plot);
    for (int curve : GetShownCurves())
        DrawCurve(dc, m_plot, curve);
    DrawCross(dc, m_plot);
}

void CAnalysisGraphic::DrawValueAxis(CDC& dc, const CurvePlot& plot) const
{
    auto& area = plot.area;
    int height = dc.GetTextExtent("0").cy;
    auto draw = [&](double value, COLORREF color) {
        int y = plot.YOf(value);
        StyledPen pen(dc, PS_DOT, 1, color);
        DrawLine(dc, { area.left, y }, { area.right, y });
        dc.DrawText(FormatValue(value), CRect(0, y - height / 2, area.left - 4, y + height),
            DT_RIGHT | DT_SINGLELINE | DT_NOPREFIX | DT_NOCLIP);
    };
    // Each value is drawn with both signs, and the zero line comes after them in a stronger color.
    for (double value : plot.GetValueLines(height)) {
        draw(value, theme::Adapt(theme::LightBorder));
        draw(-value, theme::Adapt(theme::LightBorder));
    }
    draw(0, theme::Adapt(theme::StrongBorder));
    StyledPen pen(dc, PS_SOLID, 1, theme::Adapt(theme::Border));
    DrawLine(dc, { area.right, area.bottom }, { area.left, area.bottom });
    DrawLine(dc, { area.left, area.bottom }, area.TopLeft());
}

void CAnalysisGraphic::DrawPriceAxis(CDC& dc, const CurvePlot& plot) const
{
    auto& area = plot.area;
    // The room that a label needs, which GetPriceLines is given for choosing the prices.
    auto label = dc.GetTextExtent("99999 ");
    StyledPen pen(dc, PS_DOT, 1, theme::Adapt(theme::LightBorder));
    for (int price : plot.GetPriceLines(m_data.GetPrice(0), label.cx)) {
        // XOf expects a point and not a price: 17100 over a lowest price of 17000 is point 100.
        int x = plot.XOf(price - m_data.GetPrice(0));
        DrawLine(dc, { x, area.bottom }, { x, area.top });
        dc.DrawText(CString(FormatText("%d", price)),
            CRect(x - label.cx / 2, area.bottom + label.cy / 3, x + label.cx / 2, area.bottom + 2 * label.cy),
            DT_CENTER | DT_SINGLELINE | DT_NOPREFIX | DT_NOCLIP);
    }
}

void CAnalysisGraphic::DrawCurve(CDC& dc, const CurvePlot& plot, int curve) const
{
    bool isWhole = curve == m_data.GetWhole();
    StyledPen pen(
        dc, PS_SOLID, isWhole ? 2 : 1, isWhole ? WholeCurveColor : GetVisibleColor(m_data.GetLegs()[curve].color));
    // For y values 5, 9 and 3 in one column, the first two are added and the 3 then replaces the
    // 9. This keeps the line short when there are more points than pixels.
    std::vector<POINT> line;
    for (int point = 0; point < plot.points; ++point) {
        CPoint at(plot.XOf(point), plot.YOf(m_data.GetValue(curve, m_kind, point)));
        // One column needs no more than where the line enters and leaves it.
        if (line.size() > 1 && line.back().x == at.x && line[line.size() - 2].x == at.x)
            line.back() = at;
        else
            line.push_back(at);
    }
    dc.Polyline(line.data(), static_cast<int>(line.size()));
}

void CAnalysisGraphic::DrawCross(CDC& dc, const CurvePlot& plot) const
{
    // The plot may have changed since the last mouse move, for instance with the window's size, so
    // the position is tested again.
    if (!m_hasCursor || !plot.area.PtInRect(m_cursor))
        return;
    StyledPen pen(dc, PS_DOT, 1, theme::Adapt(theme::Text));
    DrawLine(dc, { plot.area.left, m_cursor.y }, { plot.area.right, m_cursor.y });
    DrawLine(dc, { m_cursor.x, plot.area.top }, { m_cursor.x, plot.area.bottom });
}

// ---- The pointer --------------------------------------------------------------------------------------------------

void CAnalysisGraphic::OnMouseMove(UINT, CPoint point)
{
    // Windows reports a leave once for each request, so every move asks anew.
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    ::TrackMouseEvent(&track);
    TrackCursor(point);
}

void CAnalysisGraphic::OnMouseLeave()
{
    // The plot area never reaches negative coordinates, so this point counts as outside.
    TrackCursor({ -1, -1 });
}

void CAnalysisGraphic::TrackCursor(CPoint point)
{
    bool isInside = m_plot.points && m_plot.area.PtInRect(point);
    // The first move out of the area still goes on, to erase the cross and hide the tip. Further
    // ones outside need no repaint.
    if (!isInside && !m_hasCursor)
        return;
    m_cursor = point;
    m_hasCursor = isInside;
    Invalidate();
    if (isInside)
        ShowTip(m_plot);
    else
        m_tip.Hide();
}

void CAnalysisGraphic::ShowTip(const CurvePlot& plot)
{
    int point = plot.PointAt(m_cursor.x);
    // The texts of the figures must be numbered one after the other in the order of CurveValue.
    auto kind = GetString(texts::ProfitAndLoss + static_cast<UINT>(m_kind));
    std::vector<CAnalysisGraphicTipWindow::Line> lines {
        { GetString(texts::IndexLevel), FormatText("%d", m_data.GetPrice(point)) },
        { GetString(PointerText), FormatValue(plot.ValueAt(m_cursor.y)) },
        { m_kind == CurveProfit ? kind : GetString(GreeksText) + kind, "" },
    };
    // The three lines so far are the heading; the curves follow. They are taken in reverse, which
    // puts the whole first and then the legs from the first on: 1, 0, 2 becomes 2, 0, 1.
    int heading = static_cast<int>(lines.size());
    auto curves = GetShownCurves();
    for (auto curve = curves.rbegin(); curve != curves.rend(); ++curve) {
        auto value = FormatValue(m_data.GetValue(*curve, m_kind, point));
        if (*curve == m_data.GetWhole()) {
            lines.push_back({ GetString(texts::WholeStrategy), value, WholeCurveColor });
            continue;
        }
        auto& leg = m_data.GetLegs()[*curve];
        CString name = FormatText(
            GetString(texts::StrategyLeg), CTradeFormatUtil::FormatBSString(leg.order.side), leg.order.symbolName);
        lines.push_back({ name, value, leg.color });
    }
    // A copy is converted, since m_cursor must stay in client coordinates for the cross.
    CPoint pointer = m_cursor;
    ClientToScreen(&pointer);
    m_tip.Show(std::move(lines), heading, pointer);
}

// The arrows move the pointer, by one pixel.
void CAnalysisGraphic::OnKeyDown(UINT key, UINT, UINT)
{
    // The real pointer is moved, and the mouse message that follows updates cross and tip. Each
    // comparison counts as 0 or 1, so the right arrow adds 1 to x and the left one takes 1 away.
    CPoint pointer;
    ::GetCursorPos(&pointer);
    pointer.x += (key == VK_RIGHT) - (key == VK_LEFT);
    pointer.y += (key == VK_DOWN) - (key == VK_UP);
    if (key == VK_LEFT || key == VK_RIGHT || key == VK_UP || key == VK_DOWN)
        ::SetCursorPos(pointer.x, pointer.y);
}
