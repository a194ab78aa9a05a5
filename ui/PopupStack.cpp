#include "ui/PopupStack.h"

#include "platform/toolkit/core/DrawHelpers.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"

IMainFrame* FindNoticeFrame()
{
    return GetFrameMgr() ? GetFrameMgr()->GetActiveMainFrame() : nullptr;
}

CRect GetNoticeArea()
{
    auto* frame = FindNoticeFrame();
    return frame ? CXTPDrawHelpers::GetWorkArea(frame->GetWnd()) : CXTPDrawHelpers::GetWorkArea(CPoint());
}
