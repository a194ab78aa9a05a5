/*
 * Carries what surrounds the bars of a chart window: title line, tips, alert marks, mouse,
 * scrolling and zooming. It calls Arrange, MoveView and DrawChart for the bars themselves. Symbol
 * key, settings and frequency belong to the parent pane and are fetched anew on each use, so the
 * pane may replace them between calls. LayOutFrame sets the title's rectangle, painting fills in
 * the places of name, badge and alert mark, and the mouse handlers then rely on these. Changes of
 * the view end in OnViewChanged.
 */
#include "charts/kchart/TABaseWnd.h"

#include "charts/engine/ChartPainter.h"
#include "charts/engine/Periods.h"
#include "charts/kchart/KChartCommands.h"
#include "charts/kchart/KChartModeData.h"
#include "charts/kchart/KChartPaneWnd.h"
#include "libs/market/Fields.h"
#include "libs/quotes/StockKey.h"
#include "pages/Doc.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "ui/TradingState.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNAMIC(CTABaseWnd, CToolPaneBase)

BEGIN_MESSAGE_MAP(CTABaseWnd, CToolPaneBase)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_DESTROY()
END_MESSAGE_MAP()

namespace {

constexpr int TitlePadding = 4;
// Stands for "as far as it goes": Home and End pass these 16,777,216 bars to ScrollBars with
// either sign.
constexpr int ToTheEnd = 1 << 24; // bars
constexpr UINT TipId = 1;
constexpr int PeriodBrokersTool = 20; // its figures are by the day
constexpr int HorizontalLineTool = 3; // its figures need no bar

}

CTABaseWnd::CTABaseWnd()
    : m_symbolEntry(*this, [this]() -> CTitleSymbolEntry::Title {
        // Asked when the title is needed, so the answer follows the current settings. The area is
        // as wide as the drawn name but reaches up to the window's top edge.
        auto* settings = GetModeData();
        if (!settings)
            return {};
        auto name = m_title.line.GetNameRect();
        return { settings->SymbolID, CRect(name.left, 0, name.right, name.bottom), settings->GetFontRef(FontText) };
    })
{
}

BOOL CTABaseWnd::PreCreateWindow(CREATESTRUCT& create)
{
    // Painting must not run over child windows, hence WS_CLIPCHILDREN. Without CS_DBLCLKS Windows
    // would never send the double click that OnLButtonDblClk waits for.
    create.style |= WS_CLIPCHILDREN;
    create.lpszClass = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW));
    return CToolPaneBase::PreCreateWindow(create);
}

void CTABaseWnd::OnDestroy()
{
    HideTips();
    // The marks are registered under the window handle and have to be removed while it is still
    // valid.
    if (auto* alerts = GetIWVSymbolAlertMgr())
        alerts->Remove(m_hWnd, {});
    CToolPaneBase::OnDestroy();
}

CKChartPaneWnd* CTABaseWnd::GetPane() const
{
    // Null before the window exists and under a parent of another class. The getters below turn
    // that into null or, for the frequency, into days.
    return GetSafeHwnd() ? dynamic_cast<CKChartPaneWnd*>(GetParent()) : nullptr;
}

CKChartModeData* CTABaseWnd::GetModeData() const
{
    auto* pane = GetPane();
    return pane ? pane->GetKChartModeData() : nullptr;
}

CStockKey* CTABaseWnd::GetStockKey() const
{
    auto* pane = GetPane();
    return pane ? pane->GetStockKey() : nullptr;
}

int CTABaseWnd::GetFrequency() const
{
    auto* pane = GetPane();
    return pane ? pane->GetShownFrequency() : FreqDay;
}

bool CTABaseWnd::CanShowData() const
{
    // Only an intraday frequency can fail here, for a symbol that has end-of-day data alone.
    return !IsIntraday(GetFrequency()) || !IsEndOfDayOnly(GetStockKey());
}

bool CTABaseWnd::CanUseTool(int tool) const
{
    // CurrentTool is first resolved to the tool in use. The test of the chart type rests on the
    // numeric order of the constants: each type above ChartBars is refused for this tool.
    if ((tool == CurrentTool ? GetCurrentToolId() : tool) == PeriodBrokersTool
        && (!CFrequencyUtility::IsDAdjustD(GetFrequency()) || GetModeData()->GetMainChartType() > ChartBars))
        return false;
    return CanShowData() && CToolPaneBase::CanUseTool(tool);
}

CFontSize CTABaseWnd::GetToolFontSize() const
{
    auto* settings = GetModeData();
    return settings ? settings->GetShownFont() : CToolPaneBase::GetToolFontSize();
}

bool CTABaseWnd::HasFiguresOnNewestClose() const
{
    return std::ranges::count(GetTools(), ToolRegression, &ToolData::Type) > 0;
}

// A figure is placed by the bars that it was drawn on.
void CTABaseWnd::LoadBarsOfFigures()
{
    int frequency = GetFrequency(), oldest = INT_MAX;
    // Looks for the smallest positive date among the figures of the shown frequency. Points
    // without a date are passed over, and if none has one, INT_MAX remains and nothing is loaded.
    for (auto& record : GetTools()) {
        if (record.Frequency != frequency || record.Type == HorizontalLineTool)
            continue;
        for (auto& point : record.Points)
            oldest = point.Date > 0 ? std::min(oldest, point.Date) : oldest;
    }
    if (oldest < INT_MAX)
        LoadBackTo(oldest);
}

void CTABaseWnd::ShowLoadedBars()
{
    LoadBarsOfFigures();
    OnViewChanged();
    AnchorToolToNewest();
}

LRESULT CTABaseWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    // The base class goes first, so that the new figures are in place when their bars are looked
    // up.
    auto result = CToolPaneBase::WindowProc(message, wParam, lParam);
    if (message == WM_PANE_TOOLSCHANGED && GetModeData()) {
        LoadBarsOfFigures();
        OnViewChanged();
    }
    return result;
}

// ---- Layout and painting ------------------------------------------------------------------------------------------

ChartLook CTABaseWnd::GetLook() const
{
    auto* settings = GetModeData();
    return settings ? ChartLook::Of(*this, *settings) : ChartLook();
}

ChartFrame CTABaseWnd::LayOutFrame(std::span<const double> weights)
{
    // Without settings the look is not usable. This test therefore also covers the dereferencing
    // of GetModeData below; DrawPiece relies on the same rule.
    auto look = GetLook();
    if (!look.IsUsable())
        return {};
    auto& settings = *GetModeData();
    bool hasTitle = settings.ShowTitle && settings.GetShowPan(CKChartModeData::PanelTitle);
    // The taller of the two fonts counts: heights of 14 and 16 give a title of 20 with the
    // padding.
    int titleHeight = std::max(settings.GetFontRef(FontText)->GetHeight(), settings.GetFontRef(FontDigit)->GetHeight());
    CRect client;
    GetClientRect(client);
    auto frame = ChartFrame::LayOut(client, hasTitle ? titleHeight + TitlePadding : 0,
        settings.ShowYCoord ? look.GetValueAxisWidth() : 0, look.GetLineHeight(), weights);
    m_alertMarks.clear(); // the next painting tells where they are
    m_title.rect = frame.title;
    // Forgets the places of name and badge, which the mouse would otherwise still find where no
    // title is drawn.
    if (!hasTitle)
        m_title.line = {};
    return frame;
}

void CTABaseWnd::OnSize(UINT type, int width, int height)
{
    if (type != SIZE_MINIMIZED && width > 0 && height > 0)
        RecalcLayout();
}

void CTABaseWnd::OnPaint()
{
    PaintInPieces(
        *this, [this](CDC& dc, const CRect& clip) { DrawPiece(dc, clip); }, [this](CDC& dc) { DrawToolTracking(dc); });
}

void CTABaseWnd::DrawTo(CDC& dc)
{
    CRect client;
    GetClientRect(client);
    // The pane lends its own device context with a shifted origin. The clipping keeps the chart
    // inside its area and must be undone, or whatever is drawn next would be cut off as well.
    int state = dc.SaveDC();
    dc.IntersectClipRect(client);
    DrawPiece(dc, client);
    dc.RestoreDC(state);
}

void CTABaseWnd::DrawPiece(CDC& dc, const CRect& clip)
{
    auto look = GetLook();
    if (!look.IsUsable())
        return;
    dc.FillSolidRect(clip, look.colors->GetColor(ColorPaneBack));
    if (!(clip & m_title.rect).IsRectEmpty()) {
        // The symbol's text comes from the settings, so the title can be drawn for an unknown
        // symbol too; only the header values need a key and data.
        TAInfoLine::Content content { GetStockKey(), GetModeData()->SymbolID };
        if (content.key && CanShowData())
            FillInfoHeader(content);
        DrawTitleLine(dc, m_title, content, m_isHovered);
    }
    if (CanShowData())
        return DrawChart(dc, clip);
    CRect rest;
    GetClientRect(rest);
    rest.top = m_title.rect.bottom;
    DrawNoDataNotice(dc, look, rest);
}

void CTABaseWnd::DrawTitleLine(CDC& dc, TitleLine& title, TAInfoLine::Content content, bool isNameHot)
{
    auto& settings = *GetModeData();
    auto* alerts = GetIWVSymbolAlertMgr();
    content.showsId = settings.ShowSymbolID;
    content.frequency = GetFrequency();
    content.hasAlertMark = alerts && content.key && alerts->Update(nullptr, SymbolAlertMark { content.symbol });
    title.line.Draw(dc, title.rect, content,
        { *GetLook().colors, *settings.GetFontRef(FontText), *settings.GetFontRef(FontDigit) }, isNameHot);
    // Comes after the line is drawn, as the drawing decides where the alert mark goes.
    if (alerts)
        DrawAlertMark(dc, title, content.symbol);
}

void CTABaseWnd::DrawAlertMark(CDC& dc, const TitleLine& title, const CString& symbol)
{
    SymbolAlertMark mark { symbol, title.line.GetAlertRect() };
    // Makes room up to this title's place: place 1 needs two entries. The reference below is taken
    // only afterwards, because growing can move the entries.
    m_alertMarks.resize(std::max(m_alertMarks.size(), title.place + 1));
    auto& known = m_alertMarks[title.place];
    auto* frame = GetMainFrameOf(this);
    // Painting is frequent, so the marks are registered again only when symbol or place has
    // changed. Without a frame the entry stays as it was, and the next painting tries again.
    if (frame && (mark.symbol != known.symbol || mark.rect != known.rect)) {
        known = mark;
        GetIWVSymbolAlertMgr()->Register(m_hWnd, m_alertMarks, 0, frame->GetAlertInspector());
    }
    if (!mark.rect.IsRectEmpty())
        GetIWVSymbolAlertMgr()->Draw(m_hWnd, &dc, mark);
}

// ---- The mouse on the title line ----------------------------------------------------------------------------------

void CTABaseWnd::SetHover(bool isOverSymbol)
{
    m_symbolEntry.TrackHover(isOverSymbol);
    // Repaints the title only when the state changes, not at each move of the mouse.
    if (std::exchange(m_isHovered, isOverSymbol) != isOverSymbol)
        InvalidateTitle();
}

CStockKey* CTABaseWnd::FindNamedSymbol(CPoint point) const
{
    return IsOverSymbol(point) ? GetStockKey() : nullptr;
}

CTABaseWnd::Tip CTABaseWnd::GetBadgeTip(const TitleLine& title, CStockKey* key)
{
    auto& badge = title.line.GetBadgeRect();
    if (!key || badge.IsRectEmpty())
        return {};
    int state = key->GetField(market::FieldState);
    auto text = GetHaltStateText(state, key->GetField(market::FieldDeferral));
    // A halt's text has precedence; the name of the session stands in when there is none.
    return { text.IsEmpty() ? GetHKSessionName(state) : text, badge };
}

void CTABaseWnd::UpdateTip(CPoint point)
{
    auto tip = FindTip(point);
    // The new tip is remembered before anything else, so moving about inside the same area leaves
    // the tool tip alone. An empty tip still gets as far as removing the old one.
    if (std::exchange(m_tip, tip) == tip || (!m_toolTip.GetSafeHwnd() && !m_toolTip.Create(this, 0)))
        return;
    m_toolTip.ClearAllToolTip(this);
    if (!tip.text.IsEmpty())
        m_toolTip.AddRectTool(this, tip.text, tip.area, TipId);
}

void CTABaseWnd::OnMouseMove(UINT flags, CPoint point)
{
    TRACKMOUSEEVENT leave { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&leave);
    SetHover(!IsToolMode() && IsOverSymbol(point));
    UpdateTip(point);
    if (auto* alerts = GetIWVSymbolAlertMgr())
        alerts->OnMouse(FALSE, m_hWnd, point);
    DispatchMouseMove(flags, point);
}

void CTABaseWnd::OnMouseLeave()
{
    SetHover(false);
    if (auto* alerts = GetIWVSymbolAlertMgr())
        alerts->OnMouseLeave(m_hWnd);
}

// The keyboard stays with the pane, which outlives its chart windows.
void CTABaseWnd::OnLButtonDown(UINT flags, CPoint point)
{
    auto* pane = GetPane();
    if (!pane)
        return;
    HideTips();
    pane->ActivatePaneFrame();
    pane->SetFocus();
    if (auto* alerts = GetIWVSymbolAlertMgr())
        alerts->OnMouse(TRUE, m_hWnd, point);
    // A press elsewhere must not leave the former symbol behind for a later double click.
    m_pressedSymbol.Empty();
    if (auto* named = FindNamedSymbol(point)) {
        // Kept as text, not as a key: telling the page may change symbols before the second click
        // arrives, and the double click is meant for the symbol that was pressed.
        named->GetID(m_pressedSymbol);
        pane->SyncSymbolToPage(named, pane->GetListHolder());
    } else
        CToolPaneBase::OnLButtonDown(flags, point);
}

void CTABaseWnd::OnLButtonDblClk(UINT flags, CPoint point)
{
    auto* pane = GetPane();
    if (!pane)
        return;
    // The exchange uses up the pressed symbol. Either call can end this window, so nothing may
    // follow it here.
    if (CStockAttr symbol(std::exchange(m_pressedSymbol, {})); symbol.GetSymbolNo() != market::NoSymbol)
        return IsOverSymbol(point) ? pane->OnChartDblClick(symbol) : pane->OpenTrendPage(symbol);
    ActivateToolOn();
    // With the inspector tool in use the double click switches it off without asking the tool.
    // With the plain pointer it switches the inspector on, provided that OnToolMouse didn't take
    // the click.
    bool togglesInspector = GetCurrentToolId() == ToolInspector
        || (!OnToolMouse(WM_LBUTTONDBLCLK, flags, point) && GetCurrentToolId() == ToolPointer);
    if (togglesInspector && HitTestArea(point) >= 0)
        kb_command::ToggleInspectorTool(*pane);
}

void CTABaseWnd::HideTips()
{
    m_symbolEntry.Hide();
}

// ---- Scrolling and zooming ----------------------------------------------------------------------------------------

void CTABaseWnd::RecalcLayout()
{
    if (!GetModeData())
        return;
    m_title.line.OnColorsChanged();
    // The tool's value is withdrawn before the bars are arranged anew and the tool is notified
    // afterwards, so no value from the old arrangement stays on display. ScrollBars keeps the same
    // order.
    ForwardToolValue(nullptr);
    Arrange();
    OnViewChanged();
    NotifyTool(false);
}

bool CTABaseWnd::ScrollBars(int bars)
{
    ForwardToolValue(nullptr);
    bool hasMoved = MoveView(bars);
    if (hasMoved) {
        HideTips();
        OnViewChanged();
    }
    NotifyTool(false);
    return hasMoved;
}

bool CTABaseWnd::ScrollToBar(int bar)
{
    bool hasMoved = MoveViewTo(bar);
    if (hasMoved)
        OnViewChanged();
    return hasMoved;
}

void CTABaseWnd::OnScroll(int code, int position)
{
    // Paging leaves one bar of the old page in view: with 50 bars it moves by 49, and with a
    // single bar still by 1.
    int page = std::max(GetPageBars() - 1, 1);
    switch (code) {
    case SB_LINEUP:
    case SB_TOP: // the flat bar's arrows
        ScrollBars(-1);
        break;
    case SB_LINEDOWN:
    case SB_BOTTOM:
        ScrollBars(1);
        break;
    case SB_PAGEUP:
    case SB_PAGEDOWN:
        ScrollBars(code == SB_PAGEUP ? -page : page);
        break;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION:
        // Turns the thumb's absolute position into a step: at 120, with bar 100 shown first, the
        // view moves by 20.
        ScrollBars(position - GetShownBars().first); // the bar itself is there already
        break;
    }
}

bool CTABaseWnd::ChangeBarWidth(UINT zoomCommand, bool showsAll)
{
    auto& settings = *GetModeData();
    // Any command other than the default and zooming in counts as zooming out, which is refused
    // when all bars are shown already. The document is marked only if the zoom level really
    // changed.
    bool hasChanged = zoomCommand == CmdZoomDefault ? settings.ResetZoom()
        : zoomCommand == CmdZoomIn                  ? settings.ZoomIn()
                                                    : !showsAll && settings.ZoomOut();
    if (hasChanged)
        GetPane()->MarkDocModified(ViewChange);
    return hasChanged;
}

bool CTABaseWnd::OnKey(UINT key)
{
    // Ctrl+Enter has to be tested before plain Enter. For the arrows, adding 1 for the right one
    // works because SB_LINEDOWN and SB_PAGEDOWN directly follow SB_LINEUP and SB_PAGEUP. Other
    // keys give false, so the pane can pass them on.
    bool hasControl = GetKeyState(VK_CONTROL) < 0, hasFunctionKeys = CKChartPaneWnd::HasFunctionKeys();
    if (hasControl && (key == VK_RETURN || key == VK_UP))
        ToggleMagnify();
    else if (key == VK_RETURN || key == VK_SPACE)
        SwitchFocusArea(true);
    else if (key == VK_LEFT || key == VK_RIGHT)
        OnScroll((hasFunctionKeys ? SB_PAGEUP : SB_LINEUP) + (key == VK_RIGHT), 0);
    else if (key == VK_PRIOR || key == VK_NEXT)
        OnScroll(key == VK_PRIOR ? SB_PAGEUP : SB_PAGEDOWN, 0);
    else if (hasFunctionKeys && (key == VK_HOME || key == VK_END))
        ScrollBars(key == VK_HOME ? -ToTheEnd : ToTheEnd);
    else
        return false;
    return true;
}
