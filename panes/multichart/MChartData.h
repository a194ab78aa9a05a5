#pragma once

#include "panes/multichart/MChartAreas.h"
#include "ui/grid/TitleQuote.h"
#include "ui/intraday/PriceLine.h"
#include "ui/TradingState.h"

class ChartLayers;
class CMultiChartModeData;
class DataNotify;

// The colors and fonts of a grid of charts.
struct MChartLook {
    const CColorSet* colors = nullptr;
    CFontRef* name = nullptr;
    CFontRef* text = nullptr;
    CFontRef* values = nullptr;
    CFontRef* labels = nullptr;

    static MChartLook Of(const CWnd& window, const CMultiChartModeData& settings);
    bool IsUsable() const { return colors && name && text && values && labels; }
    int GetTitleHeight() const { return std::max(GetHeight(*name), GetHeight(*values)) + 1; }

private:
    static int GetHeight(CFontRef& font);
};

// One small chart of the grid: a symbol with its day so far, as changes against its reference price. The mark is
// another symbol, whose line is drawn into all charts.
class CMChartData {
public:
    CMChartData(const CString& symbol, const CMultiChartModeData& settings);
    CMChartData(CMChartData&&) noexcept;
    CMChartData& operator=(CMChartData&&) noexcept;
    ~CMChartData();

    const CString& GetSymbol() const { return m_symbol; }
    CStockKey* GetKey() const { return m_key.get(); } // null while the market doesn't know the symbol
    double GetLargestChange() const; // of both lines, in hundredths of a percent; 0 without data

    // ---- Keeping up
    enum class Change { None, Data, Restart }; // Restart: the symbol needs a new chart
    static Change TakeNotify(CStockKey& key, const DataNotify& notify);
    // Adds what has to be painted again; true when the chart has to be laid out anew.
    bool Update(CStockKey* mark, std::vector<CRect>& dirty);

    // ---- Layout
    struct Place {
        CRect bounds;
        std::optional<int> labelsRight; // in the first column, where the labels of the row end
        int scaleTop = 0; // as of CalcScaleTop
        bool hasAlertMark = false;
        bool hasQuoteRow = false; // the lines keep below it
    };
    void LayOut(const MChartLook& look, const CMultiChartModeData& settings, const Place& place);
    TitleRoom GetTitleRoom(const MChartLook& look) const; // that it would need

    const CRect& GetBounds() const { return m_bounds; }
    const CRect& GetNameRect() const { return m_nameRect; }
    const CRect& GetAlertRect() const { return m_alertRect; } // empty: no room for it
    const CRect& GetBadgeRect() const { return m_areas.badge; }
    const CRect& GetPlotRect() const { return m_areas.plot; }
    CString GetStateText() const; // of the halt or auction
    // The names of the lines that pass there, one below the other.
    CString GetLineNames(CPoint point, const CString& markName) const;
    double YToPercent(int y) const;
    const TimeAxis& GetAxis() const { return m_axis; }

    void Draw(CDC& dc, const MChartLook& look, TitleRoom room, bool isHovered) const;

private:
    bool HasBadge() const;
    DaySlots GetMarkSlots() const;
    PriceLine GetLine(DaySlots slots, int reference, int width) const;
    void DrawPlot(ChartLayers& layers) const;
    void DrawTitle(CDC& dc, const MChartLook& look, TitleRoom room, bool isHovered) const;

    CString m_symbol;
    std::unique_ptr<CStockKey> m_key;
    TimeAxis m_axis;
    DaySeries m_minutes { {}, {} };
    std::optional<DaySeries> m_markMinutes;
    int m_markOpening = INT_MAX; // on the evening before this symbol's day
    int m_reference = 0; // 0: none
    int m_markReference = 0;
    double m_change = 0;
    double m_markChange = 0;
    std::int64_t m_largestVolume = 0;
    TitleQuote m_quote;
    bool m_hasData = true; // for this user, before the close

    CString m_name;
    int m_lineWidth = 1;
    CRect m_bounds, m_nameRect, m_alertRect;
    MChartAreas m_areas;
    DayPlot m_plot;
};
