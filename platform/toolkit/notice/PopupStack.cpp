#include "platform/toolkit/notice/PopupStack.h"

#include "platform/toolkit/notice/PopupControl.h"

CPoint PlacePopup(CSize size, const CRect& area, std::span<const CRect> shown)
{
    for (CPoint corner = area.BottomRight(); corner.x - size.cx >= area.left;) {
        CRect place(corner.x - size.cx, corner.y - size.cy, corner.x, corner.y);
        auto covered = std::ranges::find_if(shown, [&](auto& other) { return CRect().IntersectRect(place, other); });
        if (place.top < area.top)
            corner = { place.left, area.bottom };
        else if (covered != shown.end())
            corner.y = covered->top;
        else
            return corner;
    }
    return area.BottomRight();
}

std::vector<CRect> ListPopupPlaces(BOOL (*isInTheWay)(CWnd* window))
{
    struct Search {
        BOOL (*isInTheWay)(CWnd* window);
        std::vector<CRect> places;
    } search { isInTheWay, {} };
    static constexpr auto collect = [](HWND handle, LPARAM parameter) -> BOOL {
        auto& [isInTheWay, places] = *reinterpret_cast<Search*>(parameter);
        auto* window = CWnd::FromHandlePermanent(handle);
        if (dynamic_cast<CXTPPopupControl*>(window) || (window && isInTheWay && isInTheWay(window)))
            window->GetWindowRect(places.emplace_back());
        return TRUE;
    };
    auto collectBoth = [](HWND window, LPARAM parameter) -> BOOL {
        return collect(window, parameter) && EnumChildWindows(window, collect, parameter);
    };
    EnumThreadWindows(GetCurrentThreadId(), collectBoth, reinterpret_cast<LPARAM>(&search));
    return search.places;
}
