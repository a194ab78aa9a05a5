#pragma once

#include "platform/afx.h"

#include <array>
#include <map>

// The cells of the Hong Kong page, in the order in which they are numbered.
enum HKCell : std::size_t {
    CellQuote,
    CellSymbolInfo,
    CellTrades,
    CellDetails,
    CellBidAsk,
    CellVolumeTabs,
    CellRatings,
    CellBrokers,
    CellChartTabs,
    CellNews,
    HKCellCount,
};

using HKPlaces = std::array<CRect, HKCellCount>;
// `line` is the height of a line of text. A cell that has no room is empty.
HKPlaces ArrangeHKPage(const CRect& client, int line);

// Which tab the cells with tabs show, as the history keeps it: "2;5,0#8,3#".
using HKSubPages = std::map<int, int>;
CString FormatHKSubPages(const HKSubPages& subPages);
HKSubPages ParseHKSubPages(const CString& text); // as far as it can be read

// What the address of a Hong Kong page asks for: "[...;PG,]symbol[|list]".
struct HKAddress {
    static HKAddress Parse(const CString& query);
    CString WithSymbol(const CString& other) const; // the query, for another symbol

    CString prefix; // with its mark
    CString symbol;
    CString list;
    CString suffix; // further wishes of the address, with their ";"
};
