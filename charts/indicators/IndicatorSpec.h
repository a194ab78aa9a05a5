#pragma once

#include "charts/indicators/IndexArgument.h"
#include "platform/afx.h"

#include <span>
#include <vector>

struct Calculation;

// A parameter as the set-up dialogs offer it.
struct TAParamDef {
    UINT label = 0; // 0: it has no field of its own
    int value = 0; // the default
    int minimum = 0;
    int maximum = 0;
    int decimals = 0; // implied: 200 with 2 reads 2.00
};

enum IndicatorLabelId : UINT {
    LabelPeriod = 44401,
    LabelFirstPeriod,
    LabelSecondPeriod,
    LabelThirdPeriod,
    LabelRsvWeight,
    LabelKWeight,
    LabelFastPeriod,
    LabelSlowPeriod,
    LabelSignalPeriod,
    LabelSmoothingPeriod,
    LabelUpperWidth,
    LabelLowerWidth,
    LabelAveragePeriod,
    LabelFirstVolumeAverage, // + line, up to 3
    LabelShowRsv = LabelFirstVolumeAverage + 4,
};

// What the set-up dialogs show beside the fields of the parameters.
enum class IndicatorSetup {
    Fields,
    AscendingFields, // the second may not be below the first
    RsvSwitch, // the check box LabelShowRsv in the fourth row: show-line flag 3
    RsvSwitchAndJForm, // and two radio buttons: the fourth parameter, 1 or 2
    SwitchedFields, // each label is a check box: its row's show-line flag
    Symbol, // typed or picked; the first parameter says line (1) or candles (2)
    Item, // picked from `infoTable`
};

enum class LineShape {
    Line,
    BrokenLine, // with gaps where values are missing
    SideLine, // on a scale that these lines share
    Crosses,
    Bars, // from zero, colored by sign
    SideBars, // the same on a symmetric scale of their own
    NetBars,
    UpBars, // in the line's color
    DownBars, // the same with the sign turned
    StackedBars,
    VolumeBars, // colored by the change of the close
    Candles, // of columns 0 to 3: close, open, high, low
    Blocks, // from column 0 to column 1, with their direction in column 2
    CloudEdge, // a line, shaded towards that of the column before
    ZigZag,
    VolumeProfile,
    None, // only listed
};

struct IndicatorLine {
    UINT name = 0; // 0: the indicator's
    const char* pattern = "$"; // of the title: $ is the name, #0 to #3 are the parameters
    LineShape shape = LineShape::Line;
    int color = 0; // 0: by its place
    int showFlag = -1; // the show-line flag that switches it on

    // Set when an indicator is made.
    int column = 0;
    CString title;
    CString shortTitle; // under the indicator's name in the inspector; empty: the title
    CString fixedText; // stands in place of a value

    bool IsOnSideScale() const { return shape == LineShape::SideLine || shape == LineShape::SideBars; }
};

// How values read; see ValueNotation.h.
enum class ValueFormat {
    Whole,
    TwoDecimals,
    FourDecimals,
    Fraction, // shown in percent
    ImpliedFraction, // and 0 is none
    Price,
    FinePrice, // an even number of decimals
    Abbreviated,
    Volume,
    VolumePerPrice,
    VolumeTimesPrice,
    Holdings,
    Lots,
    Traded,
    Orders,
    Money,
    Filings,
    BlockStatus, // the number of a text
};

enum class ScaleRule {
    Data,
    Fifths, // 0 to 100, labelled 20, 50, 80
    Quarters, // 0 to 100, labelled 25, 50, 75
    NegativeFifths, // -100 to 0
    Signed100,
    Symmetric, // around zero
    Logarithmic, // around one
    Price,
    MainChart, // an overlay, which widens the range of the prices
    MainChartUnranged, // one that doesn't
};

// Where a calculation starts or is zero, when that depends on the bars in view.
enum class Origin {
    None,
    YearStart, // of the first of them
    Every300Bars, // as far before the newest bar as the last of them lies behind a multiple of 300
    Every420Bars,
    LastInView,
};

// When two values count as equal for the mark behind them.
enum class TrendMarks { AsShown, Exact, None };

// One indicator or data series: all that tells it from the others.
struct IndicatorSpec {
    int id = 0;
    UINT name = 0;
    void (*formula)(const Calculation&) = nullptr;
    std::vector<IndicatorLine> lines = { {} }; // line n shows column n
    int workColumns = 0; // that the formula needs behind those of the lines
    std::vector<TAParamDef> parameters;
    IndicatorSetup setup = IndicatorSetup::Fields;
    ScaleRule scale = ScaleRule::Data;
    ValueFormat format = ValueFormat::TwoDecimals;
    UINT unit = 0; // 0: as the format says
    TrendMarks marks = TrendMarks::AsShown;
    Origin origin = Origin::None;
    int seriesKind = 0; // of the data service; 0: computed from the prices
    int infoTable = 0;
    int (*history)(const IndicatorParams&) = nullptr; // bars needed before the first value; null: the largest parameter
    void (*adjustLines)(const CTAIndexArgument&, std::vector<IndicatorLine>&) = nullptr;

    bool IsOverlay() const { return scale == ScaleRule::MainChart || scale == ScaleRule::MainChartUnranged; }
    IndicatorParams GetDefaults() const;
};

std::span<const IndicatorSpec> GetIndicatorSpecs(); // by id
const IndicatorSpec* FindIndicatorSpec(int id); // null for an id that isn't assigned
