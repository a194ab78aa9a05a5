/*
 * Turns the menu that the main frame builds for a symbol into a flat grid of commands. The symbol
 * is read from the document's link each time, and the base view's Reload asks for heading and
 * items here. Choosing an item reads the menu again, finds the command by its caption and posts
 * its number to the frame. A symbol message must therefore change the link before it reloads.
 */
#include "libs/market/Fields.h"
#include "pages/Doc.h"
#include "pages/NavigationViewWnd.h"
#include "platform/win/menu.h"
#include "services/StockMgr.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"

namespace {

struct MenuCommand {
    CString caption;
    UINT id;
};

CString WithoutMnemonic(const CString& caption)
{
    // "Open(&O)" becomes "Open"; a caption with a bare "&" is left as it is.
    int mnemonic = caption.Find("(&");
    return mnemonic < 0 ? caption : caption.Left(mnemonic);
}

void ListCommands(CMenu& menu, std::vector<MenuCommand>& commands)
{
    for (int index = 0; index < static_cast<int>(menu.GetMenuItemCount()); ++index) {
        CString caption;
        menu.GetMenuString(static_cast<UINT>(index), caption, MF_BYPOSITION);
        // A submenu gives its own commands in its place, not its caption. A separator has the
        // number 0 and is passed over.
        if (auto* inner = menu.GetSubMenu(index))
            ListCommands(*inner, commands);
        else if (auto id = menu.GetMenuItemID(index); id && !caption.IsEmpty())
            commands.push_back({ WithoutMnemonic(caption), id });
    }
}

}

// Lists what the menu of a symbol leads to, "module://15?<symbol>". Made by name.
class CNavigationWnd : public CNavigationViewWnd {
public:
    DECLARE_DYNCREATE(CNavigationWnd)

    int AcceptsSymbol(const CString&, bool) override { return 1; }
    // The result says whether there is a symbol; the text is filled in either way.
    int GetActiveSymbol(CString& symbol) override { return !(symbol = GetSymbol()).IsEmpty(); }

private:
    CString GetHeading() override;
    std::vector<CQOLinkGridWnd::Item> ReadItems() override;
    void OnChosen(const CQOLinkGridWnd::Item& item) override;
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);

    CString GetSymbol() const;
    std::vector<MenuCommand> ReadMenu() const; // which becomes the frame's current one

    DECLARE_MESSAGE_MAP()
};

IMPLEMENT_DYNCREATE(CNavigationWnd, CNavigationViewWnd)

BEGIN_MESSAGE_MAP(CNavigationWnd, CNavigationViewWnd)
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
END_MESSAGE_MAP()

CString CNavigationWnd::GetSymbol() const
{
    // Of a query "A|B" only "A" is the symbol.
    return GetDocument() ? GetDocument()->GetLinkUrl().GetQuery().SpanExcluding("|") : CString();
}

CString CNavigationWnd::GetHeading()
{
    CString name;
    if (auto* hub = GetSymbolHub())
        hub->LookUpSymbolGetString(market::FieldName, GetSymbol(), name);
    // The name "Acme" and the symbol "ABC.X" give "Acme(ABC)". Without a name the whole symbol
    // stands alone.
    return name.IsEmpty() ? GetSymbol() : name + "(" + GetSymbol().SpanExcluding(".") + ")";
}

std::vector<MenuCommand> CNavigationWnd::ReadMenu() const
{
    std::vector<MenuCommand> commands;
    auto* frame = GetMainFrameOf(this);
    if (auto menu = frame ? frame->BuildSymbolMenu(GetSymbol()) : nullptr)
        ListCommands(*menu, commands);
    return commands;
}

std::vector<CQOLinkGridWnd::Item> CNavigationWnd::ReadItems()
{
    std::vector<CQOLinkGridWnd::Item> items;
    // The symbol goes where the base view keeps an address; OnChosen here goes by the name alone.
    for (auto& command : ReadMenu())
        items.push_back({ command.caption, GetSymbol() });
    return items;
}

// Another symbol's menu may have taken the numbers meanwhile.
void CNavigationWnd::OnChosen(const CQOLinkGridWnd::Item& item)
{
    auto commands = ReadMenu();
    auto found = std::ranges::find(commands, item.name, &MenuCommand::caption);
    // A command can only be found if ReadMenu had a frame, so the frame needs no test here.
    // Posting lets this handler return before the command runs.
    if (found != commands.end())
        GetMainFrameOf(this)->GetWnd()->PostMessage(WM_COMMAND, found->id);
}

LRESULT CNavigationWnd::OnSetSymbol(WPARAM symbol, LPARAM)
{
    auto* document = GetDocument();
    if (auto text = CString(reinterpret_cast<const char*>(symbol)); document && !text.IsEmpty()) {
        auto link = document->GetLinkUrl();
        // The path is copied first, since Set overwrites the link that it comes from.
        link.Set(LinkModule, CString(link.GetPath()), text);
        document->SetWebLink(link);
        Reload();
        // Comes after Reload, which gives the document its new title.
        document->UpdateNavRecord();
    }
    return 0;
}
