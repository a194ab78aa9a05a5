/*
 * Shows the alerts of one symbol in a small floating window that is made once, hidden, and used
 * again. The alert manager gives the count and one page of alerts; ListPage makes rows of them for
 * the list box, fits the columns to their texts and sets the scroll bar. Scrolling, refreshing and
 * resizing come back to ListPage with the wanted first row. SetSymbol has to come before
 * ShowInspector, since ListPage does nothing without a symbol, and Hide empties it again.
 */
#include "alerts/inspector/AlertInspector.h"

#include "libs/text/Texts.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "shell/AppValues.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameFeature.h"
#include "shell/Messages.h"
#include "ui/grid/GridLook.h"
#include "util/ColorSet.h"
#include "util/FontMgr2.h"
#include "util/Services.h"
#include "util/Values.h"

namespace {

constexpr UINT EmptyTemplate = 9484, InspectorTitle = 44304, InspectorBarId = 59441, ListId = 1225, ScrollBarId = 1352;
constexpr UINT SymbolText = 64121, NumberText = 64122, TimeText = 64123, ConditionText = 64124;
constexpr int FontSize = 15;
// The title and the headings take a line of 24 each. The header line stands at 48, and the list
// begins at 52.
constexpr int LeftMargin = 7, RightMargin = 2, LineHeight = 24, ListTop = 2 * LineHeight + 4;
constexpr int BelowMark = 16;
constexpr COLORREF HeaderLine = RGB(160, 160, 160);

class CAlertInspectorFeature : public CFrameFeature, public IAlertInspectorFeature {
public:
    using CFrameFeature::CFrameFeature;

    bool CreateWindows() override { return m_bar.Create(Frame().GetFrameWnd()); }
    void DestroyWindows() override
    {
        // The bar's window stands inside its floating frame, so destroying the frame takes both.
        // Without a window there is nothing to look up.
        if (auto* frame = m_bar.GetSafeHwnd() ? m_bar.GetFloatingFrame() : nullptr)
            frame->DestroyWindow();
    }
    void OnWorkspaceChanged(int, int) override { m_bar.Hide(); }
    void OnLogout() override { m_bar.Hide(); }

    // Null until the window exists, so callers have to check.
    IWVSymbolAlertInspector* GetAlertInspector() override { return m_bar.GetSafeHwnd() ? &m_bar : nullptr; }
    void HideAlertInspector() override { m_bar.Hide(); }

private:
    CAlertInspector m_bar;
};

}

REGISTER_FEATURE(CAlertInspectorFeature)

IMPLEMENT_DYNCREATE(CAlertInspectFrame, CMiniDockFrameWnd)
IMPLEMENT_DYNAMIC(CAlertInspector, CDialogBar)

BEGIN_MESSAGE_MAP(CAlertInspectFrame, CMiniDockFrameWnd)
ON_WM_CLOSE()
ON_WM_SIZE()
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CAlertInspector, CDialogBar)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_WM_CTLCOLOR()
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
END_MESSAGE_MAP()

void CAlertInspectFrame::OnClose()
{
    // The base handler is not called, so the frame survives its close button and the same window
    // can be shown again.
    if (auto* frame = GetBar() ? GetMainFrameOf(GetBar()->GetDockingFrame()) : nullptr)
        frame->HideAlertInspector();
}

void CAlertInspectFrame::OnSize(UINT type, int width, int height)
{
    // Goes straight to CWnd, past the handlers of the frame classes between; RecalcLayout then
    // fits the bar to the new size.
    CWnd::OnSize(type, width, height);
    RecalcLayout();
}

// ---- Its life

CAlertInspector::~CAlertInspector()
{
    // The manager knows the inspector by this pointer, which must not outlive the object.
    if (auto* alerts = GetIWVSymbolAlertMgr())
        alerts->RemoveInspector(this);
}

bool CAlertInspector::Create(CFrameWnd& frame)
{
    // LBS_NOINTEGRALHEIGHT keeps the list at the height that OnSize gives it, instead of shrinking
    // it to whole rows.
    constexpr DWORD ListStyle = WS_CHILD | WS_VISIBLE | LBS_OWNERDRAWFIXED | LBS_HASSTRINGS | LBS_NOINTEGRALHEIGHT;
    if (!CDialogBar::Create(&frame, EmptyTemplate, CBRS_TOP | CBRS_SIZE_DYNAMIC, InspectorBarId))
        return false;
    ShowWindow(SW_HIDE);
    SetWindowText(GetString(InspectorTitle));
    if (!m_list.Create(ListStyle, CRect(), this, ListId)
        || !m_scrollBar.Create(nullptr, "", WS_CHILD, CRect(), this, ScrollBarId, FALSE, 0))
        return false;
    if (auto* font = GetTextFont()) {
        // Rows are as high as the font, the same height by which GetPageSize divides.
        m_list.SetFont(font->GetFont());
        m_list.SetItemHeight(0, static_cast<UINT>(font->GetHeight()));
    }
    // Nothing here keeps the frame: MFC frame windows delete themselves once their window is
    // destroyed.
    return (new CAlertInspectFrame)->CreateFor(*this, frame, {}, 0);
}

void CAlertInspector::ShowInspector(int isShown)
{
    if (!isShown)
        return Hide();
    // Makes the list's brush and colors the scroll bar before anything is seen.
    OnColorsChanged(0, 0);
    if (!IsVisible())
        GetDockingFrame()->ShowControlBar(this, TRUE, FALSE);
    // Has to run before Widen, because the listing works out m_missingWidth.
    ListPage(0);
    Widen();
}

// Only ever widens. With a width of 300, 80 missing and a left edge at 1700 on a screen that ends
// at 1920, the frame becomes 380 wide and moves left to 1540. The new size comes back through
// OnSize, which arranges the columns again.
void CAlertInspector::Widen()
{
    auto* frame = GetFloatingFrame();
    if (!frame || m_missingWidth <= 0)
        return;
    CRect place;
    frame->GetWindowRect(place);
    auto screen = CXTPDrawHelpers::GetWorkArea(place);
    auto width = std::min(place.Width() + m_missingWidth, screen.Width());
    auto left = std::min<int>(place.left, screen.right - width);
    frame->SetWindowPos(nullptr, left, place.top, width, place.Height(), SWP_NOZORDER | SWP_NOACTIVATE);
}

void CAlertInspector::Hide()
{
    // A second call does nothing, so the manager hears of each hiding once.
    if (!GetSafeHwnd() || !IsVisible())
        return;
    GetDockingFrame()->ShowControlBar(this, FALSE, FALSE);
    ClearAlerts();
    // With no symbol, a late Refresh leaves the list empty.
    m_symbol.Empty();
    m_title.Empty();
    if (auto* alerts = GetIWVSymbolAlertMgr())
        alerts->OnInspectorHidden(this);
}

void CAlertInspector::SetSymbol(const CString& symbol)
{
    // The rows stay those of the former symbol until ListPage runs again.
    m_symbol = symbol;
    m_title = FormatSymbolTitle(symbol, {}, TRUE);
    Invalidate();
}

// Below the point; above it, or to the left, where the screen ends.
void CAlertInspector::SetPosition(CPoint screen)
{
    auto* frame = GetFloatingFrame();
    if (!frame)
        return;
    CRect place;
    frame->GetWindowRect(place);
    // The screen is that of the point, not the one where the frame stands now.
    auto monitor = CXTPDrawHelpers::GetWorkArea(CRect(screen, CSize(1, 1)));
    // For a point at 900, a height of 200 and a screen that ends at 1040, the top becomes 900 -
    // 200 - 16 = 684, so the lower edge stays 16 above the point.
    if (screen.y + place.Height() > monitor.bottom)
        screen.y -= place.Height() + BelowMark;
    if (screen.x + place.Width() > monitor.right)
        screen.x -= place.Width();
    frame->SetWindowPos(nullptr, screen.x, screen.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// ---- Alerts

CFontRef* CAlertInspector::GetTextFont() const
{
    auto* fonts = Services().GetFontMgr();
    return fonts ? fonts->GetFontOfSize(FontSize) : nullptr;
}

// Counts whole rows: a client height of 200 leaves 148 below the headings, which holds 8 rows of
// 18. The result is at least 1, even without a font or in a tiny window, so paging always moves.
int CAlertInspector::GetPageSize() const
{
    auto* font = GetTextFont();
    CRect client;
    GetClientRect(client);
    return font ? std::max((client.Height() - ListTop) / std::max(font->GetHeight(), 1), 1) : 1;
}

void CAlertInspector::Refresh()
{
    ListPage(m_first);
}

void CAlertInspector::ListPage(int first)
{
    auto* alerts = GetIWVSymbolAlertMgr();
    if (!alerts || m_symbol.IsEmpty())
        return;
    auto pageSize = GetPageSize();
    m_count = alerts->GetAlertCount(this);
    // Callers may pass any number. With 30 alerts and a page of 8, the first row stays within 0 to
    // 22; with fewer alerts than a page it is 0.
    m_first = std::clamp(first, 0, std::max(m_count - pageSize, 0));
    std::vector<SymbolAlert> page;
    alerts->GetAlerts(this, m_first, pageSize, page);
    std::vector<CAlertListBox::Row> rows;
    // Numbers run down, so that the oldest alert is 1. With 30 alerts and m_first at 5, the top
    // row has 25.
    for (int number = m_count - m_first; auto& alert : page) {
        // The time is one number of the form hhmmss: 93005 gives 9, 30 and 5, shown as 09:30:05.
        auto time = alert.time;
        rows.push_back({ FormatText("%d", number--),
            FormatText(" %02d:%02d:%02d", time / 10000, time / 100 % 100, time % 100), alert.condition, alert.source });
    }
    // The rows must be set first, since ArrangeColumns measures the texts that the list holds.
    m_list.SetRows(std::move(rows));
    ArrangeColumns();

    SCROLLINFO info {};
    info.cbSize = sizeof info;
    info.fMask = SIF_ALL;
    // nMax is the last row, not the count. For 30 alerts and a page of 8 it is 29, and the thumb
    // then ends at 22, the same limit as above.
    info.nMax = std::max(m_count - 1, 0);
    info.nPage = static_cast<UINT>(pageSize);
    info.nPos = m_first;
    m_scrollBar.SetScrollInfo(info);
    m_scrollBar.ShowWindow(m_count > pageSize ? SW_SHOWNA : SW_HIDE);
    Invalidate();
}

// The condition is as wide as its longest text, as far as the source keeps its room.
void CAlertInspector::ArrangeColumns()
{
    auto* font = GetTextFont();
    if (!font)
        return;
    auto widthOf = [font](const CString& text) { return static_cast<int>(font->CalcTextSizeCached(nullptr, text).cx); };
    CRect client;
    GetClientRect(client);
    // The scroll bar's room is left out even while the bar is hidden, so the columns do not jump
    // when it appears.
    auto gap = widthOf(" 00"), right = client.right - CFlatScrollbar::Thickness;
    auto condition = widthOf(GetString(ConditionText)), source = widthOf(GetString(texts::Source));
    for (auto& row : m_list.GetRows()) {
        condition = std::max(condition, widthOf(row.condition));
        source = std::max(source, widthOf(row.source));
    }
    // Measured with four digits more than the count has, which leaves room for it to grow.
    auto number = std::max(widthOf(FormatText("0000%d", m_count)), widthOf(GetString(NumberText)));
    auto time = widthOf(" 000:00:00"), left = static_cast<int>(client.left) + LeftMargin;
    // What all columns would need, less what there is. Say 7 + 50 + 60 + 15 + 120 + 15 + 60 = 327
    // against a right edge of 280: 47 are missing.
    m_missingWidth = left + number + time + gap + condition + gap + source - right;
    // Cuts the next column off the free space and moves left to its end; no column passes the
    // right edge.
    auto take = [&](int width) {
        CRect column(left, LineHeight, std::min<int>(left + width, right), 2 * LineHeight);
        left = column.right;
        return column;
    };
    m_columns.number = take(number);
    m_columns.time = take(time);
    left += gap;
    // In the example above, left is now 132, so the condition gets 280 - 132 - 15 - 60 = 73 of its
    // 120, and the source keeps its full 60. The condition is never offered less than one gap.
    m_columns.condition = take(std::min(condition, std::max(right - left - gap - source, gap)));
    left += gap;
    m_columns.source = take(right - left);
    m_list.SetColumns(m_columns);
    m_list.Invalidate();
}

void CAlertInspector::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    // The cases may step out of range, as ListPage clamps the result.
    auto first = m_first;
    switch (code) {
    case SB_LINEUP:
        --first;
        break;
    case SB_LINEDOWN:
        ++first;
        break;
    case SB_PAGEUP:
        first -= GetPageSize();
        break;
    case SB_PAGEDOWN:
        first += GetPageSize();
        break;
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK:
        first = static_cast<int>(position);
        break;
    default:
        return;
    }
    ListPage(first);
}

BOOL CAlertInspector::OnMouseWheel(UINT, short delta, CPoint)
{
    // One row for each message, however large the delta; turning the wheel down leads to older
    // alerts.
    ListPage(m_first + (delta < 0 ? 1 : -1));
    return TRUE;
}

// ---- Look

void CAlertInspector::OnSize(UINT, int width, int height)
{
    // Sizes already arrive while the bar is being created, before the list exists.
    if (!m_list.GetSafeHwnd())
        return;
    // CalcDynamicLayout answers with this size, so the next layout keeps what the frame gave.
    m_size = { width, height };
    auto right = width - CFlatScrollbar::Thickness - 3, below = std::max(height - ListTop, 0);
    m_list.MoveWindow(0, ListTop, std::max(right, 0), below);
    m_scrollBar.MoveWindow(right, ListTop, CFlatScrollbar::Thickness, below);
    // The page size may have changed. A hidden inspector skips this, as ShowInspector lists
    // anyway.
    if (IsVisible())
        ListPage(m_first);
}

void CAlertInspector::OnPaint()
{
    CPaintDC dc(this);
    auto* colors = GetColorSetOf(GetDockingFrame());
    auto* font = GetTextFont();
    if (!colors || !font)
        return;
    CRect client;
    GetClientRect(client);
    // OnEraseBkgnd leaves the background alone, so it has to be filled here.
    dc.FillSolidRect(client, colors->GetColor(ColorPaneBack));
    auto draw = [&](const CString& text, const CRect& place, UINT align) {
        DrawGridLabel(&dc, font->GetFont(), colors->GetColor(ColorPlain), text, place, align);
    };
    draw(GetString(SymbolText) + "  " + m_title, { LeftMargin, 0, client.right - RightMargin, LineHeight }, DT_LEFT);
    draw(GetString(NumberText), m_columns.number, DT_RIGHT);
    draw(GetString(TimeText), m_columns.time, DT_RIGHT);
    draw(GetString(ConditionText), m_columns.condition, DT_LEFT);
    draw(GetString(texts::Source), m_columns.source, DT_LEFT);
    dc.FillSolidRect(LeftMargin, 2 * LineHeight, client.Width() - LeftMargin - RightMargin, 1, HeaderLine);
}

HBRUSH CAlertInspector::OnCtlColor(CDC* dc, CWnd* control, UINT kind)
{
    // The list fills the space below its last row with this brush; DrawItem paints only the rows.
    return control == &m_list && m_background.GetSafeHandle() ? static_cast<HBRUSH>(m_background)
                                                              : CDialogBar::OnCtlColor(dc, control, kind);
}

LRESULT CAlertInspector::OnColorsChanged(WPARAM, LPARAM)
{
    auto* colors = GetColorSetOf(GetDockingFrame());
    if (!colors)
        return 0;
    // A CBrush must let go of its old handle before it can take a new one.
    m_background.DeleteObject();
    m_background.CreateSolidBrush(colors->GetColor(ColorPaneBack));
    m_scrollBar.ColorSetChange(colors->GetStyleColumn());
    m_list.Invalidate();
    Invalidate();
    return 0;
}
