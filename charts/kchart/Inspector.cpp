/*
 * Shows the values of the inspected bar in a small floating frame, as a grid whose shape the user
 * can change. UpdateItems drives it: the item texts are measured, CalcLayouts turns their widths
 * into the grids that fit the screen, and CalcFramePos finds a place for the frame. m_layouts
 * holds those grids and m_layout the index of the current one; CalcDynamicLayout changes that
 * index and Draw reads it. A frame feature creates the bar and hides it on logout or when the
 * workspace changes.
 */
#include "charts/kchart/Inspector.h"

#include "charts/kchart/InspectWnd.h"
#include "libs/controls/FontRef.h"
#include "pages/pane/ToolMgr.h"
#include "platform/gdi/guards.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "shell/AppValues.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameFeature.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"
#include "util/FontMgr2.h"
#include "util/Services.h"

IMPLEMENT_DYNCREATE(CInspectFrame, CMiniDockFrameWnd)
IMPLEMENT_DYNAMIC(CInspector, CDialogBar)

BEGIN_MESSAGE_MAP(CInspectFrame, CMiniDockFrameWnd)
ON_WM_CLOSE()
ON_WM_NCHITTEST()
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CInspector, CDialogBar)
ON_WM_PAINT()
END_MESSAGE_MAP()

namespace {

constexpr UINT EmptyTemplate = 9484, InspectorTitle = 44300, InspectorBarId = 59425;
constexpr int InspectorFontRange = 0;
constexpr int Spacing = 2, ScreenMargin = 50, Clearance = 8;

// Rejects a rectangle that straddles the other's edge. Two that merely touch have an empty
// intersection and count as apart.
bool IsWithinOrApart(const CRect& rect, const CRect& other)
{
    CRect common = rect & other;
    return common.IsRectEmpty() || common == rect;
}

class CInspectorFeature : public CFrameFeature, public IInspectorFeature {
public:
    using CFrameFeature::CFrameFeature;

    bool CreateWindows() override { return m_bar.Create(Frame().GetFrameWnd(), InspectorTitle, InspectorBarId); }
    void DestroyWindows() override
    {
        if (auto* frame = m_bar.GetSafeHwnd() ? m_bar.GetFloatingFrame() : nullptr)
            frame->DestroyWindow();
    }
    void OnWorkspaceChanged(int, int) override { m_bar.Hide(); }
    void OnLogout() override { m_bar.Hide(); }

    CWnd* GetInspectorBar() override { return m_bar.GetSafeHwnd() ? &m_bar : nullptr; }
    void HideInspector(int flag) override
    {
        if (!m_bar.GetSafeHwnd())
            return;
        // Sent, not posted: the message has been handled before Hide drops the items.
        FrameWnd()->SendMessage(WM_PANE_SHOWTOOL, ToolInspector, MAKELPARAM(0, flag));
        m_bar.Hide();
    }

private:
    CInspector m_bar;
};

}

REGISTER_FEATURE(CInspectorFeature)

std::vector<InspectorGrid> CalcLayouts(std::span<const InspectorGrid::Widths> items, int lineHeight, CSize screen)
{
    std::vector<InspectorGrid> layouts;
    int count = static_cast<int>(items.size());
    for (int columns = 1, lastRows = 0; columns <= count; ++columns) {
        InspectorGrid grid { .rows = (count + columns - 1) / columns };
        // Rows are rounded up, and a column count that saves no row is skipped. Seven items give
        // 7, 4, 3, 2 and 1 rows with 1, 2, 3, 4 and 7 columns; 5 or 6 columns would still take 2
        // rows and leave columns empty.
        if (std::exchange(lastRows, grid.rows) == grid.rows)
            continue;
        grid.columns.resize(static_cast<size_t>(columns));
        for (int item = 0; item < count; ++item) {
            auto& column = grid.columns[item / grid.rows];
            column = { std::max(column.name, items[item].name), std::max(column.value, items[item].value + Spacing) };
        }
        // Draw walks the same distances, so a change of spacing here needs one there too. Four
        // rows of height 16 make 4 * 16 + 8 * 2 = 80.
        grid.size = { (2 * columns + 3) * Spacing, grid.rows * lineHeight + (grid.rows + 4) * Spacing };
        for (auto& column : grid.columns)
            grid.size.cx += column.name + column.value + lineHeight;
        // Grids that are too tall or too wide drop out singly. The rest stay ordered from most
        // rows to fewest, which CalcDynamicLayout relies on.
        if (grid.size.cy <= screen.cy - ScreenMargin && grid.size.cx <= screen.cx)
            layouts.push_back(std::move(grid));
    }
    return layouts;
}

CPoint CalcFramePos(CSize frame, const CRect& chart, int inspectedX, const CRect& workspace, const CRect& monitor)
{
    auto [width, height] = frame + CSize(2 * Clearance, 0);
    auto& r = chart;
    std::vector<CPoint> outside { { r.left - width, r.top }, { r.left - width, r.bottom - height }, { r.right, r.top },
        { r.right, r.bottom - height }, { r.left, r.top - height }, { r.right - width, r.top - height },
        { r.left, r.bottom }, { r.right - width, r.bottom } };
    // The first four places are beside the chart, the last four above and below it. A frame at
    // least as wide as it is high tries the latter first.
    if (width >= height)
        std::rotate(outside.begin(), outside.begin() + 4, outside.end());
    auto fits = [&](CPoint corner) {
        CRect place(corner, CSize(width, height));
        return (place & monitor) == place && IsWithinOrApart(place, workspace);
    };
    if (auto found = std::ranges::find_if(outside, fits); found != outside.end())
        return *found;
    for (auto& around : { chart, workspace }) {
        for (int left : { around.left, around.right - width }) {
            for (int top : { around.top, around.bottom - height }) {
                // The frame may cover the chart here, but not the inspected x. With a chart from
                // 100 to 900 and a width of 216, an x of 200 lies within 100 to 316, so the
                // corners starting at 684 come next.
                if (fits({ left, top }) && (inspectedX < left || inspectedX > left + width))
                    return { left, top };
            }
        }
    }
    return workspace.TopLeft();
}

// The base handler, which would destroy the window, isn't called, so the frame can be shown again.
// Without a main frame, closing does nothing.
void CInspectFrame::OnClose()
{
    auto* frame = GetBar() ? GetMainFrameOf(GetBar()->GetDockingFrame()) : nullptr;
    if (!frame)
        return;
    if (auto* tools = frame->GetToolMgr())
        tools->SelectToolType(ToolPointer);
    frame->HideInspector(1);
}

// Its straight edges move it; only the corners choose another grid.
LRESULT CInspectFrame::OnNcHitTest(CPoint)
{
    auto part = Default();
    return part == HTLEFT || part == HTRIGHT || part == HTTOP || part == HTBOTTOM ? HTCAPTION : part;
}

CInspector* CInspector::Of(const CWnd& window)
{
    auto* frame = GetMainFrameOf(&window);
    return frame ? dynamic_cast<CInspector*>(frame->GetInspectorBar()) : nullptr;
}

bool CInspector::Create(CFrameWnd& frame, UINT titleId, UINT barId)
{
    if (!CDialogBar::Create(&frame, EmptyTemplate, CBRS_TOP | CBRS_SIZE_DYNAMIC, barId))
        return false;
    ShowWindow(SW_HIDE);
    SetWindowText(GetString(titleId));
    // An MFC frame deletes itself once its window is destroyed, so no pointer to it is kept.
    return (new CInspectFrame)->CreateFor(*this, frame, {}, 0);
}

void CInspector::Hide()
{
    m_target = nullptr;
    m_items.clear();
    if (GetSafeHwnd() && IsVisible())
        GetDockingFrame()->ShowControlBar(this, FALSE, FALSE);
}

CFontRef* CInspector::GetItemFont() const
{
    auto* fonts = Services().GetFontMgr();
    return fonts ? fonts->GetFontOfSize(fonts->GetRangeSize(InspectorFontRange)) : nullptr;
}

// Needs a font, which UpdateItems has checked. Widths only grow here, so until they are cleared
// the frame doesn't shrink and swell from bar to bar.
bool CInspector::MeasureItems()
{
    auto& font = *GetItemFont();
    CClientDC dc(nullptr);
    bool hasGrown = false;
    m_widths.resize(m_items.size());
    for (size_t index = 0; auto& item : m_items) {
        auto& widths = m_widths[index++];
        int name = font.CalcTextSizeCached(&dc, item.name).cx;
        // A mark takes one and a half digits: with a digit width of 8, Draw puts it 4 behind the
        // value and 8 wide, together 12.
        int value = font.CalcValueSizeCached(&dc, item.value).cx
            + (item.mark.IsEmpty() ? 0 : font.ufnGetDigitWidth() * 3 / 2);
        hasGrown = hasGrown || name > widths.name || value > widths.value;
        widths = { std::max(widths.name, name), std::max(widths.value, value) };
    }
    return hasGrown;
}

void CInspector::UpdateItems(CWnd& chart, CPoint point, std::vector<CInspectItem> items, bool follows, bool shows)
{
    auto* frame = GetSafeHwnd() ? GetFloatingFrame() : nullptr;
    if (!frame || !GetItemFont() || items.empty() || !shows)
        return Hide();
    bool isNewTarget = std::exchange(m_target, chart.GetSafeHwnd()) != m_target;
    // Widths are kept by position, so they mean nothing once the number of items differs.
    if (isNewTarget || items.size() != m_items.size())
        m_widths.clear();
    if (std::exchange(m_items, std::move(items)) != m_items)
        Invalidate(FALSE);

    CRect place, client;
    frame->GetWindowRect(place);
    if (MeasureItems()) {
        m_layouts = CalcLayouts(m_widths, GetItemFont()->GetHeight(), CXTPDrawHelpers::GetWorkArea(&chart).Size());
        if (m_layouts.empty())
            return Hide();
        // There may be fewer grids than before, and m_layout must not point past the last.
        m_layout = std::min(m_layout, m_layouts.size() - 1);
        frame->GetClientRect(client);
        // Window size less client size is what the borders take. A window of 210 x 120 around a
        // client area of 200 x 100 becomes 270 x 100 for a grid of 260 x 80.
        place = { place.TopLeft(), place.Size() - client.Size() + m_layouts[m_layout].size };
        frame->MoveWindow(place);
    }
    chart.ClientToScreen(&point);
    // Only x counts, at whatever height the point is: a frame from 500 to 700 is in the way from
    // 492 to 708.
    bool isInTheWay = point.x >= place.left - Clearance && point.x <= place.right + Clearance;
    if (isNewTarget || (follows && isInTheWay))
        PlaceFrame(chart, point.x);
    if (!IsVisible())
        GetDockingFrame()->ShowControlBar(this, TRUE, FALSE);
}

void CInspector::PlaceFrame(const CWnd& chart, int inspectedX)
{
    CRect frame, chartRect, workspace;
    GetFloatingFrame()->GetWindowRect(frame);
    chart.GetWindowRect(chartRect);
    GetDockingFrame()->GetWindowRect(workspace);
    auto corner = CalcFramePos(frame.Size(), chartRect, inspectedX, workspace, CXTPDrawHelpers::GetWorkArea(workspace));
    GetFloatingFrame()->SetWindowPos(nullptr, corner.x, corner.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// The tallest or widest grid that is no larger than asked for.
CSize CInspector::CalcDynamicLayout(int length, DWORD mode)
{
    if (m_layouts.empty())
        return m_sizeDefault;
    if (mode & (LM_MRUWIDTH | LM_HORZDOCK | LM_VERTDOCK))
        return m_layouts[m_layout].size;
    size_t chosen = 0;
    for (size_t layout = 1; layout < m_layouts.size(); ++layout) {
        // Heights fall from grid to grid: of 80, 60 and 40, a length of 65 chooses the second and
        // a length of 30 the last, though even that is too tall. By width the last one that fits
        // wins, or the first when no later one does.
        if (mode & LM_LENGTHY ? m_layouts[layout - 1].size.cy > length : m_layouts[layout].size.cx <= length)
            chosen = layout;
    }
    if (std::exchange(m_layout, chosen) != chosen)
        Invalidate(FALSE);
    return m_layouts[m_layout].size;
}

void CInspector::OnPaint()
{
    CPaintDC dc(this);
    Draw(dc);
}

void CInspector::Draw(CDC& dc)
{
    auto* colors = GetColorSetOf(GetDockingFrame());
    auto* font = GetItemFont();
    if (!colors || !font || m_layouts.empty())
        return;
    CRect client;
    GetClientRect(client);
    dc.FillSolidRect(client, colors->GetColor(ColorPaneBack));
    dc.DrawEdge(client, BDR_SUNKENOUTER, BF_RECT);
    CContextObjHandler selected(&dc, font->GetFont());
    dc.SetBkMode(TRANSPARENT);
    auto& grid = m_layouts[m_layout];
    int height = font->GetHeight(), digit = font->ufnGetDigitWidth(), x = 2 * Spacing;
    for (size_t index = 0; auto& column : grid.columns) {
        // The last column may be short, so the number of items ends it too.
        for (int row = 0; row < grid.rows && index < m_items.size(); ++row) {
            auto& item = m_items[index++];
            CPoint value(x + column.name + height, row * height + (row + 2) * Spacing);
            dc.SetTextColor(item.color);
            dc.TextOut(x, value.y, item.name);
            dc.TextOut(value.x, value.y, item.value);
            DrawInspectMark(dc, *colors, item.mark, value + CSize(dc.GetTextExtent(item.value).cx + digit / 2, 0),
                { digit, height });
        }
        x += column.name + column.value + 2 * Spacing + height;
    }
}
