/*
 * Carries the symbol and the list of a cell between its tabs and up to the page view. A tab whose
 * pane is initialized gets a message; otherwise its stored mode settings are changed directly.
 * Such a message can lead back here or close the cell, so two flags stop the echo and a
 * WindowGuard ends the work once the window is gone.
 */
#include "pages/pane/TabRelay.h"

#include "pages/PageViewWnd.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/PaneWnd.h"
#include "pages/settings/ModeData.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"

namespace {

int ListTypeOfGroupKind(int kind)
{
    // A kind that isn't in the table falls back: 6 gives ListHolding, 7 gives ListDefault.
    constexpr std::pair<int, int> Types[]
        = { { 1, ListGroup }, { 3, ListSpecial }, { 6, ListHolding }, { 101, ListFeatureGroup }, { 201, ListCloud } };
    auto found = std::ranges::find(Types, kind, &std::pair<int, int>::first);
    return found == std::end(Types) ? ListDefault : found->second;
}

CListID* GetShownList(const CPaneFrame& cell)
{
    auto* settings = cell.GetShownSettings();
    return settings && settings->HasListID() ? settings->GetListID(TRUE) : nullptr;
}

}

void TabRelay::GiveSymbol(int index, const CString& symbol)
{
    auto* pane = m_cell.GetPaneWnd(index);
    auto* settings = m_cell.GetPaneDataAt(index)->GetCurrentModeData();
    // An initialized pane handles the symbol itself, list part included. Otherwise the settings
    // take it, unless their symbol is locked, and without the list: "A|B" is stored as "A".
    if (pane->IsInitialized())
        SendSymbol(*pane, symbol);
    else if (settings && !settings->GetLockSymbol())
        settings->SetActiveSymbol(WithoutList(symbol), TRUE, FALSE);
}

void TabRelay::GiveList(int index, const CListID& list)
{
    auto* pane = m_cell.GetPaneWnd(index);
    auto* settings = m_cell.GetPaneDataAt(index)->GetCurrentModeData();
    // Settings without a list, or with no use for this type of list, are left as they are.
    if (pane->IsInitialized())
        SendList(*pane, list);
    else if (settings && settings->HasListID() && settings->AcceptsListType(list.GetType()))
        settings->SetListID(list);
}

// A pane that takes something over may announce it again, which ends here, or open another page. True: all tabs have
// it and the cell is still there.
bool TabRelay::ForHiddenTabs(const std::function<void(int)>& give)
{
    // A nested call finds the flag set and returns at once, so two tabs can't keep answering each
    // other.
    if (std::exchange(m_isPassingOn, true))
        return false;
    WindowGuard alive(&m_cell);
    for (int index = 0; index < m_cell.GetTabCount(); ++index) {
        if (index != m_cell.GetActiveIndex())
            give(index);
        // With the cell gone, neither the flag nor the caption may be touched any more, so this
        // leaves without resetting anything.
        if (!alive)
            return false;
    }
    m_isPassingOn = false;
    m_cell.UpdateCaption();
    return true;
}

void TabRelay::ApplyActiveSymbolToTabs()
{
    auto* settings = m_cell.GetShownSettings();
    bool hasSymbol = settings && (settings->HasListID() || settings->GetTraits().isContractTable);
    auto symbol = hasSymbol ? m_cell.GetShownSymbol() : CString();
    if (symbol.IsEmpty())
        return m_cell.UpdateCaption();
    if (m_cell.IsMultiSync())
        m_cell.GetCellData().SyncSymbol = symbol;
    ForHiddenTabs([&](int index) { GiveSymbol(index, symbol); });
}

void TabRelay::ApplyActiveListToTabs()
{
    auto* shown = GetShownList(m_cell);
    // The lambda holds a copy of the list, because `shown` points into settings that may change
    // while the tabs answer.
    if (!shown || !ForHiddenTabs([this, list = *shown](int index) { GiveList(index, list); }))
        return;
    auto symbol = m_cell.GetShownSymbol();
    // The exchange has to stay last: placed earlier, it would leave the flag set when a later test
    // returned, and nothing would be announced again.
    if (!m_cell.IsMultiSync() || !m_cell.IsActiveCell() || symbol.IsEmpty() || std::exchange(m_isAnnouncing, true))
        return;
    WindowGuard alive(&m_cell);
    SendSymbol(*m_cell.GetPageView(), symbol);
    if (alive)
        m_isAnnouncing = false;
}

void TabRelay::ApplySymbolToTabs(const CString& symbol, bool all, const CPaneWnd* source, int syncID)
{
    WindowGuard alive(&m_cell);
    for (int index = 0; index < m_cell.GetTabCount(); ++index) {
        // With syncID 2 and tabs of groups 2, 2 and 5, of which the first is the source, only the
        // second is meant. If it is hidden, it also needs IsMultiSync.
        bool isMeant = all || (m_cell.GetPaneWnd(index) != source && m_cell.GetPaneDataAt(index)->SyncID == syncID);
        if (!isMeant || (index != m_cell.GetActiveIndex() && !m_cell.IsMultiSync()))
            continue;
        if (m_cell.IsMultiSync())
            m_cell.GetCellData().SyncSymbol = WithoutList(symbol);
        GiveSymbol(index, symbol);
        if (!alive)
            return;
    }
    m_cell.UpdateCaption();
}

void TabRelay::ApplyListToPageView()
{
    auto* list = GetShownList(m_cell);
    if (auto* frame = list && m_cell.GetPageView() ? m_cell.GetMainFrame() : nullptr)
        frame->SyncGroupBars(m_cell.GetActivePaneData()->GetModeNo(), *list);
}

void TabRelay::AnnounceShownList()
{
    auto* view = m_cell.GetPageView();
    auto* shown = GetShownList(m_cell);
    if (!view || !shown)
        return;
    // List and symbol are both taken before anything is sent, so the symbol announced is the one
    // shown before the page view reacted to the list.
    CListID list = *shown;
    auto symbol = m_cell.GetShownSymbol();
    WindowGuard alive(view);
    SendList(*view, list);
    if (alive && !symbol.IsEmpty())
        SendSymbol(*view, symbol);
}

bool TabRelay::OnListGroupChanged(int groupKind, const CString& groupId)
{
    bool isMeant = false;
    // Several tabs may show the same group, so the loop doesn't stop at the first match.
    for (int index = 0; index < m_cell.GetTabCount(); ++index) {
        auto* settings = m_cell.GetPaneDataAt(index)->GetCurrentModeData();
        auto* list = settings ? settings->GetListID(FALSE) : nullptr;
        if (!list || list->GetType() != ListHolding || list->GetID() != groupId)
            continue;
        settings->ChangeListKind(ListTypeOfGroupKind(groupKind));
        isMeant = true;
    }
    return isMeant;
}
