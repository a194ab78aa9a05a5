/*
 * Builds the fixed list of lights once, at its first use, by joining two tables: the kinds, which
 * say what is compared, and the markets, which say where. A light gets its code and its name from
 * its place in the kinds of its market. The list does not change afterwards, so pointers into it
 * stay valid and a position in it can stand for a light.
 */
#include "panes/bar/LightCatalog.h"

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "platform/res/module.h"

#include <algorithm>
#include <array>

using namespace market;

namespace {

constexpr UINT Inner = 40151, Outer = 40152, Bid = 40153, Ask = 40154, Up = 40155, Down = 40156;
constexpr UINT FirstMarketName = 43141;

// Asks stand on the left and bids on the right; the comparison stays at its default, with a
// quarter of an hour ago.
constexpr LightKind DepthKind(int set, int left, int right)
{
    return { set, left, right, Ask, Bid };
}

// Market::kinds refers to these by position, so a kind put in the middle would shift the meaning
// of the later numbers there. The last three leave their fields at 0 because ReadParts takes the
// fields from their rule.
constexpr LightKind Kinds[] = {
    { SetSideIssues, FieldInnerIssues, FieldOuterIssues, Inner, Outer },
    { SetSideValues, FieldInnerVolume, FieldOuterVolume, Inner, Outer, LightKind::WithDay },
    { SetOrderStatistics, FieldTotalAskVolume, FieldTotalBidVolume, Ask, Bid, LightKind::WithDay },
    { SetOrderStatistics, FieldAverageAskSize, FieldAverageBidSize, Ask, Bid, LightKind::WithDay,
        LightKind::AverageSizes },
    DepthKind(SetDepth, FieldDepthAskVolume, FieldDepthBidVolume),
    DepthKind(SetDepth, FieldDepthAskValue, FieldDepthBidValue),
    DepthKind(SetEffectiveDepth, FieldDepthAskVolume, FieldDepthBidVolume),
    DepthKind(SetEffectiveDepth, FieldDepthAskValue, FieldDepthBidValue),
    DepthKind(SetHeavyweightDepth, FieldDepthAskVolume, FieldDepthBidVolume),
    DepthKind(SetHeavyweightDepth, FieldDepthAskValue, FieldDepthBidValue),
    { SetUpDownIssues, 0, 0, Down, Up, LightKind::WithQuarterHourAgo, LightKind::IssueStates },
    { SetUpDownValues, 0, 0, Down, Up, LightKind::WithDay, LightKind::IssueValues },
    { SetTrades, 0, 0, Down, Up, LightKind::WithDay, LightKind::TickVolumes },
};

struct Market {
    const char* symbol;
    int firstCode;
    UINT firstName;
    std::vector<int> kinds; // in the order of the codes
};

// The position in this array becomes Light::market and is also added to FirstMarketName, so the
// two orders must agree.
const std::array<Market, LightMarketCount>& GetMarkets()
{
    static const std::array<Market, LightMarketCount> markets {
        Market { "TSE.TW", 1, 43001, { 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12 } },
        Market { "OTC.TW", 101, 43021, { 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12 } },
        Market { "TSE23.TW", 201, 43041, { 0, 1, 4, 5, 6, 7, 8, 9, 10, 11, 12 } },
        Market { "TSE28.TW", 301, 43061, { 0, 1, 4, 5, 6, 7, 10, 11, 12 } },
        Market { "TW50.TW", 401, 43081, { 0, 1, 4, 5, 6, 7, 10, 11, 12 } },
        Market { "FqEI.TE", 601, 43121, { 2, 3, 10, 11, 12 } },
    };
    return markets;
}

std::vector<Light> BuildLights()
{
    std::vector<Light> lights;
    for (int number = 0; auto& market : GetMarkets()) {
        // Code and name advance together by place, not by kind: code 209 is 201 + 8, takes the
        // ninth number of its market, Kinds[10], and the text 43041 + 8 = 43049.
        for (int place = 0; auto kind : market.kinds) {
            lights.push_back({ market.firstCode + place, number, market.symbol, &Kinds[kind],
                GetString(market.firstName + static_cast<UINT>(place)) });
            ++place;
        }
        ++number;
    }
    return lights;
}

}

CString GetLightMarketName(int market)
{
    return GetString(FirstMarketName + static_cast<UINT>(market));
}

const std::vector<Light>& GetLights()
{
    // The names are read from the resources here, so the resource handle must be set before the
    // first call.
    static const auto lights = BuildLights();
    return lights;
}

const Light* FindLight(int code)
{
    auto& lights = GetLights();
    auto found = std::ranges::find(lights, code, &Light::code);
    return found == lights.end() ? nullptr : &*found;
}
