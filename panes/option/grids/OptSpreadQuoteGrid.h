#pragma once

#include "libs/controls/ComboBoxes.h"
#include "panes/option/grids/OptGrid.h"
#include "ui/quote/QuoteDataItem.h"

#include <array>

enum SpreadColumn : int {
    SpreadMaximumLoss,
    SpreadMaximumProfit,
    SpreadReward,
    SpreadBreakEven,
    SpreadClosingPrice,
    SpreadOpeningPrice,
    SpreadBoughtAsk,
    SpreadBoughtVolume,
    SpreadBoughtStrike,
    SpreadSoldStrike,
    SpreadSoldBid,
    SpreadSoldVolume,
    SpreadColumnCount,
};

// Two contracts of one side and month, and what their spread comes to.
struct SpreadRow {
    struct Leg {
        CString symbol, strike;

        bool operator==(const Leg&) const = default;
    };

    Leg lower, higher;
    std::array<CQuoteDataItem, SpreadColumnCount> cells;
};

// The vertical spreads of a month. Some headings stand together below a common one, which for the strikes is a box with
// the months.
class COptSpreadQuoteGrid : public COptGrid {
public:
    DECLARE_DYNAMIC(COptSpreadQuoteGrid)

    COptSpreadQuoteGrid(IOptionPane& pane, const std::vector<SpreadRow>& rows);

    BOOL Create(); // with the box
    CQOCustomizeComboBox& GetMonthBox() { return m_monthBox; }
    void ApplyLooks();
    void SetSavedColumns(); // as wide as the settings say, else as their headings need
    void FitColumns(); // wider where a cell needs it

    void RecalcLayout() override;
    int GetHeaderHeight() const override;

protected:
    void DrawHeader(const CRect& header, CDC* dc, const CRect& clip) override;
    void DrawHeaderCell(int column, const CRect& cell, CDC* dc) override;
    void DrawGridCell(int row, int column, const CRect& cell, CDC* dc) override;
    bool HasRow(int row) const override { return GetRow(row) != nullptr; }
    bool OfferToTrade(const GridCell& cell, bool onlyAsks) override;
    void NotePressed(const std::optional<GridCell>& cell) override;
    bool IsPressed(const GridCell& cell) const override;

private:
    const SpreadRow* GetRow(int row) const; // null: there is none on that line
    CRect GetGroupRect(int firstColumn) const;
    int GetBandHeight() const { return GetHeaderHeight() / 2; }
    void PlaceMonthBox();

    const std::vector<SpreadRow>& m_rows;
    std::optional<SpreadRow> m_pressed;
    CQOCustomizeComboBox m_monthBox;
};
