#pragma once

#include "platform/text/string.h"

#include <bitset>
#include <map>
#include <vector>

struct BillFilter {
    // Tenors, bill types and deal types as the selection page sends them: "0,1,30-1,5-2,1". What is missing stays.
    void Parse(const CString& text);

    int leastTenor = 1, mostTenor = 180; // days
    std::bitset<6> billTypes = 0x3F;
    int dealType = 0; // 0: all
    bool listsCancelled = false; // and no others
};

// The trades of the bills market that pass a filter. A correction or cancellation has no row: it changes that of its
// trade.
class BillList {
public:
    enum Remark { Normal, Correction, Cancellation };

    struct Bill {
        int serial, billType, dealType, tenor, remark;
    };

    explicit BillList(const BillFilter& filter = {})
        : m_filter(filter)
    {
    }

    bool Add(const Bill& bill); // the next record; true when older rows have changed

    int GetRecordCount() const { return m_records; }
    int GetCount() const { return static_cast<int>(m_rows.size()); }
    int GetRecord(int row) const { return m_rows[row].record; }
    int GetLatestRecord(int row) const; // the one that holds its values now
    int FindRow(int record) const; // -1 none

private:
    struct Row {
        int record, serial;
    };

    bool PassesFilter(const Bill& bill) const;

    BillFilter m_filter;
    int m_records = 0;
    std::vector<Row> m_rows;
    std::multimap<int, int> m_uncancelled; // records by serial, while only cancelled ones are listed
    std::map<int, int> m_later; // likewise
};
