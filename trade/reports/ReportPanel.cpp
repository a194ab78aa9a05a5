/*
 * Runs what order and fill report windows share: one account shown in two grids and kept current
 * by notices. After a login the accounts are read anew, the earlier choice is looked up among
 * them, and ShowAccount hands the result to the grids by its index, -1 for none. Notices for that
 * account go to the grids, while those for others wait in m_unseen and make the light blink until
 * they are looked at. m_selected is an index into m_accounts and the account box alike, so these
 * three must change together. Create has to come first, since it makes m_choice.
 */
#include "trade/reports/ReportPanel.h"

#include "libs/broker/GxObj.h"
#include "libs/orders/OrderGate.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradingHours.h"
#include "libs/program/Common.h"
#include "pages/pane/UserAtWork.h"
#include "platform/win/adapt.h"
#include "platform/win/hand.h"
#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "shell/Messages.h"
#include "trade/rows/GridColors.h"
#include "ui/CtrlRowLayout.h"

BEGIN_MESSAGE_MAP(CReportPanel, CDialog)
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_TIMER()
ON_COMMAND(QueryButton, OnQuery)
ON_COMMAND(SelectButton, OnSelectButton)
ON_COMMAND(CancelButton, OnCancelButton)
ON_COMMAND(NoticeLight, OnNoticeLight)
ON_COMMAND(CmdApplyLayout, ApplyLayout)
ON_CONTROL(CBN_SELCHANGE, AccountBox, OnAccountChosen)
ON_NOTIFY(XTP_NM_REPORT_SORTORDERCHANGED, OrderGridId, OnSorted)
ON_NOTIFY(XTP_NM_REPORT_SORTORDERCHANGED, FillGridId, OnSorted)
ON_MESSAGE(WM_TRADESESSION, OnTradeNotice)
ON_MESSAGE(WM_ORDER_NOTICE, OnOrderNotice)
ON_MESSAGE(WM_ORDER_LEAVES, OnOrderLeaves)
ON_MESSAGE(WM_CHANGE_ANSWERED, OnChangeAnswered)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
ON_MESSAGE(WM_TRADE_REQUERY, OnRequery)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
END_MESSAGE_MAP()

namespace {

enum PanelText : UINT {
    TickBuysText = 58230,
    TickSellsText = 58231,
    TickAllText = 58232,
    TickNoneText = 58233,
};

constexpr UINT_PTR BlinkTimer = 9239;
constexpr UINT BlinkMs = 1000;
constexpr int JumpsToReports = 8; // a bit of "ActReportAuto"
constexpr UINT LightPictures = 76;
constexpr int DarkLight = 6, LitLight = 7, LightSize = 16;
constexpr int LeastAccountWidth = 110, GreatestAccountWidth = 212;
constexpr int ListMargins = 24;

// Folds the kinds of account into three markets: any kind but FUTOPT and OVERSEAS counts as stock.
int MarketOf(int accountKind)
{
    return accountKind == GX_ACCOUNT_FUTOPT || accountKind == GX_ACCOUNT_OVERSEAS ? accountKind : GX_ACCOUNT_STOCK;
}

}

CReportPanel::CReportPanel(UINT templateId)
    : CDialog(templateId)
    , m_templateId(templateId)
{
}

// The choice is made before the window, since OnInitDialog runs inside CDialog::Create and already
// reads it.
BOOL CReportPanel::Create(CWnd* parent, const TradePlace& place)
{
    m_choice.emplace(place);
    return CDialog::Create(m_templateId, parent);
}

BOOL CReportPanel::OnInitDialog()
{
    CDialog::OnInitDialog();
    ModifyStyle(0, WS_CLIPCHILDREN);
    ModifyStyleEx(0, WS_EX_FOLLOWSFRAME);
    m_accountBox.SubclassDlgItem(AccountBox, this);
    m_selectButton.SubclassDlgItem(SelectButton, this);
    m_light.SubclassDlgItem(NoticeLight, this);
    m_light.SetXButtonStyle(xtpButtonFlat);
    m_light.SetBorderGap(0);
    ShowLight(false);
    BuildSelectMenu();

    m_orderGrid.Create(this, OrderGridId);
    m_fillGrid.Create(this, FillGridId);
    // Each is put on top in turn, so the order grid, which comes last, ends up first in the tab
    // order and the fill grid second.
    for (CWnd* grid : { static_cast<CWnd*>(&m_fillGrid), static_cast<CWnd*>(&m_orderGrid) }) // Tab begins with them
        grid->SetWindowPos(&CWnd::wndTop, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    m_orderGrid.onAnswered = m_fillGrid.onAnswered = [this] { UpdateQueryButton(); };
    OnColorsChanged(0, 0);
    GetTradeHub()->AddNotifyWnd(m_hWnd);
    DealMgr()->AddNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Add(m_hWnd);
    ShowAccount(-1);
    RefreshAfterTradeLogin();
    return FALSE;
}

void CReportPanel::OnDestroy()
{
    GetTradeHub()->RemoveNotifyWnd(m_hWnd);
    DealMgr()->RemoveNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Remove(m_hWnd);
    CDialog::OnDestroy();
}

void CReportPanel::BuildSelectMenu()
{
    auto add = [this](PanelText id, auto handler) { m_selectButton.AddItem(id, GetString(id), handler); };
    add(TickBuysText, [this] { m_orderGrid.TickSide(GXP_SIDE_BUY); });
    add(TickSellsText, [this] { m_orderGrid.TickSide(GXP_SIDE_SELL); });
    add(TickAllText, [this] { m_orderGrid.TickAll(true); });
    add(TickNoneText, [this] { m_orderGrid.TickAll(false); });
}

// ---- Accounts -----------------------------------------------------------------------------------------------------

void CReportPanel::RefreshAfterTradeLogin()
{
    auto service = DealMgr()->GetTSObject();
    std::vector<AccInfo> accounts;
    if (service && service->IsLoggedIn())
        accounts = DealMgr()->GetLogins().GetAccounts();
    auto keyOf = [](const AccInfo& account) { return AccountKey(account.id, account.kind); };
    int serial = service ? service->GetLoginSerial() : 0;
    auto tsid = DealMgr()->GetActServiceTSID();
    // Stands before the early return below, so the choices of another user are restored even if
    // the accounts turn out the same.
    if (m_choice->TakeUser(tsid))
        RestoreChoices();
    // With the same service, login and accounts in the same order, nothing is touched. An empty
    // list never counts as the same, so after a logout the code goes on and clears the grids.
    if (!accounts.empty() && tsid == m_tsid && serial == m_loginSerial
        && std::ranges::equal(accounts, m_accounts, {}, keyOf, keyOf))
        return;

    auto shown = GetSelectedAccount() ? keyOf(*GetSelectedAccount()) : AccountKey();
    bool isSameService = std::exchange(m_tsid, tsid) == tsid;
    m_loginSerial = serial;
    m_accounts = std::move(accounts);
    // The same account may now stand at another index: if it moved from 2 to 0, m_selected becomes
    // 0. After a change of service it is -1, since an equal id there could be another account.
    m_selected = isSameService ? FindAccount(shown) : -1; // what is shown of him stays as it is
    FillAccountBox();
    ForgetUnseen([](int account) { return account < 0; });
    int kept = m_selected;
    ShowAccount(m_choice->Find(m_accounts));
    // ShowAccount returns at once if the choice is the account already shown. The layout can
    // depend on the number of accounts too, so it is applied here instead.
    if (kept >= 0 && kept == m_selected)
        ApplyLayout();
}

void CReportPanel::FillAccountBox()
{
    CClientDC dc(this);
    CContextObjHandler font(&dc, m_accountBox.GetFont());
    int widest = 0;
    m_accountBox.ResetContent();
    for (auto& account : m_accounts) {
        // -1 appends without sorting, so an index in the box is also the index in m_accounts, as
        // OnAccountChosen needs.
        m_accountBox.InsertString(-1, account.dispId);
        widest = std::max<int>(widest, dc.GetTextExtent(account.dispId).cx);
    }
    m_accountBox.SetDroppedWidth(static_cast<UINT>(widest + ListMargins));
    m_accountBox.SetCurSel(m_selected);
}

// Points into m_accounts, so it must not be kept across RefreshAfterTradeLogin. Null when no
// account is shown.
const AccInfo* CReportPanel::GetSelectedAccount() const
{
    return m_selected < 0 ? nullptr : &m_accounts[m_selected];
}

int CReportPanel::GetMarket() const
{
    auto* shown = GetSelectedAccount();
    return MarketOf(shown ? shown->kind : m_choice->GetKind());
}

bool CReportPanel::HasMarket(int accountKind) const
{
    auto* shown = GetSelectedAccount();
    return std::ranges::any_of(m_accounts, [=](auto& account) {
        return shown && CString(shown->uid) == account.uid && MarketOf(account.kind) == accountKind;
    });
}

// Compares markets rather than kinds, so an account is found by any kind that folds into the same
// market. The first match wins; -1 when there is none.
int CReportPanel::FindAccount(const AccountKey& key) const
{
    auto found = std::ranges::find_if(m_accounts,
        [&](auto& account) { return key.first == account.id && MarketOf(key.second) == MarketOf(account.kind); });
    return found == m_accounts.end() ? -1 : static_cast<int>(found - m_accounts.begin());
}

bool CReportPanel::SelectAccount(const CString& id, int kind)
{
    int index = FindAccount({ id, kind });
    if (index < 0)
        return false;
    m_choice->Choose(AccInfo(m_accounts[index]));
    ShowChosenAccount();
    return true;
}

void CReportPanel::SelectMarket(int accountKind)
{
    if (auto* shown = GetSelectedAccount()) // the list may have come to him by itself
        m_choice->Choose(AccInfo(*shown));
    m_choice->SetKind(accountKind);
    ShowChosenAccount();
}

void CReportPanel::ShowChosenAccount()
{
    ShowAccount(m_choice->Find(m_accounts));
    OnMarketChosen();
}

int CReportPanel::GetTradingDay() const
{
    return GetTradingDate(DateTypeOfAccount(GetMarket()), m_tsid);
}

// Turns the whole window to an account. An index already shown returns at once, but -1 goes
// through, so the grids are emptied even if nothing was shown before.
void CReportPanel::ShowAccount(int index)
{
    if (index >= 0 && index == m_selected)
        return;
    // Set first, because GetTradingDay, GetSelectedAccount and NameSorting below all depend on it.
    m_selected = index;
    m_tradingDay = GetTradingDay();
    m_accountBox.SetCurSel(index);
    ForgetUnseen([=](int account) { return account == index; });
    m_orderGrid.ShowAccount(GetSelectedAccount());
    m_fillGrid.ShowAccount(GetSelectedAccount());
    // The sorting is remembered for each market, so it is recalled after the account is set:
    // turning from a stock to an overseas account brings another one, or 0, unsorted, if none was
    // stored.
    for (auto* grid : std::initializer_list<CReportGrid*> { &m_orderGrid, &m_fillGrid })
        grid->SortBy(Recall(NameSorting(*grid), 0));
    if (index >= 0)
        OnAccountShown();
    UpdateQueryButton();
    ApplyLayout();
}

void CReportPanel::OnAccountChosen()
{
    if (int index = m_accountBox.GetCurSel(); index >= 0)
        SelectAccount(m_accounts[index].id, m_accounts[index].kind);
}

CString CReportPanel::NameSorting(const CReportGrid& grid) const
{
    return CString(FormatText("sorting %d %d", grid.GetDlgCtrlID(), GetMarket()));
}

void CReportPanel::OnSorted(NMHDR* header, LRESULT*)
{
    auto& grid = header->idFrom == OrderGridId ? static_cast<CReportGrid&>(m_orderGrid) : m_fillGrid;
    Remember(NameSorting(grid), grid.GetSorting());
}

bool CReportPanel::IsOfShownAccount(const COrder& order) const
{
    return m_selected >= 0 && order.TSID == m_tsid && order.account == GetSelectedAccount()->id;
}

// ---- Notices ------------------------------------------------------------------------------------------------------

LRESULT CReportPanel::OnTradeNotice(WPARAM, LPARAM payload)
{
    auto* notice = reinterpret_cast<const GXP_NOTIFY*>(payload);
    if (!notice || notice->tsid != m_tsid || m_selected < 0 || notice->code == GXP_STATE_SESSIONENDED)
        return 1;
    AccountKey account(notice->account, notice->accountKind);
    if (notice->account.IsEmpty() || FindAccount(account) == m_selected) {
        // Ticks end with their day.
        int day = GetTradingDay();
        // The stored day is replaced only on a new-day notice, and the ticks go only if the date
        // of this market really changed. A repeated notice leaves them.
        if (notice->code == GXP_STATE_NEWDAY && std::exchange(m_tradingDay, day) != day)
            m_orderGrid.TickAll(false);
        m_orderGrid.ShowAccepted(notice->accepted);
        m_orderGrid.OnTradeNotice(*notice);
        m_fillGrid.OnTradeNotice(*notice);
    } else
        QueueNotice(account);
    return 1;
}

// The answer to an order shows it even when its report gets lost.
LRESULT CReportPanel::OnOrderNotice(WPARAM kind, LPARAM payload)
{
    if (kind != NoticeOrderAnswered && kind != NoticeBatchAnswered)
        return 0;
    std::set<CString> own;
    for (auto* order : *reinterpret_cast<const COrderArray*>(payload)) {
        if (IsOfShownAccount(*order))
            own.insert(order->OID);
    }
    m_orderGrid.RequeryOrders(own);
    return 1;
}

LRESULT CReportPanel::OnOrderLeaves(WPARAM, LPARAM payload)
{
    auto& order = *reinterpret_cast<const COrder*>(payload);
    auto result = order.result;
    result.SetLeaving();
    if (IsOfShownAccount(order))
        m_orderGrid.TakeChange(order.OID, result);
    return 0;
}

LRESULT CReportPanel::OnChangeAnswered(WPARAM, LPARAM payload)
{
    if (auto& order = *reinterpret_cast<const COrder*>(payload); IsOfShownAccount(order))
        m_orderGrid.TakeChange(order.OID, order.result);
    return 0;
}

LRESULT CReportPanel::OnTradeAction(WPARAM action, LPARAM payload)
{
    if (static_cast<int>(action) == ActionConnectionChanged)
        LayOutAnew(*this, [this] { RefreshAfterTradeLogin(); });
    else if (static_cast<int>(action) == ActionAccountChanged
        && m_choice->OnWindowTurned(*reinterpret_cast<const TradeAccountChange*>(payload), m_accounts)) {
        int shown = m_accountBox.GetCurSel(); // the new one already, if the user has chosen it here
        ShowChosenAccount();
        // If the user picked index 3 here, the box held 3 before and m_selected is 3 now, so
        // nothing is noted. Had another window turned it from 1 to 3, the two would differ.
        if (m_selected != shown)
            NoteReplaced(*this);
    }
    return 1;
}

LRESULT CReportPanel::OnRequery(WPARAM sender, LPARAM accountKind)
{
    // A sender of 0 or a kind of 0 means everyone. Otherwise the sender itself is skipped, as
    // OnQuery has already queried for it, and so are windows of another market.
    if (!sender || !accountKind || (reinterpret_cast<HWND>(sender) != m_hWnd && accountKind == GetMarket())) {
        m_orderGrid.Requery();
        m_fillGrid.Requery();
    }
    return 1;
}

LRESULT CReportPanel::OnReload(WPARAM, LPARAM)
{
    OnQuery();
    return 0;
}

void CReportPanel::OnQuery()
{
    if (m_selected < 0) {
        m_accountBox.SetFocus();
        qoShowMessageStr(this, GetString(GetAbsenceText(!m_accounts.empty())), MB_OK);
        return;
    }
    // WM_PANE_RELOAD comes here too, without the button, so a query that the user still waits for
    // has to be caught by the button's state.
    if (!GetDlgItem(QueryButton)->IsWindowEnabled())
        return;
    m_orderGrid.RequeryForUser();
    m_fillGrid.RequeryForUser();
    UpdateQueryButton();
    GetTradeHub()->PostMessage(WM_TRADE_REQUERY, reinterpret_cast<WPARAM>(m_hWnd), GetMarket());
}

void CReportPanel::UpdateQueryButton()
{
    GetDlgItem(QueryButton)->EnableWindow(!m_orderGrid.IsUserWaiting() && !m_fillGrid.IsUserWaiting());
}

// ---- The light of the other accounts ------------------------------------------------------------------------------

void CReportPanel::QueueNotice(const AccountKey& account)
{
    // An account outside the list or already waiting adds nothing. Only the first entry starts the
    // timer; later ones join the blinking that already runs.
    if (FindAccount(account) < 0 || std::ranges::count(m_unseen, account))
        return;
    m_unseen.push_back(account);
    if (m_unseen.size() > 1)
        return;
    SetTimer(BlinkTimer, BlinkMs);
    ShowLight(true);
}

// The predicate gets the present index of each key in m_accounts. When no key is left, the timer
// stops and the light stays dark.
void CReportPanel::ForgetUnseen(const std::function<bool(int account)>& isToForget)
{
    std::erase_if(m_unseen, [&](auto& key) { return isToForget(FindAccount(key)); });
    if (!m_unseen.empty())
        return;
    KillTimer(BlinkTimer);
    ShowLight(false);
}

void CReportPanel::ShowLight(bool isLit)
{
    m_isLit = isLit;
    CSize size(LightSize, LightSize);
    // The strip holds pictures of 16 pixels side by side: the dark one, number 6, starts at x = 96
    // and the lit one, number 7, at 112.
    CRect cell(CPoint((isLit ? LitLight : DarkLight) * LightSize, 0), size);
    if (auto strip = LoadPicture(ResourceKind::Bitmap, LightPictures).picture)
        m_light.SetBitmap(size, strip.Cut(cell, RGB(192, 192, 192)));
}

void CReportPanel::OnTimer(UINT_PTR id)
{
    if (id != BlinkTimer)
        return CDialog::OnTimer(id);
    ShowLight(!m_isLit);
    // Not from under a dialog, nor while the user is choosing orders to cancel.
    auto* settings = GetLoginSetting();
    // The window turns by itself only if the setting has this bit, the top window is enabled, no
    // order is ticked and nobody is at work here. Otherwise the light goes on blinking and the
    // next tick asks again.
    if (settings && settings->GetActReportAuto() & JumpsToReports && GetTopLevelParent()->IsWindowEnabled()
        && m_orderGrid.GetReport().GetTickedOrders().empty() && !IsUserAtWork(*this)) {
        int index = FindAccount(m_unseen.front());
        // This way bypasses SelectAccount, so the market of the choice is set by hand.
        // SelectMarket makes up for the client later.
        m_choice->SetKind(m_accounts[index].kind);
        ShowAccount(index); // alone: nobody has looked
        OnMarketChosen();
        NoteReplaced(*this);
    }
}

void CReportPanel::OnNoticeLight()
{
    if (!m_unseen.empty())
        SelectAccount(m_unseen.front().first, m_unseen.front().second);
}

// ---- Layout -------------------------------------------------------------------------------------------------------

void CReportPanel::ApplyLayout()
{
    m_orderGrid.ShowView(GetView(ReportKind::Orders));
    m_fillGrid.ShowView(GetView(ReportKind::Fills));
    CRect client;
    GetClientRect(client);
    Arrange(client);
    Invalidate();
}

void CReportPanel::OnSize(UINT type, int width, int height)
{
    CDialog::OnSize(type, width, height);
    // Sizes can arrive while the dialog is still being created. The fill grid is made last, so its
    // window tells that both grids exist.
    if (m_fillGrid.m_hWnd && type != SIZE_MINIMIZED && width && height)
        ApplyLayout();
}

// Fills a row until the next tool would not fit, then starts another. With a gap of 4 and a width
// of 180, the account box takes 4 + 114 = 118; a tool 60 wide would reach 182, so it opens a
// second row. A tool too wide for any row still goes into an empty one.
void CReportPanel::ArrangeTools(CRect& area, const std::vector<Tool>& tools)
{
    std::vector<CCtrlRowLayout> rows(1);
    int taken = rows.back().gap;
    for (auto& tool : tools) {
        GetDlgItem(tool.id)->ShowWindow(tool.isShown ? SW_SHOWNA : SW_HIDE);
        if (!tool.isShown)
            continue;
        CCtrlRowItem item(this, tool.id, true, true, tool.isAtRight ? CCtrlRowItem::Right : CCtrlRowItem::Left);
        if (tool.id == AccountBox) {
            item.SetWidth(std::min(LeastAccountWidth, area.Width() / 2));
            item.SetMaxWidth(GreatestAccountWidth);
        }
        int width = (tool.id == AccountBox ? LeastAccountWidth : item.GetRect().Width()) + rows.back().gap;
        if (taken + width > area.Width() && !rows.back().items.empty())
            taken = rows.emplace_back().gap;
        taken += width;
        rows.back().items.push_back(item);
    }
    for (auto& row : rows)
        area.top = std::min<int>(area.top + row.Arrange(area, this), area.bottom);
}

LRESULT CReportPanel::OnColorsChanged(WPARAM, LPARAM)
{
    FollowColorSet(m_orderGrid);
    FollowColorSet(m_fillGrid);
    return 0;
}

BOOL CReportPanel::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    auto& header = *reinterpret_cast<const NMHDR*>(lParam);
    bool isOfCell
        = header.code == QOT_NM_REPORT_BUTTON || header.code == XTP_NM_REPORT_CHECKED || header.code == NM_CLICK;
    // These three notices carry an XTP_NM_REPORTRECORDITEM, which the cast below relies on. The
    // rest, such as a change of sorting, goes on to the message map.
    if (header.idFrom != OrderGridId || !isOfCell)
        return CDialog::OnNotify(wParam, lParam, result);
    m_orderGrid.OnCellNotice(*reinterpret_cast<const XTP_NM_REPORTRECORDITEM*>(lParam));
    return TRUE;
}
