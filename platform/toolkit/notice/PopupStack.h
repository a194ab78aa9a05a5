#pragma once

#include "platform/toolkit/core/XtDefs.h"

#include <span>

// The lower right corner for a pop-up that covers none of the others: up from the corner of the area, then column by
// column to the left.
CPoint PlacePopup(CSize size, const CRect& area, std::span<const CRect> shown);

// Where the notices of the program are, and the windows for which `isInTheWay`, on all screens.
std::vector<CRect> ListPopupPlaces(BOOL (*isInTheWay)(CWnd* window) = nullptr);
