#pragma once

#include "trade/reports/Report.h"

#include <set>

enum class OrderFilter { All, Working, Filled, Failed };

// Today's orders of an account. Those that can be cancelled may be ticked.
class OrderReport : public Report {
public:
    ReportKind GetKind() const override { return ReportKind::Orders; }
    bool Take(ITSResult& result, bool isWhole) override;
    void Take(std::deque<GXP_ORDER_RECORD> records, bool isWhole, bool isBehind = false);
    void Reset(const CString& tsid, const AccInfo& account) override;

    OrderFilter GetFilter() const { return m_filter; }
    void SetFilter(OrderFilter filter);

    // On their way from the broker to the exchange. No report tells that they have arrived.
    bool HasOrdersInTransit() const;
    std::set<CString> GetOrdersInTransit() const;

    bool CanTick(int row) const;
    bool IsTicked(int row) const;
    void Tick(const CString& key, bool isTicked);
    void TickAll(bool isTicked);
    void TickSide(GXP_SIDE side); // and no other
    // Nothing can be done with it while that is on its way, nor when it was accepted until it is listed anew.
    void TakeCancellation(const CString& key, const OrderResult& result);
    std::vector<COrder> GetTickedOrders() const; // of the rows that are shown

protected:
    bool IsShown(const Line& line) const override;

private:
    static const GXP_ORDER_RECORD& RecordOf(const Line& line) { return std::get<GXP_ORDER_RECORD>(line.record); }
    static bool IsInTransit(const Line* line);
    void SetCancellation(Line& line, std::optional<OrderResult> result);
    void DropUselessTicks();

    OrderFilter m_filter = OrderFilter::All;
    std::set<CString> m_ticked;
};
