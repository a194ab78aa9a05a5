/*
 * Lays out, draws and handles a strip of tabs, horizontal or vertical. A change of text, font,
 * size or selection goes through Recalc, which measures what each tab needs, and Place, which
 * turns the lengths into rectangles; drawing, hit tests and tips then read only those rectangles.
 * Mouse input becomes messages to the owner, sent before the strip changes its own selection. The
 * owner may destroy the strip while it handles one, so code that goes on afterwards checks a
 * WindowGuard first.
 */
#include "libs/controls/MultiDocTabCtrl.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/Pictures.h"
#include "platform/toolkit/core/ToolTipContext.h"
#include "platform/win/theme.h"

#include <numeric>

IMPLEMENT_DYNCREATE(CBaseMultiDocTabCtrl, CWnd)

BEGIN_MESSAGE_MAP(CBaseMultiDocTabCtrl, CWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_MESSAGE(WM_PRINTCLIENT, OnPrintClient)
ON_WM_LBUTTONDOWN()
ON_WM_RBUTTONDOWN()
ON_WM_CONTEXTMENU()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

namespace {

constexpr int TabMargin = 9; // beside a tab's text
constexpr int ShortestTab = 44;
constexpr int ShortestSqueezedTab = 72; // still tells a few characters
constexpr int MoreWidth = 18;
constexpr int CloseEdge = 12;
constexpr int WideMargin = CloseEdge + 3; // in a horizontal strip, where the close button stands in it
constexpr int LineGap = 2; // in side tabs
constexpr int MarkWidth = 2;

// Side tabs are read downwards with every sign upright; a number of two digits shares a line.
std::vector<CString> SplitIntoLines(const CString& text)
{
    auto isDigit = [](char each) { return each >= '0' && each <= '9'; };
    std::vector<CString> lines;
    for (char each : text.Std()) {
        // In UTF-8 the bytes after a sign's first one have the form 10xxxxxx. They stay on that
        // sign's line, since a line with part of a sign could not be drawn.
        bool continuesSign = (static_cast<unsigned char>(each) & 0xC0) == 0x80;
        // "A123" becomes "A", "12" and "3": the third digit finds two on the line already and
        // starts a new one. The test for no lines comes first, as back() needs one.
        if (lines.empty()
            || !(continuesSign || (isDigit(each) && lines.back().GetLength() == 1 && isDigit(lines.back()[0]))))
            lines.emplace_back();
        lines.back() += each;
    }
    return lines;
}

int GetLineHeight(const CString& line, int signHeight)
{
    // A space only parts words and takes half a line, so "A 12" at a height of 20 needs 20 + 10 +
    // 20 = 50.
    return line == " " ? signHeight / 2 : signHeight;
}

int GetUprightHeight(const std::vector<CString>& lines, int signHeight)
{
    return std::accumulate(lines.begin(), lines.end(), 0,
        [=](int height, auto& line) { return height + GetLineHeight(line, signHeight); });
}

}

BOOL CBaseMultiDocTabCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id, BOOL isVertical)
{
    // Set before the window exists, because the size message sent during creation already lays out
    // the tabs by it.
    m_isVertical = isVertical;
    return CWnd::Create(nullptr, "", style | WS_CHILD, rect, parent, id);
}

int CBaseMultiDocTabCtrl::OnCreate(const CREATESTRUCT* create)
{
    if (CWnd::OnCreate(create) == -1)
        return -1;
    EnableToolTips();
    // A font set before creation is kept. No layout is asked for here, as the size message that
    // follows does it.
    if (!m_font.GetSafeHandle())
        SetTabFont(&theme::GetDefaultFont(), FALSE);
    return 0;
}

void CBaseMultiDocTabCtrl::SetColors(
    COLORREF strip, COLORREF selectedText, COLORREF selectedBack, COLORREF text, COLORREF back, int colorStyle)
{
    m_strip = strip;
    m_selectedText = selectedText;
    m_selectedBack = selectedBack;
    m_text = text;
    m_back = back;
    m_colorStyle = colorStyle;
    // Colors don't change a length, so painting again is enough.
    if (m_hWnd)
        Invalidate(FALSE);
}

void CBaseMultiDocTabCtrl::SetTabFont(const CFont* font, BOOL redraw)
{
    LOGFONT description;
    if (!font || !font->GetLogFont(&description))
        return;
    m_font.CreateFontIndirect(description);
    if (redraw)
        Recalc();
}

// ---- Tabs -------------------------------------------------------------------------------------------------------

int CBaseMultiDocTabCtrl::InsertTab(int index, const char* text)
{
    // An index out of range is moved to the nearest end, and callers get the one really used: -1
    // gives 0, and 9 among three tabs gives 3.
    index = std::clamp(index, 0, GetTabCount());
    m_tabs.insert(m_tabs.begin() + index, { .text = text });
    // Keeps the same tab selected: with 2 selected, a tab inserted at 1 or at 2 makes it 3. No
    // selection, -1, stays as it is.
    if (m_selected >= index)
        ++m_selected;
    Recalc();
    return index;
}

BOOL CBaseMultiDocTabCtrl::DeleteTab(int index)
{
    if (index < 0 || index >= GetTabCount())
        return FALSE;
    m_tabs.erase(m_tabs.begin() + index);
    // The selection follows its tab. When the selected tab itself goes, the next one takes its
    // index, or the one before if it was the last: with three tabs and 2 selected, deleting 2
    // selects 1. Deleting the only tab leaves -1. This has to be right before Recalc, which uses
    // it as an index.
    if (m_selected > index || m_selected >= GetTabCount())
        --m_selected;
    m_hot = -1;
    Recalc();
    return TRUE;
}

void CBaseMultiDocTabCtrl::DeleteAllTabs()
{
    m_tabs.clear();
    m_selected = m_hot = -1;
    Recalc();
}

void CBaseMultiDocTabCtrl::SelectTab(int index)
{
    // -1 is allowed and selects nothing. The exchange comes after the range checks, so a bad index
    // leaves the selection alone, and choosing the selected tab again costs no layout.
    if (index < -1 || index >= GetTabCount() || std::exchange(m_selected, index) == index)
        return;
    Recalc();
}

CString CBaseMultiDocTabCtrl::GetTabText(int index) const
{
    return index >= 0 && index < GetTabCount() ? m_tabs[index].text : CString();
}

void CBaseMultiDocTabCtrl::SetTabText(int index, const char* text)
{
    if (index < 0 || index >= GetTabCount() || m_tabs[index].text == text)
        return;
    m_tabs[index].text = text;
    Recalc();
}

void CBaseMultiDocTabCtrl::SetCaptionText(const char* text)
{
    if (m_caption == text)
        return;
    m_caption = text;
    Recalc();
}

// ---- Layout -----------------------------------------------------------------------------------------------------

void CBaseMultiDocTabCtrl::Recalc()
{
    // Measuring needs a window. Tabs added earlier are measured when it gets its first size.
    if (!m_hWnd)
        return;
    CClientDC dc(this);
    CContextObjHandler font(&dc, &m_font);
    int line = dc.GetTextExtent("國").cy + LineGap;
    for (auto& tab : m_tabs) {
        int length = m_isVertical ? GetUprightHeight(SplitIntoLines(tab.text), line) : dc.GetTextExtent(tab.text).cx;
        // A horizontal text 60 wide needs 60 + 2 * 15 = 90. A vertical one 50 high needs 50 + 2 *
        // 9 = 68, and one 20 high is raised to 44.
        tab.length = std::max(ShortestTab, length + 2 * (m_isVertical ? TabMargin : WideMargin));
    }
    CRect client;
    GetClientRect(client);
    m_captionRect = {};
    // The caption never reaches left of the middle, so tabs keep at least half the strip. In a
    // strip 400 wide a text of 100 starts at 400 - 100 - 18 = 282; one of 300 starts at 200 and is
    // cut with an ellipsis. This precedes Place, whose room ends where the caption starts.
    if (!m_isVertical && !m_caption.IsEmpty())
        m_captionRect
            = { std::max<int>(client.right / 2, client.right - dc.GetTextExtent(m_caption).cx - 2 * TabMargin),
                  client.top, client.right - TabMargin, client.bottom };
    Place();
    Invalidate(FALSE);
}

// As long as their texts need when all fit, else all but the selected one shorter, and scrolled when they would be too
// short.
void CBaseMultiDocTabCtrl::Place()
{
    CRect client;
    GetClientRect(client);
    int room = m_isVertical ? client.Height() : (m_captionRect.IsRectEmpty() ? client.right : m_captionRect.left);
    int needed = 0;
    for (auto& tab : m_tabs)
        needed += tab.length;
    auto* selected = m_selected < 0 ? nullptr : &m_tabs[m_selected];
    int kept = selected ? std::min(selected->length, room) : 0;
    // Only the others shrink. With 300 of room and three tabs of 150, the selected one keeps 150
    // and the rest are scaled by 150 / 300 to 75 each, which just fits. The lower bound of 1
    // avoids dividing by zero when the selected tab is the only one.
    double squeeze = needed <= room ? 1 : double(room - kept) / std::max(1, needed - (selected ? selected->length : 0));
    // The selected tab is known by its address, so pass elements of m_tabs by reference; a copy
    // would be squeezed like the others.
    auto lengthOf = [&](const Tab& tab) {
        // The least length is never more than the tab needs, so a short tab isn't stretched to 72.
        int least = std::min(tab.length, m_isVertical ? ShortestTab : ShortestSqueezedTab);
        return &tab == selected ? kept : std::max(least, static_cast<int>(tab.length * squeeze));
    };

    int total = 0;
    for (auto& tab : m_tabs)
        total += lengthOf(tab);
    m_moreRect = {};
    // The menu button takes its room from the tabs, so the scrolling below counts with the smaller
    // room. A vertical strip scrolls without one.
    if (total > room && !m_isVertical && room > MoreWidth) {
        m_moreRect = { room - MoreWidth, client.top, room, client.bottom };
        room -= MoreWidth;
    }
    // Scrolling ends as soon as all fit; otherwise the old position is kept as far as tabs still
    // exist there.
    m_first = total <= room ? 0 : std::clamp(m_first, 0, std::max(0, GetTabCount() - 1));
    if (total > room && m_selected >= 0) {
        m_first = std::min(m_first, m_selected);
        int upToSelected = 0;
        // Walks back from the selected tab until the room is used up. With 282 of room, tab 3
        // selected at 150 and the others at 72, tabs 3 and 2 take 222 and tab 1 would make 294, so
        // the first shown is 2. If the selected tab alone is too long, it becomes the first and is
        // cut off.
        for (int index = m_selected; index >= m_first; --index) {
            upToSelected += lengthOf(m_tabs[index]);
            if (upToSelected > room) {
                m_first = std::min(index + 1, m_selected);
                break;
            }
        }
    }

    int position = 0;
    for (int index = 0; auto& tab : m_tabs) {
        tab.place = {};
        // Tabs before the first or past the end keep an empty place, which DrawTab skips and
        // HitTest can't hit. The index is counted up in the first test so that it advances for
        // skipped tabs too.
        if (index++ < m_first || position >= room)
            continue;
        int end = std::min(room, position + lengthOf(tab));
        tab.place = m_isVertical ? CRect(client.left, position, client.right, end)
                                 : CRect(position, client.top, end, client.bottom);
        position = end;
    }
}

int CBaseMultiDocTabCtrl::HitTest(CPoint point) const
{
    auto found = std::ranges::find_if(m_tabs, [&](const Tab& tab) { return tab.place.PtInRect(point); });
    return found == m_tabs.end() ? -1 : static_cast<int>(found - m_tabs.begin());
}

CRect CBaseMultiDocTabCtrl::GetCloseRect() const
{
    // The last tab can't be closed here. Without a condition, closing is allowed.
    if (m_isVertical || GetTabCount() < 2 || m_selected < 0 || m_hot != m_selected || (m_canClose && !m_canClose()))
        return {};
    auto& place = m_tabs[m_selected].place;
    int top = place.top + (place.Height() - CloseEdge) / 2;
    // In a tab from 100 to 190 the button spans 176 to 188, within the margin of 15 that Recalc
    // leaves beside the text.
    return { place.right - CloseEdge - 2, top, place.right - 2, top + CloseEdge };
}

// ---- Drawing ----------------------------------------------------------------------------------------------------

void CBaseMultiDocTabCtrl::DrawTab(CDC& dc, const Tab& tab, bool isSelected, bool isHot)
{
    if (tab.place.IsRectEmpty())
        return;
    auto& colors = GetControlColors(m_colorStyle);
    CRect rect = tab.place;
    // All tabs have the ground's color in the color sets; a soft face tells them from it.
    COLORREF back = isSelected ? m_selectedBack : m_back;
    // A back that differs from the strip is used as given, and then the tab looks the same under
    // the mouse.
    if (back == m_strip)
        back = isSelected ? colors.face : isHot ? colors.track : m_strip;
    dc.FillSolidRect(rect, back);
    if (m_isVertical) {
        dc.FillSolidRect(rect.left, rect.bottom - 1, rect.Width(), 1, colors.border);
        if (isSelected)
            dc.FillSolidRect(rect.left, rect.top, MarkWidth, rect.Height(), colors.accent);
    } else {
        dc.FillSolidRect(rect.right - 1, rect.top + 3, 1, rect.Height() - 6, colors.border);
        if (isSelected)
            dc.FillSolidRect(rect.left, rect.top, rect.Width(), MarkWidth, colors.accent);
    }

    CColorText color(&dc, isSelected ? m_selectedText : m_text);
    CContextObjHandler font(&dc, &m_font);
    if (!m_isVertical) {
        rect.DeflateRect(TabMargin - 4, 0);
        // At its full length a tab has room for the button beside its centred text; only a
        // squeezed one must end the text before it.
        if (isSelected && !GetCloseRect().IsRectEmpty() && tab.place.Width() < tab.length)
            rect.right = GetCloseRect().left;
        dc.DrawText(tab.text, rect, DT_CENTER | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
        return;
    }
    int saved = dc.SaveDC();
    dc.IntersectClipRect(rect);
    auto lines = SplitIntoLines(tab.text);
    int height = dc.GetTextExtent("國").cy + LineGap;
    // A text that is too tall starts 2 below the top, so its beginning stays readable and the
    // clipping cuts its end instead of letting it run into the next tab.
    int y = rect.top + std::max(2, (rect.Height() - GetUprightHeight(lines, height)) / 2);
    for (auto& line : lines) {
        dc.DrawText(line, CRect { rect.left, y, rect.right, y + height }, DT_CENTER | DT_SINGLELINE | DT_NOPREFIX);
        y += GetLineHeight(line, height);
    }
    dc.RestoreDC(saved);
}

void CBaseMultiDocTabCtrl::Draw(CDC& dc)
{
    CRect client;
    GetClientRect(client);
    if (client.IsRectEmpty())
        return;
    int mode = dc.SetBkMode(TRANSPARENT);
    // Covers the whole client area, because OnEraseBkgnd leaves the ground unpainted.
    dc.FillSolidRect(client, m_strip);
    for (int index = 0; auto& tab : m_tabs) {
        DrawTab(dc, tab, index == m_selected, index == m_hot);
        ++index;
    }
    if (!m_captionRect.IsRectEmpty()) {
        CContextObjHandler font(&dc, &m_font);
        CColorText color(&dc, m_selectedText);
        dc.DrawText(m_caption, m_captionRect, DT_SINGLELINE | DT_VCENTER | DT_RIGHT | DT_NOPREFIX | DT_END_ELLIPSIS);
    }
    if (!m_moreRect.IsRectEmpty()) {
        CColorText color(&dc, m_selectedText);
        auto middle = m_moreRect.CenterPoint();
        CDrawFunc::DrawTriangle(&dc, { middle.x - 4, middle.y - 2, middle.x + 5, middle.y + 3 }, FALSE);
    }
    if (auto close = GetCloseRect(); !close.IsRectEmpty()) {
        CPen pen(PS_SOLID, 1, m_selectedText);
        CContextObjHandler cross(&dc, &pen);
        dc.MoveTo(close.left + 3, close.top + 3);
        dc.LineTo(close.right - 3, close.bottom - 3);
        // LineTo leaves out its end point. In a square of 12 the first stroke paints columns 3 to
        // 8, and this one runs from 8 towards 2 and so paints 8 to 3, which makes the cross even.
        dc.MoveTo(close.right - 4, close.top + 3);
        dc.LineTo(close.left + 2, close.bottom - 3);
    }
    // The context may belong to the caller of PrintTo, who gets its mode back.
    dc.SetBkMode(mode);
}

void CBaseMultiDocTabCtrl::OnPaint()
{
    CPaintDC dc(this);
    Draw(dc);
}

LRESULT CBaseMultiDocTabCtrl::OnPrintClient(WPARAM wParam, LPARAM)
{
    PrintTo(CDC::FromHandle(reinterpret_cast<HDC>(wParam)));
    return 0;
}

void CBaseMultiDocTabCtrl::PrintTo(CDC* dc)
{
    if (dc && m_hWnd)
        Draw(*dc);
}

// ---- Input ------------------------------------------------------------------------------------------------------

LRESULT CBaseMultiDocTabCtrl::TellOwner(UINT message, WPARAM wParam)
{
    auto* owner = GetOwner();
    return owner ? owner->SendMessage(message, wParam) : DocTabImpossible;
}

void CBaseMultiDocTabCtrl::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    Recalc();
}

void CBaseMultiDocTabCtrl::OnLButtonDown(UINT, CPoint point)
{
    // Tested first because the button lies on the selected tab, where ChooseTabAt would take the
    // click. Nothing follows the message, so the owner may delete the tab or the strip in it.
    if (GetCloseRect().PtInRect(point))
        TellOwner(WM_DOCTAB_CLOSE);
    else if (m_moreRect.PtInRect(point))
        AskForMenu({ m_moreRect.left, m_moreRect.bottom });
    else
        ChooseTabAt(point);
}

void CBaseMultiDocTabCtrl::ChooseTabAt(CPoint point)
{
    int index = HitTest(point);
    WindowGuard guard(this);
    if (index >= 0)
        TellOwner(WM_DOCTAB_SELECTED, static_cast<WPARAM>(index));
    // SelectTab does nothing if the owner has already selected this tab while handling the
    // message.
    if (guard && index >= 0)
        SelectTab(index);
}

void CBaseMultiDocTabCtrl::OnRButtonDown(UINT, CPoint point)
{
    WindowGuard guard(this);
    // The tab is chosen first, so the menu opens for the tab under the mouse. Beside the tabs the
    // selection stays and the menu is still asked for.
    ChooseTabAt(point);
    if (guard)
        AskForMenu(point);
}

void CBaseMultiDocTabCtrl::AskForMenu(CPoint point)
{
    MapWindowPoints(GetOwner(), &point, 1);
    // The address of a local is enough, as SendMessage returns only after the owner has handled
    // it.
    TellOwner(WM_DOCTAB_MENU, reinterpret_cast<WPARAM>(&point));
}

void CBaseMultiDocTabCtrl::OnMouseMove(UINT, CPoint point)
{
    if (std::exchange(m_hot, HitTest(point)) == m_hot)
        return;
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&track);
    Invalidate(FALSE);
}

void CBaseMultiDocTabCtrl::OnMouseLeave()
{
    // This hides the close button as well, since GetCloseRect wants the mouse on the selected tab.
    m_hot = -1;
    Invalidate(FALSE);
}

BOOL CBaseMultiDocTabCtrl::OnMouseWheel(UINT, short delta, CPoint)
{
    // Turning the wheel towards the user goes to the next tab. There is no wrapping at the ends,
    // and with nothing selected only that direction works, from -1 to 0.
    if (int next = m_selected + (delta < 0 ? 1 : -1); next >= 0 && next < GetTabCount()) {
        WindowGuard guard(this);
        TellOwner(WM_DOCTAB_SELECTED, static_cast<WPARAM>(next));
        if (guard)
            SelectTab(next);
    }
    return TRUE;
}

INT_PTR CBaseMultiDocTabCtrl::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    int index = HitTest(point);
    if (index < 0)
        return -1;
    auto& tab = m_tabs[index];
    // A tip is needed only where the tab is shorter than its text asks for. Ids start at 1, so tab
    // 0 gives 1.
    if ((m_isVertical ? tab.place.Height() : tab.place.Width()) >= tab.length)
        return -1;
    CXTPToolTipContext::FillInToolInfo(info, this, tab.place, index + 1, tab.text);
    return index + 1;
}
