#pragma once

#include "pages/Doc.h"
#include "pages/pane/PaneWnd.h"
#include "panes/sector/SectorChart.h"
#include "panes/sector/SectorFigures.h"
#include "panes/sector/SectorGrid.h"
#include "panes/sector/SectorGroups.h"
#include "panes/sector/SectorLayout.h"
#include "panes/sector/SectorSidePart.h"
#include "panes/sector/SectorTab.h"

class CSectorModeData;

// The money flow between the industries of a market: a table, bars that compare them, and what the selected one is made
// of. While its tab is hidden it holds no quotes.
class CSectorPaneWnd : public CPaneWnd {
public:
    DECLARE_DYNCREATE(CSectorPaneWnd)

    void ApplySettings(const CSectorModeData& edited);

    // ---- For its parts. A position counts in the order of the table.
    CSectorModeData* GetSettings() const; // null only outside of a page
    int GetGroupCount() const { return m_groups.GetCount(); }
    CStockKey* GetGroupKey(int position) const { return m_groups.GetKey(position); } // null for none
    CString GetGroupName(int position) const { return m_groups.GetName(position); }
    CString GetGroupSymbol(int position) const { return m_groups.GetSymbol(position); }
    CStockKey* GetMarketKey(int index) const { return m_groups.GetMarketKey(index); } // 0 and 1; null for none
    CString GetMarketCode() const { return m_groups.GetMarketCode(); }
    enum Source { SourceTable = 1, SourceFundFlow = 2 };
    CStockKey* GetSourceKey(int source) const; // what is selected there; null for nothing

    const SectorFigures& GetFigures(int position) const; // those of a position that isn't there are empty
    double GetLargestCompared() const; // without its sign
    int GetSelectedPosition() const; // -1: there are no rows
    bool HasBarColumn() const;

    // What the user does there. The pane may be gone afterwards.
    void ChooseGroup(int position); // the panes that follow show it too
    void OpenGroup(int position);
    void ShowGroupMenu(int position, CPoint onScreen); // -1: that of the pane
    void ShowSymbolMenu(const CString& symbol, CPoint onScreen);
    void OnScatterItemClicked(const CString& symbol);
    void OnFundFlowSelected(); // another sub-industry

    // CPaneWnd
    void Initialize() override;
    void Activate(bool isShown) override;
    void Refresh() override;
    void Draw(CDC* dc) override;
    void Paint(CDC* dc, int scale) override;
    void OnModeDataChanged(CModeData* edited) override;
    CString GetDefaultTitle(bool withSymbol) override;
    bool IsPaneHotKey(const MSG* message) override;
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    int OnRwDataNotify(const DataNotify& notify) override;
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;

private:
    enum SideKind { FundFlow, IndexInfo, Scatter, SideKindCount };
    enum Timer : UINT_PTR { ChartTimer = 4, OrderTimer };

    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();

    // The groups and their figures
    void LoadGroup();
    void ReadFigures();
    void SortBy(int column);
    void ApplyOrder();
    std::vector<double> GetSortValues(int column) const;
    void SelectGroup(const CString& symbol);
    void OnMemberChanged(int position);
    void OnMarketChanged();
    void ShowKind(int kind);

    // Its parts
    SectorSidePart* GetSide(SideKind kind) const; // null: it doesn't show
    void ForEachSide(auto visit) const
    {
        for (auto kind : { FundFlow, IndexInfo, Scatter }) {
            if (auto* part = GetSide(kind))
                visit(*part);
        }
    }
    void TellSourceChanged();
    void ApplyLooks();
    void ApplyFont();
    void UpdateTimer();
    void LayoutParts();
    void RepaintAll();

    void OnSize(UINT type, int width, int height);
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnTimer(UINT_PTR id);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM record);
    LRESULT OnColorSetChanged(WPARAM, LPARAM);
    LRESULT OnPaneReload(WPARAM, LPARAM);

    // Commands and input
    void OnSettingsCommand();
    void OnFontSizeCommand(UINT id);
    void OnToggleCommand(UINT id);
    void OnUpdateToggle(CCmdUI* command);
    void OnAddToList();
    void OnTabSelected();
    void OnTabRotation();
    void OnContextMenu(CWnd* window, CPoint onScreen);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnCancelMode();
    void StoreDividers();

    SectorGroups m_groups; // outlives the parts
    std::vector<SectorFigures> m_figures; // by position
    CSectorGrid m_table { *this };
    CSectorChart m_chart { *this };
    CSectorTab m_tabs;
    std::array<std::unique_ptr<SectorSidePart>, SideKindCount> m_side;
    SectorDividers m_dividers;
    SectorPlaces m_places;
    std::optional<SectorPlaces::Divider> m_dragged;
    SideKind m_focus = SideKindCount; // the part that the user has clicked; none: table and bars
    CString m_menuSymbol;

    DECLARE_MESSAGE_MAP()
};
