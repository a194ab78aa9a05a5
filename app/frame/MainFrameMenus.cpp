/*
 * Turns the XML configuration into the frame's menus and carries out what the user picks from
 * them. While a menu is built, addresses are entered in a command map that gives them ids from its
 * own range; when an id comes back as a command, the map yields the address, macros are filled in
 * and the result is run as an action or opened as a URL. InitCommandMaps must set the ranges
 * before anything is built. Commands for a symbol work on m_menuSymbol, m_pendingAction and
 * m_pendingText, which are set first and read when a posted command arrives.
 */
#include "app/frame/MainFrame.h"
#include "app/frame/MenuAddress.h"
#include "app/frame/MenuBuilder.h"
#include "app/frame/StatusBar.h"
#include "libs/market/Fields.h"
#include "libs/program/Common.h"
#include "libs/quotes/StockAttr.h"
#include "libs/symbols/ListID.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/symbols/SymbolTable.h"
#include "pages/ChildViewWnd.h"
#include "pages/PageNoFile.h"
#include "pages/XmlConfig.h"
#include "pages/XmlConfigMgr.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/bars/ControlPopup.h"
#include "services/accounts/AccountMgr.h"
#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/FrameCommands.h"
#include "shell/MenuHandler.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/Values.h"

namespace {

// Only the start of the macro, so that one search finds both [ZOLTSTKPAGE.SYMBOL] and
// [ZOLTSTKPAGE.AREA].
constexpr const char* PageSymbolMacro = "[ZOLTSTKPAGE.";
constexpr UINT GeneralText = 63759;
constexpr UINT TodaysNewsText = 64929;
constexpr UINT OwnTrendText = 47092;
constexpr UINT OwnChartText = 47093;
constexpr UINT TrendText = 47096;
constexpr UINT WarrantsText = 40049;
constexpr UINT FuturesText = 40056;
constexpr int WarrantsAttribute = 16;
constexpr int FuturesAttribute = 21;
constexpr int WarrantsUrl = 5;
constexpr int FuturesUrl = 108;
constexpr int GeneralMap = 1877;

// Only the part before the first | is looked up, so "X|Y" is asked as "X". Without a hub or a
// table the result is empty, which callers take as having no such attribute.
CString GetAttributeOf(const CString& symbol, int field)
{
    CString text;
    auto* hub = GetStockMgr();
    if (auto* table = hub ? hub->GetSymbolTableMgr() : nullptr)
        table->LookUpSymbolGetExAttr(field, symbol.SpanExcluding("|"), text);
    return text;
}

// Addresses take a list, while some windows know a group by its bare id.
CString MakeListText(const CString& text)
{
    auto* lists = GetStockMgr() ? GetStockMgr()->GetSymbolListMgr() : nullptr;
    void* group = nullptr;
    if (!lists || text.IsEmpty() || CListID().FromString(text))
        return text;
    // The list types are tried in this order and the first that knows the id wins; a text that
    // none of them knows is returned as it came.
    for (int type : { ListGroup, ListSpecial, ListFeatureGroup, ListCloud }) {
        if (lists->GetGroupHandle(GetGroupKindOfList(type), text, &group))
            return CListID(type, text).ToString();
    }
    return text;
}

// Web pages know only symbols that belong to an area.
CString FillPageSymbol(CString address, CString symbol)
{
    CLinkUrl link;
    CString area;
    bool isWeb = link.Parse(address) && link.GetKind() != LinkPage;
    auto* hub = GetStockMgr();
    // Only web addresses are looked up, and a failed lookup empties the symbol. For an address of
    // a page the area stays empty, so its macro below gets A-CN.
    if (isWeb && !(hub && hub->LookUpSymbolGetString(market::FieldArea, symbol, area)))
        symbol.Empty();
    address.Replace("[ZOLTSTKPAGE.SYMBOL]", symbol);
    address.Replace("[ZOLTSTKPAGE.AREA]", area.IsEmpty() ? CString("A-CN") : area);
    return address;
}

MenuRights GetMenuRights()
{
    MenuRights rights;
    rights.hasFunction = [](const CString& name) {
        auto text = ";FUNC:" + name;
        return AppValues().CheckFuncTagEx(text);
    };
    rights.isEntitled = [](const CString& exchanges) {
        int isEntitled = 0;
        auto* hub = GetStockMgr();
        return hub && hub->IsAnyExchAuthorized(exchanges, &isEntitled) && isEntitled;
    };
    auto* accounts = GetAccountMgr();
    rights.hasSmartOrders = accounts && accounts->GetMainAccountPermission(ChannelWeb) == 1;
    rights.hiddenCaption = GetString(TodaysNewsText);
    return rights;
}

bool HasGeneralMenu()
{
    auto* settings = GetLoginSetting();
    return settings && !settings->ServiceCatalog().IsEmpty();
}

}

// ---- Building -----------------------------------------------------------------------------------------------------

BOOL CMainFrame::InitCommandMaps()
{
    Map(MenuMap).Reset(FirstMenuAddress, LastMenuAddress);
    Map(FavouriteMap).Reset(FirstFavourite, LastFavourite);
    Map(SymbolMap).Reset(FirstSymbolItem, LastSymbolItem);
    Map(AccountMap).Reset(FirstAccount, LastAccount);
    // FirstPopupAddress itself is left out: InsertGeneralMenu gives it to the pop-up control, and
    // OnUpdateMenuAddress enables an id that has no entry.
    Map(PopupMap).Reset(FirstPopupAddress + 1, LastPopupAddress);
    if (RebuildTopMenus())
        return TRUE;
    _qoSetErrCode(FrameFailedText);
    return FALSE;
}

BOOL CMainFrame::BuildMenuItem2(CCmdMgr& commands, const XmlNode& node, CMenu& menu)
{
    auto rights = GetMenuRights();
    // While it builds, the builder reports page numbers, companion pages and descriptions through
    // these callbacks, so a rebuild also renews those tables.
    CMenuBuilder builder(commands, rights);
    if (auto* numbers = Services().GetPageNoFile()) {
        builder.onPageNumber = std::bind_front(&CPageNoFile::SetEntry, numbers);
        builder.onCompanionPage = std::bind_front(&CPageNoFile::SetWVUSKey, numbers);
    }
    builder.onDescription = std::bind_front(&CXmlConfigMgr::SetDescription, GetXmlConfigMgr());
    bool isHandled = builder.Build(node, menu);
    // Groups add up over several builds, those of symbol menus included, until RebuildTopMenus
    // clears the set.
    m_expandedGroups.insert(builder.GetExpandedGroups().begin(), builder.GetExpandedGroups().end());
    return isHandled;
}

BOOL CMainFrame::RebuildTopMenus()
{
    auto* configuration = GetXmlConfigMgr();
    if (!configuration)
        return FALSE;
    m_expandedGroups.clear();
    auto menus = configuration->GetMenus(0);
    // Every top menu gets a fresh popup, even beyond the configured ones: with three configured
    // menus and five slots, the last two are left empty.
    for (std::size_t i = 0; i < m_topMenus.size(); ++i) {
        m_topMenus[i].DestroyMenu();
        m_topMenus[i].CreatePopupMenu();
        if (i < menus.size())
            BuildMenuItem2(Map(MenuMap), menus[i], m_topMenus[i]);
    }
    return TRUE;
}

void CMainFrame::RebuildMenus()
{
    // The menu map and the system page numbers are emptied before the build that enters new ones;
    // SymbolMap stays empty until BuildSymbolMenu runs.
    Map(MenuMap).Clear();
    Map(SymbolMap).Clear();
    if (auto* numbers = Services().GetPageNoFile())
        numbers->ClearSystemEntries();
    if (RebuildTopMenus())
        AttachTopMenus();
    if (auto* bar = GetFrameBar(CommonPagesBar))
        FillCommonPagesBar(*bar);
    FindSymbolPages();
    m_features.Tell(&CFrameFeature::OnMenusRebuilt);
}

// An address that says "popup" leads to another map, whose own addresses are all items.
void CMainFrame::FillMapMenu(CMenu& menu, int map)
{
    auto* configuration = GetXmlConfigMgr();
    auto addItem = [this](CMenu& target, const CQOMapNode& node) {
        // A node without an address, or one for which the map gives no id, gets no item.
        if (auto id = node.address.IsEmpty() ? 0 : Map(PopupMap).AddCommand(node.address, node.name, node.name))
            target.AppendMenu(MF_STRING, id, EscapeCaption(node.name));
    };
    Map(PopupMap).Clear();
    for (auto& node : configuration ? configuration->GetModuleMapArray(map) : std::vector<CQOMapNode>()) {
        CLinkUrl link;
        if (node.address.Find("popup") < 0 || !link.Parse(node.address)) {
            addItem(menu, node);
            continue;
        }
        CMenu popup;
        popup.CreatePopupMenu();
        // The query of the address is the number of the inner map, so a query of 12 lists the
        // nodes of map 12.
        for (auto& inner : configuration->GetModuleMapArray(atoi(link.GetQuery())))
            addItem(popup, inner);
        // Detach hands the menu handle to the parent, which destroys it along with itself;
        // otherwise the local CMenu would destroy it at the end of this round.
        menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(popup.Detach()), EscapeCaption(node.name));
    }
}

void CMainFrame::InsertGeneralMenu()
{
    auto* controls = GetCommandBars()->GetMenuBar()->GetControls();
    auto* place = controls->FindControl(GeneralMenu);
    if (!place)
        return;
    // The index is read before the placeholder goes, so that the new pop-up takes its place.
    // Without a service catalog the placeholder is removed and nothing replaces it.
    int position = place->GetIndex();
    controls->Remove(place);
    if (!HasGeneralMenu())
        return;
    CMenu menu;
    menu.CreatePopupMenu();
    FillMapMenu(menu, GeneralMap);
    auto* popup = new CXTPControlPopup;
    popup->SetCaption(GetString(GeneralText));
    controls->Add(popup, FirstPopupAddress, position);
    popup->SetMenu(&menu);
}

void CMainFrame::OnUpdateGeneralItem(CCmdUI* command)
{
    command->Enable(HasGeneralMenu());
}

// Returns null if the configuration has no menu for this type; otherwise the caller owns the menu
// and must delete it. SymbolMap holds one symbol menu at a time, so ids of an earlier menu lose
// their meaning here.
CMenu* CMainFrame::BuildSymbolMenu(int type, int subType, const CString& symbol)
{
    auto* configuration = GetXmlConfigMgr();
    auto node = configuration ? configuration->GetSymbolMenuNode(type, subType) : XmlNode();
    if (!node)
        return nullptr;
    auto menu = std::make_unique<CMenu>();
    menu->CreatePopupMenu();
    Map(SymbolMap).Clear();
    BuildMenuItem2(Map(SymbolMap), node, *menu);
    auto add = [&](bool isThere, UINT id, UINT text) {
        if (isThere)
            menu->AppendMenu(MF_STRING, id, GetString(text));
    };
    auto* parameters = Services().GetSysParam();
    add(parameters && !parameters->CustomPage0.IsEmpty(), OwnTrendPage, OwnTrendText);
    add(parameters && !parameters->CustomPage1.IsEmpty(), OwnChartPage, OwnChartText);
    add(!GetAttributeOf(symbol, WarrantsAttribute).IsEmpty(), RelatedWarrants, WarrantsText);
    add(!GetAttributeOf(symbol, FuturesAttribute).IsEmpty(), RelatedFutures, FuturesText);
    // The chosen command runs later and carries only an id, so the symbol is kept here for
    // OnSymbolItemNow, OnSymbolAction and OnRelatedSymbols.
    m_menuSymbol = symbol;
    m_features.Tell(&CFrameFeature::ExtendSymbolMenu, *menu, symbol);
    return menu.release();
}

// ---- Addresses of menu items --------------------------------------------------------------------------------------

bool CMainFrame::IsExchangeOfUser(const CString& exchange) const
{
    // Separators on both ends let a whole name be searched: "HK,CN" becomes ";HK;CN;" and then
    // ";HK;SZ;SH;", so "SH" is found but "S" is not.
    auto exchanges = ";" + AppValues().GetHtmlKey(false) + ";";
    exchanges.Replace(",", ";");
    exchanges.Replace(";CN;", ";SZ;SH;");
    return !exchange.IsEmpty() && exchanges.Find(";" + exchange + ";") >= 0;
}

// The symbol that the user looks at, where the address wants one and its exchange allows it.
CString CMainFrame::ExpandMenuSymbol(CString address, MenuSource source)
{
    if (address.Find(PageSymbolMacro) >= 0) {
        CString symbol;
        if (auto* content = GetActiveContent())
            content->GetActiveSymbol(symbol);
        address = FillPageSymbol(address, symbol);
    }
    if (address.Find(MenuSymbolMacro) < 0)
        return AppValues().ReplaceUrlMacros(address);
    CString symbol;
    // What stands in the symbol edit box goes before the symbol of the active content.
    auto text = GetSymbolEditText();
    if (auto* content = GetActiveContent(); content && text.IsEmpty())
        content->GetActiveSymbol(text);
    if (auto* hub = GetStockMgr(); hub && !text.IsEmpty())
        hub->LookUpSymbolGetString(market::FieldId, text, symbol);
    auto exchange = CSymbolTableMgr::GetSymbolAndExchID(symbol).second;
    if (!IsExchangeOfUser(exchange))
        symbol.Empty();
    return AppValues().ReplaceUrlMacros(FillMenuSymbol(address, symbol, exchange, source), symbol);
}

CString CMainFrame::ExpandMenuAddress(CString address, MenuSource source)
{
    return AppendCellReference(ExpandMenuSymbol(std::move(address), source));
}

void CMainFrame::OnMenuAddress(UINT id)
{
    bool isOfMap = id >= FirstPopupAddress;
    if (auto* command = Map(isOfMap ? PopupMap : MenuMap).GetCommand(id))
        OpenItem(*command, ExpandMenuAddress(command->address, isOfMap ? MenuSource::ModuleMap : MenuSource::TopMenu));
}

void CMainFrame::OnUpdateMenuAddress(CCmdUI* command)
{
    auto id = command->m_nID;
    // The tests go from the highest range down, which relies on the ids of MenuMap lying below
    // those of SymbolMap, and these below those of PopupMap.
    auto* item = Map(id >= FirstPopupAddress ? PopupMap : id >= FirstSymbolItem ? SymbolMap : MenuMap).GetCommand(id);
    bool isAction = item && IsMenuAction(item->address);
    command->Enable(!item // it is a pop-up
        || (isAction ? CanRunMenuAction(item->address) : CanOpenUrl(item->address)));
}

// Items are the configuration's own: their actions run, with whatever symbol is in them by now.
void CMainFrame::OpenItem(const CCmdMgr::Command& item, const CString& address)
{
    if (IsMenuAction(item.address))
        HandleMenuAction(address);
    else
        OpenMenuAddress(address);
}

bool CMainFrame::OpenMenuAddress(const CString& address)
{
    if (address.IsEmpty())
        return false;
    OpenUrl(address);
    return true;
}

// ---- Commands for a symbol ----------------------------------------------------------------------------------------

// After the menu has closed.
void CMainFrame::OnSymbolItem(UINT id)
{
    // The offset tells the posted command from the menu's own: item id n is posted as n +
    // SymbolItemOffset, and OnSymbolItemNow subtracts it again before looking in the map.
    PostCommandToSelf(id + SymbolItemOffset);
}

void CMainFrame::OnSymbolItemNow(UINT id)
{
    auto* command = Map(SymbolMap).GetCommand(id - SymbolItemOffset);
    if (!command)
        return;
    CString address;
    // The item whose caption is the trend text opens the page that GetSymbolPageUrl finds for this
    // symbol; the configured address is used for other items and when no page is found.
    if (command->text.CompareNoCase(GetString(TrendText)) != 0 || !GetSymbolPageUrl(m_menuSymbol, address))
        address = command->address;
    address.Replace(MenuSymbolMacro, "[ZOLT.SYMBOL]");
    OpenItem(*command, AppValues().ReplaceUrlMacros(address, m_menuSymbol));
}

void CMainFrame::OnSymbolAction(UINT id)
{
    switch (id) {
    case OwnTrendPage:
        PostCommandToSelf(TrendPage);
        break;
    case OwnChartPage:
        PostCommandToSelf(ChartPage);
        break;
    case TrendPage:
    case ChartPage:
        if (!m_menuSymbol.IsEmpty())
            OpenSymbolChartPage(m_menuSymbol, id == TrendPage ? TrendKind : ChartKind);
        break;
    case PendingAddress:
        if (auto address = GetConfigUrl(m_pendingAction); !address.IsEmpty())
            OpenUrl(AppValues().ReplaceUrlMacros(address, m_pendingText));
        break;
    case PendingPage:
        // Here m_menuSymbol holds an address, put there by OpenUrlItem, and not a symbol.
        if (!m_menuSymbol.IsEmpty())
            OpenUrl(AppValues().ReplaceUrlMacros(m_menuSymbol));
        break;
    case PendingWebPage1:
    case PendingWebPage2:
        if (auto address = GetConfigUrl(m_pendingAction); !address.IsEmpty() && !m_menuSymbol.IsEmpty())
            OpenUrl(AppValues().ReplaceUrlMacros(address, m_menuSymbol), OpenQuietly);
        break;
    default:
        break;
    }
}

void CMainFrame::OnRelatedSymbols(UINT id)
{
    auto symbols = GetAttributeOf(m_menuSymbol, id == RelatedWarrants ? WarrantsAttribute : FuturesAttribute);
    // FillAddress gets a list parted by commas: "A.B" from the attribute becomes "A,B".
    symbols.Replace(".", ",");
    auto address = GetConfigUrl(id == RelatedWarrants ? WarrantsUrl : FuturesUrl);
    if (!symbols.IsEmpty() && !address.IsEmpty())
        OpenUrl(FillAddress(address, symbols));
}

void CMainFrame::OnUpdateSymbolAction(CCmdUI* command)
{
    command->Enable(CanOpenUrl(GetConfigUrl(command->m_nID == RelatedWarrants ? WarrantsUrl : FuturesUrl)));
}

// Stores what is asked and posts a command, which OnSymbolAction later carries out. For example,
// code 51 keeps the text as the symbol and posts TrendPage, while code 12 posts PendingAddress,
// which opens the configured URL 12 with the text as a list address.
void CMainFrame::OpenUrlItem(int code, const CString& text)
{
    struct Action {
        int code;
        UINT command;
    };
    constexpr Action Actions[] = { { 31, PendingWebPage1 }, { 32, PendingWebPage2 }, { 50, PendingPage },
        { 51, TrendPage }, { 52, ChartPage } };
    constexpr int OpenAddress = 62;
    if (code == OpenAddress) {
        m_menuSymbol = text;
        m_pendingAction = -1;
        PostCommandToSelf(PendingPage); // the asking pane may go with its page
        return;
    }
    // The table is searched before the range test below, so 31 and 32 go to their web pages
    // although they also lie within 11 to 49.
    auto found = std::ranges::find(Actions, code, &Action::code);
    m_pendingAction = code;
    if (found != std::end(Actions)) {
        m_menuSymbol = text;
        PostCommandToSelf(found->command);
        return;
    }
    bool isOfList = code >= 11 && code <= 49;
    m_pendingText = isOfList ? MakeListText(text) : text;
    // Any other code, such as 7, posts nothing and so opens nothing.
    bool isConfigured = code == 0 || code == 1 || code == 2 || code == 5 || code == 6 || isOfList
        || (code >= 63 && code <= 91) || code == 96 || code == 100;
    if (isConfigured)
        PostCommandToSelf(PendingAddress);
}
