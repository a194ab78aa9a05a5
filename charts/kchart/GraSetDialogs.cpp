/*
 * Lets the user name, pick and manage the style sets of a chart. The naming and picking dialogs
 * only read the store and leave their result in a member for the caller. The managing dialog works
 * on a copy: names and order change in the copy at once, while the check marks live in the list
 * box until TakeChecks fetches them. Therefore TakeChecks has to run before the sets are reordered
 * or FillList rebuilds the list. OK saves the copy first and hands it to the store after that.
 */
#include "charts/kchart/GraSetDialogs.h"

#include "libs/files/CheckFileName.h"
#include "platform/text/mbcs.h"
#include "shell/AppValues.h"

namespace {

// SelectList and RenameEdit share a number but belong to different dialogs, so they never meet.
// UpButton and DownButton must stay neighbours, as one command range covers both.
constexpr UINT NameTemplate = 25304, ManageTemplate = 25305, SelectTemplate = 25306;
constexpr int NameEdit = 1121, SelectList = 1225, ManageList = 1226, RenameEdit = 1225;
constexpr UINT RenameButton = 1101, DeleteButton = 1102, UpButton = 1103, DownButton = 1104;
constexpr UINT BlankNameText = 63513, LongestNameText = 63514, NameUsedText = 62971, NotSavedText = 44327;
constexpr int LongestNewName = 60, LongestName = 65;
constexpr int CheckBoxWidth = 16, RowPadding = 4, TipDelayMs = 100, WidestTip = 500;

CString GetTrimmedText(const CWnd& edit)
{
    CString text;
    edit.GetWindowText(text);
    return text.Trim();
}

// Tells the user why not.
bool AcceptName(CWnd* dialog, const CString& name, bool isUsed)
{
    // The first check that fails ends it, so a blank name is not also reported as invalid. The
    // caller finds out beforehand whether the name is used, since each dialog looks in a different
    // place.
    if (name.IsEmpty())
        return ShowMessageBoxById(dialog, BlankNameText, MB_ICONEXCLAMATION), false;
    if (!CCheckFileName::IsValidName(dialog, name))
        return false;
    if (isUsed)
        ShowMessageBoxById(dialog, NameUsedText);
    return !isUsed;
}

}

bool SaveStyleSets(const CKChartGraSetMgr& store, CWnd* parent)
{
    bool isSaved = store.Save();
    if (!isSaved)
        ShowMessageBoxById(parent, NotSavedText, MB_ICONERROR);
    return isSaved;
}

// ---- The name of a new set ----------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CAddGraSetDlg, CDialog)
ON_CONTROL(EN_CHANGE, NameEdit, OnNameChanged)
END_MESSAGE_MAP()

CAddGraSetDlg::CAddGraSetDlg(const CKChartGraSetMgr& store, CWnd* parent)
    : CDialog(NameTemplate, parent)
    , m_store(store)
{
}

BOOL CAddGraSetDlg::OnInitDialog()
{
    GetDlgItem(NameEdit)->SendMessage(EM_LIMITTEXT, LongestNewName);
    return CDialog::OnInitDialog();
}

// The edit takes no more than 60, so reaching the limit is the moment to tell the user. A name of
// exactly 60 brings the message as well and can still be accepted.
void CAddGraSetDlg::OnNameChanged()
{
    GetDlgItemText(NameEdit, m_name);
    if (MbLen(m_name) == LongestNewName)
        ShowMessageBoxById(this, LongestNameText, MB_ICONEXCLAMATION);
}

// Reads the edit again to store the trimmed name. OnNameChanged has been filling m_name while the
// user typed, so GetName is not blank after a cancel, and callers have to look at how the dialog
// ended.
void CAddGraSetDlg::OnOK()
{
    m_name = GetTrimmedText(*GetDlgItem(NameEdit));
    if (AcceptName(this, m_name, m_store.HasSet(m_name)))
        CDialog::OnOK();
    else
        GotoDlgCtrl(GetDlgItem(NameEdit)); // gone with a frame that was closed meanwhile
}

// ---- Lists of sets ------------------------------------------------------------------------------------------------

void CGraSetListDlg::CreateTip(CListBox& list)
{
    // If the tip cannot be made, m_tippedList stays null and PreTranslateMessage leaves tips
    // alone.
    if (!m_tip.Create(this, TTS_ALWAYSTIP | TTS_NOPREFIX) || !m_tip.AddTool(&list, ""))
        return;
    m_tippedList = &list;
    m_tip.SetDelayTime(TipDelayMs);
    m_tip.SetMaxTipWidth(WidestTip);
}

BOOL CGraSetListDlg::PreTranslateMessage(MSG* message)
{
    if (m_tippedList && message->message == WM_MOUSEMOVE && message->hwnd == m_tippedList->GetSafeHwnd()) {
        BOOL isOutside = TRUE;
        int item = static_cast<int>(m_tippedList->ItemFromPoint(CPoint(message->lParam), isOutside));
        CString name;
        if (!isOutside)
            m_tippedList->GetText(item, name);
        // The text is replaced only when the mouse comes to another name. Outside the items the
        // name is empty, and so is the tip.
        if (std::exchange(m_tipText, name) != name)
            m_tip.UpdateTipText(name, m_tippedList);
        m_tip.RelayEvent(message);
    }
    return CDialog::PreTranslateMessage(message);
}

BEGIN_MESSAGE_MAP(CKChartSelGraDlg, CDialog)
ON_CONTROL(LBN_DBLCLK, SelectList, OnOK)
END_MESSAGE_MAP()

CKChartSelGraDlg::CKChartSelGraDlg(const CKChartGraSetMgr& store, CWnd* parent)
    : CGraSetListDlg(SelectTemplate, parent)
    , m_store(store)
{
}

BOOL CKChartSelGraDlg::OnInitDialog()
{
    m_list.SubclassDlgItem(SelectList, this);
    // Position -1 appends without sorting, so the index of an item is also the index of its set.
    for (auto& set : m_store.sets)
        m_list.InsertString(-1, set.name);
    m_list.SetCurSel(0);
    CreateTip(m_list);
    return CDialog::OnInitDialog();
}

void CKChartSelGraDlg::OnOK()
{
    // Also reached by a double click. GetCurSel gives -1 without a selection, the same value that
    // m_selection keeps after a cancel.
    m_selection = m_list.GetCurSel();
    CDialog::OnOK();
}

// ---- Managing them ------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CKChartGraSetDlg, CDialog)
ON_COMMAND(RenameButton, OnRename)
ON_COMMAND(DeleteButton, OnDelete)
ON_COMMAND_RANGE(UpButton, DownButton, OnMove)
ON_CONTROL(LBN_SELCHANGE, ManageList, UpdateButtons)
END_MESSAGE_MAP()

CKChartGraSetDlg::CKChartGraSetDlg(CKChartGraSetMgr& store, CWnd* parent)
    : CGraSetListDlg(ManageTemplate, parent)
    , m_store(store)
    , m_edited(store)
{
}

BOOL CKChartGraSetDlg::OnInitDialog()
{
    m_list.SubclassDlgItem(ManageList, this);
    // The rename edit will lie over the list as its sibling. With this style on both, neither
    // paints over the other.
    m_list.ModifyStyle(0, WS_CLIPSIBLINGS);
    m_list.SetItemHeight(0, static_cast<UINT>(m_list.GetItemHeight(0) + RowPadding));
    m_edit.Create(WS_CHILD | WS_BORDER | WS_CLIPSIBLINGS | ES_AUTOHSCROLL, CRect(), this, RenameEdit);
    m_edit.SetFont(GetFont());
    m_edit.SendMessage(EM_LIMITTEXT, LongestName);
    FillList(0);
    CreateTip(m_list);
    return CDialog::OnInitDialog();
}

// Relies on the list having one row per set in the same order, so call it before m_edited.sets is
// changed in number or order.
void CKChartGraSetDlg::TakeChecks()
{
    for (int item = 0; auto& set : m_edited.sets)
        set.isChecked = m_list.GetCheck(item++) != 0;
}

void CKChartGraSetDlg::FillList(int selection)
{
    // Emptying the list loses the scroll position and the check marks; the first is kept here, the
    // second come from the sets.
    int top = m_list.GetTopIndex();
    m_list.ResetContent();
    for (auto& set : m_edited.sets)
        m_list.SetCheck(m_list.InsertString(-1, set.name), set.isChecked);
    m_list.SetTopIndex(top);
    m_list.SetCurSel(selection);
    // Selecting by code sends no LBN_SELCHANGE, so the buttons are updated by hand.
    UpdateButtons();
}

// With three sets and the first selected, Down is on and Up is off. An empty list gives item -1,
// which turns off all four buttons.
void CKChartGraSetDlg::UpdateButtons()
{
    int item = m_list.GetCurSel(), count = m_list.GetCount();
    GetDlgItem(RenameButton)->EnableWindow(item >= 0);
    GetDlgItem(DeleteButton)->EnableWindow(item >= 0);
    GetDlgItem(UpButton)->EnableWindow(item > 0);
    GetDlgItem(DownButton)->EnableWindow(item >= 0 && item < count - 1);
    m_list.EnableWindow(count > 0);
}

void CKChartGraSetDlg::OnRename()
{
    int item = m_list.GetCurSel();
    // A rename still open on another row is finished first. That rebuilds the list and selects the
    // other row, hence the item is read before and selected again after.
    if (item < 0 || !m_edit.GetSafeHwnd() || !CommitEdit())
        return;
    m_list.SetCurSel(item); // scrolls to it
    CRect place;
    m_list.GetItemRect(item, place);
    // Leaves the check box visible, then turns list coordinates into those of the dialog, the
    // parent of the edit.
    place.left += CheckBoxWidth;
    m_list.MapWindowPoints(this, place);
    m_renamed = item;
    m_edit.SetWindowText(m_edited.sets[item].name);
    m_edit.SetWindowPos(&wndTop, place.left, place.top, place.Width(), place.Height(), SWP_SHOWWINDOW);
    m_edit.SetFocus();
    m_edit.SetSel(0, -1);
}

BOOL CKChartGraSetDlg::PreTranslateMessage(MSG* message)
{
    if (m_renamed < 0)
        return CGraSetListDlg::PreTranslateMessage(message);
    bool isKey = message->message == WM_KEYDOWN;
    // Taken from the dialog, where Return would press OK, Tab would move the focus and Escape
    // would close it. While renaming they end the edit only.
    if (isKey && (message->wParam == VK_RETURN || message->wParam == VK_TAB))
        return CommitEdit(), TRUE;
    if ((isKey && message->wParam == VK_ESCAPE) || message->message == WM_MOUSEWHEEL)
        return CancelEdit(), TRUE;
    bool isPress = message->message == WM_LBUTTONDOWN || message->message == WM_NCLBUTTONDOWN;
    // A press elsewhere first commits the name. If it is accepted, FALSE lets the press go on to
    // its target; if refused, TRUE swallows it. Cancel is exempt, so a bad name cannot keep the
    // user in the dialog.
    if (isPress && message->hwnd != m_edit.GetSafeHwnd() && message->hwnd != GetDlgItem(IDCANCEL)->GetSafeHwnd())
        return !CommitEdit();
    return CGraSetListDlg::PreTranslateMessage(message);
}

// Upper and lower case count as the same. The item being renamed is left out, so "Alpha" may
// become "alpha".
bool CKChartGraSetDlg::IsNameUsed(const CString& name, int exceptItem) const
{
    for (int item = 0; auto& set : m_edited.sets) {
        if (item++ != exceptItem && set.name.CompareNoCase(name) == 0)
            return true;
    }
    return false;
}

bool CKChartGraSetDlg::CommitEdit()
{
    if (m_renamed < 0)
        return true;
    // Kept because CancelEdit sets m_renamed to -1. A refused name puts the old one back into the
    // edit, which stays open; true is also the answer when nothing was being renamed.
    int item = m_renamed;
    auto name = GetTrimmedText(m_edit);
    if (!AcceptName(this, name, IsNameUsed(name, item))) {
        m_edit.SetWindowText(m_edited.sets[item].name);
        m_edit.SetFocus();
        m_edit.SetSel(0, -1);
        return false;
    }
    CancelEdit();
    TakeChecks();
    m_edited.sets[item].name = name;
    FillList(item);
    return true;
}

void CKChartGraSetDlg::CancelEdit()
{
    if (std::exchange(m_renamed, -1) < 0)
        return;
    m_list.SetFocus();
    m_edit.ShowWindow(SW_HIDE);
}

void CKChartGraSetDlg::OnDelete()
{
    int item = m_list.GetCurSel();
    if (item < 0)
        return;
    CancelEdit();
    TakeChecks();
    m_edited.sets.erase(m_edited.sets.begin() + item);
    // The item above gets the selection: deleting item 2 selects 1, deleting item 0 selects the
    // new 0. With no sets left the list is disabled and cannot take the focus, so OK does.
    FillList(std::max(item - 1, 0));
    (m_edited.sets.empty() ? GetDlgItem(IDOK) : &m_list)->SetFocus();
}

void CKChartGraSetDlg::OnMove(UINT button)
{
    int item = m_list.GetCurSel(), other = item + (button == UpButton ? -1 : 1);
    if (item < 0 || other < 0 || other >= m_list.GetCount() || !CommitEdit())
        return;
    // Fetched before the swap so that each mark travels with its set; the selection follows the
    // moved one.
    TakeChecks();
    std::swap(m_edited.sets[item], m_edited.sets[other]);
    FillList(other);
}

void CKChartGraSetDlg::OnOK()
{
    if (!CommitEdit())
        return;
    TakeChecks();
    // The store is changed only after the save has worked. On failure it keeps its old sets and
    // the dialog stays open with the edits.
    if (!SaveStyleSets(m_edited, this))
        return;
    m_store = m_edited;
    CDialog::OnOK();
}
