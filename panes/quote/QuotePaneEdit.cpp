/*
 * Edits the user list that the pane shows: deleting, moving, inserting and replacing symbols, by
 * dialog or by typed input. Each edit changes m_list first, then works out the order that the rows
 * should have and hands it to ShowEditedList, which rebuilds the rows and places the cursor. The
 * edits themselves don't save; SaveAndAnnounceList writes the list and tells the others. Edits
 * return false when the list isn't a user list or refuses the change.
 */
#include "panes/quote/QuotePaneWnd.h"

#include "libs/login/QOSProxy.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/text/Texts.h"
#include "pages/pane/SymbolCommands.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/SymbolEditDlg.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/ProgramLog.h"

namespace {

constexpr UINT AlreadyListedText = 35074, StopCycleQuestion = 40042;

}

// ---- Commands

bool CQuotePaneWnd::IsUserListShown() const
{
    return GetQuoteModeData() && m_list && m_list->GetListID().GetType() == ListUser;
}

void CQuotePaneWnd::OnUpdateEditSymbol(CCmdUI* command)
{
    command->Enable(IsUserListShown());
}

void CQuotePaneWnd::OnEditSymbol()
{
    CSingleDBChecker checker;
    WindowGuard alive(this);
    // The question about cycling comes last, so the user isn't asked when the list can't be edited
    // anyway.
    if (!IsUserListShown() || !checker.Check(this) || !AgreesToStopCycling())
        return;
    ShowCursorRow();
    CString before, after;
    m_list->GetSymbolListIDs(before);
    CSymbolEditDlg dialog(*this);
    // The dialog lives on this stack frame, so the pointer must be cleared once it closes, unless
    // the pane itself has gone.
    m_editDlg = &dialog;
    qoDoModal(&dialog);
    if (!alive)
        return;
    m_editDlg = nullptr;
    // Saves only if the ids differ from those taken before the dialog, so closing it without a
    // change announces nothing.
    if (m_list && m_list->GetSymbolListIDs(after) && after != before)
        SaveAndAnnounceList("OnEditSymbol");
}

bool CQuotePaneWnd::AgreesToStopCycling()
{
    if (!GetQuoteModeData()->GetCycleMode())
        return true;
    WindowGuard alive(this);
    // The timer rests while the question is open. On yes, ID_QUOTE_ROTATE flips the cycle mode
    // off; on no, the timer starts again.
    KillTimer(CycleTimer);
    auto agrees = ShowMessageBoxById(this, StopCycleQuestion, MB_YESNO) == IDYES;
    if (!alive)
        return false;
    if (agrees)
        SendMessage(WM_COMMAND, ID_QUOTE_ROTATE);
    else
        StartCycleTimer();
    // The list is tested again, as it may have changed while the question was open.
    return agrees && IsUserListShown();
}

void CQuotePaneWnd::OnInsertTypedSymbol()
{
    auto text = GetSymbolEditText();
    if (text.IsEmpty() || !IsUserListShown())
        return OnAddToLists();
    WindowGuard alive(this);
    CString symbol;
    if (GetMainFrame()->ParseSymbolInput(text, symbol) && alive && DoInsertSymbol(symbol, true) && alive)
        SaveAndAnnounceList("DoAddSymbolInList");
}

void CQuotePaneWnd::OnAddToLists()
{
    // The symbol of the menu serves once: the exchange empties it, so the next call falls back to
    // the cursor.
    auto symbol = m_menuSymbol.IsEmpty() ? m_rows.GetCursorSymbol() : std::exchange(m_menuSymbol, {});
    auto* key = m_feed.FindKey(symbol);
    // A symbol without a key in the feed is let through; one with a key needs a valid quote.
    if (!key || key->IsQuoteValid())
        AddToUserLists(*this, symbol);
}

// Everybody, this pane too, then reads the file again: an unsaved edit would be lost by telling them.
void CQuotePaneWnd::SaveAndAnnounceList(const char* caller)
{
    if (!m_list->SaveSymbolList()) {
        ShowMessageBoxById(this, texts::ListNotSaved, MB_ICONERROR);
        return;
    }
    WriteProgramLog(LogInformation, "%s 更動 SymbolList!!", caller);
    QOSCall("", -1, QOSC_UserLists);
}

// ---- Edits. The rows are built anew from the list and take the places that they had, sorted or not.

bool CQuotePaneWnd::DoDeleteSymbolInList()
{
    auto row = m_rows.GetCursorRow();
    auto* entry = m_rows.GetSymbolRow(row);
    if (!IsUserListShown() || !entry
        || !m_list->DeleteSymbol(m_list->GetListID().GetID(), entry->position, entry->listIndex))
        return false;
    // Positions are list indexes in row order. Deleting row 2 from 2, 0, 1, 3 removes position 1
    // and closes the gap: 1, 0, 2. The entry points into m_rows, so it must be read before
    // ShowEditedList rebuilds them.
    auto order = GetRowPositions(m_rows.GetEntries());
    order.erase(order.begin() + row);
    for (auto& position : order)
        position -= position > static_cast<UINT>(entry->position);
    // The last symbol of a section hands the cursor to the one above.
    auto isFollowed = m_rows.GetSymbolRow(row + 1) != nullptr;
    auto above = m_rows.FindNextSymbolRow(false);
    ShowEditedList(order, isFollowed ? row : above);
    return true;
}

bool CQuotePaneWnd::DoMoveSymbol(bool isDown)
{
    auto target = m_rows.FindNextSymbolRow(isDown);
    auto *moved = m_rows.GetSymbolRow(m_rows.GetCursorRow()), *other = m_rows.GetSymbolRow(target);
    if (!IsUserListShown() || !moved || moved == other
        || !m_list->SwapSymbols(
            m_list->GetListID().GetID(), moved->position, other->position, moved->listIndex, other->listIndex))
        return false;
    // The order stays as it was while the list has swapped two symbols, so they trade rows and the
    // cursor follows to the target.
    ShowEditedList(GetRowPositions(m_rows.GetEntries()), target);
    return true;
}

bool CQuotePaneWnd::DoInsertSymbol(const CString& symbol, bool isBefore)
{
    if (!IsUserListShown() || RefuseListedSymbol(symbol))
        return false;
    auto* entry = m_rows.GetSymbolRow(m_rows.GetCursorRow());
    // Without symbols: behind whatever headings there are.
    auto position = entry ? entry->position + !isBefore : m_rows.GetCount();
    auto index = entry ? entry->listIndex + !isBefore : 0;
    if (!m_list->InsertSymbol(m_list->GetListID().GetID(), position, index, symbol, TRUE))
        return false;
    auto* settings = GetQuoteModeData();
    auto areHeadingsLast = !settings->GetShowSubTitle() || !settings->GetPartialSort();
    auto row = entry ? m_rows.GetCursorRow() + !isBefore : areHeadingsLast ? 0 : position;
    auto order = GetRowPositions(m_rows.GetEntries());
    // Makes room first: with order 2, 0, 1 and a symbol put before row 0, position 2 becomes 3,
    // and the new 2 goes in front: 2, 3, 0, 1.
    for (auto& other : order)
        other += other >= static_cast<UINT>(position);
    order.insert(order.begin() + row, static_cast<UINT>(position));
    ShowEditedList(order, row);
    return true;
}

bool CQuotePaneWnd::DoReplaceSymbolInList(const CString& symbol)
{
    if (!IsUserListShown() || RefuseListedSymbol(symbol))
        return false;
    auto* entry = m_rows.GetSymbolRow(m_rows.GetCursorRow());
    if (!entry || !m_list->ReplaceSymbol(m_list->GetListID().GetID(), entry->position, entry->listIndex, symbol))
        return false;
    // A replacement shifts no positions, so the present order holds.
    ShowEditedList(GetRowPositions(m_rows.GetEntries()), m_rows.GetCursorRow());
    return true;
}

// Shows the user where it stands.
bool CQuotePaneWnd::RefuseListedSymbol(const CString& symbol)
{
    auto row = m_rows.FindSymbolRow(symbol);
    if (row < 0)
        return false;
    m_rows.PlaceCursor(row);
    ShowCursorRow();
    WindowGuard alive(this);
    OnCursorRowChanged(true, true);
    if (alive)
        ShowMessageBoxById(GetActiveWindow(), AlreadyListedText);
    return true;
}

void CQuotePaneWnd::ShowEditedList(const std::vector<UINT>& order, int cursorRow)
{
    m_sorter.AbortLoad();
    m_rows.Build(*m_list);
    // If the order can't be applied to the new rows, they go back to list order. The cursor is
    // placed after this, because cursorRow counts rows in their final order.
    if (!ApplySavedOrder(m_rows.GetEntries(), order))
        m_sorter.RestoreListOrder();
    m_sorter.StoreRowOrder();
    m_rows.PlaceCursor(cursorRow);
    GetQuoteModeData()->LoadListSymbols();
    m_grids.ShowRows();
    Layout(true);
    ShowCursorRow();
    OnCursorRowChanged(true, true);
}

void CQuotePaneWnd::ShowCursorRow()
{
    auto row = m_rows.GetCursorRow();
    // A row just below the screen scrolls it by one: from row 10 with 20 rows shown, row 30 moves
    // the start to 11. Rows further off go through KeepCursorVisible.
    if (row == GetScreenStart() + GetRowsPerScreen())
        ScrollTo(GetScreenStart() + 1);
    else if (GetActiveGridForCursor() < 0)
        KeepCursorVisible();
    SyncGrids();
}
