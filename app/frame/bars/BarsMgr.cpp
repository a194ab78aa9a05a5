/*
 * Offers the context menu of the bars and fills the pop-up for controls that found no room on a
 * tool bar. The menu is tracked with the frame as its owner, so the chosen command arrives there.
 */
#include "app/frame/bars/BarsMgr.h"

#include "app/frame/StatusBar.h"
#include "platform/toolkit/bars/ControlPopup.h"
#include "platform/win/menu.h"
#include "shell/FrameCommands.h"
#include "shell/IMainFrame.h"
#include "util/Values.h"

IMPLEMENT_DYNCREATE(CQOBarsMgr, CXTPCommandBars)

namespace {

constexpr UINT BarsMenu = 10;

}

void CQOBarsMgr::ShowContextMenu(CXTPToolBar*, CPoint screen)
{
    auto* frame = dynamic_cast<IMainFrame*>(GetSite());
    auto* status = frame ? dynamic_cast<CQOStatusBar*>(frame->GetStatusBarWnd()) : nullptr;
    // Without a main frame or a status bar this test is passed over and the menu appears.
    if (status && status->GetItemState(frame->GetCurrentWorkspace()) == WorkTrade)
        return;
    CMenu menu;
    auto* items = menu.LoadMenu(BarsMenu) ? menu.GetSubMenu(0) : nullptr;
    if (!items)
        return;
    if (!IsFeatureAvailable(AlertReportFeature)) {
        items->DeleteMenu(AlertReportBar, MF_BYCOMMAND);
        items->DeleteMenu(AlertReportBarSettings, MF_BYCOMMAND);
    }
    TrackPopupMenu(items, 0, screen.x, screen.y, GetSite());
}

void CQOBarsMgr::FillOverflowPopup(CXTPToolBar* bar, CXTPPopupBar* popup)
{
    popup->ShowTextBelowIcons(bar->IsTextBelowIcons());
    for (auto* control : *bar->GetControls()) {
        // Controls hidden for another reason stay out.
        if (control->GetHideFlags() != xtpHideNoRoom)
            continue;
        auto* copy = popup->GetControls()->AddClone(control, -1, TRUE);
        // Cleared so that the copy doesn't stay hidden for lack of room like its source.
        copy->SetHideFlags(0);
        copy->SetBeginGroup(FALSE);
    }
}
