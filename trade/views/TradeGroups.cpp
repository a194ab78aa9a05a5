/*
 * Maps the numbers that name trade pages onto one another and reads a trade command from text.
 * GroupOfOrder holds the main rule; GroupOfBar and ParseTradeCommand go through it, so a bar and a
 * command for the same kind of order end in the same group. Nothing here keeps state.
 */
#include "trade/views/TradeGroups.h"

#include <ranges>

namespace {

constexpr DWORD Contracts = GX_SUPPORT_FUTURES | GX_SUPPORT_OPTION | GX_SUPPORT_OPTION2;
constexpr DWORD PlainTrading = 0x40;

// The bits are tested in the order 2, 4, 1 and the first one set wins: 3 gives LocationPreOrder, 5
// gives LocationMatch, 0 gives LocationOrder.
ViewLocationKind LocationOfFlags(int flags)
{
    return flags & 2 ? LocationPreOrder : flags & 4 ? LocationMatch : flags & 1 ? LocationQuery : LocationOrder;
}

}

DWORD GetTradeBarButtonMask(int group)
{
    // Indexed by TradeGroup, so the entries must keep the order of that enum.
    constexpr DWORD Masks[GroupNone] = { GX_SUPPORT_STOCK, Contracts, Contracts, 0, GX_SUPPORT_STOCK, GX_SUPPORT_ODD,
        GX_SUPPORT_STOCK, Contracts, 0, GX_SUPPORT_OVERSEAS, GX_SUPPORT_OVERSEAS, GX_SUPPORT_EMERGING, PlainTrading };
    return group >= 0 && group < GroupNone ? Masks[group] : 0;
}

bool IsGroupSupported(int group, DWORD support)
{
    auto mask = GetTradeBarButtonMask(group);
    // A mask of 0, also that of an index out of range, asks for nothing and counts as supported.
    return !mask || (mask & support);
}

int DealKindToViewPage(int market)
{
    switch (market) {
    case GX_DEAL_STOCK:
        return GroupStock;
    case GX_DEAL_OVERSEAS:
        return GroupOverseas;
    case GX_DEAL_EMERGING:
        return GroupEmerging;
    default:
        return DealKindToMarketGroup(market) == GX_ACCOUNT_FUTOPT ? GroupFutOpt : GroupNone;
    }
}

int GroupOfOrder(int market, int tradeType)
{
    if (market == GX_DEAL_STOCK && (tradeType == GX_TT_ODD || tradeType == GX_TT_INTRADAYODD))
        return GroupOddLot;
    if (market == GX_DEAL_STOCK && tradeType == GX_TT_FIXED)
        return GroupAfterHours;
    int group = DealKindToViewPage(market);
    return group == GroupNone ? GroupStock : group;
}

int GroupOfBar(int barType)
{
    return GroupOfOrder(DealKindOfBar(barType), TradeTypeOfBar(barType));
}

std::optional<int> BarKindForGroup(int group, int futOptBar, int stockBar)
{
    switch (group) {
    case GroupStock:
    case GroupAfterHours:
    case GroupPlain:
        return BarStock;
    case GroupStockAccount:
        return stockBar;
    case GroupFutOpt:
    case GroupFutOptAccount:
        return futOptBar;
    case GroupOddLot:
        return BarOddLot;
    case GroupOverseas:
    case GroupOverseasAccount:
        return BarOverseas;
    case GroupEmerging:
        return BarEmerging;
    default:
        return {};
    }
}

std::optional<TradeCommand> ParseTradeCommand(const CString& text)
{
    std::vector<CString> fields;
    auto whole = text.Std();
    for (auto field : std::views::split(whole, ':'))
        fields.emplace_back(std::string(field.begin(), field.end()));
    if (fields.size() < 3)
        return {};
    // Must be read before the resize, which adds empty fields so that indexes up to 5 are valid
    // below.
    bool hasFlags = fields.size() > 5;
    fields.resize(6);

    TradeCommand command { .service = fields[1] };
    auto letter = fields[0].MakeUpper();
    // "M:service:503,2" gives group 3, page 2. Without a group id before the comma the kind stays
    // Nothing.
    if (int comma = fields[2].Find(','); letter == "M" && comma > 0) {
        command.kind = TradeCommand::View;
        command.group = atoi(fields[2]) - FirstGroupId;
        command.page = atoi(fields[2].Mid(comma + 1));
    } else if (letter == "Q" || letter == "F") {
        command.kind = letter == "Q" ? TradeCommand::Query : TradeCommand::Form;
        command.market = atoi(fields[2]);
        command.tradeType = atoi(fields[3]);
        command.group = GroupOfOrder(command.market, command.tradeType);
        command.account = fields[4];
        // Without a flags field, Q passes 1 and becomes LocationQuery, F passes 0 and becomes
        // LocationOrder.
        command.location = LocationOfFlags(hasFlags ? atoi(fields[5]) : letter == "Q");
    }
    return command;
}
