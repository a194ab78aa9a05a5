/*
 * Draws two opposing volumes as lines and their difference as bars about a zero line, and gives
 * the drawing tools the coordinates and values they ask for. A subclass supplies the points and
 * fills plot, rectangles and scales in LayOut; this class decides when. Restart loads the points
 * and then lays out, Arrange lays out again from the points already there, and a plain tick goes
 * to TakeTick. Painting and tools rely on what the last layout left, and an empty m_plot tells
 * them there is no chart. Where warrants can be left out, two buttons choose the market, and the
 * choice is kept in the mode data.
 */
#include "panes/tick/children/SidesChartWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/tables/TableColors.h"
#include "panes/tick/TickModeData.h"
#include "util/ColorSet.h"

#include <cmath>

using namespace market;

namespace {

// The ids must stay adjacent and in this order, as the message map handles them as one range.
constexpr UINT WholeButtonId = 1101, NoWarrantButtonId = 1102;
constexpr UINT WholePictures = 7620, NoWarrantPictures = 7686; // + color style
// The row holds a button with the margin of 2 above and below it: 2 + 16 + 2 = 20.
constexpr int WholeWidth = 32, NoWarrantWidth = 64, ButtonHeight = 16, ButtonRow = 20;
constexpr double TenThousand = 10'000;

}

IMPLEMENT_DYNAMIC(CSidesChartWnd, CToolChild)

BEGIN_MESSAGE_MAP(CSidesChartWnd, CToolChild)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_KEYDOWN()
ON_COMMAND_RANGE(WholeButtonId, NoWarrantButtonId, OnMarketButton)
END_MESSAGE_MAP()

// ---- Data ---------------------------------------------------------------------------------------------------------

CStockKey* CSidesChartWnd::GetShownKey() const
{
    // Colors and font are checked here as well, so that code holding a shown key can use them
    // without asking again.
    auto* key = IsChildShown() && GetColorSet() && GetFontRef(FontText) ? GetStockKey() : nullptr;
    return key && IsSupported(key->GetSymbolType()) ? key : nullptr;
}

void CSidesChartWnd::Restart()
{
    if (auto* key = GetShownKey())
        LoadPoints(*key);
    // Runs without a key too: that clears the old plot and hides the buttons. With a key it must
    // follow LoadPoints, because the layout is measured from the points.
    Arrange();
    FollowNewestTick(true);
}

void CSidesChartWnd::OnReload()
{
    // An unfinished tool operation refers to bars of the points that Restart is about to replace,
    // so it ends first.
    CancelToolOperation();
    Restart();
    CToolChild::OnReload();
}

void CSidesChartWnd::OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol)
{
    auto* key = isForPaneSymbol ? GetShownKey() : nullptr;
    if (!key)
        return;
    bool isOfExchange = notify.GetKind() == RWS_ExchChange || notify.GetKind() == RWS_ExchSymbolChage;
    // These change more than the newest point, so the points are loaded anew. They are tested
    // before the tick, which merely adds to what is there.
    if (isOfExchange || notify.AsSunrise() || IsFedBy(notify))
        return Restart();
    if (!notify.AsTick())
        return;
    TakeTick(*key);
    FollowNewestTick(false);
}

// ---- The market with or without warrants --------------------------------------------------------------------------

int CSidesChartWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CToolChild::OnCreate(create) == -1)
        return -1;
    // The buttons start without a size and without WS_VISIBLE; PlaceButtons gives them both once
    // the symbol is known.
    for (auto [button, id] : { std::pair(&m_wholeButton, WholeButtonId), { &m_noWarrantButton, NoWarrantButtonId } }) {
        if (!button->Create("", WS_CHILD | WS_CLIPSIBLINGS | BS_CENTER, CRect(), this, id))
            return -1;
    }
    LoadButtonPictures();
    return 0;
}

void CSidesChartWnd::LoadButtonPictures()
{
    // The style is added to the picture ids, so a negative one is raised to 0. Style 2, for
    // example, gives 7622 and 7688.
    auto style = GetColorSet() ? static_cast<UINT>(std::max(GetColorSet()->GetStyleColumn(), 0)) : 0;
    m_wholeButton.InitBitmap(WholePictures + style, { WholeWidth, ButtonHeight }, 0);
    m_noWarrantButton.InitBitmap(NoWarrantPictures + style, { NoWarrantWidth, ButtonHeight }, 0);
}

void CSidesChartWnd::OnColorChange()
{
    if (GetSafeHwnd())
        LoadButtonPictures();
    Repaint();
}

bool CSidesChartWnd::HasWarrants(int symbolType) const
{
    return IsTypeAmong(symbolType, TypeMarketIndex, TypeSectorIndex, TypeSubIndustryIndex, TypeEmergingIndex);
}

bool CSidesChartWnd::ExcludesWarrants(const CStockKey& key) const
{
    // Any stored value other than WithoutWarrants counts as the whole market, and so do missing
    // mode data.
    return HasWarrants(key.GetSymbolType()) && GetModeData() && GetStoredMarket(*GetModeData()) == WithoutWarrants;
}

void CSidesChartWnd::OnMarketButton(UINT id)
{
    int market = id == WholeButtonId ? WholeMarket : WithoutWarrants;
    // A click on the market already chosen loads nothing. Otherwise the choice is stored before
    // Restart, since loading and the buttons' check marks both read it back.
    if (auto* settings = GetModeData(); settings && GetStoredMarket(*settings) != market) {
        StoreMarket(*settings, market);
        NotifyPageChanged();
        Restart();
    }
    // The click took the focus to the button; it goes back to the pane even if nothing changed.
    if (auto* pane = GetTickPane())
        pane->SetFocus();
}

// An empty row hides both buttons. Otherwise they stand side by side: the first at 2 from the
// left, the second at 2 + 32 + 4 = 38.
void CSidesChartWnd::PlaceButtons(const CRect& row)
{
    constexpr int Margin = 2, Gap = 4;
    CPoint corner(row.left + Margin, row.top + Margin);
    auto place = [&](CQOTwoStateBtn& button, int width, bool isOn) {
        button.SetCheck(isOn);
        button.MoveWindow(CRect(corner, CSize(width, ButtonHeight)));
        button.ShowWindow(row.IsRectEmpty() ? SW_HIDE : SW_SHOWNA);
        corner.x += width + Gap;
    };
    // Arrange gives the row a height only for a key whose type has warrants, so the key is there
    // whenever the row is not empty.
    bool excludes = !row.IsRectEmpty() && ExcludesWarrants(*GetStockKey());
    place(m_wholeButton, WholeWidth, !excludes);
    place(m_noWarrantButton, NoWarrantWidth, excludes);
}

// ---- Layout -------------------------------------------------------------------------------------------------------

void CSidesChartWnd::Arrange()
{
    // Font, color or mode changes may ask for a layout before the window has its buttons.
    if (!m_wholeButton.GetSafeHwnd())
        return;
    auto* key = GetShownKey();
    // Cleared before anything else: if there is no key, or LayOut finds no room and returns early,
    // the plot stays empty and no stale chart is drawn or offered to the tools.
    m_plot = {};
    m_valueLabels.clear();
    m_timeLabels.clear();
    CRect area;
    GetClientRect(&area);
    CRect row(area.left, area.top, area.right, area.top);
    if (key && HasWarrants(key->GetSymbolType()))
        row.bottom += ButtonRow;
    PlaceButtons(row);
    if (key) {
        constexpr int Margin = 2;
        m_legend = { area.left + Margin, row.bottom + Margin, area.right - Margin,
            row.bottom + Margin + GetFontHeight(nullptr, FontText, false, true) };
        // The subclass gets what is left below the buttons and the legend.
        area.top = m_legend.bottom;
        LayOut(*key, area);
    }
    Repaint();
}

// ---- Painting -----------------------------------------------------------------------------------------------------

void CSidesChartWnd::OnDraw(CDC* dc)
{
    DrawContent(*dc);
    if (!m_plot.IsEmpty())
        DrawTools(*dc);
}

void CSidesChartWnd::DrawContent(CDC& dc)
{
    DrawBackground(&dc);
    // Takes the pane's key rather than GetShownKey, which would be null for an unsupported type
    // and so could not lead to the notice below.
    auto* key = GetStockKey();
    if (!key || !GetColorSet() || !GetFontRef(FontText))
        return;
    if (!IsSupported(key->GetSymbolType())) {
        CRect client;
        GetClientRect(&client);
        return DrawTextOut(&dc, GetString(texts::SymbolHasNo) + GetTickChildTitle(GetChildType()), client.left,
            client.top, client, GetModeData()->GetLargerFontRef(FontText), GetColor(table_color::NoticeHeading),
            GetColor(ColorPaneBack));
    }
    DrawLegend(dc, *key);
    if (!m_plot.IsEmpty())
        DrawChart(dc, *key);
}

void CSidesChartWnd::Print(CDC* dc, int scale)
{
    // The tools are left out of the print. The buttons are child windows that DrawContent does not
    // paint, so they are printed one by one below.
    DrawContent(*dc);
    for (auto* button : { &m_wholeButton, &m_noWarrantButton }) {
        if (!(button->GetStyle() & WS_VISIBLE))
            continue;
        CRect place;
        button->GetWindowRect(&place);
        ScreenToClient(&place);
        // The viewport origin counts in device units, hence the scale: at scale 4 a button at (38,
        // 2) is moved to (152, 8).
        auto origin = dc->OffsetViewportOrg(scale * place.left, scale * place.top);
        button->Printing(dc);
        dc->SetViewportOrg(origin);
    }
}

void CSidesChartWnd::DrawLegend(CDC& dc, const CStockKey& key) const
{
    if (!dc.RectVisible(m_legend))
        return;
    auto* font = GetFontRef(FontText);
    // The width of a dash serves as the unit of spacing: one before the first entry, two after
    // each text. With a dash of 4, a text 40 wide puts the next one 48 further right.
    int dash = font->CalcTextSizeCached(&dc, "-").cx, x = m_legend.left + dash;
    auto draw = [&](const CString& text, int color) {
        DrawTextOut(&dc, text, x, m_legend.top, m_legend, font, GetColor(color), GetColor(ColorPaneBack));
        x += font->CalcTextSizeCached(&dc, text).cx + 2 * dash;
    };
    for (auto& entry : GetEntries(key))
        draw("-" + GetString(entry.nameId), entry.color);
    if (auto unit = GetUnitLegend(); !unit.IsEmpty())
        draw(unit, ColorPlain);
}

void CSidesChartWnd::DrawChart(CDC& dc, CStockKey& key)
{
    ChartLayers layers(dc, *GetColorSet(), m_plot);
    layers.DrawChartBack();
    layers.DrawTimeLabels(m_timeLabels);
    layers.DrawValueAxis(m_valueLabels, m_plot.areas.labels.right);
    layers.DrawAreaBorders();
    // Bars come before the lines, so that the lines stay visible where rising bars reach into the
    // upper area.
    DrawBars(layers);
    for (auto& entry : GetEntries(key)) {
        if (entry.lineColor >= 0)
            DrawLine(layers, entry, std::clamp(GetModeData()->GetLineWidth(), 1, 10));
    }
}

void CSidesChartWnd::DrawBars(ChartLayers& layers) const
{
    auto& scale = m_scales[DifferenceArea];
    auto [width, rising, falling] = GetBarLook();
    int zero = scale.ToY(0);
    for (int index = GetFirstShownPoint(); index < std::ssize(GetPoints()); ++index) {
        double difference = HasBar(GetPoints()[index]) ? GetPoints()[index].difference : 0;
        int x = PointToX(index) - width / 2, y = scale.ToY(difference);
        // The row of the zero line stays free, and a bar is at least one pixel high however small
        // the difference. With zero at 100, a y of 90 fills rows 90 to 99, a y of 100 just row 99;
        // on the falling side a y of 110 fills 101 to 110.
        if (difference > 0)
            layers.Fill({ x, std::min(y, zero - 1), x + width, zero }, layers.GetColor(rising));
        else if (difference < 0)
            layers.Fill({ x, zero + 1, x + width, std::max(y, zero + 1) + 1 }, layers.GetColor(falling));
    }
}

void CSidesChartWnd::DrawLine(ChartLayers& layers, const Entry& entry, int width) const
{
    auto& scale = m_scales[SidesArea];
    // The line starts at the chart's lower left corner, so its first segment leads from there to
    // the first shown point.
    CPoint before(m_plot.areas.chart.left + 1, scale.GetBottom());
    for (int index = GetFirstShownPoint(); index < std::ssize(GetPoints()); ++index) {
        double value = GetPoints()[index].*entry.value;
        CPoint point(PointToX(index), scale.ToY(value));
        layers.DrawSegment(before, point, width, layers.GetColor(entry.lineColor));
        before = point;
    }
}

// ---- For the tools ------------------------------------------------------------------------------------------------

std::optional<AreaInfo> CSidesChartWnd::GetAreaInfo(int area) const
{
    if (m_plot.IsEmpty() || area < SidesArea || area >= AreaCount)
        return {};
    return AreaInfo { m_rects[IsDifference(area)], m_plot.areas.labels, m_plot.areas.timeAxis, GetFrequency() };
}

CString CSidesChartWnd::GetToolKey(int area) const
{
    return area >= SidesArea && area < AreaCount ? CString(FormatText("%d", area)) : CString();
}

BarSpan CSidesChartWnd::GetShownBars() const
{
    // The last bar is inclusive. A plot without points therefore ends at -1, before its start.
    return m_plot.IsEmpty() ? BarSpan() : BarSpan { GetFirstShownPoint(), static_cast<int>(GetPoints().size()) - 1 };
}

std::optional<LogicPoint> CSidesChartWnd::GetBar(int bar) const
{
    if (bar < 0 || bar >= std::ssize(GetPoints()))
        return {};
    auto& point = GetPoints()[bar];
    // A point has no range of prices, so the buying volume fills all the value slots.
    return LogicPoint { bar, point.buying, point.date, point.time, point.buying, point.buying, point.buying,
        point.buying };
}

std::optional<int> CSidesChartWnd::FindBar(int date, int time) const
{
    // Needs an exact match of date and time; a minute without a point is not replaced by its
    // neighbor.
    auto found
        = std::ranges::find_if(GetPoints(), [&](auto& point) { return point.date == date && point.time == time; });
    return found == GetPoints().end() ? std::nullopt : std::optional(static_cast<int>(found - GetPoints().begin()));
}

int CSidesChartWnd::XToBar(int x) const
{
    int nearest = GetFirstShownPoint();
    for (int index = nearest; index < std::ssize(GetPoints()); ++index) {
        // On a tie the earlier point wins: with points at 10 and 20, an x of 15 gives the first.
        // Without points the result is still the first shown index, which GetBar then rejects.
        if (std::abs(PointToX(index) - x) < std::abs(PointToX(nearest) - x))
            nearest = index;
    }
    return nearest;
}

std::optional<double> CSidesChartWnd::GetLineValue(int area, int bar) const
{
    if (bar < 0 || bar >= std::ssize(GetPoints()))
        return {};
    auto& point = GetPoints()[bar];
    // The upper area has two lines or more, but the buying one alone answers for it.
    return area == DifferenceArea ? point.difference : point.buying;
}

// ---- Texts --------------------------------------------------------------------------------------------------------

CString CSidesChartWnd::GetUnit() const
{
    int type = GetStockKey() ? GetStockKey()->GetSymbolType() : 0;
    // Must agree with FormatVolume, which divides by ten thousand for the same type.
    return GetString(type == TypeMarketIndex             ? texts::TenThousandLots
            : IsTypeAmong(type, TypeFutures, TypeOption) ? texts::Contracts
                                                         : texts::Lots);
}

CString CSidesChartWnd::FormatVolume(double value, int decimals) const
{
    bool isLarge = GetStockKey() && GetStockKey()->GetSymbolType() == TypeMarketIndex;
    return FormatText("%.*f", decimals, isLarge ? value / TenThousand : value);
}

CString CSidesChartWnd::FormatLabel(double value, double step) const
{
    constexpr double LeastWholeStep = 100;
    // The step is judged as it will be shown. For a market index a step of 25000 shows as 2.5, so
    // labels get a decimal; a step of 2.04 elsewhere shows as 2.0 and needs none. From 100 on,
    // decimals are dropped.
    double shown = std::atof(FormatVolume(step, 1));
    return FormatVolume(value, shown < LeastWholeStep && shown != std::floor(shown) ? 1 : 0);
}

// The difference is that of the two figures beside it, which are rounded.
CString CSidesChartWnd::FormatEntry(const Entry& entry, const SidesPoint& point) const
{
    if (entry.value != &SidesPoint::difference)
        return FormatVolume(point.*entry.value) + GetUnit();
    // Buying 10.6 and selling 5.4 are shown as 11 and 5, so the difference reads 6, not the 5 that
    // rounding 5.2 would give.
    double difference = std::atof(FormatVolume(point.buying)) - std::atof(FormatVolume(point.selling));
    return FormatText("%.0f", difference) + GetUnit();
}

CString CSidesChartWnd::GetSymbolInfoText(int area, const LogicPoint& point) const
{
    CString text;
    // The first item, the symbol's name, stands without a label, and so does the time; the others
    // read "name:value", separated by blanks.
    for (auto& item : GetInspectItems(area, point))
        text += text.IsEmpty() ? item.value
                               : " " + (item.name == GetString(texts::Time) ? "" : item.name + ":") + item.value;
    return text;
}

std::vector<CInspectItem> CSidesChartWnd::GetInspectItems(int, const LogicPoint& point) const
{
    auto* key = GetShownKey();
    // The point may come from before a reload, so its index is checked against the present points.
    if (!key || point.BarIndex < 0 || point.BarIndex >= std::ssize(GetPoints()))
        return {};
    CString name;
    key->GetName(name);
    std::vector<CInspectItem> items { { GetString(texts::SymbolName), name, GetColor(ColorPlain) },
        { GetString(texts::Time), FormatBarTime(point), GetColor(ColorPlain) } };
    for (auto& entry : GetEntries(*key)) {
        items.push_back(
            { GetString(entry.nameId), FormatEntry(entry, GetPoints()[point.BarIndex]), GetColor(entry.color) });
    }
    return items;
}
