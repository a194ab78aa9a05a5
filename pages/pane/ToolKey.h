#pragma once

#include "platform/afx.h"

// Whether a figure with the one key belongs to the area with the other. It stays with its indicator when the last
// parameter changes.
bool IsSameAreaKey(const CString& one, const CString& other);
// Whether a figure that runs through all areas reaches the area with that key from its own, which may have gone. The
// K chart's main area is reached from its sub charts, but never from another kind of chart.
bool IsReachedFromArea(const CString& key, const CString& figureKey);
