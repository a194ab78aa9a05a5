/*
 * Lays out, draws and hit-tests a strip of slanted tabs. RecalcTabLayout measures the texts,
 * decides whether the tabs need scrolling and, if so, lets FitTabRun choose the run that shows;
 * the result is kept in m_firstVisible and m_visibleCount. GetBodyRect turns that run into
 * rectangles, and drawing, hit tests and tool tips go through it, so they agree on where a tab
 * stands. A change of font must end in RecalcTabLayout, as the stored widths are those of the old
 * font.
 */
#include "ui/ZuvaroTabCtrl.h"

#include "libs/controls/Pictures.h"
#include "platform/win/theme.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"

#include <numeric>

IMPLEMENT_DYNCREATE(CZuvaroTabCtrl, CQOTabCtrl)

BEGIN_MESSAGE_MAP(CZuvaroTabCtrl, CQOTabCtrl)
ON_WM_SETCURSOR()
END_MESSAGE_MAP()

namespace {

constexpr int Separator = 10;
constexpr int UsualFontPixels = 12;
constexpr int SmallestButtonIcon = 18;

enum TabColor { StripColor = 20, SelectedTextColor = 42, OtherTextColor = 43 };
enum ButtonTip : UINT { PreviousTip = 47249, MenuTip, NextTip, RotationTip };

// Of the skin.
struct Slice {
    int left;
    int width = Separator;
};
// Left edges and widths in the skin picture. The separators there are as wide as on the strip; the
// selected body takes 10 to 52, where its end cap starts.
constexpr Slice SelectedFirstCap { 0 }, SelectedBody { 10, 42 }, SelectedEndCap { 52 };
constexpr Slice OtherFirstCap { 72 }, OtherBody { 82, 56 }, OtherEndCap { 440 };
constexpr Slice BetweenOthers { 138 }, BeforeSelected { 256 }, AfterSelected { 308 };

Slice GetSliceBefore(int index, int selected)
{
    // The first test also covers a strip without a selection: with selected = -1, tab 0 would
    // otherwise count as the one after the selected.
    if (index == 0)
        return selected == 0 ? SelectedFirstCap : OtherFirstCap;
    if (index == selected)
        return BeforeSelected;
    return index == selected + 1 ? AfterSelected : BetweenOthers;
}

// The two diagonals of a separator part it between its tabs.
bool IsAboveRising(const CRect& rect, CPoint point)
{
    return (point.x - rect.left) * rect.Height() <= (rect.bottom - point.y) * rect.Width();
}

bool IsAboveFalling(const CRect& rect, CPoint point)
{
    return (point.x - rect.left) * rect.Height() >= (point.y - rect.top) * rect.Width();
}

}

TabRun FitTabRun(std::span<const int> widths, int room, int first, int selected)
{
    first = std::min(first, selected);
    // Keeps `first` if all from it up to the selected tab fits. Four tabs of 50 in a room of 120,
    // first 0 and selected 3: 200 is too much, so the run starts at 3, and the loop to the left
    // then adds tab 2 from the 70 that remain.
    if (std::accumulate(widths.begin() + first, widths.begin() + selected + 1, 0) > room)
        first = selected;
    TabRun run { first };
    // Goes on while a pixel is left, so the last tab may run over the end: with a room of 120 and
    // first 0, three of 50 are taken and the third is cut. On the left only whole tabs are added.
    while (room > 0 && run.first + run.count < std::ssize(widths))
        room -= widths[run.first + run.count++];
    while (run.first > 0 && (room -= widths[run.first - 1]) >= 0)
        --run.first, ++run.count;
    return run;
}

void CZuvaroTabCtrl::SetTabFont(CFont* font, BOOL redraw)
{
    LOGFONT description;
    if (font && font->GetLogFont(&description))
        ReplaceTabFont(description, UsualFontPixels, redraw);
}

void CZuvaroTabCtrl::SetTabFontSize(int pixels, BOOL redraw)
{
    LOGFONT description;
    (m_tabFont.GetSafeHandle() ? m_tabFont : theme::GetDefaultFont()).GetLogFont(&description);
    if (m_hWnd)
        SetButtonIconSize(std::max(pixels, SmallestButtonIcon));
    ReplaceTabFont(description, pixels, redraw);
}

void CZuvaroTabCtrl::ReplaceTabFont(LOGFONT font, int pixels, BOOL redraw)
{
    font.lfHeight = -pixels;
    m_tabFont.DeleteObject();
    m_tabFont.CreateFontIndirect(&font);
    RecalcTabLayout();
    if (redraw && m_hWnd)
        UpdateWindow();
}

int CZuvaroTabCtrl::GetButtonAreaWidth()
{
    constexpr int Buttons = 4;
    CRect client;
    GetClientRect(client);
    return Buttons * client.Height() + 1;
}

void CZuvaroTabCtrl::RecalcTabLayout()
{
    if (!m_hWnd)
        return;
    std::vector<int> widths;
    for (int index = 0; auto& tab : m_tabs) {
        tab.width = MeasureTabText(index, index == m_selected, tab.text).cx;
        widths.push_back(tab.width + Separator);
        ++index;
    }
    int total = std::accumulate(widths.begin(), widths.end(), 0);
    CRect client;
    GetClientRect(client);
    // Needed are the tabs with their separators, the end cap and room for one button as wide as
    // the strip is high. Tabs of 300 at a height of 24 need 334; in 320 they scroll, and the
    // button area leaves them 320 - 97 = 223.
    m_isScrolling = !m_tabs.empty() && total + Separator + client.Height() > client.Width();
    TabRun run { 0, GetTabCount() };
    if (m_isScrolling) {
        // FitTabRun indexes the widths by the selection, so -1 must not reach it.
        m_selected = std::max(m_selected, 0);
        run = FitTabRun(widths, client.Width() - GetButtonAreaWidth(), m_firstVisible, m_selected);
    }
    m_firstVisible = run.first;
    m_visibleCount = run.count;
    AddButtonTips();
    PlaceButtonsLeftOf(m_isScrolling ? client.right : total + Separator + client.Height());
    Invalidate(FALSE);
}

void CZuvaroTabCtrl::AddButtonTips()
{
    if (m_buttonTips.GetSafeHwnd() || !m_rotationButton.GetSafeHwnd() || !m_buttonTips.Create(this, 0))
        return;
    m_buttonTips.AddWindowTool(&m_rotationButton, GetString(RotationTip));
    m_buttonTips.AddWindowTool(&m_nextButton, GetString(NextTip));
    m_buttonTips.AddWindowTool(&m_menuButton, GetString(MenuTip));
    m_buttonTips.AddWindowTool(&m_previousButton, GetString(PreviousTip));
}

// Cut at the strip's end; its separator stands at its left.
CRect CZuvaroTabCtrl::GetBodyRect(int index, const CRect& list) const
{
    int left = list.left + Separator;
    for (int before = m_firstVisible; before < index; ++before)
        left += m_tabs[before].width + Separator;
    int right = std::min<int>(left + m_tabs[index].width, list.right);
    // A tab that starts beyond the strip's end gets an empty rectangle, not one of negative width.
    // `index` must not lie before m_firstVisible.
    return { left, list.top, std::max(left, right), list.bottom };
}

int CZuvaroTabCtrl::HitTestSeparator(int index, const CRect& separator, CPoint point) const
{
    bool isOfLeft = IsAboveRising(separator, point), isOfRight = IsAboveFalling(separator, point);
    if (index == 0)
        return isOfLeft ? 0 : -1;
    // The two parts overlap at the top; there the right tab wins only when it is selected. In a
    // separator of 10 by 20, (5, 2) lies in both, (2, 10) only in the left one and (5, 18) in
    // neither.
    if (isOfRight && (index == m_selected || !isOfLeft))
        return index;
    return isOfLeft ? index - 1 : -1;
}

int CZuvaroTabCtrl::HitTestTab(CPoint point, RECT& tab)
{
    CRect list;
    GetTabListRect(list);
    if (m_visibleCount == 0 || !list.PtInRect(point))
        return -1;
    int last = m_firstVisible + m_visibleCount - 1;
    for (int index = m_firstVisible; index <= last; ++index) {
        CRect body = GetBodyRect(index, list);
        // The first body that ends beyond the point decides: the point is in it or in the
        // separator at its left.
        if (point.x >= body.right)
            continue;
        tab = body;
        CRect separator(body.left - Separator, body.top, body.left, body.bottom);
        return point.x >= body.left ? index : HitTestSeparator(index, separator, point);
    }
    CRect cap(CPoint(GetBodyRect(last, list).right, list.top), CSize(Separator, list.Height()));
    if (!IsAboveRising(cap, point))
        return -1;
    tab = cap;
    return last;
}

void CZuvaroTabCtrl::GetToolTipText(int index, CString& text)
{
    CRect list;
    GetTabListRect(list);
    auto& tab = m_tabs[index];
    // Only a cut tab gives a tip; otherwise `text` stays as the caller passed it.
    if (GetBodyRect(index, list).Width() < tab.width)
        text = tab.text;
}

void CZuvaroTabCtrl::DrawTabList(CDC* dc, CRect rect)
{
    auto* colors = GetColorSetOf(this);
    dc->FillSolidRect(rect, colors ? colors->GetColor(StripColor) : m_backColor);
    // Kinds count from 1, and each has SkinStyles pictures in a row.
    auto& skin = m_TagBitmap[(m_bitmapKind - 1) * SkinStyles + m_colorStyle];
    CDC source;
    if (m_visibleCount == 0 || !skin.GetSafeHandle() || !source.CreateCompatibleDC(dc))
        return;
    CContextObjHandler selected(&source, &skin);
    auto stretch = [&](Slice slice, int left, int width) {
        dc->StretchBlt(left, rect.top, width, rect.Height(), &source, slice.left, 0, slice.width, SkinSize.cy, SRCCOPY);
    };
    int last = m_firstVisible + m_visibleCount - 1;
    for (int index = m_firstVisible; index <= last; ++index) {
        CRect body = GetBodyRect(index, rect);
        // Separators keep their width while bodies stretch with the text, so the slant is the same
        // for short and long tabs.
        stretch(GetSliceBefore(index, m_selected), body.left - Separator, Separator);
        stretch(index == m_selected ? SelectedBody : OtherBody, body.left, body.Width());
        DrawTabText(*dc, index, body);
    }
    stretch(last == m_selected ? SelectedEndCap : OtherEndCap, GetBodyRect(last, rect).right, Separator);
}

void CZuvaroTabCtrl::DrawTabText(CDC& dc, int index, CRect body)
{
    auto* colors = GetColorSetOf(this);
    int colorId = index == m_selected ? SelectedTextColor : OtherTextColor;
    CColorText color(&dc, colors ? colors->GetColor(colorId) : GetControlColors(m_colorStyle).text);
    CContextObjHandler font(&dc, m_tabFont.GetSafeHandle() ? &m_tabFont : &theme::GetDefaultFont());
    int mode = dc.SetBkMode(TRANSPARENT);
    body.bottom -= 2; // the mark of the selected one
    dc.DrawText(m_tabs[index].text, body, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
    dc.SetBkMode(mode);
}

BOOL CZuvaroTabCtrl::OnSetCursor(CWnd*, UINT, UINT)
{
    ::SetCursor(LoadCursor(IDC_ARROW));
    return TRUE;
}
