#pragma once

#include "panes/quote/QuoteCandle.h"
#include "panes/quote/QuoteRowEntry.h"
#include "ui/grid/QuoteCellMarks.h"

#include <span>

class CQuoteFeed;
class CStockList;
class IQuoteTablePane;

// A quote list on paper: the values of one moment as a table, whose columns go on on further pages.
class CQuotePrinter {
public:
    static constexpr int Scale = 3; // dots of the printer for one unit of the table

    // Leaves all rows subscribed. `paper` is in units of the table.
    CQuotePrinter(IQuoteTablePane& pane, CQuoteFeed& feed, CStockList& list, std::span<const CQuoteRowEntry> rows,
        CFontRef& font, CSize paper);

    int GetPageCount() const { return m_rowPageCount * (static_cast<int>(m_columnPageStarts.size()) - 1); }
    // From 1: all rows of the first columns, then those of the next.
    void PrintPage(CDC& dc, const CColorSet& colors, int page) const;

private:
    struct Column {
        int field = 0;
        CString title;
        int width = 0;
    };
    struct Cell {
        CString text;
        int value = INT_MIN;
        PriceMarker marker;
        std::optional<QuoteCandle> candle;
    };
    struct Row {
        std::optional<CString> heading;
        std::vector<Cell> cells; // none when the symbol is unknown
    };

    void CollectColumns(IQuoteTablePane& pane);
    void CollectPrintData(
        IQuoteTablePane& pane, CQuoteFeed& feed, CStockList& list, std::span<const CQuoteRowEntry> rows);
    void PaginateColumns(int paperWidth);
    void PrintCell(CDC& dc, const CColorSet& colors, int field, const Cell& cell, CRect rect) const;
    bool PrintGraphic(CDC& dc, const CColorSet& colors, int field, const Cell& cell, const CRect& rect) const;

    CFontRef& m_font;
    int m_rowHeight;
    int m_rowsPerPage;
    int m_rowPageCount = 1;
    bool m_showsUpDownSymbol = true;
    std::vector<Column> m_columns;
    std::vector<std::size_t> m_columnPageStarts; // and the end of the last
    std::vector<Row> m_rows;
    BarRange m_ratioRange;
    BarRange m_changeRange;
};
