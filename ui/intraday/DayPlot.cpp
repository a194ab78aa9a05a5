/*
 * Turns a PlotRequest into the geometry of an intraday chart: areas, scales, labels with pixel
 * positions, and the marks at a day's extremes. The first constructor lays out prices and volumes,
 * measures their labels, divides the room again by that width and only then places the times,
 * because x depends on the final areas. The Place methods read the finished scales, and the two
 * GetChanged methods tell how little has to be repainted. With an empty chart area nothing is laid
 * out.
 */
#include "ui/intraday/DayPlot.h"

#include "libs/controls/FontRef.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "ui/grid/GridColors.h"
#include "util/NumberTexts.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int LeadIn = 10, MainLeftMargin = 10, LabelGap = 3;
constexpr UINT LeftArrowId = 39155, RightArrowId = 39156;

bool Encloses(const CRect& outer, const CRect& inner)
{
    return (outer & inner) == inner;
}

bool Overlap(const CRect& one, const CRect& other)
{
    return !(one & other).IsRectEmpty();
}

}

void PlotRequest::FitPrices(
    const CStockAttr& symbol, int mode, int percent, PriceRange data, const PlotRequest* onlyWidens)
{
    if (!basis)
        return;
    auto rule = ChooseRangeRule(symbol, *basis, mode, family);
    range = CalcPriceRange(symbol, *basis, rule, percent, data);
    // The old span is kept only while the basis is equal. With another reference or other limits
    // the range starts afresh.
    if (onlyWidens && onlyWidens->basis == basis)
        range.Include(onlyWidens->range);
    // Under the percent rule the scale follows the exact percentage, and the widening above
    // reaches the labelled range alone. Under the other rules both ranges are the same.
    exactRange = rule == RangeRule::Percent ? CalcExactPercentRange(basis->reference, percent) : range;
}

ChartAreas PlotRequest::CalcAreas(int labelWidth) const
{
    if (!font)
        return {};
    int margin = family == ChartFamily::Main ? MainLeftMargin : font->CalcTextSizeCached(nullptr, "0.").cx;
    return ChartAreas::Calc(
        { bounds, font->CalcTextSizeCached(nullptr, "00:00"), margin, rightStrip, volume, hasIndicator, labelWidth });
}

int PlotRequest::GetRowHeight() const
{
    // Text height plus 8 percent, rounded down: 15 pixels give 1620 / 100 = 16, while 12 stay 12.
    return font ? font->CalcTextSizeCached(nullptr, "0").cy * 108 / 100 : 0;
}

DayPlot::DayPlot(const PlotRequest& request, CStockKey& key)
    : areas(request.CalcAreas(0))
    , m_request(request)
    , m_leadIn(request.family == ChartFamily::Main && !request.hasTickAxis ? LeadIn : 0)
{
    if (IsEmpty())
        return;
    // The areas so far were cut for a label width of 0. The scales are built on them and not
    // rebuilt after the second cut, so the label width must not change any heights in CalcAreas.
    LayOutPrices(key);
    LayOutVolumes(key);
    areas = request.CalcAreas(MeasureLabels());
    if (!IsEmpty() && !request.hasTickAxis)
        LayOutTimes();
}

DayPlot::DayPlot(const PlotRequest& request, const ChartAreas& ownAreas)
    : areas(ownAreas)
    , m_request(request)
{
    if (!IsEmpty())
        LayOutTimes();
}

void DayPlot::LayOutPrices(const CStockAttr& symbol)
{
    if (!m_request.basis)
        return;
    auto& [reference, limits] = *m_request.basis;
    int rowHeight = m_request.GetRowHeight();
    price = PriceScale(areas.price, m_request.exactRange, reference,
        { m_request.leavesRoomForMarks ? rowHeight : 0, symbol.GetSymbolType() == market::TypeOption });
    // How near, in pixels, a grid value may come to the reference before its own line is dropped.
    // With the reference at y 100, a label at 102 loses its line, but for an index-like symbol
    // only the same y counts.
    int referenceY = price->PriceToY(reference), nearest = IsIndexLike(symbol) ? 1 : 3;
    for (int value : CalcPriceGrid(symbol, *price, m_request.range, rowHeight, m_request.family)) {
        if (!m_request.exactRange.Contains(value))
            continue;
        PlotLabel label { FormatPriceLabel(symbol, value), price->PriceToY(value), ChoosePriceColor(value, reference) };
        if (limits && value == limits->high)
            label.color = ColorUpperLimit, label.back = ColorUpperLimitBack;
        else if (limits && value == limits->low)
            label.color = ColorLowerLimit, label.back = ColorLowerLimitBack;
        bool isOnReference = m_request.exactRange.Contains(reference) && std::abs(label.y - referenceY) < nearest;
        label.hasLine = !isOnReference && label.y - areas.price.top > LabelGap && label.y < areas.price.bottom - 1;
        priceLabels.push_back(label);
    }
}

void DayPlot::LayOutVolumes(CStockKey& key)
{
    if (areas.volume.IsRectEmpty())
        return;
    bool isOverlay = m_request.volume == VolumeLayout::Inside;
    int rowHeight = m_request.GetRowHeight();
    volume = VolumeScale(areas.volume, static_cast<double>(m_request.largestVolume), rowHeight,
        { m_request.isVolumeLogarithmic, isOverlay });
    CString previous;
    for (double value : volume.CalcGrid()) {
        int y = volume.VolumeToY(value);
        auto text = FormatChartVolume(key, value);
        // The lowest price label reaches into the area.
        bool hasRoom = isOverlay || y - areas.volume.top >= rowHeight;
        bool hasLine = !isOverlay && y > areas.volume.top && y < areas.volume.bottom - 1;
        // An entry is added even without a text, so that its line survives. A value that formats
        // like the one before stays blank. With the area's top at 300 and rows of 14, so does one
        // at 310.
        volumeLabels.push_back({ hasRoom && text != previous ? text : CString(), y, ColorPlain, -1, hasLine });
        previous = text;
    }
}

int DayPlot::MeasureLabels() const
{
    auto measure = [this](const CString& text) { return m_request.font->CalcValueSizeCached(nullptr, text).cx; };
    int widest = std::max<int>(m_request.indicatorLabelWidth, price ? 0 : measure("00.000"));
    for (auto& label : priceLabels)
        widest = std::max<int>(widest, measure(label.text));
    for (auto& label : volumeLabels)
        widest = std::max<int>(widest, m_request.volume == VolumeLayout::Apart ? measure(label.text) : 0);
    return widest;
}

void DayPlot::LayOutTimes()
{
    auto& axis = m_request.time;
    auto labels = m_request.family == ChartFamily::Main ? axis.GetSessionLabels() : axis.GetHourLabels();
    // Lower ranks take their room first, and equal ranks keep the order the axis gave them. So
    // timeLabels end up ordered by rank, not necessarily by time.
    std::ranges::stable_sort(labels, {}, &TimeAxis::Label::rank);
    std::vector<CRect> taken;
    for (auto& label : labels) {
        int x = PositionToX(label.offset), width = m_request.font->CalcValueSizeCached(nullptr, label.text).cx;
        int left = std::max<int>(areas.timeAxis.left, std::min<int>(x - width / 2, areas.timeAxis.right - width));
        // The gap belongs to the candidate alone, as taken boxes are stored without it: texts need
        // three pixels between them, not six. The height of 1 matters because an intersection
        // without height counts as empty.
        CRect room(left - LabelGap, 0, left + width + LabelGap, 1);
        bool fits = std::ranges::none_of(taken, [&](auto& other) { return Overlap(room, other); });
        if (fits)
            taken.push_back({ left, 0, left + width, 1 });
        timeLabels.push_back({ fits ? label.text : CString(), x, left });
    }
}

CRect DayPlot::GetDataRect() const
{
    CRect rect = areas.chart;
    rect.left += m_leadIn;
    return rect;
}

int DayPlot::PositionToX(int position) const
{
    return m_request.hasTickAxis ? ticks.SlotToX(areas.chart, position)
                                 : m_request.time.OffsetToX(GetDataRect(), position);
}

CRect DayPlot::GetChangedStrip(DaySlots slots, int position, int lineWidth) const
{
    // A line runs from the last priced slot to the changed one, so the strip begins there. With
    // prices at 60 and 120, none at 180 and a change at 240, it starts at 120. With no price
    // before, it starts at the chart's left edge.
    auto before = std::ranges::lower_bound(slots, position, {}, &DaySlot::position);
    while (before != slots.begin() && !before[-1].HasPrice())
        --before;
    int left = before == slots.begin() ? areas.chart.left : PositionToX(before[-1].position);
    int right = PositionToX(slots.empty() ? position : std::max(position, slots.back().position));
    int reach = 2 * lineWidth + 3; // the stub at the end of a line
    return { left - lineWidth, areas.chart.top - lineWidth, right + reach, areas.chart.bottom + lineWidth };
}

CRect DayPlot::GetChangedBand(const DayPlot& before) const
{
    auto request = m_request;
    // With the largest volumes made equal, the comparison tests everything else. Any other
    // difference means painting the whole bounds again.
    request.largestVolume = before.m_request.largestVolume;
    if (request != before.m_request || areas != before.areas)
        return m_request.bounds;
    CRect band(m_request.bounds.left, areas.volume.top, m_request.bounds.right, areas.volume.bottom);
    band.InflateRect(0, m_request.GetRowHeight()); // the labels stand half over the ends
    return band;
}

CString DayPlot::FormatPriceLabel(const CStockAttr& symbol, double value, bool isDetailed) const
{
    if (!m_request.basis)
        return {};
    int reference = m_request.basis->reference, whole = static_cast<int>(std::lround(value));
    if (m_request.labelsPercents && reference > 0)
        return FormatChangeRatio(symbol, whole, reference);
    if (IsIndexLike(symbol))
        return FormatIndexLabel(symbol, value, std::min(reference, m_request.range.high), isDetailed);
    return FormatPriceText(symbol, whole);
}

ChartMark DayPlot::PlaceMark(const CString& text, CPoint point, bool isLeft) const
{
    auto arrowed = isLeft ? text + GetString(RightArrowId) : GetString(LeftArrowId) + text;
    auto size = m_request.font->CalcValueSizeCached(nullptr, arrowed);
    return { arrowed, CRect(CPoint(isLeft ? point.x - 1 - size.cx : point.x + 1, point.y - size.cy / 2), size) };
}

ChartMark DayPlot::PlacePriceMark(const CStockAttr& symbol, int position, int value, bool isAbove) const
{
    if (!price || !m_request.exactRange.Contains(value))
        return {};
    CPoint point(PositionToX(position), price->PriceToY(value));
    auto mark = PlaceMark(FormatPriceText(symbol, value), point, false);
    if (mark.rect.right > areas.price.right)
        mark = PlaceMark(FormatPriceText(symbol, value), point, true);
    // PlaceMark centres the text on the price. This shift puts its bottom there for a high and its
    // top for a low.
    mark.rect.OffsetRect(0, point.y - (isAbove ? mark.rect.bottom : mark.rect.top));
    return Encloses(areas.price, mark.rect) ? mark : ChartMark();
}

ChartMark DayPlot::PlaceHighMark(const CStockAttr& symbol, const DaySlot& slot) const
{
    return PlacePriceMark(symbol, slot.position, slot.high, true);
}

ChartMark DayPlot::PlaceLowMark(const CStockAttr& symbol, const DaySlot& slot) const
{
    return PlacePriceMark(symbol, slot.position, slot.low, false);
}

ChartMark DayPlot::PlaceVolumeMark(
    CStockKey& key, const DaySlot& slot, const CRect& highMark, const CRect& lowMark) const
{
    auto& area = m_request.volume == VolumeLayout::Inside ? areas.price : areas.volume;
    if (area.IsRectEmpty())
        return {};
    auto value = static_cast<double>(slot.volume);
    auto place = [&](bool isLeft) {
        auto mark
            = PlaceMark(FormatChartVolume(key, value), { PositionToX(slot.position), volume.VolumeToY(value) }, isLeft);
        // Pushed up from the bottom first and down from the top second. If the area is too low for
        // the text, the top wins and Encloses then rejects the mark.
        mark.rect.OffsetRect(0, std::min<int>(0, area.bottom - 1 - mark.rect.bottom));
        mark.rect.OffsetRect(0, std::max<int>(0, area.top + 1 - mark.rect.top));
        return mark;
    };
    auto isFree = [&](const CRect& rect) {
        return Encloses(area, rect) && !Overlap(rect, highMark) && !Overlap(rect, lowMark);
    };
    bool isLeft = place(false).rect.right > area.right;
    auto mark = place(isLeft), turned = place(!isLeft);
    if (isFree(mark.rect) || isFree(turned.rect))
        return isFree(mark.rect) ? mark : turned;
    // With both sides blocked, the mark tries the places under the high mark, above the low mark
    // and under the low mark. The first counts only if the high mark was in the way at the
    // volume's own height.
    for (int top : { highMark.bottom, lowMark.top - mark.rect.Height(), lowMark.bottom }) {
        mark.rect.OffsetRect(0, top - mark.rect.top);
        if (isFree(mark.rect) && (top != highMark.bottom || Overlap(place(isLeft).rect, highMark)))
            return mark;
    }
    return {};
}

CString FormatChartVolume(CStockKey& key, double volume, int field)
{
    CString text;
    // INT_MIN stands for a missing value here and becomes NoNumber, so that it isn't formatted as
    // a huge negative volume.
    FormatFieldVolumeText(&key, text, volume == INT_MIN ? NoNumber : volume, field);
    return text;
}

CString FormatChartVolumeWithUnit(CStockKey& key, double volume, int field)
{
    auto text = FormatChartVolume(key, volume, field);
    CString unit;
    GetVolumeUnitText(&key, volume, unit);
    // The unit follows only a final digit; an empty text or one with another ending stays as it
    // is. The cast is needed because isdigit is undefined for negative char values.
    bool endsInDigit = !text.IsEmpty() && std::isdigit(static_cast<unsigned char>(text.Std().back()));
    return endsInDigit ? text + unit : text;
}
