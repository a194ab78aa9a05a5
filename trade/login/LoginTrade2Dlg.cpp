/*
 * Logs the user in to a broker's trade service and, in trade login mode, to the quote service
 * after it. OnInitDialog fits the form to the configuration passed to SetTradeService and restores
 * the remembered input. OnOK checks and stores the input and starts BeginTradeLogin, which either
 * finishes directly or waits for WM_QOS_NOTIFY. Both ways log in further accounts and query
 * channel permissions before FinishLogin. These steps can let messages run, so GoesOn and
 * GetSafeHwnd are asked again between them; GiveUp sets the flag that stops the rest.
 */
#include "trade/login/LoginTrade2Dlg.h"

#include "libs/files/RegConfig.h"
#include "libs/login/QOSObj.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "libs/web/QocUtil.h"
#include "platform/ctl/button.h"
#include "platform/ctl/static.h"
#include "platform/net/proxy.h"
#include "platform/xml/dom.h"
#include "services/accounts/AccountMgr.h"
#include "services/accounts/LoginNotices.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/MgrGx2.h"
#include "services/MgrQos.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "services/StockMgr.h"
#include "shell/FrameMessages.h"
#include "trade/login/ChannelPermits.h"
#include "trade/login/LoginDialogs.h"
#include "trade/login/NetworkSettingDlg.h"
#include "ui/EnvironmentalTesting.h"
#include "util/DialogParts.h"
#include "util/ProgramLog.h"
#include "util/Refresher.h"
#include "util/Services.h"

namespace {

constexpr UINT TradeLoginTemplateId = 372;

// Radios, boxes and labels of the login kinds are numbered consecutively, and PlaceOf gives the
// offset. The third kind has radio 6521, box 6525 and label 6529.
enum : int {
    KindsLabel = 1151,
    PasswordLink = 1153,
    CertificateLink = 1155,
    OpenAccountLink = 1157,
    RememberAccount = 1198,
    FuturesToo = 1199,
    RememberPassword = 1200,
    MultiMarket = 1201,
    Simulation = 1202,
    FirstRadio = 6519,
    LastRadio = 6522,
    IDBox = 6523,
    FirstLabel = 6527,
    BranchLabel = 6531,
    Branches = 6532,
    Password = 6534,
    Progress = 6535,
    BrokerPicture = 6537,
    CheckEnvironment = 6851,
    TradeLoginNetworkSettings = 6900,
    FirstPage = 9610,
};

enum : UINT {
    BadBrokerConfiguration = 37059,
    ChooseBranch = 37091,
    CapsLockTitle = 38981,
    CapsLockText = 38982,
    FirstMultiMarketLine = 52682,
    FurtherFailed = 59397,
    FurtherRemoved = 59398,
    DefaultsCleared = 59399,
};

// Radio, account box and label of a kind follow those of the first.
constexpr int Kinds[] = { LoginByPersonId, LoginByStockAccount, LoginByFutureAccount, LoginByOther };

int PlaceOf(int kind)
{
    // A kind that isn't in the table yields 4, one past the last place; RestoreChoices tests for
    // that before it uses a stored kind.
    return static_cast<int>(std::ranges::find(Kinds, kind) - Kinds);
}

enum SimSetting { NeverSimulated = 4, AlwaysSimulated = 8, MaySimulate = 16, MaySimulateElseBarred = 32 };

// AlwaysSimulated gives 2 whatever the tick says. A tick gives 2 only for the two settings that
// offer it. Without it MaySimulate gives 0 and MaySimulateElseBarred 1, the same as
// NeverSimulated; an unknown setting gives 0.
int GetSimulationType(int setting, bool isTicked)
{
    constexpr int Off = 0, Barred = 1, On = 2;
    if (setting == AlwaysSimulated || (isTicked && (setting == MaySimulate || setting == MaySimulateElseBarred)))
        return On;
    return setting == NeverSimulated || setting == MaySimulateElseBarred ? Barred : Off;
}

bool IsLink(int id)
{
    return id == PasswordLink || id == CertificateLink || id == OpenAccountLink;
}

// Positions count from 0, so the fourth to seventh characters are masked: "ABCDEFGHIJ" shows as
// "ABC****HIJ".
constexpr int FirstMasked = 3, MaskedCount = 4;

// The characters that are still masked in what was typed are those of the id. Empty when some of them are gone.
CString UnmaskID(const CString& typed, const CString& id)
{
    // Text without an asterisk was typed in full and needs nothing from the stored id.
    if (typed.Find('*') < 0)
        return typed;
    auto mask = MaskID(id).Mid(FirstMasked, MaskedCount);
    // An id of up to three characters has no masked part, so an asterisk in the text can't be
    // resolved. Nor can it when one of the four was deleted: "ABC***HIJ" has no "****" and gives
    // an empty result.
    int start = mask.IsEmpty() ? -1 : typed.Find(mask);
    if (start < 0)
        return {};
    // What stands around the mask may have been edited. For the id "ABCDEFGHIJ" the text
    // "XABC****HIJ" has its mask at 4 and becomes "XABCDEFGHIJ".
    auto whole = typed.Left(start) + id.Mid(FirstMasked, MaskedCount) + typed.Mid(start + mask.GetLength());
    // An asterisk left over was never part of the mask, as with five in a row, so the text is
    // refused as a whole.
    return whole.Find('*') < 0 ? whole : CString();
}

constexpr COLORREF LinkColor = RGB(0, 92, 197);
constexpr int FirstPageView = 20002;
constexpr int PageHeight = 230;

}

CString MaskID(CString id)
{
    // Short ids are masked as far as they reach: "ABCDE" becomes "ABC**", and "ABC" stays
    // readable.
    for (int i = FirstMasked; i < FirstMasked + MaskedCount && i < id.GetLength(); ++i)
        id.SetAt(i, '*');
    return id;
}

IMPLEMENT_DYNAMIC(CLoginTrade2Dlg, CXTResizeDialog)

BEGIN_MESSAGE_MAP(CLoginTrade2Dlg, CXTResizeDialog)
ON_COMMAND_RANGE(FirstRadio, LastRadio, OnLoginKind)
ON_BN_CLICKED(RememberAccount, OnRememberAccount)
ON_BN_CLICKED(RememberPassword, OnRememberPassword)
ON_BN_CLICKED(MultiMarket, OnMultiMarket)
ON_BN_CLICKED(CheckEnvironment, OnCheckEnvironment)
ON_BN_CLICKED(TradeLoginNetworkSettings, OnNetworkSettings)
ON_CONTROL(EN_CHANGE, IDBox, OnAccountChange)
ON_CONTROL(EN_CHANGE, IDBox + 1, OnAccountChange)
ON_CONTROL(EN_CHANGE, IDBox + 2, OnAccountChange)
ON_CONTROL(EN_CHANGE, IDBox + 3, OnAccountChange)
ON_COMMAND_RANGE(PasswordLink, OpenAccountLink, OnLink)
ON_COMMAND_RANGE(BrokerPicture, BrokerPicture, OnLink)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginServiceNotify)
ON_MESSAGE(WM_REFRESHER, OnSystemRefreshResult)
ON_WM_MOVE()
ON_WM_SETCURSOR()
ON_WM_CTLCOLOR()
ON_WM_DESTROY()
END_MESSAGE_MAP()

CLoginTrade2Dlg::CLoginTrade2Dlg(CWnd* parent)
    : CXTResizeDialog(TradeLoginTemplateId, parent)
    , m_manager(*GetMgrGx2())
{
}

// Has to be called before the dialog runs. OnInitDialog closes it with IDCANCEL for a negative
// index or without a configuration.
void CLoginTrade2Dlg::SetTradeService(int index, ITSConfig* config)
{
    m_index = index;
    m_config = config;
}

// ---- The form -----------------------------------------------------------------------------------------------------

void CLoginTrade2Dlg::DoDataExchange(CDataExchange* exchange)
{
    CXTResizeDialog::DoDataExchange(exchange);
    DDX_Control(exchange, Progress, m_progress);
    DDX_Control(exchange, Password, m_password);
    DDX_Control(exchange, Branches, m_branches);
}

BOOL CLoginTrade2Dlg::OnInitDialog()
{
    CXTResizeDialog::OnInitDialog();
    SetProgramIcon(*this);
    for (int id : { PasswordLink, CertificateLink, OpenAccountLink, BrokerPicture })
        GetDlgItem(id)->ModifyStyle(0, SS_NOTIFY);
    m_password.SetBalloonText(GetString(CapsLockTitle), GetString(CapsLockText));
    bool isKnown = m_index >= 0 && LoadBrokerInfo();
    // The warning is for a broker that was named but can't be used; a negative index closes the
    // dialog silently.
    if (!isKnown && m_index >= 0)
        qoShowMessage(this, BadBrokerConfiguration, MB_OK | MB_ICONWARNING);
    if (!isKnown || !ApplyAllowedLoginKinds()) {
        EndDialog(IDCANCEL);
        return FALSE;
    }
    // The order counts: LoadBrokerInfo has filled the branch box that RestoreChoices selects in,
    // and FocusFirstEmpty needs the restored accounts to find the box that is still empty.
    RestoreChoices();
    ArrangeBanner();
    ReadSimSetting();
    FocusFirstEmpty();
    return FALSE;
}

bool CLoginTrade2Dlg::LoadBrokerInfo()
{
    // A broker without a code is accepted only in trade login mode, where the title doesn't name
    // the broker either.
    if (!m_config || (!IsTradeLoginMode() && m_config->broker.code.IsEmpty()))
        return false;
    CString caption;
    GetWindowText(caption);
    // Outside trade login mode the caption from the template serves as the format that takes the
    // broker's name.
    SetWindowText(
        IsTradeLoginMode() ? GetString(ProgramTitleText) : CString(FormatText(caption, m_config->broker.name)));
    if (auto picture = GxLoadBitmap(m_manager.GetTSID(m_index))) {
        // The static control shows the bitmap without owning it, so m_picture keeps the handle for
        // as long as it is displayed.
        m_picture.Attach(picture);
        static_cast<CStatic*>(GetDlgItem(BrokerPicture))->SetBitmap(picture);
    }
    for (std::size_t i = 0; i < m_config->branches.size(); ++i) {
        if (auto& branch = m_config->branches[i]; !branch.code.IsEmpty())
            m_branches.SetItemData(m_branches.AddString(branch.name + "-" + branch.code), i);
    }
    m_branches.SetCurSel(0);
    return true;
}

bool CLoginTrade2Dlg::ApplyAllowedLoginKinds()
{
    // Each kind is one bit of loginKinds. The radios and their label appear only when more than
    // one kind is allowed; a single one is simply selected.
    auto isAllowed = [this](int kind) { return (m_config->loginKinds & kind) != 0; };
    bool hasChoice = std::ranges::count_if(Kinds, isAllowed) > 1;
    GetDlgItem(KindsLabel)->ShowWindow(hasChoice ? SW_SHOW : SW_HIDE);
    for (int kind : Kinds) {
        GetDlgItem(FirstRadio + PlaceOf(kind))->EnableWindow(isAllowed(kind));
        GetDlgItem(FirstRadio + PlaceOf(kind))->ShowWindow(hasChoice ? SW_SHOW : SW_HIDE);
    }
    auto first = std::ranges::find_if(Kinds, isAllowed);
    if (first != std::end(Kinds))
        ShowLoginKind(*first);
    // False when the broker allows none of the known kinds, which makes OnInitDialog close the
    // dialog.
    return first != std::end(Kinds);
}

void CLoginTrade2Dlg::ShowLoginKind(int kind)
{
    // Field and label go together, and a hidden field is also disabled. Only the box of the chosen
    // kind remains, with the branches beside it for a stock account.
    auto show = [this](int field, int label, bool isShown) {
        GetDlgItem(field)->EnableWindow(isShown);
        for (int id : { field, label })
            GetDlgItem(id)->ShowWindow(isShown ? SW_SHOW : SW_HIDE);
    };
    CheckRadioButton(FirstRadio, LastRadio, FirstRadio + PlaceOf(kind));
    for (int other : Kinds)
        show(IDBox + PlaceOf(other), FirstLabel + PlaceOf(other), other == kind);
    show(Branches, BranchLabel, kind == LoginByStockAccount);
}

int CLoginTrade2Dlg::GetSelectedKind() const
{
    int radio = GetCheckedRadioButton(FirstRadio, LastRadio);
    // 0 when no radio is checked, which is none of the kinds in the table.
    return radio >= FirstRadio ? Kinds[radio - FirstRadio] : 0;
}

void CLoginTrade2Dlg::ShowID(const CString& id)
{
    // Must be set before the text: SetDlgItemText raises EN_CHANGE at once, and OnAccountChange
    // then unmasks the box with m_realID.
    m_realID = id;
    SetDlgItemText(IDBox, MaskID(id));
}

CString CLoginTrade2Dlg::GetTypedAccount() const
{
    int box = IDBox + PlaceOf(GetSelectedKind());
    // Only the first box, that of the person id, is ever masked. The result is empty when the mask
    // there has been damaged.
    return box == IDBox ? UnmaskID(GetTrimmedText(box), m_realID) : GetTrimmedText(box);
}

// A remembered password isn't tried for anybody else, and his own is kept only if he says so.
void CLoginTrade2Dlg::OnAccountChange()
{
    // Before RestoreChoices has noted an account, whatever the boxes hold counts as remembered, so
    // filling them doesn't clear the password.
    bool isRemembered = m_rememberedAccount.IsEmpty() || GetTypedAccount().CompareNoCase(m_rememberedAccount) == 0;
    // Acts only when the text begins or ceases to match, not on each keystroke.
    if (isRemembered == std::exchange(m_isRemembered, isRemembered))
        return;
    if (!isRemembered) {
        // The tick is noted on leaving the remembered account and comes back when that account is
        // typed again. The password is cleared only if it is still the remembered one; one typed
        // by hand stays.
        m_keepsPassword = IsDlgButtonChecked(RememberPassword) != 0;
        if (GetTrimmedText(Password) == m_rememberedPassword)
            m_password.SetWindowText("");
    }
    CheckDlgButton(RememberPassword, isRemembered && m_keepsPassword);
}

void CLoginTrade2Dlg::RestoreChoices()
{
    auto& setting = *GetLoginSetting();
    auto& trade = setting.Trade;
    for (int kind : Kinds)
        SetDlgItemText(IDBox + PlaceOf(kind), setting.GetAccountText(kind));
    // Replaces what the loop has put into the first box, now masked. The serial is appended to the
    // id; CheckAndStoreInput splits the two again.
    ShowID(trade.TradeRemAcc && !trade.TradePID.IsEmpty() ? trade.TradePID + trade.LoginSerial : CString());
    // A stored password is filled in only when the account is remembered as well.
    bool keepsPassword = trade.TradeRemAcc && trade.TradeKeepPass;
    CheckDlgButton(RememberAccount, trade.TradeRemAcc != 0);
    CheckDlgButton(FuturesToo, trade.TradeFutOptContinue != 0);
    CheckDlgButton(RememberPassword, keepsPassword);
    if (keepsPassword)
        m_password.SetWindowText(setting.TradePassword());
    if (auto* store = Services().GetRegConfig())
        CheckDlgButton(MultiMarket, store->Load("Settings", "UseMultiMarket", 0) != 0);
    // Runs upwards, so the topmost of several rows with the same code wins. If none matches, the
    // first row stays selected from LoadBrokerInfo.
    for (int row = m_branches.GetCount() - 1; row >= 0; --row) {
        if (m_config->branches[m_branches.GetItemData(row)].code == setting.BranchID())
            m_branches.SetCurSel(row);
    }
    // The stored kind is taken only if it is in the table and this broker allows it; otherwise the
    // first allowed kind stays.
    if (int kind = setting.GetLoginKind(); PlaceOf(kind) < std::ssize(Kinds) && m_config->loginKinds & kind)
        ShowLoginKind(kind);
    // Noted last, when the right kind is selected, because GetTypedAccount reads the box of that
    // kind.
    m_rememberedAccount = GetTypedAccount();
    m_rememberedPassword = GetTrimmedText(Password);
}

// The broker's pages, where it has any, stand below the form and below the picture.
void CLoginTrade2Dlg::ArrangeBanner()
{
    CRect client, picture, frame;
    GetClientRect(&client);
    GetWindowRect(&frame);
    GetDlgItem(BrokerPicture)->GetClientRect(&picture);
    // With a form of 600 by 400 and a picture of 200 by 500, the pages end at 730. The first fills
    // 200 to 600 across from 400 down, the second 0 to 200 from 500 down.
    int pictureEnd = std::max(client.bottom, picture.bottom); // without pages the form cuts it off
    int end = pictureEnd + PageHeight;
    const CRect places[]
        = { { picture.right, client.bottom, client.right, end }, { 0, pictureEnd, picture.right, end } };
    for (int i = 0; i < std::ssize(places); ++i) {
        auto* view = m_config->FindViewSetting(FirstPageView + i);
        if (!view || view->text.IsEmpty())
            continue;
        // Computed from the frame measured at the start, so a second page sets the same size again
        // instead of adding to it. In the example above the window grows by 330.
        SetWindowPos(nullptr, 0, 0, frame.Width(), frame.Height() + end - client.bottom, SWP_NOMOVE | SWP_NOZORDER);
        m_pages[i].Create(nullptr, "", WS_CHILD | WS_VISIBLE, places[i], this, static_cast<UINT>(FirstPage + i));
        m_pages[i].SetHtmlUrl(view->text);
    }
}

void CLoginTrade2Dlg::ReadSimSetting()
{
    XmlDocument defaults;
    defaults.LoadText(m_config->GetText("TradeDefault"));
    m_simSetting = defaults.GetRoot().GetAttributeInt("EnableSim");
    bool isOffered = m_simSetting == MaySimulate || m_simSetting == MaySimulateElseBarred;
    GetDlgItem(Simulation)->EnableWindow(isOffered);
    GetDlgItem(Simulation)->ShowWindow(isOffered ? SW_SHOW : SW_HIDE);
    // Ticked for AlwaysSimulated although the box is hidden then, because CheckAndStoreInput takes
    // BookKeeping from the tick.
    CheckDlgButton(Simulation, m_simSetting == AlwaysSimulated);
}

CString CLoginTrade2Dlg::GetTrimmedText(int id) const
{
    CString text;
    GetDlgItemText(id, text);
    return text.Trim();
}

void CLoginTrade2Dlg::FocusFirstEmpty()
{
    int box = IDBox + PlaceOf(GetSelectedKind());
    GotoDlgCtrl(GetDlgItem(GetTrimmedText(box).IsEmpty() ? box : Password)); // what is remembered is typed over
}

bool CLoginTrade2Dlg::Refuse(UINT textId, int field)
{
    qoShowMessage(this, textId, MB_OK | MB_ICONWARNING);
    // The message box lets messages run, and the dialog may have been closed behind it.
    if (GetSafeHwnd())
        GetDlgItem(field)->SetFocus();
    return false;
}

bool CLoginTrade2Dlg::HasCredentials()
{
    int box = IDBox + PlaceOf(GetSelectedKind());
    if (box == IDBox)
        ShowID(GetTypedAccount().MakeUpper());
    if (GetTrimmedText(box).IsEmpty())
        return Refuse(box == IDBox ? texts::EnterId : texts::CredentialsMissing, box);
    return !GetTrimmedText(Password).IsEmpty() || Refuse(texts::EnterPassword, Password);
}

bool CLoginTrade2Dlg::CheckAndStoreInput()
{
    // The input goes straight into the shared setting, from which the login reads it, even before
    // the login has succeeded; OnDestroy calls ReloadTrade if it never does.
    auto& setting = *GetLoginSetting();
    auto& trade = setting.Trade;
    int kind = trade.TradeMethod = GetSelectedKind();
    // The person id comes from m_realID, since its box shows only the masked form.
    auto account = kind == LoginByPersonId ? m_realID : GetTrimmedText(IDBox + PlaceOf(kind));
    if (kind == LoginByPersonId) {
        // The first dash divides id and serial, and the serial keeps it: "ABC-1" gives "ABC" and
        // "-1". Without a dash the serial is empty.
        account = m_realID.SpanExcluding("-");
        trade.LoginSerial = m_realID.Mid(account.GetLength());
    }
    // Catches an id that begins with the dash, which HasCredentials doesn't count as empty.
    if (account.IsEmpty())
        return Refuse(texts::CredentialsMissing, IDBox + PlaceOf(kind));
    setting.SetAccountText(kind, account);
    trade.TradeRemAcc = trade.TradeRemPID = IsDlgButtonChecked(RememberAccount) != 0;
    trade.TradeFutOptContinue = IsDlgButtonChecked(FuturesToo) != 0;
    trade.TradeKeepPass = IsDlgButtonChecked(RememberPassword) != 0;
    trade.BookKeeping = IsDlgButtonChecked(Simulation) != 0;
    setting.TradePassword(GetTrimmedText(Password));
    // Only a stock account belongs to a branch; for the other kinds the input is complete.
    if (kind != LoginByStockAccount)
        return true;
    if (m_branches.GetCurSel() < 0)
        return Refuse(ChooseBranch, Branches);
    setting.BranchID(m_config->branches[m_branches.GetItemData(m_branches.GetCurSel())].code);
    return true;
}

void CLoginTrade2Dlg::AppendProgress(const CString& text)
{
    CQocUtil::Report(&m_progress, text);
}

void CLoginTrade2Dlg::OnLoginKind(UINT id)
{
    ShowLoginKind(Kinds[id - FirstRadio]);
}

// Keeps the two ticks consistent together with OnRememberPassword: a password can't be remembered
// without its account, so clearing this one clears the other, and ticking the password ticks the
// account.
void CLoginTrade2Dlg::OnRememberAccount()
{
    if (!IsDlgButtonChecked(RememberAccount))
        CheckDlgButton(RememberPassword, BST_UNCHECKED);
}

void CLoginTrade2Dlg::OnRememberPassword()
{
    if (IsDlgButtonChecked(RememberPassword))
        CheckDlgButton(RememberAccount, BST_CHECKED);
}

void CLoginTrade2Dlg::OnMultiMarket()
{
    int isOn = IsDlgButtonChecked(MultiMarket) != 0;
    // Saved at the click, not with the login, so the choice holds even if the dialog is then
    // cancelled.
    if (auto* store = Services().GetRegConfig())
        store->Save("Settings", "UseMultiMarket", isOn);
    auto line = [](UINT number) { return GetString(FirstMultiMarketLine + number); };
    if (isOn)
        qoShowMessageStr(this, line(0) + "\n" + line(1) + "\n" + line(2), MB_OK | MB_ICONINFORMATION);
}

void CLoginTrade2Dlg::OnLink(UINT id)
{
    if (id == BrokerPicture)
        OpenBrokerAddress(m_config->homePage);
    else
        OpenBrokerPage(m_manager.GetTSID(m_index),
            id == PasswordLink          ? PasswordPage
                : id == CertificateLink ? CertificatePage
                                        : OpenAccountPage);
}

void CLoginTrade2Dlg::OnNetworkSettings()
{
    EditNetworkSettings(this);
}

void CLoginTrade2Dlg::OnCheckEnvironment()
{
    CEnvironmentalTesting dialog(this);
    dialog.DoModal();
}

void CLoginTrade2Dlg::OnMove(int, int)
{
    Default();
    m_password.HideBalloon();
}

BOOL CLoginTrade2Dlg::OnSetCursor(CWnd* window, UINT hit, UINT message)
{
    int id = window ? window->GetDlgCtrlID() : 0;
    if (!IsLink(id) && id != BrokerPicture)
        return CXTResizeDialog::OnSetCursor(window, hit, message);
    SetCursor(LoadCursor(IDC_HAND));
    // TRUE ends the processing; the default handling would put the arrow back.
    return TRUE;
}

HBRUSH CLoginTrade2Dlg::OnCtlColor(CDC* dc, CWnd* control, UINT kind)
{
    auto brush = CXTResizeDialog::OnCtlColor(dc, control, kind);
    if (control && IsLink(control->GetDlgCtrlID()))
        dc->SetTextColor(LinkColor);
    return brush;
}

void CLoginTrade2Dlg::OnDestroy()
{
    if (m_isBusy && !m_isFinished) // closed from outside: nobody would take the answer
        GiveUp({});
    // Until FinishLogin has run, the setting may hold input of an attempt that failed or was given
    // up.
    if (!m_isFinished)
        GetLoginSetting()->ReloadTrade();
    CXTResizeDialog::OnDestroy();
}

// ---- The sequence -------------------------------------------------------------------------------------------------

// The login button stays enabled: while a login runs it gives that up.
void CLoginTrade2Dlg::SetBusy(bool isIdle)
{
    m_isBusy = !isIdle;
    SetDlgItemText(IDOK, GetString(isIdle ? texts::LogIn : texts::GiveUp));
    for (int id : { int(IDCANCEL), int(TradeLoginNetworkSettings), int(CheckEnvironment) })
        GetDlgItem(id)->EnableWindow(isIdle);
    m_manager.SetTradeConnState(m_index, isIdle ? CMgrGx2::Idle : CMgrGx2::LoggingIn);
}

void CLoginTrade2Dlg::OnOK()
{
    // Asked before m_isBusy, so that the second click of a double click doesn't abort the login
    // the first has started.
    if (m_press.IsSecond())
        return;
    if (m_isBusy)
        return AbortLogin();
    if (m_isFinished || !HasCredentials())
        return;
    CDealMgr::bDelayQuery = 1;
    // GiveUp leaves the first flag set. Without this reset, GoesOn would stop the new attempt and
    // the answer of the quote service would be ignored.
    m_ignoresNotifications = m_isAccepted = false;
    // The simulation type has to be in place before the login begins, and the trade service object
    // takes it over from DealMgr.
    DealMgr()->SetTradeSimType(GetSimulationType(m_simSetting, IsDlgButtonChecked(Simulation)));
    m_manager.GetTSObject(m_index)->SetSimulation(DealMgr()->IsTradeSimType());
    if (CheckAndStoreInput())
        BeginTradeLogin();
    else if (GetSafeHwnd())
        AppendProgress(GetString(texts::LoginFailed));
}

void CLoginTrade2Dlg::OnCancel()
{
    if (m_isBusy)
        AbortLogin();
    else
        CXTResizeDialog::OnCancel();
}

void CLoginTrade2Dlg::BeginTradeLogin()
{
    SetBusy(false);
    AppendProgress(GetString(texts::CheckingCredentials));
    AllowProxyPasswords();
    // Returns with the trade login decided, but the user can give up or close the dialog
    // meanwhile; hence the test of the window before anything else is touched.
    bool isLoggedIn = m_manager.HandleConn(m_index);
    if (!GetSafeHwnd())
        return;
    if (!isLoggedIn)
        return OnTradeLoginFailed();
    // Outside trade login mode no second login is needed, and the sequence runs to its end in this
    // call.
    if (!IsTradeLoginMode()) {
        AppendProgress(GetString(texts::CredentialsAccepted));
        LoginOtherUID();
        QueryChannelPermissions();
        return FinishLogin();
    }
    auto* login = GetMgrQos();
    QOSDefaultLogin(login->GetDefaultLoginText());
    // True means the second login has started. OnLoginServiceNotify continues when its answer
    // arrives, and the dialog stays busy until then.
    if (login->HandleConn(m_manager.GetTradeServiceText(m_index), GetLoginSetting()->TradePassword(), m_hWnd,
            m_manager.GetTSID(m_index)))
        return;
    GiveUp({});
    qoShowMessage(this, texts::CannotStartLogin, MB_OK | MB_ICONWARNING);
}

void CLoginTrade2Dlg::OnTradeLoginFailed()
{
    auto reason = m_manager.GetLastErrorMsg().IsEmpty() ? GetString(texts::LoginFailed) : m_manager.GetLastErrorMsg();
    // A password the server has refused is replaced by an empty one, which is why the box is empty
    // when it is filled again below.
    if (m_manager.WasLoginWrong())
        GetLoginSetting()->ReplaceTradePassword(GetLoginSetting()->TradePassword(), "");
    AppendProgress(reason);
    SetBusy(true);
    if (m_manager.GetLastLoginResult() == GXP_UPDATE_FIRST) // the caller tells
        return EndDialog(IDCANCEL);
    // With a negative error code the reason stands only in the progress box; no message box
    // follows and the typed password stays.
    if (m_manager.GetLastErrorCode() < 0)
        return;
    m_password.SetWindowText(GetLoginSetting()->TradePassword()); // none that was refused; he may have changed it
    GotoDlgCtrl(&m_password);
    qoShowMessageStr(this, reason, MB_OK | MB_ICONWARNING);
}

void CLoginTrade2Dlg::AbortLogin()
{
    if (IsTradeLoginMode())
        GetMgrQos()->SetAppInitState(InitCancelled);
    // While the trade request itself is still waiting, aborting it is enough: HandleConn returns
    // false and OnTradeLoginFailed resets the dialog. Once the trade service is logged in, GiveUp
    // has to end the connection.
    if (m_manager.GetRequestTracker().IsWaiting() && m_manager.GetTradeServiceText(m_index).IsEmpty())
        m_manager.GetRequestTracker().Abort(CRequestTracker::Cancelled); // the login itself then fails
    else
        GiveUp(GetString(texts::LoginAborted));
}

void CLoginTrade2Dlg::GiveUp(const CString& reason)
{
    // Set before the connections are closed, so that a notification this sets off isn't taken for
    // an answer to the login.
    m_ignoresNotifications = true;
    // Set only while QueryChannelPermissions is inside its query.
    if (m_permits)
        m_permits->Cancel();
    if (IsTradeLoginMode())
        m_manager.Connect(0, 1);
    else
        m_manager.SwitchTradeLogin(m_index, false, true);
    SetBusy(true);
    if (!reason.IsEmpty())
        AppendProgress(reason);
}

LRESULT CLoginTrade2Dlg::OnLoginServiceNotify(WPARAM kind, LPARAM lParam)
{
    if (kind != QOS_LoginAnswer)
        return 0;
    if (m_ignoresNotifications)
        return 1;
    auto result = static_cast<int>(lParam);
    // SendMessage is synchronous, so the address of the local variable is valid for as long as the
    // hub uses it.
    if (auto* hub = GetSymbolHub(); hub && ::IsWindow(hub->GetSafeHwnd()))
        hub->SendMessage(WM_QOS_NOTIFY, QOS_LoginAnswer, reinterpret_cast<LPARAM>(&result));
    auto* login = GetMgrQos();
    // OnLoginSucceeded is asked only after an accepted answer. Anything but 1 from it ends the
    // login just like a refusal.
    if (result != market::LoginAccepted || login->OnLoginSucceeded(this) != 1) {
        bool mayRetry = false;
        GiveUp(result == market::LoginMaintenance ? login->GetMaintenanceNotice()
                                                  : GetString(GetLoginResultText(result, mayRetry)));
        return 1;
    }
    GetLoginSetting()->UserID(m_manager.GetTradeServiceText(m_index));
    auto* host = GetHost<ISessionHost>();
    if (host)
        host->LoadProductCatalogue();
    AppendProgress(GetString(texts::CredentialsAccepted));
    LoginOtherUID();
    QueryChannelPermissions();
    // The two steps before can wait or open boxes, and the user may have given up in that time.
    if (!GoesOn())
        return 1;
    // Set before the refresh starts; OnSystemRefreshResult would otherwise ignore a result that
    // arrives during RunFirstRefresh.
    m_isAccepted = true;
    bool isConnecting = !GetLoginSetting()->IsRefreshedInSession && host && host->RunFirstRefresh(this);
    // A refresh that has already led to FinishLogin leaves nothing to connect here. FinishLogin
    // itself tolerates the second call.
    if (!isConnecting && !m_isFinished)
        GetMgrRw()->ConnectAfterLogin();
    FinishLogin();
    return 1;
}

LRESULT CLoginTrade2Dlg::OnSystemRefreshResult(WPARAM state, LPARAM)
{
    if (state == RefresherProgress || !m_isAccepted || m_isFinished)
        return 1;
    AppendProgress(TakeRefreshResult(state == RefresherFinished));
    FinishLogin();
    return 1;
}

// Not once the user has given up, or a logout has come while a box was open.
bool CLoginTrade2Dlg::GoesOn()
{
    // An empty service text means that the trade login is gone. The test then gives up itself, so
    // a caller has only to return on false; the flag set by GiveUp keeps that from happening
    // twice.
    if (!m_ignoresNotifications && m_manager.GetTradeServiceText(m_index).IsEmpty())
        GiveUp(GetString(texts::LoginFailed));
    return !m_ignoresNotifications;
}

void CLoginTrade2Dlg::LoginOtherUID()
{
    auto* store = GetAccountMgr();
    // A single id is that of the main login, which is in already.
    if (!store || store->GetUIDCount() <= 1)
        return;
    auto tell = [this](const CString& text, bool isFailure) {
        WriteProgramLog(LogInformation, "Multi Account - LoginOtherUID(): %s", text);
        isFailure ? void(qoShowMessageStr(this, text, MB_OK | MB_ICONWARNING)) : AppendProgress(text);
    };
    // A non-zero error is also the id of its text, and no further account is tried then.
    if (auto error = store->GetCheckError())
        return tell(GetString(static_cast<UINT>(error)), true);
    // The loop runs over its own list of ids, so DelUIDItem can remove one from the store without
    // disturbing it.
    CStringArray users;
    store->GetUIDList(&users);
    bool isChanged = false;
    // A failure of one id is told and the next one follows; only the end of the main login stops
    // the loop.
    for (auto& uid : users) {
        if (!GoesOn())
            return;
        if (uid.CompareNoCase(m_manager.GetTradeServiceText(m_index)) == 0)
            continue;
        CSecret password = store->FindUIDItem(uid)->GetPassword();
        if (password.IsEmpty()) { // since a change of it had no answer
            tell(FormatText("%s %s，%s", uid, GetString(FurtherFailed), GetString(texts::EnterPassword)), true);
            continue;
        }
        bool isIn = m_manager.HandleConnUID(m_manager.GetTSID(m_index), uid, password);
        // Giving up also makes the login fail, so this has to be asked before the result is held
        // against the id.
        if (!GoesOn()) // which says nothing against the id
            return;
        if (isIn) {
            tell(uid + " " + GetString(texts::LoginSucceeded), false);
            continue;
        }
        if (!m_manager.WasLoginWrong()) { // nor does a busy server, or a locked id
            tell(FormatText("%s %s，%s", uid, GetString(FurtherFailed), m_manager.GetLastErrorMsg()), true);
            continue;
        }
        // Reached only when the login data was wrong. The default accounts of all three kinds are
        // emptied with the id, whichever id they belonged to.
        store->DelUIDItem(uid);
        for (auto* kind : { "S", "F", "H" })
            store->SetDefAccount(kind, "");
        isChanged = true;
        tell(FormatText(
                 "%s %s，%s。%s", uid, GetString(FurtherFailed), GetString(FurtherRemoved), GetString(DefaultsCleared)),
            true);
    }
    if (isChanged)
        store->Save();
}

void CLoginTrade2Dlg::QueryChannelPermissions()
{
    if (!GoesOn() || !GetAccountMgr())
        return;
    ChannelPermits permits(m_config->GetText("KVPermitCheck"));
    // GiveUp reaches the running query through this pointer. It must be reset before the local
    // object goes out of scope.
    m_permits = &permits;
    permits.Query(*GetAccountMgr());
    m_permits = nullptr;
}

void CLoginTrade2Dlg::FinishLogin()
{
    // The refresh result and the sequence that started it can both arrive here; the first one
    // finishes.
    if (m_isFinished || !GoesOn() || !GetSafeHwnd())
        return;
    // Set before EndDialog, so that OnDestroy neither gives the new session up nor reloads the
    // setting.
    m_isFinished = true;
    m_isBusy = false;
    GetDlgItem(IDOK)->EnableWindow(FALSE);
    EndDialog(IDOK);
    GetLoginSetting()->Trade.LoadSave(false);
    m_manager.SetTradeConnState(m_index, CMgrGx2::LoggedIn);
    m_manager.CheckAccounts(m_index);
    // The check of the accounts can take the login back; the main frames are then left as they
    // are.
    if (m_manager.TradeConnState(m_index) < CMgrGx2::LoggedIn)
        return;
    if (auto* host = GetServiceHost()) {
        host->SendToAllMainFrames(WM_FRAME_RESTORE, RestoreNotice);
        for (WPARAM stage : { RestoreDisplayMode, RestoreBookmarks }) {
            if (IsTradeLoginMode()) // else the login to the quotes has done it
                host->SendToAllMainFrames(WM_FRAME_RESTORE, stage);
        }
    }
    m_manager.SetupCA(m_index);
    if (IsTradeLoginMode()) {
        QOSVersionCheck();
        GetMgrQos()->ShowWarningDialog();
    }
}
