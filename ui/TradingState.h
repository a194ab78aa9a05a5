#pragma once

#include "platform/afx.h"

#include <optional>

class CColorSet;

// Halts and auctions of a symbol, in the same words and colors everywhere. `state` is quote field 5, `direction`
// field 12.

struct StateBadge {
    CString text; // one character
    COLORREF textColor = 0; // of the frame too
    COLORREF fillColor = 0;
};

std::optional<StateBadge> GetHaltStateBadge(int state, int direction, const CColorSet* colors);
std::optional<StateBadge> GetHKSessionTag(int state, const CColorSet* colors);
std::optional<StateBadge> GetStateBadge(int state, int direction, const CColorSet* colors); // whichever of both applies

// Empty when the state has none.
CString GetHaltStateText(int state, int direction);
CString GetHKSessionName(int state);
