#pragma once

#include "libs/controls/SplitWnd.h"
#include "pages/Layout.h"

#include <span>

// The inside of a pane: one area, or two above each other.
class CPaneLayout : public CLayout {
public:
    CPaneLayout() { m_paneCount = 0; }

    // Inside the size that was set before. With both shown, their heights are as their weights.
    void SplitVertical(bool showsFirst, bool showsSecond, int firstWeight, int secondWeight);

protected:
    int m_gap = 1; // between the areas and to the edges
};

// Child windows of a pane, each of its own class, with a bar to drag between them.
class CPaneSplitWnd : public CQOSplitWnd {
public:
    DECLARE_DYNCREATE(CPaneSplitWnd)

    // One class for each area; all get the same creation parameter. Stops at the first that fails.
    bool CreatePanes(const CArea& area, void* parameter, std::span<CRuntimeClass* const> classes);
};
