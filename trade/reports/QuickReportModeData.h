#pragma once

#include "trade/reports/ReportView.h"
#include "trade/reports/TradeReportModeData.h"
#include "trade/rows/Columns.h"

// A layout of orders or fills, taken apart.
struct ListLayout {
    ReportKind kind = ReportKind::Orders;
    int market = GX_ACCOUNT_STOCK;
    bool isSecondStyle = false;

    static std::optional<ListLayout> Of(int layout); // none for the other layouts
    ReportLayout ToLayout() const;
    bool operator==(const ListLayout&) const = default;
};

// How order entry and the symbols of its page follow each other.
enum MiniSyncType : int { SyncNone = -1, SyncBothWays = 0, SyncQuotesOnly = 1, SyncTradeOnly = 2 };

// The settings of a trade query pane. Setters ignore values out of range.
class CQuickReportModeData : public CModeData {
public:
    DECLARE_DYNCREATE(CQuickReportModeData)

    CQuickReportModeData() { m_mode = ModeTradeReport; }

    ReportLayout GetLayout() const { return m_layout; }
    void SetLayout(int layout);
    int GetMiniTradeDealType() const { return m_dealType; }
    void SetMiniTradeDealType(int type);
    MiniSyncType GetMiniSyncType() const { return m_syncType; }
    void SetMiniSyncType(int type);
    int GetMatchSum() const { return m_matchSum; }
    void SetMatchSum(int isSummary) { m_matchSum = isSummary; }

    void FitLayoutToAccount(DWORD support); // GX_SUPPORT bits

    void Normalize() override;
    void CopyFrom(const CModeData& other) override { *this = static_cast<const CQuickReportModeData&>(other); }
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;

private:
    PaneRatios m_ratios;
    ReportLayout m_layout = LayoutStockOrders;
    int m_dealType = 0;
    MiniSyncType m_syncType = SyncNone;
    int m_matchSum = 0;
};
