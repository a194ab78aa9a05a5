/*
 * Builds a frame's menus from the configuration and carries out what is chosen in them. Items get
 * their ids from two stores, one for the top menus and one for module maps, and the id alone tells
 * which store knows its address. The top menus are built into m_topMenus and then attached to the
 * menu bar and to other bars. A chosen id leads to its address, whose macros are filled with the
 * symbol of that moment, and then to an action or to OpenUrl. ShowForUser makes the menu bar
 * before the menus, since attaching needs its controls.
 */
#include "app/frame/menus/FrameMenus.h"

#include "app/frame/menus/MenuBuilder.h"
#include "libs/market/Fields.h"
#include "libs/program/Common.h"
#include "libs/quotes/StockAttr.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/ListID.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/symbols/SymbolTable.h"
#include "news/text/NewsWindow.h"
#include "pages/ChildViewWnd.h"
#include "pages/PageNoFile.h"
#include "pages/PageViewWnd.h"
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
#include "shell/LinkUrl.h"
#include "shell/MenuHandler.h"
#include "ui/quote/QuoteFields.h"
#include "ui/ToolBar.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/Values.h"

namespace {

constexpr const char* PageSymbolMacro = "[ZOLTSTKPAGE.";
constexpr const char* MenuWarrantMacro = "[ZOLT.MENUWARRANT]";
constexpr UINT MenuBarId = 2;
constexpr UINT GeneralText = 63759;
constexpr UINT NoWarrantsText = 40146;
constexpr UINT TodaysNewsText = 64929;
constexpr UINT UserMenuText = 58200;
constexpr int GeneralMap = 1877;

// Web pages know only symbols that belong to an area.
CString FillPageSymbol(CString address, CString symbol)
{
    CLinkUrl link;
    CString area;
    // For a page link, or an address that can't be parsed, the area isn't looked up: the symbol
    // stays and the area macro becomes A-CN. For a web link whose symbol has no area, the symbol
    // is emptied.
    bool isWeb = link.Parse(address) && link.GetKind() != LinkPage;
    auto* hub = GetSymbolHub();
    if (isWeb && !(hub && hub->LookUpSymbolGetString(market::FieldArea, symbol, area)))
        symbol.Empty();
    address.Replace("[ZOLTSTKPAGE.SYMBOL]", symbol);
    address.Replace("[ZOLTSTKPAGE.AREA]", area.IsEmpty() ? CString("A-CN") : area);
    return address;
}

// With the symbol if it is a warrant, else with the first one on it. Empty: there is none.
CString FillMenuWarrant(CString address, CString symbol)
{
    CStockKey key;
    if (!key.Setup(symbol))
        return {};
    // A warrant keeps its own symbol. For a stock whose warrants are "111,222" the symbol becomes
    // 111. An empty list leaves an empty symbol and so an empty address, for which OpenForChosen
    // shows its message.
    if (!CWarrantCalcEngine::IsWarrantSymbol(key.GetSymbolType(), key.GetSubType())) {
        CString warrants;
        key.GetExtAttrField(WarrantsOfStock, "V1", warrants);
        symbol = warrants.SpanExcluding(",");
    }
    if (symbol.IsEmpty())
        return {};
    address.Replace(MenuWarrantMacro, "[ZOLT.SYMBOL]");
    return AppValues().ReplaceUrlMacros(address, symbol);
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
        auto* hub = GetSymbolHub();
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

REGISTER_FEATURE(CFrameMenus, 3) // when all bars stand, it gives them their menus

BEGIN_MESSAGE_MAP(CFrameMenus, CFrameFeature)
ON_COMMAND_RANGE(FirstMenuAddress, LastMenuAddress, OnMenuAddress)
ON_UPDATE_COMMAND_UI_RANGE(FirstMenuAddress, LastMenuAddress, OnUpdateMenuAddress)
ON_COMMAND_RANGE(FirstPopupAddress, LastPopupAddress, OnMenuAddress)
ON_UPDATE_COMMAND_UI_RANGE(FirstPopupAddress, LastPopupAddress, OnUpdateMenuAddress)
ON_UPDATE_COMMAND_UI_RANGE(FirstTopMenu, LastTopMenu, OnUpdateAlways)
ON_UPDATE_COMMAND_UI_RANGE(ReportMenu, PagesMenu, OnUpdateAlways)
ON_UPDATE_COMMAND_UI_RANGE(FirstTopMenuButton, LastTopMenuButton, OnUpdateAlways)
ON_UPDATE_COMMAND_UI(GeneralItem, OnUpdateGeneralItem)
END_MESSAGE_MAP()

// ---- Building -----------------------------------------------------------------------------------------------------

bool CFrameMenus::InitCommandMaps()
{
    m_commands.Reset(FirstMenuAddress, LastMenuAddress);
    // FirstPopupAddress itself is left out, because InsertGeneralMenu gives it to the pop-up. As
    // no item stands behind that id, OnUpdateMenuAddress keeps the pop-up enabled.
    m_popupCommands.Reset(FirstPopupAddress + 1, LastPopupAddress);
    if (RebuildTopMenus())
        return true;
    _qoSetErrCode(FrameFailedText);
    return false;
}

bool CFrameMenus::BuildMenuItem2(CCmdMgr& commands, const XmlNode& node, CMenu& menu)
{
    auto rights = GetMenuRights();
    CMenuBuilder builder(commands, rights);
    if (auto* numbers = Services().GetPageNoFile()) {
        builder.onPageNumber = std::bind_front(&CPageNoFile::SetEntry, numbers);
        builder.onCompanionPage = std::bind_front(&CPageNoFile::SetWVUSKey, numbers);
    }
    builder.onDescription = std::bind_front(&CXmlConfigMgr::SetDescription, GetXmlConfigMgr());
    bool isHandled = builder.Build(node, menu);
    m_expandedGroups.insert(builder.GetExpandedGroups().begin(), builder.GetExpandedGroups().end());
    return isHandled;
}

bool CFrameMenus::RebuildTopMenus()
{
    auto* configuration = GetXmlConfigMgr();
    if (!configuration)
        return false;
    m_expandedGroups.clear();
    auto menus = configuration->GetMenus(0);
    // Each menu is made anew, and one for which the configuration has nothing stays empty. The
    // bars have to be given the new menus afterwards, as RebuildMenus does. m_commands isn't
    // emptied here: the caller sees to that, or the ids of the former menus would stay taken.
    for (std::size_t i = 0; i < m_topMenus.size(); ++i) {
        m_topMenus[i].DestroyMenu();
        m_topMenus[i].CreatePopupMenu();
        if (i < menus.size())
            BuildMenuItem2(m_commands, menus[i], m_topMenus[i]);
    }
    return true;
}

void CFrameMenus::RebuildMenus()
{
    // Building enters commands and page numbers again, so the old entries of both go first.
    m_commands.Clear();
    if (auto* numbers = Services().GetPageNoFile())
        numbers->ClearSystemEntries();
    if (RebuildTopMenus())
        AttachTopMenus();
    AllFeatures().Tell(&CFrameFeature::OnMenusRebuilt);
}

void CFrameMenus::ShowForUser()
{
    CreateMenuBar();
    RebuildMenus();
}

bool CFrameMenus::ShowsGroup(int kind, const CString& groupId) const
{
    // The set holds texts such as "2,AB" for kind 2 and group AB; the builder has to write them in
    // the same form.
    return m_expandedGroups.contains(CString(FormatText("%d,%s", kind, groupId)));
}

// An address that says "popup" leads to another map, whose own addresses are all items.
void CFrameMenus::FillMapMenu(CMenu& menu, int map)
{
    auto* configuration = GetXmlConfigMgr();
    auto addItem = [this](CMenu& target, const CQOMapNode& node) {
        // An entry without an address, or one for which no id is left, gives 0 and is passed over.
        if (auto id = node.address.IsEmpty() ? 0 : m_popupCommands.AddCommand(node.address, node.name, node.name))
            target.AppendMenu(MF_STRING, id, EscapeCaption(node.name));
    };
    // Module maps share one store, so filling a menu takes the ids away from the one filled
    // before.
    m_popupCommands.Clear();
    for (auto& node : configuration ? configuration->GetModuleMapArray(map) : std::vector<CQOMapNode>()) {
        CLinkUrl link;
        // A link whose query is 12 leads to map 12. The entries of that map go straight to
        // addItem, so a "popup" address among them isn't followed and menus nest one level deep.
        if (node.address.Find("popup") < 0 || !link.Parse(node.address)) {
            addItem(menu, node);
            continue;
        }
        CMenu popup;
        popup.CreatePopupMenu();
        for (auto& inner : configuration->GetModuleMapArray(atoi(link.GetQuery())))
            addItem(popup, inner);
        // Detach hands the pop-up over to the menu; otherwise the CMenu object would destroy it at
        // the end of this round.
        menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(popup.Detach()), EscapeCaption(node.name));
    }
}

bool CFrameMenus::CreateMenuBar()
{
    // Asked before SetMenu, so that a hidden menu bar stays hidden; where there is none yet, the
    // new one is shown.
    bool isVisible = !Frame().GetBars().GetMenuBar() || Frame().GetBars().GetMenuBar()->IsVisible();
    auto* menu = Frame().GetBars().SetMenu("Zolt Menu", MenuBarId);
    if (!menu)
        return false;
    menu->SetVisible(isVisible);
    menu->SetCloseable(FALSE);
    menu->SetCustomizable(FALSE);
    menu->SetContextMenuPresent(FALSE);
    FixupMenuBar();
    return true;
}

// What this user and this program don't have leaves the menu bar.
void CFrameMenus::FixupMenuBar()
{
    auto* controls = Frame().GetBars().GetMenuBar()->GetControls();
    auto remove = [&](UINT id) {
        if (!AllFeatures().Ask(&CFrameFeature::OffersMenu, id))
            controls->Remove(controls->FindControl(id));
    };
    for (UINT id = TradeMenus; id <= LastTradeMenu; ++id)
        remove(id);
    remove(TradeMenuButton);
    InsertGeneralMenu();
    UpdateUserMenuCaptions(*controls);
    AllFeatures().Tell(&CFrameFeature::OnMenuBarCreated, *controls);
}

// The configuration names these menus; those without a name go.
void UpdateUserMenuCaptions(CXTPControls& controls)
{
    auto* configuration = GetXmlConfigMgr();
    auto captions = configuration ? configuration->GetUserMenuCaptions() : std::vector<CString>();
    std::size_t next = 0;
    // Goes through a copy, since Remove changes the controls themselves. With three such menus and
    // two captions, the first two are named in order and the third is removed.
    for (auto* control : std::vector<CXTPControl*>(controls.begin(), controls.end())) {
        if (control->GetCaption().Find(GetString(UserMenuText)) < 0)
            continue;
        if (next < captions.size())
            control->SetCaption(captions[next++]);
        else
            controls.Remove(control);
    }
}

void CFrameMenus::InsertGeneralMenu()
{
    auto* controls = Frame().GetBars().GetMenuBar()->GetControls();
    auto* place = controls->FindControl(GeneralMenu);
    if (!place)
        return;
    // The index is read before the placeholder goes, so that the pop-up takes the same place.
    // Without a service catalog the placeholder goes and nothing follows it.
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

void CFrameMenus::OnUpdateGeneralItem(CCmdUI* command)
{
    command->Enable(HasGeneralMenu());
}

void CFrameMenus::AttachTopMenus()
{
    AttachTopMenus(Frame().GetBars().GetMenuBar(), FirstTopMenu);
    for (auto id : { SimpleBar, FullScreenBar, FirstOwnBar, SecondOwnBar })
        AttachTopMenus(Frame().GetFrameBar(id), FirstTopMenuButton);
}

void CFrameMenus::AttachTopMenus(CXTPCommandBar* bar, UINT firstCommand)
{
    // The control with the id firstCommand + 2 gets m_topMenus[2]. A bar that doesn't exist is
    // passed over, and so is a control that is missing or no pop-up.
    for (UINT i = 0; bar && i < m_topMenus.size(); ++i) {
        if (auto* popup = DYNAMIC_DOWNCAST(CXTPControlPopup, bar->GetControls()->FindControl(firstCommand + i)))
            popup->SetMenu(&m_topMenus[i]);
    }
}

// ---- Addresses of menu items --------------------------------------------------------------------------------------

CString CFrameMenus::GetShownSymbol() const
{
    CString symbol, list;
    if (auto* page = Frame().GetActivePageView(); page && page->GetCellReference(symbol, list))
        return CListID::Join(symbol, list);
    auto* content = Frame().GetActiveContent();
    return content && content->GetActiveSymbol(symbol) ? symbol : CString();
}

// A page may have changed its symbol by itself since it was chosen.
CString CFrameMenus::GetChosenSymbol() const
{
    auto* news = Frame().GetFeatures().Find<INewsWindow>();
    // A stock chosen in the news window counts more than what the page shows: shown stays empty
    // then, and the frame's current symbol text is taken.
    auto shown = news && !news->GetChosenStock().IsEmpty() ? CString() : GetShownSymbol();
    return shown.IsEmpty() ? Frame().GetCurrentSymbolText() : shown;
}

void CFrameMenus::OnActivePaneChanged()
{
    // A pane without a symbol leaves the former text standing, and GetChosenSymbol falls back on
    // it.
    if (auto shown = GetShownSymbol(); !shown.IsEmpty())
        Frame().SetCurrentSymbolText(shown);
}

CString CFrameMenus::ExpandMenuSymbol(CString address, MenuSource source) const
{
    // The text may carry a list after the symbol; "123|L5" gives 123.
    auto chosen = GetChosenSymbol().SpanExcluding("|");
    if (address.Find(PageSymbolMacro) >= 0)
        address = FillPageSymbol(address, chosen);
    if (address.Find(MenuSymbolMacro) < 0)
        return AppValues().ReplaceUrlMacros(address);
    CString symbol;
    if (auto* hub = GetSymbolHub(); hub && !chosen.IsEmpty())
        hub->LookUpSymbolGetString(market::FieldId, chosen, symbol);
    auto exchange = CSymbolTableMgr::GetSymbolAndExchID(symbol).second;
    return AppValues().ReplaceUrlMacros(FillMenuSymbol(address, symbol, exchange, source), symbol);
}

CString CFrameMenus::ExpandMenuAddress(CString address, MenuSource source) const
{
    // Addresses with the warrant macro are finished here; they get neither the other symbol macros
    // of ExpandMenuSymbol nor the list that is added below.
    if (address.Find(MenuWarrantMacro) >= 0)
        return FillMenuWarrant(address, GetChosenSymbol().SpanExcluding("|"));
    address = ExpandMenuSymbol(std::move(address), source);
    CLinkUrl link;
    auto chosen = GetChosenSymbol();
    if (!link.Parse(address) || link.GetKind() != LinkPage || chosen.Find('|') < 0)
        return address;
    // A page link takes the list along: with "123|L5" chosen, "X" becomes "X?;PG,123|L5" and "X?a"
    // becomes "X?a;PG,123|L5".
    return address + (address.Find('?') < 0 ? "?" : "") + ";PG," + chosen;
}

CCmdMgr& CFrameMenus::GetMapOf(UINT command)
{
    return command >= FirstPopupAddress ? m_popupCommands : m_commands;
}

bool CFrameMenus::DescribeCommand(UINT id, CString& text) const
{
    // Looks among the items of the top menus; for an id of a module map, or an unknown one, the
    // text is left as it was.
    auto* command = m_commands.GetCommand(id);
    if (command)
        text = command->description;
    return command != nullptr;
}

// Items are the configuration's own: their actions run, with whatever symbol is in them by now.
void CFrameMenus::OnMenuAddress(UINT id)
{
    auto source = id >= FirstPopupAddress ? MenuSource::ModuleMap : MenuSource::TopMenu;
    auto* command = GetMapOf(id).GetCommand(id);
    if (!command)
        return;
    // The stored address keeps its macros. They are filled in a copy at each choice, so the same
    // item can open another symbol the next time.
    if (IsMenuAction(command->address))
        HandleMenuAction(ExpandMenuAddress(command->address, source));
    else
        OpenForChosen(command->address, source);
}

void CFrameMenus::OpenForChosen(const CString& address, MenuSource source)
{
    auto filled = ExpandMenuAddress(address, source);
    // An empty address opens nothing, and the message comes just for items that ask for a warrant.
    if (!filled.IsEmpty())
        Frame().OpenUrl(filled);
    else if (address.Find(MenuWarrantMacro) >= 0)
        ShowMessageBoxById(FrameWnd(), NoWarrantsText);
}

void CFrameMenus::OnUpdateMenuAddress(CCmdUI* command)
{
    auto* item = GetMapOf(command->m_nID).GetCommand(command->m_nID);
    command->Enable(!item || CanOpenItem(*item)); // without an item it is a pop-up
}

bool CFrameMenus::CanOpenItem(const CCmdMgr::Command& item) const
{
    // Judged by the address with its macros still in it, so an item can be enabled although the
    // chosen symbol has no warrants; OpenForChosen tells the user then.
    return IsMenuAction(item.address) ? CanRunMenuAction(item.address) : Frame().CanOpenUrl(item.address);
}
