/*
 * Shows the curves below a row of tabs that switches between lines and bars, and tells its owner
 * which warrant was clicked. It keeps the curves and has the chart model draw them at each
 * painting. Mouse and tips are then answered from the rectangles of that last drawing, which lead
 * back to m_curves by index. New curves therefore have to clear the model at once, without waiting
 * for the next painting. Nothing is drawn before ApplyLooks has made the font.
 */
#include "panes/quote/warrants/EffectChartWnd.h"

#include "libs/controls/DrawFunc.h"
#include "platform/toolkit/core/ToolTipContext.h"
#include "shell/AppValues.h"
#include "ui/chart/BarChart.h"
#include "util/ColorSet.h"
#include "util/Values.h"

namespace {

constexpr UINT TabsId = 8426, GainCaption = 40149, PointTip = 40147;
// The titles stand in the order of the tab numbers, which are compared with RelativeGain and
// GainAtBase.
constexpr UINT TabTitles[] = { 61674, 61675 }, BarTip = 61676, MissingTip = 61677;
constexpr int TabsTop = 4, TabsHeight = 17, TabsGap = 5;
enum ChartColor { ColorPlot = 41, ColorPlotBorder = 70, ColorPlotGrid = 73, ColorPlotLabel = 74 };

}

BEGIN_MESSAGE_MAP(CEffectChartWnd, CWnd)
ON_WM_SIZE()
ON_WM_PAINT()
ON_MESSAGE(WM_PRINTCLIENT, OnPrintClient)
ON_WM_ERASEBKGND()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_CONTEXTMENU()
ON_CONTROL(QOTCN_SELCHANGE, TabsId, OnTabSelected)
END_MESSAGE_MAP()

CEffectChartWnd::CEffectChartWnd(IEffectChartOwner& owner)
    : m_owner(owner)
{
}

CEffectChartWnd::~CEffectChartWnd()
{
    // Destroyed here, while the tabs and the other members still exist.
    if (GetSafeHwnd())
        DestroyWindow();
}

BOOL CEffectChartWnd::Create(CWnd* parent, UINT id)
{
    // Clipping the children keeps the fill in Draw from painting over the tabs.
    if (!CWnd::Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), parent, id)
        || !m_tabs.Create(WS_CHILD | WS_VISIBLE, CRect(), this, TabsId))
        return FALSE;
    for (int tab = 0; auto title : TabTitles)
        m_tabs.InsertTab(tab++, GetString(title), 1);
    m_tabs.SetTabBitmap(1);
    m_tabs.SetShowRotationBtn(FALSE);
    m_tabs.SetCurSel(RelativeGain);
    // From here on the framework asks OnToolHitTest what lies under the mouse.
    return EnableToolTips();
}

// ---- What it shows ------------------------------------------------------------------------------------------------

void CEffectChartWnd::SetTab(int tab)
{
    // Any number other than GainAtBase selects the lines.
    m_tabs.SetCurSel(tab == GainAtBase ? GainAtBase : RelativeGain);
    Invalidate(FALSE);
}

void CEffectChartWnd::OnTabSelected()
{
    Invalidate(FALSE);
    m_owner.OnChartTabChanged(m_tabs.GetCurSel());
}

void CEffectChartWnd::ApplyLooks(const CColorSet& colors, CFont& font)
{
    // A copy of the font is kept, since the tabs and later paintings use it after the caller's
    // object may be gone.
    LOGFONT face {};
    font.GetLogFont(&face);
    m_font.DeleteObject();
    m_font.CreateFontIndirect(&face);
    m_tabs.SetTabFont(&m_font, TRUE);
    m_tabs.SetBKColor(colors.GetStyleColumn(), colors.GetColor(ColorPaneBack));
    Invalidate(FALSE);
}

void CEffectChartWnd::SetCurves(std::vector<EffectCurve> curves)
{
    m_curves = std::move(curves);
    // The old marks hold indices into the former curves. A mouse move before the next painting
    // could otherwise look up a wrong curve or one past the end.
    m_chart.Clear();
    // The new curves are marked by the remembered symbol, so the highlight outlives an exchange of
    // all curves. This also asks for the repaint.
    SetHighlight(m_highlighted);
}

void CEffectChartWnd::UpdateCurve(const EffectCurve& curve)
{
    auto found = std::ranges::find(m_curves, curve.symbol, &EffectCurve::symbol);
    if (found == m_curves.end())
        return;
    // The highlight belongs to this window, not to the data, so the state of the replaced curve is
    // carried over. A symbol that is not shown is ignored.
    auto isHighlighted = found->isHighlighted;
    *found = curve;
    found->isHighlighted = isHighlighted;
    Invalidate(FALSE);
}

void CEffectChartWnd::SetHighlight(const CString& symbol)
{
    // Kept even if no curve has it now; a later SetCurves may bring one.
    m_highlighted = symbol;
    for (auto& curve : m_curves)
        curve.isHighlighted = curve.symbol.CompareNoCase(symbol) == 0;
    Invalidate(FALSE);
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CEffectChartWnd::OnSize(UINT, int width, int)
{
    Default();
    // A size can arrive while Create is still making the window and there are no tabs yet.
    if (m_tabs.GetSafeHwnd())
        m_tabs.MoveWindow(0, TabsTop, width, TabsHeight);
    Invalidate(FALSE);
}

void CEffectChartWnd::OnPaint()
{
    CPaintDC dc(this);
    Draw(dc);
}

LRESULT CEffectChartWnd::OnPrintClient(WPARAM wParam, LPARAM)
{
    auto* dc = CDC::FromHandle(reinterpret_cast<HDC>(wParam));
    Draw(*dc);
    // The tabs are a child window with their own origin, and Draw leaves them out. The origin is
    // moved down to where they sit and put back afterwards, as the context belongs to the caller.
    dc->OffsetViewportOrg(0, TabsTop);
    m_tabs.PrintToDC(dc);
    dc->OffsetViewportOrg(0, -TabsTop);
    return 0;
}

void CEffectChartWnd::Draw(CDC& dc)
{
    auto* colors = GetColorSetOf(this);
    if (!colors || !m_font.GetSafeHandle())
        return;
    CRect client;
    GetClientRect(client);
    dc.FillSolidRect(client, colors->GetColor(ColorPaneBack));
    dc.FillSolidRect(client.left, client.top, client.Width(), 1, colors->GetColor(ColorPlain));
    // The chart begins 4 + 17 + 5 = 26 pixels down, below the tabs.
    client.top += TabsTop + TabsHeight + TabsGap;
    CContextObjHandler<CFont> usesFont(&dc, &m_font);
    const EffectChartColors used { .plot = colors->GetColor(ColorPlot),
        .border = colors->GetColor(ColorPlotBorder),
        .names = colors->GetColor(ColorPlotLabel),
        .axis = colors->GetColor(ColorPlain),
        .grid = colors->GetColor(ColorPlotGrid) };
    m_chart.Draw(dc, client, m_curves, m_tabs.GetCurSel() == GainAtBase, GetString(GainCaption), used);
    // The index may come from an earlier drawing with more names, so it is checked against the new
    // ones. As lines there are no names, and no frame is drawn.
    if (m_hotName >= 0 && m_hotName < std::ssize(m_chart.GetNames()))
        CDrawFunc::DrawChartBorder(&dc, m_chart.GetNames()[m_hotName].rect, used.names);
}

// ---- The names below the bars -------------------------------------------------------------------------------------

int CEffectChartWnd::FindName(CPoint point) const
{
    auto& names = m_chart.GetNames();
    auto found = std::ranges::find_if(names, [&](auto& name) { return name.rect.PtInRect(point); });
    return found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

void CEffectChartWnd::SetHotName(int name)
{
    // Only a change repaints; otherwise each move of the mouse would draw the whole chart again.
    if (std::exchange(m_hotName, name) != name)
        Invalidate(FALSE);
}

CString CEffectChartWnd::GetSymbolAt(CPoint point) const
{
    auto name = FindName(point);
    if (name < 0)
        return {};
    // The position among the names is not that of the curve, because the underlying has no bar;
    // the mark knows the right one.
    auto& mark = m_chart.GetNames()[name];
    return m_curves[mark.curve].symbol;
}

void CEffectChartWnd::OnMouseMove(UINT, CPoint point)
{
    // Windows reports the leaving of the mouse only once for each request, so it is asked for
    // again at every move.
    TRACKMOUSEEVENT track { .cbSize = sizeof track, .dwFlags = TME_LEAVE, .hwndTrack = GetSafeHwnd() };
    TrackMouseEvent(&track);
    SetHotName(FindName(point));
    Default();
}

void CEffectChartWnd::OnLButtonDown(UINT, CPoint point)
{
    GetParent()->SetFocus();
    if (auto symbol = GetSymbolAt(point); !symbol.IsEmpty())
        m_owner.OnWarrantClicked(symbol);
}

void CEffectChartWnd::OnLButtonDblClk(UINT, CPoint point)
{
    // The first press of a double click has already gone through OnLButtonDown, so the owner hears
    // of a plain click before this.
    if (auto symbol = GetSymbolAt(point); !symbol.IsEmpty())
        m_owner.OnWarrantDoubleClicked(symbol);
}

void CEffectChartWnd::OnContextMenu(CWnd*, CPoint point)
{
    // The point comes in screen coordinates. The hit test needs a copy in client coordinates,
    // while the owner and the parent get the original.
    auto inside = point;
    ScreenToClient(&inside);
    if (auto symbol = GetSymbolAt(inside); !symbol.IsEmpty())
        return m_owner.OnWarrantMenu(symbol, point);
    GetParent()->SendMessage(WM_CONTEXTMENU, reinterpret_cast<WPARAM>(GetSafeHwnd()), MAKELPARAM(point.x, point.y));
}

// ---- Tips ---------------------------------------------------------------------------------------------------------

INT_PTR CEffectChartWnd::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    // Each mark has its own number, counted from 1, so the tip changes when the mouse goes from
    // one mark to the next. Where marks overlap, the first one wins; -1 means there is none.
    for (int tool = 1; auto& mark : m_chart.GetMarks()) {
        if (mark.rect.PtInRect(point)) {
            CXTPToolTipContext::FillInToolInfo(info, this, mark.rect, tool, GetTip(mark));
            return tool;
        }
        ++tool;
    }
    return -1;
}

CString CEffectChartWnd::GetTip(const CEffectChartModel::Mark& mark) const
{
    auto& curve = m_curves[mark.curve];
    auto title = FormatSymbolTitle(curve.symbol, {}, TRUE);
    // Marks of a line name a point and show its price and gain; those of bars have -1 and show the
    // gain at the base price.
    if (mark.point >= 0) {
        auto& point = curve.points[mark.point];
        return title + FormatText(GetString(PointTip).GetString(), point.price, point.gain);
    }
    auto gain = curve.GetGainAtBase();
    // NoBarValue is a sign and not a number to show, so a warrant without a gain gets a text of
    // its own.
    return gain == NoBarValue ? CString(FormatText(GetString(MissingTip).GetString(), title.GetString()))
                              : CString(FormatText(GetString(BarTip).GetString(), title.GetString(), gain));
}
