#pragma once

#include "platform/toolkit/report/Record.h"

// A view on a record, made by Populate; in virtual mode when somebody looks at it.
class CXTPReportRow : public CObject {
public:
    DECLARE_DYNCREATE(CXTPReportRow)

    ~CXTPReportRow() override;

    CXTPReportControl* GetControl() const { return m_control; }
    // In virtual mode the one record of all rows. Null for headings of groups.
    CXTPReportRecord* GetRecord() const;
    int GetIndex() const { return m_index; }
    int GetLevel() const { return m_level; }

    BOOL IsSelected() const;
    void SetSelected(BOOL isSelected);
    BOOL IsFocused() const;

    virtual BOOL IsGroupRow() const { return FALSE; }
    BOOL HasChildren() const { return !m_children.empty(); }
    virtual BOOL IsExpanded() const;
    void SetExpanded(BOOL on);
    // Itself, or the row that it is folded into.
    CXTPReportRow* GetShownRow();

    // With its preview lines.
    virtual int GetHeight(CDC* dc, int width);
    // The cell at this point and its rectangle.
    CXTPReportRecordItem* HitTest(CPoint point, CRect* itemRect, CXTPReportColumn** column = nullptr);
    CRect GetItemRect(const CXTPReportColumn* column) const;
    CRect GetRect() const; // client coordinates; empty while out of sight
    // What the tree marks take of a cell; 0 outside the tree column.
    int GetIndent(const CXTPReportColumn* column) const;
    CRect GetExpandBoxRect(const CRect& cell) const;

    virtual void Draw(CDC* dc, const CRect& rect);

private:
    friend class CXTPReportRecord;
    friend class CXTPReportRecords;
    friend class CXTPReportRows;

    virtual void KeepExpanded(BOOL on);
    int GetPreviewHeight(CDC* dc, int width) const;
    void DrawCells(CDC* dc, const CRect& rect);

    CXTPReportControl* m_control = nullptr;
    CXTPReportRecord* m_record = nullptr;
    CXTPReportRow* m_parent = nullptr;
    std::vector<std::unique_ptr<CXTPReportRow>> m_children;
    int m_index = -1;
    int m_level = 0;
};

// The heading of records with the same value.
class CXTPReportGroupRow : public CXTPReportRow {
public:
    DECLARE_DYNCREATE(CXTPReportGroupRow)

    const CString& GetCaption() const { return m_caption; }
    void SetCaption(const CString& caption) { m_caption = caption; }
    CXTPReportColumn* GetColumn() const { return m_column; }

    BOOL IsGroupRow() const override { return TRUE; }
    BOOL IsExpanded() const override { return m_isExpanded; }
    void Draw(CDC* dc, const CRect& rect) override;

private:
    friend class CXTPReportRows;

    void KeepExpanded(BOOL on) override { m_isExpanded = on; }

    CString m_caption;
    CString m_path; // the captions down to this one, by which a folded group is known again
    CXTPReportColumn* m_column = nullptr;
    BOOL m_isExpanded = TRUE;
};
