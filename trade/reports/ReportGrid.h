#pragma once

#include "libs/tradegrid/QotReportCtrl.h"
#include "trade/reports/FillReport.h"
#include "trade/reports/OrderReport.h"
#include "trade/reports/ReportFeed.h"

struct GXP_NOTIFY;

// The columns that a layout shows, by their item indexes.
struct ColumnView {
    std::vector<int> items; // none: the usual ones
    std::vector<std::pair<int, UINT>> captions; // in place of their own
    bool trimsPrices = true;

    bool operator==(const ColumnView&) const = default;
};

// Shows a report and keeps it current. Only the rows in sight are computed, and only those that changed are drawn.
class CReportGrid : public CQotReportCtrl {
public:
    void ShowAccount(const AccInfo* account); // of the active service; null: nothing
    void ShowView(const ColumnView& view);
    // By the item of a column, counted from 1, and below 0 descending. 0: it isn't sorted.
    int GetSorting();
    void SortBy(int sorting);

    void OnTradeNotice(const GXP_NOTIFY& notice); // one that concerns its account
    void Requery();
    void RequeryForUser();
    void RequeryOrders(const std::set<CString>& oids);
    bool IsQuerying() const { return m_feed && m_feed->IsBusy(); }
    bool IsUserWaiting() const { return m_feed && m_feed->IsUserWaiting(); }

    void ShowOnly(const std::vector<int>& tradeTypes)
    {
        Change([&] { m_report.ShowOnly(tradeTypes); });
    }
    // Changes the report; what is selected or scrolled to stays so.
    void Change(const std::function<void()>& change);
    std::function<void()> onAnswered;

    void OnPrepareCell(XTP_REPORTRECORDITEM_DRAWARGS* args) override;
    void OnDraw(CDC* dc) override;
    void ApplySortOrder(CXTPReportColumn* column) override;
    CString GetRowName(int row) const override;

protected:
    explicit CReportGrid(Report& report);

    ReportField GetField(const CXTPReportColumn& column) const;
    virtual void PrepareCell(CXTPReportRecordItem& cell, ReportField field, int row);
    virtual void OnRecordsTaken(bool /*areNew*/) { }

    void OnDestroy();
    void OnTimer(UINT_PTR id);
    DECLARE_MESSAGE_MAP()

private:
    void BuildColumns(int accountKind);
    void OnAnswer(const ReportFeed::Answer& answer);
    void ExplainNoRows(UINT textId);
    std::vector<Report::RowState> GetRowsInSight();
    int FindRow(const Report::RowState& state) const; // -1: not shown
    void WidenColumns(const CRect& area);

    Report& m_report;
    std::unique_ptr<ReportFeed> m_feed;
    std::span<const ReportColumn> m_table;
    ColumnView m_view;
    LONGLONG m_highlightedStamp = 0;
    bool m_isHighlighting = false;
};

class CFillGrid : public CReportGrid {
public:
    CFillGrid()
        : CReportGrid(m_fills)
    {
    }
    ~CFillGrid() override { DestroyWindow(); }

    const FillReport& GetReport() const { return m_fills; }
    void SetSummary(bool isSummary);

private:
    FillReport m_fills;
};
