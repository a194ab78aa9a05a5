#pragma once

#include "platform/base/types.h"

// The controls and commands of a sector pane.
enum SectorControl : UINT { SectorChartId = 8420, SectorTableId = 8421, SectorTabsId = 8426 };

enum SectorCommand : UINT {
    CmdSectorShowHeader = 7503,
    CmdSectorShowUpDownSymbol = 7505,
    CmdSectorShowSuttle = 7506,
};
