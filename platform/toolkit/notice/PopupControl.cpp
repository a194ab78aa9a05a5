/*
 * Shows a notice as a topmost window that fades in, waits, fades out and keeps out of the way of
 * other windows. Show creates the window and leads through OnExpanding, GiveWay and the fade timer
 * to OnShow, which starts the waiting time; Close leads through OnCollapsing to HideNow. Meanwhile
 * GiveWay runs on a clock and whenever other windows move, and asks FindPlace where the notice may
 * stand. Items are painted in the order added and hit in reverse. State changes and clicks are
 * sent to the owner, which may delete the object during the call, so such calls come last in their
 * methods.
 */
#include "platform/toolkit/notice/PopupControl.h"

#include "platform/gdi/icon.h"
#include "platform/gdi/readable.h"
#include "platform/gdi/shade.h"
#include "platform/text/time.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/core/ImageManager.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "platform/win/adapt.h"
#include "platform/win/hand.h"
#include "platform/win/moves.h"

IMPLEMENT_DYNAMIC(CXTPPopupItem, CObject)
IMPLEMENT_DYNCREATE(CXTPPopupPaintManager, CObject)
IMPLEMENT_DYNCREATE(CXTPPopupControl, CWnd)

BEGIN_MESSAGE_MAP(CXTPPopupControl, CWnd)
ON_WM_PAINT()
ON_WM_TIMER()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_CAPTURECHANGED()
ON_WM_SETCURSOR()
ON_MESSAGE(WM_OTHERSMOVED, OnOthersMoved)
ON_MESSAGE(WM_DISPLAYCHANGE, OnOthersMoved)
END_MESSAGE_MAP()

namespace {

enum : UINT_PTR { FadeTimer = 1, PopupShowTimer, ClockTimer };
constexpr UINT FadeStepMs = 20;
constexpr UINT ClockMs = 1000;
constexpr int PointerRoom = 40; // what the mouse is at work on
constexpr UINT StayMs = 1000; // longer while the mouse is over it
// In pixels on either axis. A press that moves less isn't a drag and leaves the notice where it
// is.
constexpr int DragSlack = 4;

// On the screen of its lower edge, which stays when it grows.
CRect MoveOnScreen(const CRect& place)
{
    auto area = CXTPDrawHelpers::GetWorkArea(CRect(place.left, place.bottom - 1, place.right, place.bottom));
    // The lower limit is applied last, so a notice larger than the area keeps its left and top
    // edges inside. In an area from 0 to 1920, one 170 wide at 1800 moves to 1750.
    CPoint corner(std::max(area.left, std::min(place.left, area.right - place.Width())),
        std::max(area.top, std::min(place.top, area.bottom - place.Height())));
    return { corner, place.Size() };
}

}

// ---- Items ------------------------------------------------------------------------------------------------------

CFont* CXTPPopupItem::GetFont()
{
    // An item that isn't in a notice yet has no paint manager to ask and uses the default font. A
    // height calculated before AddItem may therefore differ, unless the item has its own font.
    return m_font ? m_font.get() : m_control ? m_control->GetPaintManager()->GetTextFont() : &theme::GetDefaultFont();
}

void CXTPPopupItem::SetTextFont(const LOGFONT& font)
{
    m_font = std::make_unique<CFont>();
    m_font->CreateFontIndirect(font);
}

void CXTPPopupItem::SetBold(BOOL isBold)
{
    // Starts from the font in use and changes only the weight. The item then has a font of its own
    // and no longer follows the paint manager's.
    LOGFONT font;
    GetFont()->GetLogFont(&font);
    font.lfWeight = isBold ? FW_BOLD : FW_NORMAL;
    SetTextFont(font);
}

// Measures with the present text, font, format and width, so these must be set first. Only the
// bottom edge changes.
void CXTPPopupItem::CalculateHeight()
{
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, GetFont());
    CRect needed { 0, 0, m_rect.Width(), 0 };
    dc.DrawText(m_text, needed, m_format | DT_CALCRECT);
    m_rect.bottom = m_rect.top + needed.Height();
}

// ---- Look -------------------------------------------------------------------------------------------------------

CFont* CXTPPopupPaintManager::GetTextFont()
{
    return XTPPaintManager()->GetRegularFont();
}

void CXTPPopupPaintManager::DrawBackground(CDC* dc, const CRect& rect)
{
    constexpr int BandHeight = 4;
    auto border = theme::Adapt(theme::StrongBorder);
    dc->FillSolidRect(rect, theme::Adapt(theme::Face));
    dc->Draw3dRect(rect, border, border);
    // Drawn last, so that it covers the upper border.
    dc->FillSolidRect(rect.left, rect.top, rect.Width(), BandHeight, theme::Accent);
}

void CXTPPopupPaintManager::DrawItem(CDC* dc, CXTPPopupItem* item, BOOL isHot, BOOL isPressed)
{
    CRect rect = item->m_rect;
    switch (item->m_kind) {
    case CXTPPopupItem::Kind::Fill: {
        auto ground = theme::AdaptGround(item->m_color);
        // The item's own border goes with its own colour. Once the theme has changed the ground,
        // the border comes from the theme as well.
        auto border = ground == item->m_color ? item->m_border : theme::Adapt(theme::Border);
        dc->FillSolidRect(rect, ground);
        dc->Draw3dRect(rect, border, border);
        break;
    }
    case CXTPPopupItem::Kind::Icon: {
        CRect place { rect.TopLeft(), item->m_iconSize };
        if (item->m_isButton && isHot) {
            CRect frame = place;
            frame.InflateRect(2, 2);
            XTPPaintManager()->DrawRectangle(dc, frame, 1, isPressed, TRUE, 0, FALSE, xtpBarTypeNormal, xtpBarTop);
        }
        if (!item->m_icon)
            break;
        // The lightened picture goes into a local copy and not into the item's icon, which may be
        // painted on a light ground next time. The ground is read from the DC at the item's
        // corner, so a fill must be added before the icon or text that lies on it.
        auto icon = *item->m_icon;
        if (IsDark(GetGroundAt(*dc, place.TopLeft())))
            icon.picture = Lighten(icon.picture);
        dc->DrawIconEx(place.left, place.top, &icon, place.Width(), place.Height());
        break;
    }
    case CXTPPopupItem::Kind::Text: {
        CContextObjHandler font(dc, item->GetFont());
        CColorText color(dc, theme::AdaptText(item->m_color, GetGroundAt(*dc, rect.TopLeft())));
        dc->SetBkMode(TRANSPARENT);
        dc->DrawText(item->m_text, rect, item->m_format);
        if (!isHot || !item->m_isClickable)
            break;
        // DT_CALCRECT gives the size of the text but not where its alignment puts it, so that is
        // worked out here for the underline. Centred text 40 wide in a rectangle from 10 to 110
        // starts at 10 + (100 - 40) / 2 = 40.
        CRect drawn = rect;
        dc->DrawText(item->m_text, drawn, item->m_format | DT_CALCRECT);
        CSize size = drawn.Size();
        int left = item->m_format & DT_CENTER ? rect.left + (rect.Width() - size.cx) / 2
            : item->m_format & DT_RIGHT       ? rect.right - size.cx
                                              : rect.left;
        int top = item->m_format & DT_VCENTER ? rect.top + (rect.Height() - size.cy) / 2 : rect.top;
        dc->FillSolidRect(left, top + size.cy - 1, size.cx, 1, item->m_color);
        break;
    }
    }
}

// ---- The notice -------------------------------------------------------------------------------------------------

CXTPPopupControl::CXTPPopupControl()
    : m_paintManager(std::make_unique<CXTPPopupPaintManager>())
{
}

// Takes the window down without passing through HideNow, so the owner gets no message about a
// closed state.
CXTPPopupControl::~CXTPPopupControl()
{
    if (m_hWnd)
        DestroyWindow();
}

// Takes ownership. The pointer returned stays valid until RemoveAllItems or the end of the notice.
// The link to the control lets the item find the common font.
CXTPPopupItem* CXTPPopupControl::AddItem(CXTPPopupItem* item)
{
    item->m_control = this;
    m_items.emplace_back(item);
    if (m_hWnd)
        Invalidate(FALSE);
    return item;
}

void CXTPPopupControl::RemoveAllItems()
{
    // Both point into the list and would dangle once it is cleared.
    m_hot = m_pressed = nullptr;
    m_items.clear();
}

CXTPPopupItem* CXTPPopupControl::GetItem(int index) const
{
    return index >= 0 && index < GetItemCount() ? m_items[index].get() : nullptr;
}

// Gives the first match in the order added. Items without an ID have 0, so looking for 0 finds the
// first of those.
CXTPPopupItem* CXTPPopupControl::FindItem(int id) const
{
    auto found = std::find_if(m_items.begin(), m_items.end(), [id](auto& item) { return item->GetID() == id; });
    return found == m_items.end() ? nullptr : found->get();
}

void CXTPPopupControl::SetPaintManager(CXTPPopupPaintManager* manager)
{
    // Null brings back the standard look, so there is a paint manager at all times.
    m_paintManager.reset(manager ? manager : new CXTPPopupPaintManager);
    if (m_hWnd)
        Invalidate(FALSE);
}

BOOL CXTPPopupControl::Create(CWnd* owner, const CRect& place)
{
    // Created without WS_VISIBLE: GiveWay shows it once it has a place. WS_EX_NOACTIVATE keeps a
    // click from taking the focus away from the user's work.
    return CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, AfxRegisterWndClass(0, LoadCursor(IDC_ARROW)),
        "", WS_POPUP | WS_CLIPCHILDREN, place.left, place.top, place.Width(), place.Height(), HandleOf(owner), nullptr);
}

BOOL CXTPPopupControl::DestroyWindow()
{
    // The rectangle has to be read while the window still exists.
    if (IsWindowVisible() && m_state != xtpPopupCollapsing) // one that fades is seen to go
        NoteUncovered(CXTPWindowRect(this));
    return CWnd::DestroyWindow();
}

BOOL CXTPPopupControl::Show(CWnd* owner)
{
    // Set first, since the search for a place and the messages to the owner need it. OnExpanding
    // comes last because it may notify the owner.
    m_owner = HandleOf(owner);
    if (!m_hWnd && !Create(owner, { CPoint(), m_size }))
        return FALSE;
    SetTimer(ClockTimer, ClockMs);
    AwaitMoves(m_hWnd);
    OnExpanding();
    return TRUE;
}

bool CXTPPopupControl::HasPointer() const
{
    POINT pointer;
    ::GetCursorPos(&pointer);
    return IsWindowVisible() && CXTPWindowRect(this).PtInRect(pointer);
}

CRect CXTPPopupControl::GetArea() const
{
    return m_area.IsRectEmpty() ? CXTPDrawHelpers::GetWorkArea(CWnd::FromHandle(m_owner)) : m_area;
}

bool CXTPPopupControl::HasRoom() const
{
    // Other notices don't count here, only what keeps clear.
    return PlacePopup(m_size, GetArea(), ListKeptClear(this)).has_value();
}

// Tries in turn: the present place while the pointer is on it, the chosen corner, the present
// place if nothing relevant has changed, a corner free of everything, one over other notices, and
// for an urgent notice the place that hides least. Without a result the notice has to hide.
std::optional<CRect> CXTPPopupControl::FindPlace()
{
    if (AreNoticesHidden())
        return {};
    // Corners are lower right ones: with a size of 170 by 130, (1920, 1040) gives a rectangle from
    // (1750, 910).
    auto at = [this](CPoint corner) { return CRect(CPoint(corner.x - m_size.cx, corner.y - m_size.cy), m_size); };
    const auto keptClear = ListKeptClear(this);
    auto covered = keptClear;
    auto isFree = [&](const CRect& place) {
        return std::ranges::none_of(covered, [&](auto& other) { return CRect().IntersectRect(place, other); });
    };
    auto all = ListPopups(*this);
    auto inTheWay = keptClear;
    // It doesn't move each time that another notice comes or goes beside it.
    std::erase_if(inTheWay, [&](auto& other) { return std::ranges::count(all, other) > 0; });
    if (m_isUrgent)
        inTheWay.push_back(GetPlaceInUse());
    CXTPWindowRect current(this);
    // An urgent notice may stand on something that keeps clear. It counts as well placed there as
    // long as the obstacles are those it chose by; otherwise it would search again every second.
    bool isBest = isFree(current) || (m_isUrgent && m_gaveWayTo == inTheWay);
    // A new size from SetPopupSize also ends the stay, since the old place may not suit it.
    bool canStay = IsWindowVisible() && current.Size() == m_size && isBest;
    if (canStay && HasPointer())
        return current;
    if (m_corner) {
        if (auto chosen = MoveOnScreen(at(*m_corner)); isFree(chosen))
            return chosen;
    }
    auto area = GetArea();
    bool hangsOver = m_corner && (current & area) != current; // the edge, over which it was dragged
    if (canStay && !hangsOver && (m_gaveWayTo.empty() || m_gaveWayTo == inTheWay))
        return current;

    if (!HasPointer()) {
        POINT pointer;
        ::GetCursorPos(&pointer);
        // Adds a square of 80 by 80 around the pointer. This comes after the chosen corner was
        // tested, so the pointer doesn't drive a notice from there, only from the places searched
        // below.
        covered.emplace_back(pointer.x, pointer.y, pointer.x, pointer.y).InflateRect(PointerRoom, PointerRoom);
    }
    // The search runs twice, first with only the other notices in the way and then with
    // everything. Equal results mean that it gave way to nothing, and the empty list lets it stay.
    // Otherwise the obstacles are remembered, and it searches again when they change. The first
    // search must come before the list is extended.
    auto usualCorner = PlacePopup(m_size, area, all);
    all.insert(all.end(), covered.begin(), covered.end());
    auto corner = PlacePopup(m_size, area, all);
    m_gaveWayTo = corner && corner == usualCorner ? std::vector<CRect>() : inTheWay;
    if (!corner) // rather over another notice than not at all
        corner = PlacePopup(m_size, area, covered);
    if (!corner && m_isUrgent)
        return FindFreestPlace(*this, m_size, area, covered);
    return corner ? std::optional(at(*corner)) : std::nullopt;
}

void CXTPPopupControl::GiveWay()
{
    // The user is holding it, and it must not move away under the mouse.
    if (m_grip)
        return;
    auto place = FindPlace();
    CXTPWindowRect before(this);
    if (IsWindowVisible() && before.Size() != m_size) // it may shrink
        NoteUncovered(before);
    // Placed before it is shown, so it doesn't appear at its old place first. If no place was
    // found it hides, but the clock runs on and tries again.
    if (place && (!IsWindowVisible() || *place != before))
        SetWindowPos(&wndTopMost, place->left, place->top, place->Width(), place->Height(), SWP_NOACTIVATE);
    if (place.has_value() != (IsWindowVisible() != FALSE))
        ShowWindow(place ? SW_SHOWNA : SW_HIDE);
}

void CXTPPopupControl::StartFade(XTPPopupState state)
{
    m_fadeStart = GetTickCount();
    SetTimer(FadeTimer, FadeStepMs);
    // Last, because the owner may delete the object when it hears of the state.
    SetPopupState(state);
}

void CXTPPopupControl::OnExpanding()
{
    bool isFading = m_animation != xtpPopupNoAnimation && m_animateDelay;
    // Must come before GiveWay, which shows the window: a notice that fades in would otherwise
    // flash up at full strength.
    SetLayeredWindowAttributes(0, static_cast<BYTE>(isFading ? 0 : m_alpha), LWA_ALPHA);
    GiveWay();
    if (isFading)
        StartFade(xtpPopupExpanding);
    else
        OnShow();
}

void CXTPPopupControl::OnShow()
{
    // Without a delay no timer starts, and the notice stays until Close is called.
    if (m_showDelay)
        SetTimer(PopupShowTimer, m_showDelay);
    SetPopupState(xtpPopupShown);
}

void CXTPPopupControl::OnCollapsing()
{
    if (m_animation != xtpPopupNoAnimation && m_animateDelay)
        StartFade(xtpPopupCollapsing);
    else
        HideNow();
}

void CXTPPopupControl::Close()
{
    if (!m_hWnd || m_state == xtpPopupCollapsing)
        return;
    // A fade-in may still be running; its timer must not go on into the closing. A second Close
    // during the fade-out has already returned above, so it doesn't start the fade again.
    KillTimer(PopupShowTimer);
    KillTimer(FadeTimer);
    OnCollapsing();
}

void CXTPPopupControl::HideNow()
{
    if (m_hWnd)
        DestroyWindow();
    // The window is gone and the pointers are cleared before the owner hears of it, since it may
    // delete the object in that call.
    m_hot = m_pressed = nullptr;
    SetPopupState(xtpPopupClosed);
}

void CXTPPopupControl::SetPopupState(XTPPopupState state)
{
    // Stored before the owner is told, so GetPopupState already gives the new state there. Setting
    // the same state again sends nothing.
    if (std::exchange(m_state, state) != state)
        Notify(2, reinterpret_cast<LPARAM>(this));
}

void CXTPPopupControl::Notify(int code, LPARAM param)
{
    // SendMessage returns only when the owner has dealt with it, so a clicked item passed along is
    // valid when the call begins. An owner whose window has gone is skipped.
    if (::IsWindow(m_owner))
        ::SendMessage(m_owner, WM_XTP_NOTICE, static_cast<WPARAM>(code), param);
}

void CXTPPopupControl::Fade()
{
    // The unsigned difference stays right when the tick count wraps around. With an alpha of 255
    // and 100 of 500 ms passed, the share is 51: a notice that appears has 51, one that goes has
    // 204.
    DWORD passed = GetTickCount() - m_fadeStart;
    bool isOver = passed >= m_animateDelay;
    int share = isOver ? m_alpha : static_cast<int>(static_cast<std::uint64_t>(m_alpha) * passed / m_animateDelay);
    bool isCollapsing = m_state == xtpPopupCollapsing;
    if (isOver && isCollapsing) {
        HideNow();
        // HideNow may have led to the deletion of this object, so nothing may follow.
        return;
    }
    SetLayeredWindowAttributes(0, static_cast<BYTE>(isCollapsing ? m_alpha - share : share), LWA_ALPHA);
    if (isOver) {
        KillTimer(FadeTimer);
        OnShow();
    }
}

void CXTPPopupControl::OnTimer(UINT_PTR id)
{
    if (id == FadeTimer) {
        Fade();
        return;
    }
    if (id == ClockTimer)
        return GiveWay();
    if (id != PopupShowTimer)
        return;
    // SetTimer with the same ID replaces the running timer. A hidden notice waits its full delay
    // again, while one under the pointer is asked once a second until the pointer has left.
    if (!IsWindowVisible())
        SetTimer(PopupShowTimer, m_showDelay); // nobody has seen it yet
    else if (HasPointer())
        SetTimer(PopupShowTimer, StayMs); // it stays as long as the pointer is on it
    else
        Close();
}

LRESULT CXTPPopupControl::OnOthersMoved(WPARAM, LPARAM)
{
    AwaitMoves(m_hWnd);
    GiveWay();
    return 0;
}

void CXTPPopupControl::OnPaint()
{
    CPaintDC dc(this);
    m_paintManager->DrawBackground(&dc, CXTPClientRect(this));
    // Hot and pressed are found by comparing pointers, so at most one item is drawn as each.
    for (auto& item : m_items)
        m_paintManager->DrawItem(&dc, item.get(), item.get() == m_hot, item.get() == m_pressed);
}

// ---- The mouse --------------------------------------------------------------------------------------------------

// The last one added lies on top.
CXTPPopupItem* CXTPPopupControl::HitTest(CPoint point) const
{
    for (auto item = m_items.rbegin(); item != m_items.rend(); ++item) {
        // An icon is hit where DrawItem paints it, at its own size, whatever its rectangle says.
        // Items that can't be clicked are passed over, so a click on plain text reaches a usable
        // item beneath it.
        CRect rect = (*item)->m_kind == CXTPPopupItem::Kind::Icon
            ? CRect((*item)->m_rect.TopLeft(), (*item)->m_iconSize)
            : (*item)->m_rect;
        if ((*item)->IsUsable() && rect.PtInRect(point))
            return item->get();
    }
    return nullptr;
}

void CXTPPopupControl::OnMouseMove(UINT, CPoint point)
{
    if (m_grip) {
        // Once set it stays set, so going back near the start doesn't end the drag.
        m_isDragged |= std::max(std::abs(point.x - m_grip->x), std::abs(point.y - m_grip->y)) >= DragSlack;
        if (!m_isDragged)
            return;
        // The popup has no frame, so client and window corners coincide: gripped at (20, 10) with
        // the pointer at (520, 310) on the screen, it goes to (500, 300).
        ClientToScreen(&point);
        CSize size = CXTPWindowRect(this).Size();
        SetWindowPos(
            nullptr, point.x - m_grip->x, point.y - m_grip->y, size.cx, size.cy, SWP_NOZORDER | SWP_NOACTIVATE);
        return;
    }
    // One request gives one WM_MOUSELEAVE, so it is renewed with each move.
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    ::TrackMouseEvent(&track);
    auto* hit = HitTest(point);
    if (std::exchange(m_hot, hit) != hit)
        Invalidate(FALSE);
}

void CXTPPopupControl::OnMouseLeave()
{
    if (std::exchange(m_hot, nullptr))
        Invalidate(FALSE);
    GiveWay(); // it stayed for the pointer
}

void CXTPPopupControl::OnLButtonDown(UINT, CPoint point)
{
    m_pressed = HitTest(point);
    // Only the ground between the usable items serves as a grip; a press on such an item is the
    // start of a click.
    if (!m_pressed && m_isMovable)
        m_grip = point;
    // With the capture the release arrives even when the pointer has left the window.
    SetCapture();
    Invalidate(FALSE);
}

void CXTPPopupControl::OnLButtonUp(UINT, CPoint point)
{
    // Taken out before the capture is released, which calls OnCaptureChanged at once and ends a
    // drag there. It is a click only if the button is let go over the item it was pressed on.
    // OnClick comes last, as the owner may delete the object.
    auto* pressed = std::exchange(m_pressed, nullptr);
    if (::GetCapture() == m_hWnd)
        ::ReleaseCapture();
    Invalidate(FALSE);
    if (pressed && HitTest(point) == pressed)
        OnClick(pressed);
}

// Also when it is hidden or a dialog comes meanwhile.
void CXTPPopupControl::OnCaptureChanged(CWnd*)
{
    m_grip.reset();
    // From now on FindPlace tries this corner first. A press without a drag leaves the corner as
    // it was.
    if (std::exchange(m_isDragged, false))
        m_corner = CXTPWindowRect(this).BottomRight(); // where the user wants it
}

BOOL CXTPPopupControl::OnSetCursor(CWnd* window, UINT hit, UINT message)
{
    // The hand is only for items of the notice itself; windows that the program placed inside keep
    // their own cursor.
    if (!m_hot || window != this)
        return CWnd::OnSetCursor(window, hit, message);
    ::SetCursor(LoadCursor(IDC_HAND));
    return TRUE;
}
