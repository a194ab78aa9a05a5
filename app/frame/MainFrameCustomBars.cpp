/*
 * Loads, builds, edits and saves the frame's own tool bars, all driven by the records in
 * m_customBars. A record's position in that array picks its settings slot, its page in the
 * customize sheet and its bar id, so the order must stay fixed. LoadCustomBars reads and builds
 * each one, while OnCustomizeBars copies changed records back from the sheet, rebuilds only those
 * and then saves.
 */
#include "app/frame/MainFrame.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "shell/FrameCommands.h"
#include "ui/ToolBar.h"
#include "ui/ToolBarCustomizeSheet.h"

// The two bars that the user puts together himself. Each exists while there is something on it.

void CMainFrame::LoadCustomBars()
{
    for (int index = 0; auto& record : m_customBars) {
        record = CustomToolBar::Load(m_settings, index);
        BuildCustomToolBar(index++);
    }
}

void CMainFrame::SaveCustomBars()
{
    CRegBatch batch;
    for (int index = 0; auto& record : m_customBars)
        record.Save(m_settings, index++);
}

bool CMainFrame::BuildCustomToolBar(int index)
{
    auto& record = m_customBars.at(index);
    // Withdrawn commands are erased from the record itself, so the next SaveCustomBars works from
    // the shortened list.
    std::erase_if(record.commands, IsWithdrawnCommand);
    auto id = static_cast<FrameBar>(FirstOwnBar + index);
    auto* bars = GetCommandBars();
    auto* bar = GetFrameBar(id);
    // An empty list also passes all_of, so a bar with no commands, or with separators alone, is
    // removed, and that counts as success.
    if (std::ranges::all_of(record.commands, [](UINT command) { return command == CCommandsListBox::Separator; })) {
        if (bar)
            bars->Remove(bar);
        return true;
    }
    if (!bar) {
        auto title = GetString(id).SpanExcluding("("); // without the key of its tab in the sheet
        bar = DYNAMIC_DOWNCAST(CQOToolBar, bars->Add(title, xtpBarTop, RUNTIME_CLASS(CQOToolBar), id));
        if (!bar)
            return false;
        bar->SetCustomizable(FALSE);
        bars->DockCommandBar(bar, xtpBarTop);
    }
    SizeBarButtons(*bar);
    bar->RemoveControlGroups();
    bar->SetButtonsWithText(record.textOption == CustomToolBar::TextAtRight);
    bar->ShowTextBelowIcons(record.textOption == CustomToolBar::TextBelow);
    bar->SetButtons(record.commands.data(), static_cast<int>(record.commands.size()));
    bar->FinishLayout();
    AttachTopMenus(bar, FirstTopMenuButton);
    return true;
}

void CMainFrame::OnCustomizeBars()
{
    CSingleDBChecker checker;
    if (!checker.Check(this))
        return;
    CToolBarCustomizeSheet sheet(this, GetToolBarCommandList());
    for (int index = 0; auto& record : m_customBars)
        sheet.GetPage(index++)->m_bar = record;
    // The sheet runs its own message loop, in which the frame can be destroyed; alive is tested
    // after qoDoModal returns and before any member is touched.
    if (WindowGuard alive(this); qoDoModal(&sheet) != IDOK || !alive)
        return;
    for (int index = 0; auto& record : m_customBars) {
        if (auto& chosen = sheet.GetPage(index)->m_bar; chosen != record) {
            record = chosen;
            BuildCustomToolBar(index);
        }
        ++index;
    }
    SaveCustomBars();
    RecalcLayout();
    SaveBarLayout();
    FollowActivePane();
    RefreshCommandUI();
}
