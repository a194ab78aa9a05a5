/*
 * Finds places on the screen for windows that come by themselves, clear of each other and of what
 * the user works in. ListKeptClear and ListPopups collect the rectangles to avoid from the windows
 * of the calling thread. PlacePopup looks for a free corner among such rectangles, and
 * FindFreestPlace picks the least bad place where there is none; GiveWay tries them in that order
 * and moves the window. The rest is a flag that tells whether notices are hidden, and two
 * functions that hand a closed dialog over to another owner.
 */
#include "platform/toolkit/notice/PopupStack.h"

#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/docking/TabbedContainer.h"
#include "platform/win/hand.h"
#include "platform/win/modal.h"
#include "platform/win/record.h"

std::optional<CPoint> PlacePopup(CSize size, const CRect& area, std::span<const CRect> shown)
{
    // Further left a place can only become free where some rectangle begins, so their left edges
    // are the only other right edges to try. The clamp keeps one beyond the area from pushing the
    // pop-up out of it.
    std::vector columns { area.right };
    for (auto& other : shown)
        columns.push_back(std::min(other.left, area.right));
    std::ranges::sort(columns, std::greater());
    for (auto right : columns) {
        // The columns run from right to left: when one has no room for the width, the later ones
        // have none either.
        if (right - size.cx < area.left)
            break;
        for (CPoint corner(right, area.bottom); corner.y - size.cy >= area.top;) {
            CRect place(corner - size, size);
            auto covered
                = std::ranges::find_if(shown, [&](auto& other) { return CRect().IntersectRect(place, other); });
            if (covered == shown.end())
                return corner;
            // The two intersect, so this top lies above the present corner and the loop must end.
            // With 100 by 50 in an area of 250 by 120 and one shown at (150, 70)-(250, 120), the
            // corner goes from (250, 120) to (250, 70), which is free.
            corner.y = covered->top;
        }
    }
    return {};
}

namespace {

bool theNoticesAreHidden = false;

struct PlaceSearch {
    HWND except;
    std::vector<CRect> places;
};

bool IsSeen(HWND window, DWORD exStyle)
{
    // Needs a window that has a record; the callers pass handles fresh from an enumeration.
    auto* record = FindRecord(window);
    return record->exStyle & exStyle && record->IsOnScreen();
}

// Wholly, by a window that the user has gone to since.
bool IsCovered(HWND topLevel)
{
    auto& record = *FindRecord(topLevel);
    // Later windows with the same top-level owner don't count as covering a dialog. For other
    // kinds the null excludes no window that has a top-level owner.
    auto* frame = KindOf(record) == TopLevelKind::Dialog ? record.object->GetTopLevelOwner() : nullptr;
    return !(record.exStyle & WS_EX_TOPMOST) && std::ranges::any_of(GetTopLevels(), [&](auto* other) {
        return other->lastActive > record.lastActive && other->IsOnScreen()
            && (record.rect & other->rect) == record.rect && other->object->GetTopLevelOwner() != frame;
    });
}

CRect GetPlace(HWND window)
{
    CRect place;
    ::GetWindowRect(window, place);
    return place;
}

// A docked window with the caption of its pane, where it is closed.
CRect GetPlaceWithPane(HWND window)
{
    // The innermost container wins; without one the window's own rectangle is taken.
    for (HWND holder = window; holder; holder = ::GetParent(holder)) {
        if (dynamic_cast<CXTPDockingPaneTabbedContainer*>(CWnd::FromHandlePermanent(holder)))
            return GetPlace(holder);
    }
    return GetPlace(window);
}

// To which the user may size it.
int GetLeastHeight(CWnd& window)
{
    // A window without a sizing frame keeps this height as its least, so GiveWay has no lower size
    // to try.
    int height = CXTPWindowRect(&window).Height();
    MINMAXINFO limits { .ptMinTrackSize = { 0, height } };
    if (window.GetStyle() & WS_THICKFRAME)
        window.SendMessage(WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&limits));
    return limits.ptMinTrackSize.y;
}

}

CRect GetPlaceInUse()
{
    auto* active = CWnd::GetActiveWindow();
    return active ? CRect(CXTPWindowRect(active)) : CRect();
}

CRect FindFreestPlace(const CWnd& window, CSize size, const CRect& area, const std::vector<CRect>& kept)
{
    // What lies over another counts once, unless the user works there.
    auto measureCovered = [&, inUse = CWnd::GetActiveWindow() == &window ? CRect() : GetPlaceInUse()](CRect place) {
        // Counts points on a grid instead of adding up areas: 200 by 100 gives 40 x 20 = 800
        // points. Each adds 0, 1 or 2, however many rectangles of the list overlap there.
        constexpr int Step = 5;
        int covered = 0;
        for (CPoint at = place.TopLeft(); at.y < place.bottom; at.y += Step) {
            for (at.x = place.left; at.x < place.right; at.x += Step)
                covered += std::ranges::any_of(kept, [=](auto& other) { return other.PtInRect(at); })
                    + (inUse.PtInRect(at) ? 1 : 0);
        }
        return covered;
    };
    CXTPWindowRect present(&window);
    int right = area.right - size.cx, bottom = area.bottom - size.cy;
    // The order decides between equals, as min_element returns the first: the lower right corner
    // wins, and the present place, added last, must be strictly better.
    std::vector places { CRect({ right, bottom }, size), CRect({ area.left, bottom }, size),
        CRect({ right, area.top }, size), CRect({ area.left, area.top }, size) };
    if (window.IsWindowVisible() && present.Size() == size)
        places.push_back(present);
    return *std::ranges::min_element(places, {}, measureCovered);
}

std::vector<CRect> ListKeptClear(const CWnd* except)
{
    PlaceSearch search { HandleOf(except), {} };
    // Static, so that collectBoth can use it without a capture and still convert to a plain
    // callback.
    static constexpr auto collect = [](HWND window, LPARAM parameter) -> BOOL {
        auto& [except, places] = *reinterpret_cast<PlaceSearch*>(parameter);
        if (window != except && IsSeen(window, WS_EX_KEEPSCLEAR))
            places.push_back(GetPlaceWithPane(window));
        return TRUE;
    };
    auto collectBoth = [](HWND window, LPARAM parameter) -> BOOL {
        // A hidden or covered top-level window drops out with its children. For the others
        // collect, which always returns TRUE, takes the window itself before the enumeration goes
        // through its descendants.
        return !::IsWindowVisible(window) || IsCovered(window)
            || (collect(window, parameter) && EnumChildWindows(window, collect, parameter));
    };
    EnumThreadWindows(GetCurrentThreadId(), collectBoth, reinterpret_cast<LPARAM>(&search));
    // These need no special style. One that has it may be listed twice, which changes no result: a
    // point still counts once.
    for (auto dialog : GetModalWindows()) {
        if (::IsWindowVisible(dialog))
            search.places.push_back(GetPlace(dialog));
    }
    return search.places;
}

std::vector<CRect> ListPopups(const CWnd& except)
{
    PlaceSearch search { HandleOf(&except), {} };
    auto collect = [](HWND window, LPARAM parameter) -> BOOL {
        auto& [except, places] = *reinterpret_cast<PlaceSearch*>(parameter);
        if (window != except && IsSeen(window, WS_EX_NOACTIVATE))
            places.push_back(GetPlace(window));
        return TRUE;
    };
    EnumThreadWindows(GetCurrentThreadId(), collect, reinterpret_cast<LPARAM>(&search));
    return search.places;
}

void HideNotices(bool areHidden)
{
    theNoticesAreHidden = areHidden;
}

bool AreNoticesHidden()
{
    return theNoticesAreHidden;
}

void GiveWay(CWnd& window, const std::vector<CRect>& others)
{
    CXTPWindowRect place(&window);
    auto isCovered = [&](auto& other) { return CRect().IntersectRect(place, other) != FALSE; };
    if (std::ranges::none_of(others, isCovered))
        return;
    auto area = CXTPDrawHelpers::GetWorkArea(&window);
    auto size = place.Size();
    auto corner = PlacePopup(size, area, others);
    // Rather lower than over them.
    for (int least = GetLeastHeight(window); !corner && size.cy > least;) {
        // One pixel at a time, so the first success is the greatest height that fits; the width
        // stays.
        --size.cy;
        corner = PlacePopup(size, area, others);
    }
    window.MoveWindow(corner ? CRect(*corner - size, size) : FindFreestPlace(window, size, area, others));
    // The freest place may be the present one; then nothing was replaced.
    if (CXTPWindowRect(&window) != place)
        NoteReplaced(window); // a press at this moment is for what it covers
}

void SetDialogOwner(CWnd& dialog, CWnd& owner)
{
    auto *record = FindRecord(dialog.m_hWnd), *next = FindRecord(owner.m_hWnd);
    if (!record || !next)
        return;
    record->owner = next->handle;
    // Without a display only the record changes.
    if (record->display)
        record->display->SetOwner(GetDisplayWindow(*next));
}

void BringDialogTo(CWnd& dialog, CWnd* frame)
{
    // A visible dialog keeps its owner as well as its place.
    if (!frame || dialog.IsWindowVisible())
        return;
    SetDialogOwner(dialog, *frame);
    if (CXTPDrawHelpers::GetWorkArea(&dialog) != CXTPDrawHelpers::GetWorkArea(frame))
        dialog.CenterWindow(frame);
}
