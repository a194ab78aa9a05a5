/*
 * Handles the commands that change the looks of a quote pane, shift or delete its columns, start
 * rotation, export quotes and limit copying. Show switches and the number of grids across are
 * edited in a copy of the settings that goes to ApplySettingsChange; font size and rotation change
 * the settings in place. The update handlers read the same settings and disable their commands
 * when there are none. Where a call may end the pane, a WindowGuard is tested before members are
 * used again.
 */
#include "panes/quote/QuotePaneWnd.h"

#include "libs/login/QOSProxy.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/symbols/Title.h"
#include "libs/text/Texts.h"
#include "pages/PageData.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneCommands.h"
#include "panes/quote/QuoteFieldList.h"
#include "panes/quote/QuoteGrid.h"
#include "panes/quote/QuoteModeData.h"
#include "services/TitleList.h"
#include "shell/AppValues.h"
#include "ui/quote/QuoteSheet.h"

namespace {

constexpr UINT DeleteColumnQuestion = 59305;

struct Switch {
    UINT command;
    int (CQuoteModeData::*get)() const;
    void (CQuoteModeData::*set)(int);
};

// Each show command is tied to its getter and setter, so that toggling and the check mark use the
// same pair. A new switch needs a row here.
constexpr Switch Switches[] = {
    { ID_QUOTE_SHOWTITLE, &CQuoteModeData::GetShowTitle, &CQuoteModeData::SetShowTitle },
    { ID_QUOTE_SHOWHEADER, &CQuoteModeData::GetShowHeader, &CQuoteModeData::SetShowHeader },
    { ID_QUOTE_SHOWUPDOWN, &CQuoteModeData::GetShowUpDownSymbol, &CQuoteModeData::SetShowUpDownSymbol },
    { ID_QUOTE_SHOWMARKER, &CQuoteModeData::GetShowSuttle, &CQuoteModeData::SetShowSuttle },
    { ID_QUOTE_SHOWSUBTITLE, &CQuoteModeData::GetShowSubTitle, &CQuoteModeData::SetShowSubTitle },
};

const Switch& SwitchOf(UINT command)
{
    // The result of the search is dereferenced untested, so a command that comes here must have a
    // row in the table.
    return *std::ranges::find(Switches, command, &Switch::command);
}

int GridsAcrossOf(UINT command)
{
    // Relies on consecutive command ids: ID_QUOTE_ONEACROSS gives 1, the id after it gives 2.
    return static_cast<int>(command - ID_QUOTE_ONEACROSS) + 1;
}

}

// ---- Looks

void CQuotePaneWnd::OnSwitch(UINT command)
{
    auto* settings = GetQuoteModeData();
    if (!settings)
        return;
    auto edited = *settings;
    auto& toggled = SwitchOf(command);
    (edited.*toggled.set)(!(edited.*toggled.get)());
    ApplySettingsChange(edited);
}

void CQuotePaneWnd::OnUpdateSwitch(CCmdUI* command)
{
    auto* settings = GetQuoteModeData();
    auto isNameless = settings && settings->GetStoredListID().GetType() == ListExplicit;
    // A pane with an explicit list can't switch its title; the other switches need nothing but
    // settings.
    command->Enable(settings && !(command->m_nID == ID_QUOTE_SHOWTITLE && isNameless));
    command->SetCheck(settings && (settings->*SwitchOf(command->m_nID).get)());
}

void CQuotePaneWnd::OnFontSize(UINT command)
{
    auto* settings = GetQuoteModeData();
    if (!settings || !IsInitialized())
        return;
    if (settings->ChangeFontSize(command))
        Refresh();
}

void CQuotePaneWnd::OnGridsAcross(UINT command)
{
    auto* settings = GetQuoteModeData();
    if (!settings || settings->GetColumn() == GridsAcrossOf(command))
        return;
    // Set before the copy is taken, so the copy carries the -1 as well.
    settings->SetFirstCol(-1);
    m_columns.Freeze();
    auto edited = *settings;
    edited.SetColumn(GridsAcrossOf(command));
    WindowGuard alive(this);
    // The change may end the pane, so m_rows is read only if it was applied and the window still
    // exists.
    if (ApplySettingsChange(edited) && alive)
        ScrollTo(m_rows.GetCursorRow());
}

void CQuotePaneWnd::OnUpdateGridsAcross(CCmdUI* command)
{
    auto* settings = GetQuoteModeData();
    command->Enable(settings != nullptr);
    command->SetCheck(settings && settings->GetColumn() == GridsAcrossOf(command->m_nID));
}

// ---- Paging by itself, and shifting the columns

void CQuotePaneWnd::OnAutoColumnWidth()
{
    m_widths.FitAllFromNowOn();
    MarkPageChanged(ContentChange);
}

void CQuotePaneWnd::OnRotate()
{
    auto* settings = GetQuoteModeData();
    if (!settings)
        return;
    settings->SetCycleMode(!settings->GetCycleMode());
    // Runs after the mode has flipped, as do the controls, so both see the new mode.
    StartCycleTimer();
    m_sideControls.ShowSettings(*settings);
    MarkPageChanged(ContentChange);
    GetParent()->SetFocus();
}

void CQuotePaneWnd::OnShiftColumns(UINT command)
{
    if (GetGridCount() == 0 || !GetGeometry().hasArrows)
        return;
    m_grids.ShiftColumns(command == ID_COLUMNS_RIGHT);
    m_sideControls.EnableArrows(m_grids.FindHiddenColumns());
    MarkPageChanged(ContentChange);
}

void CQuotePaneWnd::DeleteColumn(int column)
{
    // The question runs a message loop in which the pane can go; the guard is read after the
    // answer and before m_columns.
    WindowGuard alive(this);
    if (ShowMessageBoxById(this, DeleteColumnQuestion, MB_YESNO | MB_ICONQUESTION) == IDYES && alive)
        WarnUnlessSaved(m_columns.DeleteColumn(column));
}

void CQuotePaneWnd::WarnUnlessSaved(bool areColumnsSaved)
{
    if (!areColumnsSaved)
        ShowMessageBoxById(this, texts::ColumnsNotSaved, MB_ICONERROR);
}

// ---- Taking it elsewhere

void CQuotePaneWnd::OnExport(UINT command)
{
    CSingleDBChecker checker;
    auto set = m_columns.CopySet();
    // Exporting all takes the codes of the row entries, otherwise just the symbol at the cursor.
    // An empty result ends the command before the checker is asked.
    auto symbols = command == ID_QUOTE_EXPORTALL ? JoinCodes(m_rows.GetEntries()) : m_rows.GetCursorSymbol();
    if (!set || set->GetCount() == 0 || symbols.IsEmpty() || !checker.Check(this))
        return;
    ExportQuotes(this, symbols, GetExportedFields(set->GetFieldList()));
}

bool CQuotePaneWnd::IsWarrantAnalysis() const
{
    auto* settings = GetQuoteModeData();
    return settings && settings->GetShowType() == CQuoteModeData::ShowWarrantAnalysis;
}

// Such a pane makes no sense away from its page.
void CQuotePaneWnd::OnUpdateCopy(CCmdUI* command)
{
    auto* page = GetPageView() ? GetPageView()->GetPageData() : nullptr;
    if (IsWarrantAnalysis() || IsWarrantRule(page) || IsPreferredRule(page))
        command->Enable(FALSE);
    else
        command->ContinueRouting();
}
