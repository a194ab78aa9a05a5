/*
 * Runs the part of a settings page where customers are added to and deleted from a list. Add sends
 * the typed account and password off and returns at once; the answer arrives later as a message to
 * the list window, which hands it to the group if it belongs to the pending request. A nonzero
 * m_request means that a check is under way, and it blocks adding and deleting until
 * EndVerification clears it. Show fills the list from the settings and sets aside accounts that
 * may not be shown, and Write puts both together again.
 */
#include "trade/customers/settings/CustomerGroup.h"

#include "libs/login/QOSProxy.h"
#include "libs/text/Texts.h"
#include "pages/settings/ControlGroups.h"
#include "pages/settings/ModeData.h"
#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/FrameCommands.h"
#include "trade/customers/FollowedAccounts.h"
#include "util/Values.h"

namespace {

enum : int { AccountEdit = 1121, PasswordEdit = 1122, AddButton = 1101, DeleteButton = 1102, List = 1225 };

constexpr int MostAccountCharacters = 7, MostPasswordCharacters = 10;
constexpr DWORD ButtonLook = 16;
constexpr UINT NoAccountText = 57605, ListedText = 50274;

// 0: nothing to say.
UINT GetAnswerText(int answer)
{
    // Covers the case that no verdict could be had; GetVerdictText covers a verdict that turned
    // the customer down.
    switch (answer) {
    case VelNoServer:
        return 50276;
    case VelNoRight:
    case VelRefused:
        return 50308;
    case VelBadReply:
        return 57607;
    case VelUnknown:
        return 57606;
    case VelVerifyError:
        return 50304;
    default:
        return 0;
    }
}

// Gives 0 for a status without a text of its own, and OnVerdict then shows no message.
UINT GetVerdictText(int status)
{
    switch (status) {
    case VelNoAccount:
        return 50300;
    case VelWrongPassword:
        return 50301;
    case VelRefused:
        return 50302;
    case VelLocked:
        return 57604;
    case VelForbidden:
        return 50303;
    default:
        return 0;
    }
}

CString GetText(const CWnd& control)
{
    CString text;
    control.GetWindowText(text);
    return text;
}

}

// ---- The list -----------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CCustomerGroup::CCustomerList, CListCtrl)
ON_WM_DESTROY()
ON_MESSAGE(WM_VEL_NOTIFY, OnVerdict)
ON_NOTIFY_REFLECT(LVN_ITEMCHANGED, OnItemChanged)
END_MESSAGE_MAP()

void CCustomerGroup::CCustomerList::Start()
{
    // Sorting makes the list choose the place of a new row, whatever index Insert passes. With
    // single selection, the first selected row found is the only one.
    ModifyStyle(LVS_TYPEMASK, LVS_LIST | LVS_SINGLESEL | LVS_SHOWSELALWAYS | LVS_SORTASCENDING);
    if (auto* hub = GetSymbolHub())
        hub->AddNotifyWnd(m_hWnd);
}

// Signs off while the window handle still exists, and gives up a pending check, whose answer would
// have no window to go to. The base class comes last.
void CCustomerGroup::CCustomerList::OnDestroy()
{
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    m_group.EndVerification();
    CListCtrl::OnDestroy();
}

LRESULT CCustomerGroup::CCustomerList::OnVerdict(WPARAM answer, LPARAM handle)
{
    // An answer to a request that was given up, by Escape for example, can still arrive; its
    // handle no longer matches and it is ignored.
    if (m_group.IsVerifying() && static_cast<unsigned long>(handle) == m_group.m_request)
        m_group.OnVerdict(static_cast<int>(answer));
    return 0;
}

// ---- The group ----------------------------------------------------------------------------------------------------

void CCustomerGroup::Exchange(CDataExchange* exchange)
{
    // Data exchange can run many times, but the controls are to be attached, and the list signed
    // on for notifications, only once.
    if (m_list.GetSafeHwnd())
        return;
    DDX_Control(exchange, List, m_list);
    DDX_Control(exchange, AccountEdit, m_account);
    DDX_Control(exchange, PasswordEdit, m_password);
    DDX_Control(exchange, AddButton, m_add);
    DDX_Control(exchange, DeleteButton, m_delete);
    m_account.LimitText(MostAccountCharacters);
    m_password.LimitText(MostPasswordCharacters);
    SetButtonImage(m_add, SettingsImage::New, ButtonLook);
    SetButtonImage(m_delete, SettingsImage::Delete, ButtonLook);
    m_list.Start();
}

// Lets the caller go on if nothing is typed or if the input was already refused and not changed
// since. Otherwise it starts a check, or leaves a running one alone, and returns false.
bool CCustomerGroup::CheckChoices()
{
    if (!IsVerifying() && (m_wasRefused || NormalizeInput().IsEmpty()))
        return true;
    Add();
    // If Add could not start, no answer will ever come. Counting that as a refusal lets the next
    // attempt through instead of holding the user here.
    m_wasRefused = !IsVerifying(); // for want of a login, say
    return false;
}

void CCustomerGroup::Show(CModeData& settings)
{
    auto* hub = GetSymbolHub();
    m_list.DeleteAllItems();
    m_hidden.clear();
    for (auto& account : dynamic_cast<FollowedAccounts&>(settings).GetAccounts()) {
        // Without a hub no account can be confirmed, so all go to m_hidden. They are not lost, as
        // Write saves them too.
        if (hub && hub->IsSalesAccountAllowed(account))
            Insert(account);
        else
            m_hidden.push_back(account);
    }
    EnableButtons();
}

// Saves the visible rows, then the hidden accounts that aren't among them. A hidden one may have
// been added by password since: rows 0000012 and 0000345 with 0000345 and 0000777 hidden give
// three accounts, not four.
void CCustomerGroup::Write(CModeData& settings)
{
    std::vector<CString> accounts;
    for (int row = 0; row < m_list.GetItemCount(); ++row)
        accounts.push_back(m_list.GetItemText(row, 0));
    for (auto& account : m_hidden) {
        if (std::ranges::count(accounts, account) == 0)
            accounts.push_back(account);
    }
    dynamic_cast<FollowedAccounts&>(settings).SetAccounts(std::move(accounts));
}

void CCustomerGroup::Insert(const CString& account)
{
    m_list.InsertItem(m_list.GetItemCount(), account);
}

// Has to be called after each change of m_request or of the selection, since both buttons depend
// on them.
void CCustomerGroup::EnableButtons()
{
    Enable(AddButton, !IsVerifying());
    Enable(DeleteButton, !IsVerifying() && m_list.GetNextItem(-1, LVNI_SELECTED) >= 0);
}

void CCustomerGroup::Tell(UINT text)
{
    ShowMessageBoxById(&m_page, text);
}

CString CCustomerGroup::NormalizeInput()
{
    auto typed = GetText(m_account), account = NormalizeAccount(typed);
    // Written back only if it differs, because setting the text raises EN_CHANGE, which OnControl
    // takes for typing and which resets m_wasRefused.
    if (account != typed)
        m_account.SetWindowText(account);
    return account;
}

void CCustomerGroup::OnControl(int id, int notification)
{
    // Changed input deserves a new check, so an earlier refusal no longer counts.
    if (notification == EN_CHANGE && (id == AccountEdit || id == PasswordEdit))
        m_wasRefused = false;
    if (notification != BN_CLICKED)
        return;
    if (id == AddButton)
        Add();
    else if (id == DeleteButton)
        Delete();
}

// True means that the key was used up here. Enter moves from a filled account to an empty
// password, and otherwise starts the check; from the password field it does so even if that is
// empty.
bool CCustomerGroup::TakesKey(const MSG& message)
{
    if (message.message != WM_KEYDOWN || (message.wParam != VK_RETURN && message.wParam != VK_ESCAPE))
        return false;
    if (message.wParam == VK_ESCAPE) {
        // Must be read before EndVerification clears the request. Escape is taken only if there
        // was a check to stop; otherwise it keeps its usual effect.
        bool wasVerifying = IsVerifying();
        EndVerification();
        return wasVerifying;
    }
    auto* focus = CWnd::GetFocus();
    bool isInAccount = focus == &m_account && !NormalizeInput().IsEmpty();
    if (!isInAccount && focus != &m_password)
        return false;
    if (isInAccount && GetText(m_password).IsEmpty())
        m_password.SetFocus();
    else
        Add();
    return true;
}

void CCustomerGroup::Delete()
{
    int row = m_list.GetNextItem(-1, LVNI_SELECTED);
    if (row < 0 || IsVerifying())
        return;
    m_list.DeleteItem(row);
    m_list.SetFocus();
    constexpr UINT Chosen = LVIS_SELECTED | LVIS_FOCUSED;
    // Selects the row that moved up, or the new last one: of three rows, deleting row 2 leaves
    // two, and min(2, 1) selects row 1. An empty list gets no selection.
    if (int count = m_list.GetItemCount())
        m_list.SetItemState(std::min(row, count - 1), Chosen, Chosen);
    EnableButtons();
}

// ---- Verification -------------------------------------------------------------------------------------------------

void CCustomerGroup::Add()
{
    if (IsVerifying())
        return;
    if (!QOSIsLogin())
        return Tell(texts::NeedsLogin);
    if (!IsFeatureAvailable(AlertReportFeature))
        return Tell(texts::NotOffered);
    // Kept apart from the edit control, whose text may change while the answer is awaited; Accept
    // adds this account and no other.
    m_verified = NormalizeInput();
    if (m_verified.IsEmpty())
        return Tell(NoAccountText);
    constexpr int OwnBranch = 0;
    CString branch, second;
    if (auto* hub = GetSymbolHub())
        hub->GetVelInfoText(branch, second, OwnBranch, TRUE);
    VelParamVerify customer {};
    CopyFixed(customer.second, second);
    CopyFixed(customer.bid, branch);
    CopyFixed(customer.account, m_verified);
    CopyFixed(customer.user, GetLoginSetting()->UserID());
    CopyFixed(customer.password, GetText(m_password));
    // Fills in m_request, from which on IsVerifying holds. The buttons are updated after it for
    // that reason.
    VelVerify(&customer, &m_request);
    EnableButtons();
}

// May be called at any time, also from the destructor, when the list window may be gone. The
// request is set to 0 before the release runs, so a second call does nothing.
void CCustomerGroup::EndVerification()
{
    if (!IsVerifying())
        return;
    VelRelease(std::exchange(m_request, 0));
    if (m_list.GetSafeHwnd())
        EnableButtons();
}

void CCustomerGroup::OnVerdict(int answer)
{
    auto* verified = answer == VelAnswered ? VelGetInterfaceVerify(m_request) : nullptr;
    // The status is copied out first, because EndVerification releases the request that the
    // verdict was obtained from.
    int status = verified ? verified->GetVerdict().status : 0;
    // Comes before any message box, which handles messages while it is open: the buttons work
    // again, and a repeated answer finds no request.
    EndVerification();
    m_wasRefused = status != VelAccepted;
    // The page may be destroyed while a message box is open. The guard notices that, and the edit
    // controls are then left alone.
    WindowGuard alive(&m_page);
    if (status == VelAccepted)
        Accept();
    else if (auto text = verified ? GetVerdictText(status) : GetAnswerText(answer))
        Tell(text);
    if (!alive)
        return;
    m_account.SetFocus();
    m_account.SetSel(0, -1);
}

// Both fields are emptied even if the account turns out to be listed already; in that case the
// user is told and no second row is added.
void CCustomerGroup::Accept()
{
    m_account.SetWindowText("");
    m_password.SetWindowText("");
    for (int row = 0; row < m_list.GetItemCount(); ++row) {
        if (m_list.GetItemText(row, 0) == m_verified)
            return Tell(ListedText);
    }
    Insert(m_verified);
}
