#include "pages/pane/UserAtWork.h"

#include "platform/ctl/common.h"
#include "platform/toolkit/popup/MenuTracker.h"

bool IsUserAtWork(const CWnd& part)
{
    auto* focus = CWnd::GetFocus();
    bool isTyping = focus && part.IsChild(focus) && focus->SendMessage(WM_GETDLGCODE) & DLGC_HASSETSEL;
    return isTyping || CWnd::GetCapture() || menu_tracker::IsAnyOpen();
}
