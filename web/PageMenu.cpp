#include "web/PageMenu.h"

#include "web/PageJson.h"

std::optional<CString> CHtmlMenuData::Announce(const CString& newGroup, const CString& newId, const CString& symbol)
{
    if (newGroup == None || newId == None) {
        id = None;
        return {};
    }
    if (Holds(newGroup, newId) || (!symbol.IsEmpty() && parameters.Find(symbol) >= 0))
        return {};
    *this = { .id = newId, .group = newGroup };
    return id;
}

std::optional<CString> CHtmlMenuData::ApplyMenuType(const CString& json)
{
    if (json.IsEmpty())
        return {};
    auto root = ParseJson(json).value_or(Json::Value());
    auto& values = MemberOf(root, "param");
    auto count = values.isArray() ? values.size() : 0;
    if (count > 0)
        code = TextOf(values[0]);
    if (count > 2)
        group = TextOf(values[2]);
    return count > 1 && id.CompareNoCase(TextOf(values[1])) != 0 ? id = TextOf(values[1]) : CString();
}
