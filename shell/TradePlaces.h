#pragma once

#include "libs/orders/AccountChoice.h"

class IMainFrame;

// The places of trade windows. Order bars of one frame are one, whichever of them it shows; all others begin as that.
// Without a frame they stand in none.
TradePlace GetOrderBarPlace(const IMainFrame* frame);
TradePlace GetFolderBarPlace(const IMainFrame* frame); // of the floating order folder
TradePlace GetPlaceIn(const IMainFrame* frame, const CString& name);
TradePlace GetPlaceBeside(const IMainFrame* frame, const CString& name); // of a window of its own, opened from there
