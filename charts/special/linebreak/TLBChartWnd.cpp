/*
 * Connects the line-break chart to its pane: it hands over settings, layout, notifications and
 * zoom steps, and passes the results to the scroll bar, the title and the inspector. The chart
 * object holds the data; after each change of its boxes the window calls OnViewChanged to bring
 * the surroundings in line.
 */
#include "charts/special/linebreak/TLBChartWnd.h"

#include "charts/kchart/KChartCommands.h"
#include "charts/kchart/KChartModeData.h"
#include "charts/kchart/KChartPaneWnd.h"
#include "libs/quotes/DataNotify.h"
#include "libs/quotes/StockKey.h"

IMPLEMENT_DYNCREATE(CTLBChartWnd, CTABaseWnd)

constexpr int MostLinesToBreak = 1000;
constexpr int NarrowestBox = 3; // a candle may be narrower, the sides of a box need room between them

// ---- Data ---------------------------------------------------------------------------------------------------------

void CTLBChartWnd::RefreshAll()
{
    if (!GetModeData())
        return;
    // The width may come from a chart with narrower bars, so it is reset before the layout uses
    // it.
    if (GetModeData()->GetBarWidth() < NarrowestBox)
        GetModeData()->ResetZoom();
    ReleaseData();
    // Comes before the loading, which needs the room for boxes to know how much to load.
    Arrange();
    m_chart.LoadBars(CanShowData() ? GetStockKey() : nullptr, GetFrequency());
    ShowLoadedBars();
}

void CTLBChartWnd::ReloadKeepView()
{
    m_chart.ReloadKeepView();
    ShowLoadedBars();
}

void CTLBChartWnd::OnDataNotify(const DataNotify& notify)
{
    auto* key = GetStockKey();
    if (!key || !key->IsNotifyForMe(notify))
        return;
    auto change = m_chart.OnDataNotify(notify);
    // A symbol change goes on to the title even if no price has changed.
    if (change == CTATLBObj::Change::None && notify.GetKind() != RWS_SymbolChange) // the badge may be another
        return;
    InvalidateTitle();
    if (change != CTATLBObj::Change::Boxes)
        return;
    LoadBarsOfFigures(); // the others may have been loaded anew
    OnViewChanged();
    // A tool on the newest box follows it to the box that has just been added.
    if (IsToolTracking() && m_chart.GetView().ShowsNewest())
        AnchorToolToNewest();
    else
        NotifyTool(false);
}

// ---- Layout and view ----------------------------------------------------------------------------------------------

void CTLBChartWnd::Arrange()
{
    auto& settings = *GetModeData();
    auto& main = settings.GetAreas().main;
    m_chart.Arrange(GetLook(),
        { .linesToBreak = std::clamp(main.TLB, 1, MostLinesToBreak),
            .barWidth = settings.GetBarWidth(),
            .blankSlots = settings.GetNullSize(GetFrequency()),
            .isLogarithmic = main.Coord == CoordLogarithmic,
            .showsGrid = settings.ShowGrid },
        LayOutFrame(std::array { 1.0 }));
    // The settings may still name an area of a chart with several; here only the first exists.
    settings.SelChartIndex = 0;
    auto* inspector = GetPane()->GetInspectWnd();
    inspector->SetHasMainChart(true);
    inspector->SetChartRects(m_chart.GetFrame().areas);
}

void CTLBChartWnd::OnViewChanged()
{
    auto& view = m_chart.GetView();
    // The scroll bar counts in boxes.
    GetPane()->SetScrollRange(SB_HORZ, view.GetMaxFirst(), view.GetCapacity(), view.GetFirst());
    ShowValues();
    Invalidate(FALSE);
}

// Of the current box, in the window beside the chart.
void CTLBChartWnd::ShowValues()
{
    int box = m_chart.GetCurrentBox();
    // A hidden window isn't filled.
    if (auto* inspector = GetPane()->GetInspectWnd(); inspector->GetStyle() & WS_VISIBLE)
        inspector->SetItems({ m_chart.GetBarItems(box), m_chart.GetBoxItems(box) });
}

void CTLBChartWnd::FillInfoHeader(TAInfoLine::Content& content) const
{
    int reference = m_chart.GetReferenceBar();
    content.TellOf(m_chart.GetSeries(), m_chart.GetCurrentBar());
    // 0 stands for no earlier close.
    content.previousClose = reference >= 0 ? m_chart.GetSeries()[reference].close : 0;
}

void CTLBChartWnd::OnZoomCommand(UINT command)
{
    // A reference, so the loop sees the room that each new layout leaves.
    auto& view = m_chart.GetView();
    bool hasRoomLeft = true;
    while (hasRoomLeft && ChangeBarWidth(command, view.ShowsAll() && !m_chart.GetSeries().HasOlder())) {
        // Zooming in goes on while the boxes don't fill the window: 40 boxes and 3 blanks in room
        // for 60 take further steps until 43 or fewer fit. Other commands take one step.
        RecalcLayout();
        // A step that leaves part of the window empty would hardly be seen.
        hasRoomLeft = command == CmdZoomIn && view.GetBarCount() + view.GetBlankSlots() < view.GetCapacity();
    }
}

void CTLBChartWnd::OnPointInspected(int, const LogicPoint* point)
{
    // Set before the early return, because tracking can change while the inspected values stay the
    // same. Only the last box is tracked; no point ends it.
    SetToolTracking(point && point->BarIndex + 1 == m_chart.GetBoxes().GetCount());
    if (!m_chart.SetInspectedBox(point ? std::optional(point->BarIndex) : std::nullopt))
        return;
    InvalidateTitle();
    InvalidateRect(m_chart.GetTitleRect(), FALSE);
    ShowValues();
}
