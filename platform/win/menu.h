#pragma once

#include "platform/res/template.h"
#include "platform/win/wnd.h"

#include <memory>
#include <vector>

// Menus as data: what items there are and how they look. The toolkit shows them.

struct MenuItem {
    UINT id = 0; // 0 for separators and pop-ups
    UINT flags = 0; // MF_CHECKED, MF_GRAYED, MF_SEPARATOR, MF_POPUP ...
    CString text; // with "&" for the mnemonic; the key stands behind a tab
    std::shared_ptr<MenuData> subMenu;
    DWORD_PTR data = 0;
};

// By position or by command: MF_BYPOSITION, MF_BYCOMMAND. Commands are also found in the pop-ups below.
class CMenu : public CObject {
public:
    DECLARE_DYNAMIC(CMenu)

    CMenu() = default;
    ~CMenu() override { DestroyMenu(); }

    HMENU m_hMenu = nullptr;

    // FALSE when the resources have none of that number.
    BOOL LoadMenu(UINT id);
    BOOL LoadMenuIndirect(const MenuTemplate& menu);
    BOOL CreateMenu();
    BOOL CreatePopupMenu() { return CreateMenu(); }
    BOOL DestroyMenu();
    BOOL Attach(HMENU menu);
    HMENU Detach();
    static CMenu* FromHandle(HMENU menu);
    HMENU GetSafeHmenu() const { return m_hMenu; }
    operator HMENU() const { return m_hMenu; }

    // With MF_POPUP `id` is an HMENU, which belongs to this menu from now on.
    BOOL AppendMenu(UINT flags, UINT_PTR id = 0, const char* text = nullptr);
    BOOL InsertMenu(UINT where, UINT flags, UINT_PTR id = 0, const char* text = nullptr);
    BOOL ModifyMenu(UINT where, UINT flags, UINT_PTR id = 0, const char* text = nullptr);
    BOOL DeleteMenu(UINT where, UINT flags);
    // Leaves a pop-up to whoever holds its CMenu.
    BOOL RemoveMenu(UINT where, UINT flags);

    // The state before; 0xFFFFFFFF when there is no such item.
    UINT CheckMenuItem(UINT where, UINT flags);
    UINT EnableMenuItem(UINT where, UINT flags);

    UINT GetMenuItemCount() const;
    UINT GetMenuItemID(int position) const; // 0 for a separator, 0xFFFFFFFF for a pop-up and beyond the end
    UINT GetMenuState(UINT where, UINT flags) const;
    int GetMenuString(UINT where, CString& text, UINT flags) const;
    CMenu* GetSubMenu(int position) const;

    const std::vector<MenuItem>& GetItems() const;

private:
    MenuItem* Find(UINT where, UINT flags) const;

    bool m_ownsMenu = true;
};

// Runs the update handlers for every item, as just before the menu is shown.
void UpdateMenuItems(CMenu& menu, CCmdTarget& target, bool disablesUnhandled = true);

// "&" stands for itself in such a caption.
CString EscapeMenuText(const CString& text);
