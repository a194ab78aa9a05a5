/*
 * Fetches the layout texts of a trade service by its id. The trade book, view set and type bar
 * texts pass through unchanged, while the menu loses the items that the caller's support mask
 * rules out, and CQotAppProp loads one section and narrows that mask by it.
 */
#include "libs/orders/TradeLayouts.h"

#include "libs/broker/GxObj.h"

namespace {

void KeepSupportedItems(XmlNode menu, DWORD support)
{
    for (auto& item : menu.GetChildren()) {
        // Kinds 6 stay for support 4, which shares a bit, and go for support 1, together with
        // their submenu; 0 isn't tested.
        auto kinds = static_cast<DWORD>(item.GetAttributeInt("type"));
        if (kinds && !(kinds & support))
            menu.RemoveChild(item);
        else
            KeepSupportedItems(item, support);
    }
}

}

CString CLayoutBuilder::GetMenuXML(DWORD support, const char* tsid)
{
    XmlDocument layout;
    layout.LoadText(GxGetTradeConfig(GxTextLayout, tsid));
    auto menu = layout.SelectNode("//TradeMenu2007 | //TradeMenu");
    if (!menu)
        return {};
    KeepSupportedItems(menu, support);
    return menu.GetXml();
}

CString CLayoutBuilder::GetTradeBookXML(const char* tsid)
{
    return GxGetTradeConfig(GxTextTradeBook, tsid);
}

CString CLayoutBuilder::GetTradeViewSetXML(const char* tsid)
{
    return GxGetTradeConfig(GxTextViewSets, tsid);
}

CString CLayoutBuilder::GetTradeTypeBarXML(const char* tsid)
{
    return GxGetTradeConfig(GxTextTypeBar, tsid);
}

CQotAppProp::CQotAppProp()
    : CXTPPropExchangeXMLNode(TRUE, nullptr, "GroupDocs")
{
    SetCompactMode();
}

BOOL CQotAppProp::InitAppData(DWORD support, const char* tsid)
{
    XmlDocument layout;
    layout.LoadText(GxGetTradeConfig(GxTextLayout, tsid));
    auto groups = layout.SelectNode("//GroupDocs");
    if (!groups || !LoadFromString(groups.GetXml()) || !OnBeforeExchange())
        return FALSE;
    // Without the attribute, -1 sets all bits, and the given support stays whole.
    m_support = support & static_cast<DWORD>(groups.GetAttributeInt("SupportTrade", -1));
    return TRUE;
}
