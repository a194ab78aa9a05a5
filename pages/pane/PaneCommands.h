/*
 * Numbers the commands that message maps and OnCmdMsg use to find a handler. Some entries open a
 * range in which the offset from the first number carries a mode or a tool. A new command needs a
 * number that is unused and lies outside these ranges.
 */
#pragma once

#include "platform/base/types.h"
#include "util/FontCommands.h"

// Commands that cells and all kinds of panes answer.
enum PaneCommand : UINT {
    CmdContentWizard = 6102,
    CmdPaneSettings = 6115,
    CmdAddToList = 6118,
    CmdRestorePaneOfSystemPage = 6121,
    CmdAddTab = 6124,
    CmdMultiSync = 6125,
    CmdOrderTabs = 6127,
    CmdDeleteTab = 6128,
    CmdZoomButton = 6129,
    CmdRenameTab = 6130,
    CmdSystemPageOptions = 6131,
    CmdShowTabStrip = 6133,
    CmdTabRotation = 6135,
    // Mode 3 is sent as 6153. The range ends at 6167, which leaves room for offsets 0 to 17.
    CmdSwitchMode = 6150, // + mode
    CmdLastSwitchMode = 6167,
    CmdPaneDefaultFontToPage = 6198,
    CmdShowCrossLine = 6200,
    CmdPreviousSymbol = 6204,
    CmdNextSymbol = 6205,
    CmdClearTools = 6208,
    CmdFirstToolGroup = 6227,
    CmdLastToolGroup = 6229,
    CmdRotateTabs = 6261,
    CmdSymbolAlert = 6426,
    CmdSymbolTrendPage = 6481,
    CmdSymbolChartPage = 6482,
    CmdFrequencyMenu = 7101,
    CmdArrangementMenu = 7102,
    CmdReferenceSettings = 7103,
    CmdColumnSet = 7104,
    CmdMainChartSettings = 7105,
    CmdIndicatorSettings = 7106,
    CmdOptionSettings = 7107,
    CmdSignalSettings = 7108,
    CmdRestoreSystemPageButton = 7109,
    CmdSelectTool = 7150, // + tool
    CmdLastTool = 7179,
    CmdShowTitle = 7502,
    CmdReferenceSymbols = 7511,
    CmdCompanionTrend = 8045,
    CmdCompanionChart = 8046,
    // A smaller range than that of CmdSwitchMode: offsets 0 to 16.
    CmdNewPane = 8475, // + mode
    CmdLastNewPane = 8491,
    CmdOneColumn = 9661,
    CmdFiveColumns = 9665,
};
