/*
 * Settles a menu address before it is opened and derives the keys by which the companion program
 * finds a page. The symbol macro gives way to a symbol, to another macro or to nothing.
 */
#include "app/frame/menus/MenuAddress.h"

#include "shell/LinkUrl.h"

namespace {

bool HasScheme(const CString& address, const CString& start)
{
    return address.Left(start.GetLength()).CompareNoCase(start) == 0;
}

CString GetWebQuery(const CString& address)
{
    // Without a "?" Find gives -1, so Mid starts at 0 and the whole address is kept.
    auto query = address.Mid(address.Find('?') + 1);
    query.Replace(";WVHELP", "");
    return query;
}

}

CString FillMenuSymbol(CString address, const CString& symbol, const CString& exchange, MenuSource source)
{
    // Either sign of Taiwan overrides isUnfit below, so the macro is then filled instead of being
    // removed.
    bool isTaiwan = address.Find("TW") >= 0 || exchange.CompareNoCase("TE") == 0;
    // The firm's pages name the exchanges that they are for.
    bool isUnfit = exchange.IsEmpty() ? source == MenuSource::TopMenu
                                      : address.Find(exchange) < 0 && address.Find("[ZOLT.HTMLSERVER]") >= 0;
    CLinkUrl link;
    if (isUnfit && !isTaiwan)
        address.Replace(MenuSymbolMacro, "");
    else if (!link.Parse(address) || link.GetKind() != LinkHttp)
        address.Replace(MenuSymbolMacro, "[ZOLT.SYMBOL]");
    else
        address.Replace(MenuSymbolMacro, symbol.IsEmpty() ? CString("[ZOLT.DEFSYMBOL0]") : symbol);
    return address;
}

CString MakeCompanionKeyOfItem(const CString& address)
{
    if (!HasScheme(address, "http:/"))
        return HasScheme(address, "page:/") ? address.SpanExcluding(";") : address;
    auto key = GetWebQuery(address);
    key.Replace(CString("&b=") + MenuSymbolMacro, "");
    return key;
}

CString MakeCompanionKey(const CString& address)
{
    if (!HasScheme(address, "http:/"))
        return HasScheme(address, "page:/") ? address.SpanExcluding(";").TrimRight('?') : address;
    auto key = GetWebQuery(address);
    int symbol = key.Find("&b=");
    // "a=1&b=700&c=2" becomes "a=1&c=2", the key that MakeCompanionKeyOfItem makes of the same
    // query with the macro after "&b=".
    int next = symbol < 0 ? -1 : key.Find('&', symbol + 1);
    return next < 0 ? key : key.Left(symbol) + key.Mid(next);
}
