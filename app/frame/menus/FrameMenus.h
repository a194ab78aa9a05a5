#pragma once

#include "app/frame/menus/CmdMgr.h"
#include "app/frame/menus/MenuAddress.h"
#include "platform/win/menu.h"
#include "shell/FrameFeature.h"

#include <array>
#include <set>

class CXTPCommandBar;
class CXTPControls;
class XmlNode;

// The menus of the configuration: on the menu bar, on the buttons that stand for it, and their addresses.
class CFrameMenus : public CFrameFeature {
public:
    static constexpr int TopMenuCount = 9;

    using CFrameFeature::CFrameFeature;

    bool InitCommandMaps();
    bool CreateMenuBar();
    void RebuildMenus();
    void ShowForUser(); // on a new menu bar: what he may use has changed
    bool ShowsGroup(int kind, const CString& groupId) const; // its symbol lists are items
    bool BuildMenuItem2(CCmdMgr& commands, const XmlNode& node, CMenu& menu); // false: nothing there is for this user
    void AttachTopMenus(CXTPCommandBar* bar, UINT firstCommand);
    void OpenForChosen(const CString& address, MenuSource source = MenuSource::TopMenu); // that symbol
    bool CanOpenItem(const CCmdMgr::Command& item) const;

    const std::array<CMenu, TopMenuCount>& GetTopMenus() const { return m_topMenus; }
    const CCmdMgr& GetMenuCommands() const { return m_commands; }

    CString GetChosenSymbol() const; // last; "<symbol>|<list>" in a page
    // With the chosen symbol, where the address wants one and its exchange allows it
    CString ExpandMenuSymbol(CString address, MenuSource source = MenuSource::TopMenu) const;
    CString ExpandMenuAddress(CString address, MenuSource source = MenuSource::TopMenu) const; // with its list as well

    bool CreateToolBars() override { return AttachTopMenus(), true; }
    bool DescribeCommand(UINT id, CString& text) const override;
    void OnActivePaneChanged() override;

private:
    bool RebuildTopMenus();
    void AttachTopMenus();
    void FixupMenuBar();
    void InsertGeneralMenu();
    void FillMapMenu(CMenu& menu, int map);
    CCmdMgr& GetMapOf(UINT command);
    CString GetShownSymbol() const; // by the active cell or another view; empty: it has none of its own

    void OnMenuAddress(UINT id);
    void OnUpdateMenuAddress(CCmdUI* command);
    void OnUpdateGeneralItem(CCmdUI* command);
    void OnUpdateAlways(CCmdUI* command) { command->Enable(); }

    CCmdMgr m_commands, m_popupCommands;
    std::array<CMenu, TopMenuCount> m_topMenus;
    std::set<CString> m_expandedGroups;

    DECLARE_MESSAGE_MAP()
};

// The configuration names these menus; those without a name go.
void UpdateUserMenuCaptions(CXTPControls& controls);
