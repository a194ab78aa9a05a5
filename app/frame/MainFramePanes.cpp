#include "app/frame/MainFrame.h"
#include "libs/symbols/ListID.h"
#include "news/text/NewsWindow.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneData.h"
#include "pages/pane/PaneWnd.h"
#include "pages/View.h"
#include "platform/dlg/dialog.h"
#include "shell/FrameCommands.h"
#include "shell/Messages.h"
#include "shell/PaneKinds.h"

// What the frame asks of the page in view and its active pane, and hands on to them.

CChildViewWnd* CMainFrame::GetActiveContent()
{
    auto* view = GetActiveDocView();
    return view ? view->GetContentWnd() : nullptr;
}

CPageViewWnd* CMainFrame::GetActivePageView()
{
    return dynamic_cast<CPageViewWnd*>(GetActiveContent());
}

CPaneWnd* CMainFrame::GetActivePane()
{
    auto* page = GetActivePageView();
    return page ? page->GetActivePane() : nullptr;
}

int CMainFrame::GetActivePaneMode()
{
    auto* pane = GetActivePane();
    return pane ? pane->GetCurrentModeNo() : ModeUnassigned;
}

std::vector<CPageViewWnd*> CMainFrame::GetPageViews()
{
    std::vector<CPageViewWnd*> views;
    for (int workspace = 0; workspace < PageWorkspaces; ++workspace) {
        auto* document = GetWorkspaceDoc(workspace);
        if (auto* view = document ? dynamic_cast<CPageViewWnd*>(document->GetContentWnd()) : nullptr)
            views.push_back(view);
    }
    return views;
}

bool CMainFrame::DoesActivePaneTakeDelete()
{
    return GetPaneTraits(GetActivePaneMode()).takesDeleteKey;
}

// A page that is opened from a menu learns what the user was looking at.
CString CMainFrame::AppendCellReference(const CString& address)
{
    CLinkUrl link;
    CString symbol, list;
    auto* page = GetActivePageView();
    if (!link.Parse(address) || link.GetKind() != LinkPage || !page || !page->GetCellReference(symbol, list)
        || list.IsEmpty())
        return address;
    return address + (address.Find('?') < 0 ? "?" : "") + ";PG," + symbol + "|" + list;
}

void CMainFrame::FollowActivePane()
{
    auto* page = GetActivePageView();
    auto* list = page ? page->GetActiveListID() : nullptr;
    SyncGroupBars(GetActivePaneMode(), list ? *list : CListID(ListExplicit, ""));
    m_features.Tell(&CFrameFeature::OnActivePaneChanged);
}

void CMainFrame::SetFrameActive(bool isActive)
{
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

// ---- Commands -----------------------------------------------------------------------------------------------------

void CMainFrame::OnRefresh()
{
    if (auto* page = GetActivePageView())
        page->Refresh();
    if (auto* view = GetActiveDocView())
        view->SendMessageToDescendants(WM_PANE_RELOAD, 0, 0, TRUE, TRUE);
}

void CMainFrame::OnActivePaneMenu()
{
    auto* pane = GetActivePane();
    if (!pane)
        return;
    CRect rect;
    pane->GetWindowRect(&rect);
    pane->PostMessage(WM_CONTEXTMENU, reinterpret_cast<WPARAM>(pane->GetSafeHwnd()), MAKELPARAM(rect.left, rect.top));
}

// ---- Messages -----------------------------------------------------------------------------------------------------

LRESULT CMainFrame::OnSetSymbol(WPARAM symbol, LPARAM)
{
    if (auto* view = GetActiveDocView())
        view->SendMessage(WM_PANE_SETSYMBOL, symbol);
    return 1;
}

LRESULT CMainFrame::OnSetSymbolInAllCells(WPARAM symbol, LPARAM flag)
{
    auto* page = GetActivePageView();
    return page ? page->SendMessage(WM_PANE_SETSYMBOLALL, symbol, flag) : 0;
}

LRESULT CMainFrame::OnListChanged(WPARAM parameter, LPARAM)
{
    auto* list = reinterpret_cast<const CListID*>(parameter);
    auto* pane = GetActivePane();
    if (!list || !pane)
        return 0;
    if (!pane->GetTraits().takesRankings && list->GetType() == ListSpecial)
        return 1;
    GetActiveDocView()->SendMessage(WM_PANE_LISTCHANGED, parameter);
    // A pane may have kept its own list: the bars show the one that it has now.
    FollowActivePane();
    return 1;
}

LRESULT CMainFrame::OnShowTool(WPARAM tool, LPARAM flags)
{
    auto* pane = GetActivePane();
    if (!pane || !pane->GetToolTarget())
        return 0;
    bool shows = LOWORD(flags) != 0, isTakenInHand = HIWORD(flags) != 0;
    if (isTakenInHand)
        pane->GetPaneData()->ToolID = shows ? static_cast<int>(tool) : 0;
    pane->SendMessage(WM_PANE_SHOWTOOL, tool, shows);
    return 0;
}

void CMainFrame::OnTabFontNotice(int kind)
{
    enum { TabFont = 1, Lists = 2 };
    if (kind != TabFont && kind != Lists) {
        SendMessageToDescendants(WM_PANE_AFTERLOGIN, 0, 0, TRUE, TRUE);
        return;
    }
    for (auto* page : GetPageViews())
        kind == TabFont ? page->OnTabFontChanged() : page->RefreshAfterLogin();
}
