/*
 * Keeps an intraday chart in step with its window, the settings, the quotes and the user's own
 * prices. ReloadChartData is the full path: it reads the options, starts or stops the chart, loads
 * alerts and orders and puts the inspector on the newest tick. RecalcChart is the short path,
 * taken when the options have stayed equal. Quote notices, finished loading, logins and order
 * changes come in as calls or messages and lead to one of these or to a smaller update. Painting,
 * tool geometry and tips read the chart, which is null while hidden, so each asks for it first.
 */
#include "panes/tick/chart/TickChartWnd.h"

#include "libs/controls/Balloon.h"
#include "libs/login/QOSProxy.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeCenter.h"
#include "libs/orders/TradeMessages.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/chart/TickChartItems.h"
#include "panes/tick/TickModeData.h"
#include "platform/ctl/tooltip.h"
#include "platform/toolkit/core/ToolTipContext.h"

IMPLEMENT_DYNCREATE(CTickChartWnd, CChartChild)

BEGIN_MESSAGE_MAP(CTickChartWnd, CChartChild)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_MOUSEMOVE()
ON_WM_TIMER()
ON_MESSAGE(WM_CHART_LOADED, OnCalcJobDone)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_TRADE_ORDERS_CHANGED, OnOrdersChanged)
END_MESSAGE_MAP()

namespace {

constexpr UINT BalloonTimeoutMs = 2000;
constexpr UINT_PTR MarksTimer = 1;
constexpr UINT MarksRestMs = 250;

CTradeCenter* GetTradeCenter()
{
    return DealMgr()->GetTradeCenter();
}

}

CTickChartWnd::CTickChartWnd() = default;
CTickChartWnd::~CTickChartWnd() = default;

int CTickChartWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CChartChild::OnCreate(create) == -1)
        return -1;
    EnableToolTips();
    return 0;
}

void CTickChartWnd::OnDestroy()
{
    // Hiding must come first, while the window still has its handle: with the chart gone,
    // LoadUserPrices takes this window off the trade center's list.
    OnShowChild(false);
    // The timer ends with the window. Were the flag left set, a window created again would put off
    // each order change for a timer that never fires.
    m_areMarksResting = false;
    CChartChild::OnDestroy();
}

// ---- What it shows ------------------------------------------------------------------------------------------------

TickChartOptions CTickChartWnd::GetChartOptions(CTickModeData& settings, CStockKey& key) const
{
    return TickChartOptions::Read(settings, key);
}

CRect CTickChartWnd::GetChartBounds() const
{
    CRect client;
    GetClientRect(&client);
    return client;
}

std::optional<TickChartOptions> CTickChartWnd::ReadOptions() const
{
    // An empty result is how a hidden window, or one without settings or symbol, makes
    // ReloadChartData stop the chart.
    if (!m_isActive || !GetModeData() || !GetStockKey())
        return {};
    return GetChartOptions(*GetModeData(), *GetStockKey());
}

void CTickChartWnd::OnShowChild(bool isShown)
{
    m_isActive = isShown && GetSafeHwnd();
    ReloadChartData();
}

void CTickChartWnd::ReloadChartData()
{
    // The balloon and the index belong to lines of the chart that is going. With the index back at
    // none, the same line can raise a balloon again.
    m_balloonTip.reset();
    m_hoverCdpIndex = -1;
    if (auto options = ReadOptions())
        m_chart.Start(*options, GetChartBounds());
    else
        m_chart.Stop();
    // Called before the test for a hidden window, since without a chart it clears the alerts and
    // marks and ends the order messages.
    LoadUserPrices();
    if (!m_isActive)
        return;
    Repaint();
    FollowNewestTick(true);
}

void CTickChartWnd::RecalcChart()
{
    // An empty optional equals no options, so a chart whose options can't be read any more goes
    // the long way too and is stopped there. The comparison covers every field of
    // TickChartOptions.
    if (!GetChart() || ReadOptions() != GetChart()->GetOptions())
        return ReloadChartData();
    // Equal options don't mean equal bounds: GetChartBounds is virtual and may depend on more than
    // the options.
    m_chart.SetBounds(GetChartBounds());
    LoadUserPrices();
    Repaint();
}

void CTickChartWnd::OnReload()
{
    CancelToolOperation();
    m_chart.Reload();
    ReloadChartData();
    CChartChild::OnReload();
}

void CTickChartWnd::OnRwDataNotify(const DataNotify& notify, bool)
{
    // Only NewChart throws the chart away. After Update the chart stays, and an inspector on an
    // older bar stays there.
    auto need = m_chart.TakeNotify(notify);
    if (need == DayChart::Need::NewChart)
        ReloadChartData();
    else if (need == DayChart::Need::Update)
        FollowNewestTick(false);
}

void CTickChartWnd::OnSize(UINT, int, int)
{
    m_chart.SetBounds(GetChartBounds());
}

LRESULT CTickChartWnd::OnCalcJobDone(WPARAM, LPARAM)
{
    // Loading ends with a message, so this runs on the window's own thread and not in the middle
    // of a paint.
    m_chart.Update();
    return 0;
}

// ---- The user's alerts and orders ---------------------------------------------------------------------------------

void CTickChartWnd::LoadUserPrices()
{
    // A chart of odd lots or of trial matches has other prices.
    bool isOfTrades = GetChart() && GetChart()->GetOptions().tradeSet == market::SetTrades;
    // Null settings stand for "neither alerts nor orders" in all that follows, and cover the case
    // of no chart as well.
    auto* settings = isOfTrades ? GetModeData() : nullptr;
    m_alertPrices
        = settings && settings->GetShowAlertPrice() ? LoadAlertPrices(GetChart()->GetKey()) : std::vector<int>();
    // Emptied before the returns below, so that no way out leaves marks of an earlier symbol.
    m_orderMarks.clear();
    auto* center = GetSafeHwnd() ? GetTradeCenter() : nullptr;
    if (!center)
        return;
    // Without marks to show, the window needs no word of order changes.
    if (!settings || !settings->GetShowMOPrice())
        return center->RemoveNotifyWnd(*this);
    center->AddNotifyWnd(*this);
    // A continuous contract is traded under the name of its present month.
    CString symbol;
    GetChart()->GetKey().GetReadID(symbol);
    symbol = symbol.IsEmpty() ? GetChart()->GetOptions().symbol : symbol;
    auto market = center->GetDealType(symbol);
    if (market == GX_DEAL_NONE) // orders of the same code belong to a stock elsewhere
        return;
    auto query = [&](int kind) { return center->GetQueryData(market, kind, symbol, {}); };
    m_orderMarks = GroupOrderMarks(GetChart()->GetKey(), query(CTradeCenter::Orders), query(CTradeCenter::Fills));
}

// They are made of all orders of the day, which may change many times a second.
LRESULT CTickChartWnd::OnOrdersChanged(WPARAM, LPARAM)
{
    // The first change is shown at once and starts a rest; changes during the rest are only noted.
    // With changes at 0, 100 and 200 ms the marks are made at 0 and once more at about 250, when
    // the timer calls here again and a new rest begins.
    m_areMarksDue = m_areMarksResting;
    if (m_areMarksResting)
        return 0;
    // If no timer can be had, the flag stays false and the next change is handled at once instead
    // of waiting for good.
    m_areMarksResting = SetTimer(MarksTimer, MarksRestMs) != 0;
    LoadUserPrices();
    Repaint();
    return 0;
}

void CTickChartWnd::OnTimer(UINT_PTR id)
{
    if (id != MarksTimer)
        return CChartChild::OnTimer(id);
    // A window timer repeats until it is killed. The flag must be cleared before OnOrdersChanged,
    // which would otherwise only note the change again.
    KillTimer(MarksTimer);
    m_areMarksResting = false;
    if (std::exchange(m_areMarksDue, false))
        OnOrdersChanged(0, 0);
}

LRESULT CTickChartWnd::OnLoginNotify(WPARAM kind, LPARAM record)
{
    // The answer starts with a 32-bit result, of which zero alone counts as logged in.
    bool hasLoggedIn = kind == QOS_LoginAnswer && record && *reinterpret_cast<const std::int32_t*>(record) == 0;
    bool hasNewAlerts
        = kind == QOS_Command && record && reinterpret_cast<const QosCommand*>(record)->command == QOSC_AlertParameters;
    // RecalcChart compares the options anew and, on either of its paths, loads the alerts again.
    if (hasLoggedIn || hasNewAlerts)
        RecalcChart();
    return 0;
}

// ---- Painting -----------------------------------------------------------------------------------------------------

// True: there is nothing more to draw.
bool CTickChartWnd::DrawNoticeOrBackground(CDC* dc)
{
    // A notice takes the place of the whole chart, so the background is drawn only after both have
    // declined.
    if (DrawUnsupportedNotice(dc) || DrawRealtimeNotice(dc, GetStockKey()))
        return true;
    DrawBackground(dc);
    return !GetChart() || !GetColorSet();
}

void CTickChartWnd::OnDraw(CDC* dc)
{
    if (DrawNoticeOrBackground(dc))
        return;
    auto& chart = *GetChart();
    // The marks are drawn through the chart's own layers, in its coordinates. The tools follow
    // after the chart, so they lie on top.
    chart.Draw(*dc, *GetColorSet(), [&](ChartLayers& layers) {
        DrawOrderMarks(layers, chart.GetPlot(), chart.GetTicks(), m_orderMarks, *chart.GetView().legendFont);
        DrawAlertPrices(layers, chart.GetKey(), m_alertPrices);
    });
    DrawTools(*dc);
}

void CTickChartWnd::Print(CDC* dc, int)
{
    // Without the callback and DrawTools, paper gets the chart alone: no alerts, orders or tools.
    if (!DrawNoticeOrBackground(dc))
        GetChart()->Draw(*dc, *GetColorSet());
}

// ---- For the tools ------------------------------------------------------------------------------------------------

const DayPlot* CTickChartWnd::GetPlot() const
{
    // A plot that is still empty counts as none, so callers need to test one pointer only.
    return GetChart() && !GetChart()->GetPlot().IsEmpty() ? &GetChart()->GetPlot() : nullptr;
}

std::optional<TickList> CTickChartWnd::GetTickList() const
{
    return GetPlot() ? std::optional(GetChart()->GetTicks()) : std::nullopt;
}

bool CTickChartWnd::CanUseTool(int tool) const
{
    // Without a chart every tool is refused, the pointer too.
    return GetChart() && !GetChart()->HidesTicks() && CChartChild::CanUseTool(tool);
}

int CTickChartWnd::ValueToY(int area, double value) const
{
    // The indicator has a scale of its own; the other areas use that of the base. YToValue must
    // choose by the same test, or a point would not come back to its value.
    auto* indicator = area == IndicatorArea && GetPlot() ? GetChart()->GetIndicator() : nullptr;
    return indicator ? indicator->GetScale().IndValueToY(GetPlot()->areas.indicator, value)
                     : CChartChild::ValueToY(area, value);
}

double CTickChartWnd::YToValue(int area, int y) const
{
    auto* indicator = area == IndicatorArea && GetPlot() ? GetChart()->GetIndicator() : nullptr;
    return indicator ? indicator->GetScale().YToIndValue(GetPlot()->areas.indicator, y)
                     : CChartChild::YToValue(area, y);
}

std::optional<double> CTickChartWnd::GetLineValue(int area, int bar) const
{
    auto* chart = GetChart();
    if (!chart || area == PriceArea || (area == VolumeArea && chart->GetOptions().hasTickAxis))
        return CChartChild::GetLineValue(area, bar);
    // The bar is the index of a tick, while volumes and indicator values are kept by time, so they
    // are found by the time of that tick.
    int time = chart->GetTicks().GetTime(bar);
    if (area == VolumeArea) {
        auto* minute = FindMinuteOfTrade(chart->GetSeries().GetMinutes(), chart->GetSeries().GetAxis(), time);
        return minute ? std::optional(static_cast<double>(minute->volume)) : std::nullopt;
    }
    auto* item = chart->GetIndicator() ? chart->GetIndicator()->GetValues().FindItemOfTrade(time) : nullptr;
    // Only the first drawn value counts as the line. A missing item and a gap in the values both
    // end as no value.
    double value = item ? item->Value[chart->GetIndicator()->GetValues().GetFirstDrawnValue()] : NoNumber;
    return value != NoNumber ? std::optional(value) : std::nullopt;
}

CString CTickChartWnd::FormatAxisValue(int area, double value) const
{
    auto* indicator = area == IndicatorArea && GetChart() ? GetChart()->GetIndicator() : nullptr;
    return indicator ? indicator->GetTexts().FormatCursor(value, false) : CChartChild::FormatAxisValue(area, value);
}

std::vector<CInspectItem> CTickChartWnd::GetInspectItems(int area, const LogicPoint& point) const
{
    if (!GetChart() || !GetColorSet())
        return {};
    return BuildInspectorItems(*GetChart(), *GetColorSet(), point.BarIndex, area, point.Value);
}

// ---- Tips ---------------------------------------------------------------------------------------------------------

INT_PTR CTickChartWnd::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    constexpr int Cell = 3, CellsPerRow = 4096;
    CString text;
    for (auto& name :
        GetChart() && !IsEntitlementLimited() ? GetChart()->GetSymbolNamesAt(point) : std::vector<CString>())
        text += text.IsEmpty() ? name : "\r\n" + name;
    if (text.IsEmpty())
        return -1;
    // The id changes with each cell of three by three pixels, which makes the tip start anew as
    // the cursor moves on. Point (100, 50) is row 16, column 33: 1 + 16 * 4096 + 33 = 65570.
    INT_PTR id = 1 + point.y / Cell * CellsPerRow + point.x / Cell;
    CXTPToolTipContext::FillInToolInfo(info, this, { point.x - 1, point.y - 1, point.x + 2, point.y + 2 }, id, text);
    return id;
}

void CTickChartWnd::OnMouseMove(UINT flags, CPoint point)
{
    CChartChild::OnMouseMove(flags, point);
    // ShowCdpBalloon uses the plot and the chart without asking, so both must be there.
    if (GetPlot() && GetChart()->GetOptions().showsCdp)
        ShowCdpBalloon(point);
}

void CTickChartWnd::ShowCdpBalloon(CPoint point)
{
    auto& lines = GetChart()->GetCdpLines().GetLines();
    auto line = std::ranges::find_if(
        lines, [&](auto& each) { return CdpLines::GetLabelRect(*GetPlot(), each).PtInRect(point); });
    int index = line == lines.end() ? -1 : static_cast<int>(line - lines.begin());
    // Only a change to another label raises a balloon. Indexes 2, 2, -1, 2 in turn raise one at
    // the first 2 and one at the last, as leaving the label resets the index.
    if (std::exchange(m_hoverCdpIndex, index) == index || index < 0)
        return;
    auto label = CdpLines::GetLabelRect(*GetPlot(), *line);
    CPoint anchor(label.left + 2, label.CenterPoint().y);
    ClientToScreen(&anchor);
    m_balloonTip = std::make_unique<CBalloonHelp>();
    m_balloonTip->SetTimeout(BalloonTimeoutMs);
    m_balloonTip->Create(line->PriceText, line->Label, anchor, 0, this);
}
