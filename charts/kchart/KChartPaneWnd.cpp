/*
 * Hosts the chart window of one symbol and decides how much must be rebuilt when something
 * changes. LoadSymbol makes the key and calls LoadChart, which settles the shown frequency,
 * provides a window of the right class, lays out the pane and refreshes the chart. Edit works on a
 * copy of the settings and hands it to OnModeDataChanged; ShowSettings compares old and new and
 * takes the cheapest path that suffices. Data notices reach the chart while pane and view are
 * visible; otherwise m_isDataPending remembers them for CatchUp. Keys, wheel and commands are
 * passed on to the chart, the key table or the menu.
 */
#include "charts/kchart/KChartPaneWnd.h"

#include "charts/engine/BarSeries.h"
#include "charts/kchart/KChartCommands.h"
#include "charts/kchart/KChartMenu.h"
#include "charts/kchart/KChartModeData.h"
#include "charts/kchart/TAChartWnd.h"
#include "libs/login/QOSProxy.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/StockSource.h"
#include "pages/Doc.h"
#include "pages/PageData.h"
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

constexpr UINT WM_PAGEOPENED = WM_USER + 1; // to itself, once the other panes are there

IMPLEMENT_DYNCREATE(CKChartPaneWnd, CChartPaneWnd)

BEGIN_MESSAGE_MAP(CKChartPaneWnd, CChartPaneWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_HSCROLL()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_WM_CONTEXTMENU()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
ON_MESSAGE(WM_PANE_LISTCHANGED, OnListChanged)
ON_MESSAGE(WM_PANE_SHOWTOOL, OnShowTool)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_KREFRESH, OnLayoutRequest)
ON_MESSAGE(WM_PAGEOPENED, OnPageOpened)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
END_MESSAGE_MAP()

namespace {

enum ChildId : UINT { ChartId = 100, InspectorId, HorizontalBarId, VerticalBarId };
// No child window covers the splitter's strip between inspector and chart, so the pane itself gets
// the mouse there.
constexpr int SplitterWidth = 4, NarrowestPaneInspector = 60;
constexpr int TrendPageItem = 51;
// One wheel step scrolls a twelfth of the shown page: 10 bars when 120 are visible, and at least
// one bar on a very short page.
constexpr int WheelStepsOfAPage = 12;

// The special kinds lie in a folder of their own.
CRuntimeClass* FindChartClass(int type)
{
    // The special classes are looked up by name at run time, so the result is null when no such
    // class is registered. HasChartType reports that, and ProvideChartWnd falls back to
    // CTAChartWnd.
    switch (type) {
    case ChartPointAndFigure:
        return CRuntimeClass::FromName("COXChartWnd");
    case ChartTwoSymbols:
        return CRuntimeClass::FromName("CDuelChartWnd");
    case ChartLineBreak:
        return CRuntimeClass::FromName("CTLBChartWnd");
    default:
        return RUNTIME_CLASS(CTAChartWnd);
    }
}

void Place(CWnd& child, const CRect& place, bool isShown)
{
    // In a very small pane the subtracted bars can make a width or height negative, hence the
    // clamp to 0. Z-order and activation are left alone, so a new layout doesn't take the focus
    // from another window.
    child.SetWindowPos(nullptr, place.left, place.top, std::max(place.Width(), 0), std::max(place.Height(), 0),
        SWP_NOZORDER | SWP_NOACTIVATE | (isShown ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
}

}

CKChartPaneWnd::CKChartPaneWnd()
    : m_menu(std::make_unique<CKChartMenu>(*this))
{
}

// Defined here because the header only forward-declares the chart and menu classes, and unique_ptr
// needs the complete types to delete them.
CKChartPaneWnd::~CKChartPaneWnd() = default;

bool CKChartPaneWnd::HasFunctionKeys()
{
    // Without system parameters the answer is false, and the arrow keys then move by one bar
    // instead of a page.
    auto* parameters = Services().GetSysParam();
    return parameters && parameters->KeyBoardType == CKeyBoardMap::SlashCodes;
}

bool CKChartPaneWnd::HasChartType(int type)
{
    return FindChartClass(type) != nullptr;
}

CKChartModeData* CKChartPaneWnd::GetKChartModeData() const
{
    return static_cast<CKChartModeData*>(GetModeData(ModeKChart));
}

CModeData* CKChartPaneWnd::GetSettings() const
{
    return GetKChartModeData();
}

CToolPaneBase* CKChartPaneWnd::GetChart()
{
    return m_chart.get();
}

CChartPaneWnd::Rotation CKChartPaneWnd::GetRotation() const
{
    return { GetKChartModeData()->SymbolRotate, GetKChartModeData()->SymbolCycleTime };
}

// ---- Life ---------------------------------------------------------------------------------------------------------

int CKChartPaneWnd::OnCreate(const CREATESTRUCT* create)
{
    // The children are made hidden and without a size; Layout places and shows them. The first
    // failure ends the chain, and -1 makes Windows give up the creation of the pane.
    bool isMade = CChartPaneWnd::OnCreate(create) != -1
        && m_inspector.Create(nullptr, "", WS_CHILD, CRect(), this, InspectorId)
        && m_horizontalBar.Create(nullptr, "", WS_CHILD, CRect(), this, HorizontalBarId, TRUE, 0)
        && m_verticalBar.Create(nullptr, "", WS_CHILD, CRect(), this, VerticalBarId, FALSE, 0);
    return isMade ? 0 : -1;
}

void CKChartPaneWnd::OnDestroy()
{
    // The chart goes before the key, because it reaches the key through this pane while it lets go
    // of its data.
    DestroyChartWnd();
    m_key.reset();
    CChartPaneWnd::OnDestroy();
}

void CKChartPaneWnd::Initialize()
{
    if (!GetKChartModeData())
        return;
    m_isShown = true;
    // Posted, not sent, so it is handled after this function has returned to the message loop. A
    // pane that is initialized again doesn't post it a second time.
    if (!IsInitialized())
        PostMessage(WM_PAGEOPENED);
    CChartPaneWnd::Initialize();
    ReleaseList();
    if (auto& settings = *GetKChartModeData(); settings.SymbolID.IsEmpty()) // a delivered page leaves it to the list
        settings.Normalize();
    // The chart window must exist before OnColorsChanged, which ends in a Refresh that lays it out
    // and recalculates it.
    LoadSymbol();
    OnColorsChanged(0, 0);
    StartRotation();
}

// The page's address may have named the symbol, which the panes that follow don't know yet.
LRESULT CKChartPaneWnd::OnPageOpened(WPARAM, LPARAM)
{
    // Only the active pane names the symbol; otherwise several charts on a page would each set
    // their own.
    if (GetActivePaneOfPage() == this && GetPageSet() && GetPageSet()->System)
        SetPageRuleSymbol();
    return 0;
}

void CKChartPaneWnd::Activate(bool isShown)
{
    CChartPaneWnd::Activate(isShown);
    m_isShown = isShown;
    if (m_chart && !isShown)
        m_chart->HideTips();
    CatchUp();
}

void CKChartPaneWnd::OnViewVisible(bool isVisible)
{
    m_isViewVisible = isVisible;
    CatchUp();
}

void CKChartPaneWnd::CatchUp()
{
    // The exchange stands last in the condition on purpose: the flag is cleared only when the
    // reload really follows. A pane that is still hidden keeps it for the next call.
    if (m_chart && m_isShown && m_isViewVisible && std::exchange(m_isDataPending, false))
        m_chart->ReloadKeepView();
}

int CKChartPaneWnd::OnRwDataNotify(const DataNotify& notify)
{
    if (!IsInitialized() || !m_chart)
        return 0;
    ReleaseChangedList(notify);
    bool hasNewSymbols = notify.GetKind() == RWS_ExchChange || notify.GetKind() == RWS_ExchSymbolChage;
    // With no key, or with one whose symbol has moved, there is nothing to pass the notice to.
    // Only a change of the exchange's symbols is worth a new LoadSymbol then; other notices are
    // dropped with 0.
    if (!m_key || (hasNewSymbols && stock_source::HasMoved(m_key->GetSymbolNo()))) {
        if (hasNewSymbols) // the symbol may be known now
            LoadSymbol();
        return 0;
    }
    // The key takes in every notice that gets here, even while the pane is hidden. Only the
    // chart's work is put off: a hundred notices to a hidden pane cost one ReloadKeepView when it
    // is shown again.
    int concernsSymbol = m_key->OnRwSDataNotify(notify);
    if (m_isShown && m_isViewVisible)
        m_chart->OnDataNotify(notify);
    else
        m_isDataPending = true;
    return concernsSymbol;
}

LRESULT CKChartPaneWnd::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    if (kind == QOS_Command && payload && IsInitialized()
        && reinterpret_cast<const QosCommand*>(payload)->command == QOSC_SystemParameters)
        LoadChart(); // they say whose daily bars are shown
    return CChartPaneWnd::OnLoginNotify(kind, payload);
}

// ---- Symbol, list and chart window --------------------------------------------------------------------------------

void CKChartPaneWnd::LoadSymbol()
{
    auto& settings = *GetKChartModeData();
    // The old chart must end any mouse capture and release its data before m_key is replaced,
    // since the assignment below destroys the key that the data came from.
    if (m_chart) {
        m_chart->SendMessage(WM_CANCELMODE);
        m_chart->ReleaseData();
    }
    // An unknown symbol gives a null key. The chart is loaded all the same, so that its title can
    // still show the symbol's text from the settings.
    m_key = GetSymbolHub() ? GetSymbolHub()->CreateStockKey(settings.SymbolID) : nullptr;
    GetPaneData()->LoadToolData(settings.SymbolID);
    LoadChart();
}

void CKChartPaneWnd::LoadChart()
{
    auto& settings = *GetKChartModeData();
    int type = settings.GetMainChartType();
    // The shown frequency can differ from the one in the settings. With ticks wanted for a line
    // break chart, m_frequency becomes FreqDay while settings.Freq is not touched by this
    // fallback, so another chart type can return to ticks.
    m_frequency = GetChartFreq(m_key.get(), &settings);
    if (CFrequencyUtility::IsTick(m_frequency) && (type == ChartTwoSymbols || type == ChartLineBreak))
        m_frequency = FreqDay;
    if (type == ChartTwoSymbols)
        settings.EnsureCompareSymbol();
    // RefreshAll below brings everything up to date, so an update that was put off is no longer
    // needed.
    m_isDataPending = false;
    if (m_chart)
        m_chart->SendMessage(WM_CANCELMODE);
    bool isNew = ProvideChartWnd();
    if (!m_chart)
        return;
    // A new window was created with an empty rectangle and gets its size here, before RefreshAll
    // works out what fits into it.
    Layout();
    m_chart->RefreshAll();
    if (isNew && GetActivePaneOfPage() == this)
        m_chart->AttachTool(true);
}

bool CKChartPaneWnd::ProvideChartWnd()
{
    // Types that share a class keep their window: going from candles to bars finds CTAChartWnd
    // both times and returns false. A class that isn't registered is replaced by CTAChartWnd.
    auto* wanted = FindChartClass(GetKChartModeData()->GetMainChartType());
    if (!wanted)
        wanted = RUNTIME_CLASS(CTAChartWnd);
    if (m_chart && m_chart->GetRuntimeClass() == wanted)
        return false;
    DestroyChartWnd();
    // The cast is unchecked, so each class that FindChartClass can name must derive from
    // CTABaseWnd. If Create fails, m_chart is null although the result is true; the caller has to
    // test the pointer.
    m_chart.reset(static_cast<CTABaseWnd*>(wanted->CreateObject()));
    if (!m_chart->Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(), this, ChartId))
        m_chart.reset();
    return true;
}

void CKChartPaneWnd::DestroyChartWnd()
{
    if (!m_chart)
        return;
    // The window is destroyed while its object is still whole, so that the OnDestroy handlers of
    // the derived classes run. The inspector is emptied too, as its values belonged to this chart.
    m_chart->ReleaseData();
    m_chart->DestroyWindow();
    m_chart.reset();
    m_inspector.ClearItems();
}

// ---- Changes of the settings --------------------------------------------------------------------------------------

void CKChartPaneWnd::ShowSettings(const CModeData& before, bool hasOtherSymbol)
{
    // Three levels of work: another symbol needs a new key, another frequency or window class
    // needs a new load, and anything else is left to the chart's own comparison with the old
    // settings. The cast requires that the settings from before are a CKChartModeData.
    auto& settings = *GetKChartModeData();
    auto& old = static_cast<const CKChartModeData&>(before);
    if (hasOtherSymbol) {
        LoadSymbol();
    } else if (old.Freq != settings.Freq
        || FindChartClass(old.GetMainChartType()) != FindChartClass(settings.GetMainChartType())) {
        LoadChart();
    } else if (m_chart) {
        m_chart->OnModeDataChanged(old);
        Layout();
    }
}

void CKChartPaneWnd::Edit(const std::function<void(CKChartModeData&)>& change)
{
    if (!GetKChartModeData())
        return;
    // The current settings stay as they are while the change is made, so OnModeDataChanged can
    // still tell what differs. Change settings through here rather than directly when the chart
    // has to react.
    auto copy = *GetKChartModeData();
    change(copy);
    OnModeDataChanged(&copy);
}

bool CKChartPaneWnd::OffersFrequency(int frequency) const
{
    // GetChartFreq answers with a substitute for a frequency that it can't give; getting the same
    // number back means that it is offered.
    return GetChartFreq(m_key.get(), frequency) == frequency;
}

void CKChartPaneWnd::SetFrequency(int frequency)
{
    if (GetKChartModeData() && GetKChartModeData()->Freq != frequency && OffersFrequency(frequency))
        Edit([frequency](CKChartModeData& settings) { settings.Freq = frequency; });
}

// A list that doesn't hold the symbol begins with its first.
LRESULT CKChartPaneWnd::OnListChanged(WPARAM list, LPARAM sortText)
{
    auto* settings = GetKChartModeData();
    auto* offered = reinterpret_cast<const CListID*>(list);
    // A message with a sort text, a locked symbol or the list that is already set changes nothing
    // and gives 0. A list that is taken gives 1, whether or not the symbol changes with it.
    if (!offered || sortText || !settings || settings->LockSymbol || settings->WatchListID == *offered)
        return 0;
    settings->SetListID(*offered);
    // The holder of the former list must go first, or the check below would look for the symbol in
    // the wrong list.
    ReleaseList();
    CString first;
    if (auto* symbols = GetListHolder();
        symbols && !symbols->Contains(settings->SymbolID) && symbols->GetSymbolCodeText(0, first))
        SendSymbol(*this, first);
    return 1;
}

void CKChartPaneWnd::OnChartDblClick(const CStockAttr& symbol)
{
    auto text = BuildSymbolSyncText(&symbol, GetListHolder(), true);
    // The broadcast can bring about the end of this pane. After it, no member may be touched until
    // the guard has confirmed that the window still exists.
    WindowGuard alive(this);
    BroadcastSymbol(WithoutList(text), true, false);
    if (alive)
        OpenTrendPage(symbol);
}

void CKChartPaneWnd::OpenTrendPage(const CStockAttr& symbol)
{
    // On a page with a single cell this does nothing.
    if (HasMultipleCells())
        OpenUrlItem(TrendPageItem, BuildSymbolSyncText(&symbol, GetListHolder(), true));
}

// ---- Layout and drawing -------------------------------------------------------------------------------------------

bool CKChartPaneWnd::IsInspectorShown() const
{
    // The panel's switch is needed in any case; beyond that the inspector is either pinned by
    // FixedShowInspectWnd or shown for as long as its tool is in use.
    auto* settings = GetKChartModeData();
    return settings && settings->GetShowPan(CKChartModeData::PanelInspector)
        && (settings->FixedShowInspectWnd || m_isInspecting);
}

void CKChartPaneWnd::Layout()
{
    auto* settings = GetKChartModeData();
    if (!settings || !m_chart)
        return;
    CRect rest;
    GetClientRect(rest);
    settings->FitFontTo(rest.Size());
    // Read before Place changes it; the end of this function needs to know whether the inspector
    // has just appeared.
    bool wasInspectorShown = m_inspector.GetStyle() & WS_VISIBLE;
    // The inspector takes at most half the pane, without changing the stored width. In a pane 1000
    // wide, 165 is kept and the chart begins at 169, behind the splitter; in one 300 wide the
    // inspector shrinks to 150.
    int inspectorWidth = std::min(settings->InspWndWidth, rest.Width() / 2);
    m_inspector.SetFontRef(settings->GetSmallerFontRef(FontText));
    Place(m_inspector, { 0, 0, inspectorWidth, rest.bottom }, IsInspectorShown());
    if (IsInspectorShown())
        rest.left = inspectorWidth + SplitterWidth;
    bool hasHorizontal = settings->GetShowPan(CKChartModeData::PanelScrollBar),
         hasVertical = m_chart->HasVerticalScrollBar();
    CRect chart = rest;
    // A hidden bar counts as 0, so the chart gets its room. With both bars shown, each ends where
    // the other begins, and the corner between them is left to the pane.
    chart.DeflateRect(0, 0, hasVertical * CFlatScrollbar::Thickness, hasHorizontal * CFlatScrollbar::Thickness);
    Place(m_horizontalBar, { chart.left, chart.bottom, chart.right, rest.bottom }, hasHorizontal);
    Place(m_verticalBar, { chart.right, chart.top, rest.right, chart.bottom }, hasVertical);
    Place(*m_chart, chart, true);
    if (IsInspectorShown() && !wasInspectorShown)
        m_chart->RecalcLayout(); // fills it
    Invalidate(FALSE);
}

void CKChartPaneWnd::Refresh()
{
    // Layout alone isn't enough: a window whose size stays the same gets no WM_SIZE, and the chart
    // wouldn't notice new fonts or colors.
    Layout();
    if (m_chart)
        m_chart->RecalcLayout();
}

LRESULT CKChartPaneWnd::OnLayoutRequest(WPARAM, LPARAM)
{
    Layout();
    return 1;
}

LRESULT CKChartPaneWnd::OnColorsChanged(WPARAM, LPARAM)
{
    if (auto* colors = GetColorSetOf(this)) {
        m_horizontalBar.ColorSetChange(colors->GetStyleColumn());
        m_verticalBar.ColorSetChange(colors->GetStyleColumn());
    }
    Refresh();
    return 1;
}

void CKChartPaneWnd::Draw(CDC* dc)
{
    DrawGround(*dc);
}

void CKChartPaneWnd::Paint(CDC* dc, int)
{
    Draw(dc);
    if (!m_chart)
        return;
    if (IsInspectorShown())
        m_inspector.Draw(*dc);
    // The chart draws from its own 0,0, so the origin is moved by its place in the pane. With the
    // chart at 169,0 and an origin of 0,0, the origin becomes -169,0, and the chart's left edge
    // lands at 169. The inspector lies at the pane's corner and needs no shift.
    CPoint corner, origin = dc->GetWindowOrg();
    m_chart->MapWindowPoints(this, &corner, 1);
    dc->SetWindowOrg(origin.x - corner.x, origin.y - corner.y);
    m_chart->DrawTo(*dc);
    dc->SetWindowOrg(origin.x, origin.y);
}

// ---- Scroll bars and the inspector's edge -------------------------------------------------------------------------

void CKChartPaneWnd::SetScrollRange(int bar, int lastPosition, int page, int position)
{
    // A scroll bar stops at nMax - nPage + 1, so the page is added to reach the last position:
    // with 200 and a page of 50, nMax is 249 and the thumb ends at 200. A bar with nothing to
    // scroll is disabled, not hidden.
    SCROLLINFO info { .fMask = SIF_ALL | SIF_DISABLENOSCROLL,
        .nMin = 0,
        .nMax = lastPosition + page - 1,
        .nPage = static_cast<UINT>(page),
        .nPos = position };
    (bar == SB_HORZ ? m_horizontalBar : m_verticalBar).SetScrollInfo(info);
}

SCROLLINFO CKChartPaneWnd::GetScrollInfo(int bar) const
{
    SCROLLINFO info;
    (bar == SB_HORZ ? m_horizontalBar : m_verticalBar).GetScrollInfo(info);
    return info;
}

// The message has only 16 bits for the position.
void CKChartPaneWnd::OnHScroll(UINT code, UINT, CScrollBar*)
{
    if (m_chart)
        m_chart->OnScroll(static_cast<int>(code), GetScrollInfo(SB_HORZ).nTrackPos);
}

void CKChartPaneWnd::OnVScroll(UINT code, UINT, CScrollBar*)
{
    if (m_chart)
        m_chart->OnVScroll(static_cast<int>(code), GetScrollInfo(SB_VERT).nTrackPos);
}

BOOL CKChartPaneWnd::OnMouseWheel(UINT flags, short delta, CPoint)
{
    // Fine wheels send parts of a step, which are gathered here. Three turns of 50 make 150: one
    // step of 120, with 30 kept for later. The remainder has the sign of the sum, so both
    // directions work alike.
    m_wheelRest += delta;
    int steps = m_wheelRest / WHEEL_DELTA;
    m_wheelRest %= WHEEL_DELTA;
    if (!m_chart || steps == 0)
        return TRUE;
    // With Ctrl a message zooms by one level, however many steps it holds. Otherwise turning the
    // wheel up scrolls the way the left arrow key does.
    if (flags & MK_CONTROL)
        m_chart->OnZoomCommand(steps > 0 ? CmdZoomIn : CmdZoomOut);
    else
        m_chart->ScrollBars(-steps * std::max(static_cast<int>(GetScrollInfo(SB_HORZ).nPage) / WheelStepsOfAPage, 1));
    return TRUE;
}

bool CKChartPaneWnd::IsOverSplitter(CPoint point) const
{
    CRect inspector;
    m_inspector.GetClientRect(inspector);
    // The inspector begins at the pane's left edge, so its width is also the splitter's first x:
    // at a width of 165 the points 165 to 168 belong to the splitter.
    return IsInspectorShown() && point.x >= inspector.right && point.x < inspector.right + SplitterWidth;
}

BOOL CKChartPaneWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    CPoint point;
    // WM_SETCURSOR carries no position, so the pointer is asked for it. Over a child window the
    // message names that child, and the base class decides.
    GetCursorPos(&point);
    ScreenToClient(&point);
    if (window != this || !IsOverSplitter(point))
        return CChartPaneWnd::OnSetCursor(window, hitTest, message);
    ::SetCursor(LoadCursor(IDC_SIZEWE));
    return TRUE;
}

void CKChartPaneWnd::OnLButtonDown(UINT, CPoint point)
{
    // The capture is the only sign that a drag is going on. OnMouseMove and OnLButtonUp test for
    // it, so losing the capture ends the drag without further cleaning up.
    if (IsOverSplitter(point))
        SetCapture();
}

void CKChartPaneWnd::OnMouseMove(UINT, CPoint point)
{
    if (GetCapture() != this)
        return;
    // The splitter is centered on the pointer: x = 200 gives a width of 198. Written straight into
    // the settings, since a new layout is all that the change needs; the upper limit is applied
    // there.
    GetKChartModeData()->InspWndWidth = std::max<int>(point.x - SplitterWidth / 2, NarrowestPaneInspector);
    Layout();
}

void CKChartPaneWnd::OnLButtonUp(UINT, CPoint)
{
    if (GetCapture() != this)
        return;
    ReleaseCapture();
    MarkDocModified(ContentChange);
}

// ---- Tools, keys and commands -------------------------------------------------------------------------------------

CWnd* CKChartPaneWnd::GetToolTarget()
{
    return m_chart.get();
}

LRESULT CKChartPaneWnd::OnShowTool(WPARAM tool, LPARAM isShown)
{
    bool isInspecting = tool == ToolInspector && isShown;
    // Switching to another tool counts as the end of inspecting. The flag is set before Layout,
    // which asks IsInspectorShown; without a chart it keeps its value.
    if (!m_chart || std::exchange(m_isInspecting, isInspecting) == isInspecting)
        return 0;
    Layout();
    if (isInspecting)
        m_chart->AnchorToolToNewest();
    else
        m_chart->OnPointInspected(0, nullptr);
    return 1;
}

// Before the page and the frame, which have other meanings for many of these keys.
BOOL CKChartPaneWnd::PreTranslateMessage(MSG* message)
{
    // The chart is a child of this pane, so messages for it pass through here as well. Those for
    // other children, such as the scroll bars, are left to the base class.
    bool isOwn = m_chart && (message->hwnd == m_hWnd || message->hwnd == m_chart->GetSafeHwnd());
    auto* frame = isOwn ? GetMainFrame() : nullptr;
    if (!frame || !HandleKey(*message))
        return CChartPaneWnd::PreTranslateMessage(message);
    frame->StopCountdownTimer();
    return TRUE;
}

bool CKChartPaneWnd::HandleKey(const MSG& message)
{
    auto key = static_cast<UINT>(message.wParam);
    bool hasTool = m_chart->GetCurrentToolId() != ToolPointer, hasControl = GetKeyState(VK_CONTROL) < 0;
    bool hasAlt = GetKeyState(VK_MENU) < 0;
    if (message.message == WM_SYSKEYDOWN && hasAlt && key == VK_F5 && !hasTool)
        return kb_command::TALogChart(*this), true;
    // Windows reports F10 as WM_SYSKEYDOWN even without Alt, so such a press counts as a normal
    // one.
    bool isPress = message.message == WM_KEYDOWN || (message.message == WM_SYSKEYDOWN && !hasAlt);
    auto command = isPress && HasFunctionKeys() ? kb_command::FindForKey(key, hasControl) : nullptr;
    // Commands of the key table come before the tools, but a chosen tool holds back those that
    // WorksDuringTools doesn't allow, and tool mode holds back all of them.
    if (command && !m_chart->IsToolMode() && (!hasTool || kb_command::WorksDuringTools(key, hasControl)))
        return command(*this), true;
    if (message.message != WM_KEYDOWN && message.message != WM_KEYUP && message.message != WM_CHAR)
        return false;
    if (hasTool)
        m_chart->ActivateToolOn();
    // Tools also see key releases and characters. What they decline goes to the chart's own keys,
    // though only for presses and only with the plain pointer.
    if (m_chart->DispatchToolKey(message.message, key, LOWORD(message.lParam), HIWORD(message.lParam)))
        return true;
    return isPress && !hasTool && m_chart->OnKey(key);
}

bool CKChartPaneWnd::HandleKeyText(const CString& text)
{
    return m_chart && kb_command::RunTypedCode(*this, text);
}

int CKChartPaneWnd::ExecuteKBCommand(int command)
{
    return m_chart && HasFunctionKeys() && kb_command::RunNumberKey(*this, static_cast<UINT>(command));
}

BOOL CKChartPaneWnd::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handler)
{
    // The first taker wins: the chart, then the menu, then the base class. Without a chart or
    // settings the first two are not asked.
    bool isTaken = m_chart && GetKChartModeData()
        && (m_chart->OnCmdMsg(id, code, extra, handler) || m_menu->OnCmdMsg(id, code, extra, handler));
    return isTaken || CChartPaneWnd::OnCmdMsg(id, code, extra, handler);
}

void CKChartPaneWnd::OnContextMenu(CWnd*, CPoint point)
{
    if (m_chart && GetMainFrame() && !IsRotating())
        m_menu->Show(point);
}
