#pragma once

#include "pages/pane/PaneCommands.h"
#include "platform/base/types.h"

// Commands and controls of the tick page.
enum TickCommand : UINT {
    CmdAddMenuSymbolToList = 6123,
    CmdTickIndicator = 7512,
    CmdTickChooseSymbol = 7513,
    CmdTickChild = 7515, // + type
    CmdTickFirstChild = 7516,
    CmdTickLastChild = 7567,
    CmdTickScale = 7590, // + YScale
    CmdTickFirstScale = 7591,
    CmdTickPercentScale = 7594,
    CmdTickLastScale = 7595,
    TickTabsId = 9115,
};
