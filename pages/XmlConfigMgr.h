#pragma once

#include "pages/XmlConfig.h"
#include "platform/afx.h"
#include "platform/xml/dom.h"

#include <map>

// What stands at one place of a module map.
struct CQOMapNode {
    int id = 0;
    CString name;
    CString address;
    CString description;
    int column = 0;
    int code = -1; // quick page number
    bool isForSales = false; // listed under a sales authorisation too
};

// Which children the tick page has for a class of symbols, separated by commas.
class CTickModeMgr {
public:
    explicit CTickModeMgr(XmlNode section)
        : m_section(std::move(section))
    {
    }

    // Those of the class, else of the type's first entry; false without one.
    bool GetModeList(int type, int subType, CString& modes) const;
    CString GetDefaultModeList() const { return m_section.GetAttribute("Default"); }

private:
    XmlNode m_section;
};

// The main configuration: menus, start pages, maps of modules and addresses. Reload replaces all of it; nodes that were
// handed out stay readable.
class CXmlConfigMgr {
public:
    BOOL Reload();
    bool IsLoaded() const { return static_cast<bool>(m_document.GetRoot()); }

    // Menus: 0 the menu bar's, 1 to 3 those of the web-menu bar
    std::vector<XmlNode> GetMenus(int set) const;
    // Of the type and sub-type, else of the type alone.
    XmlNode GetSymbolMenuNode(int type, int subType) const;
    std::vector<CString> GetUserMenuCaptions() const;
    XmlNode GetDeliveredBookmarks() const { return m_document.SelectNode("/Configuration/BOOKMARK"); }

    // Maps of modules
    std::vector<CQOMapNode> GetModuleMapArray(int id) const;
    CString GetMapName(int id) const;
    // The numbers in the addresses of all maps below that one, in their order.
    std::vector<int> GetReportKinds(int id) const;

    // Addresses
    CString GetHomeUrl(int frameMode) const;
    CString GetDefaultPageUrl() const;
    CString GetConfigUrl(int type) const;
    int GetSymbolPageType(SymbolPage page, int type, int subType) const; // 0: the class has none
    // The page for symbols of that class, with its markers.
    CString GetSymbolPageUrl(SymbolPage page, int type, int subType) const;
    CString GetSymbolPageUrl(const CString& key) const; // "page type,type,sub-type"
    // What the system file is the page of, for some class of symbols.
    std::optional<SymbolPage> FindSymbolPageKind(const CString& systemFile) const;

    CTickModeMgr GetTickModeMgr() const { return CTickModeMgr(m_document.SelectNode("//TickModes")); }
    XmlNode GetSchedules() const { return m_document.SelectNode("/*/Schedules"); } // of the history's back-fill

    BOOL FindCommand(const CString& name, UINT& id) const; // exact

    bool LookupMenuTitle(const CString& address, CString& title) const;
    bool HasAction(const CString& address) const; // as it stands there, or with its macros filled
    // What menu items say about their addresses.
    void SetDescription(const CString& address, const CString& text) { m_descriptions[address] = text; }
    CString GetDescription(const CString& address) const;

private:
    XmlDocument m_document;
    std::map<CString, CString> m_descriptions;
};

// Null before the application has read its settings.
CXmlConfigMgr* GetXmlConfigMgr();
