#pragma once

#include "alerts/monitor/alertgrid/AlertCells.h"
#include "alerts/monitor/MonitorView.h"
#include "libs/alerts/SymbolAlertData.h"
#include "libs/controls/TabCtrl.h"
#include "libs/controls/ToolTip.h"
#include "ui/grid/GridLook.h"
#include "ui/grid/StreamGrid.h"

#include <mutex>

// The day's alerts: all of them, or the last one of each symbol. They come on the data centre's thread and wait for the
// next look at them.
class CAlertGrid : public CStreamGrid<AlertHit>,
                   public IAlertView,
                   public IRTMonitorFilterEvent,
                   private IWVSymbolAlertDataEvent {
public:
    DECLARE_DYNCREATE(CAlertGrid)

    ~CAlertGrid() override;

    bool Create(RIRPaneWnd& pane) override;
    void Layout(const CRect& client, const CRect& title) override;
    void ApplyFieldSettings() override;
    void OnColorChange() override;
    void DrawTitle(CDC& dc, const CRect& title, CFontRef& font) override;
    void SetShown(bool isShown) override;
    std::vector<CString> GetSymbols() const override;
    void OnQuoteNotify(const DataNotify& notify) override;
    void OnLoginNotify(WPARAM kind, LPARAM payload) override;

    CGrid& GetGrid() override { return *this; }
    int GetRowCount() const override;
    int GetArrivedCount() const override;
    void SetFirstRow(int row) override;
    void SetOrder(int order) override;
    void OnTabChange() override;
    void FitColumn(int column) override;
    void SortBy(int column) override;
    bool ChooseSources() override;
    void DrawSourceLabel(CDC& dc, const CRect& rect, CFontRef& font, bool isHot) override;

    void OnFilterChanged(int kind, CString text) override;

    int GetTextHeight() const override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

protected:
    void DrawBackground(CDC* dc, const CRect& clip) override;
    void DrawHeaderCell(int column, const CRect& cell, CDC* dc) override;
    void DrawGridRow(int row, const CRect& rowRect, CDC* dc) override;
    void DrawGridCell(int row, int column, const CRect& cell, CDC* dc) override;

private:
    // On the data centre's thread
    int OnAlertHit(AlertHit hit) override;
    int OnHistoryHits(int request, const AlertHits& hits) override { return BeginAnew(hits); }
    int OnRebuild(const AlertHits& hits) override { return BeginAnew(hits); }
    int OnReset() override { return BeginAnew({}); }
    int BeginAnew(const AlertHits& hits);

    bool CreateControls();
    void Attach();
    void ColorControls();
    void TakeHits();
    bool Accepts(const WVSymbolAlertCenterDataItem& hit) const;

    bool IsBySymbol() const;
    bool ShowsMarks() const;
    int GetTab() const;
    AlertHit GetItem(int visibleRow) const override;
    CFontRef* GetFont(bool forText) const;
    const MatchSymbol& GetSymbol(const CString& id) const;
    AlertCellMaker GetCells(const WVSymbolAlertCenterDataItem& hit) const;

    void SetUpColumns();
    int MeasureColumn(int column) const; // its title and the rows that show
    bool WidenColumns(); // true: one was too narrow
    void ApplySorting();
    void ShowRowsAnew();

    struct TextHit {
        AlertHit hit;
        GridCell cell;
        int field = 0;
    };
    std::optional<TextHit> HitText(CPoint point) const; // of a symbol or an alert's name
    void SetHot(std::optional<std::pair<int, int>> cell);
    void TellMarks(CPoint point, bool isClick) const;

    void OnTimer(UINT_PTR id);
    void OnPaint();
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnContextMenu(CWnd* window, CPoint screen);
    BOOL OnToolTipText(UINT id, NMHDR* header, LRESULT* result);

    RIRPaneWnd* m_pane = nullptr;
    CQOTwoStateTextBtn m_timeButton, m_symbolButton;
    CRTMonitorFilterWnd m_filter;
    CQOTabCtrl m_tabs;
    CQOToolTip m_toolTip;

    mutable AlertStore m_store { [this](auto& symbol) { return GetSymbol(symbol).GetLabel(GetNameField()); } };
    int GetNameField() const;
    std::vector<CString> m_sources; // whose alerts are shown
    mutable std::map<CString, MatchSymbol> m_symbols;
    GridAlertMarks m_marks;
    int m_firstRow = 0;
    int m_clickedField = 0; // by which the rows were sorted last
    bool m_isShown = true;
    bool m_isAttached = false; // to the data centre
    std::optional<std::pair<int, int>> m_hot; // row and column
    std::optional<TextHit> m_pressed; // by the first click of two, after which the rows may move
    CString m_tipText;

    struct Incoming {
        AlertHits hits;
        bool isAnew = false; // they replace all before
    };
    std::mutex m_lock;
    Incoming m_incoming;
    bool m_awaitsHistory = true;
    int m_lastSequence = 0; // what the history holds may be told once more

    DECLARE_MESSAGE_MAP()
};
