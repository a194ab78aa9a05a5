/*
 * Lets the user edit the column sets of a CQOTitleMgr, either through a list of all sets or one
 * set at a time. Each way works on a copy and keeps a second one as it was at opening. After OK,
 * SaveEditedSets compares both with what the manager holds by then and stores the merged result.
 */
#include "libs/symbols/TitleDialogs.h"

#include "libs/program/Common.h"
#include "libs/text/Texts.h"

namespace {

constexpr DialogText WindowTitle { 61542, "自選報價組合" };
constexpr DialogText TitlesCountText { 61529, "欄位數" };
constexpr DialogText TitlesNotSaved { texts::ColumnsNotSaved, "欄位設定無法儲存，請確認資料夾可以寫入。" };
constexpr DialogText SystemMark { 61531, "系統" };

// The name is compared on its own, so that a set which was only renamed counts as edited.
bool IsSame(const CQOTitle& a, const CQOTitle& b)
{
    return !(a != b) && a.GetName() == b.GetName();
}

// Columns may have changed in another frame since the dialog was opened: only what was edited in it is taken.
bool SaveEditedSets(
    CQOTitleMgr& titles, const std::vector<CQOTitle>& opened, std::vector<CQOTitle> edited, CWnd* parent)
{
    // A set in neither copy was added elsewhere and is appended; an unedited one takes its present
    // contents; one edited or deleted here keeps that outcome. The searches start anew for each
    // set because push_back may invalidate iterators.
    for (auto& present : titles.GetTitleList()) {
        auto before = std::ranges::find(opened, present.GetID(), &CQOTitle::GetID);
        auto now = std::ranges::find(edited, present.GetID(), &CQOTitle::GetID);
        if (before == opened.end() && now == edited.end())
            edited.push_back(present);
        else if (before != opened.end() && now != edited.end() && IsSame(*before, *now))
            *now = present;
    }
    if (titles.SaveTitleList(edited))
        return true;
    qoShowMessageStr(parent, CString(TitlesNotSaved), MB_OK | MB_ICONERROR);
    return false;
}

}

// m_sets is copied from m_opened, which therefore has to be declared first in the class and stays
// untouched as the base of the merge.
CTitleListDlg::CTitleListDlg(CQOTitleMgr& titles, CWnd* parent)
    : CNamedListDlg(parent)
    , m_titles(titles)
    , m_opened(titles.GetTitleList())
    , m_sets(m_opened)
{
}

BOOL CTitleListDlg::OnInitDialog()
{
    CNamedListDlg::OnInitDialog();
    SetWindowText(CString(WindowTitle));
    PrepareColumns(TitlesCountText, SystemMark);
    GetDlgItem(DefaultButton)->ShowWindow(SW_HIDE);
    ShowTitles(0);
    return TRUE;
}

// Rows follow the order of m_sets, so a selected row serves as the index there.
void CTitleListDlg::ShowTitles(int selected)
{
    m_list.DeleteAllItems();
    for (auto& title : m_sets)
        AddRow(title.GetDispName(), title.GetCount(), title.IsSystemTitle());
    Select(selected);
}

void CTitleListDlg::EnableButtons(int row)
{
    // Rows outside the list count as not own, which disables Up on row 0 and Down on the last.
    // With system sets in rows 0 to 2 and own ones in 3 and 4, row 3 can only go down.
    auto isOwn
        = [this](int index) { return index >= 0 && index < std::ssize(m_sets) && !m_sets[index].IsSystemTitle(); };
    GetDlgItem(EditButton)->EnableWindow(row >= 0);
    GetDlgItem(RenameButton)->EnableWindow(isOwn(row));
    GetDlgItem(DeleteButton)->EnableWindow(isOwn(row));
    // The system's sets stay in front.
    GetDlgItem(UpButton)->EnableWindow(isOwn(row) && isOwn(row - 1));
    GetDlgItem(DownButton)->EnableWindow(isOwn(row) && isOwn(row + 1));
}

// except is the row that may keep its name; -1 matches no row, so every set is compared.
bool CTitleListDlg::IsNameTaken(const CString& name, int except) const
{
    for (int index = 0; auto& title : m_sets) {
        if (index++ != except && title.GetName() == name)
            return true;
    }
    return false;
}

void CTitleListDlg::Create()
{
    // Several may be made before the first is stored.
    auto number = std::atoi(m_titles.NewUserID().Mid(3));
    // The manager's next ID leaves out sets made here: if it gives USR0003 and m_sets holds
    // USR0005, the new set becomes USR0006.
    for (auto& title : m_sets) {
        if (!title.IsSystemTitle())
            number = std::max(number, std::atoi(title.GetID().Mid(3)) + 1);
    }
    CString id;
    id.Format("USR%04d", number);
    CTitleEditDlg dialog(
        m_titles, { id, "", "1,2,48,78,79,52" }, [this](const CString& name) { return IsNameTaken(name, -1); }, this);
    if (qoDoModal(&dialog) != static_cast<int>(IDOK))
        return;
    m_sets.push_back(dialog.GetTitle());
    m_hasChanged = true;
    ShowTitles(static_cast<int>(m_sets.size()));
}

void CTitleListDlg::Edit()
{
    int row = GetSelectedRow(m_list);
    if (row < 0)
        return;
    auto& title = m_sets[row];
    CTitleEditDlg dialog(m_titles, title, [this, row](const CString& name) { return IsNameTaken(name, row); }, this);
    if (qoDoModal(&dialog) != static_cast<int>(IDOK))
        return;
    // Compared before the assignment, which would make both equal; |= keeps earlier changes.
    m_hasChanged |= !IsSame(title, dialog.GetTitle());
    title = dialog.GetTitle();
    ShowTitles(row);
}

void CTitleListDlg::Rename()
{
    int row = GetSelectedRow(m_list);
    if (row < 0)
        return;
    auto& title = m_sets[row];
    auto name = AskForNewName(title.GetName(), [&](const CString& typed) { return IsNameTaken(typed, row); });
    if (!name)
        return;
    title.SetName(*name);
    m_hasChanged = true;
    ShowTitles(row);
}

void CTitleListDlg::Delete()
{
    int row = GetSelectedRow(m_list);
    if (row < 0 || !AskToDelete(m_sets[row].GetName()))
        return;
    m_sets.erase(m_sets.begin() + row);
    m_hasChanged = true;
    ShowTitles(row);
}

void CTitleListDlg::Move(int by)
{
    int row = GetSelectedRow(m_list), other = row + by;
    if (row < 0 || other < 0 || other >= std::ssize(m_sets))
        return;
    std::swap(m_sets[row], m_sets[other]);
    m_hasChanged = true;
    ShowTitles(other);
}

void CTitleListDlg::OnOK()
{
    if (!m_hasChanged || SaveEditedSets(m_titles, m_opened, m_sets, this))
        return CNamedListDlg::OnOK();
    // The dialog stays open with m_sets intact for another try, while Update makes the manager
    // read its sets again, so that the failed ones don't linger in it.
    m_titles.Update(); // he may cancel now
}

// ---- The manager's dialogs --------------------------------------------------------------------------------------

namespace {

// The predicate refers to the caller's vector, which must outlive the dialog that uses it.
auto NameIsTakenBy(const std::vector<CQOTitle>& titles, const CString& except)
{
    return [&titles, except](const CString& name) {
        return std::ranges::any_of(
            titles, [&](auto& title) { return !(title.GetID() == except) && title.GetName() == name; });
    };
}

}

// Returns nonzero only if the set was changed and stored; an unknown ID, a cancel or equal
// contents give 0.
int CQOTitleMgr::DoTitleEditUI(const CString& id, CWnd* parent)
{
    const auto opened = GetTitleList();
    auto titles = opened;
    auto title = std::ranges::find(titles, id, &CQOTitle::GetID);
    if (title == titles.end())
        return 0;
    CTitleEditDlg dialog(*this, *title, NameIsTakenBy(titles, id), parent);
    if (qoDoModal(&dialog) != static_cast<int>(IDOK))
        return 0;
    bool isSame = IsSame(*title, dialog.GetTitle());
    *title = dialog.GetTitle();
    return !isSame && SaveEditedSets(*this, opened, titles, nullptr);
}

int CQOTitleMgr::DoTitleNewUI(CWnd* parent)
{
    const auto opened = GetTitleList();
    CTitleEditDlg dialog(*this, { NewUserID(), "", "1,2,48,78,79,52" }, NameIsTakenBy(opened, ""), parent);
    if (qoDoModal(&dialog) != static_cast<int>(IDOK))
        return 0;
    auto titles = opened;
    titles.push_back(dialog.GetTitle());
    return SaveEditedSets(*this, opened, titles, nullptr);
}

int CQOTitleMgr::DoTitleListUI(CWnd* parent)
{
    CTitleListDlg dialog(*this, parent);
    return qoDoModal(&dialog) == static_cast<int>(IDOK) && dialog.HasChanged();
}
