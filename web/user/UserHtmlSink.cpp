#include "web/user/UserHtmlSink.h"

#include "libs/login/QOSProxy.h"
#include "libs/symbols/ListID.h"
#include "pages/PageSplitWnd.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneFrame.h"
#include "services/StockMgr.h"
#include "shell/Messages.h"
#include "web/user/UserPaneWnd.h"

namespace {

constexpr UINT SearchActionText = 62902;
constexpr const char* FundSearch = "TWETFSearch";

bool IsSearchKey(const CString& name)
{
    return name == "WarrantSearch" || name == "WarrantSearchHK" || name == FundSearch;
}

}

BEGIN_MESSAGE_MAP(CUserHtmlSink, CHtmlViewWnd)
ON_WM_CREATE()
ON_MESSAGE(WM_HTML_ACTIVATED, OnActivated)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginMessage)
END_MESSAGE_MAP()

int CUserHtmlSink::OnCreate(const CREATESTRUCT* create)
{
    m_control.SetNoticeParent(TRUE);
    return CHtmlViewWnd::OnCreate(create);
}

void CUserHtmlSink::NavigateUrl(const CString& address)
{
    StopPageData();
    m_address = address;
    NavigateControl(address, false);
}

// The right button brings the pane's menu; with Ctrl it is the page's.
BOOL CUserHtmlSink::PreTranslateMessage(MSG* message)
{
    bool isRightButton = message->message >= WM_RBUTTONDOWN && message->message <= WM_RBUTTONDBLCLK;
    if (!isRightButton || GetKeyState(VK_CONTROL) < 0)
        return CWnd::PreTranslateMessage(message);
    if (message->message == WM_RBUTTONUP)
        m_pane.SendMessage(WM_CONTEXTMENU, reinterpret_cast<WPARAM>(m_hWnd), MAKELPARAM(message->pt.x, message->pt.y));
    else
        m_pane.ActivatePaneFrame();
    return TRUE;
}

LRESULT CUserHtmlSink::OnActivated(WPARAM, LPARAM)
{
    m_pane.ActivatePaneFrame();
    return 0;
}

LRESULT CUserHtmlSink::OnLoginMessage(WPARAM kind, LPARAM payload)
{
    FireEvent("OnUserListChange");
    return CHtmlViewWnd::OnLoginMessage(kind, payload);
}

void CUserHtmlSink::OnDocumentComplete(const CString&)
{
    if (auto* cell = m_pane.GetPaneFrame(); cell && cell->IsActiveCell())
        FocusDocument();
}

void CUserHtmlSink::SetPageInfo(const CString& area, const CString& symbol, const CString& mode)
{
    CHtmlViewWnd::SetPageInfo(area, symbol, mode);
    CString id;
    if (auto* hub = GetSymbolHub(); hub && hub->LookUpSymbolGetString(market::FieldId, symbol, id) && !id.IsEmpty())
        m_pane.BroadcastSymbol(id, false, true);
}

// Into the lists of the page, as far as they aren't locked.
void CUserHtmlSink::OnPageHook(const CString& symbols)
{
    auto* view = m_pane.GetPageView();
    auto* page = view ? view->GetActiveSplitWnd() : nullptr;
    if (!page || symbols.IsEmpty())
        return;
    const CListID list(ListExplicit, symbols);
    page->ForEachShownPane([&](CPaneWnd& pane) {
        if (&pane != &m_pane && pane.GetTraits().isSymbolList)
            pane.SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&list));
    });
}

void CUserHtmlSink::DoPaneAction(const CString& name)
{
    CListID list(ListExplicit, "");
    if (auto* view = m_pane.GetPageView(); view && name == GetString(SearchActionText))
        view->SendMessage(
            WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&list), reinterpret_cast<LPARAM>(name.GetString()));
}

void CUserHtmlSink::SetPaneValue(const CString& name, const CString& value)
{
    if (auto* settings = m_pane.GetSettings(); settings && IsSearchKey(name) && !value.IsEmpty())
        settings->WFilterParam = value;
}

void CUserHtmlSink::GetPaneValue(const CString& name, CString& value)
{
    if (auto* settings = m_pane.GetSettings(); settings && IsSearchKey(name))
        value = settings->WFilterParam.Mid(name == FundSearch ? settings->WFilterParam.Find('?') + 1 : 0);
}
