#pragma once

#include "pages/Doc.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneWnd.h"
#include "panes/quote/QuoteCaptionBand.h"
#include "panes/quote/QuoteColumns.h"
#include "panes/quote/QuoteColumnWidths.h"
#include "panes/quote/QuoteCommands.h"
#include "panes/quote/QuoteFeed.h"
#include "panes/quote/QuoteGridBlock.h"
#include "panes/quote/QuoteListChooser.h"
#include "panes/quote/QuoteLiveRows.h"
#include "panes/quote/QuotePaneSignalDataMgr.h"
#include "panes/quote/QuoteRowTable.h"
#include "panes/quote/QuoteSideControls.h"
#include "panes/quote/QuoteSorter.h"
#include "panes/quote/QuoteTablePane.h"
#include "panes/quote/warrants/WarrantAnalysis.h"

class CPageSplitWnd;
class CDialog;
class CQuoteModeData;
class CQuotePrinter;
struct CQOSymbolList;
struct GridNotify;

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
    virtual bool ReloadTitleList();
    virtual bool FillListSelector();

    // ---- What it shows
    const CQuoteRowTable& GetRows() const { return m_rows; }
    int GetGridCount() const { return m_grids.GetCount(); }
    CQuoteGrid* GetGrid(int index) const { return m_grids.GetGrid(index); } // null outside
    QuotePaging GetPaging() const { return m_grids.GetPaging(); } // as of the last layout
    int GetRowsPerScreen() const { return GetPaging().GetRowsPerScreen(); }
    int GetScreenStart() const { return m_grids.GetScreenStart(); }
    std::span<const CQuoteRowEntry> GetScreenRows() const override { return m_grids.GetScreenRows(); }
    int GetActiveGridForCursor() const { return m_grids.GetGridOfCursor(); } // -1 while the cursor is off screen
    bool ContainsSymbol(const CString& symbol) const;
    int GetColumnField(int column) const { return m_columns.GetField(column); } // at the present title level; 0 outside
    int GetCaptionHeight() const;
    bool NeedsVScroll() const { return GetPaging().NeedsVScroll(); }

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
    void ApplySettings();
    void ApplyColors();
    void CreateFonts(); // and hands them to selectors and grids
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
    QuotePaneGeometry GetGeometry() const { return m_grids.GetGeometry(GetGridAreaRect()); }
    CRect GetGridAreaRect() const;
    bool IsCaptionShown() const;
    void ConfigureGrids(); // columns from the settings, rows from the table
    void ReloadColumnSet(bool resets);
    bool IsSortShown(); // at any title level; else the sort ends

    // ---- Cursor and scrolling (QuotePaneScroll.cpp)
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    void ScrollTo(int screenStart);
    void KeepCursorVisible();
    bool SelectRowInGrid(int row, UINT gridId); // false: no such row
    // Ends every move: the cursor's symbol becomes the active one. May lead to the end of the pane.
    void OnCursorRowChanged(bool announces, bool tellsPageRule);
    bool SyncSelectionToActiveSymbol(); // false: no row has it
    void RestoreActiveSymbol();
    void SyncGrids(); // first rows, cursor, sort mark and scroll bar

    // ---- Symbol lists (QuotePaneLists.cpp)
    LRESULT OnQOActiveSymbolListChange(WPARAM list, LPARAM text);
    LRESULT OnQOInitialParam(WPARAM text, LPARAM);
    LRESULT OnQOSDataNotify(WPARAM kind, LPARAM payload);
    void OnCategorySelected() { ChooseList(m_listChooser.GetChosenCategory()); }
    void OnListSelected() { ChooseList(m_listChooser.GetChosenList()); }
    void ChooseList(std::optional<CListID> list);
    void SwitchToList(const CListID& list, const char* caller);
    void OnServiceCommand(const QosCommand& command);
    void OnHoldingsChanged();
    void OnTitleSetsChanged();
    void ReloadChangedList();
    void DoSymbolListChange(bool resetsSort, bool announces);
    bool GetNewStockListData();
    void ReleaseList();
    void ReloadRows(bool keepsSavedOrder);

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
    void DeleteColumn(int column);
    void WarnUnlessSaved(bool areColumnsSaved);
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
    bool HasListAndColumns() const override { return m_list && m_columns.GetTitles(); }
    QuoteGridContent GetGridContent() override;
    CStockKey* GetRowKey(int listIndex) override { return m_feed.GetRowKey(listIndex); }
    CStockKey* GetUnderlyingKey(CStockKey* key) override { return m_feed.GetUnderlyingKey(key); }
    int GetCueColorId(int listIndex, int field) override { return m_liveRows.GetCueColorId(listIndex, field); }
    std::optional<QuoteKBar> GetKBar(int listIndex) override { return m_liveRows.GetKBar(listIndex); }
    bool IsSplitterDragged() override { return GetPageSplitObject() != nullptr; }
    HCURSOR GetPageToolCursor() override;
    void PassSymbol(const CString& symbol) override { AnnounceSymbol(symbol); }
    void OpenSymbol(CStockKey* key) override { OpenSymbolPage(key, m_list); }

    // What it shows
    CStockList* m_list = nullptr; // counted; the grids read it through this member
    CQuoteRowTable m_rows;
    CQuoteColumns m_columns { *this };
    CQuoteGridBlock m_grids { *this, *this, m_rows, m_columns };
    CDialog* m_editDlg = nullptr; // while it runs; it works on this pane and ends with it
    CString m_menuSymbol; // while a command of its symbol menu runs

    CQuoteFeed m_feed; // of the rows around the screen
    CQuoteLiveRows m_liveRows { *this, m_rows, m_feed, m_grids };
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
    bool m_isMenuOpen = false; // paging waits meanwhile

    // Children
    CQuoteListChooser m_listChooser;
    CQuoteCaptionBand m_caption;
    CQuoteSideControls m_sideControls;

    DECLARE_MESSAGE_MAP()
};
