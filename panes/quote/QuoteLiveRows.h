#pragma once

#include "panes/quote/QuoteCues.h"
#include "ui/quote/QuoteDataBuf.h"
#include "ui/quote/QuoteSortState.h"

class CQuoteColumns;
class CQuoteFeed;
class CQuoteGridBlock;
class CQuoteRowTable;
class DataNotify;
class IQuoteTablePane;

// The cells of the rows on screen, with the marks and candles of their symbols. Each quote brings them up to date and
// repaints only what looks different now.
class CQuoteLiveRows {
public:
    // Backgrounds behind a symbol's labels after a trade, and behind its price after any quote.
    enum Cue { TradeCue, QuoteCue };

    CQuoteLiveRows(const IQuoteTablePane& pane, const CQuoteRowTable& rows, CQuoteFeed& feed, CQuoteGridBlock& grids);

    void Clear();
    // Of the subscribed rows, anew. `longestTexts` gets each field's longest text on the screen.
    void Build(CStockList& list, const CQuoteColumns& columns, FieldTexts* longestTexts);
    void OnQuote(const DataNotify& notify, const CArray<int>& listIndexes); // of the rows that show its symbol
    void Recompute(); // something else that they are computed from has changed
    void ExpireCues(Cue cue);
    void ClearCues(Cue cue) { m_cues[cue].Clear(); }

    CQuoteDataBuf& GetBuffer() { return m_buffer; }
    CQuoteSortState& GetLongestTexts() { return m_longestTexts; }
    int GetCueColorId(int listIndex, int field) const;
    std::optional<QuoteKBar> GetKBar(int listIndex) const;

private:
    struct Trades {
        bool isRegular = false;
        bool isOddLot = false;
    };
    void UpdateRow(int row, Trades trades);
    void UpdateCues(int row, bool isTrade);
    bool HasKBarChanged(int listIndex, CStockKey& key);

    const IQuoteTablePane& m_pane;
    const CQuoteRowTable& m_rows;
    CQuoteFeed& m_feed;
    CQuoteGridBlock& m_grids;
    CQuoteDataBuf m_buffer;
    CQuoteSortState m_longestTexts; // since the rows were subscribed
    std::vector<int> m_changedFields; // of the row in hand; kept for its memory
    CQuoteCues m_cues[2];
    std::unordered_map<int, QuoteKBar> m_kBars; // by list index
    bool m_showsKBars = false;
};
