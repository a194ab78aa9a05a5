/*
 * Keeps the pane windows of a cell in step with its tab records. The cell's data owns the records,
 * and m_tabs holds a window and a plain record pointer for each, in the same order. Open makes the
 * windows, Splice and Order change both lists together, and Close destroys the windows but leaves
 * the records. Layout, tab strip and activation are not touched here, so the caller has to see to
 * them after a change.
 */
#include "pages/pane/PaneTabs.h"

#include "pages/pane/PaneFrame.h"
#include "pages/pane/ToolMgr.h"
#include "pages/pane/UnassignedPaneWnd.h"
#include "shell/PaneKinds.h"

namespace {

constexpr UINT FirstPaneId = 100; // + mode

}

// When one pane fails, none is left and m_tabs is empty; the records stay. A cell without records
// opens successfully with no panes.
bool PaneTabs::Open()
{
    auto& records = m_cell.GetCellData().Tabs;
    m_tabs = CreatePanes(records);
    return m_tabs.size() == records.size();
}

void PaneTabs::Close()
{
    // The list is emptied before the first window goes, so lookups during the destruction give
    // null instead of a half-destroyed pane.
    for (auto& tab : std::exchange(m_tabs, {}))
        DestroyPane(tab.pane);
}

void PaneTabs::MarkClosing()
{
    for (auto& tab : m_tabs)
        tab.pane->MarkClosing();
}

CPaneWnd* PaneTabs::GetPane(int index) const
{
    return index >= 0 && index < GetCount() ? m_tabs[index].pane : nullptr;
}

CPaneData* PaneTabs::GetRecord(int index) const
{
    return index >= 0 && index < GetCount() ? m_tabs[index].record : nullptr;
}

// ---- Pane windows -------------------------------------------------------------------------------------------------

CPaneWnd* PaneTabs::CreatePane(CPaneData& record, int mode)
{
    auto* paneClass = GetPaneWndClass(mode);
    std::unique_ptr<CPaneWnd> pane(
        paneClass ? static_cast<CPaneWnd*>(paneClass->CreateObject()) : new CUnassignedPaneWnd);
    if (paneClass)
        record.ProvideModeData(mode);
    // Must precede Create, whose handlers may ask for the record.
    pane->m_record = &record;
    if (!pane->Create(nullptr, "", WS_CHILD, CRect(), &m_cell, FirstPaneId + static_cast<UINT>(mode)))
        return nullptr;
    return pane.release();
}

// All or none.
std::vector<PaneTabs::Tab> PaneTabs::CreatePanes(const TabRecords& records)
{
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

void PaneTabs::DestroyPane(CPaneWnd* pane)
{
    // Ends a running tool while its window can still receive messages, then marks the pane before
    // destroying it.
    auto* target = pane->GetToolTarget();
    if (auto* tools = m_cell.GetToolMgr(); tools && target && target->GetSafeHwnd()) {
        target->SendMessage(WM_CANCELMODE);
        tools->EndToolOn(target);
    }
    pane->MarkClosing();
    pane->DestroyWindow();
}

// ---- Changes ------------------------------------------------------------------------------------------------------

bool PaneTabs::Splice(int first, int count, TabRecords records, int activeIndex)
{
    // An empty set of records passes this test and simply removes tabs. At least one tab must
    // remain then, because the clamp below needs an upper bound of 0 or more.
    auto added = CreatePanes(records);
    if (added.size() != records.size())
        return false;

    auto& cell = m_cell.GetCellData();
    // The panes that go still need their records while they do.
    std::vector<Tab> removed(m_tabs.begin() + first, m_tabs.begin() + first + count);
    auto stored = cell.Tabs.begin() + first;
    // Keeps the old records alive to the end of the function, past the destruction of their panes.
    TabRecords removedRecords(std::make_move_iterator(stored), std::make_move_iterator(stored + count));
    cell.Tabs.insert(cell.Tabs.erase(stored, stored + count), std::make_move_iterator(records.begin()),
        std::make_move_iterator(records.end()));
    m_tabs.insert(m_tabs.erase(m_tabs.begin() + first, m_tabs.begin() + first + count), added.begin(), added.end());
    cell.Active = std::clamp(activeIndex, 0, GetCount() - 1);
    for (auto& tab : removed)
        DestroyPane(tab.pane);

    for (auto& tab : added) {
        // Cleared first, so that the name is not found on its own record. Removed tabs no longer
        // count, so a replacement can take over their name.
        auto name = std::exchange(tab.record->PaneName, {});
        if (!name.IsEmpty())
            tab.record->PaneName = MakeUniqueName(name);
    }
    return true;
}

bool PaneTabs::ReplacePane(int index, int mode)
{
    // The index must be valid. The record's mode number is left alone, so the caller still finds
    // the old settings as the current ones and has to set the mode itself.
    auto& tab = m_tabs[index];
    auto* pane = CreatePane(*tab.record, mode);
    if (!pane)
        return false;
    DestroyPane(std::exchange(tab.pane, pane));
    return true;
}

void PaneTabs::Order(const CUIntArray& order)
{
    // `order` gives the old index for each new place and must name each one once: a repeated index
    // would find its record already moved away. For A, B, C with A active, the order 2, 0, 1 gives
    // C, A, B, and Active becomes 1, where A now is.
    auto& cell = m_cell.GetCellData();
    auto* active = GetPane(cell.Active);
    auto oldTabs = std::exchange(m_tabs, {});
    auto oldRecords = std::exchange(cell.Tabs, {});
    for (int index = 0; index < order.GetSize(); ++index) {
        auto& tab = m_tabs.emplace_back(oldTabs[order[index]]);
        cell.Tabs.push_back(std::move(oldRecords[order[index]]));
        if (tab.pane == active)
            cell.Active = index;
    }
}

bool PaneTabs::IsNameUsed(const CString& name) const
{
    return std::ranges::any_of(m_tabs, [&](const Tab& tab) { return tab.record->PaneName == name; });
}

CString PaneTabs::MakeUniqueName(const CString& name) const
{
    auto unique = name;
    for (int number = 1; IsNameUsed(unique); ++number)
        unique = name + FormatText("(%d)", number);
    return unique;
}
