/*
 * Offers and carries out the commands on a cell and its tabs. ShowMenu fills a menu with tabs and
 * commands and sends the choice to the cell as a message; the message map leads commands to their
 * handlers. A handler that asks the user does so through Confirm, then writes to the records of
 * the cell or its panes, refreshes what shows them and marks the document as modified.
 * CanChangeCell and CanChangeTabs build on one another and serve the update handlers, which grey
 * their commands while the page rotates or can't be edited.
 */
#include "pages/pane/TabCommands.h"

#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "pages/Doc.h"
#include "pages/PageCommands.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneWnd.h"
#include "pages/TabReNameDlg.h"
#include "platform/dlg/msgbox.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "shell/IMainFrame.h"
#include "util/PageDialogs.h"

namespace {

constexpr UINT TabMenu = 9300;

struct Question {
    UINT caption;
    UINT text;
};
constexpr Question StartMultiSync { 59000, 59001 };
constexpr Question EndMultiSync { 59002, 59003 };
constexpr Question DeleteContent { 59004, 59005 };

// False too when the window has gone meanwhile.
bool Confirm(CWnd* window, Question question)
{
    CSingleDBChecker checker;
    if (!checker.Check(window))
        return false;
    WindowGuard alive(window);
    auto text = GetString(question.text), caption = GetString(question.caption);
    // The guard is read after the box has closed, since the window can end while the box is open.
    return MessageBox(window, text, caption, MB_OKCANCEL | MB_ICONQUESTION) == IDOK && alive;
}

bool Confirm(CWnd* window, CDialog& dialog)
{
    CSingleDBChecker checker;
    WindowGuard alive(window);
    // Order matters: no dialog opens unless the check passes, and the guard is read only after the
    // dialog has closed.
    return checker.Check(window) && qoDoModal(&dialog) == IDOK && alive;
}

}

BEGIN_MESSAGE_MAP(CTabCommands, CCmdTarget)
ON_COMMAND(CmdAddTab, OnAdd)
ON_UPDATE_COMMAND_UI(CmdAddTab, OnUpdateAdd)
ON_COMMAND(CmdDeleteTab, OnDelete)
ON_UPDATE_COMMAND_UI(CmdDeleteTab, OnUpdateDelete)
ON_COMMAND(CmdRenameTab, OnRename)
ON_UPDATE_COMMAND_UI(CmdRenameTab, OnUpdateRename)
ON_COMMAND(CmdOrderTabs, OnOrder)
ON_UPDATE_COMMAND_UI(CmdOrderTabs, OnUpdateOrder)
ON_COMMAND(CmdMultiSync, OnSync)
ON_UPDATE_COMMAND_UI(CmdMultiSync, OnUpdateSync)
ON_COMMAND(CmdShowTabStrip, OnShowStrip)
ON_UPDATE_COMMAND_UI(CmdShowTabStrip, OnUpdateShowStrip)
ON_COMMAND(CmdTabRotation, OnRotation)
ON_UPDATE_COMMAND_UI(CmdTabRotation, OnUpdateRotation)
ON_COMMAND(CmdZoomButton, OnZoomButton)
ON_COMMAND(CmdShowCrossLine, OnShowCrossLine)
ON_UPDATE_COMMAND_UI(CmdShowCrossLine, OnUpdateShowCrossLine)
END_MESSAGE_MAP()

bool CTabCommands::CanChangeCell() const
{
    // The page set is read only after the page has proved editable.
    return m_cell.IsPageEditable() && !m_cell.GetPageSet()->Rotate;
}

// Stricter than CanChangeCell: the tabs must also stand still, as rotation would change the active
// one under the command.
bool CTabCommands::CanChangeTabs() const
{
    return CanChangeCell() && !m_cell.IsRotating();
}

bool CTabCommands::CanDelete() const
{
    return CanChangeTabs() && m_cell.GetTabCount() > 1;
}

LRESULT CTabCommands::ShowMenu(CPoint point)
{
    CMenu menus;
    if (!m_cell.GetPageSet() || !menus.LoadMenu(TabMenu))
        return DocTabImpossible;
    m_cell.MakeActiveCell();
    auto* menu = menus.GetSubMenu(0);
    // Done before the tabs go in, so that their check and grey flags come from the loop below
    // alone.
    UpdateMenuItems(*menu, m_cell);
    for (int index = 0; index < m_cell.GetTabCount(); ++index) {
        UINT flags
            = (index == m_cell.GetActiveIndex() ? MF_CHECKED : 0) | (m_cell.GetPageSet()->Rotate ? MF_GRAYED : 0);
        auto position = static_cast<UINT>(index);
        // Tabs go above the commands of the menu, with their index plus one as id, because 0 means
        // that nothing was chosen. Three tabs get the ids 1, 2 and 3.
        menu->InsertMenu(
            position, MF_BYPOSITION | flags, position + 1, EscapeMenuText(m_cell.GetTabStrip().GetTabText(index)));
    }
    m_cell.ClientToScreen(&point);
    auto chosen = CXTPCommandBars::TrackPopupMenu(
        menu, TPM_RIGHTBUTTON | TPM_NONOTIFY | TPM_RETURNCMD, point.x, point.y, &m_cell);
    // Choosing the tab that is already active counts as no choice: with active index 1 that is id
    // 2.
    if (!chosen || chosen == static_cast<UINT>(m_cell.GetActiveIndex() + 1))
        return DocTabNothingChosen;
    // Ids up to MaximumTabs are tabs, so the commands of this menu must lie above it. Id 3 selects
    // the tab at index 2.
    if (chosen <= CMultiPaneDataSet::MaximumTabs)
        m_cell.SendMessage(WM_DOCTAB_SELECTED, chosen - 1);
    else
        m_cell.SendMessage(WM_COMMAND, chosen);
    return DocTabDone;
}

// ---- Tabs ---------------------------------------------------------------------------------------------------------

void CTabCommands::OnAdd()
{
    CSingleDBChecker checker;
    if (!checker.Check(&m_cell) || !m_cell.GetPageSet() || m_cell.GetPageSet()->CheckPaneLimit(1))
        return;
    TabRecords records;
    records.push_back(std::make_unique<CPaneData>());
    // The records are moved into the cell. If it refuses them, the document stays unmarked and no
    // wizard opens.
    if (!m_cell.InsertTabs(m_cell.GetActiveIndex(), std::move(records)))
        return;
    m_cell.MarkDocModified(ContentChange);
    // Posted, so that the wizard for the new empty tab starts only after this handler has
    // finished.
    m_cell.PostMessage(WM_COMMAND, CmdContentWizard);
    if (auto* frame = m_cell.GetMainFrame())
        frame->RefreshCommandUI();
}

void CTabCommands::OnUpdateAdd(CCmdUI* command)
{
    command->Enable(CanChangeTabs() && m_cell.GetTabCount() < CMultiPaneDataSet::MaximumTabs);
}

void CTabCommands::OnDelete()
{
    // Taken before the question, so the tab removed is the one that was active when the user was
    // asked, even if another becomes active meanwhile.
    int index = m_cell.GetActiveIndex();
    if (Confirm(&m_cell, DeleteContent) && m_cell.RemoveTab(index))
        m_cell.MarkDocModified(ContentChange, true);
}

void CTabCommands::OnRename()
{
    auto* pane = m_cell.GetActivePane();
    if (!pane)
        return;
    WindowGuard paneAlive(pane);
    // The pane's own name does not count as used, so leaving it unchanged is accepted. The pane
    // guard comes first because the test can run while the dialog is open.
    auto isUsed = [&](const CString& name) {
        return paneAlive && name != pane->GetPaneName() && m_cell.GetTabs().IsNameUsed(name);
    };
    CTabReNameDlg dialog(m_cell.GetTabStrip().GetTabText(m_cell.GetActiveIndex()), &m_cell, isUsed);
    // Confirm guards the cell only; the pane can end by itself, and its record is written next.
    if (!Confirm(&m_cell, dialog) || !paneAlive)
        return;
    pane->GetPaneData()->PaneName = dialog.GetName();
    m_cell.UpdateCaption();
    m_cell.MarkDocModified(ContentChange, true);
}

void CTabCommands::OnOrder()
{
    CStringArray titles;
    CUIntArray order;
    // A copy of the titles as they were, to tell afterwards which ones the user has edited; titles
    // and order hold the result of the dialog.
    std::vector<CString> oldTitles;
    for (int index = 0; index < m_cell.GetTabCount(); ++index) {
        titles.Add(oldTitles.emplace_back(m_cell.GetTabStrip().GetTabText(index)));
        order.Add(static_cast<UINT>(index));
    }
    CChangeColOrderDlg dialog(titles, order, &m_cell);
    dialog.SetCurrent(m_cell.GetActiveIndex());
    // If tabs came or went while the dialog was open, the indexes in order no longer fit the cell,
    // and the result is dropped.
    if (!Confirm(&m_cell, dialog) || order.GetSize() != m_cell.GetTabCount())
        return;

    for (int index = 0; index < order.GetSize(); ++index) {
        // order[index] is the old place of the tab now at index. With old titles A, B, C, order 2,
        // 0, 1 and new titles C, X, B, only place 1 differs from its old title A, so record 0 is
        // named X. Unchanged titles are not stored, which would turn a default title into a name
        // of the user's.
        if (auto from = order[index]; titles[index] != oldTitles[from])
            m_cell.GetPaneDataAt(static_cast<int>(from))->PaneName = titles[index];
    }
    // Must follow the renaming, which finds the records by their old places.
    m_cell.OrderTabs(order);
    m_cell.MarkDocModified(ContentChange, true);
}

void CTabCommands::OnUpdateOrder(CCmdUI* command)
{
    auto* pages = m_cell.GetPageSet();
    command->Enable(pages && !pages->System && !pages->Rotate && !m_cell.IsRotating() && m_cell.GetTabCount() > 1);
}

// ---- The cell -----------------------------------------------------------------------------------------------------

void CTabCommands::OnSync()
{
    auto& cell = m_cell.GetCellData();
    cell.SyncSymbol.Empty();
    // The question depends on the state before the switch, which is flipped only after the user
    // agrees.
    if (!Confirm(&m_cell, m_cell.IsMultiSync() ? EndMultiSync : StartMultiSync))
        return;
    cell.MultiSync = !cell.MultiSync;
    m_cell.UpdateCaption();
    m_cell.MarkDocModified(ContentChange, true);
    m_cell.GetRelay().AnnounceShownList();
}

void CTabCommands::OnUpdateSync(CCmdUI* command)
{
    command->Enable(CanChangeCell());
    command->SetCheck(m_cell.IsMultiSync());
}

void CTabCommands::OnShowStrip()
{
    auto& cell = m_cell.GetCellData();
    // With several tabs the setting is left alone, matching the update handler, which greys the
    // command then.
    if (m_cell.GetTabCount() > 1)
        return;
    cell.ShowTab = !cell.ShowTab;
    m_cell.RecalcLayout();
    m_cell.MarkDocModified(ContentChange, true);
}

void CTabCommands::OnUpdateShowStrip(CCmdUI* command)
{
    command->Enable(CanChangeCell() && m_cell.GetTabCount() <= 1);
    command->SetCheck(m_cell.IsTabStripShown());
}

void CTabCommands::OnRotation()
{
    auto& cell = m_cell.GetCellData();
    CSetMultiPageRotateDlg dialog(&m_cell, cell.Rotate, cell.RotateTime);
    if (!Confirm(&m_cell, dialog))
        return;
    // The cell still exists here, as Confirm fails otherwise. Both values are stored before the
    // timer is updated.
    cell.Rotate = dialog.IsRotating();
    cell.RotateTime = dialog.GetSeconds();
    m_cell.UpdateRotationTimer(true);
    m_cell.MarkDocModified(ContentChange, true);
}

void CTabCommands::OnUpdateRotation(CCmdUI* command)
{
    // Uses CanChangeCell and not CanChangeTabs: a cell that rotates must still reach this command,
    // or its rotation could not be ended here.
    command->Enable(CanChangeCell() && m_cell.GetTabCount() > 1);
    command->SetCheck(m_cell.IsRotating());
}

void CTabCommands::OnZoomButton()
{
    m_cell.SetFocus();
    // The zoom command names no cell, so this one is made active before the command goes to the
    // main frame.
    m_cell.MakeActiveCell();
    WindowGuard alive(&m_cell);
    if (auto* frame = m_cell.GetMainFrame())
        frame->GetWnd()->SendMessage(WM_COMMAND, page_command::Zoom);
    // Sending has finished the command by now, so the button takes its state from what the view
    // reports, not from an assumed toggle. A cell that ended meanwhile is not touched.
    if (auto* view = alive ? m_cell.GetPageView() : nullptr)
        m_cell.SetZoomButtonState(view->IsCellZoomed());
}

void CTabCommands::OnShowCrossLine()
{
    auto* page = m_cell.GetPageData();
    if (!page)
        return;
    // Kept in the data of the page, not of the cell, so it is marked as a change of the view and
    // not of content.
    page->ShowCrossLine = !page->ShowCrossLine;
    m_cell.MarkDocModified(ViewChange, true);
}

void CTabCommands::OnUpdateShowCrossLine(CCmdUI* command)
{
    auto* page = m_cell.GetPageData();
    command->Enable(page != nullptr);
    command->SetCheck(page && page->ShowCrossLine);
}
