#pragma once

#include "libs/broker/GxProxy2.h"
#include "trade/rows/Columns.h"

#include <unordered_map>
#include <variant>

// The rows of an order or fill grid, without the grid. They are named by keys, which outlast queries, sorting and
// filters. Unsorted, the newest comes first.
class Report {
public:
    // What a row shows: equal while it needn't be drawn again.
    struct RowState {
        CString key;
        int leg = 0;
        int version = 0;
        bool isNewest = false;

        bool operator==(const RowState&) const = default;
    };

    virtual ~Report() = default;

    virtual ReportKind GetKind() const = 0;
    // The broker's answer: all of the account, or only some orders. False: it holds no list.
    virtual bool Take(ITSResult& result, bool isWhole) = 0;
    virtual void Reset(const CString& tsid, const AccInfo& account); // empty and unsorted

    void ShowOnly(std::vector<int> tradeTypes); // of securities; none: all
    void Sort(ReportField field, int direction); // 1 ascending, -1 descending, 0 not at all

    int GetRowCount() const { return static_cast<int>(m_rows.size()); }
    RowState GetRowState(int row) const; // without a key outside
    int FindRow(const CString& key) const; // -1: not shown
    const COrder& GetRowOrder(int row) const { return GetOrder(*m_rows.at(row).line); }
    LONGLONG GetNewestStamp() const { return m_newestStamp; }
    int GetVersion() const { return m_version; } // grows with every change

protected:
    using Record = std::variant<GXP_ORDER_RECORD, GXP_MATCH_RECORD>;

    struct Line {
        const GXP_DEAL_RECORD& GetDeal() const;

        CString key;
        Record record;
        LONGLONG rank = 0; // unsorted, the greatest comes first, then the greatest key; 0: by the numbers in the key
        LONGLONG stamp = 0; // of its last change
        std::optional<OrderResult> cancellation; // on its way, or accepted until a list shows what has become of it
        ReportSortKey sortKey;
        mutable std::unique_ptr<COrder> order; // made when somebody looks
        int version = 0;
        int row = -1;
        bool isPlaced = false;
        bool isTold = false;
    };

    // A change is any number of Put, perhaps DropUntold, and Arrange.
    void Put(const CString& key, Record record, LONGLONG rank, LONGLONG stamp);
    void DropUntold(); // those that were not put in this change
    void Arrange();
    void Touch(Line& line) { line.version = ++m_version; }
    void Touch() { ++m_version; }
    virtual bool IsShown(const Line&) const { return true; }

    Line* FindLine(const CString& key);
    const std::vector<Line*>& GetLines() const { return m_sorted; } // also those that are not shown
    Line& GetLine(int row) const { return *m_rows.at(row).line; }

private:
    struct Row {
        Line* line;
        int leg;
    };

    bool IsOfShownType(const Line& line) const;
    const COrder& GetOrder(const Line& line) const;
    COrder Import(const Line& line) const;
    bool ComesBefore(const Line& a, const Line& b) const;

    CString m_tsid;
    AccInfo m_account;
    std::unordered_map<CString, Line> m_lines;
    std::vector<Line*> m_sorted, m_unplaced, m_told;
    std::vector<Row> m_rows;
    std::vector<int> m_tradeTypes;
    ReportField m_sortField = ReportField::Tick;
    int m_sortDirection = 0;
    LONGLONG m_newestStamp = 0;
    int m_version = 0;
};
