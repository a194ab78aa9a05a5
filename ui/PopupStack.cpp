#include "ui/PopupStack.h"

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
    auto collect = [](HWND window, LPARAM places) -> BOOL {
        if (auto* popup = dynamic_cast<CXTPPopupControl*>(CWnd::FromHandlePermanent(window)))
            popup->GetWindowRect(reinterpret_cast<std::vector<CRect>*>(places)->emplace_back());
        return TRUE;
    };
    EnumThreadWindows(GetCurrentThreadId(), collect, reinterpret_cast<LPARAM>(&shown));
    return PlaceActPopup(size, CXTPDrawHelpers::GetWorkArea(owner), shown);
}
