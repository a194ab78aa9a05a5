/*
 * Runs two dialogs over the user's ids and accounts, on top of shared helpers that describe grid
 * columns, set up a grid and cut a holder's name out of a display text. The dialog for user ids
 * writes to the store and the service at once, and Fill then rebuilds its grid from them, so there
 * is no step to undo. While a login runs the dialog is busy, and Fill is what makes it idle again.
 * The dialog for the order changes just its own grid and, on OK, leaves the order as text for the
 * caller to fetch.
 */
#include "trade/login/MultiAccountLists.h"

#include "libs/program/Common.h"
#include "libs/tradegrid/ActionCells.h"
#include "services/accounts/AccountMgr.h"
#include "services/accounts/LoginNotices.h"
#include "services/accounts/TradeCertificates.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "trade/login/BusyDialogs.h"
#include "util/ProgramLog.h"

namespace {

// The two templates reuse the same control numbers, so 1101 is Add in one dialog and Up in the
// other.
enum : UINT { SortTemplate = 9766, UsersTemplate = 26040 };
enum : int { AccountsAddButton = 1101, RemoveButton = 1102, UpButton = 1101, DownButton = 1102, Grid = 1152 };

enum : UINT {
    CancelText = 47791,
    Removed = 47799,
    AddText = 47800,
    Added = 47817,
    Exists = 47818,
    IsLocked = 51289,
    SetUpText = 63673,
    TickOne = 63674,
};

// These are positions in a record: Fill must add its cells in this order, as the columns find them
// by item index.
enum { TickColumn, UidColumn, AccountsNameColumn, CertificateColumn };

const ZoltFieldReport UserColumns[] = {
    MakeAccountColumn(TickColumn, 0, 36),
    MakeAccountColumn(UidColumn, 63670, 110),
    MakeAccountColumn(AccountsNameColumn, 63671, 110),
    MakeAccountColumn(CertificateColumn, 0, 48),
};

const ZoltFieldReport OrderColumns[] = { MakeAccountColumn(0, 47805, 300) };

CString FormatString(UINT textId, const CString& uid)
{
    return FormatText(GetString(textId), uid);
}

}

// Columns cannot be sorted, so the rows stay in the order of the records, which the order dialog
// reads back. They are editable as a whole; a cell that must not be changed is closed on its own,
// as Fill does.
ZoltFieldReport MakeAccountColumn(int item, UINT captionId, int width, int alignment)
{
    return { .ColumnClass = RUNTIME_CLASS(CQotReportCol),
        .ItemIndex = item,
        .CaptionID = captionId,
        .Width = width,
        .Sortable = false,
        .Alignment = alignment,
        .Editable = true };
}

void SetUpAccountGrid(CQotReportCtrl& grid, CWnd& dialog, UINT id, std::span<const ZoltFieldReport> columns)
{
    // The grid takes over the place of the template's control, then gets the dialog's font for
    // rows and captions alike.
    grid.ReplacePlaceholder(&dialog, id);
    LOGFONT font;
    dialog.GetFont()->GetLogFont(&font);
    grid.GetPaintManager()->SetTextFont(font);
    grid.GetPaintManager()->SetCaptionFont(font);
    CCustomReportHeader::InitHeader(&grid, columns);
}

// The name ends the display text, behind a hyphen or behind the number of the account.
CString GetHolderName(const AccInfo& account)
{
    CString text = account.dispId;
    // "S-1234567 Lin" first becomes "1234567 Lin"; as that starts with digits, the part behind the
    // last space is taken, "Lin". "S-Lin" gives "Lin" at once. Without a hyphen ReverseFind yields
    // -1, so Mid starts at 0 and keeps the whole text.
    text = text.Mid(text.ReverseFind('-') + 1).Trim();
    bool hasNumber = !text.SpanIncluding("0123456789").IsEmpty();
    return hasNumber ? text.Mid(text.ReverseFind(' ') + 1) : text;
}

// ---- User ids ----

IMPLEMENT_DYNAMIC(CMultiAccSetDlg, CDialog)

BEGIN_MESSAGE_MAP(CMultiAccSetDlg, CDialog)
ON_BN_CLICKED(AccountsAddButton, OnAddAccount)
ON_BN_CLICKED(RemoveButton, OnDeleteAccount)
ON_NOTIFY(QOT_NM_REPORT_BUTTON, Grid, OnCertificate)
END_MESSAGE_MAP()

CMultiAccSetDlg::CMultiAccSetDlg(CAccountMgr& store, CTradeSvcAccount& service, CWnd* parent)
    : CLoginForm(UsersTemplate, parent)
    , m_store(store)
    , m_service(service)
{
}

BOOL CMultiAccSetDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetUpAccountGrid(m_grid, *this, Grid, UserColumns);
    Fill();
    return TRUE;
}

// Shows one row for each stored id, including those the service does not know: these get an empty
// name and no button. Ticks are lost, as the records are made anew.
void CMultiAccSetDlg::Fill()
{
    m_grid.Clear();
    for (int i = 0; i < m_store.GetUIDCount(); ++i) {
        auto& uid = m_store.GetUIDItem(i)->GetUID();
        auto* user = m_service.FindAccount(uid);
        bool hasAccounts = user && !user->GetAccounts().empty();
        // Only the first certificate entry is looked at to decide whether the row gets its button.
        bool signs = user && user->GetCAInfoCount() > 0 && IsCheckRequired(*user->GetCAInfo(0));
        auto* row = m_grid.GetRecords()->Add(new CXTPReportRecord);
        // The id the service itself runs under cannot be ticked, which keeps it from being
        // removed.
        row->AddItem(new CQotRecItemCheck)->SetEditable(uid.CompareNoCase(m_service.UID()) != 0);
        row->AddItem(new CQotBaseRecItemText(uid));
        row->AddItem(new CQotBaseRecItemText(hasAccounts ? GetHolderName(user->GetAccounts().front()) : CString()));
        row->AddItem(new CQotRecItemButtonText(
            signs ? CActionArgs { CTextArgs(RowEdit, GetString(SetUpText)) } : CActionArgs()));
    }
    m_grid.Populate();
    SetIdle(true);
}

// While busy, the Add button stays enabled and becomes the way to cancel. Removal also needs more
// than one stored id, so that the store is not emptied.
void CMultiAccSetDlg::SetIdle(bool isIdle)
{
    m_isIdle = isIdle;
    SetDlgItemText(AccountsAddButton, GetString(isIdle ? AddText : CancelText));
    Enable(IDOK, isIdle);
    Enable(Grid, isIdle);
    Enable(RemoveButton, isIdle && m_store.GetUIDCount() > 1);
}

void CMultiAccSetDlg::Tell(const char* step, const CString& text)
{
    WriteProgramLog(LogInformation, "Multi Account - %s(): %s", step, text);
    qoShowMessageStr(this, text, MB_OK | MB_ICONINFORMATION);
}

// Handles both meanings of the button. The click that cancels arrives while LoginFurtherUID below
// is still running, further up the same call stack.
void CMultiAccSetDlg::OnAddAccount()
{
    constexpr auto LockedCode = "SP000103";
    if (!m_isIdle)
        return AbortTradeRequest();
    if (!HasCredentials(EnterAccountText))
        return;
    // Both values are copied before the boxes are emptied, so the password does not stay on screen
    // during the login.
    auto uid = GetTrimmedText(AccountBox).MakeUpper();
    auto password = GetTrimmedText(PasswordBox);
    SetDlgItemText(AccountBox, "");
    SetDlgItemText(PasswordBox, "");
    auto* known = m_store.FindUIDItem(uid);
    // A stored id without a password may be entered again; the service's own id, or one that has
    // its password, is refused.
    if (known && (uid.CompareNoCase(m_service.UID()) == 0 || !known->GetPassword().IsEmpty()))
        return void(Refuse(FormatString(Exists, uid), AccountBox));
    SetIdle(false);
    bool isAdded = GetMgrGx2()->LoginFurtherUID(m_service.TSID(), uid, password);
    // Or-ed in, so a failed login does not wipe out an earlier success.
    m_isChanged |= isAdded;
    // The dialog may have been destroyed during the login, and everything below needs its window.
    if (!GetSafeHwnd())
        return;
    Fill();
    GetDlgItem(AccountBox)->SetFocus();
    if (isAdded)
        return Tell("OnAddAccount", FormatString(Added, uid));
    // Fetched before the message box opens, as its message loop lets other handlers run.
    bool isRefused = GetMgrGx2()->WasRefused();
    auto reason = GetTradeFailure(LoginFailedText);
    // Find gives -1 when the code is absent; otherwise a second line explains that the id is
    // locked.
    Tell("OnAddAccount", reason.Find(LockedCode) < 0 ? reason : reason + "\r\n" + GetString(IsLocked));
    if (isRefused)
        OpenFailedLoginPage(m_service.TSID(), uid);
}

// Takes one id out of store and service. Defaults that point to its accounts are cleared first,
// while the owner of an account can still be looked up.
void CMultiAccSetDlg::Remove(const CString& uid)
{
    for (auto* kindKey : { "S", "F", "H" }) {
        if (auto* account = m_service.FindAccountRecord(m_store.GetDefAccount(kindKey)); account && uid == account->uid)
            m_store.SetDefAccount(kindKey, "");
    }
    m_store.DelUIDItem(uid);
    m_service.ForgetAfterLogout(uid);
    m_isChanged = true;
    Tell("OnDeleteAccount", FormatString(Removed, uid));
}

void CMultiAccSetDlg::OnDeleteAccount()
{
    // The ids are copied before anything is removed, because each removal shows a message box,
    // during which the dialog may go away.
    std::vector<CString> ticked;
    for (int i = 0; i < m_grid.GetRecords()->GetCount(); ++i) {
        if (auto* row = m_grid.GetRecords()->GetAt(i); row->GetItem(TickColumn)->IsChecked())
            ticked.push_back(row->GetItem(UidColumn)->GetCaption());
    }
    if (ticked.empty())
        return Warn(GetString(TickOne));
    for (auto& uid : ticked)
        Remove(uid);
    if (GetSafeHwnd())
        Fill();
}

void CMultiAccSetDlg::OnCertificate(NMHDR* notice, LRESULT* result)
{
    // The record is read before the certificate dialog opens, which is limited to this row's user
    // id. The expiry notice follows once that dialog has closed.
    auto* row = reinterpret_cast<QOT_NM_REPORTBUTTON*>(notice)->row->GetRecord();
    CCASignCheck check(this);
    check.SetTSID(m_service.TSID());
    check.SetUIDFilter(row->GetItem(UidColumn)->GetCaption());
    *result = TRUE;
    qoDoModal(&check);
    NotifyCertificateExpiry();
}

// Adds what the boxes hold first, which closing would lose.
void CMultiAccSetDlg::OnOK()
{
    if (!m_isIdle)
        return;
    // The dialog stays open in this case. A completed entry empties the boxes, so the next OK
    // closes it.
    if (!GetTrimmedText(AccountBox).IsEmpty())
        return OnAddAccount();
    EndDialog(IDOK);
}

// Cancelling a running login leaves the dialog open; OnAddAccount then carries on with the
// failure. The idle case ends with IDOK, so callers learn of changes from IsChanged.
void CMultiAccSetDlg::OnCancel()
{
    if (m_isIdle)
        EndDialog(IDOK); // there is nothing to take back
    else
        AbortTradeRequest();
}

// ---- The order ----

IMPLEMENT_DYNAMIC(CMultiAccountSortDlg, CDialog)

BEGIN_MESSAGE_MAP(CMultiAccountSortDlg, CDialog)
ON_COMMAND_RANGE(UpButton, DownButton, OnMoveRows)
END_MESSAGE_MAP()

CMultiAccountSortDlg::CMultiAccountSortDlg(CWnd* parent)
    : CLoginForm(SortTemplate, parent)
{
}

BOOL CMultiAccountSortDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetUpListButton(m_upButton, *this, UpButton, PictureUp);
    SetUpListButton(m_downButton, *this, DownButton, PictureDown);
    SetUpAccountGrid(m_grid, *this, Grid, OrderColumns);
    m_grid.EnableRowDrag(TRUE);
    // Each cell carries the account id beside the visible text, which is what OnOK collects.
    for (auto& account : DealMgr()->GetLogins().GetAccounts())
        m_grid.GetRecords()
            ->Add(new CXTPReportRecord)
            ->AddItem(new CReportRecordItemProdID(account.dispId, account.id));
    m_grid.Populate();
    return TRUE;
}

void CMultiAccountSortDlg::OnMoveRows(UINT button)
{
    std::vector<CXTPReportRecord*> selected;
    // Records are remembered instead of rows, as Populate builds the rows anew.
    for (int i = 0; i < m_grid.GetSelectedRows()->GetCount(); ++i)
        selected.push_back(m_grid.GetSelectedRows()->GetAt(i)->GetRecord());
    if (selected.empty())
        return;
    auto* records = m_grid.GetRecords();
    // The target is the index to insert before, counted before the move. With rows 0 to 4 and rows
    // 1 and 2 selected, Up gives 0 and Down gives 2 + 2 = 4, which puts them behind row 3. The
    // limits keep a block at either end in place.
    records->Move(button == UpButton ? std::max(selected.front()->GetIndex() - 1, 0)
                                     : std::min(selected.back()->GetIndex() + 2, records->GetCount()),
        selected);
    m_grid.Populate();
    m_grid.SetFocusedRow(selected.front()->GetIndex());
    m_grid.SelectRows(selected.front()->GetIndex(), selected.back()->GetIndex());
}

void CMultiAccountSortDlg::OnOK()
{
    // With ids A, B and C the result is "A,B,C". The text is appended to, so m_order must be empty
    // before this runs.
    for (int i = 0; i < m_grid.GetRecords()->GetCount(); ++i)
        m_order += (i ? "," : "")
            + static_cast<CReportRecordItemProdID*>(m_grid.GetRecords()->GetAt(i)->GetItem(0))->GetID();
    EndDialog(IDOK);
}
