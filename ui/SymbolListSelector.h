#pragma once

#include "libs/symbols/ListID.h"
#include "platform/afx.h"

class CXTPControlComboBox;

// Two boxes of a tool bar: the groups of symbol lists that the active pane can show, and the lists of the chosen one.
class SymbolListSelector {
public:
    SymbolListSelector(CXTPControlComboBox& groupCombo, CXTPControlComboBox& listCombo);

    void FillGroupCombo(int mode); // for that kind of pane; nothing is chosen then
    // After the service's groups or the user's lists have changed. What is chosen stays; so does an open box, unless
    // its entries differ.
    void Reload();

    bool SelectGroup(int index); // and its first list, unless it is the one shown. False: no such entry
    bool SelectList(int index);
    void SelectByListID(int mode, const CListID* list); // follows a pane; a list that isn't offered chooses nothing
    CListID GetSelectedListID() const; // the default list when nothing is chosen

private:
    struct List {
        CString id;
        CString name;
        bool operator==(const List&) const = default;
    };
    struct Group {
        int listType = ListUser;
        CString name;
        std::vector<List> lists;
        bool operator==(const Group&) const = default;
    };

    static std::vector<Group> LoadGroups(int mode);
    void ShowGroups(std::vector<Group> groups);
    void ShowLists(int group);
    void Select(const CListID& list);

    CXTPControlComboBox& m_groupCombo;
    CXTPControlComboBox& m_listCombo;
    std::vector<Group> m_groups;
    int m_shownGroup = -1;
    int m_fillMode = 0;
};
