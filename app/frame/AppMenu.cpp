#include "app/frame/AppMenu.h"

#include "libs/qoUtil/RegConfig.h"

#include <algorithm>

void CAppMenuMap::Load()
{
    m_items.clear();
    auto& names = GetProductNames();
    CRegKey list;
    if (!list.Open(HKEY_CURRENT_USER, "Software\\" + names.company + "\\" + names.product + "\\AppList"))
        return;
    for (auto& id : list.ListKeys()) {
        CRegKey entry;
        auto command = FirstCommand + static_cast<UINT>(m_items.size());
        if (id.CompareNoCase(names.applicationId) != 0 && command <= LastCommand && entry.Open(list, id))
            m_items.push_back({ entry.GetString("Name"), entry.GetString("Executable"), command });
    }
}

const CAppMenuItem* CAppMenuMap::Find(UINT command) const
{
    auto found = std::ranges::find(m_items, command, &CAppMenuItem::command);
    return found == m_items.end() ? nullptr : &*found;
}
