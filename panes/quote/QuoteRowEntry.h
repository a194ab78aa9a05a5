#pragma once

#include "platform/text/string.h"
#include "util/Values.h"

// One row of a quote pane: a symbol of its list, or the heading of a section.
struct CQuoteRowEntry {
    static constexpr int SectionStep = 100000; // the k-th section row has k times this as its list index

    bool IsSection() const { return listIndex >= SectionStep; }
    bool IsSymbol() const { return listIndex >= 0 && !IsSection(); }

    int listIndex = -1; // negative: no row
    int position = -1; // in the stored list, section rows included
    double sortKey = NoNumber;
    CString code;
    CString text; // the heading; of a symbol row the sort text
};
