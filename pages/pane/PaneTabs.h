#pragma once

#include "pages/pane/MultiPaneDataSet.h"

class CPaneWnd;

// The pane windows of a cell, one for each tab of its record.
class PaneTabs {
public:
    explicit PaneTabs(CPaneFrame& cell)
        : m_cell(cell)
    {
    }

    bool Open(); // for the tabs that the record has
    void Close();
    void MarkClosing();

    int GetCount() const { return static_cast<int>(m_tabs.size()); }
    CPaneWnd* GetPane(int index) const; // null outside
    CPaneData* GetRecord(int index) const;

    // Puts the records in place of `count` tabs from `first` on. False: all is as it was.
    bool Splice(int first, int count, TabRecords records, int activeIndex);
    bool ReplacePane(int index, int mode); // for the same record, which has settings of that mode from then on
    void Order(const CUIntArray& order); // for each place the tab that comes there; the active one stays active

    bool IsNameUsed(const CString& name) const;
    CString MakeUniqueName(const CString& name) const; // itself when no tab has it

private:
    struct Tab {
        CPaneWnd* pane;
        CPaneData* record;
    };

    CPaneWnd* CreatePane(CPaneData& record, int mode);
    std::vector<Tab> CreatePanes(const TabRecords& records);
    void DestroyPane(CPaneWnd* pane);

    CPaneFrame& m_cell;
    std::vector<Tab> m_tabs;
};
