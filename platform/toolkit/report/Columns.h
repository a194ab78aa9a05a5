#pragma once

#include "platform/toolkit/report/ReportDefs.h"

class CXTPReportRecordItemEditOptions;

// Shows the items of one index. Its alignment has the DT_ bits.
class CXTPReportColumn : public CObject {
public:
    DECLARE_DYNCREATE(CXTPReportColumn)

    CXTPReportColumn();
    CXTPReportColumn(int itemIndex, const CString& caption, int width, BOOL isAutoSize = TRUE, int icon = -1,
        BOOL isSortable = TRUE, BOOL isVisible = TRUE);
    ~CXTPReportColumn() override;

    int GetItemIndex() const { return m_itemIndex; }
    void SetItemIndex(int itemIndex) { m_itemIndex = itemIndex; }
    int GetIndex() const; // the position among all columns; -1 without a grid
    CXTPReportColumns* GetColumns() const { return m_columns; }
    CXTPReportControl* GetControl() const;

    const CString& GetCaption() const { return m_caption; }
    void SetCaption(const CString& caption);
    const CString& GetTooltip() const { return m_tooltip; }
    void SetTooltip(const CString& text) { m_tooltip = text; }
    int GetIconID() const { return m_icon; } // in the image manager; -1: none
    void SetIconID(int icon);

    // What it takes now; auto-size columns share what the others leave.
    int GetWidth() const { return m_width; }
    void SetWidth(int width);
    int GetWantedWidth() const { return m_wantedWidth; }
    int GetMinWidth() const { return m_minimumWidth; }
    void SetMaxWidth(int width) { m_maximumWidth = width; } // 0: free
    BOOL IsAutoSize() const { return m_isAutoSize; }
    void SetAutoSize(BOOL on) { m_isAutoSize = on; }

    BOOL IsSortable() const { return m_isSortable; }
    void SetSortable(BOOL on) { m_isSortable = on; }
    BOOL IsResizable() const { return m_isResizable; }
    void SetResizable(BOOL on) { m_isResizable = on; }
    BOOL IsDraggable() const { return m_isDraggable; }
    void SetDraggable(BOOL on) { m_isDraggable = on; }
    BOOL IsEditable() const { return m_isEditable; }
    void SetEditable(BOOL on) { m_isEditable = on; }
    BOOL IsVisible() const { return m_isVisible; }
    void SetVisible(BOOL on);

    int GetAlignment() const { return m_alignment; }
    void SetAlignment(int alignment) { m_alignment = alignment; }
    int GetHeaderAlignment() const { return m_headerAlignment < 0 ? m_alignment : m_headerAlignment; }

    // 1 ascending, -1 descending, 0 not sorted by it.
    int GetSortOrder() const;

    // In the header, client coordinates.
    const CRect& GetRect() const { return m_rect; }
    void SetRect(const CRect& rect) { m_rect = rect; }

    // For all its items without their own.
    CXTPReportRecordItemEditOptions* GetEditOptions();
    bool HasEditOptions() const { return m_editOptions != nullptr; }

private:
    friend class CXTPReportColumns;

    CXTPReportColumns* m_columns = nullptr;
    std::unique_ptr<CXTPReportRecordItemEditOptions> m_editOptions;
    CString m_caption;
    CString m_tooltip;
    CRect m_rect;
    int m_itemIndex = 0;
    int m_icon = -1;
    int m_width = 100;
    int m_wantedWidth = 100;
    int m_minimumWidth = 12;
    int m_maximumWidth = 0;
    int m_alignment = 0;
    int m_headerAlignment = -1;
    BOOL m_isAutoSize = TRUE;
    BOOL m_isSortable = TRUE;
    BOOL m_isResizable = TRUE;
    BOOL m_isDraggable = TRUE;
    BOOL m_isEditable = TRUE;
    BOOL m_isVisible = TRUE;
};

struct CXTPReportSortKey {
    CXTPReportColumn* column = nullptr;
    BOOL isAscending = TRUE;
};

// The columns in the order shown, and which of them sort and group.
class CXTPReportColumns : public CObject {
public:
    DECLARE_DYNAMIC(CXTPReportColumns)

    explicit CXTPReportColumns(CXTPReportControl* control)
        : m_control(control)
    {
    }

    CXTPReportControl* GetControl() const { return m_control; }
    CXTPReportColumn* Add(CXTPReportColumn* column); // which belongs to the grid from then on
    void Remove(CXTPReportColumn* column);
    void Clear();

    int GetCount() const { return static_cast<int>(m_columns.size()); }
    CXTPReportColumn* GetAt(int index) const; // null outside
    CXTPReportColumn* Find(int itemIndex) const;
    int IndexOf(const CXTPReportColumn* column) const;
    int GetVisibleColumnsCount() const;
    CXTPReportColumn* GetVisibleAt(int index) const;
    // Moves the column of that item index to the position.
    void ChangeColumnOrder(int position, int itemIndex);

    const std::vector<CXTPReportSortKey>& GetSortOrder() const { return m_sortOrder; }
    // Null: the order in which the records were added.
    void SetSortColumn(CXTPReportColumn* column, BOOL isAscending = TRUE);
    void AddSortColumn(CXTPReportColumn* column, BOOL isAscending = TRUE);
    const std::vector<CXTPReportSortKey>& GetGroupsOrder() const { return m_groupsOrder; }
    void AddGroupColumn(CXTPReportColumn* column, BOOL isAscending = TRUE);

    // Gives every visible column its width within `total`; the sum of all.
    int Layout(int total, bool mayShrink);

private:
    CXTPReportControl* m_control;
    std::vector<std::unique_ptr<CXTPReportColumn>> m_columns;
    std::vector<CXTPReportSortKey> m_sortOrder;
    std::vector<CXTPReportSortKey> m_groupsOrder;
};
