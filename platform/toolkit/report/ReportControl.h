#pragma once

#include "platform/ctl/seenplaces.h"
#include "platform/toolkit/core/ToolTipContext.h"
#include "platform/toolkit/report/Header.h"
#include "platform/toolkit/report/InplaceEdit.h"
#include "platform/toolkit/report/Page.h"
#include "platform/toolkit/report/ReportPaintManager.h"
#include "platform/toolkit/report/Rows.h"
#include "platform/toolkit/report/SelectedRows.h"

// A grid of records: sorted, grouped, with child rows, links, check boxes and editing. In virtual mode one record
// stands for all rows; then only what is seen costs time and memory.
class CXTPReportControl : public CWnd {
public:
    DECLARE_DYNCREATE(CXTPReportControl)

    CXTPReportControl();
    ~CXTPReportControl() override;

    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    // ---- Content
    CXTPReportRecord* AddRecord(CXTPReportRecord* record) { return m_records.Add(record); }
    CXTPReportRecords* GetRecords() { return &m_records; }
    CXTPReportColumns* GetColumns() { return &m_columns; }
    CXTPReportColumn* AddColumn(CXTPReportColumn* column) { return m_columns.Add(column); }
    CXTPReportRows* GetRows() { return &m_rows; }
    const CXTPReportRows* GetRows() const { return &m_rows; }
    // Filters, sorts and groups the records and builds the rows anew.
    virtual void Populate();
    // No records but rows of this one, which belongs to the grid from then on. Null and 0: back to records.
    virtual void SetVirtualMode(CXTPReportRecord* record, int count);
    BOOL IsVirtualMode() const { return m_virtualRecord != nullptr; }
    CXTPReportRecord* GetVirtualRecord() const { return m_virtualRecord.get(); }

    void RedrawControl();
    void RedrawRow(int index);
    // Between them nothing is drawn and nothing laid out.
    void BeginUpdate() { ++m_updateDepth; }
    void EndUpdate();

    // ---- Place
    CXTPReportRow* HitTest(CPoint point); // null outside the rows
    int GetTopRowIndex() const { return m_page.GetTopRow(); }
    void SetTopRow(int index);
    void EnsureVisible(CXTPReportRow* row);
    void EnsureVisible(int index);
    int GetPageRows() const { return std::max(1, m_page.GetFullRows()); } // that fit as a whole
    const CRect& GetReportRectangle() const { return m_page.GetArea(); }
    const CRect& GetHeaderRectangle() const { return m_headerRect; }
    const CRect& GetFooterRectangle() const { return m_footerRect; }
    // Widths, rectangles and scroll bars for the present size.
    void AdjustLayout();

    // ---- Selection and focus
    CXTPReportSelectedRows* GetSelectedRows() { return &m_selected; }
    CXTPReportRow* GetFocusedRow() const { return m_rows.GetAt(m_focusedRow); }
    void SetFocusedRow(CXTPReportRow* row) { SetFocusedRow(row ? row->GetIndex() : -1); }
    void SetFocusedRow(int index, bool selects = true);
    CXTPReportColumn* GetFocusedColumn() const
    {
        return m_columns.IndexOf(m_focusedColumn) < 0 ? nullptr : m_focusedColumn;
    }
    void SelectRows(int first, int last, bool isSelected = true);

    void ExpandAll();

    // ---- Parts
    CXTPReportPaintManager* GetPaintManager() const { return m_paintManager.get(); }
    void SetPaintManager(CXTPReportPaintManager* manager); // owned
    CXTPReportHeader* GetReportHeader() const { return m_header.get(); }
    void SetReportHeader(CXTPReportHeader* header); // owned
    CXTPImageManager* GetImageManager() const;
    void SetImageManager(CXTPImageManager* images);
    CXTPToolTipContext* GetToolTipContext() { return &m_toolTips; }

    // ---- Settings
    void ShowHeader(BOOL show = TRUE);
    // A strip below the rows, for the program's own windows.
    void ShowFooter(BOOL show = TRUE);
    void SetSingleSelection(BOOL on) { m_isSingleSelection = on; }
    void AllowEdit(BOOL on) { m_allowsEdit = on; }
    void SetGridStyle(BOOL isVertical, int style); // xtpReportGrid*
    int GetGridStyle(BOOL isVertical) const { return isVertical ? m_verticalGrid : m_horizontalGrid; }
    void EnablePreviewMode(BOOL on, int maximumLines = 2);
    BOOL IsPreviewMode() const { return m_isPreviewMode; }
    // Off: columns that size themselves shrink to fit.
    void ShowHorizontalScrollBar(BOOL on);
    // The user may drag the selected rows to another place.
    void EnableRowDrag(BOOL on) { m_allowsRowDrag = on; }
    void EnableToolTips(BOOL on = TRUE) { CWnd::EnableToolTips(on); }

    // ---- Editing
    BOOL EditItem(CXTPReportRow* row, CXTPReportColumn* column);
    CXTPReportInplaceEditor* GetEditor() { return &m_editor; }

    // ---- Overridden by others
    virtual CXTPReportRow* CreateRow() { return new CXTPReportRow; }
    virtual void OnDraw(CDC* dc);
    // The width that the cell of this column wants, when it is more than `width`.
    virtual void CalcMaxItemWidth(CXTPReportColumn* column, CXTPReportRecord* record, int& width);
    // Just before a cell is drawn, hit or asked for its tip.
    virtual void OnPrepareCell(XTP_REPORTRECORDITEM_DRAWARGS* args) { }
    // What a row is known by, wherever it moves and whenever it is made anew. Empty: by its record, or else its place.
    virtual CString GetRowName(int row) const { return {}; }
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL PreCreateWindow(CREATESTRUCT& create) override;

    // For rows, items and headers.
    LRESULT NotifyItem(UINT code, XTP_NM_REPORTRECORDITEM& notification);
    LRESULT NotifyItem(UINT code, CXTPReportRow* row, CXTPReportRecordItem* item, CXTPReportColumn* column,
        CPoint point = {}, int hyperlink = -1);
    void NotifyItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS& args, XTP_REPORTRECORDITEM_METRICS& metrics);
    CRect FindRowRect(int index) const { return m_page.GetRect(index); } // empty while out of sight
    CXTPReportColumn* GetTreeColumn() const; // null: there is no tree
    void OnRowsFolded(); // or opened
    // After the user changed the sort order: sorts, in virtual mode leaves that to the owner, and tells it.
    virtual void ApplySortOrder(CXTPReportColumn* column);

protected:
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnPaint();
    LRESULT OnPrintClient(WPARAM wParam, LPARAM lParam);
    BOOL OnEraseBkgnd(CDC* dc) { return TRUE; }
    void OnSize(UINT type, int width, int height);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnRButtonDown(UINT flags, CPoint point);
    void OnRButtonUp(UINT flags, CPoint point);
    void OnRButtonDblClk(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnCancelMode();
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hit, UINT message);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    void OnKeyDown(UINT key, UINT repeat, UINT flags);
    void OnSetFocus(CWnd* old);
    void OnKillFocus(CWnd* next);
    void OnEnable(BOOL isEnabled);
    UINT OnGetDlgCode();
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    DECLARE_MESSAGE_MAP()

private:
    struct Cell {
        CXTPReportRow* row = nullptr;
        CXTPReportRecordItem* item = nullptr;
        CXTPReportColumn* column = nullptr;
        CRect rect;
        int hyperlink = -1;
    };
    // What handlers delete lives on until the outermost of them returned.
    struct Graveyard {
        int depth = 0;
        std::vector<std::unique_ptr<CObject>> objects;
    };
    class Dispatch {
    public:
        explicit Dispatch(CXTPReportControl& control)
            : m_graveyard(control.m_graveyard)
        {
            ++m_graveyard->depth;
        }
        ~Dispatch();

    private:
        std::shared_ptr<Graveyard> m_graveyard;
    };
    void Retire(std::unique_ptr<CObject> object);
    void Retire(CXTPReportRows::OldRows rows);
    friend class CXTPReportInplaceEditor;
    friend class CXTPReportRecords;

    Cell FindCell(CPoint point);
    bool IsPressed(const Cell& cell) const
    {
        return cell.row && cell.row->GetIndex() == m_press.row && cell.column == m_press.column;
    }
    int FindNamedRow(const CString& name, int last) const; // that stood there last; -1: it has gone
    bool IsMeant(CPoint point); // whether the user has aimed at what stands there
    Cell FindPressedCell(CPoint& point);
    SeenPlaces::Places ListRowPlaces() const; // those with names
    SeenPlaces::Places ListColumnPlaces() const;
    void NoteRowsSeen(bool isMovedByUser) { m_seenRows.Show(ListRowPlaces(), isMovedByUser); }
    void NoteColumnsSeen(bool isMovedByUser) { m_seenColumns.Show(ListColumnPlaces(), isMovedByUser); }
    void ClickCell(const Cell& cell, CPoint point, UINT flags);
    void SelectByClick(int index, UINT flags);
    bool ToggleCheck(const Cell& cell, CPoint point);
    bool ToggleExpansion(const Cell& cell, CPoint point);
    void MoveFocus(int index, bool extends);
    void ScrollColumnsTo(int x);
    void LayOutOnce();
    CXTPReportPage::HeightOf HeightOfRows(CDC& dc);
    int FindLastTopRow(CDC& dc);
    void UpdateScrollBars(int lastTopRow);
    void DropRows();
    void OnRowsChanged();
    void TrackRowDrag(CPoint point);
    void DropDraggedRows();
    void DrawRows(CDC* dc, const CRect& clip);
    void ForgetUnseenVirtualRows();

    CXTPReportRecords m_records { this };
    CXTPReportColumns m_columns { this };
    CXTPReportRows m_rows { this };
    CXTPReportSelectedRows m_selected { this };
    std::unique_ptr<CXTPReportRecord> m_virtualRecord;
    std::unique_ptr<CXTPReportPaintManager> m_paintManager;
    std::unique_ptr<CXTPReportHeader> m_header;
    CXTPReportInplaceEditor m_editor { this };
    CXTPToolTipContext m_toolTips;
    CXTPImageManager* m_images = nullptr;

    std::shared_ptr<Graveyard> m_graveyard = std::make_shared<Graveyard>();
    int m_generation = 0; // of the rows
    int m_updateDepth = 0;
    bool m_isLayingOut = false;
    bool m_needsLayout = false;

    CRect m_headerRect;
    CRect m_footerRect;
    CXTPReportPage m_page;
    int m_scrollX = 0;
    int m_columnsWidth = 0;

    int m_focusedRow = -1;
    int m_selectionAnchor = -1;
    CXTPReportColumn* m_focusedColumn = nullptr;
    struct Press {
        int row = -1; // follows its record or name
        CXTPReportColumn* column = nullptr;
        CRect cell; // as the user saw it
        CPoint point; // in the cell
        int hyperlink = -1;
        bool isHeld = false;
        CString name; // of the row
        CPoint pointer;
    };
    Press m_press; // the last one
    int m_hastyAt = -1; // by CountMouseMoves: he pressed again before the last press had led to anything
    SeenPlaces m_seenRows;
    SeenPlaces m_seenColumns;
    int m_dropRow = -1;
    bool m_isDraggingRows = false;
    bool m_narrowsOnRelease = false; // a press on one of several selected rows may begin a drag
    bool m_isTrackingMouse = false;

    BOOL m_showsHeader = TRUE;
    BOOL m_showsFooter = FALSE;
    BOOL m_isSingleSelection = FALSE;
    BOOL m_allowsEdit = FALSE;
    BOOL m_isPreviewMode = FALSE;
    BOOL m_hasHorizontalScroll = TRUE;
    BOOL m_allowsRowDrag = FALSE;
    int m_horizontalGrid = xtpReportGridSolid;
    int m_verticalGrid = xtpReportGridSolid;
};
