/*
 * Holds the settings of a trade query pane, checks them and moves them to and from an attribute
 * set. Layouts of orders and fills can be split into market, kind and style by ListLayout and put
 * together again, which lets one part change while the others stay. Load passes stored numbers
 * through the range-checking setters, then may replace a layout that the accounts don't support.
 */
#include "trade/reports/QuickReportModeData.h"

#include "libs/files/AttrSet.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeSymbols.h"
#include "shell/AppValues.h"

IMPLEMENT_DYNCREATE(CQuickReportModeData, CModeData)

namespace {

// By market, kind and style.
constexpr ReportLayout ListLayouts[3][2][2] = {
    { { LayoutStockOrders, LayoutStockOrders2 }, { LayoutStockFills, LayoutStockFills2 } },
    { { LayoutFutOptOrders, LayoutFutOptOrders2 }, { LayoutFutOptFills, LayoutFutOptFills2 } },
    { { LayoutOverseasOrders, LayoutOverseasOrders2 }, { LayoutOverseasFills, LayoutOverseasFills2 } },
};

}

// The market is used as an offset from GX_ACCOUNT_STOCK, so the three account types must be
// consecutive and in the table's order. Stock fills in the second style are [0][1][1], which gives
// LayoutStockFills2.
ReportLayout ListLayout::ToLayout() const
{
    return ListLayouts[market - GX_ACCOUNT_STOCK][kind == ReportKind::Fills][isSecondStyle];
}

// Tries all twelve combinations against the table, so the two directions can't disagree.
std::optional<ListLayout> ListLayout::Of(int layout)
{
    for (int market : { GX_ACCOUNT_STOCK, GX_ACCOUNT_FUTOPT, GX_ACCOUNT_OVERSEAS }) {
        for (auto kind : { ReportKind::Orders, ReportKind::Fills }) {
            for (bool isSecondStyle : { false, true }) {
                if (ListLayout list { kind, market, isSecondStyle }; list.ToLayout() == layout)
                    return list;
            }
        }
    }
    return {};
}

void CQuickReportModeData::SetLayout(int layout)
{
    if (layout >= 0 && layout < ReportLayoutCount)
        m_layout = static_cast<ReportLayout>(layout);
}

void CQuickReportModeData::SetMiniTradeDealType(int type)
{
    if (type >= 0 && type < BarTypeCount)
        m_dealType = type;
}

void CQuickReportModeData::SetMiniSyncType(int type)
{
    if (type >= SyncNone && type <= SyncTradeOnly)
        m_syncType = static_cast<MiniSyncType>(type);
}

void CQuickReportModeData::FitLayoutToAccount(DWORD support)
{
    // Before the trade login nothing is known against the user's choice.
    if (!support)
        return;
    bool hasOverseas = support & GX_SUPPORT_OVERSEAS;
    // The kind survives but the market and style fall back to their defaults: without overseas
    // support LayoutOverseasFills2 becomes LayoutStockFills.
    if (auto list = ListLayout::Of(m_layout); list && list->market == GX_ACCOUNT_OVERSEAS && !hasOverseas)
        m_layout = ListLayout { list->kind }.ToLayout();
    // Stock wins over futures when both are supported. With futures alone, LayoutAnyHoldings
    // becomes LayoutPositions.
    if (m_layout == LayoutAnyHoldings || (m_layout == LayoutOverseasHoldings && !hasOverseas))
        m_layout = support & GX_SUPPORT_STOCK ? LayoutStockHoldings
            : support & GX_SUPPORT_FUTURES    ? LayoutPositions
                                              : LayoutOverseasHoldings;
}

void CQuickReportModeData::Normalize()
{
    CModeData::Normalize();
    if (m_layout == LayoutWebOrders || m_layout == LayoutWebFills)
        m_layout = LayoutStockOrders;
}

int CQuickReportModeData::Load(IAttrSet* set, int)
try {
    if (!set)
        return 0;
    CAttrSetHelper attributes(set);
    // The type of the default decides the type that is read, hence the explicit CString and int
    // below.
    auto read = [&](const char* key, auto otherwise) {
        auto value = otherwise;
        attributes.GetOptionalAttr(key, value, otherwise);
        return value;
    };
    LoadFont(attributes);
    m_ratios = PaneRatios::Parse(read("PaneRatio", CString()));
    SetLayout(read("Layout", 0));
    SetMiniTradeDealType(read("MiniTradeDealType", 0));
    // SyncTradeBar is the switch and MiniSyncType the direction. If the switch is missing or 0,
    // the direction is ignored; if it is on without a direction, both ways applies.
    SetMiniSyncType(read("SyncTradeBar", 0) ? read("MiniSyncType", int { SyncBothWays }) : SyncNone);
    m_matchSum = read("MatchSum", 0);
    if (!AppValues().CanEditSystemPage())
        FitLayoutToAccount(DealMgr()->GetAccountSupportTrade(""));
    return 1;
} catch (const CAttrSetException&) {
    // Settings read before the exception keep their new values.
    return 0;
}

int CQuickReportModeData::Save(IAttrSet* set, int)
{
    if (!set)
        return 0;
    CAttrSetHelper attributes(set);
    SaveFont(attributes);
    attributes.SetAttr("PaneRatio", m_ratios.ToString());
    attributes.SetAttr("Layout", int { m_layout });
    attributes.SetAttr("MiniTradeDealType", m_dealType);
    attributes.SetAttr("MiniSyncType", int { m_syncType });
    attributes.SetAttr("MatchSum", m_matchSum);
    // Left out when there is no sync, because Load reads a missing switch as off.
    if (m_syncType != SyncNone)
        attributes.SetAttr("SyncTradeBar", 1);
    return 1;
}
