/*
 * Runs the modal dialogs with which the user finds symbols and chooses, fills or edits lists, and
 * returns 1 or 0 to the callers of CQOSymbolListMgr's static methods. A method hands its arguments
 * to a helper, or checks them itself, then opens one dialog through Run and reads the outcome from
 * the dialog object after it has closed. Edits to the user's lists are saved once the dialog has
 * ended with OK. The manager passed in holds the lists throughout, so the dialogs work on shared
 * data and not on a copy.
 */
#include "libs/symbols/SymbolDialogs.h"

#include "libs/market/DataSets.h"
#include "libs/program/Common.h"
#include "libs/quotes/DataService.h"
#include "libs/text/Texts.h"

namespace {

// The dialog object outlives its window, so its getters can still be asked after this returns.
template <class Dialog> bool Run(Dialog& dialog)
{
    return qoDoModal(&dialog) == static_cast<int>(IDOK);
}

std::vector<CString> SplitSymbols(const CString& text)
{
    // Tokenize sets start to -1 together with an empty text when nothing is left, so the loop ends
    // without adding anything. "A, ,B" gives "A" and "B": the blank piece is trimmed to nothing
    // and dropped.
    std::vector<CString> symbols;
    for (int start = 0; start >= 0;) {
        if (auto symbol = text.Tokenize(",", start).Trim(); !symbol.IsEmpty())
            symbols.push_back(symbol);
    }
    return symbols;
}

// Saved or not, they have changed, and the others must know.
bool KeepEditedLists(CQOSymbolListMgr& lists)
{
    SaveEditedLists(lists, nullptr);
    return true;
}

int AddSymbols(CQOSymbolListMgr* lists, CWnd* parent, std::vector<CString> symbols, const CString& currentList)
{
    if (!lists || symbols.empty())
        return 0;
    CSymbolAddDlg dialog(*lists, std::move(symbols), currentList, parent);
    // The order matters: after a cancel, or an OK without a change, nothing is saved and the
    // result is 0.
    return Run(dialog) && dialog.HasChanged() && KeepEditedLists(*lists);
}

int EditList(CQOSymbolListMgr* lists, CQOSymbolList* list, int type, CWnd* parent)
{
    if (!lists || !list)
        return 0;
    CListEditDlg dialog(*lists, list->id, type, parent);
    if (!Run(dialog) || !dialog.HasChanged())
        return 0;
    // SaveSymbolList writes the user's own lists and no cloud lists, so an edited cloud list
    // counts as changed without a save.
    return type == ListCloud || KeepEditedLists(*lists);
}

int ShowLists(CQOSymbolListMgr* lists, int type, CWnd* parent)
{
    if (!lists)
        return 0;
    CAllListsDlg dialog(*lists, type, parent);
    bool isAgreed = Run(dialog);
    if (!isAgreed && dialog.HasChanged()) // also when the program's end has closed it
        dialog.TakeBack();
    return isAgreed && dialog.HasChanged();
}

// The chosen row's texts behind code and name as well.
std::optional<market::Row> PickRow(
    int infoTable, CWnd* parent, const CString& current, const CString& title, const CString& nameHeading)
{
    auto table = DataService::Get().Market().InfoTable(infoTable);
    std::vector<CRowPickerDlg::Row> rows;
    // Without a table the loop runs over an empty vector, and the dialog opens with no rows. The
    // conditional yields a copy of the rows, which lives until the loop ends.
    for (auto& row : table ? table->rows : std::vector<market::Row>()) {
        if (row.size() >= 2)
            rows.push_back({ row[0], row[1] });
    }
    CRowPickerDlg dialog(std::move(rows), current, title, nameHeading, parent);
    if (!Run(dialog) || !dialog.GetChosen())
        return {};
    // The dialog knows code and name only, so the whole row is looked up again by its code. If a
    // code occurs twice, the first row is taken.
    auto found = std::ranges::find_if(
        table->rows, [&](auto& row) { return !row.empty() && dialog.GetChosen()->code == row[0].c_str(); });
    return found == table->rows.end() ? std::nullopt : std::optional(*found);
}

int PickIndicator(int infoTable, CWnd* parent, const CString& current, CString& name, CString& code,
    const CString& title, const CString& nameHeading, CString* number = nullptr)
{
    // Emptied before the dialog opens, so a cancel leaves both empty. For the same reason current
    // must not be the same variable as name or code, or the dialog would get an empty text.
    name.Empty();
    code.Empty();
    auto row = PickRow(infoTable, parent, current, title, nameHeading);
    if (!row)
        return 0;
    code = (*row)[0];
    name = (*row)[1];
    // The third text of the row, or an empty one if the row has just two. After a cancel number
    // keeps its value.
    if (number)
        *number = row->size() > 2 ? CString((*row)[2]) : CString();
    return 1;
}

constexpr DialogText EconomyTitle { 61540, "經濟指標查詢" };
constexpr DialogText FuturesTitle { 61541, "國際期貨查詢" };

}

bool SaveEditedLists(CQOSymbolListMgr& lists, CWnd* parent)
{
    constexpr DialogText NotSaved { texts::ListNotSaved, "商品組合無法儲存，請確認資料夾可以寫入。" };
    // After a failure m_isSaved stays false in the manager, so the edits in memory aren't replaced
    // by UpdateQOSymbolList and a later save can still write them.
    if (lists.SaveSymbolList())
        return true;
    qoShowMessageStr(parent, CString(NotSaved), MB_OK | MB_ICONERROR);
    return false;
}

std::vector<CString> GetPresentEntries(const CQOSymbolListMgr& lists, std::vector<CString> entries)
{
    // What can't be looked up stays as it is, so the result has as many entries as the argument,
    // in the same order.
    for (auto& entry : entries) {
        if (RwSymbolInfo known; lists.GetSymbolInfo(entry, &known))
            entry = known.id;
    }
    return entries;
}

int CQOSymbolListMgr::DoSelectUI(CQOSymbolListMgr* lists, CSymbolTableMgr*, CWnd* parent, int& type, CString& id)
{
    if (!lists)
        return 0;
    // The default list is one of the user's, so it is asked for as such. With an empty id, Find
    // then gives the default list again.
    CListChooserDlg dialog(*lists, { type == ListDefault ? static_cast<int>(ListUser) : type, id }, parent);
    if (!Run(dialog))
        return 0;
    // Written after an OK only; a cancel leaves the caller's choice as it was.
    type = dialog.GetChosen().GetType();
    id = dialog.GetChosen().GetID();
    return 1;
}

int CQOSymbolListMgr::DoSymbolAddUI(
    CQOSymbolListMgr* lists, CSymbolTableMgr*, CWnd* parent, const CString& symbol, const CString& currentList)
{
    return AddSymbols(lists, parent, SplitSymbols(symbol), currentList);
}

int CQOSymbolListMgr::DoGroupSymbolAdd(CQOSymbolListMgr* lists, CSymbolTableMgr*, CWnd* parent, const CString& symbols)
{
    return AddSymbols(lists, parent, SplitSymbols(symbols), "");
}

int CQOSymbolListMgr::DoSearchUI(
    CQOSymbolListMgr* lists, CSymbolTableMgr* table, CWnd* parent, const CString& text, RwSymbolInfo* found)
{
    if (!lists || !table || !found)
        return 0;
    CSymbolSearchDlg dialog(*table, text, parent);
    // Even after an OK the result is 0 if the manager can't look the symbol up, and found has then
    // been emptied.
    return Run(dialog) && lists->GetSymbolInfo(dialog.GetSymbol(), found);
}

int CQOSymbolListMgr::DoGroupListUI(CQOSymbolListMgr* lists, CSymbolTableMgr*, CQOSymbolList* list, CWnd* parent)
{
    return EditList(lists, list, ListUser, parent);
}

int CQOSymbolListMgr::DoCloudGroupListUI(CQOSymbolListMgr* lists, CSymbolTableMgr*, CQOSymbolList* list, CWnd* parent)
{
    return EditList(lists, list, ListCloud, parent);
}

int CQOSymbolListMgr::DoSymbolListUI(CQOSymbolListMgr* lists, CSymbolTableMgr*, CWnd* parent)
{
    return ShowLists(lists, ListUser, parent);
}
int CQOSymbolListMgr::DoCloudSymbolListUI(CQOSymbolListMgr* lists, CSymbolTableMgr*, CWnd* parent)
{
    return ShowLists(lists, ListCloud, parent);
}

int CQOSymbolListMgr::DoSearchCommIndi(CQOSymbolListMgr*, CSymbolTableMgr*, CWnd* parent, const CString& current,
    CString& name, CString& code, const CString& title, const CString& nameHeading, int infoTable)
{
    return PickIndicator(infoTable, parent, current, name, code, title, nameHeading);
}

int CQOSymbolListMgr::DoSearchFinIndi(
    CQOSymbolListMgr*, CSymbolTableMgr*, CWnd* parent, const CString& current, CString& name, CString& code)
{
    return PickIndicator(market::InfoEconomy, parent, current, name, code, EconomyTitle, "");
}

int CQOSymbolListMgr::DoSearchOptionIndi(CQOSymbolListMgr*, CSymbolTableMgr*, CWnd* parent, const CString& current,
    CString& name, CString& code, CString& number)
{
    return PickIndicator(market::InfoForeignFutures, parent, current, name, code, FuturesTitle, "", &number);
}
