#pragma once

#include "platform/base/types.h"

// Commands that stand for several controls on a bar.
enum ToolGroup : UINT {
    SymbolListGroup = 5001,
    SymbolBoxGroup = 5011,
    PaneKindGroup = 5021,
    BookmarkGroup = 25341,
};

// The controls of those groups.
enum ToolControl : UINT {
    ListCaption = 5002,
    ListCategoryBox = 5003,
    ListMemberBox = 5004,
    ApplyListButton = 5005,
    SymbolCaption = 5012,
    SymbolBox = 5013,
    SwitchSymbolButton = 5014,
    SearchSymbolButton = 5015,
    TrendPageButton = 5016,
    ChartPageButton = 5017,
    PaneKindCaption = 5022,
    PaneKindBox = 5023,
    BookmarkBox = 25348,
};
