#pragma once

#include "platform/afx.h"
#include "ui/quote/QuoteSortState.h"

class CQuoteFeed;
class IQuoteTablePane;
class QuoteColumnMeter;

// Keeps the widths of a quote table's columns in its settings: as the user set them, or wide enough for the texts.
// Whatever changes them tells the pane.
class CQuoteColumnWidths {
public:
    static constexpr UINT_PTR TimerId = 1; // of the window, which calls OnTimer

    CQuoteColumnWidths(CWnd& window, IQuoteTablePane& pane, const CQuoteFeed& feed);

    // Widths that follow the texts
    void FitAll(bool mayNarrow); // true: from then on they follow the texts, also where the user had set them
    void FitTexts(const FieldTexts& longestTexts);
    void FitMissing();
    bool FitsRebuiltRows() const;
    void EnableTimer(bool isEnabled);
    void OnTimer(CQuoteSortState& textState);

    // Widths that the user asks for. False: there is nothing to change.
    bool FitColumn(int column);
    bool SetWidth(int column, int width);

private:
    bool CanMeasure() const;
    bool AreMissing() const;
    QuoteColumnMeter GetMeter(CDC& dc) const;
    int MeasureScreenCells(const QuoteColumnMeter& meter, int field) const;
    // Over all title levels; by the rows on screen, or by these texts alone.
    int MeasureColumn(const QuoteColumnMeter& meter, int column, const FieldTexts* longestTexts = nullptr) const;
    std::vector<UINT> MeasureColumns(const FieldTexts* longestTexts = nullptr) const;

    CWnd& m_window;
    IQuoteTablePane& m_pane;
    const CQuoteFeed& m_feed;
    unsigned m_timerTicks = 0;
};
