/*
 * Collects orders as rows, lets the user edit, tick, import and export them, and sends the ticked
 * ones. Edits and ticks go to the bucket first. Its notice comes back to OnBucketChanged, which
 * puts or removes the row and asks FitLater for one layout per batch. ShowOrders instead marks the
 * rows as out of date and has OnFit refill the grid at once. IsShown decides by login and account
 * box which orders get a row. Dialogs run a message loop in which the page may be destroyed, so
 * steps after them ask a WindowGuard or work on a held bucket and copied orders.
 */
#include "trade/views/multi/ViewTradeM.h"

#include "libs/orders/forms/OrderTicket.h"
#include "libs/orders/OrderGate.h"
#include "libs/orders/SendPress.h"
#include "libs/orders/TradeTexts.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "libs/tradegrid/ActionCells.h"
#include "platform/ctl/seenplaces.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/xml/PropExchange.h"
#include "platform/win/adapt.h"
#include "platform/win/hand.h"
#include "platform/win/keyboardstays.h"
#include "shell/Messages.h"
#include "trade/rows/GridColors.h"
#include "trade/views/multi/OrderEdits.h"
#include "trade/views/multi/OrderIntake.h"
#include "trade/views/TradeHost.h"
#include "util/ProgramLog.h"

IMPLEMENT_DYNCREATE(CViewTradeM, CViewTrade)

namespace {

constexpr UINT WM_FIT_GRID = WM_USER + 0x273; // posted, so that a batch of changes is laid out once

constexpr int AfterHoursPage = 2; // view data
constexpr auto SentFrom = "sent from"; // the account for which a page was left

constexpr UINT DeleteSeveralText = 38873, WithoutAccountText = 38874, AccountsNotShownText = 38876,
               AskReplaceText = 38879, AllToMarketText = 38881;

// Null for a notice that belongs to no row, such as a click on a column header. The cast isn't
// checked at run time, so the grid's records must all be CQNVStockTradeRec.
CQNVStockTradeRec* RowOf(const XTP_NM_REPORTRECORDITEM& notice)
{
    return notice.row ? static_cast<CQNVStockTradeRec*>(notice.row->GetRecord()) : nullptr;
}

// What one account holds, closes or may have ordered is no order of another.
bool StaysWithAccount(const COrder& order)
{
    return (order.state & (PositionStates | ORDER_ENDSSTRATEGY)) || order.GetOutcome() == OrderOutcome::Unclear;
}

}

// A choice from a list, a typed value and a tick all arrive in OnCellEdited. OnEdited then tells
// them apart by the field of the column and not by the notification.
BEGIN_MESSAGE_MAP(CViewTradeM, CViewTrade)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SHOWWINDOW()
ON_BN_CLICKED(TickAllButton, OnTickAll)
ON_BN_CLICKED(UntickAllButton, OnUntickAll)
ON_BN_CLICKED(ToMarketButton, OnToMarket)
ON_BN_CLICKED(SendButton, OnSend)
ON_BN_CLICKED(DeleteButton, OnDelete)
ON_BN_CLICKED(ImportButton, OnImport)
ON_BN_CLICKED(ExportButton, OnExport)
ON_BN_CLICKED(KeepBox, OnKeepBox)
ON_CONTROL(CBN_SELCHANGE, AccountFilter, OnAccountChosen)
ON_NOTIFY(QOT_NM_REPORT_BUTTON, CQotReportCtrl::UsualId, OnRowButton)
ON_NOTIFY(QOT_NM_REPORT_CHOICE, CQotReportCtrl::UsualId, OnCellEdited)
ON_NOTIFY(XTP_NM_REPORT_VALUECHANGED, CQotReportCtrl::UsualId, OnCellEdited)
ON_NOTIFY(XTP_NM_REPORT_CHECKED, CQotReportCtrl::UsualId, OnCellEdited)
ON_NOTIFY(NM_CLICK, CQotReportCtrl::UsualId, OnGridClick)
ON_NOTIFY(NM_KEYDOWN, CQotReportCtrl::UsualId, OnGridKey)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
ON_MESSAGE(WM_BUCKET_CHANGED, OnBucketChanged)
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotice)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_FIT_GRID, OnFit)
ON_MESSAGE(WM_ORDER_LEAVES, OnOrderLeaves)
END_MESSAGE_MAP()

CViewTradeM::CViewTradeM(const MultiOrderPage& page)
    : CViewTrade(page.templateId, page.barType)
    , m_page(page)
    , m_bucket(*this, page.GetMarket())
    , m_grid(m_page)
{
    GetOwnBar().m_isMultiOrder = 1;
}

// The account box is optional, which is why later code tests its m_hWnd. The window enters itself
// with the hub and the forms here, and OnDestroy has to take it out of both while m_hWnd is still
// valid.
int CViewTradeM::OnCreate(CREATESTRUCT* create)
{
    if (CViewTrade::OnCreate(create) == -1)
        return -1;
    if (GetDlgItem(AccountFilter))
        m_accountFilter.SubclassDlgItem(AccountFilter, this);
    if (auto* placeholder = GetDlgItem(Placeholder))
        placeholder->DestroyWindow();
    if (!m_grid.CreateWithColumns(*this))
        return -1;
    ModifyStyleEx(0, WS_EX_FOLLOWSFRAME);
    FollowColorSet(m_grid);
    GetTradeHub()->AddNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Add(m_hWnd);
    return 0;
}

void CViewTradeM::OnDestroy()
{
    // The bar above outlives this page, so it is turned back here too, and before the base class
    // tears down its part.
    TurnHostBar(false);
    GetTradeHub()->RemoveNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Remove(m_hWnd);
    m_bucket.Follow(false);
    CViewTrade::OnDestroy();
}

void CViewTradeM::OnShowWindow(BOOL isShown, UINT status)
{
    // Windows passes a status other than 0 when a parent is minimized or restored. The page is
    // still the chosen one then, so the bar stays as it is.
    if (status == 0)
        TurnHostBar(isShown);
}

// While this page is shown, the bar above it adds orders to it and sends none.
void CViewTradeM::TurnHostBar(bool collects)
{
    auto* bar = GetQotViewFace() && HasOrderBar() ? GetQotViewFace()->GetTradeBar() : nullptr;
    // The exchange stores the new state and yields the old one, so ChangeTrade runs just when the
    // two differ. A second call with true, as from OnShowWindow and then OnInitialUpdate, does
    // nothing more.
    if (bar && std::exchange(bar->m_isMultiOrder, collects) != collects)
        bar->ChangeTrade(bar->GetTrade());
}

void CViewTradeM::OnInitialUpdate()
{
    CViewTrade::OnInitialUpdate();
    TurnHostBar(IsWindowVisible()); // the page before this one has turned it back when it went
    ShowKeepBox();
}

void CViewTradeM::SetViewData(int data)
{
    CViewTrade::SetViewData(data);
    m_page.isAfterHours = data == AfterHoursPage;
    TradeDefaultSetting defaults;
    DealMgr()->GetConfigObject().GetTradeDefaultSetting(defaults);
    m_grid.ShowField(OrderField::LongValid, defaults.allowsLongValid);
    // Hidden in one case: a simulated login on a page for GX_DEAL_STOCK. Either one alone leaves
    // the column visible.
    m_grid.ShowField(OrderField::Condition, !DealMgr()->IsTradeSimType() || m_page.GetMarket() != GX_DEAL_STOCK);
    m_grid.ShowField(OrderField::Price, !m_page.isAfterHours);
    // Stricter than the price column: a GX_DEAL_OVERSEAS page in normal hours shows prices but has
    // no button for market orders. A hidden button takes no room either, since LayOut passes over
    // controls without WS_VISIBLE.
    bool hasMarketPrice
        = !m_page.isAfterHours && m_page.GetMarket() != GX_DEAL_OVERSEAS && m_page.GetMarket() != GX_DEAL_EMERGING;
    if (auto* button = GetDlgItem(ToMarketButton)) {
        button->EnableWindow(hasMarketPrice);
        button->ShowWindow(hasMarketPrice ? SW_SHOWNA : SW_HIDE);
    }
}

void CViewTradeM::DoPropExchange(CXTPPropExchange* exchange)
{
    CViewTrade::DoPropExchange(exchange);
    auto* node = dynamic_cast<CXTPPropExchangeXMLNode*>(exchange);
    if (!node)
        return;
    auto section = node->GetSection("UserUI");
    // The same lines serve loading and saving. The value starts as the state of the box, so saving
    // writes that, and loading puts what was read back into the box. CheckDlgButton sends no
    // click, so the bucket isn't told here; Add does that through OnKeepBox once the bucket needs
    // it.
    DWORD keeps = IsDlgButtonChecked(KeepBox);
    PX_DWord(&section, "KeepOrder", keeps);
    CheckDlgButton(KeepBox, keeps != 0);
}

// The order of steps matters: the box gets its accounts first, then ShowAccount selects one, and
// only then can GetShownOrders tell which orders belong here, because IsShown asks both the
// connection and the box.
void CViewTradeM::EnableDeal(const char* tsid, BOOL enable)
{
    auto part = m_page.sendsFromOneAccount ? TradePlace::Form : TradePlace::Filter;
    AccountChoice choice(tsid, GetPlace().As(part), m_page.accountKinds);
    if (m_accountFilter.m_hWnd && enable)
        m_accountFilter.Show(choice, !m_page.sendsFromOneAccount);
    else if (m_accountFilter.m_hWnd)
        m_accountFilter.Clear();
    ShowAccount();
    m_grid.ShowField(OrderField::Account, enable && choice.ListAccounts().size() > 1);
    for (int id : { ImportButton, ExportButton })
        GetDlgItem(id)->EnableWindow(enable);
    CViewTrade::EnableDeal(tsid, enable);
    auto keyOf = [](auto& order) { return order.bucketKey; };
    auto keyOfRow = [](auto* row) { return row->Order().bucketKey; };
    // Compares just the keys and their order. Rows A, B against orders A, B are left alone even if
    // the login was renewed, while A, B against B, A or A, B, C are filled anew. The first call
    // fills them in any case, as m_isOutOfDate starts as true.
    if (m_isOutOfDate || !std::ranges::equal(GetShownOrders(), m_grid.GetOrderRows(), {}, keyOf, keyOfRow))
        ShowOrders();
    else // what the user is typing into a row stays
        FitLater();
    LayOutAnew(*this, [this] { LayOutPage(); }); // the accounts of a new login may be longer
}

// ---- Layout -------------------------------------------------------------------------------------------------------

std::vector<int> CViewTradeM::GetTools() const
{
    return { AccountFilter, TickAllButton, UntickAllButton, ToMarketButton, DeleteButton, SendButton, KeepBox,
        ImportButton, ExportButton };
}

// The buttons in rows, as many as it takes.
void CViewTradeM::LayOut(CRect area)
{
    constexpr int Margin = 4, Gap = 4;
    CViewTrade::LayOut(area);
    if (GetOwnBar().m_hWnd)
        area.top += GetOwnBar().GetMinMaxSize(area.Width()).cy;
    int rowHeight = CXTPWindowRect(GetDlgItem(SendButton)).Height();
    CPoint at(area.left + Margin, area.top + Margin);
    for (int id : GetTools()) {
        auto* control = GetDlgItem(id);
        if (!control || !(control->GetStyle() & WS_VISIBLE))
            continue;
        CSize size = CXTPWindowRect(control).Size();
        // With an area from 0 to 300 and three controls 100 wide, the first two start at 4 and
        // 108. The third would start at 212 and end at 312, beyond 296, so it goes to x = 4 in the
        // next row. The first test keeps a control that is wider than the area from leaving an
        // empty row above itself.
        if (at.x > area.left + Margin && at.x + size.cx > area.right - Margin)
            at = { area.left + Margin, at.y + rowHeight + Gap };
        control->SetWindowPos(
            nullptr, at.x, at.y + (rowHeight - size.cy) / 2, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        at.x += size.cx + Gap;
    }
    // In a window too low for the buttons the grid gets a height of 0 and not a negative one.
    area.top = std::min<int>(area.bottom, at.y + rowHeight + Margin);
    m_grid.MoveWindow(area);
}

LRESULT CViewTradeM::OnColorsChanged(WPARAM, LPARAM)
{
    FollowColorSet(m_grid);
    Invalidate();
    return 0;
}

void CViewTradeM::FitLater()
{
    // Fifty notices in a row post one message: the first sets the flag, the others find it set,
    // and OnFit clears it.
    if (!std::exchange(m_isFitPending, true))
        PostMessage(WM_FIT_GRID);
}

LRESULT CViewTradeM::OnFit(WPARAM, LPARAM)
{
    // Both flags are cleared before any work, so a change that comes in while the grid is filled
    // can ask for another layout. ShowOrders calls this directly; a message still waiting in the
    // queue then finds nothing out of date and does just the small layout.
    m_isFitPending = false;
    bool isNew = std::exchange(m_isOutOfDate, false);
    if (isNew)
        FillGrid();
    // A row that was ticked or edited stays under the mouse, whatever the rows are sorted by.
    if (isNew || m_grid.GetRows()->GetCount() != m_grid.GetRecords()->GetCount())
        m_grid.Populate();
    if (isNew)
        m_grid.AdjustColWidth();
    else
        m_grid.GrowColumns();
    // ShowAccount reads this mark later to find the account whose orders were left here. Pages
    // whose rows have accounts of their own have no sender and store nothing.
    if (auto* account = GetSender())
        DealMgr()->GetLogins().GetPlaces().Set(
            GetPlace().name, SentFrom, GetMarkOf(account->id), PlaceMemory::EveryRun);
    OnRowsChanged();
    return 0;
}

// ---- The bucket ---------------------------------------------------------------------------------------------------

void CViewTradeM::ShowBucket(const CString& tabKey)
{
    m_bucket.SetKey(tabKey);
    ShowOrders();
}

// What stands ready on a page that sends from one account stays with its own, for whomever the window works now.
bool CViewTradeM::ShowAccount()
{
    // The window's present choice is shown first and then overruled if the bucket holds an order
    // of the remembered account. Without such an order the present choice stands. The return value
    // compares the selection before and after, which lets OnTradeAction skip a refill when nothing
    // has moved.
    int before = m_accountFilter.GetCurSel();
    m_accountFilter.ShowChoice();
    auto last = DealMgr()->GetLogins().GetPlaces().Get(GetPlace().name, SentFrom);
    auto orders = m_bucket.GetOrders();
    auto kept = std::ranges::find(orders, last, [](auto& order) { return GetMarkOf(order.account); });
    if (kept != orders.end())
        m_accountFilter.Select(kept->account);
    return m_accountFilter.GetCurSel() != before;
}

void CViewTradeM::ShowOrders()
{
    m_isOutOfDate = true;
    OnFit(0, 0);
}

void CViewTradeM::FillGrid()
{
    m_bucket.Follow(true);
    m_grid.Clear();
    for (auto& order : GetShownOrders())
        Show(order);
}

std::vector<COrder> CViewTradeM::GetShownOrders() const
{
    auto orders = m_bucket.GetOrders();
    std::erase_if(orders, [this](auto& order) { return !IsShown(order); });
    return orders;
}

// The order of the tests counts. An order without an account is shown even while logged out, one
// with an account needs a connection, and only then does the box decide. A box that shows neither
// all accounts nor a chosen one hides every order that names an account.
bool CViewTradeM::IsShown(const COrder& order) const
{
    if (order.account.IsEmpty()) // perhaps prepared before the login
        return true;
    if (!DealMgr()->IsConnected())
        return false;
    if (!m_accountFilter.m_hWnd || m_accountFilter.ShowsAll())
        return true;
    auto* account = m_accountFilter.GetAccount();
    return account && order.account == account->id;
}

void CViewTradeM::TurnTo(const COrder& order)
{
    m_accountFilter.TurnTo(order.account);
    ShowOrders();
}

bool CViewTradeM::Store(const COrder& order, const COrder& before)
{
    // A refusal leaves the bucket as it was, but the row already holds the new value, so it has to
    // be written back from the copy made before the edit.
    if (m_bucket.Update(order))
        return true;
    Show(before); // nothing moves under the mouse
    return false;
}

LRESULT CViewTradeM::OnBucketChanged(WPARAM wParam, LPARAM)
{
    // A reload is handled before the test of the tab, because it may carry no order and concerns
    // each page. Notices about an order of another bucket end at that test.
    auto& notice = *reinterpret_cast<const BucketChangeNotice*>(wParam);
    if (notice.kind == BucketChange::Reloaded) // the keys of the rows are others
        ShowOrders();
    if (notice.kind == BucketChange::Reloaded || notice.kind == BucketChange::KeepingChanged)
        ShowKeepBox();
    if (!notice.order || !m_bucket.Is(notice.tab))
        return 0;
    // An order that was given to an account that isn't shown leaves the grid just like a removed
    // one, though the bucket still has it.
    if (notice.kind == BucketChange::OrderRemoved || !IsShown(*notice.order))
        RemoveOrderRecord(m_grid, notice.order->bucketKey);
    else
        Show(*notice.order);
    FitLater();
    return 0;
}

// ---- Orders handed over -------------------------------------------------------------------------------------------

void CViewTradeM::SetOrder(COrderArray* orders)
{
    if (orders)
        Take(CopyOrders(*orders));
}

bool CViewTradeM::Take(std::vector<COrder> orders)
{
    if (orders.empty())
        return true;
    // Both checks come before TurnTo, so a batch that is refused doesn't switch the account box.
    // If several orders are hidden, the first of them decides which account is shown.
    if (!CheckOrderCount(m_grid, static_cast<int>(orders.size())) || !AdmitOrders(*this, m_page, orders))
        return false;
    auto isHidden = [this](auto& order) { return !IsShown(order); };
    if (auto hidden = std::ranges::find_if(orders, isHidden); hidden != orders.end())
        TurnTo(*hidden);
    return Add(std::move(orders));
}

void CViewTradeM::FitToPage(COrder& order) const
{
    if (m_page.isAfterHours && m_page.IsFor(order))
        Choose(order, OrderField::Session, GX_TT_FIXED, m_page);
}

bool CViewTradeM::Add(std::vector<COrder> orders)
{
    auto* account = GetSender();
    for (auto& order : orders) {
        FitToPage(order);
        OrderTicket::KeepOffered(order, m_page.barType, OrderTicket::Condition);
        if (!order.tradeDate.GetTime()) // else it is from a file
            DealMgr()->GetOrderTDate(&order);
        if (account) {
            // On a page with one sender, an order keeps its account if the box lists it and
            // otherwise gets the chosen one. With A and B in the box and A chosen, an order of B
            // stays with B, and one of C goes to A.
            auto* own = m_accountFilter.Find(order.account);
            order.SetAccount(own ? *own : *account);
        }
    }
    if (!m_bucket.KeepsOrders()) // it is made now, and begins with the page's box
        OnKeepBox();
    return m_bucket.Add(orders);
}

// ---- Sending ------------------------------------------------------------------------------------------------------

bool CViewTradeM::CheckAll(const std::vector<COrder>& orders)
{
    // Returns false in every case, so that a caller can report and refuse in one statement. The
    // log is written before the message box, which waits for the user.
    auto report = [&](const char* code, const CString& text) {
        WriteProgramLog(LogError, "%s %s %s", GetRuntimeClass()->m_lpszClassName, code, text);
        qoShowMessageStr(this, text, MB_OK | MB_ICONEXCLAMATION);
        return false;
    };
    if (orders.empty())
        return report("CHECK_SEL", GetString(texts::TickOrders));
    // Stops at the first obstacle, so the user sees one message at a time and none of the orders
    // goes out, not even those without an obstacle.
    for (auto& order : orders) {
        auto obstacle = FindObstacle(order);
        if (!obstacle)
            continue;
        WindowGuard alive(this);
        report(obstacle->code, obstacle->text);
        if (alive && obstacle->isInRow)
            m_grid.FocusRow(order.bucketKey);
        return false;
    }
    return true;
}

// Orders that came with settings have none: the user confirms the one that they get.
bool CViewTradeM::AskForAccount(std::vector<COrder>& orders)
{
    // These point into the vector of the caller, which must not grow or shrink while they are in
    // use. The orders are Send's own copies, so an answer of No leaves those in the bucket without
    // an account.
    std::vector<COrder*> nobodys;
    for (auto& order : orders) {
        if (order.account.IsEmpty())
            nobodys.push_back(&order);
    }
    auto* chosen = GetChosenAccount();
    for (auto* order : nobodys) {
        if (chosen)
            order->SetAccount(*chosen);
        else if (!FillAccount(*order))
            return false;
    }
    // The test for empty comes first for two reasons: nothing has to be confirmed then, and
    // front() would not be valid.
    return nobodys.empty()
        || qoShowMessage(this, WithoutAccountText, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2,
               static_cast<int>(nobodys.size()), nobodys.front()->accountText)
        == IDYES;
}

// The store keeps what isn't accepted, and tells the page of each.
void CViewTradeM::Send(std::vector<COrder> orders)
{
    if (SendPress::IsSecond() || (orders.empty() && DealMgr()->IsSending())) // the first press has sent them
        return;
    WindowGuard alive(this);
    // Held before the first question, because the page and its m_bucket may be gone when the user
    // has answered. From bucket.Send on, members are used only if the guard still says so.
    auto bucket = m_bucket.Hold();
    if (!AskAbout(orders) || !CheckAll(orders) || !AskForAccount(orders))
        return;
    auto& first = orders.front();
    bool areForOne = std::ranges::all_of(orders, [&](auto& order) { return order.account == first.account; });
    // Points into the local vector, so it has to be put back before this method returns. Putting
    // back the earlier value, not null, keeps an outer Send intact if this one runs inside its
    // message loop. For accounts A, A, B it is null, and no window turns to anyone.
    auto* earlier = std::exchange(m_sending, areForOne ? &first : nullptr);
    int opensReport = 0;
    bool isSent = bucket.Send(orders, opensReport);
    if (alive)
        m_sending = earlier;
    if (!areForOne)
        first.account.Empty(); // his list would turn the window to him
    if (isSent && alive && opensReport && m_grid.GetOrderRows().empty()) // else the user has work here
        ShowReportOf(first);
}

// The other rows can be edited while an order is on its way.
LRESULT CViewTradeM::OnOrderLeaves(WPARAM next, LPARAM payload)
{
    auto& order = *reinterpret_cast<const COrder*>(payload);
    // Matches by CID, and m_sending is the first order of its batch, so ten orders of one account
    // turn the window once.
    if (m_sending && m_sending->CID == order.CID)
        AccountChoice(order.TSID, GetPlace(), m_page.accountKinds).Choose(order.account, AccountChoice::Look);
    // An order without a row here leaves the next step as the sender of the message has set it.
    if (!m_grid.Find(order.bucketKey))
        return 0;
    *reinterpret_cast<NextStep*>(next) = NextStep::GoesOn;
    return 0;
}

void CViewTradeM::OnSend()
{
    // A value still being typed has to reach its order before GetTickedOrders reads the rows. If
    // the editor refuses it, nothing is sent.
    if (!m_grid.GetEditor()->Commit())
        return;
    // Both are asked before the focus moves and before a message box can come up, so that they
    // describe the moment of the press.
    bool hasComeUp = !HasUserChosenWindow(), hasJustCome = HasJustCome(*this);
    m_grid.SetFocus(); // where the next key sends nothing
    if (hasComeUp)
        qoShowMessageStr(this, trade_text::Text(trade_text::CameByItself), MB_OK | MB_ICONWARNING);
    else if (hasJustCome)
        TellGone(*this);
    else
        Send(m_grid.GetTickedOrders());
}

// ---- What the user does -------------------------------------------------------------------------------------------

BOOL CViewTradeM::PreTranslateMessage(MSG* message)
{
    return IsIdleRepeat(*message) || IsStrayPress(*message) || CViewTrade::PreTranslateMessage(message);
}

// A held Return sends once.
bool CViewTradeM::IsIdleRepeat(const MSG& message) const
{
    // Windows sets bit 30 of lParam if the key was already down. In the high word that is bit 14,
    // which is KF_REPEAT. The first press has it clear and passes.
    return message.message == WM_KEYDOWN && message.wParam == VK_RETURN && HIWORD(message.lParam) & KF_REPEAT;
}

// A press ends what is being typed, and does nothing more if that is refused.
bool CViewTradeM::IsStrayPress(const MSG& message)
{
    WindowGuard alive(this);
    // The test covers three harmless cases: no press, a press in the window that has the focus,
    // and an edit that was accepted. They let the message go on. Commit may also end this page,
    // and then true keeps PreTranslateMessage from calling the base class on a destroyed window.
    if (message.message != WM_LBUTTONDOWN || message.hwnd == ::GetFocus() || m_grid.GetEditor()->Commit())
        return !alive;
    if (alive)
        m_grid.GetEditor()->Cancel();
    return true;
}

void CViewTradeM::OnRowButton(NMHDR* header, LRESULT*)
{
    auto& notice = *reinterpret_cast<QOT_NM_REPORTBUTTON*>(header);
    if (auto* row = RowOf(notice))
        OnRowAction(*row, notice.action);
}

void CViewTradeM::OnCellEdited(NMHDR* header, LRESULT*)
{
    auto& notice = *reinterpret_cast<XTP_NM_REPORTRECORDITEM*>(header);
    if (auto* row = RowOf(notice); row && notice.column)
        OnEdited(*row, m_grid.FieldOf(*notice.column));
}

void CViewTradeM::OnGridClick(NMHDR* header, LRESULT*)
{
    auto& notice = *reinterpret_cast<XTP_NM_REPORTRECORDITEM*>(header);
    // With five open rows, four of them ticked, a click on the header ticks all; the next click
    // finds none left to tick and unticks them. Rows that aren't open don't count, or one of them
    // could keep the header from unticking.
    auto canTick = [](auto* row) { return row->IsOpen() && !row->IsTicked(); };
    if (!notice.row && notice.column && m_grid.FieldOf(*notice.column) == OrderField::Tick)
        TickAll(std::ranges::any_of(m_grid.GetOrderRows(), canTick));
}

void CViewTradeM::OnGridKey(NMHDR* header, LRESULT*)
{
    auto& notice = *reinterpret_cast<XTP_NM_REPORTRECORDITEM*>(header);
    auto* row = RowOf(notice);
    if (!row || (notice.key != VK_SPACE && notice.key != VK_DELETE))
        return;
    // The key is set to 0 in the notice for both keys, so it is no longer there for whoever reads
    // the notice afterwards.
    if (std::exchange(notice.key, 0u) == VK_DELETE)
        return OnRowAction(*row, RowDelete);
    m_bucket.Tick(row->Order(), !row->IsTicked());
}

void CViewTradeM::OnEdited(CQNVStockTradeRec& row, OrderField field)
{
    if (field == OrderField::Tick)
        return m_bucket.Tick(row.Order(), row.IsTicked());
    // ReadCell writes into the row's own order, so the copy has to be made first. Store needs it
    // to undo the edit, and the test below needs the side from before.
    auto before = row.Order();
    if (!row.ReadCell(field))
        return;
    auto order = row.Order();
    auto bucket = m_bucket.Hold();
    if (!Store(order, before))
        return;
    // Tested twice: on the edited order to decide whether to ask, and again inside the change,
    // because the order may have become another while the question was open. The question comes
    // just when the side was edited and wasn't a sale before.
    auto mayTurn = [](auto& sale) { return sale.orderType == GX_OT_CASH && MaySellFirst(sale); };
    if (field == OrderField::Side && !before.IsSell() && m_page.asksToSellFirst && mayTurn(order)
        && AskToSellFirst(*this))
        bucket.Change(
            order.bucketKey, [&](COrder& sale) { sale.orderType = mayTurn(sale) ? GX_OT_SELLFIRST : sale.orderType; });
}

void CViewTradeM::OnRowAction(CQNVStockTradeRec& row, UINT action)
{
    // A copy, since sending, deleting or a notice during a dialog can remove the row while this
    // method still needs its order.
    auto order = row.Order();
    auto bucket = m_bucket.Hold();
    if (action == RowSend) {
        Send({ order });
    } else if (action == RowDelete) {
        if (AsksToDelete(1))
            bucket.Remove({ order });
    } else if (action == RowChangeSymbol && row.IsOpen()) {
        if (auto change = ChooseProduct(*this, order))
            bucket.Change(order.bucketKey, change); // another window may have changed the rest meanwhile
    }
}

void CViewTradeM::TickAll(bool isTicked)
{
    // Goes through the rows of the grid, so orders that the account box hides keep their ticks as
    // they are.
    for (auto& order : m_grid.GetOrders())
        m_bucket.Tick(order, isTicked);
}

void CViewTradeM::OnToMarket()
{
    std::vector<COrder> orders;
    // Takes every open row, ticked or not. Orders are collected, not rows, because the grid may be
    // refilled while the question is open; the bucket then finds each one by its key.
    for (auto* row : m_grid.GetOrderRows()) {
        if (row->IsOpen())
            orders.push_back(row->Order());
    }
    auto bucket = m_bucket.Hold();
    constexpr UINT Question = MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2;
    if (orders.empty() || qoShowMessage(this, AllToMarketText, Question, static_cast<int>(orders.size())) != IDYES)
        return;
    for (auto& order : orders)
        bucket.Change(order.bucketKey, SetToMarket);
}

bool CViewTradeM::AsksToDelete(std::size_t count)
{
    // Yes is the default button here, unlike in the questions about market orders, missing
    // accounts and replacing.
    return qoShowMessage(this, count > 1 ? DeleteSeveralText : texts::AskDelete, MB_YESNO | MB_ICONQUESTION,
               static_cast<int>(count))
        == IDYES;
}

void CViewTradeM::OnDelete()
{
    // Read before the question, so what is deleted is what was ticked when the user was asked,
    // even if ticks change meanwhile.
    auto ticked = m_grid.GetTickedOrders();
    auto bucket = m_bucket.Hold();
    if (ticked.empty())
        qoShowMessage(this, texts::TickOrders, MB_OK | MB_ICONEXCLAMATION);
    else if (AsksToDelete(ticked.size()))
        bucket.Remove(ticked);
}

void CViewTradeM::OnKeepBox()
{
    m_bucket.SetKeepsOrders(IsDlgButtonChecked(KeepBox));
}

void CViewTradeM::ShowKeepBox()
{
    // A bucket that hasn't been made yet has no setting. The box then keeps what was loaded into
    // it, and Add hands that over with the first orders.
    if (auto keeps = m_bucket.KeepsOrders())
        CheckDlgButton(KeepBox, *keeps);
}

// ---- Files --------------------------------------------------------------------------------------------------------

// What stands there when the user asks for it: a logout behind the dialog empties the page.
void CViewTradeM::Export(const OrdersFileKind& kind)
{
    auto orders = m_grid.GetOrders();
    auto path = AskForOrdersFile(*this, kind, false);
    if (!path.IsEmpty() && !SaveOrdersFile(path, kind, orders))
        qoShowMessage(this, texts::OrdersNotWritten, MB_OK | MB_ICONWARNING);
}

void CViewTradeM::OnImport()
{
    WindowGuard alive(this);
    auto path = AskForOrdersFile(*this, BucketOrders, true);
    if (path.IsEmpty() || !alive)
        return;
    if (auto orders = LoadOrdersFile(path, BucketOrders))
        ReplaceOrders(std::move(*orders));
    else
        qoShowMessage(this, texts::WrongImportFormat, MB_OK | MB_ICONWARNING);
}

// They take the place of what is shown, but for what the broker may have. Orders of accounts that aren't shown stay
// out, and a file without any for this page changes nothing.
void CViewTradeM::ReplaceOrders(std::vector<COrder> orders)
{
    auto count = orders.size();
    KeepOrdersOfPage(m_page, orders);
    // For a file of ten orders of which the page takes eight, leftOut is 2. If three of the eight
    // belong to accounts that aren't shown, hidden is 3 and five remain to be added.
    auto leftOut = static_cast<int>(count - orders.size());
    auto hidden = static_cast<int>(std::erase_if(orders, [this](auto& order) { return !IsShown(order); }));
    if (orders.empty() && !hidden) {
        qoShowMessage(this, texts::WrongImportFormat, MB_OK | MB_ICONWARNING);
        return;
    }
    auto old = GetShownOrders();
    std::erase_if(old, [](auto& order) { return order.GetOutcome() == OrderOutcome::Unclear; });
    // The check gets the growth, not the total: five new orders for four old ones count as 1. The
    // signed sizes matter, because two for six has to give -4, where unsigned ones would wrap
    // around to a huge number.
    if (!CheckOrderCount(m_grid, static_cast<int>(std::ssize(orders) - std::ssize(old))))
        return;
    WindowGuard alive(this);
    // If all usable orders are hidden, nothing is removed and the user just gets the message about
    // the accounts.
    if (!orders.empty()) {
        constexpr UINT Question = MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2;
        auto present = static_cast<int>(old.size());
        bool isAgreed = old.empty() || qoShowMessage(this, AskReplaceText, Question, present) == IDYES;
        if (!isAgreed || !alive)
            return;
        m_bucket.Remove(old);
        Add(std::move(orders));
    }
    if (hidden)
        qoShowMessage(this, AccountsNotShownText, MB_OK | MB_ICONWARNING, hidden);
    if (leftOut && alive)
        qoShowMessage(this, OrdersLeftOutText, MB_OK | MB_ICONWARNING, leftOut);
}

// ---- From others --------------------------------------------------------------------------------------------------

LRESULT CViewTradeM::OnTradeAction(WPARAM action, LPARAM payload)
{
    switch (static_cast<int>(action)) {
    case ActionAddToBucket: {
        auto* order = reinterpret_cast<COrder*>(payload);
        // Works on the caller's order through the pointer, before the copy for Take is made. The
        // result is 1 if the orders were taken, and 0 for a null payload or a refusal.
        if (order) // the form shows what the order has become here
            FitToPage(*order);
        return order && Take({ *order });
    }
    case ActionAddListToBucket:
        return payload && Take(CopyOrders(*reinterpret_cast<const COrderArray*>(payload)));
    case ActionAccountChanged:
        if (ShowAccount())
            ShowOrders();
        return 0;
    default:
        return CViewTrade::OnTradeAction(action, payload);
    }
}

void CViewTradeM::OnAccountChosen()
{
    // Has to come before ShowOrders: until then the grid still holds the rows of the account
    // chosen before, and those are the ones to be given away.
    if (auto* account = GetSender())
        GiveOrdersTo(*account);
    ShowOrders();
    m_accountFilter.OnChosen();
}

// What stands ready follows the account that is chosen beside it: all or none, and only to one without orders here.
void CViewTradeM::GiveOrdersTo(const AccInfo& account)
{
    // The rows are what would move, but the search for his orders covers the whole bucket, hidden
    // ones included. If three orders of A are shown and B has none, all three go to B. If B has
    // one, they stay with A, and B's one is shown instead.
    auto orders = m_grid.GetOrders();
    auto isHis = [&](auto& order) { return order.account == account.id; };
    if (std::ranges::any_of(orders, StaysWithAccount) || std::ranges::any_of(m_bucket.GetOrders(), isHis))
        return;
    for (auto& order : orders) {
        order.SetAccount(account);
        m_bucket.Update(order);
    }
}

LRESULT CViewTradeM::OnQuoteNotice(WPARAM kind, LPARAM payload)
{
    if (auto notice = DataNotify::FromMessage(kind, payload); notice.IsQuote() || notice.GetConnCode())
        m_grid.ShowQuote(notice);
    return 1;
}
