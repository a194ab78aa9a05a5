#include "ui/PopupStack.h"

#include "libs/qoTrade/OrderForm.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/notice/PopupControl.h"

CPoint PlaceActPopup(CSize size, const CRect& area, std::span<const CRect> shown)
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

CPoint PlaceActPopup(CSize size, CWnd* owner)
{
    std::vector<CRect> shown;
    static constexpr auto collect = [](HWND handle, LPARAM places) -> BOOL {
        auto* window = CWnd::FromHandlePermanent(handle);
        bool isInTheWay = dynamic_cast<CXTPPopupControl*>(window)
            || (dynamic_cast<COrderForm*>(window) && window->IsWindowVisible());
        if (isInTheWay)
            window->GetWindowRect(reinterpret_cast<std::vector<CRect>*>(places)->emplace_back());
        return TRUE;
    };
    auto collectBoth = [](HWND window, LPARAM places) -> BOOL {
        return collect(window, places) && EnumChildWindows(window, collect, places);
    };
    EnumThreadWindows(GetCurrentThreadId(), collectBoth, reinterpret_cast<LPARAM>(&shown));
    return PlaceActPopup(size, CXTPDrawHelpers::GetWorkArea(owner), shown);
}
