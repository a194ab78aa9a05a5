/*
 * Carries a symbol or a list from the pane where it was set to the others that should follow.
 * OnSetSymbol and OnListChanged give it first to the active pane, then to the tabs of its cell,
 * its sync group and the other pages of the set; FollowSymbol does similar work for a symbol that
 * a pane announces. Receivers may announce it again, which the Delivery on the stack recognises as
 * an echo. Any step may also close windows, so a WindowGuard is read before the next one.
 */
#include "pages/Doc.h"
#include "pages/PageSplitWnd.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/PaneWnd.h"
#include "pages/settings/ModeData.h"
#include "pages/XmlConfigMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"

// Symbols and lists go from one pane to others: the tabs of its cell, its sync group, the pages of the set.

namespace {

// A pane that gets a symbol or a list announces it as its own. While one is on its way to a group, it is not sent there
// again.
class Delivery {
public:
    Delivery(const void* scope, int group, CString text)
    {
        // The text is upper-cased so that "abc" and "ABC" count as the same errand. The search
        // comes before the push, or each errand would find itself.
        Errand errand { scope, group, text.MakeUpper() };
        m_isEcho = std::ranges::find(s_running, errand) != s_running.end();
        s_running.push_back(std::move(errand));
    }
    // Removes the last entry, which is this one's as long as deliveries are locals that end in
    // reverse order. Echoes are pushed as well, so that each destructor has its own entry to
    // remove.
    ~Delivery() { s_running.pop_back(); }
    Delivery(const Delivery&) = delete;
    Delivery& operator=(const Delivery&) = delete;

    bool IsEcho() const { return m_isEcho; }

private:
    using Errand = std::tuple<const void*, int, CString>;

    static inline std::vector<Errand> s_running; // outside the view, which a pane may close meanwhile
    bool m_isEcho;
};

// Without a pane or a record the answer is NoSyncGroup, so callers need not test for null.
int GetGroupOf(const CPaneWnd* pane)
{
    auto* record = pane ? pane->GetPaneData() : nullptr;
    return record ? record->SyncID : CPaneData::NoSyncGroup;
}

// A pane that has never been shown finds them in its settings.
void GiveToTab(const CMultiPaneDataSet& cell, int index, const CListID* list, const CString& symbol)
{
    // A page that is not shown may have no cell window. The tab is then served through its
    // settings alone.
    auto* pane = cell.Window ? cell.Window->GetPaneWnd(index) : nullptr;
    auto* settings = cell.GetTab(index)->GetCurrentModeData();
    if (pane && pane->IsInitialized()) {
        WindowGuard alive(pane);
        if (list)
            SendList(*pane, *list);
        // Taking the list may have closed the pane, so the guard is read again before the symbol
        // is sent.
        if (alive && !symbol.IsEmpty())
            SendSymbol(*pane, symbol);
    } else if (settings && !settings->GetLockSymbol()) {
        // A list is stored only in settings that hold one and accept its type; the symbol is
        // stored independently of that, without its list.
        if (list && settings->HasListID() && settings->AcceptsListType(list->GetType()))
            settings->SetListID(*list);
        if (!symbol.IsEmpty())
            settings->SetActiveSymbol(WithoutList(symbol), FALSE, FALSE);
    }
}

void GiveToGroup(CPaneFrame& cell, int group, const CString& symbol, std::initializer_list<const CPaneWnd*> exceptions)
{
    WindowGuard alive(&cell);
    for (int i = 0; alive && i < cell.GetTabCount(); ++i) {
        // A hidden tab follows only if its cell keeps all tabs in step; otherwise just the active
        // tab does, and only if it belongs to the group.
        bool follows = cell.GetPaneDataAt(i)->SyncID == group && (i == cell.GetActiveIndex() || cell.IsMultiSync());
        if (follows && std::ranges::find(exceptions, cell.GetPaneWnd(i)) == exceptions.end())
            GiveToTab(cell.GetCellData(), i, nullptr, symbol);
    }
}

}

bool CPageViewWnd::HasComRule() const
{
    return IsComRule(GetPageData());
}

void CPageViewWnd::UpdateCaptions()
{
    if (auto* window = GetActiveSplitWnd())
        window->ForEachCell([](CPaneFrame& cell) { cell.UpdateCaption(); });
}

// ---- Symbols ------------------------------------------------------------------------------------------------------

bool CPageViewWnd::FollowSymbol(
    const CString& symbol, CPaneWnd* source, bool open, bool follow, bool group, const CString& extra)
{
    auto* page = GetPageData();
    // These are the only cases that give false. An echo, or a symbol that a rule has taken, gives
    // true because it has been dealt with.
    if (symbol.IsEmpty() || !page || (source && !source->IsInActivePage()))
        return false;
    // The group is that of the active pane, which need not be the source.
    int syncID = GetGroupOf(GetActivePane());
    Delivery delivery(page, syncID, WithoutList(symbol));
    WindowGuard alive(this);
    // The echo is tested first, so the rules do not see the same symbol twice during one delivery.
    if (delivery.IsEcho() || m_rules.TakeSymbol(*page, symbol, source))
        return true;

    if (auto* frame = GetMainFrameOf(this)) {
        // The extra text replaces the symbol only in what the frame displays; the panes get the
        // symbol itself.
        frame->SetCurrentSymbolText(extra.IsEmpty() ? symbol : extra);
        if (open)
            frame->OpenSymbol(symbol);
    }
    // Opening the symbol may have closed this view, so the guard is read before the active pane is
    // fetched. That pane gets the symbol only if it is not the source and the symbol suits it.
    auto* active = alive ? GetActivePane() : nullptr;
    if (follow && active && active != source && active->MatchesSymbol(WithoutList(symbol)))
        SendSymbol(*active, symbol);
    if (auto* window = alive && group && syncID != CPaneData::NoSyncGroup ? GetActiveSplitWnd() : nullptr)
        window->ForEachCell([&](CPaneFrame& cell) { GiveToGroup(cell, syncID, symbol, { source, active }); });
    if (alive && group)
        SyncPageSetSymbol(nullptr, symbol);
    if (alive)
        UpdateCaptions();
    return true;
}

void CPageViewWnd::PropagateSyncGroup(CPaneWnd* source, int syncID, const CString& symbol)
{
    auto* sourceCell = source ? source->GetPaneFrame() : nullptr;
    // The window is looked up by the source's page, since the source may be on a page other than
    // the active one.
    auto* window = FindSplitWnd(GetPageOf(sourceCell));
    if (!window || symbol.IsEmpty())
        return;
    // The key is built as in FollowSymbol, from page, group and symbol. A pane that announces what
    // FollowSymbol is just giving to its group is therefore stopped here.
    Delivery delivery(&window->GetPage(), syncID, WithoutList(symbol));
    // The rules have their turn before the group is tested, so they also see symbols from panes
    // without a group.
    if (delivery.IsEcho() || m_rules.TakeSymbol(window->GetPage(), symbol, source) || syncID == CPaneData::NoSyncGroup)
        return;
    window->ForEachCell([&](CPaneFrame& cell) {
        if (&cell != sourceCell)
            cell.ApplySymbolToTabs(symbol, false, source, syncID);
    });
}

void CPageViewWnd::SyncPageSetSymbol(const CListID* list, const CString& symbol)
{
    auto* pages = GetPageSet();
    if (!IsSynchronised() || (!list && symbol.IsEmpty()))
        return;
    // The key has no text, so while one symbol or list goes round the set, no other is sent round
    // it, whatever it is.
    Delivery delivery(pages, CPaneData::NoSyncGroup, {});
    if (delivery.IsEcho())
        return;
    if (!symbol.IsEmpty())
        pages->Symbol = WithoutList(symbol);
    WindowGuard alive(this);
    // A receiver may change the set or close the view, so both are tested on each round, before
    // the page count is read.
    for (int i = 0; alive && GetPageSet() == pages && i < pages->GetPageCount(); ++i) {
        auto* page = pages->GetPage(i);
        auto* cell = page->GetCell(page->GetActiveCell());
        // On each of the other pages only the active tab of the active cell is served; the active
        // page is left to the callers.
        if (cell && i != pages->GetActiveIndex())
            GiveToTab(*cell, cell->Active, list, symbol);
    }
}

LRESULT CPageViewWnd::OnSetSymbol(WPARAM text, LPARAM)
{
    auto* pane = GetActivePane();
    if (!pane || !text)
        return -1;
    // Copied at once, since the sender's text may change or go while the panes react.
    CString symbol = reinterpret_cast<const char*>(text);
    WindowGuard alive(pane);
    SendSymbol(*pane, symbol);
    if (alive && m_activeCell->IsMultiSync())
        m_activeCell->ApplyActiveSymbolToTabs();
    if (alive)
        PropagateSyncGroup(pane, GetGroupOf(pane), symbol);
    if (alive)
        SyncPageSetSymbol(nullptr, symbol);
    if (alive)
        UpdateCaptions();
    return 1;
}

bool CPageViewWnd::TakeSymbol(const CString& symbol)
{
    if (!AcceptsSymbol(symbol, true))
        return false;
    if (auto* frame = GetMainFrameOf(this))
        frame->SetCurrentSymbolText(symbol);
    // The answer -1 is the one OnSetSymbol gives when there is no active pane.
    return SendSymbol(*this, symbol) != -1;
}

int CPageViewWnd::AcceptsSymbol(const CString& symbol, bool check)
{
    // Without the check any symbol is accepted, even when no pane is active.
    return !check || (GetActivePane() && GetActivePane()->MatchesSymbol(WithoutList(symbol)));
}

LRESULT CPageViewWnd::OnSetSymbolInAllCells(WPARAM symbol, LPARAM flag)
{
    if (auto* window = GetActiveSplitWnd())
        window->ForEachShownPane([&](CPaneWnd& pane) { pane.SendMessage(WM_PANE_SETSYMBOLALL, symbol, flag); });
    return 0;
}

// Opens the page meant for the symbol if that is a different file from the one shown. Returns
// false, and leaves the page as it is, when the page has no known kind, the address cannot be
// parsed or the file is the same apart from case.
bool CPageViewWnd::RedirectSymbolPage(const CString& symbol, const CString& listText)
{
    auto* frame = GetPageSet() ? GetMainFrameOf(this) : nullptr;
    auto shown = frame ? CAppValues::GetRcFileName(GetDocument()->GetUrl()) : CString();
    auto kind = GetXmlConfigMgr() ? GetXmlConfigMgr()->FindSymbolPageKind(shown) : std::nullopt;
    CLinkUrl link;
    if (!kind || !link.Parse(GetSymbolPageUrl(*kind, CPaneWnd::JoinSyncText(symbol, listText))))
        return false;
    return CAppValues::GetRcFileName(link.GetPath()).CompareNoCase(shown) != 0 && frame->OpenUrl(link.GetAddress());
}

// ---- Lists --------------------------------------------------------------------------------------------------------

LRESULT CPageViewWnd::OnListChanged(WPARAM listAddress, LPARAM sortText)
{
    auto* pane = GetActivePane();
    if (!pane || !listAddress)
        return 0;
    // Often a pane's own, which it may change meanwhile.
    auto list = *reinterpret_cast<const CListID*>(listAddress);
    // A sort order concerns only the panes now shown on this page. It goes to them directly, and
    // neither the sync group nor the other pages get it.
    if (sortText) {
        GetActiveSplitWnd()->ForEachShownPane([&](CPaneWnd& shown) {
            shown.SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&list), sortText);
        });
        return 1;
    }
    WindowGuard alive(pane);
    SendList(*pane, list);
    if (alive && m_activeCell->IsMultiSync())
        m_activeCell->ApplyActiveListToTabs();
    if (alive)
        SendListToSyncGroup(pane, GetGroupOf(pane), list);
    if (alive)
        SyncPageSetSymbol(&list, {});
    if (alive)
        UpdateCaptions();
    return 1;
}

void CPageViewWnd::SendListToSyncGroup(CPaneWnd* sender, int syncID, const CListID& list)
{
    // Without a sender, the active page is served.
    auto* window = FindSplitWnd(sender ? GetPageOf(sender->GetPaneFrame()) : GetPageData());
    if (!window || syncID == CPaneData::NoSyncGroup)
        return;
    // The key uses the window and no text, which keeps it apart from the symbol keys, built on the
    // page. While one list goes to a group, a second one to the same group is stopped.
    Delivery delivery(window, syncID, {});
    if (delivery.IsEcho())
        return;
    // Only the shown pane of each cell is reached, so hidden tabs of the group do not get the list
    // here.
    window->ForEachShownPane([&](CPaneWnd& pane) {
        if (&pane != sender && GetGroupOf(&pane) == syncID)
            SendList(pane, list);
    });
}

void CPageViewWnd::PassListToFrameBars(int mode, const CListID& list)
{
    if (auto* frame = GetMainFrameOf(this))
        frame->SyncGroupBars(mode, list);
}

void CPageViewWnd::ApplyActiveCellToTabs()
{
    if (!m_activeCell || !m_activeCell->IsMultiSync())
        return;
    // Applying to the tabs may lead back here; the cell as scope stops the second round.
    Delivery delivery(m_activeCell, CPaneData::NoSyncGroup, {});
    if (delivery.IsEcho())
        return;
    WindowGuard alive(m_activeCell);
    m_activeCell->ApplyActiveSymbolToTabs();
    if (alive)
        m_activeCell->ApplyActiveListToTabs();
}

// "SortColumn:sort:<state>-IDs:<symbols>"
void CPageViewWnd::ShareSortedOrder(const CString& text)
{
    const CString symbolsMark = "IDs:";
    // For "SortColumn:sort:2-IDs:A,B" the mark is at 18. The part before it becomes "sort:2" once
    // the name, the dash and the colon are removed, and the list gets "A,B". Without the mark,
    // Find gives -1, the state is empty and the function returns.
    int at = text.Find(symbolsMark);
    auto state = text.Left(std::max(0, at));
    if (state.Replace("SortColumn", "") == 0)
        return;
    state.TrimRight('-').TrimLeft(':');
    CListID list(ListExplicit, text.Mid(at + symbolsMark.GetLength()));
    // Sent, not posted, because both parameters point to locals that must live until the receiver
    // is done.
    SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&list), reinterpret_cast<LPARAM>(state.GetString()));
}

// ---- What the active pane shows -----------------------------------------------------------------------------------

const CListID* CPageViewWnd::GetActiveListID() const
{
    auto* settings = GetActivePane() ? GetActivePane()->GetCurrentModeData() : nullptr;
    return settings ? settings->GetListID(FALSE) : nullptr;
}

bool CPageViewWnd::GetCellReference(CString& symbol, CString& listText) const
{
    // Both texts are emptied first, so that a caller finds no remains of an earlier call when
    // there is no active pane.
    symbol.Empty();
    listText.Empty();
    auto* pane = GetActivePane();
    if (!pane || !pane->GetSymbolID(symbol) || symbol.IsEmpty())
        return false;
    pane->GetSymbolListText(listText);
    return true;
}

int CPageViewWnd::GetActiveSymbol(CString& symbol)
{
    CString listText;
    return GetCellReference(symbol, listText);
}

int CPageViewWnd::GetActiveListName(CString& name)
{
    name.Empty();
    auto* list = GetActiveListID();
    return list && GetListDisplayName(list->GetType(), list->GetID(), name);
}
