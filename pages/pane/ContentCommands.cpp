#include "pages/pane/ContentCommands.h"

#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "pages/PageData.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneWnd.h"
#include "pages/settings/ModeSettingsCommand.h"
#include "pages/wizard/WizardPropertySheet.h"
#include "platform/doc/frame.h"
#include "platform/toolkit/barcontrols/ControlComboBox.h"
#include "ui/BarCommands.h"

namespace {

constexpr UINT ChangeSettingsQuestion = 43511;

}

BEGIN_MESSAGE_MAP(CContentCommands, CCmdTarget)
ON_COMMAND(CmdContentWizard, OnWizard)
ON_UPDATE_COMMAND_UI(CmdContentWizard, OnUpdateWizard)
ON_COMMAND_RANGE(CmdNewPane + 1, CmdLastNewPane, OnNewPane)
ON_COMMAND_RANGE(CmdSwitchMode + 1, CmdLastSwitchMode, OnSwitchMode)
ON_UPDATE_COMMAND_UI_RANGE(CmdSwitchMode + 1, CmdLastSwitchMode, OnUpdateSwitchMode)
ON_NOTIFY(XTP_NOTIFY_EXECUTE, PaneKindBox, OnModeBox)
ON_UPDATE_COMMAND_UI_RANGE(PaneKindCaption, PaneKindBox, OnUpdateModeBox)

ON_COMMAND_EX_RANGE(CmdFontLarger, CmdFontSmaller, OnFontSize)
ON_UPDATE_COMMAND_UI_RANGE(CmdFontLarger, CmdFontDefault, OnUpdateFontSize)
ON_COMMAND_EX(CmdPaneSettings, OnPaneSettings)
ON_UPDATE_COMMAND_UI(CmdPaneSettings, OnUpdatePaneSettings)
ON_COMMAND(CmdReferenceSettings, OnReferenceSettings)
ON_UPDATE_COMMAND_UI_RANGE(CmdFrequencyMenu, CmdReferenceSettings, OnUpdateKindCommand)
ON_COMMAND_RANGE(CmdColumnSet, CmdSignalSettings, OnSettingsCommand)
ON_UPDATE_COMMAND_UI_RANGE(CmdColumnSet, CmdSignalSettings, OnUpdateSettingsCommand)
ON_COMMAND_RANGE(CmdOneColumn, CmdFiveColumns, OnSettingsCommand)
ON_UPDATE_COMMAND_UI_RANGE(CmdOneColumn, CmdFiveColumns, OnUpdateSettingsCommand)
ON_COMMAND(CmdRestoreSystemPageButton, OnRestoreSystemPage)
ON_UPDATE_COMMAND_UI(CmdRestoreSystemPageButton, OnUpdateRestoreSystemPage)
ON_UPDATE_COMMAND_UI_RANGE(ListCaption, ApplyListButton, OnUpdateListSelector)
END_MESSAGE_MAP()

// ---- The wizard ---------------------------------------------------------------------------------------------------

bool CContentCommands::RunWizard(CWizardPropertySheet& wizard)
{
    CSingleDBChecker checker;
    WindowGuard alive(&m_cell);
    return m_cell.GetActivePaneData() && m_cell.GetPageSet() && !m_cell.GetPageSet()->Lock && checker.Check(&m_cell)
        && wizard.Run() && alive;
}

void CContentCommands::OnWizard()
{
    auto* record = m_cell.GetActivePaneData();
    if (!record)
        return;
    CWizardPropertySheet wizard(m_cell.GetTopLevelFrame());
    wizard.StartFrom(*record);
    if (!RunWizard(wizard))
        return;
    WindowGuard alive(&m_cell);
    auto changesSettings = m_cell.GetActivePaneData()->GetModeNo() == wizard.GetMode();
    if (changesSettings
        && (qoShowMessage(&m_cell, ChangeSettingsQuestion, MB_YESNO | MB_ICONQUESTION) != IDYES || !alive))
        return;
    m_cell.TakeWizardResult(wizard, true);
    if (m_cell.GetPageSet()->SyncSymbol || m_cell.IsMultiSync())
        m_cell.GetRelay().AnnounceShownList();
}

void CContentCommands::OnNewPane(UINT id)
{
    auto mode = static_cast<int>(id - CmdNewPane);
    if (!IsPaneModeOffered(mode))
        return;
    CWizardPropertySheet wizard(m_cell.GetTopLevelFrame());
    wizard.StartWith(mode);
    if (RunWizard(wizard))
        m_cell.TakeWizardResult(wizard, false);
}

void CContentCommands::OnSettingsCommand(UINT id)
{
    CModeSettingsCommand::Run(id, m_cell.GetActivePane());
}

void CContentCommands::OnUpdateSettingsCommand(CCmdUI* command)
{
    CModeSettingsCommand::Update(command, m_cell.GetShownSettings());
}

void CContentCommands::OnUpdateWizard(CCmdUI* command)
{
    command->Enable(m_tabs.CanChangeTabs());
}

// ---- The kind of pane ---------------------------------------------------------------------------------------------

void CContentCommands::OnSwitchMode(UINT id)
{
    m_cell.SwitchModeCommand(static_cast<int>(id - CmdSwitchMode), false);
}

void CContentCommands::OnUpdateSwitchMode(CCmdUI* command)
{
    int mode = static_cast<int>(command->m_nID - CmdSwitchMode);
    auto* record = m_cell.GetActivePaneData();
    command->Enable(record && m_cell.IsPageEditable() && IsPaneModeOffered(mode));
    command->SetCheck(record && record->GetModeNo() == mode);
}

void CContentCommands::OnModeBox(NMHDR* header, LRESULT* result)
{
    auto* box = DYNAMIC_DOWNCAST(CXTPControlComboBox, reinterpret_cast<const NMXTPCONTROL*>(header)->control);
    if (box && box->GetCurSel() >= 0)
        m_cell.SwitchModeCommand(static_cast<int>(box->GetItemData(box->GetCurSel())), false);
    *result = TRUE;
}

void CContentCommands::OnUpdateModeBox(CCmdUI* command)
{
    auto* record = m_cell.GetActivePaneData();
    auto* bar = DYNAMIC_DOWNCAST(CXTPCommandBar, command->m_pOther);
    auto* box = bar
        ? DYNAMIC_DOWNCAST(CXTPControlComboBox, bar->GetControls()->GetAt(static_cast<int>(command->m_nIndex)))
        : nullptr;
    if (box && box->IsDropped())
        return command->Enable();
    int row = box && record ? box->GetCount() - 1 : -1;
    while (row >= 0 && static_cast<int>(box->GetItemData(row)) != record->GetModeNo())
        --row;
    if (box && box->GetCurSel() != row)
        box->SetCurSel(row);
    command->Enable(record && m_cell.IsPageEditable() && (!box || row >= 0 || record->GetModeNo() == ModeUnassigned));
}

// ---- The settings of the shown tab. A handler that answers FALSE leaves the command to the pane. -------------------

BOOL CContentCommands::OnFontSize(UINT)
{
    return !m_cell.GetPageData();
}

void CContentCommands::OnUpdateFontSize(CCmdUI* command)
{
    auto* settings = m_cell.GetShownSettings();
    if (!settings || !settings->GetTraits().hasFontSize || !m_cell.GetPageData())
        command->Enable(FALSE);
    else if (command->m_nID == CmdFontDefault)
        command->Enable();
    else
        settings->OnUpdateFontSizeCmd(command);
}

BOOL CContentCommands::OnPaneSettings(UINT)
{
    auto* page = m_cell.GetPageData();
    return !page || page->IsEmptyPage() || m_cell.GetPageSet()->Lock;
}

void CContentCommands::OnUpdatePaneSettings(CCmdUI* command)
{
    auto* pages = m_cell.GetPageSet();
    auto* pane = m_cell.GetActivePane();
    command->Enable(pages && !pages->Lock && pane && !pane->IsRotating()
        && pane->CanEditSettings(m_cell.GetShownSettings() != nullptr));
}

void CContentCommands::OnReferenceSettings()
{
    if (CSingleDBChecker::RefCount() == 0)
        m_cell.SendMessage(WM_COMMAND, CmdReferenceSymbols);
}

void CContentCommands::OnUpdateKindCommand(CCmdUI* command)
{
    auto* settings = m_cell.GetShownSettings();
    auto& traits = GetPaneTraits(settings ? settings->m_mode : ModeUnassigned);
    command->Enable((command->m_nID == CmdFrequencyMenu && traits.frequencyMenu)
        || (command->m_nID == CmdArrangementMenu && traits.hasArrangements)
        || (command->m_nID == CmdReferenceSettings && traits.hasReferenceSettings));
}

void CContentCommands::OnRestoreSystemPage()
{
    if (CSingleDBChecker::RefCount() == 0)
        m_cell.SendMessage(WM_COMMAND, CmdRestorePaneOfSystemPage);
}

void CContentCommands::OnUpdateRestoreSystemPage(CCmdUI* command)
{
    command->Enable(m_cell.GetShownSettings() && m_cell.GetPageSet() && m_cell.GetPageSet()->System);
}

void CContentCommands::OnUpdateListSelector(CCmdUI* command)
{
    auto* settings = m_cell.GetShownSettings();
    command->Enable(settings && settings->CanChooseList(command->m_nID));
}
