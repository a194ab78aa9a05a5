/*
 * Carries out the pane's commands: new settings, selected rows, rotation, shifted columns and
 * export. A change of settings is made on a copy, by the settings sheet or by ApplyChoice, and
 * ApplySettings then compares it with the old state and rebuilds what depends on it. Commands that
 * write to the live settings, such as rotation, call MarkChanged themselves. Where a step may
 * destroy the pane, a WindowGuard tells whether members can still be used.
 */
#include "panes/option/OptionPaneWnd.h"

#include "libs/program/SingleDBChecker.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/SymbolCommands.h"
#include "panes/option/OptionContracts.h"
#include "panes/option/OptionModeData.h"
#include "panes/option/settings/ModePS_Option.h"
#include "ui/quote/QuoteSheet.h"

// ---- Settings ---------------------------------------------------------------------------------------------------

bool COptionPaneWnd::ApplySettings(const COptionModeData& edited)
{
    auto* settings = GetOptionData();
    if (!settings)
        return false;
    // Has to be taken before CopyFrom overwrites the live settings, since the comparisons below
    // set old against new.
    COptionModeData old(*settings);
    settings->CopyFrom(edited);
    MarkChanged();
    // Without an initialized pane, storing the settings is all there is to do, and it counts as
    // success.
    if (!IsInitialized())
        return true;
    // Asked again after the reload, before the pane's members are used further.
    WindowGuard alive(this);
    bool isRearranged = old.GetType() != settings->GetType() || old.FieldType != settings->FieldType;
    // The stored first column counts in the old arrangement and would point at something else in
    // the new one.
    if (isRearranged)
        settings->SetFirstCol(0);
    // The widths are bare lists without field ids, so they fit only the columns and the font they
    // were made with.
    if (isRearranged || old.m_font != settings->m_font || old.GetTitleIDs() != settings->GetTitleIDs()) {
        settings->SetCallGridColWidths({});
        settings->SetPutGridColWidths({});
    }
    // A new arrangement begins with the place of its own.
    if (old.GetType() != settings->GetType()) {
        // An item like "1,2025/01" names a month and "2,23000" a strike, so neither can be found
        // in the other arrangement.
        settings->SetActiveItem({});
        settings->SetScrollPosInfo({});
    }
    // The pane keeps its sort order apart from the settings, so it is brought into line before the
    // series is loaded again.
    m_sort = { settings->GetSortCall(), settings->GetSortColumn(), settings->GetSortAscending() };
    SetLayoutWindows();
    ApplyLooks();
    ReloadSeries();
    if (alive && GetPaneFrame())
        GetPaneFrame()->UpdateCaption();
    if (alive)
        RedrawAll();
    return true;
}

// Settings of another class give a null pointer here and are ignored.
void COptionPaneWnd::OnModeDataChanged(CModeData* edited)
{
    if (auto* settings = dynamic_cast<COptionModeData*>(edited))
        ApplySettings(*settings);
}

void COptionPaneWnd::OnSettings()
{
    if (!GetOptionData())
        return;
    WindowGuard alive(this);
    CModePS_Option sheet(this);
    // The flag covers the sheet as well as menus. It is reset only if the pane outlives the sheet.
    m_isMenuOpen = true;
    auto isConfirmed = RunModeSheet(this, sheet, *GetOptionData());
    if (!alive)
        return;
    m_isMenuOpen = false;
    if (isConfirmed)
        ApplySettings(static_cast<const COptionModeData&>(sheet.GetWorkingCopy()));
}

void COptionPaneWnd::ApplyChoice(std::function<void(COptionModeData&)> change)
{
    if (!GetOptionData())
        return;
    auto edited = *GetOptionData();
    change(edited);
    // Keeps m_init as it is in the live settings, whatever the change did to the copy.
    edited.m_init = GetOptionData()->m_init;
    ApplySettings(edited);
}

void COptionPaneWnd::OnArrange(UINT command)
{
    // The first command gives 1, ByMonth, and the next one 2, ByStrike. Choosing the present type
    // again does nothing, which saves a reload.
    int type = static_cast<int>(command - CmdArrangeByMonth) + 1;
    if (GetOptionData() && GetOptionData()->GetType() != type)
        ApplyChoice([&](auto& settings) { settings.SetType(type); });
}

void COptionPaneWnd::OnUpdateArrange(CCmdUI* command)
{
    auto* settings = GetOptionData();
    // Greyed while the spread table is shown.
    command->Enable(settings && !m_spreads);
    command->SetCheck(settings && settings->GetType() == static_cast<int>(command->m_nID - CmdArrangeByMonth) + 1);
}

void COptionPaneWnd::OnLayout(UINT command)
{
    int layout = static_cast<int>(command - CmdLayoutBoth) + 1;
    if (GetOptionData() && GetOptionData()->ShowType != layout)
        ApplyChoice([&](auto& settings) { settings.ShowType = layout; });
}

void COptionPaneWnd::OnUpdateLayout(CCmdUI* command)
{
    auto* settings = GetOptionData();
    command->Enable(settings != nullptr);
    command->SetCheck(settings && settings->ShowType == static_cast<int>(command->m_nID - CmdLayoutBoth) + 1);
}

void COptionPaneWnd::OnFontSize(UINT command)
{
    auto* settings = GetOptionData();
    if (!settings || !IsInitialized())
        return;
    // Works on the live settings, so there is no comparison as in ApplySettings; the pane is
    // refreshed only if the call reports a change.
    if (settings->ChangeFontSize(command))
        Refresh();
}

// ---- Rows and columns -------------------------------------------------------------------------------------------

void COptionPaneWnd::OnSelectRow(UINT command)
{
    // The commands count lines on the screen, first those of the calls, then those of the puts.
    // With m_top at 10, CmdSelectCall + 3 selects row 13; SelectRow turns down rows past the end.
    bool isCall = command < CmdSelectPut;
    SelectRow(m_top + static_cast<int>(command - (isCall ? CmdSelectCall : CmdSelectPut)), isCall);
}

void COptionPaneWnd::OnRotate()
{
    auto* settings = GetOptionData();
    // If all rows fit on the screen there is nothing to rotate.
    if (!settings || GetRowCount() <= m_visibleRows)
        return;
    settings->SetCycleMode(!settings->GetCycleMode());
    StartRotation();
    UpdateScrollBar();
    MarkChanged();
    GetParent()->SetFocus();
}

// Both grids move together, unless the puts have columns of their own.
void COptionPaneWnd::OnShiftColumns(UINT command)
{
    auto* settings = GetOptionData();
    if (!settings || !GetPage())
        return;
    bool isRight = command == CmdCallRight || command == CmdPutRight;
    auto shift = [&](COptGrid& grid) {
        grid.SetLayoutMode(isRight ? GridFromRight : GridFromLeft);
        grid.ScrollColumns(isRight ? GridPageRight : GridColumnLeft);
    };
    // The spreads have a single grid, and its position isn't stored in the settings.
    if (m_spreads) {
        shift(m_spreads->GetGrid());
        return PlaceShiftButtons();
    }
    bool isCallSide = command == CmdCallRight || command == CmdCallLeft;
    if (!m_geometry.hasComputedColumns || isCallSide)
        shift(m_callGrid);
    if (!m_geometry.hasComputedColumns || !isCallSide)
        shift(m_putGrid);
    settings->SetGridAlign(isRight ? GridFromRight : GridFromLeft);
    // Only the position of the call grid is stored, so shifting the puts alone leaves the value as
    // it was.
    settings->SetFirstCol(m_callGrid.GetFirstScrollColumn());
    PlaceShiftButtons();
    MarkChanged();
}

// ---- Taking it elsewhere ----------------------------------------------------------------------------------------

void COptionPaneWnd::OnAddToList()
{
    // Empties m_menuSymbol while taking it, so that a later command can't use the same symbol
    // again.
    AddToUserLists(*this, std::exchange(m_menuSymbol, {}));
}

void COptionPaneWnd::OnExport()
{
    CSingleDBChecker checker;
    if (!GetPage() || !checker.Check(this))
        return;
    CString symbols, fields = FormatText("%d,%d", int(market::FieldId), int(market::FieldName));
    for (bool isCall : { true, false }) {
        // Leaves out the side that the layout hides: with LayoutCalls the second pass, for the
        // puts, is skipped. With both sides or spreads, calls and puts are exported.
        if (GetOptionData()->ShowType == (isCall ? COptionModeData::LayoutPuts : COptionModeData::LayoutCalls))
            continue;
        for (auto* row : m_page.GetSide(isCall))
            if (row->HasContract())
                symbols += (symbols.IsEmpty() ? "" : ",") + row->symbol;
    }
    // Computed columns are worked out by the pane and are no quote fields, so they can't be asked
    // for by number.
    for (auto column : m_columns)
        if (!IsComputedColumn(column))
            fields += CString(FormatText(",%d", column));
    ExportQuotes(this, symbols, fields);
}
