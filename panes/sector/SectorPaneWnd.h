#pragma once

#include "pages/pane/PaneWnd.h"
#include "panes/sector/SectorGroups.h"
#include "panes/sector/SectorSidePart.h"

class CSectorModeData;

// The money flow between the industries of a market: a table, bars that compare them, and what the selected one is made
// of.
class CSectorPaneWnd : public CPaneWnd {
public:
    DECLARE_DYNCREATE(CSectorPaneWnd)

    CSectorPaneWnd();
    ~CSectorPaneWnd() override;

    // ---- For its parts
    CSectorModeData* GetSettings() const;
    const SectorGroups& GetGroups() const { return m_groups; }
    int GetGroupCount() const { return m_groups.GetCount(); }
    CStockKey* GetGroupKey(int position) const { return m_groups.GetKey(position); } // null for none
    CString GetGroupName(int position) const { return m_groups.GetName(position); }
    CString GetGroupSymbol(int position) const { return m_groups.GetSymbol(position); }
    CStockKey* GetMarketKey(int index) const { return m_groups.GetMarketKey(index); } // 0 and 1; null for none
    CString GetMarketCode() const { return m_groups.GetMarketCode(); }
    enum Source { SourceTable = 1, SourceFundFlow = 2 };
    CStockKey* GetSourceKey(int source) const; // what is selected there; null for nothing
    bool IsPaintSuspended() const; // while a divider is dragged
    void OnScatterItemClicked(const CString& symbol);

private:
    SectorGroups m_groups;
};
