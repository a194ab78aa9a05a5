/*
 * Takes the user's choices from the wizard into the shown tab. RunWizard checks that the wizard
 * may run and that the window outlived it; TakeWizardResult then writes the result into the tab's
 * record and has the pane made anew. The commands for single settings go to CModeSettingsCommand.
 */
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "pages/PageData.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneFrame.h"
#include "pages/settings/ModeSettingsCommand.h"
#include "pages/wizard/WizardPropertySheet.h"
#include "platform/doc/frame.h"

// The wizard, and the commands that change the settings of the shown tab.

namespace {

constexpr UINT ChangeSettingsQuestion = 43511;

bool HasChosenSymbol(CWizardPropertySheet& wizard)
{
    CString symbol;
    auto* settings = wizard.GetModeData(wizard.GetMode());
    return settings && settings->GetActiveSymbol(symbol) && !symbol.IsEmpty();
}

}

bool CPaneFrame::RunWizard(CWizardPropertySheet& wizard)
{
    CSingleDBChecker checker;
    WindowGuard alive(this);
    // The guard is read last, after the modal run.
    return GetActivePaneData() && GetPageSet() && !GetPageSet()->Lock && checker.Check(this) && wizard.Run() && alive;
}

void CPaneFrame::TakeWizardResult(CWizardPropertySheet& wizard, bool force)
{
    auto* record = GetActivePaneData();
    if (!record)
        return;
    // A pane reads its settings when it is made, and would take over the symbol of the one before it.
    if (record->GetModeNo() == wizard.GetMode() || (force && HasChosenSymbol(wizard)))
        ClearActiveTab();
    // The record must be filled before the switch, as the new pane reads it.
    wizard.ApplyTo(*record);
    SwitchModeCommand(wizard.GetMode(), force);
}

void CPaneFrame::OnContentWizard()
{
    auto* record = GetActivePaneData();
    if (!record)
        return;
    CWizardPropertySheet wizard(GetTopLevelFrame());
    wizard.StartFrom(*record);
    if (!RunWizard(wizard))
        return;
    WindowGuard alive(this);
    auto changesSettings = GetActivePaneData()->GetModeNo() == wizard.GetMode();
    // The same mode means that existing settings are replaced, so the user is asked; another mode
    // goes through without this question.
    if (changesSettings && (qoShowMessage(this, ChangeSettingsQuestion, MB_YESNO | MB_ICONQUESTION) != IDYES || !alive))
        return;
    TakeWizardResult(wizard, true);
    if (GetPageSet()->SyncSymbol || IsMultiSync())
        AnnounceShownList();
}

void CPaneFrame::OnNewPane(UINT id)
{
    auto mode = static_cast<int>(id - CmdNewPane);
    if (!IsPaneModeOffered(mode))
        return;
    CWizardPropertySheet wizard(GetTopLevelFrame());
    wizard.StartWith(mode);
    // Not forced, so the new pane can take over the symbol or list shown before.
    if (RunWizard(wizard))
        TakeWizardResult(wizard, false);
}

void CPaneFrame::OnSettingsCommand(UINT id)
{
    CModeSettingsCommand::Run(id, GetActivePane());
}

void CPaneFrame::OnUpdateSettingsCommand(CCmdUI* command)
{
    CModeSettingsCommand::Update(command, GetShownSettings());
}
