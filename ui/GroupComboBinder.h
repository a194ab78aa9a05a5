#pragma once

#include "libs/qoSymbol/ListID.h"
#include "platform/afx.h"

class CQOSymbolListMgr;
class CXTPControlComboBox;

// Two boxes of a tool bar: the kinds and groups of symbol lists, and the lists within the chosen one.
class CGroupComboBinder {
public:
    void Bind(CXTPControlComboBox* categories, CXTPControlComboBox* members);
    void Reload(); // keeps what is chosen

    void SelectCategory(int index); // refills the members
    void SelectMember(int index);
    // Follows a pane; false when it shows a list that isn't among them.
    bool SetListID(const CListID& list);
    CListID GetListID() const; // of the chosen member; the default list when there is none

private:
    struct Category {
        int kind = ListUser; // a SymbolListType
        int groupKind = 0; // of the service's groups
        CString id;
        CString name;
    };
    struct Member {
        CString id;
        CString name;
    };

    CQOSymbolListMgr* GetLists() const;
    void LoadCategories();
    std::vector<Member> LoadMembers(const Category& category) const;

    CXTPControlComboBox* m_categoryBox = nullptr;
    CXTPControlComboBox* m_memberBox = nullptr;
    std::vector<Category> m_categories;
    std::vector<Member> m_members;
};
