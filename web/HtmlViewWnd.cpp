#include "web/HtmlViewWnd.h"

#include "libs/login/QOSProxy.h"
#include "libs/text/Texts.h"
#include "libs/web/WebRequest.h"
#include "pages/Doc.h"
#include "pages/NavMgr.h"
#include "pages/PageCommands.h"
#include "pages/pane/PaneCommands.h"
#include "pages/XmlConfig.h"
#include "platform/doc/print.h"
#include "platform/net/cookies.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/DesktopBrowser.h"
#include "shell/HelpPanes.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"
#include "util/ProgramLog.h"
#include "util/TextLists.h"
#include "web/PageJson.h"
#include "web/WebAddress.h"
#include "web/WebSites.h"

IMPLEMENT_DYNCREATE(CHtmlViewWnd, CChildViewWnd)

namespace {

constexpr UINT ControlId = 1;
constexpr UINT WM_QUICK_MENU = WM_APP + 1;
constexpr UINT_PTR QuoteTimer = 1, PageMapTimer = 2;
constexpr UINT QuoteGapMs = 50, PageMapGapMs = 50;
constexpr int MostNavigations = 500;
constexpr int SymbolPageItem = 4;
constexpr int HomeSiteMode = 6; // of a main frame
constexpr UINT PrintFailedText = 46901;
constexpr const char* HelpMark = ";WVHELP";

const char* PointedText(WPARAM parameter)
{
    return parameter ? reinterpret_cast<const char*>(parameter) : "";
}

CString WithScheme(const CString& address, int kind)
{
    bool isPlain = address.Left(5).CompareNoCase("https") != 0;
    return isPlain ? CLinkUrl::GetSchemeName(kind) + address.Mid(address.Find("://")) : address;
}

bool ParseWebLink(const CString& address, CLinkUrl& link)
{
    return link.Parse(address) && (link.GetKind() == LinkHttp || link.GetKind() == LinkHttp2);
}

}

BEGIN_MESSAGE_MAP(CHtmlViewWnd, CChildViewWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_TIMER()
ON_MESSAGE(WM_RW_NOTIFY, OnDataMessage)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginMessage)
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
ON_MESSAGE(WM_HTML_OPENOUTSIDE, OnOpenOutside)
ON_MESSAGE(WM_HTML_TITLE, OnTitle)
ON_MESSAGE(WM_HTML_STATUS, OnStatus)
ON_MESSAGE(WM_QUICK_MENU, OnQuickMenu)
ON_COMMAND_RANGE(CmdFontLarger, CmdFontDefault, OnFontCommand)
ON_UPDATE_COMMAND_UI_RANGE(CmdFontLarger, CmdFontDefault, OnUpdateFontCommand)
ON_COMMAND(page_command::Copy, OnCopy)
ON_COMMAND_RANGE(CmdPreviousSymbol, CmdNextSymbol, OnNeighbour)
ON_UPDATE_COMMAND_UI_RANGE(CmdPreviousSymbol, CmdNextSymbol, OnUpdateNeighbour)
ON_COMMAND_RANGE(CmdSymbolTrendPage, CmdSymbolChartPage, OnSymbolPage)
END_MESSAGE_MAP()

// ---- The window ---------------------------------------------------------------------------------------------------

int CHtmlViewWnd::OnCreate(const CREATESTRUCT* create)
{
    auto* colors = GetColorSetOf(this);
    if (CChildViewWnd::OnCreate(create) == -1 || !GetSymbolHub()
        || !m_control.Create({}, this, ControlId, 3, colors ? colors->GetStyleColumn() : 0, WS_CHILD | WS_VISIBLE))
        return -1;
    m_font.ResetToDefault();
    m_control.SetHtmlExternal(this);
    m_control.SetbHandleLink(TRUE);
    return GetSymbolHub()->AddNotifyWnd(m_hWnd) ? 0 : -1;
}

void CHtmlViewWnd::OnDestroy()
{
    FireEvent("OnZoltExternalonunload");
    m_control.SetHtmlExternal(nullptr);
    StopPageData();
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    CChildViewWnd::OnDestroy();
}

void CHtmlViewWnd::OnSize(UINT type, int width, int height)
{
    CChildViewWnd::OnSize(type, width, height);
    if (type != SIZE_MINIMIZED && width && height && m_control.GetSafeHwnd())
        ResizeControl(width, height);
}

void CHtmlViewWnd::FocusDocument()
{
    if (MayTakeFocus())
        m_control.SetFocusToDocument();
}

void CHtmlViewWnd::FireEvent(const CString& name, const std::vector<CString>& arguments)
{
    m_control.PostEvent(name, arguments);
}

LRESULT CHtmlViewWnd::OnDataMessage(WPARAM kind, LPARAM payload)
{
    if (TakeNotify(DataNotify::FromMessage(kind, payload)) && !std::exchange(m_isQuoteTimerSet, true))
        SetTimer(QuoteTimer, QuoteGapMs, nullptr);
    return 1;
}

void CHtmlViewWnd::OnTimer(UINT_PTR timer)
{
    KillTimer(timer);
    if (timer == PageMapTimer)
        return NavigateControl(m_unmapped, true);
    m_isQuoteTimerSet = false;
    FireQuoteEvents();
}

LRESULT CHtmlViewWnd::OnLoginMessage(WPARAM kind, LPARAM payload)
{
    if (kind != QOS_LoginAnswer || !payload || *reinterpret_cast<const std::int32_t*>(payload) != 0)
        return 0;
    CString headers;
    AppValues().BuildWebRequestHeaders(m_address, headers);
    m_control.SetHeader(headers);
    AskForMenu(m_menu.id);
    return 0;
}

void CHtmlViewWnd::Reload()
{
    ResetHtmlData();
    m_menu = {};
    RefreshPooledSymbols();
    m_control.MoveScrollBar();
    m_control.Refresh();
}

LRESULT CHtmlViewWnd::OnReload(WPARAM, LPARAM)
{
    Reload();
    return 0;
}

LRESULT CHtmlViewWnd::OnOpenOutside(WPARAM address, LPARAM)
{
    // Not through the frame, which would find commands inside a stranger's address.
    ShowInDesktopBrowser(this, PointedText(address));
    return 0;
}

LRESULT CHtmlViewWnd::OnStatus(WPARAM text, LPARAM)
{
    if (auto* frame = GetFrame())
        frame->SetStatusText(PointedText(text));
    return 0;
}

// ---- Navigation ---------------------------------------------------------------------------------------------------

bool CHtmlViewWnd::HasDocumentKind(int kind) const
{
    return GetDocument() && GetDocument()->GetKind() == kind;
}

void CHtmlViewWnd::OnInitialView()
{
    if (auto* document = GetDocument()) {
        m_address = StripPipeSegment(document->GetWebAddress());
        NavigateControl(m_address, true);
    }
}

bool CHtmlViewWnd::Navigate(const CString& address)
{
    if (address.IsEmpty() || !HasDocumentKind(LinkHttp) || m_navigations >= MostNavigations)
        return false;
    Navigate(StripPipeSegment(address), { .allowsRedirect = true });
    return true;
}

void CHtmlViewWnd::Navigate(const CString& address, Way way)
{
    ++m_navigations;
    m_classPages.clear();
    auto expanded = ExpandWebAddress(address);
    OnTopLevelNavigate(expanded, way);
    m_address = expanded;
    NavigateControl(expanded, way.allowsRedirect);
}

void CHtmlViewWnd::NavigateControl(const CString& address, bool allowsRedirect)
{
    if (address.IsEmpty())
        return;
    KillTimer(PageMapTimer);
    auto target = address;
    target.Replace(HelpMark, "");
    target = ToBrowserAddress(ExpandWebAddress(target));
    CString headers;
    AppValues().BuildWebRequestHeaders(target, headers);
    WindowGuard alive(this);
    if (allowsRedirect && target.Find("qov3.aspx") < 0 && GetFrame() && GetFrame()->GetMode() != HomeSiteMode) {
        auto mapped = ResolveRedirect(target);
        if (!alive)
            return;
        if (!mapped) {
            m_unmapped = address;
            SetTimer(PageMapTimer, PageMapGapMs, nullptr);
            return;
        }
        target = *mapped;
    }
    m_page.address.Empty(); // so that the control's notice of this navigation records nothing
    m_control.SetHeader(headers);
    m_control.SetScroll(m_control.IsScrollShown() && !HasDocumentKind(LinkHttp2));
    m_control.Navigate(target);
}

std::optional<CString> CHtmlViewWnd::ResolveRedirect(const CString& address)
{
    auto* sites = FindFrameMgrFeature<CWebSites>();
    auto keys = ReadPageKeys(address);
    if (!sites || !keys || !IsOfSite(address, GetSymbolHub()->GetHtmlServer()))
        return address;
    auto& map = sites->GetPageMap();
    if (map.IsOnItsWay())
        return {};
    auto* panes = GetHelpPanes(GetFrame());
    auto mapped = map.GetPageJSON(address, keys->values);
    if (mapped.IsEmpty() || mapped == address)
        mapped = map.GetPageUrl(address, keys->values);
    else {
        auto page = ParseJson(mapped).value_or(Json::Value());
        mapped = ::TextOf(MemberOf(page, "url"));
        if (panes && IsInFront())
            panes->UpdateHelpPane(atoi(::TextOf(MemberOf(page, "hMenu"))) == 1 ? address + HelpMark : address);
    }
    auto result = mapped[0] == '/' && mapped.Find("aspx?") < 0 ? ExpandWebAddress("http://[ZOLT.HTMLSERVER]" + mapped)
                                                               : address;
    if (keys->namesGroup)
        SetCookie(result.SpanExcluding("?"), "ZoltGroup", keys->values[0]);
    return result;
}

void CHtmlViewWnd::RecordAddress(const CLinkUrl& link, const CString& title, bool addsToHistory)
{
    auto* document = GetDocument();
    if (!document)
        return;
    auto kept = link;
    kept.Parse(DefuseAddress(link.GetAddress()));
    document->SetWebLink(kept);
    document->SetTitle(title);
    addsToHistory ? document->UpdateNavRecord() : document->RefreshNavRecord();
}

void CHtmlViewWnd::OnTopLevelNavigate(const CString& address, Way way)
{
    CLinkUrl next;
    if (!ParseWebLink(address, next))
        return;
    StopPageData();
    // A page that sends its visitor on before it is complete takes no place in the history.
    if (std::exchange(m_page, {}).address.IsEmpty() || address.Right(4).CompareNoCase(".pdf") == 0)
        return;
    m_address = way.keepsScheme ? WithScheme(address, HasDocumentKind(LinkHttp2) ? LinkHttp2 : LinkHttp) : address;
    next.Parse(m_address);
    RecordAddress(next, GetString(texts::Loading), way.addsToHistory);
}

void CHtmlViewWnd::OnBeforeNavigate(
    const char* address, unsigned long, const char* target, CByteArray&, const char*, int*)
{
    CString text = address;
    if (!*target && !m_control.IsBeingLeft()) {
        m_leftPage = LeftPage { m_page, GetPageData(), m_address };
        if (auto* document = GetDocument()) {
            m_leftPage->link = document->GetLinkUrl();
            m_leftPage->title = document->GetTitle();
        }
    }
    if (!*target)
        OnTopLevelNavigate(text, { .keepsScheme = true, .addsToHistory = true });
    // Queries may hold the user's key.
    WriteProgramLog(LogInformation, "CHtmlViewWnd::OnBeforeNavigate() : Url = %s", text.SpanExcluding("?"));
}

void CHtmlViewWnd::OnDocumentComplete(const CString& address)
{
    WriteProgramLog(LogInformation, "CHtmlViewWnd::OnDocumentComplete() : Url = %s", address.SpanExcluding("?"));
    CLinkUrl link;
    if (!ParseWebLink(address, link) || !GetDocument())
        return;
    FocusDocument();
    if (!m_page.address.IsEmpty())
        return;
    CString title;
    m_control.GetHtmltagContent("title", title);
    if (IsOfSite(address, CWebSites::GetPartnerServer())) {
        if (auto name = GetLastSegment(address); !name.IsEmpty()) {
            title = name;
            title.Replace('.', '_');
        }
        m_menu = {};
        ShowMenuXml();
        ShowMenuCode();
    }
    if (address.Find("KorlWeb") >= 0)
        return GetDocument()->SetTitle(title);
    m_page.address = WithScheme(address, GetDocument()->GetKind());
    link.Parse(m_page.address);
    RecordAddress(link, title, false);
}

void CHtmlViewWnd::OnPageStayed()
{
    auto left = std::exchange(m_leftPage, {});
    if (!left)
        return;
    m_page = left->page;
    m_address = left->address;
    ResumePageData(left->data);
    auto* document = GetDocument();
    if (!document)
        return;
    auto* before = document->GetNavMgr()->GetRecord(-1);
    if (before && before->link.IsEqual(left->link) && !document->GetLinkUrl().IsEqual(left->link))
        document->GetNavMgr()->DropCurrent();
    document->SetWebLink(left->link);
    document->SetTitle(left->title);
    document->RefreshNavRecord();
}

LRESULT CHtmlViewWnd::OnTitle(WPARAM title, LPARAM)
{
    bool isOfThisPage = !m_page.address.IsEmpty() || m_control.HasFailed();
    if (GetDocument() && GetDocument()->IsWebDocument() && *PointedText(title) && m_page.title.IsEmpty()
        && isOfThisPage)
        GetDocument()->SetTitleAndNav(PointedText(title));
    return 0;
}

void CHtmlViewWnd::SetPageTitle(const CString& address, const CString& title)
{
    CLinkUrl link;
    if (!GetDocument() || !ParseWebLink(address, link))
        return;
    auto reported = WithScheme(address, GetDocument()->GetKind());
    bool isAnother = !m_page.address.IsEmpty() && m_page.address != reported;
    link.Parse(reported);
    if (m_page.address.IsEmpty())
        link.SetTarget("SET_TITLE");
    m_page.address = reported;
    m_page.title = title;
    RecordAddress(link, title, isAnother);
    ShowMenu();
}

// ---- Symbols ------------------------------------------------------------------------------------------------------

void CHtmlViewWnd::SetPageInfo(const CString& area, const CString& symbol, const CString& mode)
{
    m_page.area = area;
    m_page.symbol = symbol;
    m_page.mode = mode;
    SetNeighbourSymbols({}, {});
}

void CHtmlViewWnd::SetNeighbourSymbols(const CString& previous, const CString& next)
{
    m_page.previousSymbol = previous;
    m_page.nextSymbol = next;
}

void CHtmlViewWnd::SetSymbolClassPages(const CString& list)
{
    m_classPages.clear();
    for (auto& item : SplitText(list, ',')) {
        if (auto parts = SplitText(item, ';'); parts.size() >= 2)
            m_classPages[parts[1]] = parts[0];
    }
}

int CHtmlViewWnd::AcceptsSymbol(const CString&, bool)
{
    return !m_page.symbol.IsEmpty() || !m_classPages.empty();
}

CString CHtmlViewWnd::GetSymbolAddress(const CString& symbol, const CString& area)
{
    CString exchange;
    GetSymbolHub()->LookUpSymbolGetString(market::FieldExchange, symbol, exchange);
    if (auto page = m_classPages.find(exchange); page != m_classPages.end())
        return ExpandWebAddress("http://[ZOLT.HTMLSERVER]/ZoltWeb/" + page->second + HelpMark, symbol);
    auto mode = area.CompareNoCase(m_page.area) == 0 ? m_page.mode : CString();
    return FillAddressTemplate(GetConfigUrl(SymbolPageItem), { area, symbol, mode });
}

void CHtmlViewWnd::SetSymbol(const CString& symbol)
{
    CString area;
    if (!GetDocument() || !GetSymbolHub()->LookUpSymbolGetString(market::FieldArea, symbol, area))
        return;
    auto address = GetSymbolAddress(symbol, area);
    if (address.IsEmpty())
        return;
    m_control.SetScroll(TRUE);
    Navigate(address, { .addsToHistory = true });
    m_page.symbol = symbol;
    if (auto* panes = GetHelpPanes(GetFrame()))
        panes->UpdateHelpPane(address);
}

LRESULT CHtmlViewWnd::OnSetSymbol(WPARAM symbol, LPARAM)
{
    if (auto id = CString(PointedText(symbol)).SpanExcluding("|"); !id.IsEmpty())
        SetSymbol(id);
    return 1;
}

void CHtmlViewWnd::OnNeighbour(UINT id)
{
    SetSymbol(CString(id == CmdNextSymbol ? m_page.nextSymbol : m_page.previousSymbol));
}

void CHtmlViewWnd::OnUpdateNeighbour(CCmdUI* command)
{
    command->Enable(!(command->m_nID == CmdNextSymbol ? m_page.nextSymbol : m_page.previousSymbol).IsEmpty());
}

void CHtmlViewWnd::OnSymbolPage(UINT id)
{
    ExecSymbolCommand(m_page.symbol, id == CmdSymbolTrendPage ? "ExecTick" : "ExecK");
}

void CHtmlViewWnd::OpenUrlPopup(const CString& address)
{
    OpenFrameAddress(ExpandWebAddress(address, m_page.symbol));
}

// After the page's call, during which all pages stand still.
void CHtmlViewWnd::ShowQuickMenu(const CString& symbol)
{
    m_menuSymbol = symbol;
    PostMessage(WM_QUICK_MENU);
}

LRESULT CHtmlViewWnd::OnQuickMenu(WPARAM, LPARAM)
{
    TrackSymbolMenu(std::exchange(m_menuSymbol, {}));
    return 0;
}

// ---- Look ---------------------------------------------------------------------------------------------------------

CString CHtmlViewWnd::GetCssText() const
{
    CString css;
    int size = m_font.GetSize();
    AppValues().ExpandFontSizeMacros(css, size ? &size : nullptr, GetColorSetOf(this));
    return css;
}

void CHtmlViewWnd::SetFlag(const CString& name, const CString& value)
{
    m_followsCss |= atoi(name) == 0 && atoi(value) == 1;
}

void CHtmlViewWnd::OnStyleChanged()
{
    if (auto* colors = GetColorSetOf(this))
        m_control.SetScrollBarColor(colors->GetStyleColumn());
    if (m_followsCss)
        FireEvent("OnSetCSS");
}

LRESULT CHtmlViewWnd::OnColorsChanged(WPARAM, LPARAM)
{
    OnStyleChanged();
    return 0;
}

void CHtmlViewWnd::OnFontCommand(UINT id)
{
    if (m_followsCss
        && (id == CmdFontLarger        ? m_font.Enlarge()
                : id == CmdFontSmaller ? m_font.Shrink()
                                       : m_font.ResetToDefault()))
        OnStyleChanged();
}

void CHtmlViewWnd::OnUpdateFontCommand(CCmdUI* command)
{
    m_followsCss ? m_font.UpdateSizeCommandUI(command) : command->Enable(FALSE);
}

void CHtmlViewWnd::GetViewSize(CString& size)
{
    CRect client;
    m_control.GetClientRect(client);
    if (GetDocument() && IsInFront())
        size.Format("%dX%d", client.Width(), client.Height());
}

void CHtmlViewWnd::PrintTo(CDC* dc, int scale)
{
    CRect place;
    m_control.GetWindowRect(place);
    ScreenToClient(place);
    auto origin = dc->GetWindowOrg();
    dc->SetWindowOrg(origin.x - place.left, origin.y - place.top);
    m_control.Printing(dc, scale);
    dc->SetWindowOrg(origin.x, origin.y);
}

bool CHtmlViewWnd::PrintItself(bool isPreview)
{
    CPrintDialog dialog(FALSE, PD_ALLPAGES | PD_USEDEVMODECOPIES | PD_NOPAGENUMS | PD_NOSELECTION, this);
    dialog.m_documentName = GetDocument() ? GetDocument()->GetTitle() : m_page.title;
    WindowGuard alive(this);
    if (!isPreview && (dialog.DoModal() != IDOK || !alive))
        return true;
    if (!(isPreview ? m_control.IEDefaultPrintPreview("", "") : m_control.PrintPages(dialog.m_printer)) && alive)
        ShowMessageBoxById(this, PrintFailedText);
    return true;
}

// ---- Questions and commands of the page -----------------------------------------------------------------------------

void CHtmlViewWnd::GetAppValue(const CString& name, const CString& argument, const CString&, CString& value)
{
    if (name != "CSSTYPE")
        CTerminalBridge::GetAppValue(name, argument, {}, value);
    else if (m_followsCss)
        value = GetCssText();
}

int CHtmlViewWnd::ExecCommand(const CString& name, const CString& parameter, const CString&)
{
    if (name != "V2SetMenuType")
        return CTerminalBridge::ExecCommand(name, parameter, {});
    AskForMenu(m_menu.ApplyMenuType(parameter));
    return 1;
}

void CHtmlViewWnd::OnWriteLog(const CString& text)
{
    const std::pair<const char*, CString> lines[] = { { "FullID", AppValues().GetUserMacroValue("USERIDFULL") },
        { "Url", m_page.address.SpanExcluding("?") }, { "Title", m_page.title }, { "Area", m_page.area },
        { "SymbolID", m_page.symbol }, { "Mode", m_page.mode }, { "Log", text } };
    for (auto& [name, value] : lines)
        WriteProgramLog(LogError, "CHtmlViewWnd::OnWriteLog() : %s : %s\n", name, value);
}

// ---- The page's menu ----------------------------------------------------------------------------------------------

void CHtmlViewWnd::AskForMenu(const std::optional<CString>& id)
{
    if (id)
        FireEvent("OnGetHtmlMenuData", { *id, AppValues().GetLangCode() });
}

void CHtmlViewWnd::OnGetHtmlMenuData(const CString& group, const CString& menu)
{
    m_page.hasMenu = group != CHtmlMenuData::None && menu != CHtmlMenuData::None;
    if (m_menu.Holds(group, menu) && IsInFront())
        ShowMenuXml();
    AskForMenu(m_menu.Announce(group, menu, m_page.symbol));
}

void CHtmlViewWnd::SetMenuXml(const CString& text)
{
    m_page.hasMenu = true;
    m_menu.xml = text;
    if (IsInFront())
        ShowMenuXml();
}

void CHtmlViewWnd::SetMenuCode(const CString& text)
{
    m_menu.code = text;
    if (IsInFront())
        ShowMenuCode();
}

void CHtmlViewWnd::ShowMenu()
{
    if (!m_page.hasMenu || !IsInFront())
        return;
    ShowMenuXml();
    ShowMenuCode();
}

void CHtmlViewWnd::ShowMenuXml()
{
    auto* document = GetDocument();
    auto* panes = document ? GetHelpPanes(GetFrame()) : nullptr;
    if (!panes)
        return;
    if (bool isShown = panes->LocateInHelpPane(IHelpPanes::MenuXml, m_menu.xml); isShown != document->IsHelp()) {
        document->SetHelp(isShown);
        document->RefreshNavRecord();
    }
}

void CHtmlViewWnd::ShowMenuCode()
{
    if (auto* panes = GetDocument() ? GetHelpPanes(GetFrame()) : nullptr)
        panes->LocateInHelpPane(IHelpPanes::MenuCode, m_menu.code);
}

void CHtmlViewWnd::ExecMenuCommand(const CString& command)
{
    if (command.Left(4).CompareNoCase("Exec") == 0)
        return ExecSymbolCommand(m_page.symbol, command);
    if (command.IsEmpty() || m_menu.parameters.IsEmpty())
        return;
    if (CLinkUrl link; link.Parse(command) && link.GetKind() == LinkOutside)
        OpenFrameAddress(ApplyMenuParameters(command, m_menu.parameters));
    else if (command[0] == '/')
        Navigate(
            ApplyMenuParameters("http://[ZOLT.HTMLSERVER]" + command, m_menu.parameters), { .addsToHistory = true });
}
