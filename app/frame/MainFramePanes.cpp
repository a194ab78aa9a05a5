/*
 * Finds the active content, page and pane step by step, each getter building on the one before and
 * passing on null when a step is missing. The other methods use them to set the list boxes on the
 * bars, tell the features about a new active pane and pause or close what the page is showing.
 */
#include "app/frame/MainFrame.h"
#include "libs/symbols/ListID.h"
#include "news/text/NewsWindow.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneWnd.h"
#include "pages/View.h"
#include "platform/dlg/dialog.h"
#include "shell/FrameCommands.h"
#include "shell/PaneKinds.h"

// What the frame asks of the page in view and its active pane.

static int GetModeOf(const CPaneWnd* pane)
{
    return pane ? pane->GetCurrentModeNo() : ModeUnassigned;
}

CChildViewWnd* CMainFrame::GetActiveContent()
{
    auto* view = GetActiveDocView();
    return view ? view->GetContentWnd() : nullptr;
}

CPageViewWnd* CMainFrame::GetActivePageView()
{
    // The cast also gives null for content that isn't a page of panes, so callers need a single
    // test.
    return dynamic_cast<CPageViewWnd*>(GetActiveContent());
}

CPaneWnd* CMainFrame::GetActivePane()
{
    auto* page = GetActivePageView();
    return page ? page->GetActivePane() : nullptr;
}

bool CMainFrame::DoesActivePaneTakeDelete()
{
    return GetPaneTraits(GetModeOf(GetActivePane())).takesDeleteKey;
}

void CMainFrame::ShowActiveList()
{
    auto* page = GetActivePageView();
    auto* list = page ? page->GetActiveListID() : nullptr;
    // Without a list the bars get an explicit one with an empty name, so they don't go on showing
    // the previous pane's list.
    SyncGroupBars(GetModeOf(GetActivePane()), list ? *list : CListID(ListExplicit, ""));
}

void CMainFrame::FollowActivePane()
{
    ShowActiveList();
    m_features.Tell(&CFrameFeature::OnActivePaneChanged);
}

void CMainFrame::SetFrameActive(bool isActive)
{
    // An open modal dialog is cancelled as if the user had done it, provided its window still
    // exists.
    if (isActive && m_modal && m_modal->GetSafeHwnd())
        m_modal->SendMessage(WM_COMMAND, IDCANCEL);
    if (auto* news = m_features.Find<INewsWindow>())
        news->Hide();
    if (auto* page = GetActivePageView())
        page->SetRotation(isActive);
}

void CMainFrame::CloseActivePageDialog()
{
    if (auto* page = GetActivePageView()) {
        StopCountdownTimer();
        page->CancelDialog();
    }
}
