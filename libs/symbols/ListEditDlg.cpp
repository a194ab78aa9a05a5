/*
 * Edits one symbol list on a copy. The constructor reads the list into m_entries and keeps the
 * same state in m_opened; adding symbols or headings changes only m_entries, which ShowRows
 * displays. Nothing here writes to the manager before OnOK, which adds codes still in the search
 * field, checks the name, merges what others changed meanwhile, and then renames and stores the
 * list.
 */
#include "libs/symbols/SymbolDialogs.h"

#include "libs/controls/ListTexts.h"
#include "libs/files/CheckFileName.h"
#include "libs/program/Common.h"
#include "libs/symbols/SymbolSearch.h"
#include "libs/text/Texts.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/edit.h"

namespace {

constexpr UINT ListEditTemplateId = 523;
constexpr int ListEditSearchEdit = 1121;
constexpr int NameEdit = 1122;
constexpr int ExchangeCombo = 1275;
constexpr char HeadingMark = '#';

constexpr DialogText HeadingText { 61523, "標題" };
constexpr DialogText Unknown { texts::UnknownSymbols, "找不到這些商品代碼: %s" };

bool IsHeading(const CString& entry)
{
    return !entry.IsEmpty() && entry[0] == HeadingMark;
}

}

BEGIN_MESSAGE_MAP(CListEditDlg, CRowsEditDlg)
ON_CONTROL(EN_CHANGE, ListEditSearchEdit, OnSearchChanged)
ON_CONTROL(CBN_SELCHANGE, ExchangeCombo, OnSearchChanged)
ON_BN_CLICKED(AddButton, OnAdd)
ON_BN_CLICKED(SecondAddButton, OnAddHeading)
ON_NOTIFY(NM_DBLCLK, SourceList, OnFinderActivated)
ON_WM_SIZE()
END_MESSAGE_MAP()

CListEditDlg::CListEditDlg(CQOSymbolListMgr& lists, const CString& name, int type, CWnd* parent)
    : CRowsEditDlg(ListEditTemplateId, parent)
    , m_lists(lists)
    , m_name(name)
    , m_type(type)
{
    // A new list comes with an empty name, and both copies stay empty.
    if (CQOSymbolList* list = nullptr; !name.IsEmpty() && m_lists.GetSymbolList(name, list, type))
        m_entries = m_opened = GetPresentEntries(lists, list->entries);
}

BOOL CListEditDlg::OnInitDialog()
{
    SetResize(ListEditSearchEdit, { 0, 0 }, { 0.5, 0 });
    SetResize(ExchangeCombo, { 0.5, 0 }, { 0.5, 0 });
    SetResize(NameEdit, { 0.5, 0 }, { 1, 0 });
    CRowsEditDlg::OnInitDialog();

    m_search.SubclassDlgItem(ListEditSearchEdit, this);
    m_finder.Attach(*this, ListEditSearchEdit, ExchangeCombo, SourceList, *m_lists.GetSymbolTableMgr());
    m_finder.Update();
    PrepareList(m_list, { { list_text::Code, 74 }, { list_text::Name, 110 } });
    SetDlgItemText(NameEdit, m_name);
    SendDlgItemMessage(NameEdit, EM_LIMITTEXT, LongestListName);
    // The service names the cloud lists, so the name can't be changed here.
    SendDlgItemMessage(NameEdit, EM_SETREADONLY, m_type == ListCloud);
    ShowRows(0);
    return TRUE;
}

BOOL CListEditDlg::PreTranslateMessage(MSG* message)
{
    // Enter in the search field adds what is selected below it.
    bool isEnter = message->message == WM_KEYDOWN && message->wParam == VK_RETURN;
    if (isEnter && GetFocus() == GetDlgItem(ListEditSearchEdit)) {
        OnAdd();
        // The text is marked so that the next code typed replaces it. Returning TRUE keeps Enter
        // from pressing the default button, which would close the dialog.
        SendDlgItemMessage(ListEditSearchEdit, EM_SETSEL, 0, -1);
        return TRUE;
    }
    return m_finder.TakeKey(*message) || CRowsEditDlg::PreTranslateMessage(message);
}

void CListEditDlg::OnSize(UINT type, int width, int height)
{
    CRowsEditDlg::OnSize(type, width, height);
    // The finder's list has no window yet if a size message comes before OnInitDialog attaches it.
    if (m_finder.GetList().GetSafeHwnd())
        FillLastColumn(m_finder.GetList());
}

// Each entry, heading or symbol, gets exactly one row, so a row number is also the index into
// m_entries. Add and OnAddHeading rely on that.
void CListEditDlg::ShowRows(int selected)
{
    m_list.SetRedraw(FALSE);
    m_list.DeleteAllItems();
    for (int row = 0; auto& entry : m_entries) {
        if (IsHeading(entry)) {
            m_list.InsertItem(row, "—");
            m_list.SetItemText(row++, 1, entry.Mid(1));
            continue;
        }
        // Zeroed, so a symbol without info shows its code and an empty name.
        RwSymbolInfo info {};
        m_lists.GetSymbolInfo(entry, &info);
        m_list.InsertItem(row, m_lists.GetSymbolTableMgr()->HandleDefaultExchangeSymbol(entry));
        m_list.SetItemText(row++, 1, info.name);
    }
    m_list.SetRedraw(TRUE);
    m_list.Invalidate();
    // An empty list gives -1, no row.
    SelectRow(m_list, std::min(selected, static_cast<int>(m_entries.size()) - 1));
}

// Many codes, or what is marked below the search field. False: something of it is unknown, and stays there.
bool CListEditDlg::Add()
{
    GetDlgItemText(ListEditSearchEdit, m_addedText);
    auto chosen = EnteredSymbols::Read(*m_lists.GetSymbolTableMgr(), m_addedText);
    // Two codes, or anything unknown, show that codes were typed. Otherwise what is marked in the
    // finder counts, even if the text is itself one known code.
    if (chosen.ids.size() < 2 && chosen.unknown.IsEmpty())
        chosen.ids = m_finder.GetSelectedIds();
    // New symbols go below the selected row, or to the top without one. With row 2 selected, two
    // new ones go to rows 3 and 4, and 4 is selected at the end. One that is already listed isn't
    // moved or doubled, only selected if it is the last.
    int at = GetSelectedRow(m_list) + 1;
    int last = at - 1;
    for (auto& id : chosen.ids) {
        if (auto known = std::ranges::find(m_entries, id); known != m_entries.end()) {
            last = static_cast<int>(known - m_entries.begin());
            continue;
        }
        m_entries.insert(m_entries.begin() + at, id);
        last = at++;
    }
    ShowRows(last);
    // If nothing was found to add, the whole text counts as unknown.
    auto unknown = chosen.ids.empty() ? m_addedText : chosen.unknown;
    // Only the unknown part stays in a field that matches nothing. m_addedText takes the same
    // text, so AddTypedCodes doesn't try it again on OK.
    if (m_finder.GetMatchCount() == 0)
        SetDlgItemText(ListEditSearchEdit, m_addedText = unknown);
    if (!unknown.IsEmpty())
        qoShowMessageStr(this, CString(FormatText(CString(Unknown), unknown)), MB_OK | MB_ICONEXCLAMATION);
    return unknown.IsEmpty();
}

void CListEditDlg::OnAddHeading()
{
    auto heading = AskForName(this, CString(HeadingText), "", [](const CString& name) {
        // A comma parts the entries of stored lists.
        return name.IsEmpty() || name.Find(",") >= 0 ? CString(list_text::Name) : CString();
    });
    if (!heading)
        return;
    // A heading goes above the selected row, as it titles what follows, while Add inserts below
    // it.
    int at = std::max(0, GetSelectedRow(m_list));
    m_entries.insert(m_entries.begin() + at, CString(HeadingMark) + *heading);
    ShowRows(at);
}

// Whole codes were typed to be added, also without a press of the button.
bool CListEditDlg::AddTypedCodes()
{
    CString typed;
    GetDlgItemText(ListEditSearchEdit, typed);
    // Text that Add has already dealt with, or that holds no known code, doesn't hold up the OK.
    // Otherwise Add decides, and its false keeps the dialog open.
    return typed == m_addedText || EnteredSymbols::Read(*m_lists.GetSymbolTableMgr(), typed).ids.empty() || Add();
}

// The broker may have brought the list anew meanwhile, and what is missing from it now goes from the user's phone, too.
void CListEditDlg::TakeChangesOfOthers()
{
    CQOSymbolList* list = nullptr;
    if (m_name.IsEmpty() || !m_lists.GetSymbolList(m_name, list, m_type))
        return;
    // The text as it stands just before this dialog stores its own, not as it was on opening.
    m_former = list->GetText();
    auto present = GetPresentEntries(m_lists, list->entries);
    auto isIn = [](auto& entries, auto& entry) { return std::ranges::count(entries, entry) > 0; };
    // Example: opened with A and B, the user added C, and the stored list is now A and D. B goes,
    // C stays as it was never in the opened list, and D is appended: A, C, D. What the user
    // removed doesn't return, because it is in m_opened.
    std::erase_if(m_entries, [&](auto& entry) { return isIn(m_opened, entry) && !isIn(present, entry); });
    for (auto& entry : present) {
        if (!isIn(m_opened, entry) && !isIn(m_entries, entry))
            m_entries.push_back(entry);
    }
}

void CListEditDlg::OnOK()
{
    if (!AddTypedCodes())
        return;
    CString name = m_name; // the service's own may end in a blank
    if (m_type != ListCloud) {
        GetDlgItemText(NameEdit, name);
        name.Trim();
    }
    bool isRenamed = m_name.IsEmpty() || name != m_name; // a new list needs a name, too
    if (isRenamed && !CCheckFileName::IsValidName(this, name))
        return GotoDlgCtrl(GetDlgItem(NameEdit));
    // An unchanged name isn't looked up, since it would find the list itself.
    if (isRenamed && m_lists.CheckValidSymbolList(name, m_type)) {
        qoShowMessageStr(this, CString(list_text::NameIsTaken), MB_OK | MB_ICONEXCLAMATION);
        return GotoDlgCtrl(GetDlgItem(NameEdit));
    }
    // The order counts, too. An unchanged list isn't stored, so changes of others remain as they
    // are.
    m_hasChanged = isRenamed || m_entries != m_opened;
    // Must come before the rename, as it looks the list up by its old name.
    if (m_hasChanged)
        TakeChangesOfOthers();
    // Renamed first, so that the text below replaces this list's instead of making a second list
    // beside the old one.
    if (isRenamed && !m_name.IsEmpty())
        m_lists.RenameSymbolList(m_name, name);
    if (m_hasChanged)
        m_lists.AddSymbolList(name, m_type, name, CQOSymbolList { .entries = m_entries }.GetText());
    m_name = name;
    CRowsEditDlg::OnOK();
}
