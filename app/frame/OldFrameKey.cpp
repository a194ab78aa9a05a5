#include "app/frame/OldFrameKey.h"

#include "libs/files/RegConfig.h"

namespace {

constexpr const char* OldEdition = "WV2005";

bool CopyLeaves(const CString& from, const CString& to)
{
    CRegKey source, target;
    if (!source.Open(HKEY_CURRENT_USER, from))
        return false;
    bool isWhole = true;
    auto children = source.ListKeys();
    for (auto& child : children) {
        if (child.CompareNoCase("Setting") != 0)
            isWhole = CopyLeaves(from + "\\" + child, to + "\\" + child) && isWhole;
    }
    if (!children.empty())
        return isWhole;
    if (!target.Create(HKEY_CURRENT_USER, to))
        return false;
    for (auto& name : source.ListValues()) {
        if (auto value = source.Query(name); value && value->type != REG_BINARY)
            isWhole = target.Set(name, *value) && isWhole;
    }
    return isWhole;
}

}

void MigrateOldFrameKey(int frameNumber)
{
    auto& names = GetProductNames();
    auto keyOf = [&](const char* edition) {
        return CString(FormatText("Software\\%s\\%s\\%s\\%d", names.company, names.product, edition, frameNumber));
    };
    if (names.applicationId.CompareNoCase(OldEdition) != 0 && CopyLeaves(keyOf(OldEdition), keyOf(names.applicationId)))
        RegDeleteTree(HKEY_CURRENT_USER, keyOf(OldEdition));
}
