/*
 * Puts trade pages in a pinned window of two forms: a book of pages alone, and a keyboard order
 * form with a page group below it. Toggle provides and reveals the window, then has the page
 * window load its layout, which stays until a login or the window's end calls for a new one. In
 * the second form, an order picked for filling goes from the page window to the dialog, which puts
 * it into the form. The dialog also sends the form's orders and passes actions it does not handle
 * to the main frame.
 */
#include "trade/views/TradeBook.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeLayouts.h"
#include "libs/orders/TradeUtility.h"
#include "platform/dlg/navigation.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "shell/TradePlaces.h"
#include "trade/views/TradeLayoutOwner.h"
#include "util/ColorScheme.h"

IMPLEMENT_DYNCREATE(CTradeBookWnd, CTradeHostWnd)
IMPLEMENT_DYNAMIC(CTradeBookDlg, CPinnedDlg)
IMPLEMENT_DYNAMIC(CTradeTypeBarDlg, CTradeBookDlg)

BEGIN_MESSAGE_MAP(CTradeBookWnd, CTradeHostWnd)
ON_WM_DESTROY()
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CTradeBookDlg, CPinnedDlg)
ON_WM_SIZE()
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CTradeTypeBarDlg, CTradeBookDlg)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
ON_MESSAGE(WM_LEAVEBYTAB, OnLeaveByTab)
END_MESSAGE_MAP()

namespace {

// The layout manager stores and finds each layout under its id, so the two must differ for both
// windows to have pages at once.
constexpr int BookGroupId = 513, TypeBarGroupId = 516;
constexpr UINT BookDialog = 11080, TypeBarDialog = 29447;
constexpr int BookWidthPercent = 90, TypeBarWidthPercent = 85, HeightPercent = 60;
constexpr UINT KeyboardBarId = 11074;

TradePlace GetKeyboardBarPlace(const IMainFrame* frame)
{
    return GetWindowPlace(frame, "keyboard bar");
}

}

// ---- The book -----------------------------------------------------------------------------------------------------

void CTradeBookWnd::LoadBook()
{
    OnColorsChanged(0, 0);
    // Sets the flag and reads its old value in one step: a second call only activates the page on
    // show.
    if (std::exchange(m_isLoaded, true))
        return GetTabs().ActivateShownPage();
    auto tsid = DealMgr()->GetActServiceTSID();
    int id = m_mode == TypeBar ? TypeBarGroupId : BookGroupId;
    auto xml = m_mode == TypeBar ? CLayoutBuilder::GetTradeTypeBarXML(tsid) : CLayoutBuilder::GetTradeBookXML(tsid);
    // Kept so that FitsAccounts can tell later whether the accounts still support the markets
    // these pages were loaded for.
    m_markets = DealMgr()->GetAccountSupportTrade(tsid);
    GetTradeLayoutMgr().LoadGroupXml(xml, id, static_cast<int>(m_markets));
    ShowGroup(GetTradeLayoutMgr().FindGroup(id));
    GetTabs().SelectOrFirst(0);
}

// A logout takes the window away, and the next login makes it anew.
void CTradeBookWnd::OnDestroy()
{
    // The object outlives its window. With the flag still set, LoadBook would only activate a page
    // in a new window that has none.
    m_isLoaded = false;
    CTradeHostWnd::OnDestroy();
}

// The scheme of its grids; the window around it is light.
LRESULT CTradeBookWnd::OnColorsChanged(WPARAM, LPARAM)
{
    if (auto* colors = GetColorSetOf(this))
        SetWindowScheme(*this, GetSchemeOf(*colors));
    return 0;
}

void CTradeBookWnd::OnTradeLogin()
{
    m_isLoaded = false;
    // A hidden window waits: Toggle calls LoadBook when it is next shown.
    if (IsWindowVisible())
        LoadBook();
}

bool CTradeBookWnd::FitsAccounts() const
{
    // With nothing loaded there is nothing to misfit, as LoadBook asks for the markets afresh.
    return !m_isLoaded || m_markets == DealMgr()->GetAccountSupportTrade(DealMgr()->GetActServiceTSID());
}

TradePlace CTradeBookWnd::GetFormPlace()
{
    return m_mode == TypeBar ? GetKeyboardBarPlace(GetMainFrame(this)) : CTradeHostWnd::GetFormPlace();
}

// The book has a tab for each market; that of sub-brokerage is the last.
int CTradeBookWnd::GetGroupIndex()
{
    constexpr int Groups[] = { GroupStock, GroupFutOpt, GroupEmerging, GroupOverseas };
    // The keyboard form has stock pages only, so it counts as tab 0. In the book, tab 1 gives
    // GroupFutOpt, while no selection (-1) or a tab past the table gives GroupNone.
    int tab = m_mode == TypeBar ? 0 : GetTabs().GetCurSel();
    return tab >= 0 && tab < std::ssize(Groups) ? Groups[tab] : GroupNone;
}

void CTradeBookWnd::SetPendingOrders(std::vector<COrder> orders)
{
    // Only a single order can fill a form. It is copied to the heap because the receiver of
    // ActionFillOrder takes ownership, as the unique_ptr in CTradeTypeBarDlg shows.
    if (orders.size() == 1)
        OnTradeAction(static_cast<WPARAM>(ActionFillOrder), reinterpret_cast<LPARAM>(new COrder(orders.front())));
}

LRESULT CTradeBookWnd::OnTradeAction(WPARAM action, LPARAM payload)
{
    return m_target && static_cast<int>(action) == ActionFillOrder
        ? m_target->SendMessage(WM_TRADE_ACTION, action, payload)
        : CTradeHostWnd::OnTradeAction(action, payload);
}

// ---- Its window ---------------------------------------------------------------------------------------------------

CTradeBookDlg::CTradeBookDlg()
    : CTradeBookDlg(BookDialog, BookWidthPercent, false)
{
}

CTradeBookDlg::CTradeBookDlg(UINT templateId, int widthPercent, bool isTopMost)
    : CPinnedDlg(templateId, isTopMost)
    , m_widthPercent(widthPercent)
{
}

BOOL CTradeBookDlg::OnInitDialog()
{
    CPinnedDlg::OnInitDialog();
    m_book.Create(*this, CTradeBookWnd::UsualId);
    // FALSE keeps Windows from giving the focus to the first control of the dialog.
    return FALSE;
}

void CTradeBookDlg::Toggle(CWnd* owner)
{
    // A second call from the same owner closes the window. It is hidden, not destroyed, so the
    // pages remain loaded for the next time.
    if (IsOpenIn(owner))
        return Hide();
    if (!ProvideIn(owner, { m_widthPercent, HeightPercent }))
        return;
    // Must be read before Reveal makes the window visible; OnShown uses it to tell a real opening
    // from a repeated call.
    bool opens = !IsWindowVisible();
    Reveal();
    m_book.LoadBook();
    OnShown(opens);
}

void CTradeBookDlg::Hide()
{
    if (m_hWnd)
        ShowWindow(SW_HIDE);
}

void CTradeBookDlg::OnSize(UINT type, int width, int height)
{
    CPinnedDlg::OnSize(type, width, height);
    // WM_SIZE can arrive while the dialog is being created, before the page window exists.
    if (m_book.m_hWnd && type != SIZE_MINIMIZED)
        LayOut(GetContentRect());
}

void CTradeBookDlg::LayOut(CRect area)
{
    m_book.MoveWindow(area);
}

// ---- Ordering by keyboard -----------------------------------------------------------------------------------------

CTradeTypeBarDlg::CTradeTypeBarDlg()
    : CTradeBookDlg(TypeBarDialog, TypeBarWidthPercent, true)
{
    // The mode must be set before LoadBook, which picks the layout and its id by it. The target
    // brings orders to fill to OnTradeAction below.
    GetBook().SetMode(CTradeBookWnd::TypeBar);
    GetBook().SetMessageTarget(this);
}

BOOL CTradeTypeBarDlg::OnInitDialog()
{
    CTradeBookDlg::OnInitDialog();
    // If the form cannot be created, the dialog goes on with the pages alone; LayOut checks the
    // handle for that reason.
    if (m_bar.Create(WS_VISIBLE, CRect(), this, KeyboardBarId, GetKeyboardBarPlace(GetMainFrameOf(this)))) {
        m_bar.SetNotifyWnd(this);
        m_bar.EnableDeal(GetChosenService(this), TRUE);
    }
    DealMgr()->GetForms().Add(m_hWnd);
    return FALSE;
}

void CTradeTypeBarDlg::OnShown(bool opens)
{
    if (opens)
        AccountChoice(GetChosenService(this), GetKeyboardBarPlace(GetMainFrameOf(this)), {}).Open();
    m_bar.SetFocus();
}

// Tab goes round through the form and the page below it, and stays in this window.
LRESULT CTradeTypeBarDlg::OnLeaveByTab(WPARAM isBackwards, LPARAM part)
{
    // Leaving the form leads to the first tab stop of the page, in either direction. If there is
    // no page or it has no tab stop, the focus goes round within the form, to its last control
    // when moving backwards. Leaving the page leads to the first control of the form.
    bool leavesForm = m_bar.IsChild(CWnd::FromHandle(reinterpret_cast<HWND>(part)));
    auto* page = GetBook().GetShownLeafPage();
    auto* next = leavesForm && page ? GetNextDlgTabItem(page, nullptr) : nullptr;
    if (!next)
        next = GetNextDlgTabItem(&m_bar, nullptr, leavesForm && isBackwards);
    FocusDialogControl(next);
    return TRUE;
}

void CTradeTypeBarDlg::LayOut(CRect area)
{
    if (m_bar.m_hWnd) {
        // The form takes the height it asks for at this width, and the pages get the rest. In an
        // area 300 high, a form of 120 leaves 180. If the area is only 100 high, the top is held
        // at 100, so the pages get a height of zero and not a negative one.
        int height = m_bar.GetMinMaxSize(area.Width()).cy;
        m_bar.MoveWindow(area.left, area.top, area.Width(), height);
        area.top = std::min(area.bottom, area.top + height);
    }
    CTradeBookDlg::LayOut(area);
}

BOOL CTradeTypeBarDlg::FillForm(const COrder& order)
{
    // An order of another market is refused before the form is touched.
    return order.market == GX_DEAL_STOCK && m_bar.Order2Ui(&order, FALSE, CTradeUtility::GetPriceRuleOpt(&order));
}

LRESULT CTradeTypeBarDlg::OnTradeAction(WPARAM action, LPARAM payload)
{
    // The payload is an order only for the first two actions; the others never use this pointer.
    auto* order = reinterpret_cast<COrder*>(payload);
    switch (static_cast<int>(action)) {
    case ActionFillOrder: {
        // Takes ownership at once, so the order is freed even when the form refuses it. A null
        // payload returns 0.
        std::unique_ptr<COrder> given(order);
        return given && FillForm(*given);
    }
    case ActionSendOrder: {
        // Its confirmation belongs to this window, which may stand above the main frame's dialogs.
        COrderArray orders;
        orders.Add(order);
        return DealMgr()->SendOrder(orders, AUTH_NEWORDER, nullptr, this, nullptr);
    }
    case ActionConnectionChanged: // or he has chosen another broker
        m_bar.EnableDeal(GetChosenService(this), TRUE);
        return 0;
    default:
        auto* frame = GetBook().GetMainFrame(this);
        return frame ? frame->GetWnd()->SendMessage(WM_TRADE_ACTION, action, payload) : 0;
    }
}
