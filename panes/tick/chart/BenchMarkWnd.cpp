/*
 * Shows the quote panel and, below it, the chart of one benchmark symbol, and makes the panel's
 * title a link to that symbol. ReadOptions turns the page's settings into chart options, and gives
 * none while the pane is hidden. A change of settings or data either starts the chart anew through
 * ResetChart or refreshes it, and both ways lead to UpdatePanel, which rebuilds the panel and fits
 * the chart beneath it. The panel reads the key that the chart owns, so it exists only along with
 * a chart.
 */
#include "panes/tick/chart/BenchMarkWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/chart/ChartChild.h"
#include "panes/tick/TickModeData.h"
#include "ui/intraday/TickList.h"
#include "util/FontMgr2.h"

IMPLEMENT_DYNCREATE(CBenchMarkWnd, CTickChildWnd)

BEGIN_MESSAGE_MAP(CBenchMarkWnd, CTickChildWnd)
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_MOUSEMOVE()
ON_MESSAGE(WM_MOUSELEAVE, OnMouseLeave)
ON_MESSAGE(WM_CHART_LOADED, OnChartLoaded)
END_MESSAGE_MAP()

namespace {

constexpr const char *ExchangeIndex = "TSE.TW", *HomeCurrency = "TWD.FX";
constexpr int StyleOfTime = 2;

CString ChooseBenchmark(CTickModeData& settings)
{
    auto* list = settings.GetBenchmarkList(settings.GetBenchmarkListIndex());
    return list && list->GetCount() > 0 ? list->GetSymbol(0) : CString(ExchangeIndex);
}

bool IsTickChartWanted(int style, const CStockAttr& symbol)
{
    bool isForeignCurrency = symbol.GetSymbolType() == market::TypeCurrency && !symbol.IsMyID(HomeCurrency);
    // StyleTicks gives any symbol a tick axis and StyleOfTime gives none. Under other styles a
    // currency gets one, except HomeCurrency, which stays on the time axis.
    return style == CTickModeData::StyleTicks || (style != StyleOfTime && isForeignCurrency);
}

}

std::optional<TickChartOptions> CBenchMarkWnd::ReadOptions() const
{
    auto* settings = m_isActive ? GetModeData() : nullptr;
    auto key = settings ? OpenStockKey(ChooseBenchmark(*settings)) : nullptr;
    if (!key)
        return {};
    auto options = TickChartOptions::ReadPricesOnly(*settings, *key);
    options.family = ChartFamily::Benchmark;
    options.hasTickAxis = IsTickChartWanted(settings->GetChart(), *key);
    options.prefersSeconds = true;
    options.shape = PriceLine::Strokes;
    options.minutes.takesOutside = true;
    return options;
}

void CBenchMarkWnd::OnShowChild(bool isShown)
{
    // The pane counts as active only once it has a window, since the panel is laid out from the
    // client area.
    m_isActive = isShown && GetSafeHwnd();
    ResetChart();
}

void CBenchMarkWnd::OnDestroy()
{
    // Stops the chart before the base class takes its part; with the pane inactive, ResetChart
    // asks for no repaint.
    OnShowChild(false);
    CTickChildWnd::OnDestroy();
}

void CBenchMarkWnd::RefreshChartSettings()
{
    // Empty options differ from those of any chart, so a pane that can no longer show its symbol
    // also takes this way and stops.
    if (!GetChart() || ReadOptions() != GetChart()->GetOptions())
        return ResetChart();
    UpdatePanel();
    m_chart.Update();
    Repaint();
}

void CBenchMarkWnd::ResetChart()
{
    // The panel must go before the chart does, because it points to the chart's key. Without an
    // old panel, UpdatePanel repaints the whole client area.
    m_panel.reset();
    if (auto options = ReadOptions())
        m_chart.Start(*options, {});
    else
        m_chart.Stop();
    UpdatePanel();
    if (m_isActive)
        Repaint();
}

void CBenchMarkWnd::OnReload()
{
    m_chart.Reload();
    ResetChart();
    CTickChildWnd::OnReload();
}

void CBenchMarkWnd::OnRwDataNotify(const DataNotify& notify, bool)
{
    auto need = m_chart.TakeNotify(notify);
    if (need == DayChart::Need::NewChart)
        ResetChart();
    else if (need == DayChart::Need::Update)
        UpdatePanel();
}

// The chart gets the room that the panel leaves.
void CBenchMarkWnd::UpdatePanel()
{
    if (!GetChart() || !GetColorSet() || !GetFontRef(FontText))
        return;
    CRect client;
    GetClientRect(&client);
    BenchMarkPanel panel(GetChart()->GetKey(), *GetModeData(), *GetColorSet(), client.Width());
    // Quote updates come often, so only the cells that read differently are repainted.
    for (auto& rect : m_panel ? panel.FindChanges(*m_panel) : std::vector { client })
        Repaint(&rect);
    m_panel = std::move(panel);
    client.top = m_panel->GetHeight();
    // The chart's bounds start one digit's width to the left of the window.
    client.left -= GetFontRef(FontDigit)->ufnGetDigitWidth();
    if (client != GetChart()->GetView().bounds)
        m_chart.SetBounds(client);
}

void CBenchMarkWnd::OnSize(UINT, int, int)
{
    UpdatePanel();
    Repaint();
}

LRESULT CBenchMarkWnd::OnChartLoaded(WPARAM, LPARAM)
{
    m_chart.Update();
    return 0;
}

void CBenchMarkWnd::OnDraw(CDC* dc)
{
    DrawBackground(dc);
    // UpdatePanel makes a panel only for an existing chart, and ResetChart drops it first, so a
    // panel here stands for a chart that can be drawn.
    if (!m_panel)
        return;
    m_panel->Draw(*dc, m_isTitleHot);
    GetChart()->Draw(*dc, *GetColorSet());
}

// ---- The title is a link ------------------------------------------------------------------------------------------

bool CBenchMarkWnd::IsMouseOver() const
{
    return IsCursorOver(*this);
}

void CBenchMarkWnd::OnLButtonDown(UINT flags, CPoint point)
{
    if (IsOnTitle(point) && GetTickHost())
        GetTickHost()->LinkSymbolToPage(CString(GetChart()->GetOptions().symbol), false, true);
    else
        CTickChildWnd::OnLButtonDown(flags, point);
}

void CBenchMarkWnd::OnLButtonDblClk(UINT flags, CPoint point)
{
    // Windows sends the first press of a double click to OnLButtonDown, so the link there has
    // already run with false when this one runs with true.
    if (IsOnTitle(point) && GetTickHost())
        GetTickHost()->LinkSymbolToPage(CString(GetChart()->GetOptions().symbol), true, true);
    else
        CTickChildWnd::OnLButtonDblClk(flags, point);
}

void CBenchMarkWnd::OnMouseMove(UINT flags, CPoint point)
{
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = *this };
    TrackMouseEvent(&track);
    SetTitleHot(IsOnTitle(point));
    CTickChildWnd::OnMouseMove(flags, point);
}

LRESULT CBenchMarkWnd::OnMouseLeave(WPARAM, LPARAM)
{
    SetTitleHot(false);
    return 1;
}

void CBenchMarkWnd::SetTitleHot(bool isHot)
{
    // Mouse moves arrive in numbers; the title is repainted only when its state flips.
    if (std::exchange(m_isTitleHot, isHot) != isHot && m_panel)
        InvalidateRect(m_panel->GetTitleRect(), FALSE);
}
