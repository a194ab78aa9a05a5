#pragma once

#include "platform/afx.h"

#include <optional>
#include <vector>

class CStockKey;

// A currency against the US dollar.
struct FXQuote {
    bool isPerDollar = true; // "t": units of the currency for a dollar; "f": dollars for a unit
    std::optional<double> mid;
};

// Between bid and ask. A side that is missing is taken from the previous close, and else takes no part.
std::optional<double> GetMidQuote(double bid, double ask, double previousClose);
std::optional<double> GetMidQuote(CStockKey& key);

// What one unit of a currency, the row's, is worth in another, the column's. Index 0 is the US dollar, the others are
// the quotes in their order. Changed rates are marked for a while.
class CFXTableBuf {
public:
    struct Place {
        int row, column;
        bool operator==(const Place&) const = default;
    };

    void Build(std::vector<FXQuote> quotes);
    void UpdateCurrency(int index, std::optional<double> mid, std::int64_t second);
    void ResetTexts(); // until the next Build

    int GetOrder() const { return static_cast<int>(m_quotes.size()) + 1; }
    const CString& GetText(Place place) const { return At(place).text; } // "--": no rate
    bool IsMarked(Place place) const { return At(place).markedAt.has_value(); }
    std::vector<Place> ClearMarks(std::int64_t second); // those that have been seen for long enough

private:
    struct Cell {
        CString text = "--";
        std::optional<std::int64_t> markedAt; // second
    };

    std::size_t IndexOf(Place place) const { return static_cast<std::size_t>(place.row * GetOrder() + place.column); }
    Cell& At(Place place) { return m_cells[IndexOf(place)]; }
    const Cell& At(Place place) const { return m_cells[IndexOf(place)]; }
    std::optional<double> GetPerDollar(int index) const;
    CString ComputeRate(Place place) const;
    void Update(Place place, std::int64_t second);

    std::vector<FXQuote> m_quotes;
    std::vector<Cell> m_cells = std::vector<Cell>(1); // row by row
};
