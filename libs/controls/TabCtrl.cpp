/*
 * Keeps a row of tabs with one chosen, paints it and lets child buttons scroll, list and rotate
 * it. Changes to the tabs, the choice or the size end in RecalcTabLayout, which measures the
 * texts, decides whether the strip scrolls, places the buttons and repaints. Painting, hit testing
 * and tips take their places from GetTabRect, which relies on the widths and the first visible tab
 * stored by that layout. Clicks, arrow buttons and the menu all go through SetCurSel, which tells
 * the parent once the new layout stands.
 */
#include "libs/controls/TabCtrl.h"

#include "libs/controls/TabSkin.h"
#include "platform/gdi/data.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/ToolTipContext.h"
#include "platform/win/menu.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CQOTabCtrl, CWnd)

BEGIN_MESSAGE_MAP(CQOTabCtrl, CWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_MESSAGE(WM_PRINTCLIENT, OnPrintClient)
ON_WM_LBUTTONDOWN()
ON_BN_CLICKED(PreviousButtonId, OnPreviousButton)
ON_BN_CLICKED(MenuButtonId, OnMenuClicked)
ON_BN_CLICKED(NextButtonId, OnNextButton)
ON_BN_CLICKED(RotationButtonId, OnRotationButton)
END_MESSAGE_MAP()

CBitmap CQOTabCtrl::m_TagBitmap[SkinKinds * SkinStyles];

namespace {

constexpr int TextMargin = 8;
constexpr UINT RotationStrip = 57;
constexpr int RotationPicture = 6;

}

BOOL CQOTabCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    // The strip fills its whole client area when it paints; WS_CLIPCHILDREN keeps that from wiping
    // out the buttons.
    return CWnd::Create(nullptr, "", style | WS_CHILD | WS_CLIPCHILDREN, rect, parent, id);
}

// A result of -1 makes the creation of the window fail, so no strip exists that lacks a button.
// The buttons are created hidden, and the layout shows those that are due.
int CQOTabCtrl::OnCreate(const CREATESTRUCT* create)
{
    if (CWnd::OnCreate(create) == -1)
        return -1;
    struct {
        CQOIconButton& button;
        UINT id;
    } buttons[] = {
        { m_previousButton, PreviousButtonId },
        { m_menuButton, MenuButtonId },
        { m_nextButton, NextButtonId },
        { m_rotationButton, RotationButtonId },
    };
    for (auto& each : buttons) {
        if (!each.button.Create("", WS_CHILD | BS_CENTER, {}, this, each.id))
            return -1;
        each.button.SetXButtonStyle(xtpButtonFlat, FALSE);
    }
    SetButtonIconSize(18);
    EnableToolTips();
    PrepareSkin();
    return 0;
}

// The bitmaps are shared by all strips, and each is drawn once, when first needed. Kind 2 with
// style 3 is element (2 - 1) * 6 + 3 = 9. Both values must be in range here, which is why the
// setters clamp them.
void CQOTabCtrl::PrepareSkin() const
{
    auto& skin = m_TagBitmap[(m_bitmapKind - 1) * SkinStyles + m_colorStyle];
    if (skin.GetSafeHandle())
        return;
    auto picture = DrawTabSkin(m_colorStyle);
    skin.CreateFromSurface(picture.plain);
    if (auto* data = BitmapOf(skin.GetSafeHandle()))
        data->sharp = picture.sharp;
}

void CQOTabCtrl::SetButtonIconSize(int edge)
{
    CSize size { edge, edge };
    // The arrows are drawn in the text color of the style, so a change of style has to come
    // through here again.
    COLORREF color = GetControlColors(m_colorStyle).text;
    auto setArrow = [&](CQOIconButton& button, theme::Arrow arrow) {
        IconData icon { .picture
            = DrawPicture(size, [&](CDC& dc) { theme::DrawArrow(dc, { {}, size }, arrow, color); }) };
        button.SetActiveIcon(size, &icon, size, &icon);
    };
    setArrow(m_previousButton, theme::Arrow::Left);
    setArrow(m_menuButton, theme::Arrow::Down);
    setArrow(m_nextButton, theme::Arrow::Right);
    m_rotationButton.SetBitmap(RotationStrip, 16, 16, RotationPicture);
}

// ---- Tabs -------------------------------------------------------------------------------------------------------

int CQOTabCtrl::InsertTab(int position, const char* text, int image)
{
    // A position outside the strip means its nearer end, so any large number appends.
    position = std::clamp(position, 0, GetTabCount());
    m_tabs.insert(m_tabs.begin() + position, { .text = text, .image = image });
    // The choice stays with its tab: if tab 2 is chosen, an insertion at 1 makes it tab 3. With
    // nothing chosen, -1 is below every position and stays.
    if (m_selected >= position)
        ++m_selected;
    RecalcTabLayout();
    return position;
}

BOOL CQOTabCtrl::DeleteTab(int index)
{
    if (index < 0 || index >= GetTabCount())
        return FALSE;
    m_tabs.erase(m_tabs.begin() + index);
    // A choice behind the deleted tab moves down with its tab. If the chosen tab itself goes, the
    // next one takes its index, or the previous one if it was the last: with tab 2 of 3 chosen,
    // deleting it leaves 1. Deleting the only tab leaves -1. The parent isn't told in any of these
    // cases.
    if (m_selected > index || m_selected >= GetTabCount())
        --m_selected;
    RecalcTabLayout();
    return TRUE;
}

void CQOTabCtrl::RemoveAllTabs()
{
    m_tabs.clear();
    m_selected = -1;
    m_firstVisible = m_visibleCount = 0;
    RecalcTabLayout();
}

BOOL CQOTabCtrl::SetCurSel(int index, BOOL notify)
{
    // Callers rely on this refusal: a click beside the tabs arrives as -1, and the arrow buttons
    // simply step past either end.
    if (index < 0 || index >= GetTabCount())
        return FALSE;
    // Choosing the chosen tab again succeeds, but neither lays out anew nor notifies.
    if (std::exchange(m_selected, index) == index)
        return TRUE;
    RecalcTabLayout();
    // This comes last, so that the parent finds the new choice and layout in place when it asks
    // for them.
    if (notify && m_hWnd)
        NotifyCommand(m_hWnd, QOTCN_SELCHANGE);
    return TRUE;
}

void CQOTabCtrl::SetTabBitmap(int kind)
{
    m_bitmapKind = std::clamp(kind, 1, SkinKinds);
    PrepareSkin();
    if (m_hWnd)
        Invalidate(FALSE);
}

void CQOTabCtrl::SetBKColor(int colorStyle, COLORREF color)
{
    m_colorStyle = std::clamp(colorStyle, 0, SkinStyles - 1);
    m_backColor = color;
    PrepareSkin();
    if (!m_hWnd)
        return;
    // The edge is read back from a button, so the arrows change their color and keep their size.
    SetButtonIconSize(m_nextButton.GetImageSize().cx);
    Invalidate(FALSE);
}

// Only records the state and shows it on the button. A click on the button doesn't come here but
// sends QOTCN_ROTATE, and it's for the parent to answer.
void CQOTabCtrl::SetTabRotate(BOOL rotate)
{
    m_isRotating = rotate;
    m_rotationButton.SetXButtonStyle(xtpButtonFlat | xtpButtonKeepsPushed, FALSE);
    m_rotationButton.SetChecked(rotate);
}

void CQOTabCtrl::SetShowRotationBtn(BOOL show)
{
    m_showsRotation = show;
    RecalcTabLayout();
}

// ---- Layout -----------------------------------------------------------------------------------------------------

CSize CQOTabCtrl::MeasureTabText(int, BOOL, const CString& text)
{
    CClientDC dc(this);
    CContextObjHandler font(&dc, m_tabFont.GetSafeHandle() ? &m_tabFont : &theme::GetDefaultFont());
    return dc.GetTextExtent(text);
}

// The buttons are squares as high as the strip: at a height of 20, three take 60 pixels, and four
// with the rotation button take 80.
int CQOTabCtrl::GetButtonAreaWidth()
{
    CRect client;
    GetClientRect(client);
    return client.Height() * (m_showsRotation ? 4 : 3);
}

void CQOTabCtrl::GetTabListRect(RECT& rect)
{
    GetClientRect(&rect);
    if (m_isScrolling)
        rect.right = std::max<int>(rect.left, rect.right - GetButtonAreaWidth());
}

// Measuring needs a window. Tabs added before there is one keep the width 0 until the first
// WM_SIZE leads here.
void CQOTabCtrl::RecalcTabLayout()
{
    if (!m_hWnd)
        return;
    int total = 0;
    for (int index = 0; auto& tab : m_tabs) {
        tab.width = MeasureTabText(index, index == m_selected, tab.text).cx + 2 * TextMargin;
        total += tab.width;
        ++index;
    }
    CRect client;
    GetClientRect(client);
    int edge = client.Height();
    bool showsRotation = m_showsRotation && !m_tabs.empty();
    // Without scrolling, only the rotation button needs room beside the tabs. Three tabs of 100
    // pixels in a strip of 310 x 20 make 300 + 20 > 310, so the strip scrolls although the tabs
    // alone would fit.
    m_isScrolling = !m_tabs.empty() && total + (showsRotation ? edge : 0) > client.Width();
    // The scroll place is kept from one layout to the next, but may not lie behind the chosen tab.
    // A strip that needn't scroll starts at 0.
    m_firstVisible = m_isScrolling ? std::clamp(m_firstVisible, 0, std::max(0, m_selected)) : 0;
    if (m_isScrolling) {
        // The chosen tab is wholly visible, with as many as fit before it.
        int room = client.Width() - GetButtonAreaWidth();
        auto widthFrom = [&](int first) {
            int width = 0;
            for (int index = first; index <= m_selected; ++index)
                width += m_tabs[index].width;
            return width;
        };
        // In the strip of 310 x 20 with four buttons the room is 310 - 80 = 230. With tab 2
        // chosen, 300 from tab 0 is too wide, and 200 from tab 1 fits. The loop ends at the chosen
        // tab at the latest; if that alone is too wide, its right end is cut.
        while (m_firstVisible < m_selected && widthFrom(m_firstVisible) > room)
            ++m_firstVisible;
    }
    // This also counts tabs beyond the right edge; GetTabRect returns an empty rectangle for them,
    // which is neither drawn nor hit.
    m_visibleCount = GetTabCount() - m_firstVisible;

    // In a strip that doesn't scroll, the rotation button follows the last tab: its right edge is
    // at total + edge, so it begins at total.
    PlaceButtonsLeftOf(m_isScrolling ? client.right : std::min<int>(client.right, total + edge));
    Invalidate(FALSE);
}

void CQOTabCtrl::PlaceButtonsLeftOf(int right)
{
    CRect client;
    GetClientRect(client);
    int edge = client.Height();
    auto place = [&](CQOIconButton& button, bool isShown) {
        if (!isShown)
            return void(button.ShowWindow(SW_HIDE));
        right -= edge;
        button.SetWindowPos(nullptr, right, 0, edge, edge, SWP_NOZORDER | SWP_NOACTIVATE | SWP_SHOWWINDOW);
    };
    // Each call takes the next square to the left, so on the screen the order is the reverse:
    // previous, menu, next, rotation. A hidden button takes no room.
    place(m_rotationButton, m_showsRotation && !m_tabs.empty());
    place(m_nextButton, m_isScrolling);
    place(m_menuButton, m_isScrolling);
    place(m_previousButton, m_isScrolling);
}

CRect CQOTabCtrl::GetTabRect(int index)
{
    CRect list;
    GetTabListRect(list);
    if (index < m_firstVisible || index >= GetTabCount())
        return {};
    int left = list.left;
    for (int before = m_firstVisible; before < index; ++before)
        left += m_tabs[before].width;
    // The part past the end of the list is cut off, so a tab can come out narrower than its stored
    // width. GetToolTipText recognizes cut texts by that.
    return CRect(left, list.top, left + m_tabs[index].width, list.bottom) & list;
}

// The rectangle is written only on a hit; on a miss the caller's stays as it was.
int CQOTabCtrl::HitTestTab(CPoint point, RECT& tab)
{
    for (int index = m_firstVisible; index < m_firstVisible + m_visibleCount; ++index) {
        CRect rect = GetTabRect(index);
        if (!rect.PtInRect(point))
            continue;
        tab = rect;
        return index;
    }
    return -1;
}

// ---- Drawing ----------------------------------------------------------------------------------------------------

void CQOTabCtrl::DrawTabList(CDC* dc, CRect rect)
{
    dc->FillSolidRect(rect, m_backColor);
    // This has to be the font that MeasureTabText uses, or the texts wouldn't fit the widths.
    CContextObjHandler font(dc, m_tabFont.GetSafeHandle() ? &m_tabFont : &theme::GetDefaultFont());
    for (int index = m_firstVisible; index < m_firstVisible + m_visibleCount; ++index) {
        if (CRect tab = GetTabRect(index); !tab.IsRectEmpty())
            DrawTab(dc, index, tab);
    }
}

void CQOTabCtrl::DrawTab(CDC* dc, int index, const CRect& rect)
{
    auto& colors = GetControlColors(m_colorStyle);
    bool isSelected = index == m_selected;
    dc->FillSolidRect(rect, isSelected ? colors.face : colors.track);
    dc->Draw3dRect(rect, colors.border, colors.border);
    CColorText color(dc, isSelected ? colors.text : colors.dimText);
    int mode = dc->SetBkMode(TRANSPARENT);
    CRect text = rect;
    text.DeflateRect(2, 0);
    dc->DrawText(m_tabs[index].text, text, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
    dc->SetBkMode(mode);
}

void CQOTabCtrl::Paint(CDC& dc)
{
    CRect client, list;
    GetClientRect(client);
    if (client.IsRectEmpty())
        return;
    GetTabListRect(list);
    dc.FillSolidRect(client, m_backColor);
    if (!m_tabs.empty())
        DrawTabList(&dc, list);
}

void CQOTabCtrl::OnPaint()
{
    CPaintDC dc(this);
    Paint(dc);
}

LRESULT CQOTabCtrl::OnPrintClient(WPARAM wParam, LPARAM)
{
    if (auto* dc = CDC::FromHandle(reinterpret_cast<HDC>(wParam)))
        Paint(*dc);
    return 0;
}

void CQOTabCtrl::PrintToDC(CDC* dc)
{
    if (!dc)
        return;
    Paint(*dc);
    PrintingScrollControl(dc, !dc->IsPrinting()); // paper has nothing to press
}

void CQOTabCtrl::PrintingScrollControl(CDC* dc, BOOL isShown)
{
    if (!dc || !isShown)
        return;
    for (auto* button : { &m_previousButton, &m_menuButton, &m_nextButton, &m_rotationButton }) {
        if (!button->GetSafeHwnd() || !button->IsWindowVisible())
            continue;
        CRect place;
        button->GetWindowRect(place);
        ScreenToClient(place);
        auto origin = dc->GetWindowOrg();
        // Each button draws itself from its own 0, 0. For a button at 200 the origin moves from 0
        // to -200, so its left edge lands at 200. The origin is put back afterwards for the next
        // button and the caller.
        dc->SetWindowOrg(origin.x - place.left, origin.y - place.top);
        button->SendMessage(WM_PRINTCLIENT, reinterpret_cast<WPARAM>(dc->GetSafeHdc()), PRF_CLIENT);
        dc->SetWindowOrg(origin.x, origin.y);
    }
}

// ---- Input ------------------------------------------------------------------------------------------------------

void CQOTabCtrl::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    RecalcTabLayout();
}

void CQOTabCtrl::OnLButtonDown(UINT, CPoint point)
{
    CRect tab;
    SetCurSel(HitTestTab(point, tab), TRUE);
}

void CQOTabCtrl::OnMenuButton()
{
    CMenu menu;
    menu.CreatePopupMenu();
    for (int index = 0; index < GetTabCount(); ++index) {
        CString text;
        GetMenuText(index, text);
        // TrackPopupMenu returns 0 when nothing is chosen, so the commands start at 1 and tab 0 is
        // command 1.
        menu.AppendMenu(index == m_selected ? MF_CHECKED : 0, static_cast<UINT_PTR>(index) + 1, EscapeMenuText(text));
    }
    CRect button;
    m_menuButton.GetWindowRect(button);
    WindowGuard guard(this);
    auto chosen = CXTPCommandBars::TrackPopupMenu(&menu, TPM_RETURNCMD, button.left, button.bottom, this, button);
    // Messages are handled while the menu is open, and the strip may be destroyed meanwhile. The
    // guard is asked before any member is touched.
    if (guard && chosen)
        SetCurSel(static_cast<int>(chosen) - 1, TRUE);
}

void CQOTabCtrl::GetMenuText(int index, CString& text)
{
    text = m_tabs[index].text;
}

void CQOTabCtrl::GetToolTipText(int index, CString& text)
{
    auto& tab = m_tabs[index];
    if (GetTabRect(index).Width() < tab.width)
        text = tab.text;
}

INT_PTR CQOTabCtrl::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    // The subclasses' operations ask for the object as it is, and change nothing.
    auto* self = const_cast<CQOTabCtrl*>(this);
    CRect tab;
    int index = self->HitTestTab(point, tab);
    CString text;
    if (index >= 0)
        self->GetToolTipText(index, text);
    if (text.IsEmpty())
        return -1;
    CXTPToolTipContext::FillInToolInfo(info, this, tab, index + 1, text);
    // Each tab has an id of its own, so the tip changes when the mouse goes from one tab to the
    // next. -1 means no tip here.
    return index + 1;
}
