#include "web/user/UserPaneWnd.h"

#include "pages/Doc.h"
#include "pages/PageData.h"
#include "pages/PageRuleMgr.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneCommands.h"
#include "platform/file/path.h"
#include "platform/win/menu.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"
#include "util/Config.h"
#include "util/Services.h"
#include "web/warrants/UserHtmlSinkEx.h"

IMPLEMENT_DYNCREATE(CUserPaneWnd, CPaneWnd)

namespace {

constexpr UINT SinkId = 9650, ContextMenuId = 9651;
constexpr const char* MainPageMacro = "[WEB.MAINPAGE]";

CString GetMainPagePath()
{
    auto* config = Services().GetConfig();
    return config ? ToNativePath(config->GetWebTemplateFolder() + "\\MainPage\\MainPage.html") : std::string();
}

}

BEGIN_MESSAGE_MAP(CUserPaneWnd, CPaneWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_CONTEXTMENU()
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
ON_COMMAND(CmdPaneSettings, OnSettings)
END_MESSAGE_MAP()

int CUserPaneWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CPaneWnd::OnCreate(create) == -1)
        return -1;
    auto* page = GetPageView() ? GetPageView()->GetPageOf(GetPaneFrame()) : nullptr;
    std::unique_ptr<CUserHtmlSink> sink = IsWarrantRule(page) ? std::make_unique<CUserHtmlSinkEx>(*this, page->Rule)
                                                              : std::make_unique<CUserHtmlSink>(*this);
    if (!sink->Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, {}, this, SinkId))
        return -1;
    m_sink = sink.release();
    return 0;
}

void CUserPaneWnd::Initialize()
{
    CPaneWnd::Initialize();
    NavigateToAddress();
}

bool CUserPaneWnd::IsShowingMainPage() const
{
    return GetSettings() && GetSettings()->LinkAddr.Find(MainPageMacro) >= 0;
}

void CUserPaneWnd::NavigateToAddress()
{
    auto* settings = GetSettings();
    if (!settings)
        return;
    m_sink->GetControl().SetScroll(settings->ShowScroll);
    if (auto* search = dynamic_cast<CUserHtmlSinkEx*>(m_sink))
        return search->ShowActiveItem();
    auto address = settings->LinkAddr.IsEmpty() ? CString(CUserPaneModeData::BlankAddress) : settings->LinkAddr;
    if (auto* colors = GetColorSetOf(this); IsShowingMainPage())
        address.Format("%s?cr=%d", GetMainPagePath(), colors ? colors->GetStyleColumn() : 0);
    m_sink->NavigateUrl(address);
}

void CUserPaneWnd::Activate(bool isShown)
{
    CPaneWnd::Activate(isShown);
    m_sink->ReleasePageFeeds(isShown);
}

void CUserPaneWnd::OnViewVisible(bool isVisible)
{
    m_sink->ReleasePageFeeds(isVisible && IsActivePane());
}

void CUserPaneWnd::Paint(CDC* dc, int scale)
{
    m_sink->PrintTo(dc, scale);
}

bool CUserPaneWnd::GetSymbolID(CString& symbol)
{
    auto* page = GetPageView() ? GetPageView()->GetPageOf(GetPaneFrame()) : nullptr;
    auto* list = IsWarrantRule(page) ? CPageRuleMgr::FindRelatedList(*page) : nullptr;
    return list && list->GetSymbolID(symbol);
}

bool CUserPaneWnd::CopySelection()
{
    if (!m_sink->GetControl().IsSelectedNow())
        return false;
    m_sink->GetControl().Copy();
    return true;
}

// The size of the text is the page's affair.
BOOL CUserPaneWnd::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo)
{
    if (id >= CmdFontLarger && id <= CmdFontDefault && m_sink)
        return m_sink->OnCmdMsg(id, code, extra, handlerInfo);
    return CPaneWnd::OnCmdMsg(id, code, extra, handlerInfo);
}

void CUserPaneWnd::OnSize(UINT type, int width, int height)
{
    CPaneWnd::OnSize(type, width, height);
    if (m_sink && type != SIZE_MINIMIZED && width && height)
        m_sink->MoveWindow(0, 0, width, height);
}

void CUserPaneWnd::OnSetFocus(CWnd*)
{
    m_sink->SetFocus();
}

LRESULT CUserPaneWnd::OnColorsChanged(WPARAM, LPARAM)
{
    return m_sink->SendMessage(WM_PANE_COLORSCHANGED);
}

LRESULT CUserPaneWnd::OnReload(WPARAM, LPARAM)
{
    return m_sink->SendMessage(WM_PANE_RELOAD);
}

void CUserPaneWnd::OnContextMenu(CWnd*, CPoint point)
{
    CMenu menus;
    if (!GetMainFrame() || !GetPageSet() || IsRotating() || !menus.LoadMenu(ContextMenuId))
        return;
    auto* menu = menus.GetSubMenu(0);
    TrimSystemPageMenu(menu);
    TrimContextMenu(menu);
    TrackMenu(*menu, point);
}

void CUserPaneWnd::OnSettings()
{
    CModePS_User sheet(this);
    if (GetSettings() && RunModeSheet(this, sheet, *GetSettings()))
        OnModeDataChanged(&sheet.GetWorkingCopy());
}

void CUserPaneWnd::OnModeDataChanged(CModeData* edited)
{
    if (edited && GetSettings())
        GetSettings()->CopyFrom(*edited);
    NavigateToAddress();
    MarkDocModified(ContentChange, true);
}
