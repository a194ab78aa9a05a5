/*
 * Arranges four child tabs in the quarters of one tab and passes the page's notices on to them.
 * OnCreate makes the children hidden, and RecalcLayout places them and decides whether they show.
 * Most notices go to the shown children first and the layout follows, since a new symbol can
 * change the width of the price column that the upper right and lower left quarters share.
 */
#include "panes/tick/quotes/IntegratedInfoWnd.h"

#include "libs/quotes/StockKey.h"
#include "panes/tick/quotes/PaneCharts.h"
#include "panes/tick/quotes/PaneChildWnd.h"
#include "panes/tick/tables/TableColors.h"
#include "util/FontMgr2.h"

namespace {

constexpr int BottomMargin = 21, FrameWidth = 2;

}

IMPLEMENT_DYNCREATE(CIntegratedInfoWnd, CTickChildWnd)
IMPLEMENT_DYNCREATE(CIntegratedInfoTwoWnd, CIntegratedInfoWnd)

BEGIN_MESSAGE_MAP(CIntegratedInfoWnd, CTickChildWnd)
ON_WM_CREATE()
ON_WM_SIZE()
END_MESSAGE_MAP()

CRuntimeClass* CIntegratedInfoWnd::GetChildClass(int quarter) const
{
    // In the order of Quarter, which the places in RecalcLayout follow too.
    CRuntimeClass* classes[] = { RUNTIME_CLASS(CPaneKWnd), RUNTIME_CLASS(CPaneAskWnd), RUNTIME_CLASS(CPaneBidWnd),
        RUNTIME_CLASS(CPaneChartWnd) };
    return classes[quarter];
}

CRuntimeClass* CIntegratedInfoTwoWnd::GetChildClass(int quarter) const
{
    return quarter == TopLeft    ? RUNTIME_CLASS(CLeftInfoWnd)
        : quarter == BottomRight ? RUNTIME_CLASS(CRightInfoWnd)
                                 : CIntegratedInfoWnd::GetChildClass(quarter);
}

int CIntegratedInfoWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CTickChildWnd::OnCreate(create) == -1)
        return -1;
    for (int quarter = 0; auto& child : m_children) {
        // The window is created after construction, so this virtual call reaches the class a
        // derived tab chooses.
        child.reset(static_cast<CTickChildWnd*>(GetChildClass(quarter)->CreateObject()));
        child->SetParentPane(this);
        if (!child->CreateChild(this, quarter++))
            return -1;
        child->ShowChild(false);
    }
    return 0;
}

void CIntegratedInfoWnd::TellChildren(void (CTickChildWnd::*notice)())
{
    for (auto& child : m_children) {
        if (child && child->IsChildShown())
            (*child.*notice)();
    }
    RecalcLayout();
}

void CIntegratedInfoWnd::OnSymbolChange()
{
    TellChildren(&CTickChildWnd::ChangeSymbol);
}

void CIntegratedInfoWnd::OnColorChange()
{
    for (auto& child : m_children) {
        if (child)
            child->OnColorChange();
    }
    Repaint();
}

void CIntegratedInfoWnd::OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol)
{
    for (auto& child : m_children) {
        if (child && child->IsChildShown())
            child->OnRwDataNotify(notify, isForPaneSymbol);
    }
    // Only a wider price forces a new layout; a narrower one waits for the next, so quotes do not
    // shift the panes back and forth.
    if (isForPaneSymbol && MeasurePriceColumn() > m_priceColumnWidth)
        RecalcLayout();
}

int CIntegratedInfoWnd::MeasurePriceColumn() const
{
    auto* key = GetStockKey();
    int widest = 0;
    CString text;
    for (int level = 0; key && level < market::DepthLevels; ++level) {
        key->GetFieldString(market::FieldAskPrices + level, text);
        widest = std::max(widest, GetTextWidthCached(nullptr, FontDigit, text));
    }
    return widest;
}

void CIntegratedInfoWnd::RecalcLayout()
{
    // The children are made in order, so once the last exists the others do too.
    if (!GetSafeHwnd() || !m_children.back())
        return;
    CRect area;
    GetClientRect(&area);
    bool showsChildren = IsChildShown() && IsChildTypeAvailable() && area.Height() >= BottomMargin;
    area.DeflateRect(FrameWidth, 1, FrameWidth, BottomMargin);
    m_priceColumnWidth = MeasurePriceColumn();
    auto middle = area.CenterPoint();
    // With a client area of 204 by 221 and prices 40 wide, the middle is at 102, upper is 82 and
    // lower 124: the asks begin at 82 and the bids end at 124, overlapping sideways by the price
    // column.
    int upper = middle.x - m_priceColumnWidth / 2, lower = upper + m_priceColumnWidth + 2; // a pixel of margin each
    const CRect places[] = { { area.left, area.top, upper, middle.y }, { upper, area.top, area.right, middle.y },
        { area.left, middle.y, lower, area.bottom }, { lower, middle.y, area.right, area.bottom } };
    for (auto* place = places; auto& child : m_children) {
        if (showsChildren)
            child->MoveWindow(*place++);
        if (child->IsChildShown() != showsChildren)
            child->ShowChild(showsChildren);
    }
    Repaint();
}

void CIntegratedInfoWnd::OnDraw(CDC* dc)
{
    DrawBackground(dc);
    if (!IsPaneInitialized() || DrawUnsupportedNotice(dc))
        return;
    CRect frame;
    GetClientRect(&frame);
    frame.bottom -= FrameWidth;
    auto color = GetColor(table_color::PlotBorder);
    // Each round moves only the sides in, so they grow two pixels thick while top and bottom stay
    // one.
    for (int line = 0; line < FrameWidth; ++line, frame.DeflateRect(1, 0))
        dc->Draw3dRect(frame, color, color);
}

void CIntegratedInfoWnd::Print(CDC* dc, int scale)
{
    OnDraw(dc);
    for (auto& child : m_children) {
        if (!child || !child->IsChildShown())
            continue;
        CRect place;
        child->GetWindowRect(&place);
        ScreenToClient(&place);
        int saved = dc->SaveDC();
        // The clip is set in this tab's coordinates, before the origin moves. The offset is in
        // device units and so takes the scale: a child at 82 printed at scale 4 moves by 328.
        dc->IntersectClipRect(place);
        dc->OffsetViewportOrg(scale * place.left, scale * place.top);
        child->Print(dc, scale);
        dc->RestoreDC(saved);
    }
}
