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
#include "panes/quote/QuoteListEditor.h"
#include "panes/quote/QuoteLiveRows.h"
#include "panes/quote/QuoteMenu.h"
#include "panes/quote/QuotePaneSignalDataMgr.h"
#include "panes/quote/QuoteRowTable.h"
#include "panes/quote/QuoteSorter.h"
#include "panes/quote/QuoteTablePane.h"
#include "panes/quote/warrants/WarrantAnalysis.h"

class CPageSplitWnd;
class CQuoteModeData;
class CQuotePrinter;
struct GridNotify;

// A watch list: the rows of one symbol list in a block of grids, under a caption band that switches the list. Without
// settings every operation does nothing.
class CQuotePaneWnd : public CPaneWnd,
                      protected IQuoteTablePane,
                      protected IQuoteListPane,
                      protected IWarrantAnalysisPane {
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
    CStockList* GetListHolder() override { return m_list.get(); }
    bool MatchesSymbol(const CString& symbol) override { return ContainsSymbol(symbol); }
    // What is typed into the conditions of a warrant analysis doesn't begin a symbol.
    bool IsPaneHotKey(const MSG* message) override { return m_warrants && m_warrants->TakesKeysOf(message->hwnd); }
    CString GetDefaultTitle(bool withSymbol) override;
    bool CanEditSettings(bool hasModeData) override { return hasModeData && !IsWarrantAnalysis(); }
    void OnModeDataChanged(CModeData* edited) override;
    void TrimContextMenu(CMenu* menu) override;

    bool IsWarrantAnalysis() const;
    // Takes all but the position in the list, and rebuilds what has changed. False without settings.
    bool ApplySettingsChange(const CQuoteModeData& edited);

    // ---- What a pane outside a page answers in its own way
    CQuoteModeData* GetQuoteModeData() const override; // never kept
    virtual CPageSplitWnd* GetPageSplitObject() const; // while a splitter is dragged
    virtual void OpenSymbolPage(CStockKey* key, CStockList* list);
    CString GetCursorMarkText() override;
    virtual void AnnounceSymbol(const CString& symbol); // to the panes that follow this one
    virtual bool FillListSelector();

    // ---- What it shows
    const CQuoteRowTable& GetRows() const { return m_rows; }
    const CQuoteColumns& GetColumns() const { return m_columns; }
    const CQuoteGridBlock& GetGrids() const { return m_grids; }
    CQuoteListEditor& GetEditor() { return m_editor; }
    std::span<const CQuoteRowEntry> GetScreenRows() const override { return m_grids.GetScreenRows(); }
    bool ContainsSymbol(const CString& symbol) const;
    int GetCaptionHeight() const;

protected:
    enum Timer : UINT_PTR {
        PriceCueTimer = 5,
        FieldCueTimer = 6,
        SignalTimer = 7,
        CycleTimer = 8060,
        TitleLevelTimer = 8061
    };

    // ---- Life, looks and timers (QuotePaneWnd.cpp)
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnTimer(UINT_PTR id);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    void OnGridNotify(UINT code, const GridNotify& notify);
    void ApplyColors();
    bool FitFont(); // true: another is shown now
    void CreateFonts(); // and hands them to selectors and grids
    void StartRefreshTimers(); // starts or stops each as the settings say
    void StartCycleTimer();
    void StartTitleLevelTimer();
    void MarkPageChanged(ChangeLevel level) { MarkDocModified(level, true); }

    // ---- Places and painting (QuotePaneLayout.cpp)
    void OnSize(UINT type, int width, int height);
    // The rows around the screen are subscribed anew when asked for, and whenever the screen holds other rows.
    void Layout(bool subscribes);
    void OnColumnWidthsChanged() override;
    void RelayoutAfterWidthChange();
    void LayoutCaption();
    CRect GetGridAreaRect() const;
    bool IsCaptionShown() const;

    // ---- The list, its columns and the settings (QuotePaneLists.cpp)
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
    void ReloadRows(bool keepsSavedOrder);
    bool ReloadTitleList();
    void ReloadColumnSet(bool resets);
    void OnSettings();
    void ApplyTableChange(const CQuoteModeData& old);
    void ShowChosenList();

    // ---- Live data and the warrants (QuotePaneData.cpp)
    int OnRwDataNotify(const DataNotify& notify) override;
    void OnInfoTableChanged(int table) override;
    void OnMsgData(const RwMsgData& data) override;
    void OnJobStatus(const RwJobStatus& status) override { m_sorter.OnJobStatus(status); }
    LRESULT OnReloadData(WPARAM, LPARAM);
    LRESULT OnSignalReset(WPARAM, LPARAM);
    LRESULT OnLoadProgressEnd(WPARAM reason, LPARAM) { return m_sorter.OnProgressEnd(reason), 0; }
    LRESULT OnServerOrder(WPARAM request, LPARAM);
    int OnSymbolNotify(const DataNotify& notify);
    int OnStructureNotify(const DataNotify& notify);
    void RelayoutAfterExchangeChange();
    void ShowNewRanking();
    void SubscribeVisibleRows() override; // and builds their cells anew
    void RebuildRowBuffer();
    void CreateWarrantAnalysis();
    void ShowWarrants(const CListID& list) override;
    void OnAssumptionsChanged() override;
    void SelectWarrant(int row) override;

    // ---- The cursor and what the user does (QuotePaneInput.cpp)
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handler) override;
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    // Ends every move: the cursor's symbol becomes the active one. May lead to the end of the pane.
    void OnCursorRowChanged(bool announces, bool tellsPageRule);
    void OnKeyDown(UINT key, UINT, UINT);
    void OnSysKeyDown(UINT key, UINT, UINT);
    void OpenCursorSymbol(bool asChart);
    void OnStepSymbol(UINT command);
    void OnUpdateStepSymbol(CCmdUI* command);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnContextMenu(CWnd* window, CPoint point);
    void ShowCellMenu(int row, int field, CPoint screen) override;
    void OnGridsAcross(UINT command);
    void OnUpdateGridsAcross(CCmdUI* command);
    void OnAutoColumnWidth();
    void OnRotate();
    void OnShiftColumns(UINT command);
    void OnSortModeButton();
    void OnEditSymbol();
    void OnUpdateEditSymbol(CCmdUI* command);
    bool AgreesToStopCycling();
    void OnInsertTypedSymbol();
    void ShowEditedList(const std::vector<UINT>& order, int cursorRow) override;
    void ShowCursorSymbol() override;

    // ---- IQuoteTablePane
    bool HasListAndColumns() const override { return m_list && m_columns.GetTitles(); }
    QuoteGridContent GetGridContent() override;
    CStockKey* GetRowKey(int listIndex) override { return m_feed.GetRowKey(listIndex); }
    CStockKey* GetUnderlyingKey(CStockKey* key) override { return m_feed.GetUnderlyingKey(key); }
    int GetCueColorId(int listIndex, int field) override { return m_liveRows.GetCueColorId(listIndex, field); }
    std::optional<QuoteKBar> GetKBar(int listIndex) override { return m_liveRows.GetKBar(listIndex); }
    bool GetSignalMessage(const CString& symbol, CString& text, int& colorId) override
    {
        return m_signals.GetSignalTextAndKind(symbol, text, colorId);
    }
    bool IsSplitterDragged() override { return GetPageSplitObject() != nullptr; }
    HCURSOR GetPageToolCursor() override;
    void PassSymbol(const CString& symbol) override { AnnounceSymbol(symbol); }
    void OpenSymbol(CStockKey* key) override { OpenSymbolPage(key, m_list.get()); }

    // The list, and where the user chooses and edits it
    std::unique_ptr<CStockList> m_list; // the grids read it through this member
    CQuoteListChooser m_listChooser;
    CQuoteCaptionBand m_caption;
    CQuoteListEditor m_editor { *this, *this, m_rows };

    // Its table
    CQuoteRowTable m_rows;
    CQuoteColumns m_columns { *this };
    CQuoteColumnWidths m_widths { *this, *this, m_feed };
    CQuoteGridBlock m_grids { *this, *this, m_rows, m_columns };
    CQuoteFeed m_feed; // of the rows around the screen
    CQuoteLiveRows m_liveRows { *this, m_rows, m_feed, m_grids };
    CQuoteSorter m_sorter { *this, *this, m_rows, m_feed, m_columns, m_grids };
    CQuotePaneSignalDataMgr m_signals;

    CQuoteMenu m_menu { *this, m_columns, m_feed, m_editor, m_sorter };
    std::unique_ptr<CQuotePrinter> m_printer; // of the last print or preview
    std::unique_ptr<CWarrantAnalysis> m_warrants; // while the pane is one

    // Looks
    CColorSet* m_colors = nullptr;
    std::unique_ptr<CFontRef> m_textFont;
    std::unique_ptr<CFontRef> m_digitFont;
    std::unique_ptr<CFontRef> m_captionFont;

    DECLARE_MESSAGE_MAP()
};
