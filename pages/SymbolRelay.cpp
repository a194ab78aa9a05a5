/*
 * Carries a symbol or a list from one pane to the others that should show it: first within the
 * cell, then through the sync group on the page, then to the other pages of the set. Panes that
 * receive something may announce it again, so a stack of running deliveries stops the echoes.
 * Sending can also close windows, which is why the steps are separated by checks of a WindowGuard.
 * Panes that aren't initialized get the change through their settings instead.
 */
#include "pages/SymbolRelay.h"

#include "pages/PageSplitWnd.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/PaneWnd.h"
#include "pages/settings/ModeData.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"

namespace {

// A pane that gets a symbol or a list announces it as its own. While one is on its way to a group, it is not sent there
// again.
class Delivery {
public:
    Delivery(const void* scope, int group, CString text)
    {
        // With "abc" on its way to group 2 of a page, a pane there that announces "ABC" makes an
        // equal errand and is stopped. Another symbol or another group is not an echo and goes on.
        Errand errand { scope, group, text.MakeUpper() };
        m_isEcho = std::ranges::find(s_running, errand) != s_running.end();
        // Pushed even when it is an echo, so that the destructor can pop without asking. This
        // needs deliveries to end in the reverse order of their start, as local variables do.
        s_running.push_back(std::move(errand));
    }
    ~Delivery() { s_running.pop_back(); }
    Delivery(const Delivery&) = delete;
    Delivery& operator=(const Delivery&) = delete;

    bool IsEcho() const { return m_isEcho; }

private:
    using Errand = std::tuple<const void*, int, CString>;

    static inline std::vector<Errand> s_running; // outside the view, which a pane may close meanwhile
    bool m_isEcho;
};

int GetGroupOf(const CPaneWnd* pane)
{
    auto* record = pane ? pane->GetPaneData() : nullptr;
    return record ? record->SyncID : CPaneData::NoSyncGroup;
}

// A pane that has never been shown finds them in its settings.
void GiveToTab(const CMultiPaneDataSet& cell, int index, const CListID* list, const CString& symbol)
{
    auto* pane = cell.Window ? cell.Window->GetPaneWnd(index) : nullptr;
    auto* settings = cell.GetTab(index)->GetCurrentModeData();
    // An initialized pane gets messages, and the list goes before the symbol. The first message
    // may destroy the pane, hence the guard before the second.
    if (pane && pane->IsInitialized()) {
        WindowGuard alive(pane);
        if (list)
            SendList(*pane, *list);
        if (alive && !symbol.IsEmpty())
            SendSymbol(*pane, symbol);
    } else if (settings && !settings->GetLockSymbol()) {
        // A list is stored only if the tab's mode has one at all and accepts its type; the symbol
        // is stored regardless of that.
        if (list && settings->HasListID() && settings->AcceptsListType(list->GetType()))
            settings->SetListID(*list);
        if (!symbol.IsEmpty())
            settings->SetActiveSymbol(WithoutList(symbol), FALSE, FALSE);
    }
}

void GiveToGroup(CPaneFrame& cell, int group, const CListID* list, const CString& symbol,
    std::initializer_list<const CPaneWnd*> exceptions)
{
    WindowGuard alive(&cell);
    for (int i = 0; alive && i < cell.GetTabCount(); ++i) {
        // A hidden tab follows only when its cell synchronises all its tabs; otherwise just the
        // active one does. In both cases the tab's own group must match.
        bool follows = cell.GetPaneDataAt(i)->SyncID == group && (i == cell.GetActiveIndex() || cell.IsMultiSync());
        if (follows && std::ranges::find(exceptions, cell.GetPaneWnd(i)) == exceptions.end())
            GiveToTab(cell.GetCellData(), i, list, symbol);
    }
}

// The tabs that would follow a click into the active cell of the page, and that one's own.
std::vector<std::pair<const CMultiPaneDataSet*, int>> FindFollowers(const CPageData& page)
{
    std::vector<std::pair<const CMultiPaneDataSet*, int>> followers;
    int group = page.GetActivePaneData()->SyncID;
    for (int i = 0; i < page.GetCellCount(); ++i) {
        auto* cell = page.GetCell(i);
        for (int tab = 0; tab < cell->GetTabCount(); ++tab) {
            // Without the first test, all tabs that have no group would count as one group. For a
            // page whose active pane has none, only tabs of the active cell are found.
            bool isInGroup = group != CPaneData::NoSyncGroup && cell->GetTab(tab)->SyncID == group;
            if ((isInGroup || i == page.GetActiveCell()) && (tab == cell->Active || cell->MultiSync))
                followers.emplace_back(cell, tab);
        }
    }
    return followers;
}

}

// ---- Symbols ------------------------------------------------------------------------------------------------------

bool SymbolRelay::GiveSymbol(const CString& symbol)
{
    auto* pane = m_view.GetActivePane();
    if (!pane)
        return false;
    auto* cell = m_view.GetActiveCell();
    // Every step below may end in the destruction of the pane, so each one asks the guard again.
    // The result is still true then, because there was a pane to give the symbol to.
    WindowGuard alive(pane);
    SendSymbol(*pane, symbol);
    if (alive && cell->IsMultiSync())
        cell->GetRelay().ApplyActiveSymbolToTabs();
    if (alive)
        PropagateSyncGroup(pane, GetGroupOf(pane), symbol);
    if (alive)
        SyncPageSetSymbol(nullptr, symbol);
    if (alive)
        m_view.UpdateCaptions();
    return true;
}

bool SymbolRelay::FollowSymbol(
    const CString& symbol, CPaneWnd* source, bool open, bool follow, bool group, const CString& extra)
{
    auto* page = m_view.GetPageData();
    if (symbol.IsEmpty() || !page || (source && !source->IsInActivePage()))
        return false;
    int syncID = GetGroupOf(m_view.GetActivePane());
    Delivery delivery(page, syncID, WithoutList(symbol));
    WindowGuard alive(&m_view);
    // True also for an echo or a symbol that a rule has taken: it has been dealt with, and the
    // caller needs to do nothing more. The rules aren't asked about echoes.
    if (delivery.IsEcho() || m_rules.TakeSymbol(*page, symbol, source))
        return true;

    if (auto* frame = GetMainFrameOf(&m_view)) {
        frame->SetCurrentSymbolText(extra.IsEmpty() ? symbol : extra);
        if (open)
            frame->OpenSymbol(symbol);
    }
    auto* active = alive ? m_view.GetActivePane() : nullptr;
    // The source is passed over, as the click came from there, and so is a pane for which the
    // symbol is no match.
    if (follow && active && active != source && active->MatchesSymbol(WithoutList(symbol)))
        SendSymbol(*active, symbol);
    // The active pane is excepted as well: with `follow` it has had its turn above, and without it
    // must keep its symbol.
    if (auto* window = alive && group && syncID != CPaneData::NoSyncGroup ? m_view.GetActiveSplitWnd() : nullptr)
        window->ForEachCell([&](CPaneFrame& cell) { GiveToGroup(cell, syncID, nullptr, symbol, { source, active }); });
    if (alive && group)
        SyncPageSetSymbol(nullptr, symbol);
    if (alive)
        m_view.UpdateCaptions();
    return true;
}

void SymbolRelay::PropagateSyncGroup(CPaneWnd* source, int syncID, const CString& symbol)
{
    auto* sourceCell = source ? source->GetPaneFrame() : nullptr;
    auto* window = m_view.FindSplitWnd(m_view.GetPageOf(sourceCell));
    if (!window || symbol.IsEmpty())
        return;
    Delivery delivery(&window->GetPage(), syncID, WithoutList(symbol));
    // The rules are asked before the group is checked, so they also see symbols from panes that
    // belong to no group.
    if (delivery.IsEcho() || m_rules.TakeSymbol(window->GetPage(), symbol, source) || syncID == CPaneData::NoSyncGroup)
        return;
    window->ForEachCell([&](CPaneFrame& cell) {
        // The source's cell is left out as a whole; its other tabs are a matter for
        // ApplyActiveSymbolToTabs.
        if (&cell != sourceCell)
            cell.GetRelay().ApplySymbolToTabs(symbol, false, source, syncID);
    });
}

void SymbolRelay::SyncPageSetSymbol(const CListID* list, const CString& symbol)
{
    auto* pages = m_view.GetPageSet();
    if (!m_view.IsSynchronised() || (!list && symbol.IsEmpty()))
        return;
    // The errand has neither group nor text, so while one is running for this set, every nested
    // call stops here, whatever its symbol or list.
    Delivery delivery(pages, CPaneData::NoSyncGroup, {});
    if (delivery.IsEcho())
        return;
    if (!symbol.IsEmpty())
        pages->Symbol = WithoutList(symbol);
    WindowGuard alive(&m_view);
    // A delivery may destroy the view or give it another page set. Both are checked before each
    // page and each tab, since the pointers found belong to the old set.
    for (int i = 0; alive && m_view.GetPageSet() == pages && i < pages->GetPageCount(); ++i) {
        // FindFollowers reads the active pane's data without a test, so pages that have none must
        // be skipped here.
        if (i == pages->GetActiveIndex() || !pages->GetPage(i)->GetActivePaneData())
            continue;
        for (auto [cell, tab] : FindFollowers(*pages->GetPage(i))) {
            if (alive && m_view.GetPageSet() == pages)
                GiveToTab(*cell, tab, list, symbol);
        }
    }
}

// ---- Lists --------------------------------------------------------------------------------------------------------

bool SymbolRelay::GiveList(const CListID& list)
{
    auto* pane = m_view.GetActivePane();
    if (!pane)
        return false;
    auto* cell = m_view.GetActiveCell();
    WindowGuard alive(pane);
    SendList(*pane, list);
    if (alive && cell->IsMultiSync())
        cell->GetRelay().ApplyActiveListToTabs();
    if (alive)
        SendListToSyncGroup(pane, GetGroupOf(pane), list);
    if (alive)
        SyncPageSetSymbol(&list, {});
    if (alive)
        m_view.UpdateCaptions();
    return true;
}

void SymbolRelay::SendListToSyncGroup(CPaneWnd* sender, int syncID, const CListID& list)
{
    // Without a sender, the list goes to the group's panes on the current page.
    auto* window = m_view.FindSplitWnd(sender ? m_view.GetPageOf(sender->GetPaneFrame()) : m_view.GetPageData());
    if (!window || syncID == CPaneData::NoSyncGroup)
        return;
    // Lists are not told apart: during one delivery to a group in this window, any further list
    // for that group is dropped.
    Delivery delivery(window, syncID, {});
    if (delivery.IsEcho())
        return;
    window->ForEachCell([&](CPaneFrame& cell) { GiveToGroup(cell, syncID, &list, {}, { sender }); });
}

void SymbolRelay::ApplyActiveCellToTabs()
{
    auto* cell = m_view.GetActiveCell();
    if (!cell || !cell->IsMultiSync())
        return;
    Delivery delivery(cell, CPaneData::NoSyncGroup, {});
    if (delivery.IsEcho())
        return;
    WindowGuard alive(cell);
    cell->GetRelay().ApplyActiveSymbolToTabs();
    if (alive)
        cell->GetRelay().ApplyActiveListToTabs();
}

// "SortColumn:sort:<state>-IDs:<symbols>"
void SymbolRelay::ShareSortedOrder(const CString& text)
{
    const CString symbolsMark = "IDs:";
    int at = text.Find(symbolsMark);
    // For "SortColumn:sort:2-IDs:AB,CD" the mark is at 18, the state becomes "sort:2" and the
    // symbols are "AB,CD". Without the mark the state is empty, nothing is replaced, and the
    // function returns.
    auto state = text.Left(std::max(0, at));
    if (state.Replace("SortColumn", "") == 0)
        return;
    state.TrimRight('-').TrimLeft(':');
    CListID list(ListExplicit, text.Mid(at + symbolsMark.GetLength()));
    // Must be sent and not posted, because both parameters point to local variables.
    m_view.SendMessage(
        WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&list), reinterpret_cast<LPARAM>(state.GetString()));
}
