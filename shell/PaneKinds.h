#pragma once

#include "platform/afx.h"

// The kinds of panes, by the mode numbers that pages store.
enum PaneMode {
    ModeUnassigned = 0,
    ModeTick,
    ModeBar,
    ModeAdv,
    ModeQuote,
    ModeMonitor,
    ModeOption,
    ModeBidAsk,
    ModeSignal,
    ModeSector,
    ModeKChart,
    ModeNews,
    ModeMultiChart,
    ModeUser,
    ModeMatchReport,
    ModeTradeReport,
    ModePerformance,
    ModeWVTrade,
    PaneModeCount,
};

// Where cells, pages and frames treat a kind in a way of its own. They ask the pane or its settings, never for a mode.
struct PaneTraits {
    UINT frequencyMenu = 0; // 0: it has no frequencies
    std::string_view settingsSheet; // class of the sheet that the menu's settings commands open
    bool hasFontSize = true;
    bool hasArrangements = false;
    bool hasColumnSets = false;
    bool hasReferenceSettings = false;
    bool hasSubModes = false;
    bool addsSymbolToLists = false;
    bool isSymbolList = false; // a typed symbol gets a page of its own; page rules fill it with related symbols
    bool isContractTable = false; // its symbol comes from no list, and doesn't name its cell
    bool takesRankings = true; // from the list selectors of the frame
    bool takesDeleteKey = false;
    bool keepsOwnFocus = false; // when its cell becomes the active one
    bool printsAsText = false;
};

const PaneTraits& GetPaneTraits(int mode); // those of an empty tab for no such mode

// Panes lie above this library, so their classes are found by name. Null: no such mode, or not in this program.
CRuntimeClass* GetModeDataClass(int mode);
CRuntimeClass* GetPaneWndClass(int mode);
std::vector<CRuntimeClass*> GetWizardPageClasses(int mode); // in their order

CString GetModeName(int mode); // empty for no such mode
bool IsPaneModeHidden(int mode); // in this edition
// Menus and the wizard offer it: it has a window class and is not hidden.
bool IsPaneModeOffered(int mode);
