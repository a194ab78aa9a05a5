#pragma once

#include "panes/tick/TickChildWnd.h"

// Shanghai and Shenzhen, for users who have the right to their orders.
bool HasLevel2Right(const CStockKey* key);
// Two layouts of the page keep a band free along their lower edge.
CRect LeaveBottomBand(const CTickChildWnd& child, CRect area);

// Of the color set.
namespace level2_color {

enum : int {
    Title = 92,
    DeletedLine = 383,
    Header = 399,
    BidVolume = 400,
    AskVolume = 401,
    Traded = 402,
    AddedBack = 403,
    BalloonBack = 404,
    Border = 405,
    HeaderText = 406,
    GridLine = 407,
    BalloonLine = 408, // and the volumes of the levels
    BalloonText = 409,
};

}
