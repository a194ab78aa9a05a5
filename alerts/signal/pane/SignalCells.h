#pragma once

#include "alerts/signal/pane/SignalModeData.h"
#include "services/signal/SignalItem.h"
#include "util/ColorSet.h"

// What the table and the ticker show of a signal. Colors are numbers of the color set.
struct SignalCell {
    CString text;
    int color = ColorPlain;
    int backColor = -1; // -1: none of its own
    int trend = 0; // of a change: which way its triangle points
};

// Of any field but the message, which depends on the user's conditions.
SignalCell FormatSignalCell(const CSignalItem& item, int field);
CString GetSignalSymbolTitle(const CSignalItem& item); // "name(code)"
