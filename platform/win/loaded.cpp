/*
 * Finds menus and accelerator tables by number in the resource module that has them; without such
 * a module LoadMenu returns FALSE and LoadAccelerators null.
 */
#include "platform/res/module.h"
#include "platform/win/accel.h"
#include "platform/win/menu.h"

// Menus and keys of the resource library.

BOOL CMenu::LoadMenu(UINT id)
{
    auto* table = AfxFindResourceHandle(ResourceKind::Menu, id);
    auto menu = table ? FindMenu(*table, id) : std::nullopt;
    return menu && LoadMenuIndirect(*menu);
}

HACCEL LoadAccelerators(UINT id)
{
    auto* table = AfxFindResourceHandle(ResourceKind::Accelerator, id);
    return table ? CreateAcceleratorTable(FindAccelerators(*table, id)) : nullptr;
}
