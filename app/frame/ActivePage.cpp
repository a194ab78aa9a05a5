#include "libs/login/QOSProxy.h"
#include "libs/symbols/ListID.h"
#include "pages/Doc.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneData.h"
#include "pages/pane/PaneWnd.h"
#include "pages/View.h"
#include "shell/FrameCommands.h"
#include "shell/FrameFeature.h"
#include "shell/Messages.h"

namespace {

// Hands on what others tell a frame and mean for the page in view or its active pane.
class CActivePage : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

private:
    void OnRefresh();
    void OnActivePaneMenu();
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    LRESULT OnSetSymbolInAllCells(WPARAM symbol, LPARAM flag);
    LRESULT OnListChanged(WPARAM list, LPARAM);
    LRESULT OnShowTool(WPARAM tool, LPARAM flags);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    void OnTabFontNotice(int kind);

    DECLARE_MESSAGE_MAP()
};

}

REGISTER_FEATURE(CActivePage, 1)

BEGIN_MESSAGE_MAP(CActivePage, CFrameFeature)
ON_MESSAGE(WM_PANE_SETSYMBOLALL, OnSetSymbolInAllCells)
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_MESSAGE(WM_PANE_LISTCHANGED, OnListChanged)
ON_MESSAGE(WM_PANE_SHOWTOOL, OnShowTool)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_COMMAND(Refresh, OnRefresh)
ON_COMMAND(ActivePaneMenu, OnActivePaneMenu)
END_MESSAGE_MAP()

void CActivePage::OnRefresh()
{
    if (auto* page = Frame().GetActivePageView())
        page->Refresh();
    if (auto* view = Frame().GetActiveDocView())
        view->SendMessageToDescendants(WM_PANE_RELOAD, 0, 0, TRUE, TRUE);
}

void CActivePage::OnActivePaneMenu()
{
    auto* pane = Frame().GetActivePane();
    if (!pane)
        return;
    CRect rect;
    pane->GetWindowRect(&rect);
    pane->PostMessage(WM_CONTEXTMENU, reinterpret_cast<WPARAM>(pane->GetSafeHwnd()), MAKELPARAM(rect.left, rect.top));
}

LRESULT CActivePage::OnSetSymbol(WPARAM symbol, LPARAM)
{
    if (auto* view = Frame().GetActiveDocView())
        view->SendMessage(WM_PANE_SETSYMBOL, symbol);
    return 1;
}

LRESULT CActivePage::OnSetSymbolInAllCells(WPARAM symbol, LPARAM flag)
{
    auto* page = Frame().GetActivePageView();
    return page ? page->SendMessage(WM_PANE_SETSYMBOLALL, symbol, flag) : 0;
}

LRESULT CActivePage::OnListChanged(WPARAM parameter, LPARAM)
{
    auto* list = reinterpret_cast<const CListID*>(parameter);
    auto* pane = Frame().GetActivePane();
    if (!list || !pane)
        return 0;
    if (!pane->GetTraits().takesRankings && list->GetType() == ListSpecial)
        return 1;
    Frame().GetActiveDocView()->SendMessage(WM_PANE_LISTCHANGED, parameter);
    // A pane may have kept its own list: the bars show the one that it has now.
    Frame().FollowActivePane();
    return 1;
}

LRESULT CActivePage::OnShowTool(WPARAM tool, LPARAM flags)
{
    auto* pane = Frame().GetActivePane();
    if (!pane || !pane->GetToolTarget())
        return 0;
    bool shows = LOWORD(flags) != 0, isTakenInHand = HIWORD(flags) != 0;
    if (isTakenInHand)
        pane->GetPaneData()->ToolID = shows ? static_cast<int>(tool) : 0;
    pane->SendMessage(WM_PANE_SHOWTOOL, tool, shows);
    return 0;
}

LRESULT CActivePage::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    auto* command = kind == QOS_Command ? reinterpret_cast<const QosCommand*>(payload) : nullptr;
    if (command && command->command == QOSC_TabFont)
        OnTabFontNotice(atoi(command->text));
    else if (command && command->command == QOSC_Colors)
        FrameWnd()->SendMessageToDescendants(WM_PANE_COLORSCHANGED, 0, 0, TRUE, TRUE);
    return 0;
}

void CActivePage::OnTabFontNotice(int kind)
{
    enum { TabFont = 1, Lists = 2 };
    if (kind != TabFont && kind != Lists) {
        FrameWnd()->SendMessageToDescendants(WM_PANE_AFTERLOGIN, 0, 0, TRUE, TRUE);
        return;
    }
    for (int workspace = 0; workspace < PageWorkspaces; ++workspace) {
        auto* document = Frame().GetWorkspaceDoc(workspace);
        auto* page = document ? dynamic_cast<CPageViewWnd*>(document->GetContentWnd()) : nullptr;
        if (page)
            kind == TabFont ? page->OnFontsChanged() : page->RefreshAfterLogin();
    }
}
