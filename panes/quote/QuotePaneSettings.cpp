#include "panes/quote/QuotePaneWnd.h"

#include "libs/login/QOSProxy.h"
#include "pages/pane/PaneData.h"
#include "pages/pane/PaneFrame.h"
#include "panes/quote/settings/ModePS_Quote.h"

namespace {

// Where the pane stands in its list. No sheet edits that, and it moves on while one is open.
void CopyPosition(CQuoteModeData& from, CQuoteModeData& to)
{
    CString symbol;
    from.GetActiveSymbol(symbol);
    to.SetActiveSymbol(symbol, TRUE, FALSE);
    to.SetScreenStart(from.GetScreenStart());
    to.SetFirstCol(from.GetFirstCol());
    to.SetSubTitleCnt(from.GetSubTitleCnt());
    to.SetSort(from.GetSortColumn(), from.GetAscending());
    to.SetSortIdxInList(from.GetSortIdxInList());
    to.SetSortIdx(from.GetSortIdx());
}

}

void CQuotePaneWnd::OnSettings()
{
    if (!GetQuoteModeData() || !m_titles)
        return;
    WindowGuard alive(this);
    CModePS_Quote sheet(this);
    KillTimer(CycleTimer);
    auto isConfirmed = RunModeSheet(this, sheet, *GetQuoteModeData());
    if (alive)
        StartCycleTimer();
    if (!isConfirmed)
        return;
    // The sheet only ever drops the widths; else they are the pane's, which may have grown meanwhile.
    auto& edited = sheet.GetWorkingCopy();
    if (edited.GetColumnWidthCount() > 0)
        edited.GetColumnWidths() = GetQuoteModeData()->GetColumnWidths();
    if (ApplySettingsChange(edited))
        QOSCall("", -1, QOSC_SymbolLists, "ListCntChange");
}

void CQuotePaneWnd::OnModeDataChanged(CModeData* edited)
{
    if (auto* settings = dynamic_cast<CQuoteModeData*>(edited))
        ApplySettingsChange(*settings);
}

bool CQuotePaneWnd::GroupSelectionDiffers(const CQuoteModeData& a, const CQuoteModeData& b)
{
    // Types too: the user's lists and the holdings both have an empty id.
    return a.GetGroupIDs() != b.GetGroupIDs() || a.GetGroupTypes() != b.GetGroupTypes()
        || a.GetSelectedGroups() != b.GetSelectedGroups();
}

bool CQuotePaneWnd::ApplySettingsChange(const CQuoteModeData& edited)
{
    auto* settings = GetQuoteModeData();
    if (!settings)
        return false;
    auto oldList = *GetBoundListID(settings, true);
    CQuoteModeData old(*settings);
    settings->CopyValuesFrom(edited);
    CopyPosition(old, *settings);
    settings->RebuildCheckedAlertIDs();
    MarkPageChanged(ContentChange);
    if (!IsInitialized())
        return true;

    ApplyTableChange(old);
    StartCycleTimer();
    StartRefreshTimers();
    UpdateButtonStates();
    FillCategorySelector();
    if (*GetBoundListID(settings, true) != oldList) {
        WindowGuard alive(this);
        auto wereColumnsFitted = old.GetColumnWidths() != settings->GetColumnWidths();
        ShowChosenList();
        if (alive && wereColumnsFitted)
            m_widths.FitAll(true); // to these rows, not to those that went
        return true;
    }
    if (GroupSelectionDiffers(old, *settings) || old.GetShowSubTitle() != settings->GetShowSubTitle()
        || old.GetPartialSort() != settings->GetPartialSort())
        ReloadRows(false);
    FillListSelector();
    Layout(true);
    return true;
}

// Grids, fonts and columns. Sort and widths stay unless the columns are others.
void CQuotePaneWnd::ApplyTableChange(const CQuoteModeData& old)
{
    auto& settings = *GetQuoteModeData();
    auto hasNewGrids = old.GetRow() != settings.GetRow() || old.GetColumn() != settings.GetColumn();
    auto hasNewFont = old.m_font != settings.m_font;
    auto hasNewColumns = old.GetTitleListID() != settings.GetTitleListID()
        || old.GetColumnWidthCount() != settings.GetColumnWidthCount();

    if (hasNewGrids)
        CreateGrids();
    if (hasNewGrids || hasNewFont)
        CreateFonts();
    if (hasNewGrids)
        InitNewGrids();
    if (hasNewColumns || old.GetShowMessageField() != settings.GetShowMessageField())
        return ReloadColumnSet(hasNewColumns);
    ConfigureGrids();
    Layout(true);
    // Signs make texts longer.
    if (hasNewFont || old.GetShowUpDownSymbol() < settings.GetShowUpDownSymbol()
        || old.GetShowSuttle() < settings.GetShowSuttle())
        m_widths.FitAll(hasNewFont);
}

// Telling the page may lead to the end of the pane.
void CQuotePaneWnd::ShowChosenList()
{
    WindowGuard alive(this);
    auto list = GetQuoteModeData()->GetStoredListID();
    DoSymbolListChange(true, true);
    if (alive && GetPaneData())
        NotifySyncGroup(GetPaneData()->SyncID, list);
    if (!alive)
        return;
    ApplyListToPageID(ModeQuote, list);
    RefreshActiveCell();
    if (auto* cell = alive ? GetPaneFrame() : nullptr)
        cell->ApplyListToPageView();
}
