/*
 * Builds the context menu of a symbol from the configuration and carries out its commands and the
 * requests of other panes. BuildSymbolMenu stores the symbol, fills the command map and drops
 * entries whose address comes out empty. A chosen entry is posted again with an offset added to
 * its number, and only that second command opens the address. OpenUrlItem works in the same way:
 * it stores the text and the action code, then posts a command that OnSymbolAction handles. The
 * stored symbol, text and code must therefore be set before the command is posted.
 */
#include "app/frame/menus/FrameMenus.h"
#include "app/frame/menus/MenuBuilder.h"
#include "libs/market/Fields.h"
#include "libs/symbols/ListID.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/symbols/SymbolTable.h"
#include "libs/web/QocUtil.h"
#include "pages/XmlConfig.h"
#include "pages/XmlConfigMgr.h"
#include "panes/option/OptionModeData.h"
#include "services/QocMgr.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameCommands.h"
#include "shell/MenuHandler.h"
#include "ui/quote/QuoteFields.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/Values.h"

namespace {

constexpr UINT OwnTrendText = 47092;
constexpr UINT OwnChartText = 47093;
constexpr UINT TrendText = 47096;
constexpr UINT WarrantsText = 40049;
constexpr UINT FuturesText = 40056;
constexpr const char* OptionsMacro = "[ZOLT.MENUOPTIONS]"; // those on the symbol
constexpr int FuturesAttribute = 21;
constexpr int WarrantsUrl = 5;
constexpr int FuturesUrl = 108;

// The menu that a symbol has wherever it stands, and what its commands do.
class CSymbolMenu : public CFrameFeature, public ISymbolMenuFeature {
public:
    explicit CSymbolMenu(IFeatureFrame& frame)
        : CFrameFeature(frame)
    {
        // The numbers have to stay in this range, since the message map below routes exactly these
        // to OnSymbolItem.
        m_commands.Reset(FirstSymbolItem, LastSymbolItem);
    }

    CString GetCurrentSymbolText() override { return m_menuSymbol; }
    void SetCurrentSymbolText(const CString& symbol) override { m_menuSymbol = symbol; }
    std::unique_ptr<CMenu> BuildSymbolMenu(int type, int subType, const CString& symbol) override;
    void OpenUrlItem(int code, const CString& text) override;
    void OnMenusRebuilt() override { m_commands.Clear(); }

private:
    void PostCommand(UINT id) { FrameWnd()->PostMessage(WM_COMMAND, id); }
    CString FillItem(CString address) const; // empty: there is nothing of that kind for the symbol
    void OnSymbolItem(UINT id);
    void OnSymbolItemNow(UINT id);
    void OnUpdateSymbolItem(CCmdUI* command);
    void OnSymbolAction(UINT id);
    void OnRelatedSymbols(UINT id);
    void OnUpdateSymbolAction(CCmdUI* command);

    CCmdMgr m_commands;
    // BuildSymbolMenu, SetCurrentSymbolText and some codes of OpenUrlItem set it, and each
    // replaces the one before.
    CString m_menuSymbol; // what the commands act on
    CString m_pendingText; // a symbol, a list or an address, for an action that has been posted
    int m_pendingAction = -1;

    DECLARE_MESSAGE_MAP()
};

// Cuts "<symbol>|<list>" down to the symbol for the lookup. The text stays empty when there is no
// hub or no table, which callers take as "has none".
CString GetAttributeOf(const CString& symbol, int field)
{
    CString text;
    auto* hub = GetSymbolHub();
    if (auto* table = hub ? hub->GetSymbolTableMgr() : nullptr)
        table->LookUpSymbolGetExAttr(field, symbol.SpanExcluding("|"), text);
    return text;
}

// Addresses take a list, while some windows know a group by its bare id.
CString MakeListText(const CString& text)
{
    auto* lists = GetSymbolLists();
    void* group = nullptr;
    // A text that already parses as a list id is returned unchanged, as it needs no type added.
    if (!lists || text.IsEmpty() || CListID().FromString(text))
        return text;
    // The first type that knows the id wins, so the order decides when two kinds share one. If
    // none knows it, the text goes back as it came.
    for (int type : { ListGroup, ListSpecial, ListFeatureGroup, ListCloud }) {
        if (lists->GetGroupHandle(GetGroupKindOfList(type), text, &group))
            return CListID(type, text).ToString();
    }
    return text;
}

// The trend page for the class of the symbol and the user's rights on its exchange.
bool GetTrendPageOf(const CString& symbol, CString& address)
{
    auto id = symbol.SpanExcluding("|");
    auto* hub = GetSymbolHub();
    int exchange = 0, type = 0, subType = 0, rights = 0;
    // The order matters: the exchange has to be looked up before it can serve as the key to the
    // user's rights. One failed step ends the chain, and the caller falls back to the configured
    // address.
    bool isKnown = hub && !id.IsEmpty() && hub->LookUpSymbolGetInt(market::FieldExchange, id, exchange)
        && hub->LookUpSymbolGetInt(market::FieldSymbolType, id, type)
        && hub->LookUpSymbolGetInt(market::FieldSubType, id, subType)
        && QueryLoginInfoNumber(FormatText("%d", exchange).c_str(), rights);
    if (!isKnown)
        return false;
    // The page is looked up by rights, type and subtype: rights 2, type 1 and subtype 0 ask for
    // "2,1,0".
    address = GetXmlConfigMgr()->GetSymbolPageUrl(CString(FormatText("%d,%d,%d", rights, type, subType)));
    address.Replace(MenuSymbolMacro, "[ZOLT.SYMBOL]");
    address = AppValues().ReplaceUrlMacros(address, symbol);
    return !address.IsEmpty();
}

}

REGISTER_FEATURE(CSymbolMenu, 1)

BEGIN_MESSAGE_MAP(CSymbolMenu, CFrameFeature)
ON_COMMAND_RANGE(FirstSymbolItem, LastSymbolItem, OnSymbolItem)
ON_UPDATE_COMMAND_UI_RANGE(FirstSymbolItem, LastSymbolItem, OnUpdateSymbolItem)
ON_COMMAND_RANGE(FirstSymbolItem + SymbolItemOffset, LastSymbolItem + SymbolItemOffset, OnSymbolItemNow)
ON_COMMAND_RANGE(OwnTrendPage, PendingPage, OnSymbolAction)
ON_COMMAND_RANGE(PendingWebPage1, PendingWebPage2, OnSymbolAction)
ON_COMMAND_RANGE(RelatedWarrants, RelatedFutures, OnRelatedSymbols)
ON_UPDATE_COMMAND_UI_RANGE(RelatedWarrants, RelatedFutures, OnUpdateSymbolAction)
END_MESSAGE_MAP()

std::unique_ptr<CMenu> CSymbolMenu::BuildSymbolMenu(int type, int subType, const CString& symbol)
{
    auto* configuration = GetXmlConfigMgr();
    auto node = configuration ? configuration->GetSymbolMenuNode(type, subType) : XmlNode();
    if (!node)
        return nullptr;
    auto menu = std::make_unique<CMenu>();
    menu->CreatePopupMenu();
    // Must be set before the loop below, because FillItem reads the symbol from here.
    m_menuSymbol = symbol;
    m_commands.Clear();
    Frame().GetFeatures().Find<CFrameMenus>()->BuildMenuItem2(m_commands, node, *menu);
    // Runs backwards, since a deletion moves the later entries up by one position. Only the top
    // level is looked at; for entries in pop-ups, OnSymbolItemNow doesn't open an empty address.
    for (int i = static_cast<int>(menu->GetMenuItemCount()); i-- > 0;) {
        if (auto* command = m_commands.GetCommand(menu->GetMenuItemID(i));
            command && FillItem(command->address).IsEmpty())
            menu->DeleteMenu(static_cast<UINT>(i), MF_BYPOSITION);
    }
    auto add = [&](bool isThere, UINT id, UINT text) {
        if (isThere)
            menu->AppendMenu(MF_STRING, id, GetString(text));
    };
    auto* parameters = Services().GetSysParam();
    add(parameters && !parameters->CustomPage0.IsEmpty(), OwnTrendPage, OwnTrendText);
    add(parameters && !parameters->CustomPage1.IsEmpty(), OwnChartPage, OwnChartText);
    add(!GetAttributeOf(symbol, WarrantsOfStock).IsEmpty(), RelatedWarrants, WarrantsText);
    add(!GetAttributeOf(symbol, FuturesAttribute).IsEmpty(), RelatedFutures, FuturesText);
    // Other features add their entries last, below those of the configuration.
    AllFeatures().Tell(&CFrameFeature::ExtendSymbolMenu, *menu, symbol);
    return menu;
}

// ---- Commands for a symbol ----------------------------------------------------------------------------------------

// After the menu has closed.
void CSymbolMenu::OnSymbolItem(UINT id)
{
    PostCommand(id + SymbolItemOffset);
}

void CSymbolMenu::OnSymbolItemNow(UINT id)
{
    // Takes the offset off again, as the map knows the entry by its first number. The map may have
    // been cleared since the command was posted, hence the test for null.
    auto* command = m_commands.GetCommand(id - SymbolItemOffset);
    if (!command)
        return;
    CString address;
    // The trend entry is recognised by its caption and gets the page that fits the symbol's class.
    // For other entries, or when no such page is found, the configured address is used.
    if (command->text.CompareNoCase(GetString(TrendText)) != 0 || !GetTrendPageOf(m_menuSymbol, address))
        address = command->address;
    address = FillItem(address);
    // The configured address decides whether this is an action, since the one for the trend entry
    // may have been exchanged above.
    if (IsMenuAction(command->address))
        HandleMenuAction(address);
    else if (!address.IsEmpty())
        Frame().OpenUrl(address);
}

CString CSymbolMenu::FillItem(CString address) const
{
    // A symbol without options gives an empty address, and BuildSymbolMenu removes the entry for
    // it.
    if (address.Find(OptionsMacro) >= 0) {
        auto options = COptionModeData::FindProductOf(m_menuSymbol.SpanExcluding("|"));
        if (options.IsEmpty())
            return {};
        address.Replace(OptionsMacro, options);
    }
    address.Replace(MenuSymbolMacro, "[ZOLT.SYMBOL]");
    return AppValues().ReplaceUrlMacros(address, m_menuSymbol);
}

void CSymbolMenu::OnUpdateSymbolItem(CCmdUI* command)
{
    auto* item = m_commands.GetCommand(command->m_nID);
    command->Enable(
        !item || Frame().GetFeatures().Find<CFrameMenus>()->CanOpenItem(*item)); // without an item it is a pop-up
}

void CSymbolMenu::OnSymbolAction(UINT id)
{
    switch (id) {
    // The user's own pages are passed on as the general commands, which come back to this method
    // and open the chart page.
    case OwnTrendPage:
        PostCommand(TrendPage);
        break;
    case OwnChartPage:
        PostCommand(ChartPage);
        break;
    case TrendPage:
    case ChartPage:
        if (!m_menuSymbol.IsEmpty())
            Frame().OpenSymbolChartPage(m_menuSymbol, id == TrendPage);
        break;
    case PendingAddress:
        // The pending text serves twice, as the argument of the configured address and as the
        // symbol for its macros.
        if (auto address = FillConfigUrl(m_pendingAction, { m_pendingText }, m_pendingText); !address.IsEmpty())
            Frame().OpenUrl(address);
        break;
    case PendingPage:
        if (!m_pendingText.IsEmpty())
            Frame().OpenUrl(AppValues().ReplaceUrlMacros(m_pendingText));
        break;
    case PendingWebPage1:
    case PendingWebPage2:
        // These pages take no argument, only the symbol, which OpenUrlItem stored before it posted
        // the command.
        if (auto address = FillConfigUrl(m_pendingAction, {}, m_menuSymbol);
            !address.IsEmpty() && !m_menuSymbol.IsEmpty())
            Frame().OpenUrl(address, OpenQuietly);
        break;
    default:
        break;
    }
}

void CSymbolMenu::OnRelatedSymbols(UINT id)
{
    auto symbols = GetAttributeOf(m_menuSymbol, id == RelatedWarrants ? WarrantsOfStock : FuturesAttribute);
    // The attribute separates symbols by dots, the address by commas: "A.B" becomes "A,B".
    symbols.Replace(".", ",");
    auto address = FillConfigUrl(id == RelatedWarrants ? WarrantsUrl : FuturesUrl, { symbols });
    if (!symbols.IsEmpty() && !address.IsEmpty())
        Frame().OpenUrl(address);
}

void CSymbolMenu::OnUpdateSymbolAction(CCmdUI* command)
{
    command->Enable(Frame().CanOpenUrl(GetConfigUrl(command->m_nID == RelatedWarrants ? WarrantsUrl : FuturesUrl)));
}

void CSymbolMenu::OpenUrlItem(int code, const CString& text)
{
    struct Action {
        int code;
        UINT command;
    };
    constexpr Action Actions[]
        = { { 31, PendingWebPage1 }, { 32, PendingWebPage2 }, { 51, TrendPage }, { 52, ChartPage } };
    constexpr int OpenPage = 50, OpenAddress = 62;
    // For these two codes the text is an address itself, so no configured one is looked up.
    if (code == OpenPage || code == OpenAddress) {
        m_pendingText = text;
        PostCommand(PendingPage); // the asking pane may go with its page
        return;
    }
    auto found = std::ranges::find(Actions, code, &Action::code);
    // Set before either post below, because OnSymbolAction finds the configured address by this
    // code.
    m_pendingAction = code;
    if (found != std::end(Actions)) {
        m_menuSymbol = text;
        PostCommand(found->command);
        return;
    }
    // Codes 31 and 32 have already left through the table. Code 20 has its text made into a list
    // id, code 70 keeps its text as it is, and code 7 is not configured, so nothing is posted.
    bool isOfList = code >= 11 && code <= 49;
    m_pendingText = isOfList ? MakeListText(text) : text;
    bool isConfigured = code == 0 || code == 1 || code == 2 || code == 5 || code == 6 || isOfList
        || (code >= 63 && code <= 91) || code == 96 || code == 100;
    if (isConfigured)
        PostCommand(PendingAddress);
}
