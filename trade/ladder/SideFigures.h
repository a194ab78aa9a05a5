#pragma once

#include "libs/orders/Order.h"
#include "platform/afx.h"

#include <cstdint>

// What became of the day's orders of one side, in shares or contracts.
struct DaySum {
    static DaySum Of(const std::vector<COrder>& orders, bool isBuy);

    std::int64_t ordered = 0, cancelled = 0, open = 0, filled = 0;
    std::int64_t failed = 0; // not in the others
};

struct PositionSum {
    static PositionSum Of(const std::vector<COrder>& positions);

    std::int64_t bought = 0, sold = 0;
    double averagePrice = 0;
};

// What the account holds of a stock, in lots.
struct StockBalances {
    static StockBalances Of(const std::vector<COrder>& holdings);

    int cash = 0, margin = 0, shortSale = 0;
};

struct SideFigure {
    static constexpr auto Unknown = "--";

    UINT labelId = 0;
    CString buy, sell;
    bool isShared = false; // one value for both sides, in `buy`
    bool isLarge = false;
};

// Figures of a side bar: a line for each, below the titles of both sides.
class SideFigures : public CWnd {
public:
    BOOL Create(CWnd* parent, UINT id);
    void Show(std::vector<SideFigure> figures);
    int GetNeededHeight() const { return GetLineHeight() * (1 + static_cast<int>(m_figures.size())); }

protected:
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    DECLARE_MESSAGE_MAP()

private:
    int GetLineHeight() const;
    void DrawLine(CDC& dc, const CRect& line, const SideFigure& figure);

    std::vector<SideFigure> m_figures;
};
