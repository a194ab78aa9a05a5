#include "pages/XmlConfig.h"

#include "libs/market/Fields.h"
#include "pages/Doc.h"
#include "pages/XmlConfigMgr.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "util/Services.h"
#include "util/SysParam.h"

CString GetConfigUrl(int type)
{
    return GetXmlConfigMgr() ? GetXmlConfigMgr()->GetConfigUrl(type) : CString();
}

CString FillConfigUrl(int type, const std::vector<CString>& values, const char* symbol)
{
    return AppValues().ReplaceUrlMacros(FillAddress(GetConfigUrl(type), values), symbol);
}

CString FillAddress(const CString& address, const std::vector<CString>& values)
{
    CString filled;
    std::size_t next = 0;
    for (int at = 0; at < address.GetLength(); ++at) {
        if (auto mark = address.Mid(at, 2); (mark == "%s" || mark == "%d") && next < values.size()) {
            filled += values[next++];
            ++at;
        } else
            filled += address[at];
    }
    return filled;
}

CString GetSymbolPageUrl(SymbolPage page, const CString& symbol)
{
    auto* parameters = Services().GetSysParam();
    auto own = !parameters ? CString() : page == SymbolPage::Trend ? parameters->CustomPage0 : parameters->CustomPage1;
    if (!own.IsEmpty())
        return AppValues().ReplaceUrlMacros("page://" + own + "?[ZOLT.SYMBOL]", symbol);
    auto id = symbol.SpanExcluding("|");
    int type = 0, subType = 0;
    if (auto* hub = GetSymbolHub()) {
        hub->LookUpSymbolGetInt(market::FieldSymbolType, id, type);
        hub->LookUpSymbolGetInt(market::FieldSubType, id, subType);
    }
    auto address = GetXmlConfigMgr() ? GetXmlConfigMgr()->GetSymbolPageUrl(page, type, subType) : CString();
    address.Replace("[ZOLT.MENUSYMBOL]", "[ZOLT.SYMBOL]");
    return address.IsEmpty() || !IsAddressAvailable(address) ? CString()
                                                             : AppValues().ReplaceUrlMacros(address, symbol);
}

bool LookupMenuTitle(const CString& address, CString& title)
{
    return GetXmlConfigMgr() && GetXmlConfigMgr()->LookupMenuTitle(address, title);
}

bool IsDeliveredAction(const CString& address)
{
    return GetXmlConfigMgr() && GetXmlConfigMgr()->HasAction(address);
}
