#pragma once

#include "platform/toolkit/report/Row.h"

#include <map>
#include <set>
#include <span>

// The rows of a grid: groups, records and the records below them, of which those can be scrolled to that no folded row
// hides. In virtual mode only their number is known, and a row is made when somebody looks at it.
class CXTPReportRows {
public:
    // Rows that are no longer part of it; a handler may still hold them.
    using OldRows = std::vector<std::unique_ptr<CXTPReportRow>>;

    explicit CXTPReportRows(CXTPReportControl* control)
        : m_control(control)
    {
    }

    int GetCount() const { return m_virtualCount >= 0 ? m_virtualCount : static_cast<int>(m_shown.size()); }
    // Null outside. A virtual row is good until control returns to the message loop.
    CXTPReportRow* GetAt(int index) const;
    CXTPReportRow* Find(const CXTPReportRecord* record) const { return record ? record->GetRow() : nullptr; }
    int IndexOf(const CXTPReportRow* row) const; // -1: folded away, or of former rows
    bool HasChildRecords() const { return m_hasChildRecords; }

    // Sorted and grouped by the columns, without filtered records. Groups that were folded stay so.
    void Build(const CXTPReportRecords& records, const CXTPReportColumns& columns);
    // After rows were folded or opened.
    void ShowUnfolded();
    void SetAllExpanded(BOOL on);

    [[nodiscard]] OldRows SetVirtualCount(int count); // -1: rows of records again
    void ForgetVirtualRows(int firstKept, int lastKept);
    std::size_t GetVirtualRowsMade() const { return m_virtual.size(); }

    [[nodiscard]] OldRows Clear();

private:
    using OwnedRows = std::vector<std::unique_ptr<CXTPReportRow>>;

    std::unique_ptr<CXTPReportRow> MakeRow(CXTPReportRecord* record, int index) const;
    OwnedRows MakeRecordRows(
        std::span<CXTPReportRecord* const> records, CXTPReportRow* parent, int level, const CXTPReportColumns& columns);
    OwnedRows MakeGroups(std::span<CXTPReportRecord* const> records, std::size_t depth, CXTPReportGroupRow* parent,
        const CXTPReportColumns& columns);
    void Show(const OwnedRows& rows, bool isShown);

    CXTPReportControl* m_control; // null: rows of no grid
    OwnedRows m_top;
    std::vector<CXTPReportRow*> m_shown;
    std::set<CString> m_foldedGroups;
    bool m_hasChildRecords = false;
    int m_virtualCount = -1;
    mutable std::map<int, std::unique_ptr<CXTPReportRow>> m_virtual;
};
