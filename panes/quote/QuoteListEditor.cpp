/*
 * Changes the user's list at the cursor of its rows, or has a dialog change it. Each edit first
 * changes the list holder, then works out the positions of the rows in their present order and
 * hands these to the pane, which builds the rows anew. That keeps a sorted view in place although
 * positions in the list have shifted. The edits stay unsaved until Save or the end of Run, which
 * write the lists and tell the other panes.
 */
#include "panes/quote/QuoteListEditor.h"

#include "libs/login/QOSProxy.h"
#include "libs/program/Common.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "pages/settings/ListHelpers.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuoteRowTable.h"
#include "panes/quote/QuoteSorting.h"
#include "platform/dlg/dialog.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "util/ProgramLog.h"

namespace {

constexpr UINT AlreadyListedText = 35074;

// Does nothing while no list has unsaved changes, so it may be called after an edit that came to
// nothing. A null window is passed on as the message box's owner.
void SaveUserLists(CWnd* window, const char* caller)
{
    auto* lists = GetSymbolLists();
    if (!lists || !lists->HasUnsavedLists())
        return;
    bool isSaved = lists->SaveSymbolList();
    WriteProgramLog(LogInformation, "%s 更動 SymbolList!!", caller);
    QOSCall("", -1, QOSC_UserLists); // saved or not, it is what other panes edit now
    if (!isSaved)
        ShowMessageBoxById(window, texts::ListNotSaved, MB_ICONERROR);
}

}

CQuoteListEditor::CQuoteListEditor(CWnd& window, IQuoteListPane& pane, CQuoteRowTable& rows)
    : m_window(window)
    , m_pane(pane)
    , m_rows(rows)
{
}

// The settings are checked as well as the list, so an edit that has got a list here may use
// GetQuoteModeData without a check of its own.
CStockList* CQuoteListEditor::GetUserList() const
{
    auto* list = m_pane.GetQuoteModeData() ? m_pane.GetListHolder() : nullptr;
    return list && list->GetListID().GetType() == ListUser ? list : nullptr;
}

// ---- At the cursor

bool CQuoteListEditor::DoDeleteSymbolInList()
{
    auto* list = GetUserList();
    auto row = m_rows.GetCursorRow();
    auto* entry = m_rows.GetSymbolRow(row);
    if (!list || !entry || !list->DeleteSymbol(list->GetListID().GetID(), entry->position, entry->listIndex))
        return false;
    auto order = GetRowPositions(m_rows.GetEntries());
    order.erase(order.begin() + row);
    // The positions behind the deleted one move up. With the order 2, 0, 1 and the cursor on row
    // 1, position 0 goes: 2, 1 remain and become 1, 0.
    for (auto& position : order)
        position -= position > static_cast<UINT>(entry->position);
    // The last symbol of a section hands the cursor to the one above.
    auto isFollowed = m_rows.GetSymbolRow(row + 1) != nullptr;
    // Found while the table still has the old rows; ShowEditedList replaces them.
    auto above = m_rows.FindNextSymbolRow(false);
    m_pane.ShowEditedList(order, isFollowed ? row : above);
    return true;
}

// The two symbols trade places in the list, so the order of positions stays as it is and only the
// cursor moves along to the target row.
bool CQuoteListEditor::DoMoveSymbol(bool isDown)
{
    auto* list = GetUserList();
    auto target = m_rows.FindNextSymbolRow(isDown);
    auto *moved = m_rows.GetSymbolRow(m_rows.GetCursorRow()), *other = m_rows.GetSymbolRow(target);
    // The same entry twice means that there is no other symbol row in that direction.
    if (!list || !moved || moved == other
        || !list->SwapSymbols(
            list->GetListID().GetID(), moved->position, other->position, moved->listIndex, other->listIndex))
        return false;
    m_pane.ShowEditedList(GetRowPositions(m_rows.GetEntries()), target);
    return true;
}

bool CQuoteListEditor::DoInsertSymbol(const CString& symbol, bool isBefore)
{
    auto* list = GetUserList();
    if (!list || RefusesListed(symbol))
        return false;
    auto* entry = m_rows.GetSymbolRow(m_rows.GetCursorRow());
    // Without symbols: behind whatever headings there are.
    auto position = entry ? entry->position + !isBefore : m_rows.GetCount();
    // `position` is the place among all entries and `index` the place among the symbols, so the
    // first symbol has index 0 whatever headings come before it.
    auto index = entry ? entry->listIndex + !isBefore : 0;
    if (!list->InsertSymbol(list->GetListID().GetID(), position, index, symbol, TRUE))
        return false;
    auto* settings = m_pane.GetQuoteModeData();
    auto areHeadingsLast = !settings->GetShowSubTitle() || !settings->GetPartialSort();
    // A first symbol has no cursor row to go by: it takes row 0 if headings are shown last,
    // otherwise the row behind them.
    auto row = entry ? m_rows.GetCursorRow() + !isBefore : areHeadingsLast ? 0 : position;
    auto order = GetRowPositions(m_rows.GetEntries());
    // Positions from the new one on make room. With the order 2, 0, 1 and the cursor on row 0,
    // inserting before it takes position 2: the others become 3, 0, 1, and the result is 2, 3, 0,
    // 1.
    for (auto& other : order)
        other += other >= static_cast<UINT>(position);
    order.insert(order.begin() + row, static_cast<UINT>(position));
    // The pane may end in this call, so it comes last and no member is used after it.
    m_pane.ShowEditedList(order, row);
    return true;
}

bool CQuoteListEditor::DoReplaceSymbolInList(const CString& symbol)
{
    auto* list = GetUserList();
    if (!list || RefusesListed(symbol))
        return false;
    auto* entry = m_rows.GetSymbolRow(m_rows.GetCursorRow());
    if (!entry || !list->ReplaceSymbol(list->GetListID().GetID(), entry->position, entry->listIndex, symbol))
        return false;
    // One symbol takes the place of another, so neither positions nor rows shift.
    m_pane.ShowEditedList(GetRowPositions(m_rows.GetEntries()), m_rows.GetCursorRow());
    return true;
}

// Shows the user where it stands.
bool CQuoteListEditor::RefusesListed(const CString& symbol)
{
    // Finding the symbol also moves the cursor to it; a symbol that is not listed lets the edit go
    // on.
    if (!m_rows.PlaceCursorOn(symbol))
        return false;
    // The pane may end while it shows the symbol, and the message is left out then.
    WindowGuard alive(&m_window);
    m_pane.ShowCursorSymbol();
    if (alive)
        ShowMessageBoxById(CWnd::GetActiveWindow(), AlreadyListedText);
    return true;
}

void CQuoteListEditor::Save(const char* caller)
{
    SaveUserLists(&m_window, caller);
}

// ---- In a dialog

void CQuoteListEditor::Run(CDialog& dialog)
{
    // The pane can end while the dialog runs. Members are touched afterwards only if the window is
    // still there.
    WindowGuard alive(&m_window);
    m_dialog = &dialog;
    qoDoModal(&dialog);
    if (alive)
        m_dialog = nullptr;
    SaveUserLists(alive ? &m_window : nullptr, "OnEditSymbol"); // those of a pane that has ended, too
}

// Only asks the dialog to close. Run goes on once qoDoModal returns, and saves what was edited
// until then.
void CQuoteListEditor::Cancel()
{
    if (m_dialog)
        m_dialog->EndDialog(IDCANCEL);
}

CQOSymbolList* CQuoteListEditor::FindStoredList() const
{
    auto* lists = GetSymbolLists();
    auto* shown = m_pane.GetListHolder();
    // Without a list holder the type is ListDefault, which the next check turns down, so `shown`
    // is not null below it.
    auto type = shown ? shown->GetListID().GetType() : ListDefault;
    if (!lists || (type != ListUser && type != ListCloud))
        return nullptr;
    CQOSymbolList* list = nullptr;
    auto& id = shown->GetListID().GetID();
    lists->GetSymbolList(type == ListCloud ? GetCloudListName(id) : id, list, type);
    return list;
}

void CQuoteListEditor::EditStoredList()
{
    auto* list = FindStoredList();
    if (!list)
        return;
    // FindStoredList has returned a list, so neither the manager nor the list holder is null here.
    auto* lists = GetSymbolLists();
    auto isCloud = m_pane.GetListHolder()->GetListID().GetType() == ListCloud;
    auto edit = isCloud ? CQOSymbolListMgr::DoCloudGroupListUI : CQOSymbolListMgr::DoGroupListUI;
    // False ends it without a log entry or a notice to other panes.
    if (!edit(lists, lists->GetSymbolTableMgr(), list, &m_window))
        return;
    WriteProgramLog(LogInformation, "OnLButtonDown 更動 %s!!", isCloud ? "雲端自選股" : "SymbolList");
    QOSCall("", -1, isCloud ? QOSC_CloudLists : QOSC_UserLists);
}
