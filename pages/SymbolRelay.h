#pragma once

#include "pages/PageRuleMgr.h"

class CListID;
class CPageViewWnd;

// Passes the symbols and lists of one pane on to those that follow it: the tabs of its cell, its sync group, the other
// pages of the set. A symbol may be "<symbol>|<list>".
class SymbolRelay {
public:
    explicit SymbolRelay(CPageViewWnd& view)
        : m_view(view)
    {
    }

    // From outside the page: to the active pane, and all that follow it. False: there is no pane.
    bool GiveSymbol(const CString& symbol);
    bool GiveList(const CListID& list);

    // For a click (a double click opens) in `source`. With `follow` the active pane takes the symbol, with `group` the
    // panes of its sync group. `extra` replaces the symbol as the main frame's current one.
    bool FollowSymbol(
        const CString& symbol, CPaneWnd* source, bool open, bool follow, bool group, const CString& extra = {});
    // For a pane that has changed its own symbol or list: to the other cells of its group on its page.
    void PropagateSyncGroup(CPaneWnd* source, int syncID, const CString& symbol);
    void SendListToSyncGroup(CPaneWnd* sender, int syncID, const CListID& list);
    // With the set's SyncSymbol: to the active cell of every other page, and to those that follow it.
    void SyncPageSetSymbol(const CListID* list, const CString& symbol);
    void ApplyActiveCellToTabs(); // when the tabs of the active cell follow one symbol
    void ShareSortedOrder(const CString& text);

    void Forget(const CPageData* page) { m_rules.Forget(page); }

private:
    CPageViewWnd& m_view;
    CPageRuleMgr m_rules;
};
