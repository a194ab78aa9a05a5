#pragma once

#include "platform/toolkit/report/Items.h"

// Records in the order added. Rows show them only after the grid's Populate.
class CXTPReportRecords : public CObject {
public:
    DECLARE_DYNAMIC(CXTPReportRecords)

    // Of the grid, or below a record.
    explicit CXTPReportRecords(CXTPReportControl* control, CXTPReportRecord* parent = nullptr)
        : m_control(control)
        , m_parent(parent)
    {
    }
    ~CXTPReportRecords() override;

    CXTPReportRecord* Add(CXTPReportRecord* record); // which belongs to the list from then on
    CXTPReportRecord* InsertAt(int index, CXTPReportRecord* record);
    int GetCount() const { return static_cast<int>(m_records.size()); }
    CXTPReportRecord* GetAt(int index) const; // null outside
    int IndexOf(const CXTPReportRecord* record) const;
    void RemoveAt(int index);
    void RemoveRecord(CXTPReportRecord* record) { RemoveAt(IndexOf(record)); }
    void RemoveAll();
    // Records of this list to the position before which they were asked for; they keep the order given.
    void Move(int position, const std::vector<CXTPReportRecord*>& records);

    CXTPReportControl* GetControl() const;
    CXTPReportRecord* GetParentRecord() const { return m_parent; }

private:
    void Renumber(int first);
    static void Detach(CXTPReportRecord& record);
    static void Discard(CXTPReportControl* control, std::unique_ptr<CXTPReportRecord> record);

    CXTPReportControl* m_control;
    CXTPReportRecord* m_parent;
    std::vector<std::unique_ptr<CXTPReportRecord>> m_records;
};

// A row's data: its cells and the records below it.
class CXTPReportRecord : public CObject {
public:
    DECLARE_DYNCREATE(CXTPReportRecord)

    ~CXTPReportRecord() override;

    CXTPReportRecordItem* AddItem(CXTPReportRecordItem* item); // which belongs to the record from then on
    int GetItemCount() const { return static_cast<int>(m_items.size()); }
    CXTPReportRecordItem* GetItem(int index) const; // null outside
    CXTPReportRecordItem* GetItem(const CXTPReportColumn* column) const;
    int IndexOf(const CXTPReportRecordItem* item) const;
    void RemoveAll() { m_items.clear(); }
    // Shown over the whole width below the row, in preview mode.
    CXTPReportRecordItem* SetPreviewItem(CXTPReportRecordItem* item);
    CXTPReportRecordItem* GetPreviewItem() const { return m_preview.get(); }

    CXTPReportRecords* GetChilds();
    bool HasChildren() const { return m_children && m_children->GetCount() > 0; }
    CXTPReportRecord* GetParentRecord() const { return m_records ? m_records->GetParentRecord() : nullptr; }
    CXTPReportRecords* GetRecords() const { return m_records; }
    CXTPReportControl* GetControl() const;
    int GetIndex() const { return m_index; } // in its list
    void Delete(); // with all below it

    BOOL IsExpanded() const { return m_isExpanded; }
    void SetExpanded(BOOL on) { m_isExpanded = on; }
    BOOL IsVisible() const { return m_isVisible; }
    void SetVisible(BOOL on) { m_isVisible = on; }
    BOOL IsEditable() const { return m_isEditable; }
    void SetEditable(BOOL on) { m_isEditable = on; }
    // The row that shows it since the last Populate; null when there is none.
    CXTPReportRow* GetRow() const { return m_row; }

    // Colors, font and text of the cell that is being drawn; by default its item says them.
    virtual void GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics);
    virtual BOOL IsFiltered() { return FALSE; } // TRUE: Populate leaves it out
    virtual void DoPropExchange(CXTPPropExchange* exchange) { }

private:
    friend class CXTPReportRecords;
    friend class CXTPReportRow;
    friend class CXTPReportRows;

    std::vector<std::unique_ptr<CXTPReportRecordItem>> m_items;
    std::unique_ptr<CXTPReportRecordItem> m_preview;
    std::unique_ptr<CXTPReportRecords> m_children;
    CXTPReportRecords* m_records = nullptr;
    CXTPReportRow* m_row = nullptr;
    int m_index = -1;
    BOOL m_isExpanded = FALSE;
    BOOL m_isVisible = TRUE;
    BOOL m_isEditable = TRUE;
};
