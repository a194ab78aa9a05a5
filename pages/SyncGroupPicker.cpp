/*
 * Lets the user put cells into a sync group by clicking them. Begin chooses the group and marks
 * the active cell with it, TakeInput then filters the messages and switches the membership of
 * clicked cells, and End tidies up. Whether m_group has a value is what says that picking is going
 * on.
 */
#include "pages/SyncGroupPicker.h"

#include "pages/Doc.h"
#include "pages/PageSplitWnd.h"
#include "pages/PageViewWnd.h"
#include "platform/sys/sound.h"
#include "shell/IMainFrame.h"

namespace {

constexpr UINT PickingHint = 35115;
constexpr int SyncGroupCount = 9;

std::optional<int> FindFreeGroup(const CPageData& page)
{
    auto tabs = page.GetTabs();
    for (int group = 0; group < SyncGroupCount; ++group) {
        // Returns the lowest number that no tab of the page uses: with 0, 1 and 3 taken, it is 2.
        // When all nine are in use the result is empty, and Begin only beeps.
        if (std::ranges::find(tabs, group, &CPaneData::SyncID) == tabs.end())
            return group;
    }
    return {};
}

}

int GetSyncGroupOf(const CPaneFrame& cell)
{
    return cell.GetActivePaneData()->SyncID;
}

void SyncGroupPicker::Begin()
{
    auto* frame = GetMainFrameOf(&m_view);
    auto* cell = m_view.GetActiveCell();
    if (!frame || !cell)
        return;
    int own = GetSyncGroupOf(*cell);
    m_group = own == CPaneData::NoSyncGroup ? FindFreeGroup(*m_view.GetPageData()) : own;
    if (!m_group) {
        MessageBeep(MB_ICONWARNING);
        return;
    }
    m_first = cell;
    cell->GetCellData().SetSyncID(*m_group);
    CString hint;
    hint.LoadString(PickingHint);
    frame->SetStatusText(hint);
    frame->SetShowSync(true);
    m_view.InvalidateCells();
    m_view.SetFocus();
}

bool SyncGroupPicker::TakeInput(const MSG& message)
{
    if (!m_group)
        return false;
    auto* window = m_view.GetActiveSplitWnd();
    auto* target = CWnd::FromHandle(message.hwnd);
    if (message.message == WM_RBUTTONUP || (message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE)) {
        End();
        return true;
    }
    // The mouse messages between these two are consecutive numbers: down, up and double click,
    // first of the left button, then of the right. Others, such as the wheel, go on to the panes.
    if (!window->IsChild(target) || message.message < WM_LBUTTONDOWN || message.message > WM_RBUTTONDBLCLK)
        return false;
    // Swallowed without effect, so that no pane sees half of a click.
    if (message.message != WM_LBUTTONDOWN && message.message != WM_LBUTTONDBLCLK)
        return true;
    window->ForEachCell([&](CPaneFrame& cell) {
        // A cell that belongs to another group is moved into this one; only a member of this one
        // is taken out.
        if (&cell != m_first && (&cell == target || cell.IsChild(target)))
            cell.GetCellData().SetSyncID(GetSyncGroupOf(cell) == *m_group ? CPaneData::NoSyncGroup : *m_group);
    });
    m_view.InvalidateCells();
    m_view.MarkChanged(ContentChange);
    return true;
}

void SyncGroupPicker::End()
{
    // Emptied first, so a second call finds nothing to end.
    auto group = std::exchange(m_group, {});
    if (!group)
        return;
    std::vector<CPaneFrame*> members;
    if (auto* window = m_view.GetActiveSplitWnd()) {
        window->ForEachCell([&](CPaneFrame& cell) {
            if (GetSyncGroupOf(cell) == *group)
                members.push_back(&cell);
        });
    }
    // One cell is no group.
    if (members.size() == 1)
        members.front()->GetCellData().SetSyncID(CPaneData::NoSyncGroup);
    if (auto* frame = GetMainFrameOf(&m_view))
        frame->SetStatusText({});
    m_view.InvalidateCells();
}
