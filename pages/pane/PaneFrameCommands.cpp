/*
 * Carries out what the user asks of a cell through its strip, menus and mode box, and decides
 * which of these commands are enabled. A typical change asks through Confirm, stops if the answer
 * is no or the window has gone, writes to the cell's record, brings the window into line with it
 * and then marks the document. m_tabs and m_cell->Tabs run in parallel: they must keep the same
 * order, and m_cell->Active is an index into both. Dialogs and sent messages can destroy the
 * window, so a WindowGuard is tested before members are used again.
 */
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "pages/Doc.h"
#include "pages/PageCommands.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneWnd.h"
#include "pages/settings/ModeData.h"
#include "pages/TabReNameDlg.h"
#include "platform/dlg/msgbox.h"
#include "platform/toolkit/barcontrols/ControlComboBox.h"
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
    // Set up before the box opens and read after it closes, because the box runs its own message
    // loop in which the window can be destroyed.
    WindowGuard alive(window);
    auto text = GetString(question.text), caption = GetString(question.caption);
    return MessageBox(window, text, caption, MB_OKCANCEL | MB_ICONQUESTION) == IDOK && alive;
}

// As above, for a dialog that the caller has made. The guard covers only the given window; a
// caller that holds on to a pane needs a guard of its own.
bool Confirm(CWnd* window, CDialog& dialog)
{
    CSingleDBChecker checker;
    WindowGuard alive(window);
    return checker.Check(window) && qoDoModal(&dialog) == IDOK && alive;
}

}

// ---- What the page allows -----------------------------------------------------------------------------------------

bool CPaneFrame::IsPageEditable() const
{
    auto* pages = GetPageSet();
    return pages && !pages->System && !pages->Lock;
}

// Also false while the pages rotate. IsPageEditable comes first because it answers for the page
// set being there.
bool CPaneFrame::CanChangeCell() const
{
    return IsPageEditable() && !GetPageSet()->Rotate;
}

// ---- The strip ----------------------------------------------------------------------------------------------------

LRESULT CPaneFrame::OnTabSelected(WPARAM tab, LPARAM)
{
    MakeActiveCell();
    int before = GetActiveIndex();
    SetActiveTab(static_cast<int>(tab));
    // Choosing the tab that is already shown leaves the index as it was, and so does not mark the
    // document.
    if (GetActiveIndex() != before)
        MarkDocModified(ContentChange);
    if (auto* frame = GetMainFrame())
        frame->RefreshCommandUI();
    return DocTabDone;
}

LRESULT CPaneFrame::OnTabClose(WPARAM, LPARAM)
{
    // Goes through the command, so that closing a tab from the strip and deleting it from the menu
    // are one path.
    SendMessage(WM_COMMAND, CmdDeleteTab);
    return DocTabDone;
}

// Puts the tabs above the items of the loaded menu. A tab's item id is its index plus one, because
// TrackPopupMenu returns 0 when nothing was chosen. With tab 0 shown, choosing the third tab gives
// 3, which selects index 2.
LRESULT CPaneFrame::OnTabMenu(WPARAM place, LPARAM)
{
    CMenu menus;
    if (!place || !GetPageSet() || !menus.LoadMenu(TabMenu))
        return DocTabImpossible;
    MakeActiveCell();
    auto* menu = menus.GetSubMenu(0);
    // Has to run before the tabs are inserted: their small ids are not commands and have no update
    // handlers.
    UpdateMenuItems(*menu, *this);
    for (int index = 0; index < GetTabCount(); ++index) {
        UINT flags = (index == GetActiveIndex() ? MF_CHECKED : 0) | (GetPageSet()->Rotate ? MF_GRAYED : 0);
        auto position = static_cast<UINT>(index);
        menu->InsertMenu(position, MF_BYPOSITION | flags, position + 1, EscapeMenuText(m_strip.GetTabText(index)));
    }
    CPoint point = *reinterpret_cast<const POINT*>(place);
    ClientToScreen(&point);
    auto chosen
        = CXTPCommandBars::TrackPopupMenu(menu, TPM_RIGHTBUTTON | TPM_NONOTIFY | TPM_RETURNCMD, point.x, point.y, this);
    // Dismissing the menu and choosing the tab already shown both count as no choice.
    if (!chosen || chosen == static_cast<UINT>(GetActiveIndex() + 1))
        return DocTabNothingChosen;
    // Ids up to MaximumTabs are tabs and those above are commands, so a command in this menu must
    // have an id greater than MaximumTabs.
    if (chosen <= CMultiPaneDataSet::MaximumTabs)
        SendMessage(WM_DOCTAB_SELECTED, chosen - 1);
    else
        SendMessage(WM_COMMAND, chosen);
    return DocTabDone;
}

// ---- Tabs ---------------------------------------------------------------------------------------------------------

void CPaneFrame::OnAddTab()
{
    CSingleDBChecker checker;
    if (!checker.Check(this) || !GetPageSet() || GetPageSet()->CheckPaneLimit(1))
        return;
    TabRecords records;
    records.push_back(std::make_unique<CPaneData>());
    if (!InsertTabs(GetActiveIndex(), std::move(records)))
        return;
    MarkDocModified(ContentChange);
    // Posted, not sent: the wizard starts once this handler has returned and its checker has been
    // destroyed.
    PostMessage(WM_COMMAND, CmdContentWizard);
    if (auto* frame = GetMainFrame())
        frame->RefreshCommandUI();
}

void CPaneFrame::OnUpdateAddTab(CCmdUI* command)
{
    command->Enable(CanChangeTabs() && GetTabCount() < CMultiPaneDataSet::MaximumTabs);
}

void CPaneFrame::OnDeleteTab()
{
    int index = GetActiveIndex();
    // Confirm stands first because it is false when the window has gone, and the members after it
    // are then not read. The tab count is tested after the question, so it is the current one.
    if (Confirm(this, DeleteContent) && GetTabCount() > 1 && GetPaneWnd(index) && SpliceTabs(index, 1, {}, index - 1))
        MarkDocModified(ContentChange, true);
}

void CPaneFrame::OnRenameTab()
{
    auto* pane = GetActivePane();
    if (!pane)
        return;
    // Confirm watches only the frame, but the pane can go by itself while the dialog is open, and
    // both the name test and the code after the dialog use it.
    WindowGuard paneAlive(pane);
    // The pane's own name does not count as used, so the dialog can be confirmed without changing
    // it.
    auto isUsed = [&](const CString& name) { return paneAlive && name != pane->GetPaneName() && IsNameUsed(name); };
    CTabReNameDlg dialog(m_strip.GetTabText(GetActiveIndex()), this, isUsed);
    if (!Confirm(this, dialog) || !paneAlive)
        return;
    pane->GetPaneData()->PaneName = dialog.GetName();
    UpdateCaption();
    MarkDocModified(ContentChange, true);
}

void CPaneFrame::OnOrderTabs()
{
    CStringArray titles;
    CUIntArray order;
    std::vector<CString> oldTitles;
    for (int index = 0; index < GetTabCount(); ++index) {
        titles.Add(oldTitles.emplace_back(m_strip.GetTabText(index)));
        order.Add(static_cast<UINT>(index));
    }
    // The dialog works on both arrays. Afterwards order[i] is the old index of the tab now at
    // place i, and titles[i] is the title for that place.
    CChangeColOrderDlg dialog(titles, order, this);
    dialog.SetCurrent(GetActiveIndex());
    if (!Confirm(this, dialog) || order.GetSize() != GetTabCount())
        return;

    // The order must name each old index once, because its record is moved out when taken. With
    // order 2, 0, 1 and old tab 0 shown, old tab 0 lands at place 1 and Active becomes 1. The pane
    // pointer finds it again, as the old index no longer fits.
    auto* shown = GetActivePane();
    auto oldTabs = std::exchange(m_tabs, {});
    auto oldRecords = std::exchange(m_cell->Tabs, {});
    for (int index = 0; index < order.GetSize(); ++index) {
        auto from = order[index];
        auto& tab = m_tabs.emplace_back(oldTabs[from]);
        m_cell->Tabs.push_back(std::move(oldRecords[from]));
        // Only an edited title is stored as a name; otherwise the text that the strip shows would
        // be written into each record.
        if (titles[index] != oldTitles[from])
            tab.record->PaneName = titles[index];
        if (tab.pane == shown)
            m_cell->Active = index;
    }
    RefillStrip();
    MarkDocModified(ContentChange, true);
}

// Rotation of the pages and rotation of the cell's own tabs both rule this out.
void CPaneFrame::OnUpdateOrderTabs(CCmdUI* command)
{
    auto* pages = GetPageSet();
    command->Enable(pages && !pages->System && !pages->Rotate && !IsRotating() && GetTabCount() > 1);
}

// ---- The cell -----------------------------------------------------------------------------------------------------

void CPaneFrame::OnMultiSync()
{
    m_cell->SyncSymbol.Empty();
    // The question depends on the present state, so it has to be asked before the flag is turned
    // over.
    if (!Confirm(this, IsMultiSync() ? EndMultiSync : StartMultiSync))
        return;
    m_cell->MultiSync = !m_cell->MultiSync;
    UpdateCaption();
    MarkDocModified(ContentChange, true);
    AnnounceShownList();
}

void CPaneFrame::OnUpdateMultiSync(CCmdUI* command)
{
    command->Enable(CanChangeCell());
    command->SetCheck(IsMultiSync());
}

void CPaneFrame::OnShowTabStrip()
{
    // With several tabs the strip is shown whatever ShowTab says, so the flag matters only for a
    // single tab.
    if (GetTabCount() > 1)
        return;
    m_cell->ShowTab = !m_cell->ShowTab;
    RecalcLayout();
    MarkDocModified(ContentChange, true);
}

void CPaneFrame::OnUpdateShowTabStrip(CCmdUI* command)
{
    command->Enable(CanChangeCell() && GetTabCount() <= 1);
    // Shows what is on the screen, not the flag: with several tabs the item is greyed and checked.
    command->SetCheck(IsTabStripShown());
}

void CPaneFrame::OnTabRotation()
{
    CSetMultiPageRotateDlg dialog(this, m_cell->Rotate, m_cell->RotateTime);
    if (!Confirm(this, dialog))
        return;
    m_cell->Rotate = dialog.IsRotating();
    m_cell->RotateTime = dialog.GetSeconds();
    // Right for switching off too: the timer runs only while the record says so, which is why the
    // record is written first.
    UpdateRotationTimer(true);
    MarkDocModified(ContentChange, true);
}

void CPaneFrame::OnUpdateTabRotation(CCmdUI* command)
{
    command->Enable(CanChangeCell() && GetTabCount() > 1);
    command->SetCheck(IsRotating());
}

void CPaneFrame::OnZoomButton()
{
    SetFocus();
    // The zoom command carries no cell with it, so this one is made active before it is sent.
    MakeActiveCell();
    WindowGuard alive(this);
    if (auto* frame = GetMainFrame())
        frame->GetWnd()->SendMessage(WM_COMMAND, page_command::Zoom);
    // The button takes its state from the view, so it is also right when the zoom did not take
    // place.
    if (auto* view = alive ? GetPageView() : nullptr)
        SetZoomButtonState(view->IsCellZoomed());
}

void CPaneFrame::OnShowCrossLine()
{
    auto* page = GetPageData();
    if (!page)
        return;
    // The flag belongs to the page, so it is not kept separately for each cell.
    page->ShowCrossLine = !page->ShowCrossLine;
    MarkDocModified(ViewChange, true);
}

void CPaneFrame::OnUpdateShowCrossLine(CCmdUI* command)
{
    auto* page = GetPageData();
    command->Enable(page != nullptr);
    command->SetCheck(page && page->ShowCrossLine);
}

// ---- The kind of pane ---------------------------------------------------------------------------------------------

void CPaneFrame::OnSwitchMode(UINT id)
{
    // The mode is the distance from the first id of the range: CmdSwitchMode + 4 means mode 4.
    SwitchModeCommand(static_cast<int>(id - CmdSwitchMode), false);
}

void CPaneFrame::OnUpdateSwitchMode(CCmdUI* command)
{
    int mode = static_cast<int>(command->m_nID - CmdSwitchMode);
    auto* record = GetActivePaneData();
    command->Enable(record && IsPageEditable() && IsPaneModeOffered(mode));
    command->SetCheck(record && record->GetModeNo() == mode);
}

void CPaneFrame::OnModeBox(NMHDR* header, LRESULT* result)
{
    auto* box = DYNAMIC_DOWNCAST(CXTPControlComboBox, reinterpret_cast<const NMXTPCONTROL*>(header)->control);
    // Each row holds its mode as item data, so the order of the rows is free.
    if (box && box->GetCurSel() >= 0)
        SwitchModeCommand(static_cast<int>(box->GetItemData(box->GetCurSel())), false);
    *result = TRUE;
}

// Keeps the box on the mode of the shown tab. While its list is open the selection is left alone,
// or the update would undo what the user is pointing at.
void CPaneFrame::OnUpdateModeBox(CCmdUI* command)
{
    auto* record = GetActivePaneData();
    auto* bar = DYNAMIC_DOWNCAST(CXTPCommandBar, command->m_pOther);
    auto* box = bar
        ? DYNAMIC_DOWNCAST(CXTPControlComboBox, bar->GetControls()->GetAt(static_cast<int>(command->m_nIndex)))
        : nullptr;
    if (box && box->IsDropped())
        return command->Enable();
    // Searches from the last row up and ends at -1 when no row fits. Without a box or record it
    // starts at -1, so the loop touches neither. With five rows and the mode in row 2, it goes 4,
    // 3, 2.
    int row = box && record ? box->GetCount() - 1 : -1;
    while (row >= 0 && static_cast<int>(box->GetItemData(row)) != record->GetModeNo())
        --row;
    if (box && box->GetCurSel() != row)
        box->SetCurSel(row);
    // A mode that has no row disables the box, except ModeUnassigned, from which the user must be
    // able to choose a first mode.
    command->Enable(record && IsPageEditable() && (!box || row >= 0 || record->GetModeNo() == ModeUnassigned));
}

// ---- The settings of the shown tab. A handler that answers FALSE leaves the command to the pane. -------------------

BOOL CPaneFrame::OnFontSize(UINT)
{
    // TRUE, which ends the command here, only when there is no page.
    return !GetPageData();
}

void CPaneFrame::OnUpdateFontSize(CCmdUI* command)
{
    auto* settings = GetShownSettings();
    // The kind of pane must have a font size at all; going back to the default is then possible at
    // any size, while the settings decide about the other commands.
    if (!settings || !settings->GetTraits().hasFontSize || !GetPageData())
        command->Enable(FALSE);
    else if (command->m_nID == CmdFontDefault)
        command->Enable();
    else
        settings->OnUpdateFontSizeCmd(command);
}

BOOL CPaneFrame::OnPaneSettings(UINT)
{
    auto* page = GetPageData();
    return !page || page->IsEmptyPage() || GetPageSet()->Lock;
}

void CPaneFrame::OnUpdatePaneSettings(CCmdUI* command)
{
    auto* pages = GetPageSet();
    auto* pane = GetActivePane();
    // Tests Lock but not System, so settings can be opened on a delivered page that is not locked.
    command->Enable(
        pages && !pages->Lock && pane && !pane->IsRotating() && pane->CanEditSettings(GetShownSettings() != nullptr));
}

void CPaneFrame::OnReferenceSettings()
{
    if (CSingleDBChecker::RefCount() == 0)
        SendMessage(WM_COMMAND, CmdReferenceSymbols);
}

void CPaneFrame::OnUpdateKindCommand(CCmdUI* command)
{
    auto* settings = GetShownSettings();
    // A tab without settings is judged by the traits of ModeUnassigned, so there is always a set
    // to read.
    auto& traits = GetPaneTraits(settings ? settings->m_mode : ModeUnassigned);
    command->Enable((command->m_nID == CmdFrequencyMenu && traits.frequencyMenu)
        || (command->m_nID == CmdArrangementMenu && traits.hasArrangements)
        || (command->m_nID == CmdReferenceSettings && traits.hasReferenceSettings));
}

void CPaneFrame::OnRestoreSystemPage()
{
    if (CSingleDBChecker::RefCount() == 0)
        SendMessage(WM_COMMAND, CmdRestorePaneOfSystemPage);
}

void CPaneFrame::OnUpdateRestoreSystemPage(CCmdUI* command)
{
    // Only for a delivered page, which IsPageEditable refuses.
    command->Enable(GetShownSettings() && GetPageSet() && GetPageSet()->System);
}

void CPaneFrame::OnUpdateListSelector(CCmdUI* command)
{
    auto* settings = GetShownSettings();
    command->Enable(settings && settings->CanChooseList(command->m_nID));
}
