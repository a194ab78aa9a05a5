#include "pages/XmlConfig.h"

#include "platform/xml/dom.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "util/Config.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

const XmlDocument& GetConfiguration()
{
    static const XmlDocument document = [] {
        XmlDocument loaded;
        if (auto* folders = Services().GetConfig())
            folders->LoadMainConfigXml(loaded);
        return loaded;
    }();
    return document;
}

// What the main frame appends to an address doesn't change its title.
CString WithoutPageReference(const CString& address)
{
    int reference = address.Find(";PG,");
    if (reference < 0)
        return address;
    int question = address.Find('?');
    return address.Left(question >= 0 && question < reference ? question : reference);
}

}

CString GetConfigUrl(int type)
{
    return GetConfiguration().SelectNode(CString(FormatText("//Urls/Item[@Type='%d']", type))).GetAttribute("Url");
}

CString GetSymbolPageUrl(SymbolPage page, const CString& symbol)
{
    constexpr int TypeField = 110, SubTypeField = 111;
    auto* parameters = Services().GetSysParam();
    auto own = !parameters ? CString() : page == SymbolPage::Trend ? parameters->CustomPage0 : parameters->CustomPage1;
    if (!own.IsEmpty())
        return AppValues().ReplaceUrlMacros("page://" + own + "?[ZOLT.SYMBOL]", symbol);
    auto id = symbol.SpanExcluding("|");
    int type = 0, subType = 0;
    if (auto* hub = GetStockMgr()) {
        hub->LookUpSymbolGetInt(TypeField, id, type);
        hub->LookUpSymbolGetInt(SubTypeField, id, subType);
    }
    auto& configuration = GetConfiguration();
    auto found = configuration.SelectNode(CString(FormatText("//SymbolPages/Class[@Type='%d' and @SubType='%d']", type, subType)));
    if (!found)
        found = configuration.SelectNode(CString(FormatText("//SymbolPages/Class[@Type='%d' and @SubType='']", type)));
    auto key = found.GetAttributeInt(page == SymbolPage::Trend ? "Trend" : "Chart");
    auto address = configuration.SelectNode(CString(FormatText("//SymbolPages/Page[@Key='%d,%d,%d']", key, type, subType))).GetAttribute("Url");
    if (address.IsEmpty())
        address = configuration.SelectNode(CString(FormatText("//SymbolPages/Page[@Key='%d,0,0']", key))).GetAttribute("Url");
    address.Replace("[ZOLT.MENUSYMBOL]", "[ZOLT.SYMBOL]");
    return address.IsEmpty() ? CString() : AppValues().ReplaceUrlMacros(address, symbol);
}

bool LookupMenuTitle(const CString& address, CString& title)
{
    auto wanted = WithoutPageReference(address);
    for (auto& item : GetConfiguration().SelectNodes("//MenuItem[@Url]")) {
        if (item.GetAttribute("Url").CompareNoCase(wanted) != 0)
            continue;
        title = item.GetAttribute("Text").SpanExcluding("(\t");
        title.Remove('&');
        return !title.IsEmpty();
    }
    return false;
}
