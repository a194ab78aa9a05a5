/*
 * Hosts a report view inside a pane of a page and carries messages between the view, the pane's
 * stored settings and the main frame. RebuildView makes the view that the layout asks for; it runs
 * at initialization and again when the settings sheet changes the layout or the summing. Reloads,
 * colors and symbols go down to the view, while symbols picked in it go up to the frame and out to
 * the page, as far as the sync type allows. Changes the user makes in the view are written into
 * the settings and mark the document as modified. Since a view is made only when settings exist,
 * handlers that have checked m_view use the settings without another check.
 */
#include "trade/reports/QuickReportPaneWnd.h"

#include "libs/login/QOSProxy.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "pages/Doc.h"
#include "pages/FunctionKeys.h"
#include "pages/PageCommands.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneFrame.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "shell/TradePlaces.h"
#include "trade/reports/ModePS_TradeReport.h"
#include "trade/reports/QuickReportPane.h"
#include "trade/settings/TradeSettingDlg.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT PaneMenu = 9652;
constexpr UINT SyncMenu = 25522;
constexpr UINT CmdSafetySettings = 25521;
constexpr UINT CmdSyncNone = 25523, CmdSyncTradeOnly = 25526; // in the order of MiniSyncType

enum Text : UINT {
    OrdersTitle = 51055,
    FillsTitle = 51056,
    PositionsTitle = 51059,
    OrderEntryTitle = 51062,
    HoldingsTitle = 51069,
    EquityTitle = 51070,
    NoPrintingText = 59499,
    SafetyText = 62977,
    SyncText = 62985,
};

// Both kinds of list have the same two titles whatever their market and style. Layouts not named
// here count as holdings.
UINT TitleOf(ReportLayout layout)
{
    if (auto list = ListLayout::Of(layout))
        return list->kind == ReportKind::Orders ? OrdersTitle : FillsTitle;
    switch (layout) {
    case LayoutWebOrders:
        return OrdersTitle;
    case LayoutWebFills:
        return FillsTitle;
    case LayoutPositions:
        return PositionsTitle;
    case LayoutOrderEntry:
        return OrderEntryTitle;
    case LayoutEquity:
        return EquityTitle;
    default:
        return HoldingsTitle;
    }
}

// The commands are consecutive and start at the value of SyncNone: 25523 gives 0 + -1 = SyncNone,
// and 25526 gives 3 + -1 = 2, SyncTradeOnly.
int SyncTypeOfCommand(UINT id)
{
    return static_cast<int>(id - CmdSyncNone) + SyncNone;
}

}

IMPLEMENT_DYNCREATE(CQuickReportPaneWnd, CPaneWnd)

BEGIN_MESSAGE_MAP(CQuickReportPaneWnd, CPaneWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_CONTEXTMENU()
ON_COMMAND(CmdPaneSettings, OnSettings)
ON_COMMAND_RANGE(CmdSyncNone, CmdSyncTradeOnly, OnSyncType)
ON_UPDATE_COMMAND_UI_RANGE(CmdSyncNone, CmdSyncTradeOnly, OnUpdateSyncType)
ON_COMMAND(CmdSafetySettings, OnSafetySettings)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_MESSAGE(WM_PANE_SETSYMBOLALL, OnSetSymbol)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
ON_MESSAGE(WM_MINITRADE_DEALTYPE, OnDealTypeChanged)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
END_MESSAGE_MAP()

CQuickReportModeData* CQuickReportPaneWnd::GetSettings() const
{
    // Null when the pane has no settings of this type, so callers have to check.
    return dynamic_cast<CQuickReportModeData*>(GetModeData(ModeTradeReport));
}

BOOL CQuickReportPaneWnd::PreCreateWindow(CREATESTRUCT& create)
{
    // Keeps the pane's background from being painted over the view, which would flicker.
    create.style |= WS_CLIPCHILDREN;
    return CPaneWnd::PreCreateWindow(create);
}

int CQuickReportPaneWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CPaneWnd::OnCreate(create) == -1)
        return -1;
    DealMgr()->AddNotifyWnd(m_hWnd);
    return 0;
}

void CQuickReportPaneWnd::OnDestroy()
{
    // Deregisters while the handle is still valid, as the counterpart of OnCreate.
    DealMgr()->RemoveNotifyWnd(m_hWnd);
    CPaneWnd::OnDestroy();
}

// ---- The view -----------------------------------------------------------------------------------------------------

void CQuickReportPaneWnd::Initialize()
{
    RebuildView();
    CPaneWnd::Initialize();
}

// Builds a key from where the pane sits: document, page, cell and tab, each counted from 0. The
// third tab of the first cell on the second page gives the document's address followed by /1/0/2.
// Moving the pane therefore gives it another place, with other remembered choices. Without a page
// or document, a common place is used.
TradePlace CQuickReportPaneWnd::GetPlace() const
{
    auto* frame = GetPaneFrame();
    auto* page = frame ? frame->GetPageData() : nullptr;
    auto* document = frame ? frame->GetDocument() : nullptr;
    if (!page || !document)
        return GetPlaceIn(GetMainFrame(), "pane");
    int pageIndex = 0, cell = 0, tab = 0;
    // Each search ends at the match or at the first missing entry, so it can't run past the end.
    while (document->GetPageSet()->GetPage(pageIndex) && document->GetPageSet()->GetPage(pageIndex) != page)
        ++pageIndex;
    while (page->GetCell(cell) && page->GetCell(cell) != &frame->GetCellData())
        ++cell;
    while (frame->GetPaneWnd(tab) && frame->GetPaneWnd(tab) != this)
        ++tab;
    return GetPlaceIn(GetMainFrame(), CString(FormatText("%s/%d/%d/%d", document->GetUrl(), pageIndex, cell, tab)));
}

void CQuickReportPaneWnd::RebuildView()
{
    // The old window goes before its object is replaced, so two views never stand in the pane
    // together.
    if (m_view)
        m_view->DestroyWindow();
    auto* settings = GetSettings();
    m_view = settings ? MakeReportView(settings->GetLayout()) : nullptr;
    Invalidate();
    if (!m_view)
        return;
    // Set before CreateView, so a change of layout during creation is stored too. The pane of
    // lists has already rearranged itself, hence no rebuild here.
    if (auto* lists = dynamic_cast<CQuickReportPane*>(m_view.get()))
        lists->onLayoutChanged = [this](auto layout) {
            GetSettings()->SetLayout(layout);
            MarkDocModified(ViewChange);
        };
    // The cast to a reference throws if the view doesn't implement IReportView, so each class that
    // MakeReportView returns must.
    auto& view = dynamic_cast<IReportView&>(*m_view);
    IReportView::Setup setup { .place = GetPlace(),
        .layout = settings->GetLayout(),
        .dealType = settings->GetMiniTradeDealType(),
        .sumsFills = settings->GetMatchSum() != 0 };
    // A view that can't be created is dropped, and the pane stays empty. The other methods take a
    // null m_view into account.
    if (!view.CreateView(this, setup))
        return m_view.reset();
    CRect client;
    GetClientRect(client);
    m_view->MoveWindow(client);
    m_view->ShowWindow(SW_SHOWNA);
    // Comes last, when the view has its window and its final size.
    view.RefreshAfterTradeLogin();
}

LRESULT CQuickReportPaneWnd::TellView(UINT message, WPARAM wParam, LPARAM lParam)
{
    return m_view ? m_view->SendMessage(message, wParam, lParam) : 0;
}

LRESULT CQuickReportPaneWnd::TellFrame(int action, LPARAM payload)
{
    auto* frame = GetMainFrame();
    return frame ? frame->GetWnd()->SendMessage(WM_TRADE_ACTION, static_cast<WPARAM>(action), payload) : 0;
}

void CQuickReportPaneWnd::Activate(bool isShown)
{
    CPaneWnd::Activate(isShown);
    // Being shown counts as an option that is set, so the view queries again each time the pane
    // appears, and not when it is hidden.
    OnOptionChanged(isShown);
}

void CQuickReportPaneWnd::OnOptionChanged(int option)
{
    // Posted, so that activation doesn't wait for the query to start.
    if (option && m_view)
        m_view->PostMessage(WM_TRADE_REQUERY);
}

void CQuickReportPaneWnd::OnSize(UINT type, int width, int height)
{
    // Empty sizes and minimizing are ignored, and the view keeps its last usable size.
    if (m_view && type != SIZE_MINIMIZED && width && height)
        m_view->MoveWindow(0, 0, width, height);
}

CString CQuickReportPaneWnd::GetDefaultTitle(bool)
{
    return GetSettings() ? GetString(TitleOf(GetSettings()->GetLayout())) : GetModeName();
}

void CQuickReportPaneWnd::Draw(CDC* dc)
{
    CRect client;
    GetClientRect(client);
    if (auto* colors = GetColorSetOf(this); dc && colors)
        dc->FillSolidRect(client, colors->GetColor(ColorPaneBack));
}

// Draws a line of text on the background in place of the view's contents.
void CQuickReportPaneWnd::Paint(CDC* dc, int)
{
    Draw(dc);
    auto* colors = GetColorSetOf(this);
    if (!dc || !colors)
        return;
    CRect client;
    GetClientRect(client);
    CColorText ink(dc, colors->GetColor(ColorPlain));
    CColorBk ground(dc, colors->GetColor(ColorPaneBack));
    dc->DrawText(GetString(NoPrintingText), client, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
}

// ---- Messages -----------------------------------------------------------------------------------------------------

// Clicks and keys of the view's controls pass here.
BOOL CQuickReportPaneWnd::PreTranslateMessage(MSG* message)
{
    // The click isn't swallowed: the frame is activated first, then the control under the mouse
    // gets the message.
    if (message->message == WM_LBUTTONDOWN || message->message == WM_RBUTTONDOWN)
        ActivatePaneFrame();
    // Handled here because the focus is usually in a child control, which would otherwise get the
    // key. TRUE stops any further handling.
    if (message->message == WM_KEYDOWN && message->wParam == VK_F5) {
        PostMessage(WM_PANE_RELOAD);
        return TRUE;
    }
    if (IsPlainF10(*message) && GetPageView()) {
        GetPageView()->PostMessage(WM_COMMAND, page_command::Zoom);
        return TRUE;
    }
    return CPaneWnd::PreTranslateMessage(message);
}

LRESULT CQuickReportPaneWnd::OnColorsChanged(WPARAM wParam, LPARAM lParam)
{
    Invalidate();
    return TellView(WM_PANE_COLORSCHANGED, wParam, lParam);
}

LRESULT CQuickReportPaneWnd::OnReload(WPARAM, LPARAM)
{
    if (m_view)
        m_view->PostMessage(WM_PANE_RELOAD);
    return 0;
}

// The view takes a symbol from the page with SyncBothWays or SyncTradeOnly. The return value tells
// whether there is a view, even if the sync type kept the symbol from it.
LRESULT CQuickReportPaneWnd::OnSetSymbol(WPARAM wParam, LPARAM lParam)
{
    auto sync = m_view ? GetSettings()->GetMiniSyncType() : SyncNone;
    if (sync == SyncBothWays || sync == SyncTradeOnly)
        TellView(WM_PANE_SETSYMBOL, wParam, lParam);
    return m_view != nullptr;
}

LRESULT CQuickReportPaneWnd::OnTradeAction(WPARAM action, LPARAM payload)
{
    auto* settings = GetSettings();
    auto sync = settings ? settings->GetMiniSyncType() : SyncNone;
    switch (static_cast<int>(action)) {
    case ActionOpenViewLocation:
        TellFrame(ActionOpenViewLocation, payload);
        break;
    case ActionTakeSymbol: {
        // The payload is an order on the heap that this handler now owns. If there is no frame or
        // the sync type forbids it, leaving the case deletes the order.
        std::unique_ptr<COrder> order(reinterpret_cast<COrder*>(payload));
        if (!GetMainFrame() || (sync != SyncBothWays && sync != SyncQuotesOnly))
            break;
        // Read before the order is released below, since the pointer may not be used once the
        // frame has it.
        auto symbol = COrderUtil::GetQuoteSymbol(*order);
        TellFrame(ActionTakeSymbol, reinterpret_cast<LPARAM>(order.release()));
        BroadcastSymbol(symbol, false, true); // as a click
        break;
    }
    }
    return 1;
}

LRESULT CQuickReportPaneWnd::OnDealTypeChanged(WPARAM type, LPARAM)
{
    auto* settings = GetSettings();
    // An unchanged type is skipped, so the document isn't marked as modified for nothing.
    if (settings && settings->GetMiniTradeDealType() != static_cast<int>(type)) {
        settings->SetMiniTradeDealType(static_cast<int>(type));
        MarkDocModified(ViewChange);
    }
    return 1;
}

// The forms of order entry depend on the accounts. Another client's login leaves what was begun there as it is.
LRESULT CQuickReportPaneWnd::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    // Other notifications, logouts and messages without a payload change nothing.
    bool isLogin = kind == QOS_TradeService && payload && reinterpret_cast<const QosTSState*>(payload)->on;
    if (isLogin && m_view && GetSettings()->GetLayout() == LayoutOrderEntry)
        dynamic_cast<IReportView&>(*m_view).RefreshAfterTradeLogin();
    return 0;
}

// ---- Commands -----------------------------------------------------------------------------------------------------

void CQuickReportPaneWnd::OnContextMenu(CWnd*, CPoint point)
{
    CMenu menus;
    if (!GetMainFrame() || !GetSettings() || !menus.LoadMenu(PaneMenu))
        return;
    auto& menu = *menus.GetSubMenu(0);
    if (GetSettings()->GetLayout() == LayoutOrderEntry)
        AddOrderEntryItems(menu);
    TrimSystemPageMenu(&menu);
    TrimContextMenu(&menu);
    TrackMenu(menu, point);
}

void CQuickReportPaneWnd::AddOrderEntryItems(CMenu& menu)
{
    CMenu choices;
    if (choices.LoadMenu(SyncMenu)) {
        // RemoveMenu detaches the popup without destroying it, so it outlives the temporary menu.
        // Once inserted, it belongs to the pane's menu and is destroyed with that.
        auto popup = choices.GetSubMenu(0)->GetSafeHmenu();
        choices.RemoveMenu(0, MF_BYPOSITION);
        menu.InsertMenu(
            CmdPaneSettings, MF_BYCOMMAND | MF_POPUP, reinterpret_cast<UINT_PTR>(popup), GetString(SyncText));
    }
    // Both items are inserted in front of the settings command, so the order becomes sync, safety,
    // settings.
    menu.InsertMenu(CmdPaneSettings, MF_BYCOMMAND | MF_STRING, CmdSafetySettings, GetString(SafetyText));
}

void CQuickReportPaneWnd::OnSettings()
{
    CModePS_TradeReport sheet(this);
    if (!GetSettings() || !RunModeSheet(this, sheet, *GetSettings()))
        return;
    // The sheet edits a working copy, and nothing is stored if it is cancelled. Only the layout,
    // the summing and the sync type are copied back, so the sheet can't overwrite the deal type.
    auto &settings = *GetSettings(), &edited = sheet.GetWorkingCopy();
    // Must be compared before the setters below make both sides equal.
    bool isOtherView = settings.GetLayout() != edited.GetLayout() || settings.GetMatchSum() != edited.GetMatchSum();
    settings.SetLayout(edited.GetLayout());
    settings.SetMatchSum(edited.GetMatchSum());
    settings.SetMiniSyncType(edited.GetMiniSyncType());
    MarkDocModified(ContentChange);
    // A new sync type alone is read at the next symbol, so the view and whatever was typed into it
    // can stay.
    if (!isOtherView)
        return;
    // The title comes from the layout, so the tab names have to follow it.
    RefreshCellTabNames();
    RebuildView();
}

void CQuickReportPaneWnd::OnSyncType(UINT id)
{
    if (!GetSettings())
        return;
    GetSettings()->SetMiniSyncType(SyncTypeOfCommand(id));
    MarkDocModified(ContentChange);
}

void CQuickReportPaneWnd::OnUpdateSyncType(CCmdUI* command)
{
    command->Enable(GetSettings() != nullptr);
    // Runs for each command of the range, and the one that matches the stored type gets the check
    // mark.
    command->SetCheck(GetSettings() && GetSettings()->GetMiniSyncType() == SyncTypeOfCommand(command->m_nID));
}

void CQuickReportPaneWnd::OnSafetySettings()
{
    // Posted to the main frame, so this menu command is finished before the frame acts on it.
    if (auto* frame = GetMainFrame())
        frame->GetWnd()->PostMessage(WM_COMMAND, TradeSafetyCommand);
}
