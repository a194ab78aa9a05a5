#pragma once

#include "libs/controls/FlatScrollbar.h"
#include "libs/controls/IconButton.h"
#include "libs/controls/ToolTip.h"
#include "pages/Doc.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneWnd.h"
#include "panes/quote/QuoteCaptionBand.h"
#include "panes/quote/QuoteColumnWidths.h"
#include "panes/quote/QuoteCues.h"
#include "panes/quote/QuoteFeed.h"
#include "panes/quote/QuoteListSelector.h"
#include "panes/quote/QuotePaging.h"
#include "panes/quote/QuotePaneGeometry.h"
#include "panes/quote/QuotePaneSignalDataMgr.h"
#include "panes/quote/QuoteRowTable.h"
#include "panes/quote/QuoteSorter.h"
#include "panes/quote/QuoteTablePane.h"
#include "panes/quote/warrants/WarrantAnalysis.h"
#include "ui/grid/ShiftArrowButton.h"
#include "ui/quote/QuoteDataBuf.h"
#include "ui/quote/QuoteSortState.h"

class CPageSplitWnd;
class CDialog;
class CQOTitle;
class CQuoteGrid;
class CQuoteModeData;
class CQuotePrinter;
struct CQOSymbolList;
struct GridNotify;

enum QuoteControlId : UINT {
    ID_QUOTE_INSERTTYPED = 6123,
    ID_QUOTE_SHOWTITLE = 7502,
    ID_QUOTE_SHOWHEADER = 7503,
    ID_QUOTE_SHOWUPDOWN = 7505,
    ID_QUOTE_SHOWMARKER = 7506,
    ID_QUOTE_ONEACROSS = 8002,
    ID_QUOTE_FIVEACROSS = 8006,
    ID_QUOTE_AUTOWIDTH = 8007,
    ID_QUOTE_EDITSYMBOLS = 8008,
    ID_QUOTE_SHOWSUBTITLE = 8031,
    ID_QUOTE_SORTWHOLE = 8032,
    ID_QUOTE_SORTSECTIONS = 8033,
    ID_QUOTE_EXPORTALL = 8034,
    ID_QUOTE_EXPORTCURSOR = 8035,
    ID_QUOTE_FIRSTGRID = 8050,
    ID_QUOTE_ROTATE = 8057,
    ID_QUOTE_SCROLLBAR = 8058,
    ID_QUOTE_DELETECOLUMN = 8155,
    ID_QUOTE_SORTMODE = 105000, // its command is the low 16 bits
};

// A watch list: the rows of one symbol list in a block of grids, under a caption band that switches the list. Without
// settings every operation does nothing.
class CQuotePaneWnd : public CPaneWnd, protected IQuoteTablePane, protected IWarrantAnalysisPane {
public:
    DECLARE_DYNCREATE(CQuotePaneWnd)

    CQuotePaneWnd();
    ~CQuotePaneWnd() override;

    // ---- CPaneWnd
    void Initialize() override;
    void Activate(bool isShown) override;
    void Refresh() override;
    void OnOptionChanged(int isLive) override;
    void Draw(CDC* dc) override;
    void Paint(CDC* dc, int scale) override;
    bool GetPrintScale(int& scale) override;
    int GetPrintPageCount(int scale, const CRect& area, bool isPreview, int fontSize) override;
    void PaintAt(CDC* dc, int scale, int page, const CRect& area, int dx, int dy) override;
    bool GetSymbolID(CString& symbol) override;
    CStockList* GetListHolder() override { return m_list; }
    bool MatchesSymbol(const CString& symbol) override { return ContainsSymbol(symbol); }
    // What is typed into the conditions of a warrant analysis doesn't begin a symbol.
    bool IsPaneHotKey(const MSG* message) override { return m_warrants && m_warrants->TakesKeysOf(message->hwnd); }
    CString GetDefaultTitle(bool withSymbol) override;
    bool CanEditSettings(bool hasModeData) override { return hasModeData && !IsWarrantAnalysis(); }
    void OnModeDataChanged(CModeData* edited) override;
    void TrimContextMenu(CMenu* menu) override;

    // Takes all but the position in the list, and rebuilds what has changed. False without settings.
    bool ApplySettingsChange(const CQuoteModeData& edited);

    // ---- What a pane outside a page answers in its own way
    CQuoteModeData* GetQuoteModeData() const override; // never kept
    virtual CPageSplitWnd* GetPageSplitObject() const; // while a splitter is dragged
    virtual void OpenSymbolPage(CStockKey* key, CStockList* list);
    CString GetCursorMarkText() override;
    virtual void AnnounceSymbol(const CString& symbol); // to the panes that follow this one
    virtual CListID* GetBoundListID(CQuoteModeData* settings, bool refreshes);
    virtual bool ReloadTitleList();
    virtual bool FillListSelector();

    // ---- What it shows
    const CQuoteRowTable& GetRows() const { return m_rows; }
    int GetGridCount() const { return static_cast<int>(m_grids.size()); }
    CQuoteGrid* GetGrid(int index) const; // null outside
    QuotePaging GetPaging() const { return GetPaging(m_rowsPerGrid); } // as of the last layout
    int GetRowsPerScreen() const { return m_rowsPerGrid * GetGridCount(); }
    int GetScreenStart() const;
    std::span<const CQuoteRowEntry> GetScreenRows() const override;
    int GetActiveGridForCursor() const; // -1 while the cursor is off screen
    bool ContainsSymbol(const CString& symbol) const;
    // Does a column show it, at any level? With `resetsSort` the sort ends when none does.
    bool IsFieldValid(int field, bool resetsSort = false);
    int GetColumnField(int column) const; // at the present title level; 0 outside
    int GetCaptionHeight(bool isForced = false) const;
    bool NeedsVScroll() const { return GetPaging().NeedsVScroll(); }
    bool NeedsColumnArrows() const;

    // ---- Edits of a user's list at the cursor, not yet saved. False: nothing changed. The pane may end in them.
    bool DoDeleteSymbolInList();
    bool DoMoveSymbol(bool isDown);
    bool DoInsertSymbol(const CString& symbol, bool isBefore); // the cursor goes to it
    bool DoReplaceSymbolInList(const CString& symbol);

protected:
    enum Timer : UINT_PTR {
        PriceCueTimer = 5,
        FieldCueTimer = 6,
        SignalTimer = 7,
        CycleTimer = 8060,
        TitleLevelTimer = 8061
    };

    // ---- Life, settings and timers (QuotePaneWnd.cpp)
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnTimer(UINT_PTR id);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    void OnGridNotify(UINT code, const GridNotify& notify);
    bool CreateSideControls();
    void ApplySettings();
    void ApplyColors();
    void CreateFonts(); // and hands them to selectors and grids
    void UpdateButtonStates();
    void StartRefreshTimers(); // starts or stops each as the settings say
    void StartCycleTimer();
    void StartTitleLevelTimer();
    void SetTitleLevel(int level);
    void MarkPageChanged(ChangeLevel level) { MarkDocModified(level, true); }

    // ---- Edited settings (QuotePaneSettings.cpp)
    void OnSettings();
    void ApplyTableChange(const CQuoteModeData& old);
    void ShowChosenList();
    static bool GroupSelectionDiffers(const CQuoteModeData& a, const CQuoteModeData& b);

    // ---- Grids, columns and their places (QuotePaneLayout.cpp)
    void OnSize(UINT type, int width, int height);
    // The rows around the screen are subscribed anew when asked for, and whenever the screen holds other rows.
    void Layout(bool subscribes);
    void OnColumnWidthsChanged() override;
    void RelayoutAfterWidthChange();
    void LayoutCaption();
    void LayoutSideControls(const QuotePaneGeometry& geometry);
    void ArrangeGrids(const QuotePaneGeometry& geometry);
    QuotePaneGeometry GetGeometry() const;
    CRect GetGridAreaRect() const;
    bool IsCaptionShown() const;
    void CreateGrids(); // as many as the settings ask for; InitNewGrids follows
    void DestroyGrids();
    void InitNewGrids();
    void ConfigureGrids(); // columns from the settings, rows from the table
    void SetupFrozenColumns();
    void ReloadColumnSet(bool resets);
    void UpdateArrowButtons();
    void RedrawGrids();

    // ---- Cursor and scrolling (QuotePaneScroll.cpp)
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    QuotePaging GetPaging(int rowsPerGrid) const;
    void ScrollTo(int screenStart);
    void KeepCursorVisible();
    bool SelectRowInGrid(int row, UINT gridId); // false: no such row
    // Ends every move: the cursor's symbol becomes the active one. May lead to the end of the pane.
    void OnCursorRowChanged(bool announces, bool tellsPageRule);
    bool SyncSelectionToActiveSymbol(); // false: no row has it
    void RestoreActiveSymbol();
    void PushRowsToGrids();
    void SyncGrids(); // first rows, cursor, sort mark and scroll bar
    void SyncGrid(int index);

    // ---- Symbol lists (QuotePaneLists.cpp)
    LRESULT OnQOActiveSymbolListChange(WPARAM list, LPARAM text);
    LRESULT OnQOInitialParam(WPARAM text, LPARAM);
    LRESULT OnQOSDataNotify(WPARAM kind, LPARAM payload);
    void OnCategorySelected() { ChooseList(m_categorySelector); }
    void OnListSelected() { ChooseList(m_listSelector); }
    void ChooseList(CQuoteListSelector& selector);
    void SwitchToList(const CListID& list, const char* caller);
    void OnServiceCommand(const QosCommand& command);
    void OnHoldingsChanged();
    void OnTitleSetsChanged();
    void ReloadChangedList();
    void DoSymbolListChange(bool resetsSort, bool announces);
    bool GetNewStockListData();
    void ReleaseList();
    void ReloadRows(bool keepsSavedOrder);
    bool FillCategorySelector();
    std::vector<QuoteCategory> GetCategories() const;

    // ---- Live data (QuotePaneData.cpp)
    int OnRwDataNotify(const DataNotify& notify) override;
    void OnInfoTableChanged(int table) override;
    LRESULT OnReloadData(WPARAM, LPARAM);
    int OnSymbolNotify(const DataNotify& notify);
    int OnStructureNotify(const DataNotify& notify);
    void RelayoutAfterExchangeChange();
    void ShowNewRanking();
    void SubscribeVisibleRows(); // and builds their cells anew
    void RebuildRowBuffer();
    void RecomputeVisibleRows();
    struct Trades {
        bool isRegular = false;
        bool isOddLot = false;
    };
    void UpdateRow(int row, Trades trades);
    void UpdateRowCues(int row, bool isTrade);
    bool HasKBarChanged(int listIndex, CStockKey& key);
    void ExpirePriceCues();
    void ExpireFieldCues();
    void RepaintFieldsInRow(int row, std::span<const int> fields);
    void RepaintFieldColumns(int field);
    int FindScreenRow(int listIndex) const; // -1 off screen

    // ---- The column of signals (QuotePaneSignals.cpp)
    void StartSignals();
    void ApplySignalSettings();
    void OnMsgData(const RwMsgData& data) override;
    LRESULT OnSignalReset(WPARAM, LPARAM);
    void RepaintMessages(const std::function<bool(const CString& symbol)>& isChanged);
    bool GetSignalMessage(const CString& symbol, CString& text, int& colorId) override;

    // ---- Keys and caption buttons (QuotePaneKeys.cpp)
    void OnKeyDown(UINT key, UINT, UINT);
    void OnSysKeyDown(UINT key, UINT, UINT);
    void MoveCursorByKey(UINT key);
    void OpenCursorSymbol(bool asChart);
    void OnStepSymbol(UINT command);
    void OnUpdateStepSymbol(CCmdUI* command);
    void OnLButtonDown(UINT flags, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    CQOSymbolList* FindEditableList() const; // the stored list behind the rows, where the user may change it
    void EditWholeList();

    // ---- Editing the list (QuotePaneEdit.cpp)
    bool IsUserListShown() const;
    void OnEditSymbol();
    void OnUpdateEditSymbol(CCmdUI* command);
    bool AgreesToStopCycling();
    void OnInsertTypedSymbol();
    void OnAddToLists();
    void SaveAndAnnounceList(const char* caller);
    bool RefuseListedSymbol(const CString& symbol);
    void ShowEditedList(const std::vector<UINT>& order, int cursorRow); // `order`: the position of each row
    void ShowCursorRow();

    // ---- Menus (QuotePaneMenus.cpp)
    void OnContextMenu(CWnd* window, CPoint point);
    void ShowBodyMenu(CPoint point);
    void ShowHeaderMenu(int column, CPoint point);
    void ShowCellMenu(int row, int field, CPoint screen) override;
    std::unique_ptr<CMenu> BuildCellMenu(CStockKey& key) const;
    UINT TrackMenu(CMenu& menu, UINT flags, CPoint point); // 0 too when the pane has ended meanwhile

    // ---- Commands (QuotePaneCommands.cpp)
    void OnSwitch(UINT command);
    void OnUpdateSwitch(CCmdUI* command);
    void OnFontSize(UINT command);
    void OnGridsAcross(UINT command);
    void OnUpdateGridsAcross(CCmdUI* command);
    void OnAutoColumnWidth();
    void OnRotate();
    void OnShiftColumns(UINT command);
    std::unique_ptr<CQOTitle> CopyColumnSet() const; // null when it is gone
    void InsertColumn(int after, int field);
    void DeleteColumn(int column);
    void SaveColumnSet(CQOTitle& set, const CString& fields);
    void OnExport(UINT command);
    bool IsWarrantAnalysis() const;
    void OnUpdateCopy(CCmdUI* command);

    // ---- Showing and sharing the sorter's order (QuotePaneSort.cpp)
    void OnHeaderClicked(int column);
    void OnJobStatus(const RwJobStatus& status) override { m_sorter.OnJobStatus(status); }
    LRESULT OnLoadProgressEnd(WPARAM reason, LPARAM);
    void OnRowsSorted() override;
    void FollowServerSort();
    LRESULT OnServerOrder(WPARAM request, LPARAM);
    void ShowRowOrder();
    void RestoreSortState(bool keepsSavedOrder);
    void OnSortMode(UINT command);
    void OnUpdateSortMode(CCmdUI* command);
    void OnSortModeButton();
    void SetPartialSort(bool isPartial);
    void ShareSortedOrder();
    void HandleSpecialSymbolListChange(const CString& text);

    // ---- Warrant analysis (QuotePaneWarrants.cpp)
    void CreateWarrantAnalysis();
    WarrantPlaces GetWarrantPlaces(const CRect& area) const;
    int FindScreenRow(const CString& symbol) const; // -1 off screen
    void ShowWarrants(const CListID& list) override;
    void OnAssumptionsChanged() override;
    void SelectWarrant(const CString& symbol) override;
    void ShowWarrantMenu(const CString& symbol, CPoint onScreen) override;

    // ---- Painting (QuotePanePaint.cpp)
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void DrawPaneBackground(CDC& dc);

    // ---- IQuoteTablePane
    bool HasListAndColumns() const override { return m_list && m_titles; }
    QuoteGridContent GetGridContent() override;
    CStockKey* GetRowKey(int listIndex) override { return m_feed.GetRowKey(listIndex); }
    CStockKey* GetUnderlyingKey(CStockKey* key) override { return m_feed.GetUnderlyingKey(key); }
    int GetCueColorId(int listIndex, int field) override;
    std::optional<QuoteKBar> GetKBar(int listIndex) override;
    bool IsSplitterDragged() override { return GetPageSplitObject() != nullptr; }
    HCURSOR GetPageToolCursor() override;
    void PassSymbol(const CString& symbol) override { AnnounceSymbol(symbol); }
    void OpenSymbol(CStockKey* key) override { OpenSymbolPage(key, m_list); }

    // What it shows
    CStockList* m_list = nullptr; // counted; the grids read it through this member
    std::unique_ptr<CTitleList> m_titles;
    CQuoteRowTable m_rows;
    int m_titleLevel = 0;
    std::vector<int> m_columnFields; // at that level
    int m_frozenColumns = 2;
    CDialog* m_editDlg = nullptr; // while it runs; it works on this pane and ends with it
    CString m_menuSymbol; // while a command of its symbol menu runs
    bool m_passesListToBars = false; // while one of its categories has no lists

    // Live data of the rows around the screen
    CQuoteFeed m_feed;
    CQuoteDataBuf m_buffer;
    CQuoteSortState m_textState;
    std::vector<int> m_changedFields; // of the row in hand; kept for its memory
    CQuoteCues m_priceCues; // behind the symbol's labels
    CQuoteCues m_fieldCues; // behind its price
    std::unordered_map<int, QuoteKBar> m_kBars; // by list index
    bool m_showsKBars = false;

    CQuotePaneSignalDataMgr m_signals;

    CQuoteSorter m_sorter { *this, *this, m_rows, m_feed };
    CQuoteColumnWidths m_widths { *this, *this, m_feed };
    std::unique_ptr<CQuotePrinter> m_printer; // of the last print or preview
    std::unique_ptr<CWarrantAnalysis> m_warrants; // while the pane is one

    // Looks
    CColorSet* m_colors = nullptr;
    std::unique_ptr<CFontRef> m_textFont;
    std::unique_ptr<CFontRef> m_digitFont;
    std::unique_ptr<CFontRef> m_captionFont;
    int m_rowsPerGrid = 0;
    bool m_isResizingColumn = false; // timers wait meanwhile
    bool m_isMenuOpen = false; // paging waits meanwhile

    // Children
    std::vector<std::unique_ptr<CQuoteGrid>> m_grids;
    CQuoteListSelector m_categorySelector; // each item is the first list of its category
    CQuoteListSelector m_listSelector;
    CQuoteCaptionBand m_caption;
    CFlatScrollbar m_scrollBar;
    CShiftArrowButton m_leftArrow { false };
    CShiftArrowButton m_rightArrow { true };
    CQOTwoStateBtn m_rotateButton;
    CQOTwoStateBtn m_sortModeButton;
    CQOToolTip m_toolTip;

    DECLARE_MESSAGE_MAP()
};
