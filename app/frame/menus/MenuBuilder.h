#pragma once

#include "app/frame/menus/CmdMgr.h"
#include "platform/win/menu.h"
#include "platform/xml/dom.h"

#include <functional>
#include <set>

// What the user may use, as menu items ask for it.
struct MenuRights {
    std::function<bool(const CString& name)> hasFunction; // also a feature of his
    std::function<bool(const CString& exchanges)> isEntitled; // any of "SH,SZ"
    bool hasSmartOrders = false;
    CString hiddenCaption; // an item that the trade service has switched off
};

// The marks at the end of an item's address, taken off it.
struct MenuMarks {
    CString function; // ";FUNC:<name>"
    CString exchanges; // "?EXCHAUTH:SH,SZ"
    bool isForOldBrowsers = false; // ";IE:6.0"
};
MenuMarks TakeMenuMarks(CString& address);

// Every "&" of a caption doubled but that of a key in brackets: "(&W)".
CString EscapeCaption(const CString& caption);

// The last line of a command's string, after its description and its tip.
CString GetCommandCaption(UINT id);

// Turns the menus of the configuration into pop-up menus. Each item that the user may see gets a number of the command
// map; items with a quick page number are told to `onPageNumber`.
class CMenuBuilder {
public:
    CMenuBuilder(CCmdMgr& commands, const MenuRights& rights)
        : m_commands(commands)
        , m_rights(rights)
    {
    }

    std::function<void(int number, const CString& address, const CString& text)> onPageNumber;
    std::function<void(const CString& address, const CString& text)> onDescription;
    std::function<void(const CString& key, const CString& tag)> onCompanionPage;

    // False: nothing there is for this user.
    bool Build(const XmlNode& node, CMenu& menu);
    void AddMenuItem(CMenu& menu, const CString& address, const CString& caption, const CString& description);

    // "list type,name" of the symbol groups that became items: the menus follow their changes.
    const std::set<CString>& GetExpandedGroups() const { return m_expandedGroups; }

private:
    bool AddChild(const XmlNode& child, CMenu& menu);
    bool AddPopup(const XmlNode& child, CMenu& menu);
    bool AddPlainItem(const XmlNode& child, CMenu& menu);
    bool AddSymbolGroupItems(CMenu& menu, const CString& address, const CString& listName);
    bool AddNewsProviderItems(CMenu& menu, const CString& address);

    CCmdMgr& m_commands;
    const MenuRights& m_rights;
    std::set<CString> m_expandedGroups;
};
