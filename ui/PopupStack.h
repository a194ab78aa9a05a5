#pragma once

#include "platform/afx.h"

#include <span>

// The lower right corner for a pop-up that covers none of the others: up from the corner of the area, then column by
// column to the left.
CPoint PlaceActPopup(CSize size, const CRect& area, std::span<const CRect> shown);
// Among all pop-ups of the program, on the owner's screen, clear of the order forms.
CPoint PlaceActPopup(CSize size, CWnd* owner);
