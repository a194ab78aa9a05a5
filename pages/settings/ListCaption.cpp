/*
 * Words a list by its type: a fixed text for ListAll, the default text with any name in brackets
 * for ListDefault and ListExplicit, else the display name.
 */
#include "pages/settings/ListCaption.h"

#include "libs/text/Texts.h"
#include "pages/settings/ListHelpers.h"

CString GetListCaption(const CListID& list)
{
    constexpr UINT DefaultText = 40039;
    auto type = list.GetType();
    if (type == ListAll)
        return GetString(texts::AllSymbols);
    CString name;
    GetListDisplayName(type, list.GetID(), name);
    if (type != ListDefault && type != ListExplicit)
        return name;
    auto text = GetString(DefaultText);
    return name.IsEmpty() ? text : text + "(" + name + ")";
}
