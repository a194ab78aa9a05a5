#pragma once

#include "platform/afx.h"

class CListID;
class CPaneFrame;
class CPaneWnd;

// One symbol and one list for all tabs of a cell. A symbol may be "<symbol>|<list>".
class TabRelay {
public:
    explicit TabRelay(CPaneFrame& cell)
        : m_cell(cell)
    {
    }

    // From the shown tab to the others.
    void ApplyActiveSymbolToTabs();
    void ApplyActiveListToTabs();
    // To the tabs of that group but the source; with `all` to every tab.
    void ApplySymbolToTabs(const CString& symbol, bool all, const CPaneWnd* source, int syncID);

    void ApplyListToPageView();
    void AnnounceShownList(); // with its symbol, to the page view, as if the user had chosen them
    bool OnListGroupChanged(int groupKind, const CString& groupId); // true: a tab's list was meant

private:
    void GiveSymbol(int index, const CString& symbol);
    void GiveList(int index, const CListID& list);
    bool ForHiddenTabs(const std::function<void(int)>& give);

    CPaneFrame& m_cell;
    bool m_isPassingOn = false;
    bool m_isAnnouncing = false;
};
