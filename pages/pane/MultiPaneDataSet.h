#pragma once

#include "pages/pane/PaneData.h"

class CPaneFrame;

using TabRecords = std::vector<std::unique_ptr<CPaneData>>;

// One cell of a page as it is stored: its tabs and how they behave. It outlives its window; while that lives, tabs are
// added and removed through the window.
class CMultiPaneDataSet {
public:
    static constexpr int MaximumTabs = 16;
    static constexpr int DefaultRotateTime = 3;

    CMultiPaneDataSet() = default; // without a tab
    explicit CMultiPaneDataSet(const CRect& rect); // one tab without content
    CMultiPaneDataSet(const CMultiPaneDataSet& other); // everything but the window
    CMultiPaneDataSet& operator=(const CMultiPaneDataSet&) = delete;

    // Tabs (without their drawing tools) and flags; SyncSymbol, PRIndex and the window stay.
    void Assign(const CMultiPaneDataSet& source);

    int GetTabCount() const { return static_cast<int>(Tabs.size()); }
    CPaneData* GetTab(int index) const; // null outside
    CPaneData* GetActiveTab() const { return GetTab(Active); }
    bool IsEmpty() const; // no tab has content
    // The same in all tabs.
    CRect GetRect() const;
    void SetRect(const CRect& rect);
    void SetSyncID(int group);

    // For page files and the clipboard. A tab that can't be read is left out and counted; false when none is left.
    bool Load(IAttrSet* cell, int version, bool isSystem, int* lostTabs = nullptr);
    bool Save(IAttrSet* cell, int version) const;

    TabRecords Tabs;
    int Active = 0; // the shown tab
    bool MultiSync = false; // all tabs follow one symbol
    bool AssignTab = false; // only stored
    bool ShowTab = false; // the strip is shown for a single tab too
    bool Rotate = false;
    int RotateTime = DefaultRotateTime; // seconds a tab
    bool ShowModeTB = false; // only stored
    int PRIndex = -1; // place in the page's rule
    CString SyncSymbol; // last given to all tabs; not stored
    std::int64_t LastChange = 0; // of the content: its number among those of all cells; not stored
    CPaneFrame* Window = nullptr; // set and cleared by the window itself
};
