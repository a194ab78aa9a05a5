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

// Panes lie above this library, so their classes are found by name. Null: no such mode, or not in this program.
CRuntimeClass* GetModeDataClass(int mode);
CRuntimeClass* GetPaneWndClass(int mode);
std::vector<CRuntimeClass*> GetWizardPageClasses(int mode); // in their order

CString GetModeName(int mode); // empty for no such mode
bool IsPaneModeHidden(int mode); // in this edition
// Menus and the wizard offer it: it has a window class and is not hidden.
bool IsPaneModeOffered(int mode);
