#include "pages/settings/ListCaption.h"

#include "pages/settings/ListHelpers.h"

CString GetListCaption(const CListID& list)
{
    constexpr UINT DefaultText = 40039, AllSymbolsText = 46003;
    auto type = list.GetType();
    if (type == ListAll)
        return GetString(AllSymbolsText);
    CString name;
    GetListDisplayName(type, list.GetID(), name);
    if (type != ListDefault && type != ListExplicit)
        return name;
    auto text = GetString(DefaultText);
    return name.IsEmpty() ? text : text + "(" + name + ")";
}
