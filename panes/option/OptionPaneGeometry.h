#pragma once

#include "panes/option/OptionModeData.h"

// The places in an option chain pane. From above: the title line with the product and its quotes, the band with the
// selectors, the table with the strikes in or beside it, the splitter and the panes of single contracts.
struct OptionPaneGeometry {
    static constexpr int StripWidth = 16; // scroll bar, rotation button and arrows
    static constexpr int SplitterHeight = 4;

    // Given
    CRect client;
    int layout = COptionModeData::LayoutBoth;
    bool hasComputedColumns = false; // then the puts get two thirds
    bool showsContracts = false;
    bool hasScrollBar = false;
    bool isCompact = false; // the scroll bar lies outside
    int titleHeight = 0;
    int bandHeight = 0;
    int strikeWidth = 0;
    int splitter = -1; // its upper edge; -1: in the middle

    // Found; empty for what isn't shown
    void Arrange();
    CRect title, band, table, strikes, calls, puts, strip, splitterBar;
    CRect callBand, strikeBand, putBand;
    CRect contracts[3]; // call pane, contract window, put pane

    int LimitSplitter(int y) const;

private:
    void ArrangeContracts();
    void ArrangeSides();
};
