/*
 * Numbers the menu commands; the arrange and layout values stay consecutive because handlers
 * compute with them.
 */
#pragma once

#include "platform/base/types.h"

enum OptionCommand : UINT {
    CmdSelectCall = 100, // + line
    CmdSelectPut = 200, // + line
    CmdArrangeByMonth = 9151,
    CmdArrangeByStrike = 9152,
    CmdLayoutBoth = 9153,
    CmdLayoutSpreads = 9156,
    CmdFitColumns = 9157,
    CmdExportAll = 8034,
};
