/*
 * Puts a web page for choosing bills above a list of their trades and keeps the two in step.
 * OnInitialView starts the page below with the symbol from the address, makes its trade list the
 * target of the selection and restores the deal type from the navigation record. From then on the
 * selection reports changes, which are noted in that record, and a timer brings it the trading
 * date. Font commands and color changes go to both parts, keys and the mouse wheel to the trades
 * alone.
 */
#include "panes/tick/modules/TickTSBaseModuleWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/quotes/StockKey.h"
#include "pages/Doc.h"
#include "pages/NavMgr.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/PrintChild.h"
#include "panes/tick/tables/TickTSModuleWnd.h"
#include "shell/Messages.h"
#include "util/FontCommands.h"

IMPLEMENT_DYNCREATE(CTickPaneTSModuleWnd, CTickPaneWnd)
IMPLEMENT_DYNCREATE(CTickTSBaseModuleWnd, CChildViewWnd)

namespace {

constexpr UINT SelectionId = 1000, ModulePageId = 9290;
constexpr UINT_PTR DateTimer = 1001;
constexpr UINT DateMs = 3000;

}

// ---- The trades ---------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CTickPaneTSModuleWnd, CTickPaneWnd)
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

CTickPaneTSModuleWnd::CTickPaneTSModuleWnd()
{
    // The values that follow are set after Normalize so that they have the last word: a single
    // subchart with the trades, nothing to rotate to, and neither title nor tab.
    const std::vector<UINT> onlyTrades { ChildTrades };
    m_settings.Normalize();
    m_settings.SetListID(CListID(ListExplicit, ""));
    m_settings.SetLayout(LayoutSingle);
    m_settings.SetSubchart(ChildTrades);
    m_settings.SetRotatePaneIDs(onlyTrades);
    m_settings.SetSelectRotatePaneIDs(onlyTrades);
    m_settings.SetShowTitle(0);
    m_settings.SetShowTab(0);
    m_settings.SetShowInd(0);
    m_settings.SetShowBenchmark(false);
}

CRuntimeClass* CTickPaneTSModuleWnd::GetChildClass(int type) const
{
    // Trades are the one kind of child this page can make; other types get no class.
    return type == ChildTrades ? RUNTIME_CLASS(CTickTSModuleWnd) : nullptr;
}

CTickTSModuleWnd* CTickPaneTSModuleWnd::GetTradeList() const
{
    return dynamic_cast<CTickTSModuleWnd*>(GetShownChild(0));
}

// ---- The module ---------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CTickTSBaseModuleWnd, CChildViewWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_TIMER()
ON_WM_KEYDOWN()
ON_WM_KEYUP()
ON_WM_MOUSEWHEEL()
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
ON_MESSAGE(WM_BILLS_FILTER, OnSelection)
ON_COMMAND_RANGE(CmdAddToList, CmdAddToList, OnPageCommand)
ON_COMMAND_RANGE(CmdAddMenuSymbolToList, CmdAddMenuSymbolToList, OnPageCommand)
ON_COMMAND_RANGE(CmdFontLarger, CmdFontDefault, OnFontCommand)
ON_UPDATE_COMMAND_UI_RANGE(CmdFontLarger, CmdFontDefault, OnUpdateFontCommand)
END_MESSAGE_MAP()

int CTickTSBaseModuleWnd::OnCreate(const CREATESTRUCT* create)
{
    constexpr DWORD Style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN;
    if (CChildViewWnd::OnCreate(create) == -1 || !m_selection.Create(nullptr, "", Style, CRect(), this, SelectionId)
        || !m_page.Create(nullptr, "", Style, CRect(), this, ModulePageId))
        return -1;
    // The trading date is asked for again every 3000 ms, so a change shows up in the selection
    // without a notification.
    SetTimer(DateTimer, DateMs, nullptr);
    return 0;
}

void CTickTSBaseModuleWnd::OnDestroy()
{
    // The trade list is a window inside m_page and goes down with this one, so the selection lets
    // go of it first.
    m_selection.SetTargetWnd(nullptr);
    CChildViewWnd::OnDestroy();
}

void CTickTSBaseModuleWnd::OnInitialView()
{
    auto* document = GetDocument();
    if (!document)
        return;
    auto symbol = WithoutList(document->GetLinkUrl().GetQuery());
    // The symbol has to be in the settings before Initialize. A blank one is not set, and the
    // steps that need a trade list are then passed over.
    if (!symbol.Trim().IsEmpty())
        m_page.GetTickModeData()->SetActiveSymbol(symbol, TRUE);
    m_page.Initialize();
    if (auto* trades = m_page.GetTradeList()) {
        m_selection.SetTargetWnd(*trades);
        auto* record = document->GetNavMgr()->GetCurrentRecord();
        auto target = record ? record->link.GetTarget() : CString();
        // Only the part after the "&" is restored: a target of "6&2" gives deal type 2, and the 6
        // is dropped. Both sides are told, the trades to filter and the selection to show the same
        // choice. A target without "&" changes nothing.
        if (int mark = target.Find('&'); mark >= 0) {
            int dealType = std::atoi(target.Mid(mark + 1));
            trades->SendMessage(WM_BILLS_DEALTYPE, static_cast<WPARAM>(dealType));
            m_selection.ShowDealType(dealType);
        }
    }
    m_selection.OnInitialView();
    PlaceParts();
    PushDataDate();
}

CString CTickTSBaseModuleWnd::GetModuleParam() const
{
    // This is empty as long as there is no trade list.
    auto* trades = m_page.GetTradeList();
    return trades ? trades->GetModuleParam() : CString();
}

// The trades have got it already; the history keeps it.
LRESULT CTickTSBaseModuleWnd::OnSelection(WPARAM, LPARAM)
{
    if (auto* document = GetDocument())
        document->RefreshNavRecord();
    return 0;
}

void CTickTSBaseModuleWnd::PushDataDate()
{
    constexpr int Year = 10000, Month = 100;
    auto* key = m_page.GetStockKey();
    // The date is a decimal number of year, month and day: 20240315 / 10000 is 2024, 20240315 /
    // 100 % 100 is 3 and 20240315 % 100 is 15, which gives "2024/03/15". Without a key, or with a
    // date of 0, dashes are shown.
    int date = key ? key->GetTradingDate() : 0;
    m_selection.OnTradeDateChange(date > 0
            ? CString(FormatText("%04d/%02d/%02d", date / Year, date / Month % Month, date % Month))
            : CString("--/--/--"));
}

void CTickTSBaseModuleWnd::OnTimer(UINT_PTR id)
{
    if (id == DateTimer)
        PushDataDate();
    else
        Default();
}

// ---- Places and looks ---------------------------------------------------------------------------------------------

void CTickTSBaseModuleWnd::OnSize(UINT, int width, int height)
{
    if (width > 0 && height > 0 && m_page.GetSafeHwnd())
        PlaceParts();
}

void CTickTSBaseModuleWnd::PlaceParts()
{
    constexpr int Margin = 12, LeastLine = 12;
    CRect client;
    GetClientRect(client);
    auto* font = m_page.GetTickModeData()->GetFontRef(FontText);
    // The height of the upper part follows the font of the trades, with a line of at least 12
    // should the font be missing or smaller.
    int line = std::max(font ? font->GetHeight() : 0, LeastLine);
    // The upper part gets no more than the window has. If it wants 80 in a window of 50, it takes
    // 50 and the trades are left with a height of 0, not a negative one.
    int top = std::min<int>(Margin + RIRChequeRateDetailHtmlWnd::LineCount * line, client.Height());
    m_selection.MoveWindow(0, 0, client.Width(), top);
    m_page.MoveWindow(0, top, client.Width(), client.Height() - top);
}

LRESULT CTickTSBaseModuleWnd::OnColorsChanged(WPARAM, LPARAM)
{
    m_selection.SendMessage(WM_PANE_COLORSCHANGED);
    return m_page.SendMessage(WM_PANE_COLORSCHANGED);
}

LRESULT CTickTSBaseModuleWnd::OnReload(WPARAM, LPARAM)
{
    return m_page.SendMessage(WM_PANE_RELOAD);
}

void CTickTSBaseModuleWnd::OnFontCommand(UINT command)
{
    m_page.SendMessage(WM_COMMAND, command);
    m_selection.SendMessage(WM_COMMAND, command);
    // The page has to handle the command first, because the place of the dividing line is computed
    // from its font.
    PlaceParts();
}

void CTickTSBaseModuleWnd::OnUpdateFontCommand(CCmdUI* command)
{
    // The trades' settings stand for both parts, which receive the same font commands.
    m_page.GetTickModeData()->OnUpdateFontSizeCmd(command);
}

void CTickTSBaseModuleWnd::OnKeyDown(UINT key, UINT, UINT)
{
    // Only the key code is passed on; repeat count and flags arrive as 0.
    m_page.SendMessage(WM_KEYDOWN, key);
}

void CTickTSBaseModuleWnd::OnKeyUp(UINT key, UINT, UINT)
{
    m_page.SendMessage(WM_KEYUP, key);
}

BOOL CTickTSBaseModuleWnd::OnMouseWheel(UINT, short delta, CPoint point)
{
    // The message carries the delta in its high word. The low word, where the state of keys and
    // buttons belongs, is sent as 0.
    m_page.SendMessage(WM_MOUSEWHEEL, MAKEWPARAM(0, delta), MAKELPARAM(point.x, point.y));
    return TRUE;
}

// The view around has set the scale.
void CTickTSBaseModuleWnd::OnPrint(CDC* dc, int, int, CPrintInfo*)
{
    // Device units for a logical unit, at least 1, and guarded against a window extent of 0.
    int scale = std::max<int>(1, dc->GetViewportExt().cx / std::max<int>(1, dc->GetWindowExt().cx));
    PrintChild(*dc, m_selection, scale, [&] { m_selection.PrintTo(dc, scale); });
    PrintChild(*dc, m_page, scale, [&] { m_page.Paint(dc, scale); });
}
