#pragma once

#include "pages/pane/PaneCommands.h"

// The commands that a page view answers.
namespace page_command {

enum : UINT {
    SyncIndicator = 5062, // the three items of the status bar
    ZoomIndicator = 5063,
    LockIndicator = 5064,
    NewCell = 6101,
    SplitCell = 6103,
    MergeCells = 6104,
    SplitBeside = 6108,
    SplitBelow = 6109,
    DeleteCell = 6110,
    Cut = 6111,
    Undo = 6112,
    Copy = 6113,
    Paste = 6114,
    Lock = 6116,
    CopyAsNewPage = 6117, // answered by the main frame
    AskRestoreSystemPage
    = CmdRestorePaneOfSystemPage, // in the menus of panes, which post the next one to the main frame
    RestoreSystemPage = 6122,
    PasteTabs = 6132,
    PickSyncGroup = 6138,
    SetRotation = 6139,
    InitPage = 6140,
    AddPage = 6141,
    RenamePage = 6142,
    OrderPages = 6143,
    DeletePage = 6144,
    SyncPages = 6145,
    ChooseContent = CmdSwitchMode,
    ApplyDefaultFont = 6199,
    Zoom = 6206,
    ShowSyncMarks = 6209,
};

}
