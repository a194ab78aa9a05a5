#include "trade/views/multi/ViewTradeM.h"

#include "libs/qoCommon/Common.h"
#include "libs/qoReport/ActionCells.h"
#include "libs/qoTrade/OrderUtil.h"
#include "libs/qoTrade/TradeTexts.h"
#include "platform/ctl/adapt.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/xml/PropExchange.h"
#include "shell/Messages.h"
#include "trade/records/GridColors.h"
#include "trade/views/multi/OrderEdits.h"
#include "trade/views/OrdersFile.h"
#include "trade/views/TradeHost.h"
#include "util/ProgramLog.h"

IMPLEMENT_DYNCREATE(CViewTradeM, CViewTrade)

namespace {

constexpr UINT WM_FIT_GRID = WM_USER + 0x273; // posted, so that a batch of changes is laid out once

constexpr UINT ChooseOrdersText = 37462, DeleteText = 37463, WrongFileText = 52689, LeftOutText = 45170,
               NotWrittenText = 45171;
constexpr UINT MayNotSellFirstText = 64638, SellFirstText = 64639;
constexpr int FixedPricePage = 2; // view data

BucketType BucketTypeOf(GX_DEAL market)
{
    return market == GX_DEAL_EMERGING                ? BucketEmerging
        : market == GX_DEAL_OVERSEAS                 ? BucketOverseas
        : AccountKindOf(market) == GX_ACCOUNT_FUTOPT ? BucketFutOpt
                                                     : BucketStock;
}

CQNVStockTradeRec* RowOf(const XTP_NM_REPORTRECORDITEM& notice)
{
    return notice.row ? static_cast<CQNVStockTradeRec*>(notice.row->GetRecord()) : nullptr;
}

std::vector<COrder> CopyOrders(const COrderArray& orders)
{
    std::vector<COrder> copies;
    for (auto* order : orders)
        copies.push_back(*order);
    return copies;
}

}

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
ON_MESSAGE(WM_BUCKET_CHANGED, OnBucketNotice)
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotice)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_FIT_GRID, OnFit)
END_MESSAGE_MAP()

CViewTradeM::CViewTradeM(const MultiOrderPage& page)
    : CViewTrade(page.templateId, page.barType)
    , m_page(page)
    , m_grid(page)
{
    GetOwnBar().m_isMultiOrder = 1;
}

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
    StockMgr()->AddNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Add(m_hWnd);
    return 0;
}

void CViewTradeM::OnDestroy()
{
    TurnHostBar(false);
    StockMgr()->RemoveNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Remove(m_hWnd);
    if (auto* store = GetStore())
        store->RemoveListener(m_hWnd);
    CViewTrade::OnDestroy();
}

void CViewTradeM::OnShowWindow(BOOL isShown, UINT status)
{
    if (status == 0)
        TurnHostBar(isShown);
}

// While this page is shown, the bar above it adds orders to it and sends none.
void CViewTradeM::TurnHostBar(bool collects)
{
    auto* bar = GetQotViewFace() ? GetQotViewFace()->GetTradeBar() : nullptr;
    if (bar && std::exchange(bar->m_isMultiOrder, collects) != collects)
        bar->ChangeTrade(bar->GetTrade());
}

void CViewTradeM::OnInitialUpdate()
{
    CViewTrade::OnInitialUpdate();
    if (auto* bucket = FindBucket())
        CheckDlgButton(KeepBox, bucket->KeepOrder != 0);
}

void CViewTradeM::SetViewData(int data)
{
    CViewTrade::SetViewData(data);
    TradeDefaultSetting defaults;
    DealMgr()->GetTradeDefault(defaults);
    m_grid.ShowField(OrderField::LongValid, defaults.allowsLongValid);
    m_grid.ShowField(OrderField::Condition, !DealMgr()->IsTradeSimType() || m_page.GetMarket() != GX_DEAL_STOCK);
    m_grid.ShowField(OrderField::Price, data != FixedPricePage);
    bool hasMarketPrice
        = data != FixedPricePage && m_page.GetMarket() != GX_DEAL_OVERSEAS && m_page.GetMarket() != GX_DEAL_EMERGING;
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
    DWORD keeps = IsDlgButtonChecked(KeepBox);
    PX_DWord(&section, "KeepOrder", keeps);
    CheckDlgButton(KeepBox, keeps != 0);
}

void CViewTradeM::EnableDeal(const char* tsid, BOOL enable)
{
    std::vector<AccInfo> accounts;
    if (auto* service = enable ? DealMgr()->GetTradeService(tsid) : nullptr)
        std::ranges::copy_if(service->GetAccounts(), std::back_inserter(accounts),
            [&](auto& account) { return std::ranges::count(m_page.accountKinds, account.kind) > 0; });
    if (m_accountFilter.m_hWnd)
        m_accountFilter.Fill(accounts, true);
    m_grid.ShowField(OrderField::Account, accounts.size() > 1);
    for (int id : { ImportButton, ExportButton })
        GetDlgItem(id)->EnableWindow(enable);
    CViewTrade::EnableDeal(tsid, enable);
    ShowOrders();
    LayOutPage();
}

// ---- Layout -------------------------------------------------------------------------------------------------------

// The buttons in rows, as many as it takes.
void CViewTradeM::LayOut(CRect area)
{
    constexpr int Margin = 4, Gap = 4;
    CViewTrade::LayOut(area);
    if (GetOwnBar().m_hWnd)
        area.top += GetOwnBar().GetMinMaxSize().cy;
    int rowHeight = CXTPWindowRect(GetDlgItem(SendButton)).Height();
    CPoint at(area.left + Margin, area.top + Margin);
    for (int id : { AccountFilter, TickAllButton, UntickAllButton, ToMarketButton, DeleteButton, SendButton, KeepBox,
             ImportButton, ExportButton }) {
        auto* control = GetDlgItem(id);
        if (!control || !(control->GetStyle() & WS_VISIBLE))
            continue;
        CSize size = CXTPWindowRect(control).Size();
        if (at.x > area.left + Margin && at.x + size.cx > area.right - Margin)
            at = { area.left + Margin, at.y + rowHeight + Gap };
        control->SetWindowPos(
            nullptr, at.x, at.y + (rowHeight - size.cy) / 2, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        at.x += size.cx + Gap;
    }
    area.top = std::min<int>(area.bottom, at.y + rowHeight + Margin);
    m_grid.MoveWindow(area);
}

void CViewTradeM::PaintBackground(CDC& dc, const CRect& area)
{
    dc.FillSolidRect(area, theme::Adapt(theme::Face));
}

LRESULT CViewTradeM::OnColorsChanged(WPARAM, LPARAM)
{
    FollowColorSet(m_grid);
    Invalidate();
    return 0;
}

void CViewTradeM::FitLater()
{
    if (!std::exchange(m_isFitPending, true))
        PostMessage(WM_FIT_GRID);
}

LRESULT CViewTradeM::OnFit(WPARAM, LPARAM)
{
    m_isFitPending = false;
    m_grid.Populate();
    m_grid.AdjustColWidth();
    return 0;
}

// ---- The bucket ---------------------------------------------------------------------------------------------------

CBucketOrderMgr* CViewTradeM::GetStore() const
{
    return GetQotViewFace() ? GetQotViewFace()->GetBucketOrderMgr() : nullptr;
}

// Buckets go when the store is loaded anew, so it is looked up each time.
CBucketTabItem* CViewTradeM::FindBucket(bool creates)
{
    auto* store = GetStore();
    if (!store)
        return nullptr;
    store->AddListener(m_hWnd);
    if (!m_tabKey.IsEmpty())
        return store->FindTab(m_tabKey);
    CString owner = FormatText("View-%d", GetQotViewFace()->GetGroupIndex());
    auto type = BucketTypeOf(m_page.GetMarket());
    if (auto own = store->GetGroupTabs(owner, type); !own.empty())
        return own.front();
    auto* made = creates ? store->AddTab(m_hWnd, owner, type, 0, owner) : nullptr;
    if (made)
        store->SetKeepOrder(made->Key, static_cast<int>(IsDlgButtonChecked(KeepBox)));
    return made;
}

void CViewTradeM::ShowBucket(const CString& tabKey)
{
    m_tabKey = tabKey;
    ShowOrders();
}

void CViewTradeM::ShowOrders()
{
    m_grid.Clear();
    COrderArray orders;
    if (auto* bucket = DealMgr()->IsConnected() ? FindBucket() : nullptr)
        bucket->GetOrders(&orders);
    for (auto* order : orders) {
        if (IsShown(*order))
            m_grid.Put(*order);
    }
    OnFit(0, 0);
}

bool CViewTradeM::IsShown(const COrder& order) const
{
    auto* account = m_accountFilter.GetAccount();
    return !account || order.account == account->id;
}

void CViewTradeM::Store(CQNVStockTradeRec& row)
{
    auto* bucket = FindBucket();
    if (bucket && !GetStore()->UpdateOrder(m_hWnd, bucket->Key, row.Order()))
        ShowOrders(); // it is being sent, or has gone
}

void CViewTradeM::Remove(const std::vector<COrder>& orders)
{
    for (auto& order : orders) {
        if (auto* bucket = FindBucket())
            GetStore()->RemoveOrder(m_hWnd, bucket->Key, order);
    }
}

LRESULT CViewTradeM::OnBucketNotice(WPARAM notice, LPARAM)
{
    OnBucketChanged(*reinterpret_cast<const BucketChangeNotice*>(notice));
    return 0;
}

void CViewTradeM::OnBucketChanged(const BucketChangeNotice& notice)
{
    if (!notice.tab || notice.tab != FindBucket())
        return;
    if (notice.kind == BucketChange::OrderRemoved)
        RemoveOrderRecord(m_grid, notice.order->bucketKey);
    else if (notice.kind != BucketChange::OrderAdded && notice.kind != BucketChange::OrderUpdated)
        return;
    else if (IsShown(*notice.order))
        m_grid.Put(*notice.order);
    FitLater();
}

// ---- Orders handed over -------------------------------------------------------------------------------------------

void CViewTradeM::SetOrder(COrderArray* orders)
{
    if (orders)
        Take(CopyOrders(*orders));
}

bool CViewTradeM::Take(std::vector<COrder> orders)
{
    // The window of the buckets has put them there already.
    std::erase_if(orders, [&](auto& order) { return !order.bucketKey.IsEmpty() && m_grid.Find(order.bucketKey); });
    if (orders.empty())
        return true;
    WindowGuard alive(this);
    if (!CheckOrderCount(m_grid, static_cast<int>(orders.size())) || !Prepare(orders) || !alive)
        return false;
    OfferToSellFirst(orders);
    auto* bucket = alive ? FindBucket(true) : nullptr;
    if (!bucket)
        return false;
    if (!std::ranges::all_of(orders, [&](auto& order) { return IsShown(order); })) {
        m_accountFilter.SetCurSel(0);
        ShowOrders();
    }
    for (auto& order : orders) {
        order.checked = true;
        GetStore()->AddOrder(m_hWnd, bucket->Key, order, nullptr);
    }
    return !orders.empty();
}

bool CViewTradeM::Prepare(std::vector<COrder>& orders)
{
    WindowGuard alive(this);
    for (auto order = orders.begin(); order != orders.end();) {
        bool isTaken = MayKeep(*order) && (m_page.judgesEachOrder ? CheckOrder(*order) : PrepareOrder(*order));
        if (!alive || (!isTaken && !m_page.judgesEachOrder))
            return false;
        order = isTaken ? order + 1 : orders.erase(order);
    }
    return !orders.empty();
}

bool CViewTradeM::MayKeep(const COrder& order)
{
    if (AccountKindOf(order.market) != AccountKindOf(m_page.GetMarket())) {
        qoShowMessageStr(
            this, COrderUtil::OrderCheckErrorString(ORDER_WRONG_MARKET, order.symbol), MB_OK | MB_ICONWARNING);
        return false;
    }
    if (!m_page.asksToSellFirst || order.orderType != GX_OT_SELLFIRST || MaySellFirst(order))
        return true;
    qoShowMessage(this, MayNotSellFirstText, MB_OK | MB_ICONWARNING, order.account, order.symbol);
    return false;
}

bool CViewTradeM::AsksToSellFirst()
{
    return qoShowMessage(this, SellFirstText, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

// Whoever declines keeps the sale as it came.
void CViewTradeM::OfferToSellFirst(std::vector<COrder>& orders)
{
    auto mayTurn = [](auto& order) { return order.orderType == GX_OT_CASH && MaySellFirst(order); };
    if (!m_page.asksToSellFirst || std::ranges::none_of(orders, mayTurn) || !AsksToSellFirst())
        return;
    for (auto& order : orders) {
        if (mayTurn(order))
            order.orderType = GX_OT_SELLFIRST;
    }
}

// ---- Sending ------------------------------------------------------------------------------------------------------

bool CViewTradeM::CheckAll(const std::vector<COrder>& orders)
{
    auto report = [&](const char* code, const CString& text) {
        WriteProgramLog(LogError, "%s %s %s", GetRuntimeClass()->m_lpszClassName, code, text);
        qoShowMessageStr(this, text, MB_OK | MB_ICONEXCLAMATION);
        return false;
    };
    if (orders.empty())
        return report("CHECK_SEL", GetString(ChooseOrdersText));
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

// The store keeps what isn't accepted, and tells the page of each.
void CViewTradeM::Send(std::vector<COrder> orders)
{
    auto* bucket = FindBucket();
    if (!bucket || !CheckAll(orders))
        return;
    COrderArray list;
    ListOrders(orders, list);
    int opensReport = 0;
    WindowGuard alive(this);
    bool isSent = GetStore()->SendOrders(bucket->Key, list, &opensReport, GetOwner(), this);
    if (alive && isSent && opensReport)
        ShowReportOf(orders.front());
}

void CViewTradeM::OnSend()
{
    if (m_grid.GetEditor()->Commit())
        Send(m_grid.GetTickedOrders());
}

// ---- What the user does -------------------------------------------------------------------------------------------

// A held key must not send again what stays after sending.
BOOL CViewTradeM::PreTranslateMessage(MSG* message)
{
    constexpr LPARAM IsRepeated = 1 << 30;
    bool isHeld = message->message == WM_KEYDOWN && message->wParam == VK_RETURN && (message->lParam & IsRepeated);
    return isHeld || CViewTrade::PreTranslateMessage(message);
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
    if (!notice.row && notice.column && m_grid.FieldOf(*notice.column) == OrderField::Tick)
        TickAll(m_grid.GetTickedOrders().size() < m_grid.GetOrderRows().size());
}

void CViewTradeM::OnGridKey(NMHDR* header, LRESULT*)
{
    auto& notice = *reinterpret_cast<XTP_NM_REPORTRECORDITEM*>(header);
    auto* row = RowOf(notice);
    if (!row || (notice.key != VK_SPACE && notice.key != VK_DELETE))
        return;
    if (std::exchange(notice.key, 0u) == VK_DELETE)
        return OnRowAction(*row, RowDelete);
    m_grid.ToggleCheckItem(row, GetCheckAllColumn());
    OnEdited(*row, OrderField::Tick);
}

void CViewTradeM::OnEdited(CQNVStockTradeRec& row, OrderField field)
{
    bool wasSale = row.Order().IsSell();
    if (!row.ReadCell(field))
        return;
    auto key = row.Order().bucketKey;
    if (auto& order = row.Order(); field == OrderField::Side && !wasSale && m_page.asksToSellFirst
        && order.orderType == GX_OT_CASH && MaySellFirst(order)) {
        WindowGuard alive(this);
        bool sellsFirst = AsksToSellFirst();
        auto* asked = alive ? m_grid.Find(key) : nullptr;
        if (!asked)
            return;
        if (sellsFirst)
            asked->Order().orderType = GX_OT_SELLFIRST;
        else
            asked->Order().SetSide(GX_BS_BUY); // as it was
        asked->Show();
    }
    Store(*m_grid.Find(key));
}

void CViewTradeM::OnRowAction(CQNVStockTradeRec& row, UINT action)
{
    auto order = row.Order();
    WindowGuard alive(this);
    if (action == RowSend)
        Send({ order });
    else if (action == RowDelete) {
        if (qoShowMessage(this, DeleteText, MB_YESNO | MB_ICONQUESTION) == IDYES && alive)
            Remove({ order });
    } else if (action == RowChangeSymbol && row.IsOpen() && ChooseProduct(*this, order) && alive) {
        if (auto* changed = m_grid.Find(order.bucketKey)) {
            changed->SetTo(order);
            Store(*changed);
        }
    }
}

void CViewTradeM::TickAll(bool isTicked)
{
    for (auto* row : m_grid.GetOrderRows()) {
        m_grid.CheckItem(row, GetCheckAllColumn(), isTicked);
        if (row->ReadCell(OrderField::Tick))
            Store(*row);
    }
}

void CViewTradeM::OnToMarket()
{
    for (auto* row : m_grid.GetOrderRows()) {
        if (!row->IsOpen())
            continue;
        SetToMarket(row->Order());
        row->Show();
        Store(*row);
    }
}

void CViewTradeM::OnDelete()
{
    auto ticked = m_grid.GetTickedOrders();
    WindowGuard alive(this);
    if (ticked.empty())
        qoShowMessage(this, ChooseOrdersText, MB_OK | MB_ICONEXCLAMATION);
    else if (qoShowMessage(this, DeleteText, MB_YESNO | MB_ICONQUESTION) == IDYES && alive)
        Remove(ticked);
}

void CViewTradeM::OnKeepBox()
{
    if (auto* bucket = FindBucket())
        GetStore()->SetKeepOrder(bucket->Key, static_cast<int>(IsDlgButtonChecked(KeepBox)));
}

// ---- Files --------------------------------------------------------------------------------------------------------

void CViewTradeM::OnExport()
{
    auto path = AskForOrdersFile(*this, false);
    if (path.IsEmpty())
        return;
    std::vector<COrder> orders;
    for (auto* row : m_grid.GetOrderRows())
        orders.push_back(row->Order());
    if (!SaveOrdersFile(path, BucketOrdersRoot, orders))
        qoShowMessage(this, NotWrittenText, MB_OK | MB_ICONWARNING);
}

void CViewTradeM::OnImport()
{
    WindowGuard alive(this);
    auto path = AskForOrdersFile(*this, true);
    if (path.IsEmpty() || !alive)
        return;
    if (auto orders = LoadOrdersFile(path, BucketOrdersRoot))
        ReplaceOrders(std::move(*orders));
    else
        qoShowMessage(this, WrongFileText, MB_OK | MB_ICONWARNING);
}

// The file may come from another login: its accounts are found by what they are called.
bool CViewTradeM::FitsHere(COrder& order) const
{
    auto* service = DealMgr()->GetTradeService();
    bool isOfMarket = m_page.barType == BarFutures ? AccountKindOf(order.market) == GX_ACCOUNT_FUTOPT
                                                   : order.market == m_page.GetMarket();
    bool isKnown = COrderUtil::IsValidSymbol(order.symbol)
        && (!order.HasTwoLegs() || COrderUtil::IsValidSymbol(order.legSymbol));
    if (!service || !isOfMarket || !isKnown || (!m_page.importsStrategyLegs && (order.state & ORDER_STRATEGYLEG)))
        return false;
    auto accounts = service->GetAccountsFor(order.market);
    auto account = std::ranges::find(accounts, order.accountText, [](auto* one) { return CString(one->dispId); });
    if (account == accounts.end())
        return false;
    order.SetAccount(**account);
    order.TSID = DealMgr()->GetActServiceTSID();
    return PrepareOrder(order);
}

// Nothing is lost to a file without an order for this page, nor what the broker may have.
void CViewTradeM::ReplaceOrders(std::vector<COrder> orders)
{
    auto leftOut = static_cast<int>(std::erase_if(orders, [&](auto& order) { return !FitsHere(order); }));
    if (orders.empty()) {
        qoShowMessage(this, WrongFileText, MB_OK | MB_ICONWARNING);
        return;
    }
    if (auto* bucket = FindBucket(true)) {
        auto key = bucket->Key;
        COrderArray list;
        bucket->GetOrders(&list);
        auto old = CopyOrders(list);
        std::erase_if(old, [](auto& order) { return order.GetOutcome() == OrderOutcome::Unclear; });
        Remove(old);
        if (m_accountFilter.m_hWnd)
            m_accountFilter.SetCurSel(0);
        for (auto& order : orders) {
            order.checked = true;
            GetStore()->AddOrder(m_hWnd, key, order, nullptr);
        }
        ShowOrders();
    }
    if (leftOut)
        qoShowMessage(this, LeftOutText, MB_OK | MB_ICONWARNING, leftOut);
}

// ---- From others --------------------------------------------------------------------------------------------------

LRESULT CViewTradeM::OnTradeAction(WPARAM action, LPARAM payload)
{
    switch (static_cast<int>(action)) {
    case ActionAddToBucket:
        return payload && Take({ *reinterpret_cast<const COrder*>(payload) });
    case ActionAddListToBucket:
        return payload && Take(CopyOrders(*reinterpret_cast<const COrderArray*>(payload)));
    case ActionBucketChanged:
        if (payload)
            OnBucketChanged(*reinterpret_cast<const BucketChangeNotice*>(payload));
        return 1;
    case ActionAccountChanged:
        return payload ? FollowAccount(*reinterpret_cast<const TradeAccountChange*>(payload)) : 0;
    default:
        return CViewTrade::OnTradeAction(action, payload);
    }
}

LRESULT CViewTradeM::FollowAccount(const TradeAccountChange& change)
{
    auto* shown = m_accountFilter.GetAccount();
    if (change.isForViews || change.account.IsEmpty()
        || (shown && (shown->kind != change.kind || change.account == shown->id))
        || !m_accountFilter.Select(change.account))
        return 0;
    ShowOrders();
    return 1;
}

LRESULT CViewTradeM::OnQuoteNotice(WPARAM kind, LPARAM payload)
{
    if (auto notice = DataNotify::FromMessage(kind, payload); notice.IsQuote())
        m_grid.ShowQuote(notice);
    return 1;
}
