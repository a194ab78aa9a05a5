#include "trade/login/MultiAccount.h"

#include "libs/files/RegConfig.h"
#include "libs/orders/AccountChoice.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "libs/tradegrid/ActionCells.h"
#include "services/accounts/AccountMgr.h"
#include "services/accounts/TradeSvcAccount.h"
#include "trade/login/MultiAccountLists.h"
#include "util/ProgramLog.h"
#include "util/Services.h"

#include <random>

namespace {

enum : UINT { AccountsTemplate = 9762, VerifyTemplate = 9765 };

enum : int {
    FirstAskedId = 651,
    AddButton = 1101,
    VerifyButton = 1102,
    SortButton = 1103,
    UnhideButton = 1104,
    FirstAskedPassword = 1121,
    MultiAccountGrid = 1152,
};

enum : UINT {
    FailuresSoFar = 47784,
    TooManyFailures = 47785,
    RemoveText = 47807,
    WillLogOut = 47819,
};

enum MultiAccountColumn {
    MultiAccountUidColumn,
    NameColumn,
    DefaultColumn,
    MultiAccountKindColumn,
    AccountColumn,
    HiddenColumn,
    RemoveColumn
};

const ZoltFieldReport Columns[] = {
    MakeAccountColumn(MultiAccountUidColumn, 47801, 96),
    MakeAccountColumn(NameColumn, 47802, 110),
    MakeAccountColumn(DefaultColumn, 47803, 38),
    MakeAccountColumn(MultiAccountKindColumn, 47804, 76),
    MakeAccountColumn(AccountColumn, 47805, 170, AlignLeft),
    MakeAccountColumn(HiddenColumn, 47903, 38),
    MakeAccountColumn(RemoveColumn, 0, 48),
};

struct Kind {
    int number;
    const char* key;
    UINT caption;
    UINT onlyOneText;
    UINT needsOneText;
    const char* logName;
};

constexpr Kind MultiAccountKinds[] = {
    { GX_ACCOUNT_STOCK, "S", 47808, 47810, 47812, "stock" },
    { GX_ACCOUNT_FUTOPT, "F", 47809, 47811, 47813, "futopt" },
    { GX_ACCOUNT_OVERSEAS, "H", 47814, 47815, 47816, "HK" },
};

const Kind* FindKind(int number)
{
    auto found = std::ranges::find(MultiAccountKinds, number, &Kind::number);
    return found == std::end(MultiAccountKinds) ? nullptr : found;
}

constexpr auto FailuresName = "MultiAccountError"; // in a row, also over several runs

void StoreFailures(int count)
{
    if (auto* settings = Services().GetRegConfig())
        settings->Save("Settings", FailuresName, count);
}

}

struct CMultiAccount::Row : CXTPReportRecord {
    bool IsTicked(MultiAccountColumn column) const { return GetItem(column)->IsChecked(); }

    CString uid;
    CString account;
    int kind = GX_ACCOUNT_NONE;
};

IMPLEMENT_DYNAMIC(CMultiAccount, CDialog)

BEGIN_MESSAGE_MAP(CMultiAccount, CDialog)
ON_NOTIFY(QOT_NM_REPORT_BUTTON, MultiAccountGrid, OnRemove)
ON_BN_CLICKED(AddButton, OnAddButton)
ON_BN_CLICKED(VerifyButton, OnVertifyButton)
ON_BN_CLICKED(SortButton, OnSortButton)
ON_BN_CLICKED(UnhideButton, OnUnhideButton)
END_MESSAGE_MAP()

CMultiAccount::CMultiAccount(CAccountMgr& store, CTradeSvcAccount& service, CWnd* parent)
    : CLoginForm(AccountsTemplate, parent)
    , m_store(store)
    , m_service(service)
{
}

BOOL CMultiAccount::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetUpAccountGrid(m_grid, *this, MultiAccountGrid, Columns);
    // Saving signs the file, so nothing but the verification may save one that waits for it.
    bool needsVerification = m_store.GetCheckError() == CAccountMgr::NoCheckValue && m_store.HasUntrustedUIDs();
    Show(VerifyButton, needsVerification);
    Show(AddButton, !needsVerification);
    for (int id : std::initializer_list<int> { AddButton, SortButton, UnhideButton, IDOK })
        Enable(id, !needsVerification);
    if (!needsVerification)
        m_store.ForgetUntrustedPasswords();
    Fill();
    WriteProgramLog(LogInformation, "Multi Account - OnInitDialog(): CMultiAccount Default Stock %s, FutOpt %s, HK %s",
        m_store.GetDefAccount("S"), m_store.GetDefAccount("F"), m_store.GetDefAccount("H"));
    return TRUE;
}

bool CMultiAccount::IsLoggedIn() const
{
    return m_service.IsLoggedIn(m_service.UID()) != 0;
}

// Those of the main user id first.
std::vector<AccInfo> CMultiAccount::ListAccounts() const
{
    auto accounts = m_service.ListAccounts();
    std::erase_if(accounts, [this](auto& account) {
        return !m_store.FindUIDItem(account.uid) || std::ranges::count(m_removedUids, CString(account.uid)) > 0;
    });
    std::ranges::stable_partition(accounts, [this](auto& account) { return m_service.UID() == account.uid; });
    return accounts;
}

std::vector<CMultiAccount::Row*> CMultiAccount::GetRows()
{
    std::vector<Row*> rows;
    for (int i = 0; i < m_grid.GetRecords()->GetCount(); ++i)
        rows.push_back(static_cast<Row*>(m_grid.GetRecords()->GetAt(i)));
    return rows;
}

CString CMultiAccount::GetShownDefault(int kind) const
{
    auto chosen = m_store.GetDefAccount(FindKind(kind)->key);
    auto accounts = ListAccounts();
    auto first = std::ranges::find(accounts, kind, &AccInfo::kind);
    return chosen.IsEmpty() && first != accounts.end() ? CString(first->id) : chosen;
}

void CMultiAccount::Fill()
{
    m_grid.Clear();
    CString uidAbove;
    for (auto& account : ListAccounts()) {
        auto* row = new Row;
        row->uid = account.uid;
        row->account = account.id;
        row->kind = account.kind;
        auto* kind = FindKind(account.kind);
        bool isFirst = std::exchange(uidAbove, row->uid) != row->uid;
        bool isFurther = row->uid != m_service.UID();
        row->AddItem(new CQotBaseRecItemText(isFirst ? row->uid : CString()));
        row->AddItem(new CQotBaseRecItemText(isFirst ? GetHolderName(account) : CString()));
        row->AddItem(new CQotRecItemCheck(kind && GetShownDefault(kind->number) == account.id))->SetEditable(!!kind);
        row->AddItem(new CQotBaseRecItemText(kind ? GetString(kind->caption) : CString()));
        row->AddItem(new CQotBaseRecItemText(row->account));
        row->AddItem(new CQotRecItemCheck(m_store.FindUIDItem(row->uid)->IsAccountHidden(account.id, account.kind)))
            ->SetEditable(isFurther);
        row->AddItem(new CQotRecItemButtonText(
            isFirst && isFurther ? CActionArgs { CTextArgs(RowDelete, GetString(RemoveText)) } : CActionArgs()));
        m_grid.GetRecords()->Add(row);
    }
    m_grid.Populate();
}

void CMultiAccount::OnRemove(NMHDR* notice, LRESULT* result)
{
    auto uid = static_cast<Row*>(reinterpret_cast<QOT_NM_REPORTBUTTON*>(notice)->row->GetRecord())->uid;
    m_removedUids.push_back(uid);
    for (auto* row : GetRows()) {
        if (row->uid == uid)
            m_grid.GetRecords()->RemoveRecord(row);
    }
    m_grid.Populate();
    *result = TRUE;
}

// Its user id couldn't log in, so that no row stands for it.
bool CMultiAccount::IsDefaultAway(const CString& kindKey) const
{
    auto account = m_store.GetDefAccount(kindKey);
    return !account.IsEmpty() && !m_service.FindAccountRecord(account);
}

bool CMultiAccount::HasOneDefaultOfEachKind()
{
    auto rows = GetRows();
    for (auto& kind : MultiAccountKinds) {
        auto ticks = std::ranges::count_if(
            rows, [&](auto* row) { return row->kind == kind.number && row->IsTicked(DefaultColumn); });
        if (ticks != 1 && std::ranges::count(rows, kind.number, &Row::kind) > 0 && (ticks || !IsDefaultAway(kind.key)))
            return Refuse(GetString(ticks > 1 ? kind.onlyOneText : kind.needsOneText), MultiAccountGrid);
    }
    return true;
}

void CMultiAccount::TakeRows()
{
    m_isChanged |= !m_removedUids.empty();
    for (auto& uid : std::exchange(m_removedUids, {})) {
        m_store.DelUIDItem(uid);
        m_service.ForgetAfterLogout(uid);
        WriteProgramLog(LogInformation, "Multi Account - OnOK(): CMultiAccount Delete UID %s", uid);
    }
    auto rows = GetRows();
    std::erase_if(rows, [this](auto* row) { return !m_store.FindUIDItem(row->uid); }); // removed meanwhile
    for (auto& kind : MultiAccountKinds) {
        auto ticked = std::ranges::find_if(
            rows, [&](auto* row) { return row->kind == kind.number && row->IsTicked(DefaultColumn); });
        auto account = ticked == rows.end() ? CString() : (*ticked)->account;
        if (account == m_store.GetDefAccount(kind.key) || (account.IsEmpty() && IsDefaultAway(kind.key)))
            continue;
        WriteProgramLog(
            LogInformation, "Multi Account - OnOK(): CMultiAccount Default %s acc change to %s", kind.logName, account);
        bool isChosen = account != GetShownDefault(kind.number);
        m_isChanged |= isChosen;
        m_store.SetDefAccount(kind.key, account);
        if (isChosen && ticked != rows.end())
            AccountChoice::TakeDefault(m_service.TSID(), (*ticked)->uid, kind.number);
    }
    for (auto* row : rows)
        m_isChanged |= m_store.FindUIDItem(row->uid)->HideAccount(row->account, row->kind, row->IsTicked(HiddenColumn));
}

void CMultiAccount::OnOK()
{
    if (m_store.HasUntrustedUIDs() || !HasOneDefaultOfEachKind())
        return;
    TakeRows();
    if (!m_isChanged && IsLoggedIn())
        return EndDialog(IDOK);
    WriteProgramLog(LogInformation, "Multi Account - OnOK(): CMultiAccount Save update info. Logout.");
    SaveAndEnd();
}

void CMultiAccount::SaveAndEnd()
{
    constexpr UINT NotSaved = 37964;
    if (!m_store.Save())
        return Warn(GetString(IsLoggedIn() ? NotSaved : texts::PleaseLogIn));
    qoShowMessage(this, WillLogOut, MB_OK | MB_ICONINFORMATION);
    EndForNewLogin();
}

void CMultiAccount::EndForNewLogin()
{
    m_needsNewLogin = true;
    EndDialog(IDOK);
}

// This button and the next two end with a new login, for which they take along what is ticked.
void CMultiAccount::OnAddButton()
{
    if (!HasOneDefaultOfEachKind())
        return;
    CMultiAccSetDlg dialog(m_store, m_service, this);
    qoDoModal(&dialog);
    if (!GetSafeHwnd() || !dialog.IsChanged())
        return;
    TakeRows();
    m_isChanged = true;
    Fill();
    OnOK();
}

void CMultiAccount::OnVertifyButton()
{
    CMultiAccountVertify dialog(m_store, this);
    if (qoDoModal(&dialog) != IDOK)
        return;
    WriteProgramLog(LogInformation, "Multi Account - OnVertifyButton(): CMultiAccount Vertify %s. Logout.",
        dialog.IsVerified() ? "success" : "fail. Delete XML File");
    if (dialog.IsVerified()) {
        m_store.TrustUIDs();
        return SaveAndEnd();
    }
    m_store.DeleteFile();
    EndForNewLogin();
}

void CMultiAccount::OnSortButton()
{
    if (!HasOneDefaultOfEachKind())
        return;
    CMultiAccountSortDlg dialog(this);
    if (qoDoModal(&dialog) != IDOK)
        return;
    TakeRows();
    m_store.SetAccountSort(dialog.GetOrder());
    SaveAndEnd();
}

void CMultiAccount::OnUnhideButton()
{
    if (!HasOneDefaultOfEachKind())
        return;
    TakeRows();
    m_store.UnhideAll();
    SaveAndEnd();
}

// ---- Verification ----

IMPLEMENT_DYNAMIC(CMultiAccountVertify, CDialog)

CMultiAccountVertify::CMultiAccountVertify(const CAccountMgr& store, CWnd* parent)
    : CLoginForm(VerifyTemplate, parent)
    , m_store(store)
{
    constexpr int MostAsked = 3;
    std::vector<CString> further;
    for (int i = 1; i < store.GetLoadedUIDCount(); ++i)
        further.push_back(store.GetLoadedUIDItem(i)->GetUID());
    std::ranges::sample(further, std::back_inserter(m_askedUids), MostAsked, std::mt19937(std::random_device()()));
}

BOOL CMultiAccountVertify::OnInitDialog()
{
    CDialog::OnInitDialog();
    for (int row = 0; auto& uid : m_askedUids) {
        SetDlgItemText(FirstAskedId + row, uid);
        Show(FirstAskedId + row, true);
        Show(FirstAskedPassword + row++, true);
    }
    return TRUE;
}

void CMultiAccountVertify::OnOK()
{
    constexpr int MostFailures = 3;
    CString errors;
    for (int row = 0; auto& uid : m_askedUids) {
        auto typed = GetTrimmedText(FirstAskedPassword + row++);
        if (auto* user = m_store.FindUIDItem(uid); !user || typed.IsEmpty() || typed != user->GetPassword())
            errors += uid + " " + GetString(texts::WrongPassword) + "\n";
    }
    m_isVerified = errors.IsEmpty();
    auto* settings = Services().GetRegConfig();
    int failures = m_isVerified ? 0 : 1 + (settings ? settings->Load("Settings", FailuresName, 0) : 0);
    bool isLast = failures >= MostFailures;
    StoreFailures(isLast ? 0 : failures);
    if (!m_isVerified) {
        WriteProgramLog(
            LogInformation, "Multi Account - OnOK(): CMultiAccountVertify Vertify fail count %d.", failures);
        errors.AppendFormat(GetString(isLast ? TooManyFailures : FailuresSoFar), failures);
        Refuse(errors, FirstAskedPassword);
    }
    if (m_isVerified || isLast)
        EndDialog(IDOK);
}
