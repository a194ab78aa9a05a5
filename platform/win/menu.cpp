/*
 * Holds menus as trees of items that belong to MenuData, with CMenu as a handle to one of them. A
 * menu is kept alive either by the set of held menus or by the item it hangs below; MakeItem and
 * RemoveMenu move it between the two. Nearly all access to an item goes through FindPlace, by
 * position in one menu or by command through the whole tree. CCmdUI and UpdateMenuItems build on
 * the same calls to bring the state of items up to date before they are shown.
 */
#include "platform/win/menu.h"

#include <set>

IMPLEMENT_DYNAMIC(CMenu, CObject)

struct MenuData : std::enable_shared_from_this<MenuData> {
    std::vector<MenuItem> items;
    // Made by FromHandle on first request and gone together with the menu, so callers mustn't keep
    // it longer.
    std::unique_ptr<CMenu> alias; // for those who ask by handle
};

namespace {

constexpr UINT NoItem = 0xFFFFFFFF;

// Menus that a CMenu holds; those below another menu live by its items.
std::set<std::shared_ptr<MenuData>>& HeldMenus()
{
    // A handle is a bare pointer and keeps nothing alive; the entry in this set does.
    static auto* menus = new std::set<std::shared_ptr<MenuData>>;
    return *menus;
}

std::vector<MenuItem> MakeItems(const std::vector<MenuItemTemplate>& templates)
{
    std::vector<MenuItem> items;
    for (auto& from : templates) {
        MenuItem item;
        item.id = from.isSeparator ? 0 : from.id;
        // A separator wins over a pop-up, and both leave out the command number or don't use it
        // when searching.
        item.flags = from.isSeparator ? MF_SEPARATOR : from.isPopup ? MF_POPUP : 0;
        item.text = from.text;
        if (from.isPopup) {
            item.subMenu = std::make_shared<MenuData>();
            item.subMenu->items = MakeItems(from.items);
        }
        items.push_back(std::move(item));
    }
    return items;
}

struct Place {
    MenuData* menu = nullptr;
    std::size_t index = 0;
};

// By position only this menu is searched; by command the pop-ups below are searched too, depth
// first, and the first match wins. A pop-up itself is not found by command, only what is in it. An
// empty Place means not found.
Place FindPlace(MenuData* menu, UINT where, UINT flags)
{
    if (!menu)
        return {};
    if (flags & MF_BYPOSITION)
        return where < menu->items.size() ? Place { menu, where } : Place {};
    for (std::size_t i = 0; i < menu->items.size(); ++i) {
        auto& item = menu->items[i];
        if (item.subMenu) {
            if (auto below = FindPlace(item.subMenu.get(), where, flags); below.menu)
                return below;
        } else if (!(item.flags & MF_SEPARATOR) && item.id == where)
            return { menu, i };
    }
    return {};
}

MenuItem MakeItem(UINT flags, UINT_PTR id, const char* text)
{
    MenuItem item;
    // MF_BYPOSITION says how to find an item and isn't part of its state.
    item.flags = flags & ~MF_BYPOSITION;
    item.text = text;
    if (flags & MF_POPUP) {
        auto* below = reinterpret_cast<HMENU>(id);
        // The item takes its share before the set gives up its own; the other way round the menu
        // could die in between.
        item.subMenu = below->shared_from_this();
        HeldMenus().erase(item.subMenu);
    } else if (!(flags & MF_SEPARATOR))
        item.id = static_cast<UINT>(id);
    return item;
}

}

BOOL CMenu::CreateMenu()
{
    if (m_hMenu)
        return FALSE;
    auto menu = std::make_shared<MenuData>();
    HeldMenus().insert(menu);
    return Attach(menu.get());
}

BOOL CMenu::LoadMenuIndirect(const MenuTemplate& menu)
{
    if (!CreateMenu())
        return FALSE;
    m_hMenu->items = MakeItems(menu.items);
    return TRUE;
}

BOOL CMenu::Attach(HMENU menu)
{
    // Whatever this object held before is not released here, so destroy or detach it first.
    m_hMenu = menu;
    m_ownsMenu = true;
    return menu != nullptr;
}

HMENU CMenu::Detach()
{
    // The data stays in the set of held menus, so the handle remains good for whoever takes it.
    return std::exchange(m_hMenu, nullptr);
}

BOOL CMenu::DestroyMenu()
{
    auto* menu = std::exchange(m_hMenu, nullptr);
    // Gives up only the set's share. A menu that hangs below another one is no longer in the set
    // and lives on with its item.
    if (menu && m_ownsMenu)
        HeldMenus().erase(menu->shared_from_this());
    return menu != nullptr;
}

CMenu* CMenu::FromHandle(HMENU menu)
{
    if (!menu)
        return nullptr;
    if (!menu->alias) {
        menu->alias = std::make_unique<CMenu>();
        menu->alias->m_hMenu = menu;
        // The alias dies inside its menu's destructor. If it owned the menu, DestroyMenu would
        // call shared_from_this on a menu without owners, which throws.
        menu->alias->m_ownsMenu = false;
    }
    return menu->alias.get();
}

// ---- Items ------------------------------------------------------------------------------------------------------

MenuItem* CMenu::Find(UINT where, UINT flags) const
{
    auto place = FindPlace(m_hMenu, where, flags);
    return place.menu ? &place.menu->items[place.index] : nullptr;
}

BOOL CMenu::AppendMenu(UINT flags, UINT_PTR id, const char* text)
{
    // The position just past the end finds nothing, and InsertMenu then appends: with three items,
    // position 3 isn't below 3.
    return InsertMenu(GetMenuItemCount(), flags | MF_BYPOSITION, id, text);
}

BOOL CMenu::InsertMenu(UINT where, UINT flags, UINT_PTR id, const char* text)
{
    if (!m_hMenu)
        return FALSE;
    // By command the new item lands in the pop-up that contains the command found, which may not
    // be this menu itself.
    auto place = FindPlace(m_hMenu, where, flags);
    if (!place.menu)
        place = { m_hMenu, m_hMenu->items.size() };
    auto& items = place.menu->items;
    items.insert(items.begin() + place.index, MakeItem(flags, id, text));
    return TRUE;
}

BOOL CMenu::ModifyMenu(UINT where, UINT flags, UINT_PTR id, const char* text)
{
    auto* item = Find(where, flags);
    // Replaces the whole item, including check mark, greying and `data`. What should remain has to
    // be passed again in the flags.
    if (item)
        *item = MakeItem(flags, id, text);
    return item != nullptr;
}

BOOL CMenu::DeleteMenu(UINT where, UINT flags)
{
    auto place = FindPlace(m_hMenu, where, flags);
    // A pop-up goes with its item unless something else still holds it.
    if (place.menu)
        place.menu->items.erase(place.menu->items.begin() + place.index);
    return place.menu != nullptr;
}

BOOL CMenu::RemoveMenu(UINT where, UINT flags)
{
    auto* item = Find(where, flags);
    if (item && item->subMenu)
        HeldMenus().insert(item->subMenu);
    return DeleteMenu(where, flags);
}

UINT CMenu::CheckMenuItem(UINT where, UINT flags)
{
    auto* item = Find(where, flags);
    if (!item)
        return NoItem;
    auto old = item->flags & MF_CHECKED;
    item->flags = (item->flags & ~MF_CHECKED) | (flags & MF_CHECKED);
    return old;
}

UINT CMenu::EnableMenuItem(UINT where, UINT flags)
{
    constexpr UINT Mask = MF_GRAYED | MF_DISABLED;
    auto* item = Find(where, flags);
    if (!item)
        return NoItem;
    auto old = item->flags & Mask;
    // Both bits are replaced together, so flags with neither of them enable the item.
    item->flags = (item->flags & ~Mask) | (flags & Mask);
    return old;
}

UINT CMenu::GetMenuItemCount() const
{
    return static_cast<UINT>(GetItems().size());
}

UINT CMenu::GetMenuItemID(int position) const
{
    auto* item = position < 0 ? nullptr : Find(static_cast<UINT>(position), MF_BYPOSITION);
    return !item || item->subMenu ? NoItem : item->id;
}

UINT CMenu::GetMenuState(UINT where, UINT flags) const
{
    auto* item = Find(where, flags);
    if (!item)
        return NoItem;
    // A pop-up tells its number of items in the high byte.
    auto count = item->subMenu ? static_cast<UINT>(item->subMenu->items.size()) << 8 : 0;
    // Three items in a pop-up add 0x300 to its flags.
    return (item->flags & 0xFFF) | count;
}

int CMenu::GetMenuString(UINT where, CString& text, UINT flags) const
{
    auto* item = Find(where, flags);
    text = item ? item->text : CString();
    return text.GetLength();
}

CMenu* CMenu::GetSubMenu(int position) const
{
    auto* item = position < 0 ? nullptr : Find(static_cast<UINT>(position), MF_BYPOSITION);
    // An ordinary item has no menu below it and gives null, which is how UpdateMenuItems tells it
    // from a pop-up.
    return item ? FromHandle(item->subMenu.get()) : nullptr;
}

const std::vector<MenuItem>& CMenu::GetItems() const
{
    // Lets callers loop over a CMenu without a menu as over an empty one.
    static const std::vector<MenuItem> none;
    return m_hMenu ? m_hMenu->items : none;
}

CString EscapeMenuText(const CString& text)
{
    auto escaped = text;
    // "R&D" becomes "R&&D", so no letter is taken for the mnemonic.
    escaped.Replace("&", "&&");
    return escaped;
}

// ---- Update requests --------------------------------------------------------------------------------------------

void CCmdUI::Enable(BOOL on)
{
    m_bEnableChanged = TRUE;
    if (m_pMenu)
        m_pMenu->EnableMenuItem(m_nIndex, MF_BYPOSITION | (on ? MF_ENABLED : MF_GRAYED));
    else if (m_pOther)
        m_pOther->EnableWindow(on);
}

void CCmdUI::SetCheck(int check)
{
    constexpr UINT ButtonSetCheck = 0xF1; // BM_SETCHECK of ctl/button.h
    if (m_pMenu)
        m_pMenu->CheckMenuItem(m_nIndex, MF_BYPOSITION | (check ? MF_CHECKED : MF_UNCHECKED));
    else if (m_pOther)
        m_pOther->SendMessage(ButtonSetCheck, static_cast<WPARAM>(check));
}

void CCmdUI::SetRadio(BOOL on)
{
    SetCheck(on != 0);
}

void CCmdUI::SetText(const char* text)
{
    if (m_pMenu) {
        // ModifyMenu would drop the check mark and greying, so they are read first and handed back
        // with the new text.
        auto state = m_pMenu->GetMenuState(m_nIndex, MF_BYPOSITION) & (MF_CHECKED | MF_GRAYED | MF_DISABLED);
        m_pMenu->ModifyMenu(m_nIndex, MF_BYPOSITION | state, m_nID, text);
    } else if (m_pOther)
        m_pOther->SetWindowText(text);
}

void UpdateMenuItems(CMenu& menu, CCmdTarget& target, bool disablesUnhandled)
{
    CCmdUI state;
    state.m_pMenu = &menu;
    // Handlers may add or remove items.
    for (state.m_nIndex = 0; state.m_nIndex < menu.GetMenuItemCount(); ++state.m_nIndex) {
        // Counted anew for each item, as the handler before it may have changed the menu.
        state.m_nIndexMax = menu.GetMenuItemCount();
        if (auto* below = menu.GetSubMenu(static_cast<int>(state.m_nIndex))) {
            // The pop-up gets a CCmdUI of its own, so the index in this one isn't disturbed.
            UpdateMenuItems(*below, target, disablesUnhandled);
            continue;
        }
        state.m_nID = menu.GetMenuItemID(static_cast<int>(state.m_nIndex));
        state.m_pSubMenu = nullptr;
        // Separators have the number 0 and no handler to ask.
        if (state.m_nID)
            state.DoUpdate(&target, disablesUnhandled);
    }
}
