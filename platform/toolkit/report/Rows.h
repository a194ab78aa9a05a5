#pragma once

#include "platform/toolkit/report/Record.h"

#include <map>
#include <span>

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
    virtual BOOL HasChildren() const { return !m_children.empty(); }
    virtual BOOL IsExpanded() const;
    virtual void SetExpanded(BOOL on);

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
    friend class CXTPReportControl;
    friend class CXTPReportRecord;
    friend class CXTPReportRecords;
    friend class CXTPReportRows;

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
    void SetExpanded(BOOL on) override;
    void Draw(CDC* dc, const CRect& rect) override;

private:
    friend class CXTPReportControl;

    CString m_caption;
    CString m_path; // the captions down to this one, by which a folded group is known again
    CXTPReportColumn* m_column = nullptr;
    BOOL m_isExpanded = TRUE;
};

// A set of row indices, kept as stretches: all of a million rows cost as much as one.
class CXTPReportIndexSet {
public:
    void Add(int first, int last);
    void Remove(int first, int last);
    void Clear() { m_stretches.clear(); }
    bool Contains(int index) const;
    bool IsEmpty() const { return m_stretches.empty(); }
    int GetCount() const;
    int GetFirst() const { return m_stretches.empty() ? -1 : m_stretches.begin()->first; }
    int GetNext(int after) const; // -1: none
    bool operator==(const CXTPReportIndexSet&) const = default;

private:
    std::map<int, int> m_stretches; // first, last
};

// The rows that can be scrolled to, folded ones left out.
class CXTPReportRows {
public:
    explicit CXTPReportRows(CXTPReportControl* control)
        : m_control(control)
    {
    }

    int GetCount() const { return m_virtualCount >= 0 ? m_virtualCount : static_cast<int>(m_flat.size()); }
    // Null outside. A virtual row is good until control returns to the message loop.
    CXTPReportRow* GetAt(int index) const;
    CXTPReportRow* Find(const CXTPReportRecord* record) const { return record ? record->GetRow() : nullptr; }

private:
    friend class CXTPReportControl;

    CXTPReportControl* m_control;
    std::vector<std::unique_ptr<CXTPReportRow>> m_top;
    std::vector<CXTPReportRow*> m_flat;
    int m_virtualCount = -1;
    mutable std::map<int, std::unique_ptr<CXTPReportRow>> m_virtual;
};

// The chosen rows, top to bottom.
class CXTPReportSelectedRows {
public:
    explicit CXTPReportSelectedRows(CXTPReportControl* control)
        : m_control(control)
    {
    }

    int GetCount() const { return m_indices.GetCount(); }
    CXTPReportRow* GetAt(int position) const;
    bool Contains(int index) const { return m_indices.Contains(index); }
    const CXTPReportIndexSet& GetIndices() const { return m_indices; }
    void Clear();

private:
    friend class CXTPReportControl;

    CXTPReportControl* m_control;
    CXTPReportIndexSet m_indices;
};
