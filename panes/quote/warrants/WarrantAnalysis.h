#pragma once

#include "libs/quotes/StockKey.h"
#include "libs/symbols/ListID.h"
#include "panes/quote/QuoteTablePane.h"
#include "panes/quote/warrants/ConditionSetDlg.h"
#include "panes/quote/warrants/EffectChartWnd.h"

#include <array>

class CQuoteGridBlock;

constexpr int FirstCurveColor = 450, CurveColorCount = 12; // of the color set

// The quote pane around a warrant analysis.
class IWarrantAnalysisPane {
public:
    virtual void ShowWarrants(const CListID& list) = 0; // of another underlying
    virtual void OnAssumptionsChanged() = 0; // the columns of the shown warrants follow them
    virtual void SelectWarrant(int row) = 0;

protected:
    ~IWarrantAnalysisPane() = default;
};

struct WarrantPlaces {
    CRect conditions, table, chart;
};
// The table is as high as twelve rows at most, or half the area; the chart has what is left.
WarrantPlaces ArrangeWarrantAnalysis(const CRect& area, int barHeight, int heightOfTwelveRows, int rowHeight);

// The warrants of one underlying in a quote pane: the conditions above its table, and below it a curve for each warrant
// on the screen.
class CWarrantAnalysis final : private IEffectChartOwner {
public:
    CWarrantAnalysis(IQuoteTablePane& table, IWarrantAnalysisPane& pane, const CQuoteGridBlock& grids);

    bool Create(CWnd* parent);
    void ApplyLooks(const CColorSet& colors, CFont& font);
    bool TakesKeysOf(HWND window) const { return m_conditions.IsChild(CWnd::FromHandle(window)); }
    CRect GetTablePlace(const CRect& area) { return GetPlaces(area).table; }
    void Place(const CRect& area); // all but the table

    const WarrantAssumptions& GetAssumptions() const { return m_assumptions; }
    CListID FindWarrants() const; // of the underlying; an empty list when it has none
    void OnRowsSubscribed(); // the quotes of the shown warrants and of their underlying are there
    bool OnQuote(const CString& symbol); // true: the assumptions are others now
    void OnSymbolAnnounced(const CString& symbol) { m_chart.SetHighlight(symbol); }

private:
    CQuoteModeData* Settings() const { return m_table.GetQuoteModeData(); }
    WarrantPlaces GetPlaces(const CRect& area);
    const CQuoteRowEntry* FindShownRow(const CString& symbol) const; // null off screen
    void OnConditions(const WarrantConditions& conditions);
    void StoreConditions(const WarrantConditions& conditions);
    WarrantConditions LeaveOpen(WarrantConditions conditions) const; // what the user has left open
    void OpenUnderlying();
    bool HasTraded() const;
    bool FillOpenConditions(); // with the live price and volatility; false: there was nothing to fill
    EffectCurve MakeCurve(int screenRow, const CQuoteRowEntry& row) const;
    void RebuildCurves();

    // IEffectChartOwner
    void OnChartTabChanged(int tab) override;
    void OnWarrantClicked(const CString& symbol) override;
    void OnWarrantDoubleClicked(const CString& symbol) override;
    void OnWarrantMenu(const CString& symbol, CPoint onScreen) override;

    IQuoteTablePane& m_table;
    IWarrantAnalysisPane& m_pane;
    const CQuoteGridBlock& m_grids;
    CConditionSetDlg m_conditions { [this](auto& conditions) { OnConditions(conditions); } };
    CEffectChartWnd m_chart { static_cast<IEffectChartOwner&>(*this) };
    WarrantConditions m_live; // what was filled in for conditions that the user has left open
    WarrantAssumptions m_assumptions;
    std::unique_ptr<CStockKey> m_underlying; // null: unknown
    bool m_hasTraded = false; // on its day
    std::array<COLORREF, CurveColorCount> m_curveColors {}; // by row on the screen, as the table names them
};
