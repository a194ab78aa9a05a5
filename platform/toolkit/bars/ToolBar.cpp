/*
 * Lays out, paints and tracks a tool bar, and finds the bar that answers menu keys. LayOut is the
 * centre: it measures the controls and, when asked to place them, gives them rectangles and hides
 * those without room behind a chevron. PlaceControls runs it for the window's present size, while
 * OnRecalcLayout leaves managed bars to their command bars. The chevron is not in the control
 * list, so drawing, hit testing and the search for an open pop-up each consider it separately.
 */
#include "platform/toolkit/bars/ToolBar.h"

#include "platform/toolkit/bars/BarLayout.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/ControlPopup.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/popup/MenuTracker.h"
#include "platform/win/dispatch.h"

IMPLEMENT_DYNCREATE(CXTPToolBar, CXTPCommandBar)
IMPLEMENT_DYNCREATE(CXTPMenuBar, CXTPToolBar)

BEGIN_MESSAGE_MAP(CXTPToolBar, CXTPCommandBar)
ON_WM_SIZE()
ON_WM_LBUTTONDOWN()
ON_WM_RBUTTONDOWN()
ON_WM_SETCURSOR()
END_MESSAGE_MAP()

namespace {

constexpr int OverflowWidth = 13;
constexpr int FieldGap = 3; // beside fields, whose frames are always seen

bool IsField(CXTPControl* control)
{
    return control->GetType() == xtpControlComboBox || control->GetType() == xtpControlEdit;
}

// The chevron at the end of a bar.
class OverflowControl : public CXTPControlPopup {
public:
    // OnToolHitTest recognises the chevron by this ID.
    OverflowControl() { SetID(XTP_ID_OVERFLOW); }

    BOOL OnSetPopup(BOOL open) override
    {
        // The cast holds because LayOut, which makes this control, sets a tool bar as its parent.
        auto* bar = static_cast<CXTPToolBar*>(GetParent());
        if (!open || !bar)
            return TRUE;
        // Filled afresh at each opening, since the controls that find no room change with the
        // bar's size.
        GetPopupBar()->GetControls()->RemoveAll();
        if (auto* bars = bar->GetCommandBars())
            bars->FillOverflowPopup(bar, GetPopupBar());
        else
            AddOverflowControls(*bar, *GetPopupBar());
        return TRUE;
    }

    void Draw(CDC* dc) override
    {
        auto* painter = GetPaintManager();
        CRect rect = GetRect();
        if (GetSelected() || IsPoppedUp())
            painter->DrawControlEntry(dc, this);
        auto color = painter->GetColor(xtpColorBarText);
        bool isVertical = GetParent()->IsVertical();
        // Two small arrow heads.
        CPoint at { rect.left + (rect.Width() - 7) / 2, rect.top + (rect.Height() - 7) / 2 };
        for (int part = 0; part < 2; ++part) {
            for (int i = 0; i < 5; ++i) {
                // Runs 0, 1, 2, 1, 0, which puts the point of the head in its middle line.
                int depth = i < 3 ? i : 4 - i;
                if (isVertical)
                    dc->FillSolidRect(at.x + 1 + i, at.y + part * 4 + depth, 1, 2, color);
                else
                    dc->FillSolidRect(at.x + part * 4 + depth, at.y + 1 + i, 2, 1, color);
            }
        }
    }
};

}

CXTPToolBar::CXTPToolBar() = default;

CXTPToolBar::~CXTPToolBar()
{
    menu_tracker::Forget(this);
    // Freed while the bar still stands, as the overflow control points back to it.
    m_overflow.reset();
}

BOOL CXTPToolBar::CreateToolBar(DWORD style, CWnd* parent, UINT id)
{
    SetBarID(id);
    m_isVisible = (style & WS_VISIBLE) != 0;
    auto* name = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW));
    // The upper half of the style holds the general window styles; only that half is passed on.
    if (!CreateEx(0, name, GetTitle(), (style & 0xFFFF0000u) | WS_CHILD | WS_CLIPCHILDREN, CRect(), parent, id))
        return FALSE;
    EnableToolTips();
    // Controls may have been added before the window existed. A hosted window can become a child
    // of this bar only now, because its OnAdded does nothing while the bar has no handle.
    for (auto* control : *GetControls())
        control->OnAdded();
    return TRUE;
}

void CXTPToolBar::SetVisible(BOOL visible)
{
    if (m_isVisible == visible)
        return;
    m_isVisible = visible;
    if (!m_hWnd)
        return;
    // The command bars handle the change for a bar they manage; a bar on its own just shows or
    // hides its window.
    if (m_isManaged && m_bars)
        m_bars->OnBarVisibilityChanged(this);
    else
        ShowWindow(visible ? SW_SHOWNA : SW_HIDE);
}

void CXTPToolBar::SetDockingFlags(DWORD flags)
{
    m_dockingFlags = flags;
    DelayLayout();
}

void CXTPToolBar::Float(const CRect& onScreen)
{
    if (m_bars)
        m_bars->FloatCommandBar(this, onScreen);
}

void CXTPToolBar::Copy(const CXTPCommandBar* source)
{
    CXTPCommandBar::Copy(source);
    // The cast away from const only serves the macro; the source is not changed. From a source
    // that is no tool bar, just the base part is copied.
    auto* bar = DYNAMIC_DOWNCAST(CXTPToolBar, const_cast<CXTPCommandBar*>(source));
    if (!bar)
        return;
    m_isCloseable = bar->m_isCloseable;
    m_isCustomizable = bar->m_isCustomizable;
    m_hasContextMenu = bar->m_hasContextMenu;
    m_dockingFlags = bar->m_dockingFlags;
}

// ---- Layout -----------------------------------------------------------------------------------------------------

CRect CXTPToolBar::GetToolBarBorder()
{
    return GetPaintManager()->GetCommandBarBorders(this);
}

CRect CXTPToolBar::GetGripperRect() const
{
    auto* self = const_cast<CXTPToolBar*>(this);
    // The rectangle is empty without command bars or docking, so the mouse handlers that test it
    // need no further check.
    if (!IsDocked() || !m_bars || !m_bars->IsDockingEnabled())
        return {};
    CClientDC dc(self);
    // With FALSE the painter is asked for the size; DrawCommandBar passes TRUE to paint.
    auto size = GetPaintManager()->DrawCommandBarGripper(&dc, self, FALSE);
    CXTPClientRect client(this);
    if (!size.cx && !size.cy)
        return {};
    return IsVertical() ? CRect(0, 0, client.right, size.cy) : CRect(0, 0, size.cx, client.bottom);
}

// Arranges the controls in `room` pixels along the bar and returns the size the bar needs. Lengths
// run along the row and thicknesses across it, so one body serves both orientations. Without
// `places` it only measures: no rectangle, hide flag or row mark is changed.
CSize CXTPToolBar::LayOut(int room, BOOL isVertical, bool places)
{
    // What is hidden and shown here needs no further layout.
    bool wasDue = std::exchange(m_isLayoutDue, true);
    // Before the window exists the screen's device context serves for measuring.
    CClientDC dc(m_hWnd ? this : nullptr);
    auto* painter = GetPaintManager();
    CRect border = GetToolBarBorder();
    bool hasGripper = IsDocked() && m_bars && m_bars->IsDockingEnabled();
    CSize grip = hasGripper ? painter->DrawCommandBarGripper(&dc, this, FALSE) : CSize();

    // Along the row and across it.
    auto along = [isVertical](SIZE size) -> int { return isVertical ? size.cy : size.cx; };
    auto across = [isVertical](SIZE size) -> int { return isVertical ? size.cx : size.cy; };
    int start = (isVertical ? border.top : border.left) + along(grip);
    int end = isVertical ? border.bottom : border.right;
    int near = isVertical ? border.left : border.top;
    int far = isVertical ? border.right : border.bottom;

    struct Item {
        CXTPControl* control;
        int length;
        int thickness;
        int gap;
    };
    std::vector<Item> items;
    int total = 0, stretched = 0;
    for (auto* control : *GetControls()) {
        control->OnCalcDynamicSize(isVertical ? xtpLayoutVertical : 0);
        // The no-room bit comes from an earlier layout and must not exclude a control here, or one
        // that was once pushed out could never return. Any other hide flag takes the control out
        // of the layout.
        if (control->GetHideFlags() & ~xtpHideNoRoom) {
            if (places)
                control->SetRect({});
            continue;
        }
        auto size = control->GetSize(&dc);
        // The first control has no gap, a group start gets the separator's length, and otherwise
        // there is a gap only next to a field.
        int gap = items.empty()        ? 0
            : control->GetBeginGroup() ? along(painter->DrawCommandBarSeparator(&dc, this, control, FALSE))
            : IsField(control) || IsField(items.back().control) ? FieldGap
                                                                : 0;
        items.push_back({ control, along(size), across(size), gap });
        total += items.back().length + gap;
        stretched += (control->GetFlags() & xtpControlStretched) != 0;
    }

    // In a room of 200 with a start of 10 and an end of 2, 188 pixels are free.
    int free = room - start - end;
    std::size_t shown = items.size();
    // Only docked or fixed bars with this flag push controls out; the others wrap into rows below.
    bool overflows = total > free && m_dockingFlags & xtpDockHideWrap && !IsFloating();
    if (overflows) {
        // The chevron's room is set aside first. With 100 free and lengths of 40, 40 and 30
        // without gaps, 13 + 40 + 40 = 93 fits and the third does not, so `shown` becomes 2.
        int used = OverflowWidth;
        shown = 0;
        // Stops at the first control that does not fit, so a narrower one behind it cannot jump
        // ahead.
        while (shown < items.size() && used + items[shown].length + items[shown].gap <= free)
            used += items[shown].length + items[shown].gap, ++shown;
    }
    // The rest is shared equally: 100 spare pixels for three stretched controls give 33 each, and
    // one stays unused. In a room of 32000 or more nothing stretches, or the bar would report that
    // whole length as its need.
    int spare = stretched && total < free && room < 32000 ? (free - total) / stretched : 0;

    // Rows, when the bar may wrap.
    int position = start, longest = start, rowStart = near, rowThickness = across(GetButtonSize());
    std::vector<std::pair<CXTPControl*, CRect>> rects;
    // Runs once a row's thickness is final: at each break and after the last control.
    auto finishRow = [&](std::size_t first) {
        // Lower controls stand in the middle of the row.
        for (; first < rects.size(); ++first) {
            auto& rect = rects[first].second;
            // In a row 30 thick, a control of 22 moves by 4.
            int offset = (rowThickness - (isVertical ? rect.Width() : rect.Height())) / 2;
            rect.OffsetRect(isVertical ? offset : 0, isVertical ? 0 : offset);
        }
    };
    std::size_t rowFirst = 0;
    for (std::size_t i = 0; i < shown; ++i) {
        auto& item = items[i];
        int length = item.length + (item.control->GetFlags() & xtpControlStretched ? spare : 0);
        bool isFirst = rects.size() == rowFirst;
        // The first control of a row stays even when it is too long, so no row is left empty.
        if (!isFirst && position + item.gap + length > room - end) {
            // Hands the finished row's first index to finishRow and makes the next rectangle the
            // first of the new row.
            finishRow(std::exchange(rowFirst, rects.size()));
            // One pixel separates the rows.
            rowStart += rowThickness + 1;
            rowThickness = across(GetButtonSize());
            position = start;
            isFirst = true;
        }
        // The gap, and with it a separator's room, falls away at the start of a row.
        position += isFirst ? 0 : item.gap;
        rowThickness = std::max(rowThickness, item.thickness);
        CRect rect = isVertical ? CRect(rowStart, position, rowStart + item.thickness, position + length)
                                : CRect(position, rowStart, position + length, rowStart + item.thickness);
        rects.push_back({ item.control, rect });
        if (places)
            item.control->m_isFirstInRow = isFirst;
        position += length;
        longest = std::max(longest, position);
    }
    finishRow(rowFirst);
    if (overflows)
        longest += OverflowWidth;
    int thickness = rowStart + rowThickness + far;
    CSize size = isVertical ? CSize(thickness, longest + end) : CSize(longest + end, thickness);

    if (places) {
        // The window may be thicker than the bar needs.
        CXTPClientRect client(this);
        // Centres the rows: a client area 40 high around a bar that needs 30 shifts them by 5.
        int extra = std::max(0, (isVertical ? client.Width() : client.Height()) - thickness) / 2;
        int rightmost = room - end - (overflows ? OverflowWidth : 0);
        // Walks back from the last control and stops at the first without the flag, so only an
        // unbroken run at the end is moved. From a far edge of 200, a last control of 20 goes to
        // 180 and one of 30 before it to 150, without gaps.
        for (auto item = rects.rbegin(); item != rects.rend() && item->first->GetFlags() & xtpControlRightAlign;
            ++item) {
            int length = isVertical ? item->second.Height() : item->second.Width();
            rightmost -= length;
            item->second.MoveToXY(
                isVertical ? item->second.left : rightmost, isVertical ? rightmost : item->second.top);
        }
        for (auto& [control, rect] : rects) {
            rect.OffsetRect(isVertical ? extra : 0, isVertical ? 0 : extra);
            if (control->GetHideFlags() & xtpHideNoRoom)
                control->SetHideFlags(control->GetHideFlags() & ~xtpHideNoRoom);
            control->SetRect(rect);
        }
        // Everything from `shown` on found no room. The flag hides it, and the empty rectangle
        // keeps it from being hit at its old place.
        for (std::size_t i = shown; i < items.size(); ++i) {
            auto* control = items[i].control;
            if (!(control->GetHideFlags() & xtpHideNoRoom))
                control->SetHideFlags(control->GetHideFlags() | xtpHideNoRoom);
            control->SetRect({});
        }
        // Made at the first overflow and then kept. Later layouts without overflow give it an
        // empty rectangle, which DrawCommandBar and HitTest pass over.
        if (overflows && !m_overflow) {
            m_overflow = std::make_unique<OverflowControl>();
            m_overflow->m_parent = this;
        }
        if (m_overflow) {
            CRect last = isVertical ? CRect(1, client.bottom - OverflowWidth, client.right - 1, client.bottom - 1)
                                    : CRect(client.right - OverflowWidth, 1, client.right - 1, client.bottom - 1);
            m_overflow->SetRect(overflows ? last : CRect());
        }
    }
    // Restored and not cleared, so a layout that was due before this call stays due.
    m_isLayoutDue = wasDue;
    return size;
}

void CXTPToolBar::PlaceControls()
{
    if (!m_hWnd)
        return;
    // The old rectangles are compared with the new ones, so a layout that moves nothing causes no
    // repaint.
    std::vector<CRect> before;
    for (auto* control : *GetControls())
        before.push_back(control->GetRect());
    CXTPClientRect client(this);
    LayOut(IsVertical() ? client.Height() : client.Width(), IsVertical(), true);
    bool isSame = std::ranges::equal(
        *GetControls(), before, [](auto* control, auto& rect) { return control->GetRect() == rect; });
    if (!isSame)
        Invalidate(FALSE);
}

void CXTPToolBar::OnRecalcLayout()
{
    Invalidate(FALSE);
    // A managed bar's size can affect its neighbours, so its command bars do a delayed layout; any
    // other bar places its controls at once.
    if (m_isManaged && m_bars)
        m_bars->DelayLayout();
    else
        PlaceControls();
}

void CXTPToolBar::OnSize(UINT, int, int)
{
    PlaceControls();
    // PlaceControls compares only the listed controls, but the chevron and the borders follow the
    // window's edges too, so the whole bar is repainted.
    Invalidate(FALSE);
}

void CXTPToolBar::DrawCommandBar(CDC* dc, const CRect& clip)
{
    CXTPCommandBar::DrawCommandBar(dc, clip);
    if (!GetGripperRect().IsRectEmpty())
        GetPaintManager()->DrawCommandBarGripper(dc, this, TRUE);
    if (m_overflow && !m_overflow->GetRect().IsRectEmpty())
        m_overflow->Draw(dc);
}

// ---- The mouse and keys -----------------------------------------------------------------------------------------

CXTPControl* CXTPToolBar::HitTest(CPoint point) const
{
    // Asked first, because the list of controls does not contain the chevron.
    return m_overflow && m_overflow->GetRect().PtInRect(point) ? m_overflow.get() : CXTPCommandBar::HitTest(point);
}

CXTPControl* CXTPToolBar::GetPoppedUp() const
{
    return m_overflow && m_overflow->IsPoppedUp() ? m_overflow.get() : CXTPCommandBar::GetPoppedUp();
}

void CXTPToolBar::OnLButtonDown(UINT flags, CPoint point)
{
    if (GetGripperRect().PtInRect(point))
        m_bars->BeginDrag(this, point);
    else
        CXTPCommandBar::OnLButtonDown(flags, point);
}

void CXTPToolBar::OnRButtonDown(UINT, CPoint point)
{
    if (!m_hasContextMenu || !m_bars)
        return;
    ClientToScreen(&point);
    m_bars->ShowContextMenu(this, point);
}

BOOL CXTPToolBar::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    // The message can also come up from a hosted child window, which keeps its own cursor.
    if (window != this || !GetGripperRect().PtInRect(point))
        return CXTPCommandBar::OnSetCursor(window, hitTest, message);
    SetCursor(LoadCursor(IDC_SIZEALL));
    return TRUE;
}

INT_PTR CXTPToolBar::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    auto* control = HitTest(point);
    // A result of -1 means there is no tool here, so the chevron shows no tooltip.
    return control && control->GetID() == XTP_ID_OVERFLOW ? -1 : CXTPCommandBar::OnToolHitTest(point, info);
}

// Handles keys only while the bar is tracked, and then takes them all, even when nothing is
// selected. Keys other than left, right and escape click the selected control.
int CXTPToolBar::ProcessSpecialKey(XTPSpecialKey key)
{
    if (!IsTrackingMode())
        return xtpKeyIgnored;
    auto* selected = GetSelected();
    switch (key) {
    case xtpKeyLeft:
    case xtpKeyRight:
        SelectNext(key == xtpKeyRight ? 1 : -1);
        break;
    case xtpKeyEscape:
        SetTrackingMode(FALSE);
        break;
    default:
        if (selected) {
            // The click may run a command that removes the control; this keeps it alive until the
            // call returns.
            CXTPControlCall call(selected);
            selected->OnClick(TRUE);
        }
    }
    return xtpKeyTaken;
}

// ---- The menu bar -----------------------------------------------------------------------------------------------

// While the menu bar is hidden, its keys reach the first tool bar that has menus by name.
static CXTPCommandBar* FindBarOfMenus(CXTPMenuBar& menuBar)
{
    if (menuBar.IsVisible())
        return &menuBar;
    auto isMenu = [](CXTPControl* control) {
        return control->GetType() == xtpControlPopup && control->GetStyle() == xtpButtonCaption;
    };
    auto* bars = menuBar.GetCommandBars();
    for (int index = 0; bars && index < bars->GetCount(); ++index) {
        auto* bar = bars->GetAt(index);
        // The first visible bar in the list's order wins.
        if (bar->IsVisible() && std::any_of(bar->GetControls()->begin(), bar->GetControls()->end(), isMenu))
            return bar;
    }
    return nullptr;
}

CXTPMenuBar::CXTPMenuBar()
{
    SetDockingFlags(xtpDockStretched);
}

BOOL CXTPMenuBar::TranslateMenuKey(MSG* message)
{
    auto* bar = FindBarOfMenus(*this);
    if (!bar || !bar->IsWindowVisible())
        return FALSE;
    // This starts tracking without clicking a control, whereas a letter with Alt, below, clicks
    // its control at once.
    if (AsksForMenu(message->message, message->wParam)) {
        bar->SetTrackingMode(TRUE);
        bar->SelectNext(1);
        return TRUE;
    }
    if (message->message != WM_SYSKEYDOWN)
        return FALSE;
    // The typed character is preferred; when it is a space, a control character or nothing, the
    // mnemonic is derived from the key code.
    auto character = message->typed > ' ' ? message->typed : GetMnemonicOf(static_cast<UINT>(message->wParam));
    // WM_SYSKEYDOWN also arrives without Alt, for instance when no window has the focus, so the
    // state of the Alt key is tested as well.
    auto* control = GetKeyState(VK_MENU) < 0 && character ? bar->FindMnemonic(character) : nullptr;
    if (!control)
        return FALSE;
    bar->SetSelected(control, TRUE);
    // OnClick may remove the control, so it is held until the click is done.
    CXTPControlCall call(control);
    control->OnClick(TRUE);
    return TRUE;
}

int CXTPMenuBar::OnHookKeyDown(UINT key, LPARAM lParam)
{
    // A nonzero result means the tool bar's handling has dealt with the key. Only what it leaves
    // is tried as a mnemonic, here without asking for Alt.
    if (int result = CXTPToolBar::OnHookKeyDown(key, lParam))
        return result;
    if (auto* control = FindMnemonic(GetMnemonicOf(key))) {
        SetSelected(control, TRUE);
        CXTPControlCall call(control);
        control->OnClick(TRUE);
        return xtpKeyTaken;
    }
    return xtpKeyIgnored;
}
