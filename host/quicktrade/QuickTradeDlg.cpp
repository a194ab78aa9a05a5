/*
 * Runs a window that places and cancels orders and lets them wait for a price, joining an entry
 * form, a price ladder, a side bar and the known orders of one account and symbol. Another symbol
 * goes through ShowSymbol to ShowAccount, which empties what the former had and asks the broker
 * anew. Answers arrive in OnQueryResult or OnQueryError, and ShowOrders and ShowLack put them in
 * sight. Sending and asking the user can run other messages, even the end of this window, so those
 * steps hold a WindowGuard and count in m_sendings, which keeps OnClose from ending it meanwhile.
 */
#include "host/quicktrade/QuickTradeDlg.h"

#include "host/quicktrade/TouchOrders.h"
#include "libs/addons/WVHelper.h"
#include "libs/broker/GxObj.h"
#include "libs/broker/gxorders.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/OrderForm.h"
#include "libs/orders/OrderGate.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/SendPress.h"
#include "libs/orders/TradeCenter.h"
#include "libs/orders/TradeMessages.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradingHours.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/quotes/DataNotify.h"
#include "libs/text/Texts.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/win/hand.h"
#include "shell/AppValues.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"
#include "shell/TradePlaces.h"
#include "trade/ladder/MITTask.h"
#include "trade/ladder/QTSettingDlg4.h"
#include "trade/ladder/TouchPrice.h"
#include "trade/views/TradeLayoutOwner.h"
#include "ui/ToolBar.h"
#include "util/Config.h"
#include "util/Services.h"

IMPLEMENT_DYNAMIC(CQuickTradeDlg, CPinnedDlg)

namespace {

constexpr UINT TemplateId = 25171, QuickTradeCommand = 6264;
enum Control : UINT { LadderId = 2, ContractBarId, StockBarId };
constexpr UINT NothingToCancelText = 64197, NotAllCancelledText = 64198, PressLostText = 64196;
constexpr int WindowClosed = 2;
constexpr int SideBarWidth = 150, LeastLadderWidth = 380, TouchColumnsWidth = 140;
constexpr CSize UsualSize { 620, 640 }, LeastSize { LeastLadderWidth, 420 };

// Of the user, who may move his settings while it is open.
CString GetLadderFolder()
{
    return Services().GetConfig()->GetUserDataFolder();
}

// The index ties a place to its settings: those with index 3 have the place "ladder 3".
// FindSettings compares the same places to choose an entry.
TradePlace GetPlaceOf(const CQTModeData4& settings, const IMainFrame* frame)
{
    return GetWindowPlace(frame, CString(FormatText("ladder %d", settings.index)));
}

// Takes the orders over from the array and frees them once their content has been moved out. The
// array keeps dangling pointers, so a caller must neither read nor delete them afterwards.
std::vector<COrder> TakeOver(CPtrArray& given)
{
    std::vector<COrder> orders;
    for (auto* item : given)
        orders.push_back(std::move(*std::unique_ptr<COrder>(static_cast<COrder*>(item))));
    return orders;
}

// Without the codes before it.
CString GetMessagePart(const CString& fault)
{
    constexpr std::string_view Mark = "Error Message:";
    int at = fault.Find(Mark);
    // "12 Error Message:Too late" gives "Too late", and a text without the mark comes back whole.
    return at < 0 ? fault : fault.Mid(at + static_cast<int>(Mark.size()));
}

}

BEGIN_MESSAGE_MAP(CQuickTradeDlg, CPinnedDlg)
ON_WM_CLOSE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_MESSAGE(WM_ORDER_LEAVES, OnOrderLeaves)
ON_MESSAGE(WM_ORDER_NOTICE, OnOrderNotice)
ON_MESSAGE(WM_TRADE_ORDERS_CHANGED, OnOrdersChanged)
ON_MESSAGE(WM_RW_NOTIFY, OnMarketNotice)
END_MESSAGE_MAP()

// ---- Life ---------------------------------------------------------------------------------------------------------

CQuickTradeDlg::CQuickTradeDlg(IWVApp& app, const Windows& all, bool leavesKeys)
    : CPinnedDlg(TemplateId, true)
    , m_app(app)
    , m_all(all)
    , m_leavesKeys(leavesKeys)
{
}

CQuickTradeDlg::~CQuickTradeDlg()
{
    // Destroyed here, while the object is still a CQuickTradeDlg, so that OnDestroy of this class
    // runs. In the destructor of a base class its members would already be gone.
    DestroyWindow();
}

CString CQuickTradeDlg::GetServiceOf(IMainFrame* frame)
{
    return GetChosenService(frame ? frame->GetWnd() : nullptr);
}

BOOL CQuickTradeDlg::Create(CWnd& manager, IMainFrame* frame)
{
    if (!m_app.GetQTHelper() || m_app.GetQTHelper()->RegisterWnd(this) < 0)
        return FALSE;
    // FindSettings asks for the service of m_frame, and the place follows from the index of the
    // settings, so these steps keep their order. m_known stays as the loaded state that later
    // saving and reloading compare with.
    m_frame = frame;
    m_settings = m_known = FindSettings(frame);
    m_place = GetPlaceOf(m_settings, frame);
    SetTopMost(m_settings.isTopMost);
    return CDialog::Create(TemplateId, &manager);
}

// Those of the last window of this user that isn't open; else new ones.
CQTModeData4 CQuickTradeDlg::FindSettings(const IMainFrame* frame) const
{
    auto* service = DealMgr()->GetTradeService(GetServiceOf(m_frame));
    auto isOpen = [&](int entry) {
        return std::ranges::any_of(m_all, [=](auto& window) { return window->m_settings.index == entry; });
    };
    // Settings without a client fit whoever is logged in. Without a service there are no accounts
    // to compare with, and no entry is held back.
    auto isOfOthers = [&](const CString& client) {
        return !client.IsEmpty() && service && std::ranges::none_of(service->GetAccounts(), [&](auto& account) {
            return client == GetMarkOf(account.uid);
        });
    };
    auto entries = CQTModeData4::LoadAll(GetLadderFolder());
    CQTModeData4 begun;
    // Counts up from the default index until neither an open window nor a stored entry has it, so
    // that new settings don't share an index with others.
    while (isOpen(begun.index) || std::ranges::count(entries, begun.index, &CQTModeData4::index))
        ++begun.index;
    begun.client = service ? GetMarkOf(service->GetPlaces().GetUser()) : CString();
    std::erase_if(entries, [&](auto& entry) { return isOpen(entry.index) || isOfOthers(entry.client); });
    if (entries.empty())
        return begun;
    std::ranges::reverse(entries);
    // Has the same order as the entries, because the index found in it is used on them.
    std::vector<TradePlace> places;
    for (auto& entry : entries)
        places.push_back(GetPlaceOf(entry, frame));
    auto found = entries[FindPlaceLeftLast(places)];
    // Settings that were stored without a client get that of the current user from here on.
    found.client = found.client.IsEmpty() ? begun.client : found.client;
    return found;
}

BOOL CQuickTradeDlg::OnInitDialog()
{
    CPinnedDlg::OnInitDialog();
    m_form.onSymbol = [this] { ShowSymbol(); };
    m_form.onAccount = [this] { ShowAccount(); };
    m_form.onSettings = [this] { EditSettings(); };
    // SendMessage returns when the frame has handled the message, so the pointer into the client's
    // text stays valid for as long as it is read.
    m_form.onLogin = [this](const CString& client) {
        m_frame->GetWnd()->SendMessage(
            WM_TRADE_ACTION, static_cast<WPARAM>(ActionAccountDialog), reinterpret_cast<LPARAM>(client.GetString()));
    };
    m_ladder.SetQuickTradeWnd(this);
    m_ladder.SetStockPool(&m_pool);
    if (!m_form.Create(*this, m_place, m_settings, GetServiceOf(m_frame))
        || !m_ladder.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(), this, LadderId)
        || !m_contractBar.Create(this, ContractBarId, this) || !m_stockBar.Create(this, StockBarId, this))
        return FALSE;
    for (CQTBarInterface4* bar :
        { static_cast<CQTBarInterface4*>(&m_contractBar), static_cast<CQTBarInterface4*>(&m_stockBar) })
        bar->LoadProducts();
    // The children have to exist before the window is registered, since the handlers of these
    // notices write to the form, the ladder and the bars.
    DealMgr()->AddNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Add(m_hWnd);
    GetTradeHub()->AddNotifyWnd(m_hWnd);
    if (auto* center = DealMgr()->GetTradeCenter())
        center->AddNotifyWnd(m_hWnd);
    m_app.AddEventSink(this);
    m_app.GetMITHost()->AddListener(this);
    SetMinSize(LeastSize);
    PlaceWindow();
    ShowSymbol();
    // FALSE keeps Windows from giving the keyboard to the first control of the dialog.
    return FALSE;
}

void CQuickTradeDlg::OnDestroy()
{
    m_form.KeepTerms();
    // The rectangle can be read only while the window exists, and it has to be in m_settings
    // before SaveSettings writes them.
    KeepPlace();
    SaveSettings();
    LeavePlace(m_place, GetActivation());
    DealMgr()->RemoveNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Remove(m_hWnd);
    GetTradeHub()->RemoveNotifyWnd(m_hWnd);
    m_app.GetQTHelper()->UnregisterWnd(this, nullptr);
    m_app.RemoveEventSink(this);
    m_app.GetMITHost()->RemoveListener(this);
    CPinnedDlg::OnDestroy();
}

void CQuickTradeDlg::OnClose()
{
    // While m_sendings isn't zero, a call further down the stack still works with this object, so
    // the request to close is dropped. Where touch orders are on, the user can also keep the
    // window by declining to hide them.
    if (!m_sendings && (!m_settings.IsMITEnabled() || MayHideTasks()))
        End();
}

void CQuickTradeDlg::End()
{
    if (m_sink)
        m_sink->OnWindowEvent(this, WindowClosed); // deletes this
}

void CQuickTradeDlg::Show(bool isShown)
{
    if (!isShown)
        return void(ShowWindow(SW_HIDE));
    // The exchange makes this count once: a window made with leavesKeys first shows itself without
    // taking the keyboard, and later showings activate it.
    if (std::exchange(m_leavesKeys, false))
        return ComeToFront();
    Reveal();
    SetActiveWindow();
    RestoreFocus();
}

// A logout ends the window. While other clients come or go, its orders stay in sight.
void CQuickTradeDlg::OnLoginStateChanged(int)
{
    if (!DealMgr()->IsConnected(GetServiceId()))
        return End();
    // Read before the refresh and only tested for null afterwards, so it doesn't matter what the
    // refresh does to the accounts. Where none was shown, ShowAccount starts afresh with the one
    // that may be chosen now.
    auto* shown = m_form.GetAccount();
    m_form.RefreshAccounts();
    shown ? AskAll() : ShowAccount();
}

// ---- Its place ----------------------------------------------------------------------------------------------------

void CQuickTradeDlg::PlaceWindow()
{
    CRect place(CPoint(m_settings.left, m_settings.top), CSize(m_settings.width, m_settings.height));
    if (place.IsRectEmpty()) {
        auto screen = CXTPDrawHelpers::GetWorkArea(GetFrameMgr()->GetActiveMainFrame()->GetWnd());
        // Windows without a stored size are staggered by their index. With index 2 the step is 48,
        // so on a screen centred at 960 the left edge is 960 - (310 - 48) = 698 instead of 650.
        int step = 24 * m_settings.index;
        place = CRect(screen.CenterPoint() - CSize(UsualSize.cx / 2 - step, UsualSize.cy / 2 - step), UsualSize);
    }
    auto screen = CXTPDrawHelpers::GetWorkArea(place); // the one where it was may be gone
    // The size is cut to the screen first, else the upper bound of clamp could lie below the lower
    // one, which it doesn't allow. On a screen from 0 to 1920, a window 620 wide with its left
    // edge at 1500 moves to 1300.
    int width = std::min<int>(place.Width(), screen.Width()), height = std::min<int>(place.Height(), screen.Height());
    SetWindowPos(nullptr, std::clamp<int>(place.left, screen.left, screen.right - width),
        std::clamp<int>(place.top, screen.top, screen.bottom - height), width, height, SWP_NOZORDER | SWP_NOACTIVATE);
}

void CQuickTradeDlg::KeepPlace()
{
    CRect window;
    GetWindowRect(window);
    m_settings.left = window.left;
    m_settings.top = window.top;
    m_settings.width = window.Width();
    m_settings.height = window.Height();
    m_settings.isTopMost = IsTopMost();
}

void CQuickTradeDlg::OnSize(UINT type, int width, int height)
{
    CPinnedDlg::OnSize(type, width, height);
    // Sizes also arrive during creation. The stock bar is the last child to be created, so once it
    // has a window the others have theirs.
    if (type != SIZE_MINIMIZED && m_stockBar.m_hWnd)
        LayOut();
}

CQTBarInterface4& CQuickTradeDlg::SideBar()
{
    return GetMarket() == QTStock ? static_cast<CQTBarInterface4&>(m_stockBar) : m_contractBar;
}

void CQuickTradeDlg::LayOut()
{
    auto area = GetContentRect();
    m_form.MoveWindow(area.left, area.top, area.Width(), CQuickTradeForm::Height);
    area.top += CQuickTradeForm::Height;
    auto& bar = SideBar();
    // The ladder's 380 and the bar's 150 make 530: from that width on the bar is shown, and at 529
    // the ladder takes the whole width.
    bool showsBar = m_settings.showsSideBar && area.Width() >= LeastLadderWidth + SideBarWidth;
    for (CWnd* other : { static_cast<CWnd*>(&m_contractBar), static_cast<CWnd*>(&m_stockBar) })
        other->ShowWindow(other == &bar && showsBar ? SW_SHOWNA : SW_HIDE);
    if (showsBar) {
        bar.MoveWindow(area.right - SideBarWidth, area.top, SideBarWidth, area.Height());
        area.right -= SideBarWidth;
    }
    m_ladder.MoveWindow(area);
    Invalidate();
}

// ---- Symbol and settings ------------------------------------------------------------------------------------------

void CQuickTradeDlg::ShowSymbol()
{
    auto symbol = GetSymbol();
    // The pool holds one symbol at a time, the one whose quote OnMarketNotice looks up and
    // refreshes.
    m_pool.ClearPoolStockKey();
    m_pool.AddPoolStockKey(symbol);
    if (auto* key = m_pool.GetPoolStockKey(symbol))
        key->UpdateQuote();
    SetWindowText(GetCommandText(QuickTradeCommand, CaptionPart) + " " + m_form.DescribeSymbol());
    if (!m_ladder.SetSymbol(symbol, m_form.GetMarket()))
        m_ladder.ResetLadder();
    SideBar().SetSymbol(symbol, m_form.GetMarket());
    // Another symbol may belong to another market and thus to the other bar, which LayOut brings
    // up while it hides the former.
    LayOut();
    ShowAccount();
}

// What another account or symbol had goes at once, before the broker has answered.
void CQuickTradeDlg::ShowAccount()
{
    auto* account = m_form.GetAccount();
    m_faults.clear();
    m_orders.TurnTo(account ? CString(account->id) : CString(), GetSymbol());
    m_ladder.ApplySettings(GetSettings());
    // TurnTo has marked the list as not whole, so ShowOrders won't reach the bar. What it shows of
    // the former account has to go here.
    SideBar().ForgetAccount();
    m_stockBar.FollowAccount();
    ShowOrders();
    ShowTasks();
    AskAll();
}

void CQuickTradeDlg::SelectSymbol(const CString& symbol, GX_DEAL)
{
    // The same symbol again changes nothing, since ShowSymbol would forget the known orders and
    // ask for them anew. A symbol that the form doesn't take leaves the window as it was, too.
    if (symbol != GetSymbol() && m_form.SetSymbol(symbol))
        ShowSymbol();
}

// What an account holds is traded for that account, in a form that takes its quantity, too.
bool CQuickTradeDlg::Takes(const COrder& order)
{
    return order.account.IsEmpty() && !order.HasTwoLegs() && !order.IsOddLot() && CQuickTradeForm::Takes(order.symbol);
}

bool CQuickTradeDlg::TakeOrder(const COrder& order)
{
    // No side, price or quantity of the order is handed to the form.
    SelectSymbol(order.symbol, order.market);
    ComeToFront();
    return true;
}

// The keyboard stays where the price was clicked.
void CQuickTradeDlg::ComeToFront()
{
    ShowWindow(SW_SHOWNOACTIVATE);
    ApplyTopMost();
}

CQTModeData4 CQuickTradeDlg::GetSettings() const
{
    // The result is a copy: a change to it counts only once it is assigned to m_settings, as
    // EditSettings does.
    auto* account = m_form.GetAccount();
    return account ? m_settings.For(GetMarkOf(account->uid)) : m_settings;
}

void CQuickTradeDlg::ApplySettings()
{
    m_ladder.ApplySettings(GetSettings());
    LayOut();
}

void CQuickTradeDlg::EditSettings()
{
    CSingleDBChecker checker; // an import would be written over
    if (!checker.Check(this))
        return;
    // The sheet runs its own message loop, in which a logout can delete this window. No member may
    // be touched after it until alive has been checked.
    WindowGuard alive(this);
    int hadTouchOrders = m_settings.IsMITEnabled();
    auto edited = GetSettings();
    CQTSettingDlg4 sheet(GetString(texts::Settings), this, edited);
    if (sheet.DoModal() != IDOK || !alive)
        return;
    m_settings = edited;
    // Without its touch columns the window would no longer show what waits for a price. If the
    // user declines that, only this switch is turned back on and his other changes stay.
    if (hadTouchOrders && !m_settings.IsMITEnabled() && !MayHideTasks()) {
        // MayHideTasks also answers false when the window was deleted during the question, and
        // then m_settings is gone.
        if (!alive)
            return;
        m_settings.isMitOn = 1;
    }
    FollowSettings(hadTouchOrders);
}

void CQuickTradeDlg::ReloadSettings()
{
    int hadTouchOrders = m_settings.IsMITEnabled();
    // The stored settings are loaded into a copy, because TakeChanges still needs the former
    // m_known to tell what was changed in this window. m_known may be replaced only after that.
    auto known = m_known;
    known.Load(GetLadderFolder(), m_settings.index);
    auto settings = known;
    settings.TakeChanges(m_known, m_settings);
    settings.isMitOn |= m_settings.isMitOn; // what waits for a price stays in sight
    m_known = known;
    m_settings = settings;
    FollowSettings(hadTouchOrders);
}

void CQuickTradeDlg::FollowSettings(int hadTouchOrders)
{
    // Reads where the window is now; otherwise PlaceWindow would move it back to where it was when
    // its place was last kept.
    KeepPlace();
    // Switching touch orders on makes a width of 620 into 760 and switching them off takes the 140
    // away again. Without a switch the difference is 0.
    m_settings.width += (m_settings.IsMITEnabled() - hadTouchOrders) * TouchColumnsWidth;
    SaveSettings();
    PlaceWindow();
    ApplySettings();
}

void CQuickTradeDlg::SaveSettings()
{
    m_settings.SaveChanges(GetLadderFolder(), m_known);
}

void CQuickTradeDlg::SelectQuantityPreset(int digit)
{
    // Digit 1 takes presets[0]. Zero and digits beyond the last preset leave the quantity alone.
    auto& presets = m_settings.GetVol();
    if (digit >= 1 && digit <= std::ssize(presets))
        m_form.SetQuantity(presets[digit - 1]);
}

void CQuickTradeDlg::RestoreFocus()
{
    GetSymbol().IsEmpty() ? m_form.FocusSymbol() : m_ladder.FocusGrid();
}

// Where keys order and cancel, the ladder has the keyboard.
void CQuickTradeDlg::LeaveEntry()
{
    if (m_settings.isKeyboardOn)
        RestoreFocus();
}

// A window that the user comes back to gives the keyboard to its ladder, and one that has just opened doesn't.
void CQuickTradeDlg::OnSetFocus(CWnd*)
{
    if (!IsTooRecent(GetComingTime(*this)))
        RestoreFocus();
}

void CQuickTradeDlg::OnOK()
{
    if (m_ladder.IsChild(GetFocus())) // a typed price is meant for its buttons, and the arrows have others
        return;
    if (m_form.HasTakenCode())
        LeaveEntry();
    else
        m_form.Complain(ORDER_NO_SYMBOL);
}

void CQuickTradeDlg::OnCancel()
{
    m_form.DropCode();
    LeaveEntry();
}

void CQuickTradeDlg::OnCommandKey(UINT key)
{
    if (key == VK_INSERT)
        return m_form.FocusQuantity();
    m_ladder.ResetKeyboardPrices();
    LeaveEntry(); // also that of a price
}

void CQuickTradeDlg::TellPressLost()
{
    m_form.SetNote(GetString(PressLostText), Tone::Warning);
}

CString CQuickTradeDlg::GetHeldSymbols()
{
    CString symbols;
    if (auto* account = m_form.GetAccount()) {
        WVAccountLists lists { account->kind, account->id };
        m_app.GetHelper()->GetSymbolList(1, &lists, &symbols);
    }
    return symbols;
}

CString CQuickTradeDlg::GetSymbolList(const CString& id)
{
    CString symbols, list = id;
    m_app.GetHelper()->GetSymbolList(0, &list, &symbols);
    return symbols;
}

// ---- What the program tells ---------------------------------------------------------------------------------------

// Its last prices stay in sight after a contract's end.
LRESULT CQuickTradeDlg::OnMarketNotice(WPARAM kind, LPARAM payload)
{
    auto notice = DataNotify::FromMessage(kind, payload);
    bool isOfIt = notice.IsQuote() && notice.GetSymbolID() == GetSymbol();
    // A change of the connection concerns prices of whatever symbol, so it refreshes this one as
    // well. Quotes of other symbols end up with a null key and are passed over.
    auto* key = isOfIt || notice.GetConnCode() ? m_pool.GetPoolStockKey(GetSymbol()) : nullptr;
    if (key) { // prices are others, or look old or live again
        key->UpdateQuote();
        m_ladder.RefreshLadder();
    }
    bool areListed = notice.GetExchange() || notice.AsExchSymbolChange(); // anew
    if (areListed && !GetSymbol().IsEmpty() && !m_form.IsSymbolListed()) {
        m_form.SetNote(COrderUtil::OrderCheckErrorString(ORDER_NO_SYMBOL, CodeOf(GetSymbol())), Tone::Warning);
        Ask(QTHoldings); // what was held of it has been settled
    }
    return 0;
}

int CQuickTradeDlg::GetAccount(AccInfo* account)
{
    // Callers that only want to know whether an account is chosen may pass null. Without a chosen
    // one the result is 0 and the target stays unchanged.
    auto* chosen = m_form.GetAccount();
    if (chosen && account)
        *account = *chosen;
    return chosen != nullptr;
}

void CQuickTradeDlg::Ask(int type)
{
    AccInfo account;
    // Does nothing until both are chosen, so ShowAccount and AskAll can call it at any time.
    if (GetAccount(&account) && !GetSymbol().IsEmpty())
        m_app.GetQTHelper()->Query(this, GetMarket(), type, &account, GetSymbol(), 1, this);
}

void CQuickTradeDlg::AskAll()
{
    Ask(QTOrders);
    Ask(QTHoldings);
}

int CQuickTradeDlg::OnQueryResult(int market, int type, CPtrArray* given)
{
    // The orders are taken over before the type is looked at, so they are freed for types that no
    // branch below handles, too.
    auto orders = TakeOver(*given);
    // Clears the fault of this type alone: when the holdings arrive, a failed query for the orders
    // stays in sight.
    m_faults.erase(type);
    if (type == QTOrders)
        m_orders.Set(std::move(orders));
    else if (type == QTHoldings && market == QTStock) {
        auto [cash, margin, shortSale] = StockBalances::Of(orders);
        m_stockBar.SetStockBalances(cash, margin, shortSale);
    } else if (type == QTHoldings)
        m_contractBar.UpdatePositions(orders);
    ShowOrders();
    return 1;
}

int CQuickTradeDlg::UpdateOneStock(COrder* order, int hasFill)
{
    // The order belongs to this method, which frees it at the end of the statement; Update has
    // stored a copy by then.
    m_orders.Update(*std::unique_ptr<COrder>(order));
    ShowOrders();
    if (hasFill)
        Ask(QTHoldings);
    return 1;
}

int CQuickTradeDlg::UpdateOneFutopt(COrder* order, int* hasPositionChanged, int hasFill)
{
    // The order is taken over as in UpdateOneStock, but the holdings aren't asked for here: the
    // caller learns of a fill from hasPositionChanged, which is written only then.
    m_orders.Update(*std::unique_ptr<COrder>(order));
    ShowOrders();
    if (hasFill)
        *hasPositionChanged = 1;
    return 1;
}

void CQuickTradeDlg::OnPositionRefreshFailed()
{
    SideBar().MarkPositionsStale();
}

void CQuickTradeDlg::OnQueryError(int kind, void* argument)
{
    SideBar().MarkPositionsStale();
    // For QTFailure the argument is a CString that begins with the type: of "2 Error Message:Busy"
    // atoi reads the 2 and GetMessagePart keeps "Busy". For other kinds it points to an int with
    // the type alone.
    int type = kind == QTFailure ? atoi(*static_cast<CString*>(argument)) : *static_cast<int*>(argument);
    m_faults[type] = kind == QTFailure ? GetMessagePart(*static_cast<CString*>(argument)) : GetString(texts::TimedOut);
    // The known orders stay, but the list no longer counts as whole, so a cancellation from now on
    // says that some orders may be left.
    if (type == QTOrders)
        m_orders.NoteFault();
    ShowLack();
}

void CQuickTradeDlg::ShowOrders()
{
    m_ladder.UpdateWorkingOrders(m_orders.GetAll());
    // The ladder shows what is known so far, while the bar keeps its former orders until the list
    // is whole.
    if (m_orders.IsWhole())
        SideBar().UpdateOrders(m_orders.GetAll());
    ShowLack();
}

void CQuickTradeDlg::ShowLack()
{
    CString lack;
    for (auto& task : ListTasks()) {
        auto its = DescribeLack(task);
        lack = lack.IsEmpty() ? its : lack;
    }
    // There is room for one text: an incomplete cancellation goes first, then a failed query, then
    // the first lack found among the waiting orders.
    m_form.SetLack(m_orders.HasMissed() ? GetString(NotAllCancelledText)
            : m_faults.empty()          ? lack
                                        : m_faults.begin()->second);
}

// ---- Orders -------------------------------------------------------------------------------------------------------

void CQuickTradeDlg::PlaceQuickOrder(GX_BS side, QuickPrice kind, double price)
{
    PlaceSpreadOrders(side, kind, { price });
}

void CQuickTradeDlg::PlaceSpreadOrders(GX_BS side, QuickPrice kind, const std::vector<double>& prices)
{
    // All of them are made before one is sent, so a price for which the form makes no order stops
    // the whole spread.
    std::vector<COrder> orders;
    for (double price : prices) {
        auto order = m_form.MakeOrder(side, kind, price);
        if (!order)
            return;
        orders.push_back(*order);
    }
    Send(std::move(orders), AUTH_NEWORDER);
}

void CQuickTradeDlg::CancelOpen(GX_BS side, std::optional<double> price)
{
    if (!m_form.GetAccount())
        return m_form.Complain(ORDER_NO_ACCOUNT);
    auto open = m_orders.TakeOpen(side, price);
    // TakeOpen may have begun or ended a miss, so the form's text is renewed even if nothing is
    // sent below.
    ShowLack();
    // A single price without orders gives no note. If orders may have been missed, ShowLack has
    // just said so, and "nothing to cancel" would contradict it.
    if (open.empty() && !price && !m_orders.HasMissed())
        m_form.SetNote(GetString(NothingToCancelText), Tone::Warning);
    Send(std::move(open), AUTH_CANCEL);
}

void CQuickTradeDlg::Send(std::vector<COrder> orders, AUTH_OPTION action, bool isConfirmed)
{
    if (orders.empty())
        return;
    // Cancellations count as traded now. New orders while a market is closed go out with
    // ConfirmAlways below, even if confirmation is switched off or was already given.
    bool isNew = action == AUTH_NEWORDER, isTradedNow = !isNew || std::ranges::all_of(orders, IsMarketOpen);
    // Holds pointers into the vector, through which the results come back to be read below. The
    // vector must not grow or move until SendOrder has returned.
    COrderArray list;
    for (auto& order : orders) {
        if (isNew)
            order.CID = GxPNewClientOrderID();
        list.Add(&order);
    }
    bool asks = isNew ? AsksForNew() : !GetSettings().skipsConfirmation;
    WindowGuard alive(this);
    ++m_sendings;
    // OnOrderLeaves finds this window's orders through this pointer to a local vector, so it may
    // last only as long as the call. The earlier value is put back afterwards, because a second
    // Send can run inside the first.
    auto* earlier = std::exchange(m_sent, &orders);
    DealMgr()->SendOrder(list, action, nullptr, this, GetFrameMgr()->GetWnd(),
        isTradedNow && (isConfirmed || !asks) ? ConfirmedAlready : ConfirmAlways);
    // If the window was deleted meanwhile, m_sent and m_sendings went with it and must not be
    // restored.
    if (!alive)
        return;
    m_sent = earlier;
    --m_sendings;
    if (orders.front().result.GetText() == trade_text::Text(trade_text::StillSending))
        return m_form.SetNote(orders.front().result.GetText(), Tone::Warning);
    if (isNew) {
        m_form.Tell(orders);
    } else {
        m_orders.NoteCancelled(orders);
        m_form.DropNote();
    }
    Ask(QTOrders);
}

// What is chosen from now on counts for the next order.
LRESULT CQuickTradeDlg::OnOrderLeaves(WPARAM next, LPARAM payload)
{
    auto& order = *reinterpret_cast<const COrder*>(payload);
    // A cancellation concerns an order that already has an OID or a number, so it isn't noted as a
    // new one on its way.
    bool isNew = order.OID.IsEmpty() && order.orderNo.IsEmpty();
    if (isNew)
        m_orders.NoteLeaving(order);
    auto isThis = [&](auto& sent) { return sent.CID == order.CID && sent.OID == order.OID; };
    // Orders from elsewhere are noted above, since a cancellation here may miss them, but their
    // next step is left to the window that sent them.
    if (!m_sent || std::ranges::none_of(*m_sent, isThis))
        return 0;
    *reinterpret_cast<NextStep*>(next) = NextStep::TypesOn;
    if (isNew)
        m_form.OnOrderLeaves(order);
    return 0;
}

LRESULT CQuickTradeDlg::OnOrderNotice(WPARAM kind, LPARAM payload)
{
    // Only with these two kinds is the payload read as an array of orders.
    if (kind != NoticeOrderAnswered && kind != NoticeBatchAnswered)
        return 0;
    for (auto* order : *reinterpret_cast<COrderArray*>(payload)) {
        m_orders.NoteAnswered(*order);
        m_form.OnOrderSettled(*order);
    }
    // One order fewer on its way can end a reported miss, so the text is renewed after all answers
    // have been noted.
    ShowLack();
    return 0;
}

LRESULT CQuickTradeDlg::OnOrdersChanged(WPARAM, LPARAM)
{
    m_form.RenewNote();
    return 0;
}

// ---- Orders that wait for a price ---------------------------------------------------------------------------------

void CQuickTradeDlg::AddMITOrder(GX_BS side, double touchPrice, double lastPrice)
{
    if (SendPress::IsSecond())
        return;
    // Below zero means a market order, zero the touch price itself, and above zero that many steps
    // beyond it. With steps of 0.5 and a touch at 100, a 2 makes a buy at 101 and a sell at 99.
    int price = m_settings.GetMITPrice(side == GX_BS_BUY);
    bool isStock = m_form.GetMarket() == GX_DEAL_STOCK;
    // A stock order takes a limit of the day instead of a market price: the upper one to buy, the
    // lower one to sell.
    auto market = !isStock ? AtMarket : side == GX_BS_BUY ? AtUpLimit : AtDownLimit;
    auto order = m_form.MakeOrder(side, price < 0 ? market : AtPrice, touchPrice);
    if (!order)
        return;
    if (!order->CheckVolValid()) // a touched order isn't split
        return m_form.SetNote(COrderUtil::OrderCheckErrorString(ORDER_TOO_LARGE), Tone::Warning);
    if (price == CQTModeData4::MitRangeMarket && !isStock)
        OrderTicket::Store(*order, OrderTicket::PriceType, GX_PT_RANGEMARKET);
    if (price > 0) // what is confirmed is what will be sent
        order->price = PriceSteps(*order, m_pool.GetPoolStockKey(GetSymbol()))
                           .Step(touchPrice, side == GX_BS_BUY ? price : -price);
    auto direction = FindDirection(order->IsBuy(), touchPrice, lastPrice);
    PooledKey key(order->symbol); // the window may show another one when the user has answered
    WindowGuard alive(this);
    // While the question is open, OnClose leaves the window alone. A logout can still end it,
    // which is why alive is checked before the count is taken back.
    ++m_sendings;
    auto answer = ConfirmTouch(*order, touchPrice, direction, AsksForNew() ? ConfirmAlways : ConfirmedAlready, *this,
        DescribeHolding(*order, direction));
    if (!alive)
        return;
    --m_sendings;
    if (answer == TouchAnswer::SendNow && isStock && price < 0) // at the limit of the day on which it leaves
        CQuickTradeForm::SetPrice(*order, market, touchPrice);
    // The touch question has already confirmed the order, so Send is told not to ask again; it
    // still does while the market is closed.
    if (answer == TouchAnswer::SendNow)
        return Send({ *order }, AUTH_NEWORDER, true);
    if (answer != TouchAnswer::Waits)
        return;
    // Steps are passed on as they are. A market order becomes DayLimit for a stock and OwnPrice
    // for a contract.
    int better = price >= 0 ? price : isStock ? CMITTask::DayLimit : CMITTask::OwnPrice;
    std::vector<std::unique_ptr<ITradeTask>> tasks;
    tasks.push_back(CMITTask::Create(GxPNewClientOrderID(), *order, touchPrice, direction, better));
    // Create may give null, so the task is checked before the host takes over the list. In both
    // failures nothing is noted as stored.
    if (!tasks.front() || !m_app.GetMITHost()->AddTasks(std::move(tasks)))
        return m_form.SetNote(trade_text::Text(trade_text::Refused), Tone::Warning);
    SendPress::NoteStored();
    m_form.ConfirmClient(*order);
    m_form.DropNote(); // an earlier refusal would seem to be about this order
}

CString CQuickTradeDlg::DescribeRefusal(const COrder& order, const std::vector<COrder>& others) const
{
    auto& balances = m_stockBar.GetBalances();
    auto& positions = m_contractBar.GetPositionSum();
    // An empty text can also mean that the balances haven't arrived yet, so it is no proof that
    // the order will be accepted. The same holds for positions below.
    if (order.market == GX_DEAL_STOCK)
        return balances ? ::DescribeRefusal(order, *balances, others) : CString();
    return positions ? ::DescribeRefusal(order, *positions, others) : CString();
}

CString CQuickTradeDlg::DescribeLack(const CTaskRecord& task)
{
    auto refusal = DescribeRefusal(task.order, m_orders.GetOpen());
    // For stocks the refusal is all there is to tell; the leftover is worked out from contract
    // positions.
    if (!refusal.IsEmpty() || task.order.market == GX_DEAL_STOCK)
        return refusal;
    auto& held = m_contractBar.GetPositionSum();
    return held ? DescribeLeftover(task, *held, closing) : CString();
}

// One move of the price touches all that wait for it in that direction.
CString CQuickTradeDlg::DescribeHolding(const COrder& order, ITradeTask::Direction direction)
{
    // With one open order, a task waiting in this direction and one in the other, beside ends up
    // with two orders and others with three. The refusal is judged by the first, the total against
    // the position by the second.
    auto others = m_orders.GetOpen(), beside = others;
    for (auto& task : m_app.GetMITHost()->QueryTasks(order.account, order.symbol)) {
        others.push_back(task.order);
        if (task.direction == direction)
            beside.push_back(task.order);
    }
    if (auto refusal = DescribeRefusal(order, beside); !refusal.IsEmpty() || order.market == GX_DEAL_STOCK)
        return refusal;
    auto& held = m_contractBar.GetPositionSum();
    return held ? DescribeTooMany(order, *held, others) : CString();
}

// One that has just been touched may be among the orders: the ladder says that some may be left.
void CQuickTradeDlg::CancelMITOrders(const std::vector<CString>& ids)
{
    m_app.GetMITHost()->RemoveTasks(ids);
    // NoteMissed looks at the orders that OnTaskReport has noted as leaving. It follows the
    // removal, because a task can still be touched until then.
    m_orders.NoteMissed();
    ShowLack();
}

void CQuickTradeDlg::OnTaskReport(TaskReport report, const std::vector<CTaskRecord>& tasks)
{
    for (auto& task : tasks) {
        // From its touch until it has lapsed or been sent, the order counts as on its way, so a
        // cancellation in between reports that some may be left.
        if (report == TaskTriggered)
            m_orders.NoteLeaving(task.order);
        else if (report == TaskLapsed || report == TaskSent)
            m_orders.NoteAnswered(task.order);
    }
    ShowTasks();
    ShowLack();
}

// Those that no window will show: when this is the last one that can, also those of other symbols.
bool CQuickTradeDlg::MayHideTasks()
{
    std::vector<const CQuickTradeDlg*> others;
    for (auto& window : m_all) {
        if (window.get() != this && window->m_settings.IsMITEnabled())
            others.push_back(window.get());
    }
    auto hidden = m_app.GetMITHost()->QueryTasks("", "");
    // If another window has touch orders on, only tasks of this account and symbol that no such
    // window shows remain. Two windows on the same symbol thus hide nothing when one closes;
    // without another window, every task found stays in the list.
    std::erase_if(hidden, [&](auto& task) {
        auto isShown = [&](auto* window) { return window->m_orders.IsAbout(task.order); };
        return !others.empty() && (!m_orders.IsAbout(task.order) || std::ranges::any_of(others, isShown));
    });
    WindowGuard alive(this);
    ++m_sendings;
    bool mayHide = MayHide(hidden, *m_app.GetMITHost(), *this);
    if (alive)
        --m_sendings;
    // Also false when the window was deleted during the question, so that OnClose doesn't go on to
    // End with a dead object.
    return mayHide && alive;
}

std::vector<CTaskRecord> CQuickTradeDlg::ListTasks() const
{
    auto* account = m_form.GetAccount();
    return account ? m_app.GetMITHost()->QueryTasks(account->id, m_form.GetSymbol()) : std::vector<CTaskRecord>();
}

void CQuickTradeDlg::ShowTasks()
{
    // The tasks are handed over as added ones, so the earlier marks have to go first, or those of
    // finished tasks would stay.
    m_ladder.ClearMIT();
    m_ladder.ApplyMITChanges(CQTPriceWnd4::MitAdded, ListTasks());
}
