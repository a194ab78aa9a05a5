/*
 * Shows what the broker answers about one account, in a dialog with a row of tools above a content
 * window. RefreshAfterTradeLogin builds the list of accounts and ShowAccount turns to one of them.
 * Notices, timers and other views mark the view as due, and AskIfDue sends the question once the
 * view is visible and no other is open; the query button goes to Ask directly. Each answer ends in
 * OnAnswer, which shows it and decides whether to ask again. CAccountGridView fills the frame with
 * a report grid and turns clicks on its links into orders.
 */
#include "trade/holdings/AccountView.h"

#include "libs/broker/GxObj.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/StockMgr2.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "libs/tradegrid/StockTradeRec.h"
#include "platform/win/adapt.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "trade/rows/GridColors.h"
#include "trade/views/TradeBook.h"
#include "ui/CtrlRowLayout.h"

BEGIN_MESSAGE_MAP(CAccountView, CDialog)
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_SIZE()
ON_WM_TIMER()
ON_COMMAND(QueryButton, OnQuery)
ON_CONTROL(CBN_SELCHANGE, AccountBox, OnAccountChosen)
ON_MESSAGE(WM_TRADESESSION, OnTradeNotice)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
ON_MESSAGE(WM_TRADE_REQUERY, OnRequery)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CAccountGridView, CAccountView)
ON_NOTIFY(XTP_NM_REPORT_HYPERLINK, CQotReportCtrl::UsualId, OnLink)
ON_NOTIFY(XTP_NM_REPORT_SORTORDERCHANGED, CQotReportCtrl::UsualId, OnWidened)
ON_NOTIFY(XTP_NM_REPORT_VALUECHANGED, CQotReportCtrl::UsualId, OnWidened)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
END_MESSAGE_MAP()

namespace {

enum : UINT { FailureText = 45702, AsksAgainText = 45708 };

constexpr UINT_PTR RetryTimer = 1;
constexpr int LeastAccountWidth = 60, GreatestAccountWidth = 212;

bool IsSame(const AccInfo& one, const AccInfo& other)
{
    return one.kind == other.kind && CString(one.id) == other.id;
}

// With the time of the next attempt, unless it comes before anybody has read of it.
CString DescribeFailedQuery(const ITSResult& result, const ITSObject* service, UINT pauseMs)
{
    constexpr UINT ReadingMs = 4000;
    auto text = FormatText(GetString(FailureText), result.GetMsgText());
    // A pause of 0, for no further attempt, also ends here. Longer ones count in whole seconds:
    // 5500 ms after 10:00:00 reads 10:00:05.
    if (pauseMs < ReadingMs || !service)
        return text;
    CTime next(service->GetServerTime() + pauseMs / 1000);
    return FormatText(GetString(AsksAgainText), text, next.Format("%H:%M:%S"));
}

}

CAccountView::CAccountView(UINT templateId)
    : CDialog(templateId)
    , m_templateId(templateId)
{
}

BOOL CAccountView::CreateView(CWnd* parent, const Setup& setup)
{
    m_setup = setup;
    // The copied setup still points to the caller's account, so it is turned to the view's own
    // copy, which lives as long as the view. A view has either this fixed account or m_choice, and
    // the code below tells the two kinds apart by that.
    if (setup.account)
        m_setup.account = &m_onlyAccount.emplace(*setup.account);
    else
        m_choice.emplace(setup.place);
    return Create(m_templateId, parent);
}

BOOL CAccountView::OnInitDialog()
{
    CDialog::OnInitDialog();
    ModifyStyle(0, WS_CLIPCHILDREN);
    if (!GetSetup().account)
        ModifyStyleEx(0, WS_EX_FOLLOWSFRAME);
    m_accountBox.SubclassDlgItem(AccountBox, this);
    // Has to exist before ShowAccount, which writes into it and arranges it. A size message that
    // comes earlier finds m_content null and does nothing.
    m_content = &CreateContent();
    GetTradeHub()->AddNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Add(m_hWnd);
    ShowAccount(-1);
    RefreshAfterTradeLogin();
    // FALSE leaves the focus where it is; after TRUE the dialog manager would move it in here.
    return FALSE;
}

void CAccountView::OnDestroy()
{
    GetTradeHub()->RemoveNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Remove(m_hWnd);
    // The callback of an open question holds this, so the calls go before the window does.
    m_calls.reset();
    m_content = nullptr;
    CDialog::OnDestroy();
}

// ---- Accounts -----------------------------------------------------------------------------------------------------

void CAccountView::RefreshAfterTradeLogin()
{
    auto service = DealMgr()->GetTSObject();
    std::vector<AccInfo> accounts;
    if (service && service->IsLoggedIn())
        std::ranges::copy_if(DealMgr()->GetLogins().GetAccounts(), std::back_inserter(accounts),
            [this](auto& account) { return m_onlyAccount ? IsSame(account, *m_onlyAccount) : Lists(account.kind); });

    auto idOf = [](const AccInfo& account) { return CString(account.id); };
    auto tsid = DealMgr()->GetActServiceTSID();
    // Comes before Find below, so that the search is made with the choice of the present user.
    if (m_choice && m_choice->TakeUser(tsid))
        m_choice->SetKind(GetFirstKind());
    int serial = service ? service->GetLoginSerial() : 0;
    // With the same service, login and ids, box and data stay untouched and only a question still
    // due is asked. An empty list never takes this way out, so the text that explains it is
    // written again.
    if (!accounts.empty() && tsid == m_tsid && serial == m_loginSerial
        && std::ranges::equal(accounts, m_accounts, {}, idOf, idOf))
        return AskIfDue();
    bool isSameService = std::exchange(m_tsid, tsid) == tsid;
    m_loginSerial = serial;
    m_accounts = std::move(accounts);
    m_accountBox.ResetContent();
    for (auto& account : m_accounts)
        m_accountBox.InsertString(-1, account.dispId);
    int chosen = m_choice ? m_choice->Find(m_accounts) : m_accounts.empty() ? -1 : 0;
    // Another service or account starts afresh, and so does having none. The order of the tests
    // matters: m_account and chosen are checked before the last one uses them.
    if (!isSameService || !m_account || chosen < 0 || !IsSame(m_accounts[chosen], *m_account))
        return ShowAccount(chosen);
    m_account = m_accounts[chosen];
    m_accountBox.SetCurSel(chosen);
    QueryAuto(); // what is shown of him stays until the answer
}

void CAccountView::ShowChosenAccount()
{
    int index = m_choice->Find(m_accounts);
    auto* chosen = index < 0 ? nullptr : &m_accounts[index];
    // Turns if just one side has an account or if the two differ. Choosing the shown account once
    // more must not throw away its data.
    if (!chosen != !m_account || (chosen && !IsSame(*chosen, *m_account)))
        ShowAccount(index);
}

bool CAccountView::SelectAccount(const CString& id, int kind)
{
    auto found = std::ranges::find_if(
        m_accounts, [&](auto& account) { return account.kind == kind && id.CompareNoCase(account.id) == 0; });
    // A view with a fixed account has no m_choice and cannot be turned to another.
    if (!m_choice || found == m_accounts.end())
        return false;
    m_choice->Choose(AccInfo(*found));
    ShowChosenAccount();
    return true;
}

// An index of -1 means no account. m_account is set first because DescribeAbsence reads it, and
// QueryAnew drops the question about the account before, whose answer would otherwise appear under
// the new one.
void CAccountView::ShowAccount(int index)
{
    m_account = index < 0 ? std::nullopt : std::optional(m_accounts[index]);
    m_accountBox.SetCurSel(index);
    OnAccountChanged();
    Arrange();
    QueryAnew();
}

void CAccountView::OnAccountChosen()
{
    int index = m_accountBox.GetCurSel();
    if (!m_choice || index < 0)
        return;
    m_choice->Choose(AccInfo(m_accounts[index]));
    ShowChosenAccount();
}

COrder CAccountView::MakeOrder() const
{
    COrder order;
    order.TSID = m_tsid;
    if (m_account)
        order.SetAccount(*m_account);
    return order;
}

CString CAccountView::DescribeAbsence() const
{
    return GetString(m_account ? texts::Asking : GetAbsenceText(!m_accounts.empty()));
}

// ---- Asking -------------------------------------------------------------------------------------------------------

void CAccountView::QueryAuto()
{
    // A new reason to ask starts the pauses between attempts over.
    m_retryPause.Reset();
    m_isDue = true;
    AskIfDue();
}

void CAccountView::QueryAnew()
{
    // Unlike QueryAuto this gives up an open question. Its answer would have enabled the button
    // again, so that is done here.
    m_calls.reset();
    GetDlgItem(QueryButton)->EnableWindow(TRUE);
    QueryAuto();
}

void CAccountView::AskIfDue()
{
    // May be called at any time: whatever fails here leaves m_isDue set, and the next paint,
    // answer or timer tries again.
    if (m_isDue && m_account && !IsQuerying() && !CDealMgr::bDelayQuery && IsWindowVisible())
        Ask(true);
}

void CAccountView::Ask(bool isAutomatic)
{
    auto service = DealMgr()->GetTSObject(m_tsid);
    if (!service)
        return;
    // AskIfDue never comes here during a question, but the button can; its question then replaces
    // the open one.
    if (!m_calls || IsQuerying())
        m_calls = std::make_unique<BrokerCalls>();
    // A question that could not be started leaves the view due. The button is disabled only while
    // a question of its own runs, so an automatic one does not keep the user from asking.
    m_isDue = !m_calls->Start(*service, MakeRequest(*service, isAutomatic), m_account->id, m_account->kind,
        [=, this](ITSResult& result) { OnAnswer(result, isAutomatic); });
    GetDlgItem(QueryButton)->EnableWindow(isAutomatic || m_isDue);
}

void CAccountView::OnAnswer(ITSResult& result, bool isAutomatic)
{
    GetDlgItem(QueryButton)->EnableWindow(TRUE);
    // hadAnswer has to be read before ShowAnswer changes what is shown; a list that was filled and
    // now comes empty is asked for again.
    bool isAnswered = result.GetResultCode() == GXP_OK, hadAnswer = ShowsAnything();
    if (isAnswered)
        ShowAnswer(result);
    // What nobody can see by itself: a broker that was busy, or whose list came empty once.
    bool asksAgain = FollowsOrders() && (!isAnswered || (hadAnswer && !ShowsAnything()));
    UINT pauseMs = asksAgain ? m_retryPause.GetNextMs() : 0;
    if (!asksAgain)
        m_retryPause.Reset();
    // One timer serves both: the retry goes first, and otherwise the echo of a fill may want
    // another look. An empty value sets no timer.
    if (auto nextMs = asksAgain ? pauseMs : m_fillEcho.GetNextMs())
        SetTimer(RetryTimer, *nextMs);
    if (!isAnswered)
        ShowFailure(DescribeFailedQuery(result, DealMgr()->GetTSObject(m_tsid), pauseMs));
    // Only the user's own question is passed on. The other views answer it with automatic ones,
    // which stop here, so they cannot set each other off in circles.
    if (isAnswered && !isAutomatic && FollowsOrders()) {
        if (auto* sessions = GetMgrGx2())
            sessions->NotifyTradeService(m_tsid, m_account->kind, m_account->id);
        GetTradeHub()->PostMessage(WM_TRADE_REQUERY, reinterpret_cast<WPARAM>(m_hWnd), m_account->kind);
    }
    // A notice that came during the question could only mark the view as due, so it is served now.
    AskIfDue();
}

void CAccountView::OnQuery()
{
    if (m_account)
        return Ask(false);
    m_accountBox.SetFocus();
    qoShowMessageStr(this, GetString(GetAbsenceText(!m_accounts.empty())), MB_OK);
}

// ---- Notices ------------------------------------------------------------------------------------------------------

LRESULT CAccountView::OnTradeNotice(WPARAM, LPARAM payload)
{
    auto* notice = reinterpret_cast<const GXP_NOTIFY*>(payload);
    // A notice without an account concerns all of its service. A view that does not follow orders
    // reacts only to a new day.
    if (notice && m_account && notice->tsid == m_tsid && notice->code != GXP_STATE_SESSIONENDED
        && (FollowsOrders() || notice->code == GXP_STATE_NEWDAY)
        && (notice->account.IsEmpty() || notice->account == m_account->id)) {
        // Started before the question, so that its answer already finds the echo running and sets
        // the timer for another look.
        if (notice->hasFill)
            m_fillEcho.Start();
        QueryAuto();
    }
    return 1;
}

LRESULT CAccountView::OnTradeAction(WPARAM action, LPARAM payload)
{
    if (static_cast<int>(action) == ActionConnectionChanged) {
        RefreshAfterTradeLogin();
    } else if (static_cast<int>(action) == ActionAccountChanged && m_choice
        && m_choice->OnWindowTurned(*reinterpret_cast<const TradeAccountChange*>(payload), m_accounts)) {
        ShowChosenAccount();
    }
    return 1;
}

LRESULT CAccountView::OnRequery(WPARAM sender, LPARAM accountKind)
{
    // A sender or kind of zero addresses all views. Otherwise the sender skips its own message, as
    // it has just had its answer, and the rest compare the kind of account.
    bool isOfPeer = reinterpret_cast<HWND>(sender) != m_hWnd && m_account && accountKind == m_account->kind;
    if (!sender || !accountKind || (isOfPeer && FollowsOrders()))
        QueryAuto();
    return 1;
}

LRESULT CAccountView::OnReload(WPARAM, LPARAM)
{
    QueryAuto();
    return 0;
}

void CAccountView::OnTimer(UINT_PTR id)
{
    if (id != RetryTimer)
        return CDialog::OnTimer(id);
    // A window timer repeats until it is killed, and only one attempt is wanted.
    KillTimer(id);
    // Set here and not through QueryAuto, which would reset m_retryPause at each attempt.
    m_isDue = true;
    AskIfDue();
}

// Also the only sign that a window around it has been shown.
void CAccountView::OnPaint()
{
    // Lets the dialog validate its area; without that Windows would go on sending WM_PAINT.
    Default();
    AskIfDue();
}

// ---- Layout -------------------------------------------------------------------------------------------------------

void CAccountView::OnSize(UINT type, int width, int height)
{
    CDialog::OnSize(type, width, height);
    if (type != SIZE_MINIMIZED)
        Arrange();
}

void CAccountView::Arrange()
{
    CRect area;
    GetClientRect(area);
    if (!m_content || area.IsRectEmpty())
        return;
    auto tools = GetTools();
    for (int id : { SelectButton, StyleButton }) {
        if (auto* button = GetDlgItem(id))
            button->ShowWindow(std::ranges::count(tools, id) ? SW_SHOWNA : SW_HIDE);
    }
    CCtrlRowLayout row;
    for (int id : tools)
        row.items.emplace_back(this, id);
    // The first tool is the one that may stretch, from 60 to 212, so GetTools must name at least
    // one, with the account box in front.
    row.items.front().SetWidth(LeastAccountWidth);
    row.items.front().SetMaxWidth(GreatestAccountWidth);
    // In a low window the row can be taller than the area; the content then gets a height of 0 and
    // not a negative one.
    area.top = std::min<int>(area.top + row.Arrange(area, this), area.bottom);
    m_content->MoveWindow(area);
    Invalidate();
}

// The button names the part of the positions that the list shows.
void CAccountView::NameShownPart(const CString& part)
{
    auto* button = GetDlgItem(SelectButton);
    CString before;
    button->GetWindowText(before);
    if (part == before)
        return;
    CClientDC dc(button);
    // A fresh device context measures with the system font, so the button's own is selected first.
    CContextObjHandler font(&dc, button->GetFont());
    CRect place;
    button->GetWindowRect(place);
    // Adding the difference of the texts keeps the margins of the button: where a text of 40 gives
    // way to one of 65, a width of 100 becomes 125. A shorter name narrows it.
    int more = dc.GetTextExtent(part).cx - dc.GetTextExtent(before).cx;
    button->SetWindowText(part);
    button->SetWindowPos(
        nullptr, 0, 0, place.Width() + more, place.Height(), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    Arrange();
}

// Names a row by what is held in it, so the name does not depend on its position. The level at the
// end tells apart rows of different depth with the same contents. No row or no order gives an
// empty name.
CString CHoldingGrid::GetRowName(int index) const
{
    auto* row = GetRows()->GetAt(index);
    auto* held = row ? CStockTradeRec::OrderOf(row->GetRecord()) : nullptr;
    if (!held)
        return {};
    return FormatText("%s/%s/%s/%s %d %d %d %d %d", held->account, held->symbol, held->leg2.symbol, held->currencyCode,
        int { held->tradeType }, int { held->leg1Side }, int { held->leg2.side }, int { held->offsetType },
        row->GetLevel());
}

// ---- With a grid --------------------------------------------------------------------------------------------------

CWnd& CAccountGridView::CreateContent()
{
    m_grid.Create(this);
    m_grid.m_followsColors = !GetSetup().account;
    FollowColorSet(m_grid);
    return m_grid;
}

void CAccountGridView::ShowOnlyText(const CString& text)
{
    // The kept answer goes together with the rows, so that the text does not stand over data still
    // held.
    ForgetAnswer();
    m_grid.Clear();
    m_grid.GetPaintManager()->m_noItemsText = text;
    m_grid.Populate();
    m_grid.AdjustColWidth();
}

void CAccountGridView::OnAccountChanged()
{
    ShowOnlyText(DescribeAbsence());
}

void CAccountGridView::ShowFailure(const CString& text)
{
    ShowOnlyText(text);
}

void CAccountGridView::ShowRows()
{
    // Read before Clear takes the rows away, and set last, when Populate and ExpandAll have built
    // the new ones to scroll to.
    int top = m_grid.GetTopRowIndex();
    m_grid.Clear();
    m_grid.GetPaintManager()->m_noItemsText = GetString(texts::NoData);
    AddRows();
    m_grid.Populate();
    m_grid.ExpandAll();
    m_grid.AdjustColWidth();
    m_grid.SetTopRow(top);
}

// The mark of the order needs room beside the title, and so does what the user enters.
void CAccountGridView::OnWidened(NMHDR*, LRESULT*)
{
    m_grid.AdjustColWidth();
}

void CAccountGridView::OnLink(NMHDR* header, LRESULT*)
{
    auto& click = *reinterpret_cast<XTP_NM_REPORTRECORDITEM*>(header);
    auto* row = click.row && click.column ? CStockTradeRec::OrderOf(click.row->GetRecord()) : nullptr;
    // If no main frame is found around the view, the one that GetMainFrameOf gives for nullptr is
    // used.
    auto* frame = GetMainFrameOf(this) ? GetMainFrameOf(this) : GetMainFrameOf(nullptr);
    if (!row || click.hyperlink < 0 || !frame)
        return;
    auto order = PrepareOrder(*row, click.column->GetItemIndex());
    // Without a prepared order nothing opens. If the view sits in a CTradeTypeBarDlg, that
    // window's form is filled; the order dialog opens only where there is no such window or
    // FillForm declines.
    auto* keyboard = order ? dynamic_cast<CTradeTypeBarDlg*>(GetTopLevelParent()) : nullptr;
    if (order && !(keyboard && keyboard->FillForm(*order)))
        frame->OpenOrderDialog(&*order);
}

LRESULT CAccountGridView::OnColorsChanged(WPARAM, LPARAM)
{
    FollowColorSet(m_grid);
    return 0;
}
