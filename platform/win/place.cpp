/*
 * Keeps the rectangles, stacking order and state bits of windows in their WindowRecord and passes
 * changes on to the DisplayWindow, if there is one. PlaceWindow is the centre: it asks the
 * program, restacks, updates rect and client, moves the display side, shows or hides, and then
 * reports. TakeDisplayBounds goes the other way, from the display into the record. Messages sent
 * on the way run program code that may destroy the window, which is why several functions keep the
 * handle and test it with IsWindow before they touch the record again.
 */
#include "platform/win/dispatch.h"
#include "platform/win/moves.h"

// Where windows are, how they are stacked and whether they are seen.

TopLevelKind KindOf(const WindowRecord& record)
{
    if (!record.IsTopLevel())
        return TopLevelKind::None;
    // Tested before the dialog styles: a tool window that also has WS_EX_NOACTIVATE is a popup,
    // and ShowRecord then gives it no focus.
    if (record.exStyle & WS_EX_NOACTIVATE)
        return TopLevelKind::Popup;
    bool isDialog = record.exStyle & (WS_EX_DLGMODALFRAME | WS_EX_TOOLWINDOW) || record.style & DS_MODALFRAME;
    return isDialog ? TopLevelKind::Dialog : TopLevelKind::Frame;
}

namespace {

// What may stand in place of the window to go behind; the same as in CWnd::wndTop and its kin.
enum WindowPlace : std::intptr_t { NoTopMost = -2, TopMost = -1, Top = 0, Bottom = 1 };
// The enumeration has a fixed underlying type, so a real handle keeps its value through the cast
// and Restack can still look for it among the siblings. A null handle comes out as Top.
WindowPlace PlaceOf(HWND after)
{
    return static_cast<WindowPlace>(reinterpret_cast<std::intptr_t>(after));
}

// So is what it owns, or its dialogs would open behind it.
bool IsTopMost(const WindowRecord& record)
{
    // Climbs the chain of owners until one is topmost or there is no living owner left, so the
    // chain must not be a circle.
    auto* owner = FindRecord(record.owner);
    return (record.exStyle & WS_EX_TOPMOST) || (owner && IsTopMost(*owner));
}

// WS_CAPTION consists of two bits, so it is compared as a whole: a popup with WS_BORDER alone gets
// no caption. Everything is computed afresh from the style bits, so whoever changes one of them
// has to hand the result to SetOptions again.
DisplayWindowOptions OptionsOf(const WindowRecord& record)
{
    DisplayWindowOptions options;
    options.kind = KindOf(record);
    // An overlapped window has a caption even when its style does not say so.
    options.hasCaption = !(record.style & WS_POPUP) || (record.style & WS_CAPTION) == WS_CAPTION;
    options.isResizable = record.style & WS_THICKFRAME;
    options.hasMinimize = record.style & WS_MINIMIZEBOX;
    options.hasMaximize = record.style & WS_MAXIMIZEBOX;
    options.staysOnTop = IsTopMost(record);
    return options;
}

// The list contains the record itself, the topmost window first. The cast is there because Restack
// reorders the list of top-levels in place.
std::vector<WindowRecord*>& GetSiblings(const WindowRecord& record)
{
    return record.parent ? record.parent->children : const_cast<std::vector<WindowRecord*>&>(GetTopLevels());
}

void StackOnDisplay(WindowRecord& record)
{
    if (!record.display)
        return;
    auto& siblings = GetSiblings(record);
    // Starts just below the record, which must be in the list. Siblings without a display side are
    // passed over, since the display knows nothing of them: in A, B, C, where B has none, A is
    // stacked directly above C.
    auto next = std::find(siblings.begin(), siblings.end(), &record) + 1;
    while (next != siblings.end() && !(*next)->display)
        ++next;
    record.display->StackAbove(next == siblings.end() ? nullptr : (*next)->display.get());
}

thread_local std::vector<HWND> theWaiting; // for moves

// Each wait is good for one message. If A, B and C wait and B moves, A and C are posted
// WM_OTHERSMOVED and struck off, while B goes on waiting for somebody else's move. Posting keeps
// their handlers from running in the middle of the move.
void TellOfMove(const WindowRecord& moved)
{
    auto others = std::ranges::partition(theWaiting, [&](auto window) { return window == moved.handle; });
    for (auto window : others)
        PostMessage(window, WM_OTHERSMOVED);
    theWaiting.erase(others.begin(), others.end());
}

// The old rectangle is in the parent's client coordinates, as rect is, so it can be invalidated
// there as it stands. For a top-level nothing happens.
void InvalidateUncovered(WindowRecord& record, const CRect& old)
{
    if (record.parent && !record.parent->isDying)
        InvalidateWindow(*record.parent, &old, true, false);
}

}

// Turns rect into what the display takes: without the manager's frame, and for a child measured
// from the parent's corner inside the frame instead of from its client area. A child at (10, 5) in
// a parent whose client area starts at (2, 20) gets (12, 25).
CRect BoundsOf(const WindowRecord& record)
{
    auto bounds = record.rect;
    bounds.DeflateRect(record.frame);
    if (record.parent)
        bounds.OffsetRect(record.parent->client.TopLeft());
    return bounds;
}

void AwaitMoves(HWND window)
{
    // Entered once however often it asks, so that one move brings one message.
    if (std::ranges::count(theWaiting, window) == 0)
        theWaiting.push_back(window);
}

DisplayWindow* GetDisplayWindow(WindowRecord& record)
{
    if (record.display)
        return record.display.get();
    auto* display = FindDisplay();
    if (!display)
        return nullptr;
    // Parents get their display side first, up to the top-level, because CreateWindow needs the
    // parent's.
    auto* parent = record.parent ? GetDisplayWindow(*record.parent) : nullptr;
    record.display = display->CreateWindow(record.handle, parent, OptionsOf(record));
    if (record.IsTopLevel()) {
        // The place that the program gave the window includes the manager's frame.
        record.frame = record.display->GetFrameMargins();
        record.display->SetTitle(record.text);
        if (auto* owner = FindRecord(record.owner); owner && owner->display)
            record.display->SetOwner(owner->display.get());
        // The margins are known only now that the display window exists, and the client area
        // depends on them. So does BoundsOf below: a rect of (100, 100, 500, 400) with margins 4,
        // 30, 4, 4 becomes (104, 130, 496, 396).
        UpdateClientRect(record);
    }
    record.display->SetBounds(BoundsOf(record));
    if (record.style & WS_DISABLED)
        record.display->SetEnabled(false);
    StackOnDisplay(record);
    return record.display.get();
}

bool WindowRecord::IsVisible() const
{
    // The walk runs past the top-level, and step ends as null, only if each window on the way has
    // the bit. One hidden parent stops it early.
    auto* step = this;
    while (step && step->style & WS_VISIBLE)
        step = step->parent;
    return !step;
}

bool WindowRecord::IsShown() const
{
    auto* step = this;
    while (step && step->style & WS_VISIBLE && !step->isBehind)
        step = step->parent;
    return !step;
}

bool WindowRecord::IsOnScreen() const
{
    return IsShown() && !(GetTopLevel(const_cast<WindowRecord&>(*this))->style & WS_MINIMIZE);
}

CRect WindowRecord::ClientOnScreen() const
{
    // Each rect is relative to the parent's client area, so the corners of rect, frame and client
    // are added up at every level until the top-level, whose rect is on the screen.
    auto corner = rect.TopLeft() + frame.TopLeft() + client.TopLeft();
    for (auto* step = parent; step; step = step->parent)
        corner += step->rect.TopLeft() + step->frame.TopLeft() + step->client.TopLeft();
    return { corner, client.Size() };
}

WindowRecord* GetTopLevel(WindowRecord& record)
{
    auto* step = &record;
    while (step->parent)
        step = step->parent;
    return step;
}

bool IsInside(const WindowRecord* record, const WindowRecord& ancestor)
{
    // A window counts as inside itself; a null record is inside nothing.
    while (record && record != &ancestor)
        record = record->parent;
    return record;
}

void UpdateClientRect(WindowRecord& record)
{
    auto inner = record.rect;
    inner.DeflateRect(record.frame);
    // A frame wider than the window would turn the rectangle inside out; it becomes empty instead.
    // The same is done below with the handler's answer.
    inner.right = std::max(inner.right, inner.left);
    inner.bottom = std::max(inner.bottom, inner.top);
    CRect client[3] = { inner };
    // With FALSE the handler gets a rectangle to shrink in place, and only the first is read back.
    SendMessage(record.handle, WM_NCCALCSIZE, FALSE, reinterpret_cast<LPARAM>(client));
    client[0].right = std::max(client[0].right, client[0].left);
    client[0].bottom = std::max(client[0].bottom, client[0].top);
    // Made relative to the corner inside the frame: if inner is (104, 130, 496, 396) and the
    // handler takes 2 from each side, client becomes (2, 2, 390, 264).
    record.client = client[0] - inner.TopLeft();
}

// ---- Moving, sizing, stacking -----------------------------------------------------------------------------------

void Restack(WindowRecord& record, HWND after)
{
    auto where = PlaceOf(after);
    // These two change the topmost bit and then go on as Top. The display is told only if the bit
    // really changed.
    if (where == TopMost || where == NoTopMost) {
        auto old = record.exStyle;
        record.exStyle = where == TopMost ? old | WS_EX_TOPMOST : old & ~WS_EX_TOPMOST;
        if (record.display && record.exStyle != old)
            record.display->SetOptions(OptionsOf(record));
        where = Top;
    }
    auto& siblings = GetSiblings(record);
    auto old = std::find(siblings.begin(), siblings.end(), &record);
    ASSERT(old != siblings.end());
    // Index before removal and index of insertion agree when the window lands where it was. In A,
    // B, C, placing B after A gives 1 both times, and the display is left alone.
    auto oldIndex = old - siblings.begin();
    siblings.erase(old);

    auto place = siblings.begin();
    if (where == Bottom)
        place = siblings.end();
    else if (where != Top) {
        // A handle that is not among the siblings puts the window at the top.
        place = std::find_if(siblings.begin(), siblings.end(), [&](auto* other) { return other->handle == after; });
        if (place == siblings.end())
            place = siblings.begin();
        else
            ++place;
    }
    // Ordinary windows stay below the topmost ones. With T topmost in T, A, B, moving B to Top
    // skips T and gives T, B, A.
    if (record.IsTopLevel() && !IsTopMost(record)) {
        while (place != siblings.end() && IsTopMost(**place))
            ++place;
    }
    // Taken before the insertion, which may invalidate the iterator.
    auto index = place - siblings.begin();
    siblings.insert(place, &record);
    // Raised even if its index is unchanged, because the list holds only the windows of this
    // thread.
    if (record.IsTopLevel() && where == Top) {
        if (record.display)
            record.display->Raise();
    } else if (index != oldIndex)
        StackOnDisplay(record);
}

void PlaceWindow(WindowRecord& record, HWND after, const CRect& rect, UINT flags)
{
    auto handle = record.handle;
    // The handler of WM_WINDOWPOSCHANGING may change any field, so from here on place counts and
    // no longer the parameters.
    WINDOWPOS place { handle, after, rect.left, rect.top, rect.Width(), rect.Height(), flags };
    if (!(flags & SWP_NOSENDCHANGING))
        SendMessage(handle, WM_WINDOWPOSCHANGING, 0, reinterpret_cast<LPARAM>(&place));
    if (!IsWindow(handle))
        return;

    // Read after the message, whose handler may itself have moved the window.
    auto old = record.rect;
    auto oldClient = record.client;
    CRect next = old;
    if (!(place.flags & SWP_NOMOVE))
        next.MoveToXY(place.x, place.y);
    if (!(place.flags & SWP_NOSIZE)) {
        next.right = next.left + std::max(place.cx, 0);
        next.bottom = next.top + std::max(place.cy, 0);
    }
    // Compared by value, not by flags: a request for the place the window already has is no move.
    bool isMoved = next.TopLeft() != old.TopLeft();
    bool isSized = next.Size() != old.Size();
    bool isFrameChanged = place.flags & SWP_FRAMECHANGED;
    bool wasShown = record.style & WS_VISIBLE;

    if (!(place.flags & SWP_NOZORDER))
        Restack(record, place.hwndInsertAfter);
    // Must be stored before UpdateClientRect, which computes from it and sends a message that may
    // end the window.
    record.rect = next;
    if (isFrameChanged && wasShown && record.display && record.IsTopLevel())
        record.display->SetOptions(OptionsOf(record)); // the window manager's part of the frame
    if (isSized || isFrameChanged)
        UpdateClientRect(record);
    if (!IsWindow(handle))
        return;
    if (wasShown && (isMoved || isSized))
        TellOfMove(record);
    bool isClientSized = record.client.Size() != oldClient.Size();
    if (record.display && (isMoved || isSized))
        record.display->SetBounds(BoundsOf(record));
    // The children's own rects stay as they are, but their display bounds include this corner.
    // When a border or bar shifts the client area, they have to be set again.
    if (record.client.TopLeft() != oldClient.TopLeft()) {
        for (auto* child : record.children) {
            if (child->display)
                child->display->SetBounds(BoundsOf(*child));
        }
    }

    // Asked again, since handlers that ran since wasShown may have shown or hidden the window.
    bool wasVisible = record.style & WS_VISIBLE;
    if (place.flags & SWP_SHOWWINDOW && !wasVisible)
        ShowRecord(record, !(place.flags & SWP_NOACTIVATE));
    else if (place.flags & SWP_HIDEWINDOW && wasVisible)
        HideWindow(record);
    else if (wasVisible) {
        if ((isMoved || isSized) && record.parent)
            InvalidateUncovered(record, old);
        if (isSized || isFrameChanged) {
            record.isFramePending = true;
            InvalidateWindow(record, nullptr, true, false);
        }
    }

    bool isShown = wasVisible != ((record.style & WS_VISIBLE) != 0);
    bool isRestacked = !(place.flags & SWP_NOZORDER);
    // Nothing came of the request, so no WM_WINDOWPOSCHANGED is sent.
    if (!isMoved && !isSized && !isFrameChanged && !isShown && !isRestacked)
        return;
    // Reports where the window really is. BringWindowToTop, for one, passes zeros along with
    // SWP_NOMOVE and SWP_NOSIZE, and these must not arrive as a place.
    place.x = next.left;
    place.y = next.top;
    place.cx = next.Width();
    place.cy = next.Height();
    if (!isClientSized)
        place.flags |= SWP_NOCLIENTSIZE;
    if (!isMoved && record.client.TopLeft() == oldClient.TopLeft())
        place.flags |= SWP_NOCLIENTMOVE;
    SendMessage(handle, WM_WINDOWPOSCHANGED, 0, reinterpret_cast<LPARAM>(&place));
}

void PlaceBounds(WindowRecord& record, CRect bounds, UINT flags)
{
    // For a top-level this undoes BoundsOf. A child's bounds are not shifted by the parent's
    // client corner here.
    auto& frame = record.frame;
    bounds.InflateRect(frame.left, frame.top, frame.right, frame.bottom);
    PlaceWindow(record, nullptr, bounds, SWP_NOZORDER | SWP_NOACTIVATE | flags);
}

void TakeDisplayBounds(WindowRecord& record)
{
    if (!record.display)
        return;
    auto frame = record.display->GetFrameMargins();
    auto isFrameChanged = std::exchange(record.frame, frame) != frame;
    auto rect = record.display->GetBounds();
    rect.InflateRect(frame.left, frame.top, frame.right, frame.bottom);
    // The display has already moved the window, so the program is told but not asked. If neither
    // rect nor margins differ, nothing is sent.
    if (rect != record.rect || isFrameChanged)
        PlaceWindow(record, nullptr, rect,
            SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOSENDCHANGING | (isFrameChanged ? SWP_FRAMECHANGED : 0));
}

void ApplyWindowState(WindowRecord& record, int sizeType)
{
    auto state = sizeType == SIZE_MAXIMIZED ? WS_MAXIMIZE : sizeType == SIZE_MINIMIZED ? WS_MINIMIZE : 0;
    auto old = record.style & (WS_MAXIMIZE | WS_MINIMIZE);
    // A state reported twice brings only one WM_SIZE.
    if (old == state)
        return;
    // Saved only when coming from the normal state. The two bits exclude each other here:
    // minimising a maximised window drops WS_MAXIMIZE but leaves the saved bounds alone.
    if (!old && state == WS_MAXIMIZE)
        record.normalBounds = BoundsOf(record);
    record.style = (record.style & ~(WS_MAXIMIZE | WS_MINIMIZE)) | state;
    NoteMinimized(sizeType == SIZE_MINIMIZED);
    if (old & WS_MINIMIZE) {
        NoteComing(record);
        InvalidateWindow(record, nullptr, true, true);
    }
    auto window = record.handle;
    SendMessage(
        window, WM_SIZE, static_cast<WPARAM>(sizeType), MAKELPARAM(record.client.Width(), record.client.Height()));
    if (old & WS_MINIMIZE && GetActiveWindow() == window) // it took no keys until now
        DefaultActivate(record, WA_ACTIVE);
}

// ---- Showing and hiding -----------------------------------------------------------------------------------------

void ShowOnDisplay(WindowRecord& record)
{
    auto* display = GetDisplayWindow(record);
    if (!display)
        return;
    // Children become visible before the window itself, while a top-level is left to ShowRecord,
    // which first sets its size limits.
    for (auto* child : record.children) {
        if (child->style & WS_VISIBLE && !child->isBehind)
            ShowOnDisplay(*child);
    }
    if (!record.IsTopLevel())
        display->SetVisible(true, false);
}

// How small and how large the user may make the window.
static void AskSizeLimits(WindowRecord& record)
{
    if (!record.display || !(record.style & WS_THICKFRAME))
        return;
    auto handle = record.handle;
    MINMAXINFO info {};
    SendMessage(handle, WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&info));
    if (!IsWindow(handle) || !record.display)
        return;
    // The program's limits include the manager's frame, the display's do not: a minimum of 200 by
    // 100 with margins 4, 30, 4, 4 is passed on as 192 by 66.
    CSize frame(record.frame.left + record.frame.right, record.frame.top + record.frame.bottom);
    record.display->SetSizeLimits(CSize(info.ptMinTrackSize.x, info.ptMinTrackSize.y) - frame,
        CSize(info.ptMaxTrackSize.x, info.ptMaxTrackSize.y) - frame);
}

void ShowRecord(WindowRecord& record, bool activate)
{
    record.style |= WS_VISIBLE;
    TellOfMove(record);
    // Under a hidden parent, or behind a sibling, only the bit is set. ShowOnDisplay finds it when
    // the parent is shown.
    if (!record.IsShown())
        return;
    ShowOnDisplay(record);
    record.isFramePending = true;
    InvalidateWindow(record, nullptr, true, true);
    NoteComing(record);
    if (!record.IsTopLevel())
        return;
    bool takesFocus = activate && KindOf(record) != TopLevelKind::Popup;
    AskSizeLimits(record);
    if (record.display)
        record.display->SetVisible(true, takesFocus);
    if (takesFocus)
        ActivateWindow(&record, WA_ACTIVE);
}

void SetBehind(HWND child, bool isBehind)
{
    auto* record = FindRecord(child);
    if (!record || record->isBehind == isBehind)
        return;
    // WS_VISIBLE is not touched, so IsVisible still says yes while IsShown says no. Coming back
    // goes through ShowRecord, which has everything painted anew.
    record->isBehind = isBehind;
    if (isBehind) {
        if (record->display)
            record->display->SetVisible(false, false);
        DropSurfaces(*record);
    } else if (record->style & WS_VISIBLE)
        ShowRecord(*record, false);
}

void HideWindow(WindowRecord& record)
{
    // Asked before the bit is cleared. If a parent was hidden already, nothing disappears from the
    // screen and the rest is skipped.
    bool wasVisible = record.IsVisible();
    record.style &= ~WS_VISIBLE;
    if (record.display)
        record.display->SetVisible(false, false);
    if (!wasVisible)
        return;
    TellOfMove(record);
    if (record.IsTopLevel())
        NoteGoing(record);
    InvalidateUncovered(record, record.rect);
    DropSurfaces(record);
    LeaveWindow(record);
}

BOOL ShowWindow(HWND window, int command)
{
    auto* record = FindRecord(window);
    if (!record)
        return FALSE;
    bool wasVisible = record->style & WS_VISIBLE;
    bool show = command != SW_HIDE;
    // WM_SHOWWINDOW is sent only for a real change. The return value tells whether the window was
    // visible before, not whether the call worked.
    if (show != wasVisible) {
        SendMessage(window, WM_SHOWWINDOW, show, 0);
        if (!IsWindow(window))
            return wasVisible;
    }
    if (!show) {
        if (wasVisible)
            HideWindow(*record);
        return wasVisible;
    }

    bool activates = command != SW_SHOWNOACTIVATE && command != SW_SHOWNA && command != SW_SHOWMINNOACTIVE
        && command != SW_MINIMIZE;
    bool minimizes = command == SW_SHOWMINIMIZED || command == SW_MINIMIZE || command == SW_SHOWMINNOACTIVE;
    bool maximizes = command == SW_SHOWMAXIMIZED;
    bool restores = command == SW_RESTORE || command == SW_SHOWNORMAL || command == SW_SHOWNOACTIVATE;
    auto oldState = record->style & (WS_MAXIMIZE | WS_MINIMIZE);
    if (!wasVisible)
        ShowRecord(*record, activates && !minimizes);
    else if (activates && !minimizes && record->IsTopLevel())
        ActivateWindow(record, WA_ACTIVE);
    if (!IsWindow(window) || !record->IsTopLevel())
        return wasVisible;

    if (minimizes) {
        if (record->display)
            record->display->SetState(SW_SHOWMINIMIZED);
        ApplyWindowState(*record, SIZE_MINIMIZED);
    } else if (maximizes && !(oldState & WS_MAXIMIZE)) {
        // Must be taken before PlaceWindow overwrites rect with the work area; restoring returns
        // to it.
        record->normalBounds = BoundsOf(*record);
        if (record->display)
            record->display->SetState(SW_SHOWMAXIMIZED);
        record->style = (record->style & ~WS_MINIMIZE) | WS_MAXIMIZE;
        if (oldState & WS_MINIMIZE)
            InvalidateWindow(*record, nullptr, true, true);
        PlaceWindow(*record, nullptr, GetWorkArea(*record), SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOSENDCHANGING);
    } else if (restores && oldState) {
        if (record->display)
            record->display->SetState(SW_RESTORE);
        record->style &= ~(WS_MAXIMIZE | WS_MINIMIZE);
        NoteMinimized(false);
        if (oldState & WS_MINIMIZE)
            InvalidateWindow(*record, nullptr, true, true);
        // Without saved bounds there is no place to go back to, and the program hears of the new
        // state through WM_SIZE alone.
        if (oldState & WS_MAXIMIZE && !record->normalBounds.IsRectNull())
            PlaceBounds(*record, record->normalBounds, SWP_NOSENDCHANGING);
        else
            SendMessage(window, WM_SIZE, SIZE_RESTORED, MAKELPARAM(record->client.Width(), record->client.Height()));
    }
    return wasVisible;
}

CRect GetWorkArea(const WindowRecord& record)
{
    CRect nearest = record.rect;
    int best = -1;
    auto* display = FindDisplay();
    if (!display)
        return nearest;
    for (auto& monitor : display->GetMonitors()) {
        auto common = monitor.bounds & record.rect;
        // Doubling leaves room for a tie-break: with equal shares of 30000 the primary monitor has
        // 60001 against 60000. A window outside all monitors goes to the primary one with 1
        // against 0. The rect must be on the screen, so callers pass top-levels.
        int area = common.Width() * common.Height() * 2 + monitor.isPrimary;
        if (area > best) {
            best = area;
            nearest = monitor.workArea;
        }
    }
    return nearest;
}

BOOL EnableWindow(HWND window, BOOL enable)
{
    auto* record = FindRecord(window);
    if (!record)
        return FALSE;
    bool wasDisabled = record->style & WS_DISABLED;
    // Nothing changes, so no WM_ENABLE is sent. As below, the result is whether the window was
    // disabled before.
    if (wasDisabled == !enable)
        return wasDisabled;
    if (!enable) {
        // A drag in the window or one of its children is cancelled before the input stops.
        if (auto* capture = FindRecord(GetCapture()); capture && IsInside(capture, *record))
            SendMessage(capture->handle, WM_CANCELMODE);
        record->style |= WS_DISABLED;
    } else
        record->style &= ~WS_DISABLED;
    if (record->display)
        record->display->SetEnabled(enable);
    SendMessage(window, WM_ENABLE, static_cast<WPARAM>(enable));
    // The user has come back to it while it was disabled.
    if (enable && IsWindow(window) && window == GetActiveWindow() && !GetFocus())
        DefaultActivate(*record, WA_ACTIVE);
    return wasDisabled;
}

// ---- CWnd: geometry and state -----------------------------------------------------------------------------------

BOOL CWnd::SetWindowPos(const CWnd* after, int x, int y, int width, int height, UINT flags)
{
    auto* record = GetRecord();
    if (!record)
        return FALSE;
    // A null pointer means that the order stays. The top is asked for with &wndTop, whose handle
    // is one of the special places.
    if (!after)
        flags |= SWP_NOZORDER;
    PlaceWindow(*record, after ? after->m_hWnd : nullptr, { x, y, x + width, y + height }, flags);
    return TRUE;
}

void CWnd::MoveWindow(int x, int y, int width, int height, BOOL repaint)
{
    SetWindowPos(nullptr, x, y, width, height, SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0 : SWP_NOREDRAW));
}

void CWnd::MoveWindow(const RECT* rect, BOOL repaint)
{
    MoveWindow(rect->left, rect->top, rect->right - rect->left, rect->bottom - rect->top, repaint);
}

void CWnd::BringWindowToTop()
{
    SetWindowPos(&wndTop, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
}

void CWnd::CenterWindow(CWnd* over)
{
    auto* record = GetRecord();
    if (!record)
        return;
    CRect area;
    auto* reference = over ? over : record->IsTopLevel() ? GetOwner() : GetParent();
    auto* shown = reference ? reference->GetRecord() : nullptr;
    // A child is centred in its parent's client area, whatever window was passed.
    if (record->parent)
        area = record->parent->ClientRect();
    else if (shown && shown->IsVisible() && !(shown->style & WS_MINIMIZE))
        reference->GetWindowRect(&area);
    else
        area = GetWorkArea(*record);

    CRect rect(record->rect.TopLeft(), record->rect.Size());
    // In an area at (100, 100) of 600 by 400, a window of 200 by 100 goes to (300, 250).
    rect.MoveToXY(area.left + (area.Width() - rect.Width()) / 2, area.top + (area.Height() - rect.Height()) / 2);
    if (!record->parent) {
        auto work = GetWorkArea(*GetTopLevel(shown ? *shown : *record)); // a pane's own place is within its parent
        // The left and top edges are applied last and win: a window 1000 wide in a work area from
        // 0 to 800 starts at 0, not at -200.
        rect.MoveToXY(std::max(std::min(rect.left, work.right - rect.Width()), work.left),
            std::max(std::min(rect.top, work.bottom - rect.Height()), work.top));
    }
    SetWindowPos(nullptr, rect.left, rect.top, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

BOOL CWnd::GetWindowPlacement(WINDOWPLACEMENT* placement) const
{
    auto* record = GetRecord();
    if (!record)
        return FALSE;
    *placement = {};
    placement->showCmd = record->style & WS_MAXIMIZE ? SW_SHOWMAXIMIZED
        : record->style & WS_MINIMIZE                ? SW_SHOWMINIMIZED
        : record->style & WS_VISIBLE                 ? SW_SHOWNORMAL
                                                     : SW_HIDE;
    // A window that was minimised without ever being maximised may have no saved bounds; its
    // present ones are the normal ones then.
    bool isNormal = !(record->style & (WS_MAXIMIZE | WS_MINIMIZE)) || record->normalBounds.IsRectNull();
    placement->rcNormalPosition = isNormal ? BoundsOf(*record) : record->normalBounds;
    return TRUE;
}

BOOL CWnd::SetWindowPlacement(const WINDOWPLACEMENT* placement)
{
    auto* record = GetRecord();
    if (!record)
        return FALSE;
    // Copied because placing the window sends messages that may end it; ShowWindow looks the
    // handle up afresh.
    HWND handle = m_hWnd;
    record->normalBounds = placement->rcNormalPosition;
    // A maximised window stays where it is, and the new bounds wait until it is restored.
    if (!(record->style & WS_MAXIMIZE))
        PlaceBounds(*record, record->normalBounds);
    ::ShowWindow(handle, static_cast<int>(placement->showCmd));
    return TRUE;
}
