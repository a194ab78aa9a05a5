/*
 * Holds one small chart: it reads a symbol's quote and minutes, tells which parts have changed,
 * lays them out and paints them. The constructor opens the symbol, Update compares fresh data with
 * what was kept, and LayOut turns the result into rectangles and scales that Draw uses. Update has
 * to run before LayOut, which needs the state of the quote and the largest volume. The scale comes
 * from outside through Place, since it depends on the largest change of all charts in the grid.
 */
#include "panes/multichart/MChartData.h"

#include "charts/engine/BarSeries.h"
#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/multichart/MultiChartModeData.h"
#include "platform/gdi/guards.h"
#include "shell/AppValues.h"
#include "ui/intraday/ChartLayers.h"
#include "ui/intraday/TickList.h"

namespace {

constexpr int ColorMarkLine = 79, ColorZeroLabel = 22;
constexpr int NameGap = 2, Gap = TitleQuotePainter::Gap;
// All lines share one scale: prices as millionths of their reference, so a hundredth of a percent is 100.
constexpr int Reference = 1'000'000, Hundredth = 100;

// Returns 0 when the day has no basis yet. The callers take that as having no reference and leave
// out the line, as GetLine divides by it.
int ReadReference(CStockKey& key)
{
    auto basis = ReadDayBasis(key, market::SetMinutes);
    return basis ? basis->reference : 0;
}

// The further of the day's high and low decides: with a reference of 20000, a high of 20300 and a
// low of 19900 give 150 and 50, so 150. The floor of 1 tells a symbol that hasn't moved from one
// without data, which gives 0.
double CalcLargestChange(DaySlots slots, int reference)
{
    auto range = FindCloseRange(slots);
    if (!range || reference == 0)
        return 0;
    auto changeOf = [&](int price) {
        return std::abs(CStockAttr::CalcPriceRatio(CStockAttr::CalcPriceDiff(price, reference), reference));
    };
    return std::max({ changeOf(range->high), changeOf(range->low), 1.0 });
}

void AddStrip(const DayPlot& plot, DaySlots slots, std::optional<int> position, int width, std::vector<CRect>& dirty)
{
    // No position means that no minute has changed, and without a plot there is nothing to
    // repaint.
    if (position && !plot.IsEmpty())
        dirty.push_back(plot.GetChangedStrip(slots, *position, width));
}

}

MChartLook MChartLook::Of(const CWnd& window, const CMultiChartModeData& settings)
{
    // The order follows the fields of MChartLook: the name has the larger text font, the labels
    // the smaller digits. These are borrowed pointers, and IsUsable has to be asked before they
    // are followed.
    return { GetColorSetOf(&window), settings.GetLargerFontRef(FontText), settings.GetFontRef(FontText),
        settings.GetFontRef(FontDigit), settings.GetSmallerFontRef(FontDigit) };
}

int MChartLook::GetHeight(CFontRef& font)
{
    // A Chinese character fills the full height of a line, so names in either script fit the
    // title.
    return font.CalcTextSizeCached(nullptr, "國").cy;
}

CMChartData::CMChartData(const CString& symbol, const CMultiChartModeData& settings)
    : m_symbol(symbol)
    , m_key(OpenStockKey(symbol))
    , m_name(FormatSymbolTitle(symbol, {}, settings.ShowSymbolID))
{
    // Without a key the chart keeps its name and an empty plot. m_hasData stays true then, so no
    // text about missing data is drawn.
    if (!m_key)
        return;
    // The minutes are asked for first, because the axis and the series below are built from the
    // key.
    m_key->UpdateTick(market::SetMinutes);
    m_axis = TimeAxis(*m_key, TimeAxis::GetTailMinutes(*m_key, settings.Mark));
    m_minutes = DaySeries(SeriesSource::OfBars(*m_key), m_axis);
    m_hasData = !IsEndOfDayOnly(m_key.get());
}

// Defined here because the unique_ptr needs the complete CStockKey to delete it. OnDataNotify
// relies on the move assignment to put a new chart in the place of an old one.
CMChartData::CMChartData(CMChartData&&) noexcept = default;
CMChartData& CMChartData::operator=(CMChartData&&) noexcept = default;
CMChartData::~CMChartData() = default;

double CMChartData::GetLargestChange() const
{
    return m_hasData ? std::max(m_change, m_markChange) : 0;
}

// ---- Keeping up ---------------------------------------------------------------------------------------------------

CMChartData::Change CMChartData::TakeNotify(CStockKey& key, const DataNotify& notify)
{
    // The key gets the notification before it is filtered, so it also sees those that end in None.
    key.OnRwSDataNotify(notify);
    if (!notify.IsQuote() || !key.IsNotifyForMe(notify))
        return Change::None;
    auto* list = notify.AsTickListChange();
    // A new day or a changed list of minutes makes the axis and the series outdated, and both are
    // built in the constructor alone. Hence the whole chart has to be replaced.
    return notify.AsSunrise() || (list && list->set == market::SetMinutes) ? Change::Restart : Change::Data;
}

// Each value is exchanged for its new one and compared with the old. Small changes go into dirty;
// the result is true when rectangles or scales have to move. A larger change in percent isn't
// reported here, as the owner compares the common scale itself.
bool CMChartData::Update(CStockKey* mark, std::vector<CRect>& dirty)
{
    if (!m_key)
        return false;
    // Has to be read before the quote is replaced, since the badge follows from the quote's state.
    bool hadBadge = HasBadge();
    auto quote = std::exchange(m_quote, ReadTitleQuote(*m_key));
    if (quote != m_quote)
        dirty.insert(dirty.end(), { m_areas.title, m_areas.quote });
    int reference = std::exchange(m_reference, ReadReference(*m_key));
    // A new reference moves the whole line even if no minute is new. There is no strip to add
    // then, but the return value asks for a layout.
    if (auto position = m_minutes.Update(*m_key); position || reference != m_reference) {
        AddStrip(m_plot, m_minutes.GetSlots(), position, m_lineWidth, dirty);
        m_change = CalcLargestChange(m_minutes.GetSlots(), m_reference);
    }
    auto* largest = FindExtremes(m_minutes.GetSlots()).largest;
    auto volume = std::exchange(m_largestVolume, largest ? largest->volume : 0);

    // Tried again with each update until the mark has the same trading day and overlapping hours.
    // After that the series is kept, and it lies on this symbol's axis so that both lines share
    // their minutes.
    if (mark && !m_markMinutes && SessionsOverlap(mark, m_key.get())
        && mark->GetField(market::FieldTradingDay) == m_key->GetField(market::FieldTradingDay)) {
        m_markMinutes.emplace(SeriesSource::OfBars(*mark), m_axis);
        TimeAxis axis(*mark, 0);
        // INT_MAX lets every slot pass in GetMarkSlots. The cut is needed only if the mark crosses
        // midnight and this symbol doesn't.
        m_markOpening = axis.CrossesMidnight() && !m_axis.CrossesMidnight() ? axis.GetOpeningTime() : INT_MAX;
    }
    int markReference = m_markReference;
    if (mark && m_markMinutes) {
        m_markReference = ReadReference(*mark);
        if (auto position = m_markMinutes->Update(*mark); position || markReference != m_markReference) {
            AddStrip(m_plot, GetMarkSlots(), position, m_lineWidth, dirty);
            m_markChange = CalcLargestChange(GetMarkSlots(), m_markReference);
        }
    }
    // A new largest volume matters only while the bars are shown, because it changes the height of
    // all of them.
    return reference != m_reference || markReference != m_markReference || HasBadge() != hadBadge
        || (!m_areas.volume.IsRectEmpty() && CalcVolumeTop(volume) != CalcVolumeTop(m_largestVolume));
}

// A contract that trades through the night opened on the evening before, which a chart of daytime hours doesn't show.
DaySlots CMChartData::GetMarkSlots() const
{
    if (!m_markMinutes)
        return {};
    auto slots = m_markMinutes->GetSlots();
    auto isToday = [this](const DaySlot& slot) { return slot.time < m_markOpening; };
    // Keeps the run of slots before the first one at or after the mark's opening; if there is
    // none, the whole series.
    return slots.first(static_cast<size_t>(std::ranges::find_if_not(slots, isToday) - slots.begin()));
}

// ---- Layout -------------------------------------------------------------------------------------------------------

bool CMChartData::HasBadge() const
{
    return !GetStateText().IsEmpty();
}

CString CMChartData::GetStateText() const
{
    // The text of a halt goes before the name of the session.
    auto text = GetHaltStateText(m_quote.state, m_quote.deferral);
    return text.IsEmpty() ? GetHKSessionName(m_quote.state) : text;
}

TitleRoom CMChartData::GetTitleRoom(const MChartLook& look) const
{
    // All is the least demanding answer, so a chart without quote or title doesn't shorten the
    // titles of the others.
    if (!m_key || m_areas.title.IsRectEmpty())
        return TitleRoom::All;
    CClientDC dc(nullptr);
    TitleQuotePainter painter(dc, *look.text, *look.values, *look.colors, m_quote);
    // Measured from the rectangles of the last LayOut, so that has to come first. The alert mark
    // counts as part of the name.
    int name = (m_alertRect.IsRectEmpty() ? m_nameRect.right : m_alertRect.right) - m_areas.title.left;
    return ChooseTitleRoom(m_areas.title.Width(), name, painter.Measure(m_quote.price), painter.Measure(m_quote.change),
        painter.Measure(m_quote.ratio));
}

// Places the title from the left, then the plot with its scales. It replaces m_plot as a whole, so
// after an early return no price scale or label of the former layout is left.
void CMChartData::LayOut(const MChartLook& look, const CMultiChartModeData& settings, const Place& place)
{
    m_bounds = place.bounds;
    m_lineWidth = settings.LineWidth;
    int titleHeight = look.GetTitleHeight();
    m_areas = MChartAreas::Calc({ place.bounds, titleHeight, look.labels->CalcTextSizeCached(nullptr, "00:00"),
        HasBadge(), settings.VolChart });
    auto& title = m_areas.title;
    int nameEnd = title.left + NameGap + look.name->CalcTextSizeCached(nullptr, m_name).cx;
    m_nameRect = { title.left + NameGap, title.top, std::min<int>(nameEnd, title.right), title.bottom };
    m_alertRect = { CPoint(nameEnd + Gap / 2, title.top + 1), CSize(titleHeight - 2, titleHeight - 2) };
    // The mark is dropped rather than cut. Its place follows from the unclipped end of the name,
    // so a name that is too long leaves no room for it.
    if (!m_key || !place.hasAlertMark || m_alertRect.right > title.right || title.IsRectEmpty())
        m_alertRect = {};

    PlotRequest request { .bounds = place.bounds, .font = look.labels, .family = ChartFamily::Module, .time = m_axis };
    auto& plot = m_areas.plot;
    m_plot = DayPlot(request, { .chart = plot, .price = plot, .volume = m_areas.volume, .timeAxis = m_areas.timeAxis });
    m_plot.volume = VolumeScale(m_areas.volume, static_cast<double>(CalcVolumeTop(m_largestVolume)), 0, {});
    // A scale of 0 means that no chart has data, and a price range without height would be of no
    // use.
    if (plot.IsRectEmpty() || place.scaleTop == 0)
        return;
    auto lines = plot;
    // The lines make room for the quote only if that leaves them at least half of the plot; in a
    // low chart the quote lies over them.
    if (place.hasQuoteRow && m_areas.quote.bottom <= plot.CenterPoint().y)
        lines.top = m_areas.quote.bottom;
    // A scale top of 300 gives a reach of 30000, thus a range from 970000 to 1030000, which is 3%
    // either way.
    int reach = place.scaleTop * Hundredth;
    m_plot.price.emplace(lines, PriceRange { Reference + reach, Reference - reach }, Reference, PriceScale::Options());
    bool isHigh = lines.Height() > 2 * titleHeight;
    for (int change : { place.scaleTop, 0, -place.scaleTop }) {
        PlotLabel label { .y = m_plot.price->PriceToY(Reference + change * Hundredth) };
        label.color = change > 0 ? ColorUp : change < 0 ? ColorDown : ColorZeroLabel;
        // Just the first column has texts. In a low plot the 0% is left out, as it would crowd the
        // two others, but its line is still drawn.
        if (place.labelsRight && (isHigh || change != 0))
            label.text = FormatText("%d%%", change / 100);
        label.hasLine = change == 0;
        m_plot.priceLabels.push_back(label);
    }
    m_plot.areas.labels.right = place.labelsRight.value_or(0);
}

double CMChartData::YToPercent(int y) const
{
    // The inverse of the scale: 1015000 is 15000 above the reference, and divided by 10000 that is
    // 1.5 percent.
    return m_plot.price ? (m_plot.price->YToPrice(y) - Reference) / (100.0 * Hundredth) : 0;
}

PriceLine CMChartData::GetLine(DaySlots slots, int reference, int width) const
{
    // The reference must not be 0. One of 20000 gives the factor 50, which turns a price of 20300
    // into 1015000.
    return { .slots = slots, .reference = reference, .width = width, .factor = 1.0 * Reference / reference };
}

CString CMChartData::GetLineNames(CPoint point, const CString& markName) const
{
    if (!m_hasData || !m_areas.plot.PtInRect(point))
        return {};
    CString names;
    // Tests the same scaled line that is drawn, so the name appears where the line is seen. If
    // both lines pass there, this symbol comes first.
    if (m_reference != 0 && GetLine(m_minutes.GetSlots(), m_reference, m_lineWidth).PassesThrough(m_plot, point))
        names = m_name;
    if (m_markReference != 0 && GetLine(GetMarkSlots(), m_markReference, m_lineWidth).PassesThrough(m_plot, point))
        names += names.IsEmpty() ? markName : "\r\n" + markName;
    return names;
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CMChartData::Draw(CDC& dc, const MChartLook& look, TitleRoom room, bool isHovered) const
{
    if (!m_plot.IsEmpty()) {
        ChartLayers layers(dc, *look.colors, m_plot);
        if (m_hasData)
            DrawPlot(layers);
    }
    if (!m_hasData) {
        CContextObjHandler<CFont> selected(&dc, look.text->GetFont());
        CColorText color(&dc, look.colors->GetColor(ColorPlain));
        auto place = m_areas.plot;
        dc.DrawText(GetString(texts::NoDataOfToday), place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    }
    DrawTitle(dc, look, room, isHovered);
}

// Later layers cover earlier ones: the bars lie below the lines, and the symbol's own line goes
// last, above the thinner one of the mark.
void CMChartData::DrawPlot(ChartLayers& layers) const
{
    layers.DrawChartBack();
    layers.DrawTimeAxis();
    layers.DrawValueAxis(m_plot.priceLabels, m_plot.areas.labels.right);
    layers.DrawAreaBorders();
    layers.DrawVolumeBars(m_minutes.GetSlots());
    if (m_markReference != 0)
        layers.DrawPriceLine(
            GetLine(GetMarkSlots(), m_markReference, std::max(m_lineWidth - 1, 1)), layers.GetColor(ColorMarkLine));
    if (m_reference != 0)
        layers.DrawPriceLine(GetLine(m_minutes.GetSlots(), m_reference, m_lineWidth), layers.GetColor(ColorPlotEven));
}

void CMChartData::DrawTitle(CDC& dc, const MChartLook& look, TitleRoom room, bool isHovered) const
{
    if (m_areas.title.IsRectEmpty())
        return;
    // The badge also needs a rectangle from LayOut, which reserves one only if the state had a
    // text at that time.
    if (auto badge = GetStateBadge(m_quote.state, m_quote.deferral, look.colors);
        badge && !m_areas.badge.IsRectEmpty()) {
        CContextObjHandler<CFont> selected(&dc, look.text->GetFont());
        CDrawFunc::DrawTextICON(&dc, m_areas.badge, badge->text, badge->textColor, badge->fillColor);
    }
    auto color = GetSymbolColor(m_symbol, look.colors);
    {
        CContextObjHandler<CFont> selected(&dc, look.name->GetFont());
        CColorText textColor(&dc, color);
        dc.SetBkMode(TRANSPARENT);
        auto place = m_nameRect;
        dc.DrawText(m_name, place, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    }
    if (isHovered)
        dc.FillSolidRect(m_nameRect.left, m_nameRect.bottom - 1, m_nameRect.Width(), 1, color);
    if (!m_key)
        return;

    TitleQuotePainter painter(dc, *look.text, *look.values, *look.colors, m_quote);
    auto place = m_areas.title;
    place.left = (m_alertRect.IsRectEmpty() ? m_nameRect.right : m_alertRect.right) + Gap;
    // The first value that moves to the row over the plot: none for All, the change for Price, and
    // the price itself for NameOnly. The loop finds it by its address and goes on from there.
    auto* firstBelow = room == TitleRoom::All ? nullptr : room == TitleRoom::Price ? &m_quote.change : &m_quote.price;
    for (auto* value : { &m_quote.price, &m_quote.change, &m_quote.ratio }) {
        if (value == firstBelow) {
            place = m_areas.quote;
            place.left += Gap;
        }
        int end = place.left + painter.Measure(*value);
        // Stops at the first value that doesn't fit, so a later, shorter one can't take its place.
        if (end > place.right)
            return;
        painter.Draw(*value, { place.left, place.top, end, place.bottom });
        place.left = end + Gap;
    }
}
