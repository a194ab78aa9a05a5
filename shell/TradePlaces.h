#pragma once

#include "libs/orders/AccountChoice.h"

class IMainFrame;

// The places of trade windows. Order bars of one frame are one, whichever of them it shows. Without a frame they stand
// in none.
TradePlace GetOrderBarPlace(const IMainFrame* frame);
CString FindClientOf(const IMainFrame* frame); // for whom it works; empty: he is signed out
// The one in front, unless only another is for that client: what he ordered is nothing to his neighbour. Null: there is
// none.
IMainFrame* FindFrameOf(const CString& client);
TradePlace GetPlaceIn(const IMainFrame* frame, const CString& name); // of a part of that frame
TradePlace GetWindowPlace(const IMainFrame* frame, const CString& name); // of a window of its own, to order from

// Its window has closed, and comes back before those in which the user was earlier (CPinnedDlg::GetActivation).
void LeavePlace(const TradePlace& place, std::int64_t activation);
std::size_t FindPlaceLeftLast(const std::vector<TradePlace>& places); // of these; the first where none was left
