/*
 * Shows a grid of links read from the map that the document's query names, and opens the chosen
 * one through the main frame. Reload does the work: it asks the virtual GetHeading and ReadItems,
 * so a derived view can list something else by the same steps.
 */
#include "pages/NavigationViewWnd.h"

#include "libs/text/Texts.h"
#include "pages/Doc.h"
#include "pages/XmlConfigMgr.h"
#include "services/LoginControl.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"

namespace {

constexpr int Columns = 4;
constexpr int AnyAddressItem = 62; // the frame opens it after this view has returned

}

IMPLEMENT_DYNCREATE(CNavigationViewWnd, CChildViewWnd)

CNavigationViewWnd::CNavigationViewWnd()
    : CLinkGridViewWnd(std::make_unique<CQONavigateGridWnd>())
{
}

void CNavigationViewWnd::OnActivateView(int active)
{
    if (active)
        Reload();
}

void CNavigationViewWnd::Reload()
{
    auto heading = GetHeading();
    auto items = ReadItems();
    if (auto* document = GetDocument(); document && !heading.IsEmpty())
        document->SetTitleAndNav(heading);
    // Items equal to those shown leave the grid as it is, since each activation comes through
    // here.
    if (items.empty())
        Grid().SetMessage(heading, GetString(texts::NothingToChoose));
    else if (items != Grid().GetItems())
        Grid().SetItems(heading, std::move(items), Columns);
}

int CNavigationViewWnd::GetMap() const
{
    // A query that doesn't start with a number gives map 0.
    return GetDocument() ? std::atoi(GetDocument()->GetLinkUrl().GetQuery()) : 0;
}

CString CNavigationViewWnd::GetHeading()
{
    return GetXmlConfigMgr() ? GetXmlConfigMgr()->GetMapName(GetMap()) : CString();
}

std::vector<CQOLinkGridWnd::Item> CNavigationViewWnd::ReadItems()
{
    bool isForSales = IsVelServiceOn();
    std::vector<CQOLinkGridWnd::Item> items;
    for (auto& node : GetXmlConfigMgr() ? GetXmlConfigMgr()->GetModuleMapArray(GetMap()) : std::vector<CQOMapNode>()) {
        // With the service on, only nodes marked isForSales are listed; with it off, the mark
        // makes no difference.
        if (!node.address.IsEmpty() && (node.isForSales || !isForSales))
            items.push_back({ node.name, node.address });
    }
    return items;
}

void CNavigationViewWnd::OnChosen(const CQOLinkGridWnd::Item& item)
{
    auto* frame = GetMainFrameOf(this);
    if (!frame || item.link.IsEmpty())
        return;
    auto address = item.link;
    // Both spellings become the one macro first, so that ReplaceUrlMacros meets a single form.
    for (auto* macro : { "[ZOLTSTKPAGE.SYMBOL]", "[ZOLT.MENUSYMBOL]" })
        address.Replace(macro, "[ZOLT.SYMBOL]");
    frame->OpenUrlItem(AnyAddressItem, AppValues().ReplaceUrlMacros(address, frame->GetCurrentSymbolText()));
}
