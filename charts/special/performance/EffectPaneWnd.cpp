/*
 * Runs a performance pane: it has the compared symbols loaded as the settings ask and places a
 * header, a chart and a bar of dates. New settings and symbols come together in LoadData, which
 * clears doubles, fills m_data and then brings the bar, the layout and the chart up to date.
 * Notices of new data take a shorter way: m_data says what changed, and the chart is told just
 * that. A hidden pane only remembers that something came and loads again when it is shown.
 * LoadData and ShowRange use the settings without a test, so they need a pane that has them.
 */
#include "charts/special/performance/EffectPaneWnd.h"

#include "charts/special/performance/EffectMenu.h"
#include "libs/login/QOSProxy.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/program/Unasked.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradedSymbol.h"
#include "libs/text/Texts.h"
#include "pages/Doc.h"
#include "pages/pane/DrawChild.h"
#include "pages/pane/PaneData.h"
#include "pages/pane/PaneMessages.h"
#include "services/StockList.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/ColorSet.h"
#include "util/KeyBoardMap.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/Values.h"

constexpr UINT WM_DOUBLESREMOVED = WM_USER + 1; // to itself: no message box opens while a page loads

IMPLEMENT_DYNCREATE(CEffectPaneWnd, CChartPaneWnd)

BEGIN_MESSAGE_MAP(CEffectPaneWnd, CChartPaneWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_CONTEXTMENU()
ON_WM_KILLFOCUS()
ON_MESSAGE(WM_PANE_LISTCHANGED, OnListChanged)
ON_MESSAGE(WM_PANE_SHOWTOOL, OnShowTool)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_DOUBLESREMOVED, OnDoublesRemoved)
END_MESSAGE_MAP()

namespace {

constexpr UINT ChartId = 9206, RangeBarId = 9207;
constexpr int RangeBarHeight = 20;

}

CEffectPaneWnd::CEffectPaneWnd()
    : m_menu(std::make_unique<CEffectMenu>(*this))
{
}

// Stands here because the header only declares CEffectMenu, and unique_ptr needs the whole class
// to delete it.
CEffectPaneWnd::~CEffectPaneWnd() = default;

// Null while the pane has no data of this mode, which is why callers test it first.
CEffectModeData* CEffectPaneWnd::GetEffectModeData() const
{
    return static_cast<CEffectModeData*>(GetModeData(ModePerformance));
}

// ---- Life ---------------------------------------------------------------------------------------------------------

int CEffectPaneWnd::OnCreate(const CREATESTRUCT* create)
{
    constexpr DWORD Style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN;
    // The chain stops at the first window that fails; the -1 returned then makes Windows give up
    // the pane too.
    bool isMade = CChartPaneWnd::OnCreate(create) != -1 && m_chart.Create(nullptr, "", Style, CRect(), this, ChartId)
        && m_rangeBar.Create(nullptr, "", Style, CRect(), this, RangeBarId) && m_header.Create();
    return isMade ? 0 : -1;
}

void CEffectPaneWnd::OnDestroy()
{
    m_header.OnDestroy();
    // The chart holds a reference to m_data, so its window goes before the data are cleared.
    m_chart.DestroyWindow();
    m_data.Clear();
    CChartPaneWnd::OnDestroy();
}

void CEffectPaneWnd::Initialize()
{
    if (!GetEffectModeData())
        return;
    // Set before the first load, or notices would be put off as if the pane were hidden.
    m_isShown = true;
    CChartPaneWnd::Initialize();
    ReleaseList();
    // A pane without a symbol starts with the first of its list, if there is a list.
    if (auto& settings = *GetEffectModeData(); settings.SymbolID.IsEmpty() && GetListHolder())
        GetListHolder()->GetSymbolCodeText(0, settings.SymbolID);
    LoadData(true);
    StartRotation();
}

void CEffectPaneWnd::Activate(bool isShown)
{
    CChartPaneWnd::Activate(isShown);
    m_isShown = isShown;
    // While the pane stays hidden, the test of isShown comes first and leaves the mark standing.
    // Once shown, exchange clears it, so that one load answers however many notices came
    // meanwhile.
    if (isShown && std::exchange(m_isDataPending, false) && IsInitialized())
        LoadData(true);
}

int CEffectPaneWnd::OnRwDataNotify(const DataNotify& notify)
{
    if (!IsInitialized() || !GetEffectModeData())
        return 0;
    // Done for a hidden pane as well, since the later load does not release the list.
    ReleaseChangedList(notify);
    if (!m_isShown) {
        m_isDataPending = true;
        return 0;
    }
    bool hasNewSymbols = notify.GetKind() == RWS_ExchChange || notify.GetKind() == RWS_ExchSymbolChage;
    // Symbols that were not found before may be known now, so an incomplete comparison is loaded
    // again instead of being updated.
    if (hasNewSymbols && !m_data.IsComplete()) {
        LoadData();
        return 1;
    }
    // A new day moves the end of a range that runs up to today, even if no bar has changed.
    if (notify.GetKind() == RWS_Sunrise)
        ShowRange();
    auto change = m_data.OnDataNotify(notify, *GetEffectModeData());
    if (change == Comparison::Change::None)
        return 0;
    // New bars may alter columns and scale, while a mere quote takes the chart's lighter path.
    if (change == Comparison::Change::Data)
        m_chart.OnDataChanged();
    else
        m_chart.OnQuoteChanged();
    Invalidate(FALSE);
    return 1;
}

// ---- Symbols and settings -----------------------------------------------------------------------------------------

void CEffectPaneWnd::LoadData(bool isWhole)
{
    auto& settings = *GetEffectModeData();
    settings.SymbolID = GetPresentId(settings.SymbolID);
    // All IDs go through GetPresentId before doubles are looked for, so that the comparison is
    // made among the IDs that are loaded.
    std::ranges::transform(settings.OthersID, settings.OthersID.begin(), GetPresentId);
    // Doubles are always cleared from this copy, which is what gets loaded. The stored settings
    // lose them only without rotation.
    auto shown = settings;
    // A symbol whose turn it is as the main one is compared again afterwards.
    if (RemoveDoubles(shown.OthersID, shown.SymbolID) > 0 && !settings.Rotate) {
        settings.OthersID = shown.OthersID;
        PostMessage(WM_DOUBLESREMOVED);
    }
    // Ends what the user is doing in the chart, such as a drag, before the data under it are
    // replaced.
    m_chart.SendMessage(WM_CANCELMODE);
    isWhole ? m_data.Reload(shown) : m_data.Load(shown);
    // Layout counts the loaded symbols and asks the bar for its width, so both must be ready
    // before it. The chart is told last, when it has its final size.
    ShowRange();
    Layout();
    m_chart.OnReloaded();
}

LRESULT CEffectPaneWnd::OnDoublesRemoved(WPARAM, LPARAM)
{
    ShowUnasked(this, GetString(texts::DoublesRemoved), MB_ICONEXCLAMATION);
    return 0;
}

void CEffectPaneWnd::ShowRange()
{
    auto& settings = *GetEffectModeData();
    auto range = settings.GetRange(GetMarketToday());
    // RangeType counts from 0 and SetPeriod from 1, so the default of 5 is passed as 6. The other
    // modes show both of their dates.
    if (settings.RangeMode == RangeRecent)
        m_rangeBar.SetPeriod(settings.RangeType + 1, range.end);
    else
        m_rangeBar.SetRange(range.start, range.end);
}

CChartPaneWnd::Rotation CEffectPaneWnd::GetRotation() const
{
    return { GetEffectModeData()->Rotate, GetEffectModeData()->CycleTime };
}

void CEffectPaneWnd::ShowSettings(const CModeData&, bool hasOtherSymbol)
{
    LoadData();
    if (auto* frame = GetMainFrame(); frame && hasOtherSymbol)
        frame->HideAlertInspector();
}

// The settings in use stay as they are until OnModeDataChanged gets the finished copy, so it can
// still tell old from new. Without settings, the change is not called at all.
void CEffectPaneWnd::Edit(const std::function<void(CEffectModeData&)>& change)
{
    if (!GetEffectModeData())
        return;
    auto copy = *GetEffectModeData();
    change(copy);
    OnModeDataChanged(&copy);
}

LRESULT CEffectPaneWnd::OnListChanged(WPARAM list, LPARAM sortText)
{
    auto* settings = GetEffectModeData();
    auto* offered = reinterpret_cast<const CListID*>(list);
    // A message with a sort text, or with a type of list that the settings refuse, leaves the
    // current list alone.
    if (!offered || sortText || !settings || !settings->AcceptsListType(offered->GetType()))
        return 0;
    settings->SetListID(*offered);
    // The old holder must go first, so that the count below is that of the new list. The answer is
    // true only if that list has symbols.
    ReleaseList();
    return GetListHolder() && GetListHolder()->GetCount() > 0;
}

// ---- Layout and drawing -------------------------------------------------------------------------------------------

void CEffectPaneWnd::Layout()
{
    auto* settings = GetEffectModeData();
    if (!settings || !m_chart.GetSafeHwnd())
        return;
    CRect rest;
    GetClientRect(rest);
    // The chart shares the height with a line for each symbol.
    auto lines = std::ranges::count_if(m_data.GetSymbols(), [](auto& symbol) { return symbol.key != nullptr; });
    constexpr int LinesOfChart = 10;
    // With 3 known symbols, a height of 390 gives the font 390 * 10 / 13 = 300, so more symbols
    // mean smaller text.
    settings->FitFontTo({ rest.Width(), rest.Height() * LinesOfChart / (LinesOfChart + static_cast<int>(lines)) });
    int rangeWidth = std::min<int>(m_rangeBar.GetFullWidth(), rest.Width());
    // Never above the top, however low the pane is. From a height of 300, the bar takes 280 to 300
    // and the chart ends at 279, which leaves a line of one pixel between them.
    rest.bottom = std::max<int>(rest.bottom - RangeBarHeight, rest.top);
    m_rangeBar.MoveWindow(rest.right - rangeWidth, rest.bottom, rangeWidth, RangeBarHeight);
    --rest.bottom;
    CRect header;
    if (settings->DrawTitle) {
        header = { rest.left + 2, rest.top + 4, rest.right - 2, rest.top + 6 + CEffectHeader::GetHeight(*settings) };
        rest.top = header.bottom + 1;
    }
    // A header that would reach the end of the room is given an empty place. The chart then still
    // starts below it, with its height held at 0 or more.
    m_header.SetPlace(header.bottom < rest.bottom ? header : CRect());
    m_chart.MoveWindow(rest.left, rest.top, rest.Width(), std::max<int>(rest.Height(), 0));
    Invalidate(FALSE);
}

// Layout comes first because it may change the font and the size that the chart draws with.
void CEffectPaneWnd::Refresh()
{
    if (!IsInitialized())
        return;
    Layout();
    m_chart.OnDataChanged();
}

LRESULT CEffectPaneWnd::OnColorsChanged(WPARAM, LPARAM)
{
    Refresh();
    m_rangeBar.Invalidate(FALSE);
    return 1;
}

void CEffectPaneWnd::Draw(CDC* dc)
{
    // The header is drawn only on a ground that was drawn, and takes its bars from the first
    // symbol, the main one.
    if (auto* settings = GetEffectModeData(); settings && DrawGround(*dc))
        m_header.Draw(*dc, *settings, GetStockKey(), m_data.GetSymbols().front().bars);
}

// Draw covers only the pane's own surface, so the two child windows are added at their places for
// output to another device.
void CEffectPaneWnd::Paint(CDC* dc, int)
{
    Draw(dc);
    DrawChildAt(*dc, *this, m_chart, [&] { m_chart.DrawTo(*dc); });
    DrawChildAt(*dc, *this, m_rangeBar, [&] { m_rangeBar.Print(*dc); });
}

// ---- Input --------------------------------------------------------------------------------------------------------

void CEffectPaneWnd::OnMouseMove(UINT, CPoint point)
{
    TRACKMOUSEEVENT leave { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&leave);
    m_header.OnMouseMove(point);
}

void CEffectPaneWnd::OnLButtonDown(UINT, CPoint point)
{
    // With the focus here, keys reach PreTranslateMessage under this window's handle.
    SetFocus();
    m_header.OnLButtonDown(point);
    // Only a click on a known symbol passes it on to the page.
    if (GetStockKey() && m_header.IsOverSymbol(point))
        SyncSymbolToPage(GetStockKey(), GetListHolder());
}

void CEffectPaneWnd::OnKillFocus(CWnd* next)
{
    // A tool in the middle of its work would otherwise go on without the keys that steer it.
    if (m_chart.IsToolMode())
        m_chart.SendMessage(WM_CANCELMODE);
    CWnd::OnKillFocus(next);
}

void CEffectPaneWnd::OnContextMenu(CWnd*, CPoint screen)
{
    // While symbols rotate, the one that a menu was opened for could change under it.
    if (!GetEffectModeData() || !GetMainFrame() || IsRotating())
        return;
    CPoint point = screen;
    ScreenToClient(&point);
    bool isForSymbol = GetStockKey() && m_header.IsOverSymbol(point);
    if (isForSymbol) {
        // The symbol's menu opens at a fixed place of the header, not at the mouse. That place is
        // in client coordinates and must be converted for Show.
        screen = m_header.GetMenuPlace();
        ClientToScreen(&screen);
    }
    m_menu->Show(screen, isForSymbol);
}

LRESULT CEffectPaneWnd::OnShowTool(WPARAM tool, LPARAM isShown)
{
    // Only the inspector being shown ties the tool to the newest column; every other case, its
    // hiding included, stops the tracking.
    if (tool == ToolInspector && isShown)
        m_chart.AnchorToolToNewest();
    else
        m_chart.SetToolTracking(false);
    return 0;
}

// Before the page and the frame, which have other meanings for many of these keys.
BOOL CEffectPaneWnd::PreTranslateMessage(MSG* message)
{
    bool isKey = message->message == WM_KEYDOWN || message->message == WM_KEYUP || message->message == WM_CHAR;
    // Keys of the chart count as well, since it is a child window that can hold the focus itself.
    if (isKey && (message->hwnd == m_hWnd || message->hwnd == m_chart.GetSafeHwnd())) {
        auto key = static_cast<UINT>(message->wParam);
        if (m_chart.GetCurrentToolId() != ToolPointer)
            m_chart.ActivateToolOn();
        if (m_chart.DispatchToolKey(message->message, key, LOWORD(message->lParam), HIWORD(message->lParam)))
            return TRUE;
        // Reached only if the tool did not want the key, so Delete serves the tool first and
        // removes compared symbols otherwise.
        if (message->message == WM_KEYDOWN && key == VK_DELETE) {
            SendMessage(WM_COMMAND, CEffectMenu::CmdRemoveCompared);
            return TRUE;
        }
    }
    return CChartPaneWnd::PreTranslateMessage(message);
}

BOOL CEffectPaneWnd::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handler)
{
    // The menu gets the first try at a command, but only while there are settings for it to work
    // on. What it leaves goes to the base class.
    return (GetEffectModeData() && m_menu->OnCmdMsg(id, code, extra, handler))
        || CChartPaneWnd::OnCmdMsg(id, code, extra, handler);
}
