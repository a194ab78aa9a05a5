#include "ui/PopupStack.h"

#include "libs/orders/forms/OrderForm.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/notice/PopupStack.h"

CPoint PlaceActPopup(CSize size, CWnd* owner)
{
    auto isOrderForm
        = [](CWnd* window) -> BOOL { return dynamic_cast<COrderForm*>(window) && window->IsWindowVisible(); };
    return PlacePopup(size, CXTPDrawHelpers::GetWorkArea(owner), ListPopupPlaces(isOrderForm));
}
