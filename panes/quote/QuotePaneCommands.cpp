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

constexpr Switch Switches[] = {
    { ID_QUOTE_SHOWTITLE, &CQuoteModeData::GetShowTitle, &CQuoteModeData::SetShowTitle },
    { ID_QUOTE_SHOWHEADER, &CQuoteModeData::GetShowHeader, &CQuoteModeData::SetShowHeader },
    { ID_QUOTE_SHOWUPDOWN, &CQuoteModeData::GetShowUpDownSymbol, &CQuoteModeData::SetShowUpDownSymbol },
    { ID_QUOTE_SHOWMARKER, &CQuoteModeData::GetShowSuttle, &CQuoteModeData::SetShowSuttle },
    { ID_QUOTE_SHOWSUBTITLE, &CQuoteModeData::GetShowSubTitle, &CQuoteModeData::SetShowSubTitle },
};

const Switch& SwitchOf(UINT command)
{
    return *std::ranges::find(Switches, command, &Switch::command);
}

int GridsAcrossOf(UINT command)
{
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
    settings->SetFirstCol(-1);
    SetupFrozenColumns();
    auto edited = *settings;
    edited.SetColumn(GridsAcrossOf(command));
    WindowGuard alive(this);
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
    StartCycleTimer();
    UpdateButtonStates();
    MarkPageChanged(ContentChange);
    GetParent()->SetFocus();
}

void CQuotePaneWnd::OnShiftColumns(UINT command)
{
    if (m_grids.empty() || !NeedsColumnArrows())
        return;
    auto* settings = GetQuoteModeData();
    auto isForward = command == ID_COLUMNS_RIGHT;
    settings->SetGridAlign(isForward ? CQuoteModeData::AlignFromLast : CQuoteModeData::AlignFromFirst);
    if (isForward)
        settings->SetAutoColumnWidth(0);
    for (auto& grid : m_grids) {
        grid->SetAlign(settings->GetGridAlign());
        grid->ScrollColumns(isForward ? GridPageRight : GridColumnLeft);
    }
    settings->SetFirstCol(m_grids.front()->GetFirstScrollColumn());
    UpdateArrowButtons();
    MarkPageChanged(ContentChange);
}

// ---- The column set, which all panes that show it share

std::unique_ptr<CQOTitle> CQuotePaneWnd::CopyColumnSet() const
{
    CQOTitle* copy = nullptr;
    if (m_titles)
        m_titles->GetTitleMgr()->GetTitle(m_titles->GetID(), copy);
    return std::unique_ptr<CQOTitle>(copy);
}

void CQuotePaneWnd::InsertColumn(int after, int field)
{
    if (auto set = CopyColumnSet())
        SaveColumnSet(*set, WithFieldAfter(set->GetFieldList(), after, field));
}

void CQuotePaneWnd::DeleteColumn(int column)
{
    WindowGuard alive(this);
    if (ShowMessageBoxById(this, DeleteColumnQuestion, MB_YESNO | MB_ICONQUESTION) != IDYES || !alive)
        return;
    if (auto set = CopyColumnSet())
        SaveColumnSet(*set, WithoutColumn(set->GetFieldList(), column));
}

void CQuotePaneWnd::SaveColumnSet(CQOTitle& set, const CString& fields)
{
    auto& manager = *m_titles->GetTitleMgr();
    set.ChangeTitleField(fields);
    auto sets = manager.GetTitleList();
    std::ranges::replace_if(sets, [&set](auto& other) { return other.GetID() == set.GetID(); }, set);
    auto isSaved = set.IsSystemTitle() ? manager.SaveSysTitleList(set) : manager.SaveTitleList(sets, 0);
    // Everybody reads the file again, which also takes back what could not be saved.
    QOSCall("", -1, QOSC_Titles);
    if (!isSaved)
        ShowMessageBoxById(this, texts::ColumnsNotSaved, MB_ICONERROR);
}

// ---- Taking it elsewhere

void CQuotePaneWnd::OnExport(UINT command)
{
    CSingleDBChecker checker;
    auto set = CopyColumnSet();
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
