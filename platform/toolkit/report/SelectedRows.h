#pragma once

#include "platform/toolkit/report/ReportDefs.h"

#include <map>
#include <span>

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
    std::vector<CXTPReportRow*> GetAll() const;
    void Clear();

private:
    friend class CXTPReportControl;

    void Replace(std::span<CXTPReportRow* const> rows); // without those that have no place now

    CXTPReportControl* m_control;
    CXTPReportIndexSet m_indices;
};
