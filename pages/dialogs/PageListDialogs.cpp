/*
 * Lets the user pick pages from a tree into an ordered list, either a plain one or one of the
 * auto-play lists with seconds for each page. The vector that Pages() returns is the data, and the
 * list control mirrors it row by row. Adding, removing and moving change the vector and then call
 * ShowPages, which rebuilds the rows and has OnSelected set the buttons. The auto-play dialog
 * works on its own copy of the store and hands it back after a successful save.
 */
#include "pages/dialogs/PageListDialogs.h"

#include "libs/controls/ListTools.h"
#include "libs/program/Common.h"
#include "pages/dialogs/Texts.h"
#include "pages/Doc.h"
#include "pages/PageNoFile.h"
#include "shell/LinkUrl.h"
#include "util/Services.h"

namespace {

constexpr UINT CommonTemplate = 567;
constexpr UINT AutoPlayTemplate = 568;
enum {
    UpButton = 1101,
    DownButton = 1102,
    RemoveButton = 1103,
    AddButton = 1104,
    SaveButton = 1105,
    SecondsEdit = 1121,
    ListedPages = 1225,
    PlayListBox = 1275,
};
constexpr int SecondsColumn = 1;
// Passed to the base class as the limit that OnAdd checks.
constexpr std::size_t MostPlayedPages = 100;

CString FormatSeconds(const PageEntry& page)
{
    return CString(FormatText("%d", page.seconds));
}

// The pages of the menus that have a number.
std::vector<UserFile> ListSystemPages()
{
    std::vector<UserFile> pages;
    auto* numbers = Services().GetPageNoFile();
    if (!numbers)
        return pages;
    // The address goes where a file has its path; OnAdd tells the two apart by the scheme.
    for (auto& [number, entry] : numbers->GetEntries()) {
        if (!CPageNoFile::IsUserNumber(number) && std::string_view(entry.address).starts_with("page://")
            && IsAddressAvailable(entry.address))
            pages.push_back({ entry.address, entry.caption });
    }
    return pages;
}

}

BEGIN_MESSAGE_MAP(CPageListDlg, CDialog)
ON_BN_CLICKED(AddButton, OnAdd)
ON_BN_CLICKED(RemoveButton, OnRemove)
ON_BN_CLICKED(UpButton, OnUp)
ON_BN_CLICKED(DownButton, OnDown)
ON_NOTIFY(TVN_SELCHANGED, CFileTree::ControlId, OnSelectionChanged)
ON_NOTIFY(NM_DBLCLK, CFileTree::ControlId, OnTreeDoubleClick)
ON_NOTIFY(LVN_ITEMCHANGED, ListedPages, OnSelectionChanged)
END_MESSAGE_MAP()

CPageListDlg::CPageListDlg(UINT templateId, CWnd* parent, std::size_t mostPages)
    : CDialog(templateId, parent)
    , m_mostPages(mostPages)
{
}

BOOL CPageListDlg::OnInitDialog()
{
    constexpr UINT ActionStrip = 55;
    constexpr int Side = 16, UpPicture = 3, DownPicture = 4;
    CDialog::OnInitDialog();
    m_up.SubclassDlgItem(UpButton, this);
    m_up.SetBitmap(ActionStrip, Side, Side, UpPicture);
    m_down.SubclassDlgItem(DownButton, this);
    m_down.SetBitmap(ActionStrip, Side, Side, DownPicture);
    m_list.SubclassDlgItem(ListedPages, this);
    m_list.ModifyStyle(0, LVS_SINGLESEL);
    // The tree comes after the list and the buttons: adding its first root selects that root, and
    // the notification runs OnSelected, which uses them.
    m_tree.Attach(this);
    m_tree.AddFolder(UserFolder::Pages());
    return TRUE;
}

void CPageListDlg::ShowPages(int selected)
{
    m_list.DeleteAllItems();
    for (auto& page : Pages())
        m_list.SetItemText(m_list.InsertItem(m_list.GetItemCount(), page.name), SecondsColumn, FormatSeconds(page));
    // After the last of three rows is removed, `selected` is 2 and the count is 2, so row 1 is
    // chosen. An empty list gives -1, which is no row.
    SelectRow(m_list, std::min(selected, m_list.GetItemCount() - 1));
    // Called directly as well, because an empty list has no row whose selection could report a
    // change.
    OnSelected();
}

PageEntry* CPageListDlg::GetSelectedPage()
{
    // The vector can change before the rows do, as when OnListChosen switches to a shorter list,
    // so the row is checked against its size too. The pointer holds until pages are added or
    // removed.
    int row = GetSelectedRow(m_list);
    return row >= 0 && row < std::ssize(Pages()) ? &Pages()[row] : nullptr;
}

void CPageListDlg::OnSelected()
{
    int row = GetSelectedRow(m_list);
    auto* file = m_tree.GetSelectedFile();
    GetDlgItem(AddButton)->EnableWindow(file && !file->isFolder);
    GetDlgItem(RemoveButton)->EnableWindow(row >= 0);
    m_up.EnableWindow(row > 0);
    m_down.EnableWindow(row >= 0 && row + 1 < m_list.GetItemCount());
}

void CPageListDlg::OnAdd()
{
    auto* file = m_tree.GetSelectedFile();
    // A double click in the tree also ends up here, whatever the state of the Add button.
    if (!file || file->isFolder)
        return;
    auto& pages = Pages();
    auto address = HasUrlScheme(file->path) ? file->path : MakePageAddress(file->path);
    auto known = std::ranges::find(pages, address, &PageEntry::address);
    if (known != pages.end() && !AllowsRepeats())
        return ShowPages(static_cast<int>(known - pages.begin()));
    // Checked after the search, so that a full list still leads to a page it already has.
    if (pages.size() >= m_mostPages) {
        qoShowMessage(this, page_text::TooManyPages, MB_ICONEXCLAMATION, m_mostPages);
        return;
    }
    pages.push_back({ address, file->title });
    // The control still has its old count, which is the index of the new page: with 3 rows before,
    // row 3 gets selected.
    ShowPages(m_list.GetItemCount());
}

void CPageListDlg::OnRemove()
{
    int row = GetSelectedRow(m_list);
    if (row < 0)
        return;
    Pages().erase(Pages().begin() + row);
    // The page that followed has moved up into this row, so pressing the button again removes that
    // one.
    ShowPages(row);
}

void CPageListDlg::Move(int by)
{
    int from = GetSelectedRow(m_list), to = from + by;
    // Without a selection `from` is -1, and moving down would make `to` a valid 0; that is why
    // both are checked.
    if (from < 0 || to < 0 || to >= m_list.GetItemCount())
        return;
    // Whole entries change places, so the seconds go along with their page.
    std::iter_swap(Pages().begin() + from, Pages().begin() + to);
    ShowPages(to);
}

// ---- Common pages -------------------------------------------------------------------------------------------------

CPageCommonDlg::CPageCommonDlg(CWnd* parent, std::vector<PageEntry> pages, std::size_t mostPages)
    : CPageListDlg(CommonTemplate, parent, mostPages)
    , m_pages(std::move(pages))
{
}

BOOL CPageCommonDlg::OnInitDialog()
{
    // The base class attaches m_list, so the column and the rows can only come after it.
    CPageListDlg::OnInitDialog();
    PrepareList(m_list, { { { page_text::PageColumn }, 0 } });
    ShowPages(0);
    return TRUE;
}

// ---- Auto-play ----------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CAutoPlayDlg, CPageListDlg)
ON_CONTROL(CBN_SELCHANGE, PlayListBox, OnListChosen)
ON_CONTROL(EN_CHANGE, SecondsEdit, OnSecondsChanged)
ON_BN_CLICKED(SaveButton, OnSave)
END_MESSAGE_MAP()

CAutoPlayDlg::CAutoPlayDlg(CAutoPlayStore& store, int frameIndex, CWnd* parent)
    : CPageListDlg(AutoPlayTemplate, parent, MostPlayedPages)
    , m_store(store)
    , m_edited(store)
    , m_frameIndex(frameIndex)
{
}

BOOL CAutoPlayDlg::OnInitDialog()
{
    constexpr int NameWidth = 170;
    // The seconds box is attached before the base class runs, because filling the tree there calls
    // OnSelected of this class, which enables or disables the box.
    m_seconds.SubclassDlgItem(SecondsEdit, this);
    m_seconds.SetRange(PageEntry::ShortestSeconds, PageEntry::LongestSeconds);
    m_seconds.TakeArrows();
    m_listBox.SubclassDlgItem(PlayListBox, this);
    for (int list = 0; list < CAutoPlayStore::ListCount; ++list) {
        CString title;
        title.Format(page_text::PlayList, list + 1);
        m_listBox.AddString(title);
    }
    // Setting the selection from code sends no CBN_SELCHANGE; the rows come from ShowPages below.
    m_listBox.SetCurSel(m_edited.GetListIndex(m_frameIndex));
    CPageListDlg::OnInitDialog();
    m_tree.AddGroup(GetString(page_text::SystemPages), ListSystemPages());
    PrepareList(m_list, { { { page_text::PageColumn }, NameWidth }, { { page_text::SecondsColumn }, 0 } });
    ShowPages(0);
    return TRUE;
}

void CAutoPlayDlg::OnSelected()
{
    CPageListDlg::OnSelected();
    auto* page = GetSelectedPage();
    m_seconds.EnableWindow(page != nullptr);
    if (page)
        m_seconds.SetValue(page->seconds);
    GetDlgItem(IDOK)->EnableWindow(!Pages().empty());
}

void CAutoPlayDlg::OnListChosen()
{
    // From here on Pages() returns the other list. Changes to the one just left stay in m_edited
    // and are saved with it.
    m_edited.SetListIndex(m_frameIndex, m_listBox.GetCurSel());
    ShowPages(0);
}

void CAutoPlayDlg::OnSecondsChanged()
{
    // The box can report a change while OnInitDialog sets it up, when the list isn't attached yet.
    auto* page = m_list.GetSafeHwnd() ? GetSelectedPage() : nullptr;
    auto seconds = m_seconds.ReadValue();
    if (!page || !seconds)
        return;
    // The page gets a value within the limits while the box keeps what was typed. Only the one
    // cell is updated: ShowPages would go through OnSelected and overwrite the text during typing.
    page->seconds = std::clamp(*seconds, PageEntry::ShortestSeconds, PageEntry::LongestSeconds);
    m_list.SetItemText(GetSelectedRow(m_list), SecondsColumn, FormatSeconds(*page));
}

void CAutoPlayDlg::OnOK()
{
    // An empty list can't be played. OnSave has no such check, so a list can still be emptied and
    // saved.
    if (!Pages().empty())
        SaveAndEnd(IDOK);
}

void CAutoPlayDlg::SaveAndEnd(int result)
{
    // If saving fails, the dialog stays open with the edits and the caller's store is untouched.
    if (!m_edited.Save()) {
        qoShowMessage(this, page_text::PlayListNotSaved, MB_ICONEXCLAMATION);
        return;
    }
    m_store = m_edited;
    EndDialog(result);
}
