/*
 * Runs a small candle or tick chart inside a window that belongs to someone else. Show takes the
 * symbol and settings, prepares the indicators and loads the bars; Layout fits the chart and its
 * button to the window, and Draw paints the result or a notice in its place. Data notifications go
 * to the chart, which says what to invalidate. ChooseFrequency just returns the choice, so the
 * caller has to pass it to Show for it to take effect.
 */
#include "charts/engine/SmallKChart.h"

#include "charts/engine/ChartPainter.h"
#include "charts/engine/Periods.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/StockKey.h"
#include "pages/pane/PrintChild.h"
#include "pages/pane/ToolPaneBase.h"
#include "platform/ctl/popup.h"
#include "platform/win/menu.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT FrequencyMenu = 9675, ButtonPicture = 9564;
constexpr CSize ButtonSize { 16, 16 };
constexpr int BarWidth = 8, BlankSlots = 2, TickBlankShare = 5;

}

SmallKChart::SmallKChart(CToolPaneBase& window, Features features)
    : m_window(window)
    , m_features(features)
{
}

void SmallKChart::Show(CStockKey* key, const CModeData& settings, int frequency, int lineWidth)
{
    m_key = key;
    // The result can differ from the frequency that was asked for, so everything below goes by
    // m_frequency.
    m_frequency = GetChartFreq(key, frequency);
    m_lineWidth = lineWidth;
    m_look = ChartLook::Of(m_window, settings);
    m_showsNotice = m_features.hasEndOfDayNotice && IsIntraday(m_frequency) && IsEndOfDayOnly(key);

    int symbolType = key ? key->GetSymbolType() : 0;
    CKChartMainSetting main { .bMA = { 1, 1, 1 } };
    SetDefaultMAPeriods(m_frequency, main);
    std::vector<CTAIndexArgument> subCharts;
    if (m_features.hasVolume)
        subCharts.push_back(MakeSubSetting(m_frequency, IndicatorVolume).GetArgument(symbolType));
    // Emptied first, so that the new indicators and the layout meet no bars of the former symbol.
    // The real bars come last, once the chart has been arranged.
    m_chart.LoadBars(nullptr, m_frequency);
    m_chart.BuildIndicators(main.GetOverlays(symbolType), subCharts);
    Layout();
    // With the notice the chart stays empty.
    m_chart.LoadBars(m_showsNotice ? nullptr : key, m_frequency);
    m_window.AnchorToolToNewest();
}

void SmallKChart::Layout()
{
    // Show can run before the window exists. The settings are then kept, but Layout has to be
    // called again once there is a handle.
    if (!m_window.GetSafeHwnd())
        return;
    m_look.colors = GetColorSetOf(&m_window);
    if (!m_look.IsUsable())
        return;
    CRect client;
    m_window.GetClientRect(client);
    // The price area gets three parts of the height to one for volume, or all of it if the second
    // weight is 0.
    const double weights[] = { 3, m_features.hasVolume ? 1.0 : 0.0 };
    auto frame = ChartFrame::LayOut(client, 0, m_look.GetValueAxisWidth(), m_look.GetLineHeight(), weights);
    // Ticks leave a fifth of the slots blank: a plot 400 wide has 50 slots of 8 pixels, 10 of them
    // blank. Other frequencies leave two.
    int blank = CFrequencyUtility::IsTick(m_frequency) ? frame.plot.Width() / BarWidth / TickBlankShare : BlankSlots;
    m_chart.Arrange(m_look,
        { .mainType = m_frequency == FreqTick ? ChartCloseLine : ChartCandles,
            .barWidth = BarWidth,
            .blankSlots = blank,
            .lineWidth = m_lineWidth,
            .showsBackMarks = false },
        frame);
    m_window.Invalidate(FALSE);

    // Created here because it needs the parent's handle, and just once. Its empty rectangle is
    // replaced by MoveWindow below, which runs at every layout.
    if (m_features.hasFrequencyButton && !m_button.GetSafeHwnd()) {
        m_button.Create("", WS_CHILD | WS_VISIBLE | BS_CENTER | BS_OWNERDRAW, CRect(), &m_window, FrequencyButtonId);
        m_button.InitBitmap(ButtonPicture, ButtonSize, 0);
    }
    if (m_button.GetSafeHwnd()) {
        m_button.SetBackColor(m_look.colors->GetColor(ColorChartPlot));
        m_button.MoveWindow(CRect(m_chart.GetArea(0).body.TopLeft() + CSize(1, 1), ButtonSize)); // below the titles
    }
}

void SmallKChart::OnDataNotify(const DataNotify& notify)
{
    auto repaint = m_chart.OnDataNotify(notify);
    if (repaint.isAll)
        m_window.Invalidate(FALSE);
    for (auto& rect : repaint.rects)
        m_window.InvalidateRect(rect, FALSE);
    // Follows the newest bar only after a change that needs painting, and while the tool is
    // tracking.
    if (repaint.IsNeeded() && m_window.IsToolTracking())
        m_window.AnchorToolToNewest();
}

void SmallKChart::Draw(CDC& dc, const CRect& clip) const
{
    if (!m_look.IsUsable())
        return;
    dc.FillSolidRect(clip, m_look.colors->GetColor(ColorPaneBack));
    if (m_showsNotice)
        DrawNoDataNotice(dc, m_look, m_chart.GetFrame().plot);
    else
        ChartPainter(m_chart, dc, clip).Draw();
}

void SmallKChart::PrintButton(CDC& dc, int scale)
{
    if (m_button.GetSafeHwnd())
        PrintChild(dc, m_button, scale, [&] { m_button.Printing(&dc); });
}

std::optional<int> SmallKChart::ChooseFrequency()
{
    CMenu menus;
    // The button is required because the menu is placed by its rectangle.
    if (!menus.LoadMenu(FrequencyMenu) || !m_button.GetSafeHwnd())
        return {};
    auto* menu = menus.GetSubMenu(0);
    for (auto each = CFrequencyUtility::FreqBegin(); each != CFrequencyUtility::FreqEnd(); ++each) {
        auto command = CFrequencyUtility::SwitchKChartPopupID(*each);
        // A frequency that GetChartFreq would turn into another one can't be shown for this key,
        // so its entry is taken out.
        if ((*each == FreqTick && !m_features.offersTicks) || GetChartFreq(m_key, *each) != *each)
            menu->RemoveMenu(command, MF_BYCOMMAND);
        else
            menu->CheckMenuItem(command, *each == m_frequency ? MF_CHECKED : MF_UNCHECKED);
    }
    CRect button;
    m_button.GetWindowRect(button);
    // Messages are handled while the menu is open, and the window can be destroyed meanwhile.
    WindowGuard alive(&m_window);
    auto command = DropPopupMenu(*menu, button, m_window);
    auto frequency = CFrequencyUtility::SwitchFrequencyType(command);
    // `alive` must be tested first: if the window has gone, this object may have gone with it, and
    // m_frequency must not be read.
    return alive && frequency != FreqNone && frequency != m_frequency ? std::optional<int>(frequency) : std::nullopt;
}
