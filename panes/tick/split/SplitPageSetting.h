#pragma once

#include "panes/tick/TickChildTypes.h"

#include <optional>

// What a split page remembers: it shows several symbols of a list side by side. The members are named as the page's
// rule stores them.
struct CSplitPageSetting {
    int SymbolCount = 3; // of Counts
    int SubChart1 = ChildTrades; // in the first row
    int SubChart2 = ChildChart; // in the second one, which pages of two and three symbols have
    int FontSize = 0;
    CString TextFontFace;
    CString DigitFontFace;
    CString WatchListID;
    int BaseSymbolIndex = 0; // place in the list of the first cell's symbol
    CString Extra; // marks the nine-grid page
    bool operator==(const CSplitPageSetting&) const = default;

    static constexpr int Counts[] = { 2, 3, 4, 6, 9 };
    // What a cell can show, in the order in which the keyboard goes through it.
    static constexpr int Contents[] = { ChildChart, ChildQuote, ChildTrades, ChildBestBidAsk, ChildPriceAnalysis,
        ChildPriceTable, ChildPriceChart, ChildVolumeTable, ChildOddQuote };

    static constexpr int OverviewCell = 3, OrderCell = 4; // of the nine-grid page
    static constexpr int MiddleCells[] = { OverviewCell, OrderCell };

    // What the text lacks, or holds wrongly, is as in a new page.
    static CSplitPageSetting Parse(const CString& splitData);
    CString Format() const;

    // Nine cells: seven charts, an overview and the order entry.
    bool IsNineGrid() const { return Extra.Find("QNVSPPage") >= 0; }
    bool HasTwoRows() const { return !IsNineGrid() && SymbolCount <= 3; }
    int GetCellCount() const { return HasTwoRows() ? 2 * SymbolCount : SymbolCount; }
    const char* GetLayoutFile() const;
    int GetPageSize() const; // symbols at once

    std::optional<int> GetPlaceOfCell(int cell) const; // of its symbol among those shown; none: it has no own one
    bool IsFirstRow(int cell) const { return cell < SymbolCount; }
    std::optional<int> GetPartnerCell(int cell) const; // with the same symbol in the other row
    int GetContent(int cell) const;

    void MovePage(bool isForward, int listCount);
};

int GetNextContent(int type, bool isForward); // in turn; itself when it isn't offered
