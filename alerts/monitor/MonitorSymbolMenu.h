#pragma once

#include "platform/afx.h"

class CMenu;
class CStockKey;
class RIRPaneWnd;

// The menu of a symbol that a view of the pane shows, and its commands that add to the user's lists.
class MonitorSymbolMenu {
public:
    explicit MonitorSymbolMenu(RIRPaneWnd& pane)
        : m_pane(pane)
    {
    }

    bool Show(const CString& symbol, CPoint screen); // false: nothing is known of the symbol
    void AddToLists();
    void AddAllToLists(const std::vector<CString>& symbols);

private:
    std::unique_ptr<CMenu> Build(CStockKey& key) const;

    RIRPaneWnd& m_pane;
    CString m_symbol; // of the last menu
};
