/*
 * Runs the tabs of one cell: it makes and destroys their pane windows, changes which one is shown,
 * and hands symbols and lists from one to another. m_tabs pairs each window with its record, while
 * m_cell->Tabs owns the records in the same order, so both must change together. SpliceTabs and
 * ReplaceShownPane make new windows before old ones go, and both end in ShowTab, which initializes
 * a pane when it first comes up. Until then a symbol or list is written into the pane's settings
 * instead of being sent to its window.
 */
#include "libs/market/Quote.h"
#include "pages/Doc.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/ToolMgr.h"
#include "pages/pane/UnassignedPaneWnd.h"
#include "pages/settings/ModeData.h"
#include "services/StockMgr.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"

namespace {

constexpr UINT FirstPaneId = 100; // + mode

// Kinds outside the table fall back to ListDefault: 3 gives ListSpecial, but 2 is not listed and
// gives ListDefault.
int ListTypeOfGroupKind(int kind)
{
    constexpr std::pair<int, int> Types[]
        = { { 1, ListGroup }, { 3, ListSpecial }, { 6, ListHolding }, { 101, ListFeatureGroup }, { 201, ListCloud } };
    auto found = std::ranges::find(Types, kind, &std::pair<int, int>::first);
    return found == std::end(Types) ? ListDefault : found->second;
}

CString GetActiveSymbolOf(CModeData* settings)
{
    CString symbol;
    return settings && settings->GetActiveSymbol(symbol) ? symbol : CString();
}

CListID* GetListOf(CModeData* settings)
{
    return settings && settings->HasListID() ? settings->GetListID(TRUE) : nullptr;
}

}

// Null outside the range, which SetActiveTab and UpdateTabName use as their test for a valid
// index.
CPaneWnd* CPaneFrame::GetPaneWnd(int index) const
{
    return index >= 0 && index < GetTabCount() ? m_tabs[index].pane : nullptr;
}

CPaneData* CPaneFrame::GetPaneDataAt(int index) const
{
    return index >= 0 && index < GetTabCount() ? m_tabs[index].record : nullptr;
}

CModeData* CPaneFrame::GetShownSettings() const
{
    auto* record = GetActivePaneData();
    return record ? record->GetCurrentModeData() : nullptr;
}

// ---- Pane windows -------------------------------------------------------------------------------------------------

CPaneWnd* CPaneFrame::CreatePane(CPaneData& record, int mode)
{
    auto* paneClass = GetPaneWndClass(mode);
    // A mode without a window class gets the unassigned pane, and no settings are provided for it.
    std::unique_ptr<CPaneWnd> pane(
        paneClass ? static_cast<CPaneWnd*>(paneClass->CreateObject()) : new CUnassignedPaneWnd);
    if (paneClass)
        record.ProvideModeData(mode);
    // Set before Create, because handlers already run while the window is being made. The window
    // starts hidden, with an empty rectangle and an id made from the mode: 107 for mode 7.
    pane->m_record = &record;
    if (!pane->Create(nullptr, "", WS_CHILD, CRect(), this, FirstPaneId + static_cast<UINT>(mode)))
        return nullptr;
    return pane.release();
}

// All or none.
std::vector<CPaneFrame::Tab> CPaneFrame::CreatePanes(const TabRecords& records)
{
    // The records are not in the cell yet, so after a failure it is enough to destroy the panes
    // made so far. The caller sees the failure by the size of the result.
    std::vector<Tab> tabs;
    for (auto& record : records) {
        auto* pane = CreatePane(*record, record->GetModeNo());
        if (!pane) {
            for (auto& made : tabs)
                DestroyPane(made.pane);
            return {};
        }
        tabs.push_back({ pane, record.get() });
    }
    return tabs;
}

void CPaneFrame::DestroyPane(CPaneWnd* pane)
{
    // The tool has to end while its window still exists: WM_CANCELMODE breaks off a drag or
    // capture, then the manager ends the tool on that target.
    auto* target = pane->GetToolTarget();
    if (auto* tools = GetToolMgr(); tools && target && target->GetSafeHwnd()) {
        target->SendMessage(WM_CANCELMODE);
        tools->EndToolOn(target);
    }
    // Marked first, so that code reached during the destruction can tell; ShowTab does not
    // initialize a pane that is closing.
    pane->MarkClosing();
    pane->DestroyWindow();
}

// ---- The shown tab ------------------------------------------------------------------------------------------------

void CPaneFrame::SetActiveTab(int index, bool force)
{
    // The tab already shown is skipped unless `force` is set. The old pane is fetched here because
    // ShowTab overwrites the active index.
    if (GetPaneWnd(index) && (force || index != GetActiveIndex()))
        ShowTab(index, GetActivePane(), IsActiveCell());
}

// `index` must be valid, as the pane is used without a test. `previous` is null when the pane
// shown before has been destroyed.
void CPaneFrame::ShowTab(int index, CPaneWnd* previous, bool takesFocus)
{
    auto* pane = GetPaneWnd(index);
    m_cell->Active = index;
    if (previous && previous != pane && previous->IsInitialized()) {
        previous->Activate(false);
        previous->ShowInspector(false);
    }
    m_strip.SelectTab(index);
    RecalcLayout();
    // A pane is initialized when it is first shown; after that, activating it is enough.
    if (pane->IsInitialized())
        pane->Activate(true);
    else if (!pane->IsClosing())
        pane->Initialize();
    UpdateCaption();
    if (takesFocus && !IsNoticeShown())
        pane->SetFocus();
    if (IsActiveCell())
        OnActivateCell(true);
}

// ---- Other tabs ---------------------------------------------------------------------------------------------------

// Puts the records in place of `count` tabs from `first` on. The cell's place and sync group become theirs.
bool CPaneFrame::SpliceTabs(int first, int count, TabRecords records, int shownIndex)
{
    auto* shown = GetActivePaneData();
    for (auto& record : records) {
        record->Rect = m_cell->GetRect();
        record->SyncID = shown ? shown->SyncID : CPaneData::NoSyncGroup;
    }
    // Comes before any change to the cell: if a pane cannot be made, the old tabs stay and the new
    // records are dropped with the parameter.
    auto added = CreatePanes(records);
    if (added.size() != records.size())
        return false;

    int activeIndex = GetActiveIndex();
    // Null when the shown tab is one of those replaced, since its window is gone by the time
    // ShowTab runs. With `first` 1 and `count` 2 that means index 1 or 2; with `count` 0 no index
    // matches and the shown pane is kept.
    auto* previous = activeIndex >= first && activeIndex < first + count ? nullptr : GetActivePane();
    // The panes that go still need their records while they do.
    std::vector<Tab> removed(m_tabs.begin() + first, m_tabs.begin() + first + count);
    auto stored = m_cell->Tabs.begin() + first;
    // Moved out here, the old records live until the function returns; the slots erased below hold
    // just empty pointers.
    TabRecords removedRecords(std::make_move_iterator(stored), std::make_move_iterator(stored + count));
    m_cell->Tabs.insert(m_cell->Tabs.erase(stored, stored + count), std::make_move_iterator(records.begin()),
        std::make_move_iterator(records.end()));
    m_tabs.insert(m_tabs.erase(m_tabs.begin() + first, m_tabs.begin() + first + count), added.begin(), added.end());
    // The upper bound must not fall below 0, so at least one tab has to be there. RebuildTabs and
    // InsertTabs refuse an empty set of records for that reason.
    m_cell->Active = std::clamp(shownIndex, 0, GetTabCount() - 1);
    for (auto& tab : removed)
        DestroyPane(tab.pane);

    for (auto& tab : added) {
        // The name is taken off its own record first, or it would clash with itself. Added tabs
        // are already in m_tabs: if two arrive as "A", the first still meets the second and
        // becomes "A(1)", then the second finds "A" free and keeps it.
        auto name = std::exchange(tab.record->PaneName, {});
        if (!name.IsEmpty())
            tab.record->PaneName = MakeUniqueName(name);
    }
    if (GetTabCount() < 2)
        m_cell->Rotate = false; // nothing could switch it off again
    UpdateRotationTimer(true);
    RefillStrip();
    ShowTab(m_cell->Active, previous, IsActiveCell());
    return true;
}

bool CPaneFrame::RebuildTabs(int activeIndex, TabRecords records)
{
    return !records.empty() && std::ssize(records) <= CMultiPaneDataSet::MaximumTabs
        && SpliceTabs(0, GetTabCount(), std::move(records), activeIndex);
}

bool CPaneFrame::InsertTabs(int afterIndex, TabRecords records)
{
    // Records that do not fit are cut off at the end: with room for two, five records leave the
    // first two. With no room nothing is left and the result is false.
    auto room = static_cast<std::size_t>(std::max(0, CMultiPaneDataSet::MaximumTabs - GetTabCount()));
    records.resize(std::min(records.size(), room));
    // An `afterIndex` of -1 puts the tabs at the front, and one at or past the last tab appends
    // them. The first of them is then shown.
    int first = std::clamp(afterIndex + 1, 0, GetTabCount());
    return !records.empty() && SpliceTabs(first, 0, std::move(records), first);
}

bool CPaneFrame::IsNameUsed(const CString& name) const
{
    return std::ranges::any_of(m_tabs, [&](const Tab& tab) { return tab.record->PaneName == name; });
}

// The number goes behind the original name, not behind the last attempt: "A" becomes "A(1)", or
// "A(2)" if that is taken too.
CString CPaneFrame::MakeUniqueName(const CString& name) const
{
    auto unique = name;
    for (int number = 1; IsNameUsed(unique); ++number)
        unique = name + FormatText("(%d)", number);
    return unique;
}

// ---- Another kind of pane -----------------------------------------------------------------------------------------

bool CPaneFrame::SwitchModeCommand(int mode, bool force)
{
    // Emptying a tab is refused here and left to ClearActiveTab. The page lock is checked at this
    // level, so direct callers of SwitchMode pass it by.
    auto* pages = GetPageSet();
    if (mode == ModeUnassigned || !pages || pages->Lock || !SwitchMode(mode, force))
        return false;
    MarkDocModified(ContentChange, true);
    return true;
}

void CPaneFrame::ClearActiveTab()
{
    if (GetActivePane())
        ReplaceShownPane(ModeUnassigned, true);
}

bool CPaneFrame::SwitchMode(int mode, bool force)
{
    // A mode without a window class is refused, since CreatePane would put the unassigned pane in
    // its place. The mode already shown counts as success and keeps its pane.
    auto* record = GetActivePaneData();
    if (!record || !GetPaneWndClass(mode))
        return false;
    return record->GetModeNo() == mode || ReplaceShownPane(mode, force);
}

// Needs a shown tab, which both SwitchMode and ClearActiveTab make sure of.
bool CPaneFrame::ReplaceShownPane(int mode, bool force)
{
    auto& tab = m_tabs[GetActiveIndex()];
    auto* record = tab.record;
    auto* pane = CreatePane(*record, mode);
    if (!pane)
        return false;
    // The table gets the new pane before the old one is destroyed, so a lookup during the
    // destruction does not find a dying window.
    DestroyPane(std::exchange(tab.pane, pane));
    // Must run before SetModeNo: up to then the current settings are those of the old mode, from
    // which symbol and list are taken.
    if (auto* settings = record->GetModeData(mode))
        CarryOver(record->GetCurrentModeData(), *settings, force);
    record->SetModeNo(mode);
    m_cell->ShowModeTB = mode != ModeUnassigned;
    if (auto* tools = GetToolMgr()) {
        GetMainFrame()->HideInspector();
        tools->SelectToolType(ToolPointer);
        GetMainFrame()->GetWnd()->SendMessage(WM_PANE_SHOWTOOL, ToolPointer, TRUE);
    }
    ShowTab(GetActiveIndex(), nullptr, true);
    return true;
}

void CPaneFrame::CarryOver(CModeData* from, CModeData& to, bool force) const
{
    CString symbol;
    auto* pages = GetPageSet();
    // Old settings decide alone, even if they yield no symbol. Without them the common symbol of
    // the page set comes first, then that of the cell; `force` rules out both.
    if (from)
        from->GetSyncSymbol(symbol);
    else if (!force && pages && pages->SyncSymbol && !pages->Symbol.IsEmpty())
        symbol = pages->Symbol;
    else if (!force && IsMultiSync())
        symbol = m_cell->SyncSymbol;
    if (!symbol.IsEmpty())
        to.SetActiveSymbol(symbol, FALSE, FALSE);
    // The list passes just when the new kind has one and accepts its type; with `force` it stays
    // behind.
    if (auto* list = force ? nullptr : GetListOf(from); list && to.HasListID() && to.AcceptsListType(list->GetType()))
        to.SetListID(*list);
}

// ---- One symbol and list for all tabs -----------------------------------------------------------------------------

void CPaneFrame::GiveSymbol(int index, const CString& symbol)
{
    // The index must be valid. A running pane gets the whole text, list part included, while the
    // settings take the bare symbol and their lock is checked here.
    auto* pane = GetPaneWnd(index);
    auto* settings = GetPaneDataAt(index)->GetCurrentModeData();
    if (pane->IsInitialized())
        SendSymbol(*pane, symbol);
    else if (settings && !settings->GetLockSymbol())
        settings->SetActiveSymbol(WithoutList(symbol), TRUE, FALSE);
}

void CPaneFrame::GiveList(int index, const CListID& list)
{
    auto* pane = GetPaneWnd(index);
    auto* settings = GetPaneDataAt(index)->GetCurrentModeData();
    if (pane->IsInitialized())
        SendList(*pane, list);
    else if (settings && settings->HasListID() && settings->AcceptsListType(list.GetType()))
        settings->SetListID(list);
}

// A pane that takes something over may announce it again, which ends here, or open another page. True: all tabs have
// it and the cell is still there.
bool CPaneFrame::ForHiddenTabs(const std::function<void(int)>& give)
{
    if (std::exchange(m_isHandingOn, true))
        return false;
    WindowGuard alive(this);
    // Count and active index are read anew in each round, since a pane may change the tabs while
    // it reacts.
    for (int index = 0; index < GetTabCount(); ++index) {
        if (index != GetActiveIndex())
            give(index);
        // The flag is not reset on this way out, because the object that holds it is gone.
        if (!alive)
            return false;
    }
    m_isHandingOn = false;
    UpdateCaption();
    return true;
}

void CPaneFrame::ApplyActiveSymbolToTabs()
{
    auto* settings = GetShownSettings();
    bool hasSymbol = settings && (settings->HasListID() || settings->GetTraits().isContractTable);
    auto symbol = hasSymbol ? GetActiveSymbolOf(settings) : CString();
    if (symbol.IsEmpty())
        return UpdateCaption();
    // CarryOver falls back on this symbol when a tab without settings gets a new mode.
    if (IsMultiSync())
        m_cell->SyncSymbol = symbol;
    ForHiddenTabs([&](int index) { GiveSymbol(index, symbol); });
}

void CPaneFrame::ApplyActiveListToTabs()
{
    auto* shown = GetListOf(GetShownSettings());
    // The callback holds its own copy of the list, so a pane that changes the shown settings on
    // the way does not alter what the later tabs get.
    if (!shown || !ForHiddenTabs([this, list = *shown](int index) { GiveList(index, list); }))
        return;
    auto symbol = GetActiveSymbolOf(GetShownSettings());
    // The flag is set as the last condition; further ahead, a failure of one of the others would
    // leave it set for good.
    if (!IsMultiSync() || !IsActiveCell() || symbol.IsEmpty() || std::exchange(m_isAnnouncing, true))
        return;
    WindowGuard alive(this);
    SendSymbol(*GetPageView(), symbol);
    if (alive)
        m_isAnnouncing = false;
}

void CPaneFrame::ApplySymbolToTabs(const CString& symbol, bool all, const CPaneWnd* source, int syncID)
{
    WindowGuard alive(this);
    // With `all` the sender is included too; otherwise a tab must share the sync group and not be
    // the sender. Hidden tabs are passed over unless the tabs follow one symbol.
    for (int index = 0; index < GetTabCount(); ++index) {
        bool isMeant = all || (GetPaneWnd(index) != source && GetPaneDataAt(index)->SyncID == syncID);
        if (!isMeant || (index != GetActiveIndex() && !IsMultiSync()))
            continue;
        if (IsMultiSync())
            m_cell->SyncSymbol = WithoutList(symbol);
        GiveSymbol(index, symbol);
        if (!alive)
            return;
    }
    UpdateCaption();
}

void CPaneFrame::ApplyListToPageView()
{
    auto* list = GetListOf(GetShownSettings());
    if (auto* frame = list && GetPageView() ? GetMainFrameOf(this) : nullptr)
        frame->SyncGroupBars(GetActivePaneData()->GetModeNo(), *list);
}

void CPaneFrame::AnnounceShownList()
{
    auto* view = GetPageView();
    auto* shown = GetListOf(GetShownSettings());
    if (!view || !shown)
        return;
    // List and symbol are copied before anything is sent, since the messages may change the shown
    // settings. The guard watches the view because nothing of this cell is used afterwards.
    CListID list = *shown;
    auto symbol = GetActiveSymbolOf(GetShownSettings());
    WindowGuard alive(view);
    SendList(*view, list);
    if (alive && !symbol.IsEmpty())
        SendSymbol(*view, symbol);
}

bool CPaneFrame::OnListGroupChanged(int groupKind, const CString& groupId)
{
    bool isMeant = false;
    // Goes through all tabs, hidden ones included, and changes just those whose list is a holding
    // with this id. True means at least one was changed.
    for (auto& tab : m_tabs) {
        auto* settings = tab.record->GetCurrentModeData();
        auto* list = settings ? settings->GetListID(FALSE) : nullptr;
        if (!list || list->GetType() != ListHolding || list->GetID() != groupId)
            continue;
        settings->ChangeListKind(ListTypeOfGroupKind(groupKind));
        isMeant = true;
    }
    return isMeant;
}

// ---- Titles -------------------------------------------------------------------------------------------------------

void CPaneFrame::RefillStrip()
{
    m_strip.DeleteAllTabs();
    // The texts start empty because UpdateCaption fills them in at the end.
    for (int index = 0; index < GetTabCount(); ++index)
        m_strip.InsertTab(index, "");
    m_strip.SelectTab(GetActiveIndex());
    UpdateCaption();
}

void CPaneFrame::UpdateTabName(int index, bool withSymbol)
{
    if (auto* pane = GetPaneWnd(index))
        m_strip.SetTabText(index, pane->GetTitle(withSymbol));
}

// Tabs that follow one symbol leave it to the shown one and to the end of the strip to name it.
void CPaneFrame::RefreshTabNames()
{
    for (int index = 0; index < GetTabCount(); ++index)
        UpdateTabName(index, !IsMultiSync() || index == GetActiveIndex());
}

void CPaneFrame::UpdateCaption()
{
    RefreshTabNames();
    // The end of the strip stays empty unless the tabs follow one symbol and the shown pane is not
    // a contract table. A symbol without a known name is shown as it is.
    auto* settings = IsMultiSync() ? GetShownSettings() : nullptr;
    auto symbol = settings && !settings->GetTraits().isContractTable ? GetActiveSymbolOf(settings) : CString();
    CString name;
    if (!symbol.IsEmpty() && GetStockMgr())
        GetStockMgr()->LookUpSymbolGetString(market::FieldName, symbol, name);
    m_strip.SetCaptionText(name.IsEmpty() ? symbol : name);
}
