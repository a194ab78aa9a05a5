/*
 * Shows quotes in a window of rows, columns and tabs, and lets two panels share that machinery.
 * The base class keeps the window, the grid, the scroll bar, the quote pool and the row
 * bookkeeping. The derived class replaces the virtual methods that decide the tab titles, the
 * stored tab, the page of columns, the settings slot and the symbols. Both reach their settings
 * through the pane, so the pane pointer has to be set before any of these methods run. The grid
 * answers through ITickGridOwner, which brings scrolling, sorting and chosen symbols back to the
 * panel.
 */
#pragma once

#include "libs/controls/FlatScrollbar.h"
#include "libs/quotes/StockKeyPool.h"
#include "panes/sector/SectorIdxInfoGrid.h"
#include "panes/sector/SectorModeData.h"
#include "panes/sector/SectorPanelPages.h"
#include "panes/sector/SectorSidePart.h"
#include "services/StockList.h"
#include "ui/quote/QuoteDataBuf.h"
#include "ui/quote/QuoteSortState.h"
#include "ui/ZuvaroTabCtrl.h"

class CSectorPaneWnd;

// A panel beside the sector table: the companies of the sub-industry that the fund-flow panel has selected, on pages of
// quote columns.
class CSectorIdxInfo : public CWnd, public SectorSidePart, protected ITickGridOwner {
public:
    DECLARE_DYNCREATE(CSectorIdxInfo)

    CSectorIdxInfo() = default;
    ~CSectorIdxInfo() override;

    CWnd& GetWindow() override { return *this; }
    BOOL CreatePart(CWnd* pane, UINT id) override;
    void Start() override;
    void OnPaneActivate(bool isShown) override;
    void OnSettingsChanged() override;
    void OnFontChange() override;
    void OnColorChange() override;
    void OnMarketChanged() override { OnSourceChanged(); }
    void OnSourceChanged() override;
    void ReloadData() override;
    void OnDataNotify(const DataNotify& notify) override;
    void SelectSymbol(const CString& symbol) override;
    // The key is looked up in the panel's own pool by the grid's selected symbol, and the caller
    // doesn't own it.
    CStockKey* GetSelectedKey() override { return m_pool.GetPoolStockKey(m_grid.GetSelectedSymbol()); }
    void PaintTo(CDC& dc, int scale) override;

protected:
    // ---- What the fund-flow panel does differently
    virtual std::vector<UINT> GetTabTitles() const;
    // The stored type counts from 1 and the tabs from 0, so type 1 is tab 0. StoreTab adds the 1
    // again; both have to change together.
    virtual int GetTab() const { return Settings().GetCSTabType() - 1; }
    virtual void StoreTab(int tab) { Settings().SetCSTabType(tab + 1); }
    virtual SectorPanelPage GetPage() const { return GetConstituentPage(Settings().GetCSTabType()); }
    virtual CSectorModeData::Part GetPart() const; // whose settings it keeps
    virtual std::vector<CString> FindSymbols() const;
    // A hook that does nothing here; the fund-flow panel overrides it.
    virtual void OnSelectionChanged() { }

    CSectorPaneWnd& GetPane() const { return *m_pane; }
    CSectorModeData& Settings() const;

    // ITickGridOwner
    CFontRef* GetGridFont(bool ofDigits) override;
    void ScrollGridTo(int topRow) override { SetTopRow(topRow); }
    void StoreGridSort(const TickGridSort& sort) override;
    bool IsSplitterDragged() override;
    void PassSymbol(const CString& symbol) override { ChooseSymbol(symbol, false); }
    void OpenSymbol(const CString& symbol) override;
    void ShowSymbolMenu(const CString& symbol, CPoint onScreen) override;

    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    // TRUE tells Windows that the background is done, which avoids flicker. OnPaint therefore has
    // to cover the whole client area.
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnTimer(UINT_PTR id);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    void OnTabSelected();
    DECLARE_MESSAGE_MAP()

private:
    void FillTabs();
    void ShowPage(int tab);
    void ChooseSymbol(const CString& symbol, bool opens); // the panes that follow show it too
    void StoreSelection();

    void ReloadRows();
    void Subscribe(const std::vector<CString>& symbols);
    void BuildColumns();
    void RestoreSort();
    void UpdateRow(int row, bool isTrade);
    void UpdateShareDifference(int row, const CQuoteDataItem& before);

    int GetSelectedPosition() const; // -1: there are no rows
    void SetTopRow(int row);
    CSize GetGridSize() const; // without tabs; with the scroll bar
    bool NeedsScrollBar() const;
    void FitColumns();
    void PlaceChildren();

    // GetPane dereferences this without a check, so nothing that needs the settings may run while
    // it is null.
    CSectorPaneWnd* m_pane = nullptr;
    // The panel is still under construction when the grid gets this reference, so the grid may
    // keep it but not call back yet. Members end in reverse order: m_buffer and m_pool are gone
    // before the grid is.
    CSectorIdxInfoGrid m_grid { static_cast<ITickGridOwner&>(*this) };
    CFlatScrollbar m_scrollBar;
    CZuvaroTabCtrl m_tabs;

    CStockkeyPoolMgr m_pool;
    unsigned long m_quoteList = 0;
    std::vector<CString> m_symbols; // by row
    // The inverse of m_symbols, so a change of rows has to update both.
    CStockTable m_rows; // ids to rows
    CQuoteDataBuf m_buffer;
    CQuoteSortState m_textState;
};

// The panel above it: the sub-industries of the selected industry and the money that flows into them.
class CSectorIdxInfoFI : public CSectorIdxInfo {
public:
    DECLARE_DYNCREATE(CSectorIdxInfoFI)

protected:
    std::vector<UINT> GetTabTitles() const override;
    // This stored type already counts from 0, unlike that of the base class, so it needs no shift.
    int GetTab() const override { return Settings().GetFITabType(); }
    void StoreTab(int tab) override { Settings().SetFITabType(tab); }
    SectorPanelPage GetPage() const override { return GetFundFlowPage(Settings().GetFITabType()); }
    // A slot of its own keeps this panel's selection, sorting and scroll position apart from those
    // of the panel below.
    CSectorModeData::Part GetPart() const override { return CSectorModeData::PartFundFlow; }
    std::vector<CString> FindSymbols() const override;
    void OnSelectionChanged() override;
};
