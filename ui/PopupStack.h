#pragma once

#include "platform/afx.h"

// The lower right corner for a pop-up that covers no other of the program on the owner's screen, nor an order form.
CPoint PlaceActPopup(CSize size, CWnd* owner);
