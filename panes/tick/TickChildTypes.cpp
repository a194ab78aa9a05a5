#include "panes/tick/TickChildTypes.h"

namespace {

constexpr UINT TitleBase = 39050; // + type
constexpr std::string_view WebClass = "CTickHtmlSinkBaseWnd";

constexpr std::pair<int, std::string_view> Classes[] = {
    { ChildChart, "CTickChartWnd" },
    { ChildQuote, "CTickQuoteWnd" },
    { ChildTrades, "CTickTSWnd" },
    { ChildPriceTable, "CTickPVHTableWnd" },
    { ChildPriceChart, "CTickPVHChartWnd" },
    { ChildSupport, "CTickRSInfoWnd" },
    { ChildBidAskTable, "CTickBATableWnd" },
    { ChildKChart, "CTickKWnd" },
    { ChildNews, "CTickNewsWnd" },
    { ChildBuySellPower, "CTickBAChartWnd" },
    { ChildOpeningBidAsk, "CTickOpenBAWnd" },
    { ChildRelated, "CTickDerivedWnd" },
    { ChildReferences, "CTickCompareWnd" },
    { ChildVolumeTable, "CTickPVHTableWnd1" },
    { ChildBasicInfo, "CTickBasicInfoWnd" },
    { ChildMarket, "CBenchMarkWnd" },
    { ChildQuickView, "CF10QuickWatchWnd" },
    { ChildDerivedOrders, "CTickDerivedOrdersWnd" },
    { ChildBestBidAsk, "CTickBestBuySellExWnd2" },
    { ChildOddQuote, "CTickOddQuoteWnd" },
    { ChildPriceAnalysis, "CPVHAnalysisWnd" },
    { ChildHongKong, "CTickHKWnd" },
    { ChildIntegrated, "CIntegratedInfoWnd" },
    { ChildIntegratedTwo, "CIntegratedInfoTwoWnd" },
    { ChildMatchStatistics, "CTickMatchStatisticsWnd" },
    { ChildHistory, "CHistTickChartWnd" },
    { ChildBlockSingles, "CTickHTSTableWnd" },
    { ChildBlockBaskets, "CTickHTCTableWnd" },
    { ChildPreMarket, "CTickPreMarketSimWnd" },
    { ChildRelatedFutures, "CTickRelatedFuture" },
    { ChildTrialMatch, "CTickStockSimulate" },
    { ChildOddChart, "COddTickChart" },
    { ChildOddTrades, "CTickTSOddWnd" },
};

std::string_view ClassNameOf(int type)
{
    if (type < ChildChart || type > LastChildType)
        return {};
    auto found = std::ranges::find(Classes, type, [](auto& entry) { return entry.first; });
    return found == std::end(Classes) ? WebClass : found->second;
}

bool IsOneOf(int type, std::initializer_list<int> types)
{
    return std::ranges::find(types, type) != types.end();
}

}

CRuntimeClass* FindTickChildClass(int type)
{
    auto name = ClassNameOf(type);
    return name.empty() ? nullptr : CRuntimeClass::FromName(name);
}

CString GetTickChildTitle(int type)
{
    return GetString(TitleBase + static_cast<UINT>(type));
}

bool IsChartLikeType(int type)
{
    return IsOneOf(
        type, { ChildChart, ChildKChart, ChildBuySellPower, ChildOpeningBidAsk, ChildHongKong, ChildOddChart });
}

bool IsTypeAllowedDelayed(int type)
{
    return !IsOneOf(type,
        { ChildTrades, ChildPriceTable, ChildPriceChart, ChildBidAskTable, ChildVolumeTable, ChildBestBidAsk,
            ChildPriceAnalysis, ChildIntegrated, ChildIntegratedTwo });
}
