#include "pages/settings/ModeSettingsCommand.h"

#include "libs/program/SingleDBChecker.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneWnd.h"
#include "pages/settings/ColumnSetGroup.h"
#include "pages/settings/ModeData.h"
#include "pages/settings/ModePropertySheet.h"

namespace {

struct SheetCommand {
    UINT id;
    const char* sheetClass;
    int page = 0;
    bool hasDefaultButtons = true;
};

constexpr SheetCommand SheetCommands[] = {
    { CmdMainChartSettings, "CModePS_K" },
    { CmdIndicatorSettings, "CModePS_K", 1 },
    { CmdOptionSettings, "CModePS_Option", 0, false },
    { CmdSignalSettings, "CModePS_Signal" },
};

const SheetCommand* FindSheetCommand(UINT id, const CModeData& settings)
{
    auto* found = std::ranges::find(SheetCommands, id, &SheetCommand::id);
    if (found == std::end(SheetCommands) || found->sheetClass != settings.GetTraits().settingsSheet)
        return nullptr;
    return CRuntimeClass::FromName(found->sheetClass) ? found : nullptr;
}

// 0 for other commands.
int ColumnCountOf(UINT id)
{
    auto isCount = id >= CmdOneColumn && id <= CmdFiveColumns;
    return isCount ? static_cast<int>(id - CmdOneColumn) + 1 : 0;
}

void RunSheet(const SheetCommand& command, CPaneWnd& pane, const CModeData& settings)
{
    std::unique_ptr<CObject> object(CRuntimeClass::FromName(command.sheetClass)->CreateObject());
    auto& sheet = dynamic_cast<CModePropertySheet&>(*object);
    sheet.OpenFor(&pane, command.page);
    sheet.ShowDefaultButtons(command.hasDefaultButtons);
    if (RunModeSheet(&pane, sheet, settings))
        pane.OnModeDataChanged(&sheet.GetWorkingCopy());
}

void SetColumnCount(CPaneWnd& pane, const CModeData& settings, int count)
{
    if (settings.GetColumn() == 0 || settings.GetColumn() == count)
        return;
    auto copy = CreateModeData(settings.m_mode);
    copy->CopyFrom(settings);
    copy->SetColumn(count);
    pane.OnModeDataChanged(copy.get());
}

}

void CModeSettingsCommand::Run(UINT id, CPaneWnd* pane)
{
    auto* settings = pane ? pane->GetCurrentModeData() : nullptr;
    if (!settings)
        return;
    if (auto* command = FindSheetCommand(id, *settings))
        return RunSheet(*command, *pane, *settings);

    CSingleDBChecker checker;
    if (!checker.Check(pane))
        return;
    if (auto count = ColumnCountOf(id))
        SetColumnCount(*pane, *settings, count);
    else if (CString setId; id == CmdColumnSet && settings->GetTitleText(setId))
        EditColumnSet(setId, pane);
}

void CModeSettingsCommand::Update(CCmdUI* command, const CModeData* settings)
{
    if (auto count = ColumnCountOf(command->m_nID)) {
        command->Enable(settings && settings->GetColumn() > 0);
        command->SetCheck(settings && settings->GetColumn() == count);
    } else if (command->m_nID == CmdColumnSet)
        command->Enable(settings && settings->GetTraits().hasColumnSets);
    else
        command->Enable(settings && FindSheetCommand(command->m_nID, *settings));
}
