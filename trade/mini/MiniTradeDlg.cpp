/*
 * Runs a floating window with order forms at the left and quotes at the right, and carries symbols
 * and orders between them. The forms report by WM_TRADE_ACTION; OnTradeAction handles some codes
 * itself and sends the others on to the main frame. ShowSections sizes the window for the chosen
 * sections, and LayOut divides the content between them. Closing only hides the window and asks
 * the frame manager's window to prune it. Create has to come before Show, which needs the frame
 * and the child windows.
 */
#include "trade/mini/MiniTradeDlg.h"

#include "libs/login/QOSProxy.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeUtility.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/win/adapt.h"
#include "platform/win/menu.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "shell/TradePlaces.h"
#include "trade/views/TradeLayoutOwner.h"

IMPLEMENT_DYNAMIC(CMiniTradeDlg, CPinnedDlg)

namespace {

constexpr UINT TemplateId = 25170;
constexpr UINT SectionMenu = 25535, ShowTradeCommand = 25536, ShowQuotesCommand = 25537;
constexpr UINT OneSectionText = 63006;
constexpr UINT MenuButtonText = 47250;
constexpr CSize MenuButtonSize { 60, 21 };
constexpr int ButtonGap = 3, LeastQuotesWidth = 200, UsualQuotesWidth = 440;

}

BEGIN_MESSAGE_MAP(CMiniTradeDlg, CPinnedDlg)
ON_WM_DESTROY()
ON_WM_CLOSE()
ON_WM_SIZE()
ON_WM_NCHITTEST()
ON_WM_NCLBUTTONDOWN()
ON_COMMAND(ShowTradeCommand, OnShowTrade)
ON_COMMAND(ShowQuotesCommand, OnShowQuotes)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
END_MESSAGE_MAP()

// ---- Life ---------------------------------------------------------------------------------------------------------

CMiniTradeDlg::CMiniTradeDlg(const TradePlace& place)
    : CPinnedDlg(TemplateId, true)
    , m_place(place)
{
}

CMiniTradeDlg::~CMiniTradeDlg()
{
    // Destroyed here, the window still finds this class's message map and members, which OnDestroy
    // needs. In the base destructor both would be gone.
    DestroyWindow();
}

BOOL CMiniTradeDlg::Create(IMainFrame& frame)
{
    // Set before the dialog is made, because OnInitDialog runs inside Create and already asks the
    // frame for its service and its work area.
    m_frame = &frame;
    return CDialog::Create(TemplateId, GetFrameMgr()->GetWnd());
}

BOOL CMiniTradeDlg::OnInitDialog()
{
    CPinnedDlg::OnInitDialog();
    if (!m_trade.Create(*this, m_place) || !m_quotes.Create(*this, m_place))
        return FALSE;
    // A click on a tab takes the quotes to the symbol of that form. Where SetSymbol doesn't accept
    // the symbol, they stay where they are.
    m_trade.onPageChosen = [this] {
        if (COrder order; COrderUtil::SetSymbol(order, m_trade.GetShownSymbol()))
            m_quotes.TrackTradeSymbol(order);
    };
    if (auto* hub = GetSymbolHub())
        hub->AddNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Add(m_hWnd);
    ApplyTradeState();
    // Default sections show the forms alone, so this width is first used when the user turns the
    // quotes on. OnSize doesn't change it while the window is hidden.
    m_quotesWidth = UsualQuotesWidth;
    ShowSections({});
    // FALSE tells the dialog manager not to set the keyboard focus itself.
    return FALSE;
}

void CMiniTradeDlg::OnDestroy()
{
    // Undoes the registrations of OnInitDialog while m_hWnd is still valid, so that neither list
    // keeps a dead handle.
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Remove(m_hWnd);
    LeavePlace(m_place, GetActivation());
    m_trade.DestroyWindow();
    m_quotes.DestroyWindow();
    CPinnedDlg::OnDestroy();
}

void CMiniTradeDlg::Show()
{
    bool comesBack = !IsWindowVisible();
    // Takes back an earlier close: with the flag cleared, MayBeDeleted is false even if the
    // request posted by OnClose is still in the queue.
    m_isClosed = false;
    if (comesBack) {
        AccountChoice(GetTradeServiceID(), m_place, {}).Open();
        CRect window, frame;
        GetWindowRect(window);
        m_frame->GetWnd()->GetWindowRect(frame);
        auto screen = CXTPDrawHelpers::GetWorkArea(m_frame->GetWnd());
        // On a screen from 0 to 1920, a window 700 wide over a frame centred at 100 would start at
        // -250 and is moved to 0; centred at 1900 it would start at 1550 and is moved to 1220. The
        // max keeps the upper bound from falling below the lower one, which std::clamp forbids, so
        // a window wider than the screen starts at its left edge.
        int x = std::clamp<int>(frame.CenterPoint().x - window.Width() / 2, screen.left,
            std::max<int>(screen.left, screen.right - window.Width()));
        int y = std::clamp<int>(frame.CenterPoint().y - window.Height() / 2, screen.top,
            std::max<int>(screen.top, screen.bottom - window.Height()));
        SetWindowPos(nullptr, x, y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    ShowWindow(SW_SHOW);
    SetActiveWindow();
    if (auto* form = m_trade.GetShownPage(); comesBack && m_sections.hasTrade && form)
        form->Activate(TRUE);
    ApplyTopMost();
    m_quotes.RefreshShownReport();
}

void CMiniTradeDlg::Hide()
{
    if (m_hWnd)
        ShowWindow(SW_HIDE);
}

void CMiniTradeDlg::OnClose()
{
    // The flag goes first, since MayBeDeleted depends on it. The window is hidden and not
    // destroyed, because SendOrder may still be running further up the stack.
    m_isClosed = true;
    Hide();
    AskForDeletion();
}

void CMiniTradeDlg::AskForDeletion()
{
    // Posted, so that the calling method can return first. If the message loop of a running
    // sending delivers it early, m_sendings still keeps MayBeDeleted false, and SendOrder asks
    // again at its end.
    GetFrameMgr()->GetWnd()->PostMessage(WM_TRADE_ACTION, static_cast<WPARAM>(ActionPruneMiniWindows));
}

// What was half entered for one login isn't left open for the next.
LRESULT CMiniTradeDlg::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    if (kind == QOS_TradeService && payload) {
        // Hidden without m_isClosed, so a logout alone doesn't offer the window for deletion.
        if (!reinterpret_cast<const QosTSState*>(payload)->on)
            Hide();
        ApplyTradeState();
    }
    return 0;
}

void CMiniTradeDlg::ApplyTradeState()
{
    auto service = GetTradeServiceID();
    m_trade.ApplyTradeState(service, DealMgr()->IsConnected(service));
    m_quotes.ApplyTradeState();
}

CString CMiniTradeDlg::GetTradeServiceID() const
{
    return GetChosenService(m_frame ? m_frame->GetWnd() : nullptr);
}

LRESULT CMiniTradeDlg::OnColorsChanged(WPARAM wParam, LPARAM lParam)
{
    return m_quotes.SendMessage(WM_PANE_COLORSCHANGED, wParam, lParam);
}

// ---- Orders -------------------------------------------------------------------------------------------------------

bool CMiniTradeDlg::SetOrder(const COrder& order, int priceRule)
{
    if (!m_trade.SetOrder(order, priceRule))
        return false;
    // Read back from the form, since the tab may have adapted the given order. A page surely
    // exists here, as SetOrder has just filled it.
    m_quotes.TrackTradeSymbol(*GetCurrentOrder());
    return true;
}

void CMiniTradeDlg::ApplyOrder(const QuoteOrder& order)
{
    // Unlike SetOrder, this leaves the quotes on their symbol. If the order isn't taken, the form
    // that is shown gets to refuse it.
    if (!m_trade.SetOrder(order.order, order.priceRule))
        Refuse(order.order.symbol);
}

void CMiniTradeDlg::Refuse(const CString& symbol)
{
    if (auto* form = GetShownForm())
        form->Refuse(symbol);
}

const COrder* CMiniTradeDlg::GetCurrentOrder()
{
    auto* page = m_trade.GetShownPage();
    return page ? page->GetOrder() : nullptr;
}

// The confirmation belongs to this window, which may stand above the dialogs of the main frame.
int CMiniTradeDlg::SendOrder(COrder& order)
{
    COrderArray orders;
    orders.Add(&order);
    // A count and not a flag, because a second order can be sent while the first still waits.
    // After a close during two sendings it goes from 2 to 1 to 0, and only the last return asks
    // for deletion.
    ++m_sendings;
    int result = DealMgr()->SendOrder(orders, AUTH_NEWORDER, nullptr, this, GetFrameMgr()->GetWnd());
    --m_sendings;
    if (MayBeDeleted())
        AskForDeletion();
    return result;
}

LRESULT CMiniTradeDlg::OnTradeAction(WPARAM code, LPARAM payload)
{
    // The code decides who owns the payload. ActionFillOrder and ActionTakeSymbol hand over an
    // order that has to be deleted here; ActionSendOrder and ActionSymbolShown only lend theirs.
    auto* order = reinterpret_cast<COrder*>(payload);
    switch (static_cast<int>(code)) {
    case ActionSendOrder:
        return order ? SendOrder(*order) : 0;
    case ActionSymbolShown:
        m_trade.RememberPage(true);
        m_quotes.TrackTradeSymbol(*order);
        return 1;
    case ActionFillOrder: {
        std::unique_ptr<COrder> given(order);
        return given && SetOrder(*given, CTradeUtility::GetPriceRuleOpt(given.get()));
    }
    case ActionTakeSymbol:
        delete order;
        return 1;
    case ActionCloseMini:
        Hide();
        return 1;
    case ActionConnectionChanged: // or another broker was chosen
        // Only a change of service matters here; the login state of the same service comes through
        // OnLoginNotify.
        if (GetTradeServiceID() != m_trade.GetService())
            ApplyTradeState();
        return 0;
    default:
        return m_frame ? m_frame->GetWnd()->SendMessage(WM_TRADE_ACTION, code, payload) : 0;
    }
}

// ---- Sections -----------------------------------------------------------------------------------------------------

void CMiniTradeDlg::ToggleSection(bool Sections::* section)
{
    // Works on a copy, so a refusal leaves m_sections untouched. With only the forms shown,
    // switching them off would leave nothing, and the user gets the message instead.
    auto wanted = m_sections;
    wanted.*section = !(wanted.*section);
    if (wanted.hasTrade || wanted.hasQuotes)
        ShowSections(wanted);
    else
        ShowMessageBoxById(this, OneSectionText, MB_ICONEXCLAMATION);
}

void CMiniTradeDlg::ShowSections(Sections sections)
{
    auto forms = m_trade.GetWantedSize();
    CRect window;
    GetWindowRect(window);
    auto content = GetContentRect();
    CRect client;
    GetClientRect(client);
    // What the window has around its content. With 316 for the window and 300 for the content it
    // is 16; forms of 220 and quotes of 440 then make a width of 676.
    int edges = window.Width() - client.Width() + client.Width() - content.Width();
    int width = edges + (sections.hasTrade ? forms.cx : 0) + (sections.hasQuotes ? m_quotesWidth : 0);
    int height = std::min<int>(window.Height() - content.Height() + forms.cy,
        CXTPDrawHelpers::GetWorkArea(m_frame->GetWnd()).Height()); // lower forms stand closer
    // Has to precede SetWindowPos, which runs OnSize at once. With the old sections, turning the
    // quotes off in a visible window would store a width of 0 for them.
    m_sections = sections;
    // The quotes count with their least width and not the present one, so the user can still
    // narrow them. In the example above the minimum is 16 + 220 + 200 = 436.
    SetMinSize(
        { edges + (sections.hasTrade ? static_cast<int>(forms.cx) : 0) + (sections.hasQuotes ? LeastQuotesWidth : 0),
            height });
    SetWindowPos(nullptr, 0, 0, width, height, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    m_trade.ShowWindow(sections.hasTrade ? SW_SHOWNA : SW_HIDE);
    m_quotes.ShowWindow(sections.hasQuotes ? SW_SHOWNA : SW_HIDE);
    LayOut();
    if (sections.hasQuotes)
        m_quotes.RefreshShownReport();
}

void CMiniTradeDlg::LayOut()
{
    auto area = GetContentRect();
    if (m_sections.hasTrade) {
        CRect forms = area;
        // One value for both edges, so the sections meet without a gap: in content from 0 to 660,
        // forms 220 wide end at 220 and the quotes take 220 to 660.
        area.left = forms.right = std::min<int>(area.right, area.left + m_trade.GetWantedSize().cx);
        m_trade.MoveWindow(forms);
    }
    if (m_sections.hasQuotes)
        m_quotes.MoveWindow(area);
    Invalidate();
}

void CMiniTradeDlg::OnSize(UINT type, int width, int height)
{
    CPinnedDlg::OnSize(type, width, height);
    // Sizes also arrive during creation, before the quotes have a window, and while hidden. They
    // must not overwrite m_quotesWidth; ShowSections calls LayOut itself.
    if (type == SIZE_MINIMIZED || !m_quotes.m_hWnd || !IsWindowVisible())
        return;
    // Keeps the width the user dragged, so that quotes switched off and on again come back as
    // wide.
    if (m_sections.hasQuotes)
        m_quotesWidth = GetContentRect().Width() - (m_sections.hasTrade ? m_trade.GetWantedSize().cx : 0);
    LayOut();
}

// Only the quotes can be made wider.
UINT CMiniTradeDlg::OnNcHitTest(CPoint screen)
{
    auto hit = CPinnedDlg::OnNcHitTest(screen);
    bool isSide = hit == HTLEFT || hit == HTRIGHT;
    bool isEdge = isSide || hit == HTTOP || hit == HTTOPLEFT || hit == HTTOPRIGHT || hit == HTBOTTOM
        || hit == HTBOTTOMLEFT || hit == HTBOTTOMRIGHT;
    // With quotes shown, HTRIGHT stays and can be dragged, but HTTOPRIGHT becomes HTNOWHERE,
    // because a corner would change the height too.
    return isEdge && !(isSide && m_sections.hasQuotes) ? static_cast<UINT>(HTNOWHERE) : hit;
}

// ---- The menu in the caption --------------------------------------------------------------------------------------

CRect CMiniTradeDlg::GetMenuButtonRect() const
{
    auto pin = GetPinRect();
    // Relative to the window's corner, not the client area. A pin starting at 400 with its centre
    // at height 15 puts the button at 337, 5.
    return { CPoint(pin.left - ButtonGap - MenuButtonSize.cx, pin.CenterPoint().y - MenuButtonSize.cy / 2),
        MenuButtonSize };
}

void CMiniTradeDlg::DrawTitleBarDetail(CDC* dc, const CCaptionRect& caption)
{
    CPinnedDlg::DrawTitleBarDetail(dc, caption);
    auto button = GetMenuButtonRect();
    theme::DrawPushButton(*dc, button, {});
    CColorText color(dc, theme::Adapt(theme::Text));
    dc->SetBkMode(TRANSPARENT);
    dc->DrawText(GetString(MenuButtonText), button, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
}

void CMiniTradeDlg::OnNcLButtonDown(UINT hitTest, CPoint screen)
{
    CRect window;
    GetWindowRect(window);
    // The message brings screen coordinates, so the window's corner is subtracted first. A press
    // on the button skips the base class, which would treat it as a press on the caption.
    if (GetMenuButtonRect().PtInRect(CPoint(screen.x - window.left, screen.y - window.top)))
        TrackSectionMenu();
    else
        CPinnedDlg::OnNcLButtonDown(hitTest, screen);
}

void CMiniTradeDlg::TrackSectionMenu()
{
    CMenu menus;
    if (!menus.LoadMenu(SectionMenu))
        return;
    // This submenu belongs to menus, which therefore has to live until the tracking is over. The
    // marks are set on each opening, as the menu is loaded anew.
    auto* menu = menus.GetSubMenu(0);
    menu->CheckMenuItem(ShowTradeCommand, m_sections.hasTrade ? MF_CHECKED : MF_UNCHECKED);
    menu->CheckMenuItem(ShowQuotesCommand, m_sections.hasQuotes ? MF_CHECKED : MF_UNCHECKED);
    CRect window, button = GetMenuButtonRect();
    GetWindowRect(window);
    button.OffsetRect(window.TopLeft());
    CXTPCommandBars::TrackPopupMenu(menu, 0, button.left, button.bottom, this, button);
}
