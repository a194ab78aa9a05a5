#pragma once

#include "platform/afx.h"

// What a tick page can show. The numbers are stored in pages and in the configuration.
enum TickChildType : int {
    ChildNone = 0,
    ChildChart = 1,
    ChildQuote = 2,
    ChildTrades = 3,
    ChildPriceTable = 4,
    ChildPriceChart = 5,
    ChildSupport = 6,
    ChildBidAskTable = 7,
    ChildKChart = 8,
    ChildNews = 9,
    ChildInstitutions = 10,
    ChildMargin = 11,
    ChildBuySellPower = 12,
    ChildOpeningBidAsk = 13,
    ChildRevenue = 14,
    ChildMajorTraders = 15,
    ChildFinancials = 16,
    ChildCalendar = 17,
    ChildRelated = 18,
    ChildReferences = 19,
    ChildDirectors = 20,
    ChildVolumeTable = 21,
    ChildBasicInfo = 22,
    ChildDividends = 23,
    ChildCapital = 24,
    ChildPerformance = 25,
    ChildMarket = 26,
    ChildQuickView = 27,
    ChildDerivedOrders = 28,
    ChildHoldings = 29,
    ChildBestBidAsk = 30,
    ChildOddQuote = 31,
    ChildValuation = 32,
    ChildForecast = 33,
    ChildRatings = 34,
    ChildOwnership = 35,
    ChildDistributions = 36,
    ChildPriceAnalysis = 37,
    ChildHongKong = 38,
    ChildIntegrated = 39,
    ChildIntegratedTwo = 40,
    ChildControlDetail = 41,
    ChildMatchStatistics = 42,
    ChildHistory = 43,
    ChildMajorDetail = 44,
    ChildBlockSingles = 45,
    ChildBlockBaskets = 46,
    ChildPreMarket = 47,
    ChildNetValue = 48,
    ChildRelatedFutures = 49,
    ChildTrialMatch = 50,
    ChildOddChart = 51,
    ChildOddTrades = 52,
    LastChildType = ChildOddTrades,
};

// How many children a page shows at once, and where. The last one of each is chosen by the tabs.
enum TickLayout : int {
    LayoutSingle = 1,
    LayoutChartAbove = 2,
    LayoutChartLeft = 3,
    LayoutChartLeftOfTwo = 4, // the quote panel is the first of the two
    LayoutChartAboveTwo = 5,
    LayoutHongKong = 6,
};

// A child joins the page by IMPLEMENT_DYNCREATE under the name of its type. Null when the program has none.
CRuntimeClass* FindTickChildClass(int type);
CString GetTickChildTitle(int type);
bool IsChartLikeType(int type); // may take drawing tools
bool IsTypeAllowedDelayed(int type); // shows no trades or depth
