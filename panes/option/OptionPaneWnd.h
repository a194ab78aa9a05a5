/*
 * Holds an option chain together in one window, which owns the feed, the contracts, the page on
 * show and the controls around it. Data runs from m_feed through m_series, which sorts contracts
 * into groups, to m_page, which holds the rows of the chosen group. The table and the other parts
 * reach this state through the private IOptionPane base, so they share one page, one sort order
 * and one set of settings. Because m_page points into m_series, the two have to be renewed
 * together.
 */
#pragma once

#include "libs/controls/ToolTip.h"
#include "pages/Doc.h"
#include "pages/pane/PaneWnd.h"
#include "panes/option/grids/CallPutTable.h"
#include "panes/option/grids/SpreadTable.h"
#include "panes/option/OptionChooser.h"
#include "panes/option/OptionCommands.h"
#include "panes/option/OptionFeed.h"
#include "panes/option/OptionMenu.h"
#include "panes/option/OptionPaneGeometry.h"
#include "panes/option/OptionSideControls.h"
#include "panes/option/OptionStrikeColumn.h"
#include "panes/option/OptionTitleLine.h"
#include "shell/IFrameMgr.h"

// A forward declaration is enough for the unique_ptr below, provided that constructor and
// destructor are defined where the type is complete.
class COptionContracts;
struct GridNotify;

// The option chain of a product: calls on the left, puts on the right and the strikes between them. Without settings
// every operation does nothing.
class COptionPaneWnd : public CPaneWnd, private IOptionPane, private IServerTimeNotify {
public:
    DECLARE_DYNCREATE(COptionPaneWnd)

    COptionPaneWnd();
    // Defined in the source file, which includes OptionContracts.h: deleting m_contracts needs the
    // complete type.
    ~COptionPaneWnd() override;

    // ---- CPaneWnd
    void Initialize() override;
    // Hiding suspends the feed; showing either scrolls back to m_top or carries out a reload that
    // is due.
    void Activate(bool isShown) override;
    void Refresh() override;
    void Draw(CDC* dc) override;
    void Paint(CDC* dc, int scale) override;
    void OnModeDataChanged(CModeData* edited) override;
    CString GetDefaultTitle(bool withSymbol) override;
    bool GetSymbolID(CString& symbol) override;
    bool MatchesSymbol(const CString& symbol) override;
    bool IsPaneHotKey(const MSG*) override { return false; }

    bool SetProduct(const CString& product); // false: it is no option product, or shown already
    // Returns false when the pane has no settings. On a pane that is not initialised the settings
    // are stored and nothing is redrawn.
    bool ApplySettings(const COptionModeData& edited);
    bool ShowsSpreads() const { return m_spreads != nullptr; } // in place of calls and puts

    // ---- IOptionPane
    OptionPage* GetPage() override { return m_page.calls.empty() ? nullptr : &m_page; }
    int GetRowCount() override;
    // Gives -1 without a page, so that callers can tell an empty pane from one that stands at its
    // first row.
    int GetScrollTop() override { return GetPage() ? m_top : -1; }
    int GetVisibleRowCount() override { return m_visibleRows; }
    CQuoteDataBuf* GetRowBuffer(bool isCall) override { return &m_feed.GetBuffer(isCall); }
    const std::vector<int>& GetColumnIDs() override { return m_columns; }
    std::optional<ComputedValue> GetComputedValue(int row, int column) override
    {
        return m_table.GetComputedValue(row, column);
    }

protected:
    enum Timer : UINT_PTR { RotationTimer = 9160 };

    // ---- Life (OptionPaneWnd.cpp)
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnTimer(UINT_PTR id);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM record);
    // The meaning of first and second depends on the code: grid and column for a header click, new
    // width and column after resizing.
    void OnGridNotify(UINT code, const GridNotify& notify);
    void ApplyLooks();
    void RedrawAll();

    CWnd& GetWnd() override { return *this; }
    COptionModeData* GetOptionData() override;
    CColorSet* GetColors() override { return m_colors; }
    // Decides whether a click on a header sorts by a field or selects a contract.
    bool IsTransposed() override;
    CStockkeyPoolMgr& GetContractPool() override { return m_feed.GetContractPool(); }
    CStockkeyPoolMgr& GetSpotPool() override { return m_feed.GetSpotPool(); }
    CString GetFuturesSymbol() override { return m_feed.GetFutures(); }
    OptionSort GetSort() override { return m_sort; }
    CString FindAtTheMoneyStrike() override;
    // Called back by the parts of the pane, which leave it to the pane to keep the first column in
    // the settings.
    void SetFirstColumn(int column) override;
    // Stores the widths of the spread grid or of the table, whichever is on show, and marks the
    // document as modified.
    void SaveColumnWidths() override;
    void PassSymbol(const CString& symbol) override;
    void ShowContracts(const std::vector<CString>& symbols) override { m_feed.Show(symbols); }
    void RebuildSpreads() override;
    void MarkChanged() override { MarkDocModified(ContentChange, true); }

    // ---- Product, month and rows (OptionPaneRows.cpp)
    void ForgetFormerProduct();
    void ReloadSeries(); // the contracts may be others
    void FillGroups();
    void FillFutures(const CString& chosen); // which stays where it is offered
    void BuildPage();
    void ShowRows(); // subscribes what is on the screen
    void SetSort(OptionSort sort);
    void SortRows();
    void ScrollTo(int top, bool isSaved = true);
    void CentreOnAtTheMoney();
    void RestoreScroll();
    void SelectGroup(int group);
    CString GetSelection(); // as the settings keep it
    int FindNearestGroup(double price);
    void ShowFirstContracts(); // in the panes below the table
    bool IsByMonth();
    void OnProductSelected();
    void OnGroupSelected();
    void OnSpreadMonthSelected();
    void OnSideSelected();
    void OnFuturesSelected();

    // ---- Live data (OptionPaneData.cpp)
    int OnRwDataNotify(const DataNotify& notify) override;
    void OnExchangeChanged(int exchange) override;
    void OnExchangeSymbolsChanged(const RwExchSymbolChange& change) override;
    void OnInfoTableChanged(int table) override;
    void OnGroupKindChanged(int groupKind) override;
    void OnGroupChanged(const RwGroupChange& change) override;
    LRESULT OnReloadData(WPARAM, LPARAM);
    void OnServerTimeNotify() override;
    void ReloadWhenShown();
    void OnProductQuote(const char* symbol);
    int OnQuoteNotify(const DataNotify& notify);
    void UpdateAllLines();
    void UpdateDaysLeft();
    bool IsBeforeMarket();

    // ---- Places and columns (OptionPaneLayout.cpp)
    void OnSize(UINT type, int width, int height);
    void Layout();
    void SetLayoutWindows(); // those that the layout needs
    void SetupColumns();
    void OnFitColumns();
    void PlaceControls();
    void PlaceShiftButtons();
    bool AreSpreadsCut(); // wider than the table
    void ArrangeTitle();
    void ArrangeStrikes();
    void ShowTips();
    int GetStrikeWidth(CDC& dc);
    void UpdateScrollBar();
    void StartRotation();

    // ---- Input (OptionPaneInput.cpp)
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnCancelMode();
    void OnContextMenu(CWnd* window, CPoint point);
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handler) override;
    CString GetTitleSymbol(COptionTitleLine::Place place) const;
    const OptionRow* GetRowAt(COptionStrikeColumn::Hit hit);
    void SelectRow(int row, bool isCall, bool isPassedOn = true);
    void ShowContract(const OptionRow& row); // below the table
    void OnSelectRow(UINT command);
    void OnRotate();
    void OnShiftColumns(UINT command);

    // Not owned. ApplyLooks fetches it again after a change of colours, and it can be null.
    CColorSet* m_colors = nullptr;
    COptionFeed m_feed;
    // Owns the contract rows. Building or clearing it destroys them, and with them whatever m_page
    // points to.
    COptionSeries m_series;
    // Its rows are pointers into m_series, apart from the gaps, which it owns itself. Without
    // calls GetPage reports it as null.
    OptionPage m_page;
    // Column IDs by position in the grid. A position from a grid has to be checked against its
    // size before use.
    std::vector<int> m_columns;
    // Working copy of the sort order in the settings. Initialize and ApplySettings load it; a
    // header click changes it and passes it to SetSort.
    OptionSort m_sort;
    // Index into the months or strikes of m_series; -1 stands for no group, and MakePage answers
    // that with an empty page.
    int m_group = -1;
    int m_top = 0;
    int m_visibleRows = 0;
    int m_daysLeft = 0;
    CString m_atTheMoney; // the marked strike
    CRect m_trialLabel; // empty while the market is open
    bool m_isPositioned = false; // the user, or the rotation, has chosen the rows
    bool m_isCentred = false; // around the market, until the user scrolls
    // Makes Activate run Initialize the next time the pane is shown; Initialize clears it.
    bool m_isReloadDue = false;
    // True while a column border is being dragged; the table is told at the same moment.
    bool m_isResizingColumn = false;
    bool m_isSplitterDragged = false;

    OptionPaneGeometry m_geometry;
    COptionTitleLine m_title;
    COptionStrikeColumn m_strikes;
    // Takes a reference to m_feed and so has to be declared after it: members are built in order
    // of declaration and destroyed in reverse.
    COptCallPutTable m_table { *this, m_feed };
    // The pointer doubles as the switch between the two views: ShowsSpreads, resizing and saving
    // of widths all go by whether it is set.
    std::unique_ptr<COptSpreadTable> m_spreads; // in its place
    // Null while the layout has no panes below the table, so each use needs a test.
    std::unique_ptr<COptionContracts> m_contracts;
    COptionChooser m_chooser;
    COptionSideControls m_sideControls;
    CQOToolTip m_toolTip;
    COptionMenu m_menu { *this, *this };

    DECLARE_MESSAGE_MAP()
};
