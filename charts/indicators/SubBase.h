#pragma once

#include "charts/engine/Plot.h"
#include "charts/indicators/IndicatorScale.h"
#include "charts/indicators/IndicatorSpec.h"

#include <memory>

class CStockKey;
class SeriesData;
struct TitleItem;
struct ValueNotation;

// What an indicator computes from. Key and bars stay as they are until the next calculation.
struct IndicatorInput {
    CStockKey* key = nullptr;
    int frequency = 8;
    double volumeUnit = 1; // turns a bar's volume into what users read: 1 for lots, the lot's shares abroad
    std::span<const TABar> bars; // all that are loaded; row n belongs to bar n
};

// An indicator or data series in a chart: runs one row of the table. After a change of bars or view, call Calculate,
// SetView and, for a sub chart, CalcScale, in this order. What can't be computed has no values and harms nothing else.
class CTASubBase {
public:
    static constexpr int LowestArea = 30; // nothing is drawn in a lower one

    CTASubBase(const IndicatorSpec& spec, const CTAIndexArgument& argument);
    ~CTASubBase();

    int GetID() const { return m_argument.id; }
    const IndicatorSpec& GetSpec() const { return m_spec; }
    const CTAIndexArgument& GetArgument() const { return m_argument; }
    int GetHistoryBars() const; // wanted before the first bar in view
    int GetForwardBars() const; // slots behind the newest bar that it draws into

    void Calculate(const IndicatorInput& input); // also fetches a data series
    void CalculateFrom(const IndicatorInput& input, int firstChanged); // the bars before that one are as they were
    void SetView(int first, int last); // slots; the last may be a blank one
    bool RedrawsOnlyLastBar() const; // false when a tick may move what is drawn further back

    std::span<const TABar> GetBars() const { return m_input.bars; }
    const std::vector<IndicatorLine>& GetLines() const { return m_lines; } // those switched on
    std::span<const double> GetValues(int column) const; // one for each bar and forward slot
    double GetValue(int row, int column) const; // TANoValue outside

    ValueRange GetRange() const; // of an overlay in view: what the range of the prices must include
    // True when anything in the area has moved.
    bool CalcScale(const CRect& area, int fontHeight);
    const ValueScale& GetScale() const { return m_scale.axis; }
    const std::vector<ScaleLabel>& GetScaleLabels() const { return m_scale.labels; }

    // An overlay draws on the plot's scale, all others on their own. Grid and labels are the chart's.
    void Draw(const Plot& plot) const;
    void DrawBeneathPrices(const Plot& plot) const; // what of an overlay would hide them
    // Each line's title, value at that row, mark and unit; lines that would pass `right` are left out. Gives the x at
    // which a further title may start.
    int DrawTitle(const Plot& plot, CPoint at, int right, int row, bool isHighlighted = false) const;

    std::vector<CInspectItem> GetTitleEntries(const CColorSet& colors) const; // the heading
    std::vector<CInspectItem> GetValueEntries(const CColorSet& colors, int row) const;
    CString FormatValue(double value, int column = 0) const;
    CString FormatCursorValue(double value) const; // a place on the axis

private:
    void MakeLines();
    void Run(int from);
    bool HasUsableParameters() const;
    int FindOrigin() const;
    ValueNotation GetNotation(int column) const;
    ShownRanges FindShownRanges() const;
    std::vector<TitleItem> GetTitleItems(int row) const;

    const IndicatorSpec& m_spec;
    CTAIndexArgument m_argument;
    std::vector<IndicatorLine> m_lines;
    std::vector<std::vector<double>> m_columns;
    std::unique_ptr<SeriesData> m_series;
    IndicatorInput m_input;
    BarSpan m_view;
    int m_origin = 0;
    IndicatorScale m_scale;
    double m_largest = 0; // magnitude in view, which chooses the unit
};

// Null for an id that isn't assigned.
std::unique_ptr<CTASubBase> CreateIndicator(const CTAIndexArgument& argument);
