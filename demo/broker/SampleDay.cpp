/*
 * Fills a demonstration with holdings and orders. WithSampleHoldings extends the accounts of a
 * setup, PlaceSampleOrders then works on the accounts of a ledger, and BusyCustomers keeps adding
 * orders as time passes. Orders are built from a common template, MakeOrder, and differ in
 * instrument, side, price and quantity. The first user in the setup plays a special part, so the
 * order of the users matters.
 */
#include "demo/broker/SampleDay.h"

#include "demo/broker/Text.h"

#include <algorithm>

namespace broker {

namespace {

// Keeps the order of the price source's list, on which AddPair relies when it takes neighbours.
std::vector<Instrument> Pick(PriceSource& prices, Market market, const std::function<bool(const Instrument&)>& fits)
{
    std::vector<Instrument> picked;
    std::ranges::copy_if(prices.List(market), std::back_inserter(picked), fits);
    return picked;
}

// Two contracts that the account holds none of yet, as one position.
void AddPair(AccountSetup& account, const char* productType, const std::vector<Instrument>& contracts, bool isNearest)
{
    if (contracts.size() < 2)
        return;
    // Both choices are at least 1, given two contracts or more, so index - 1 is valid. Of ten
    // contracts the middle choice pairs numbers 5 and 4, the nearest one numbers 1 and 0.
    auto index = isNearest ? 1 : contracts.size() / 2;
    auto& bought = contracts[index];
    auto& sold = contracts[index - 1];
    // The pair only refers to its two legs by code, so each leg must be a stake of its own as
    // well, one long and one short.
    account.stakes.push_back({ bought.code, 1 });
    account.stakes.push_back({ sold.code, -1 });
    account.pairs.push_back({ productType, bought.code, sold.code, 1 });
}

void AddHoldings(AccountSetup& account, PriceSource& prices)
{
    if (account.market == Market::Stocks) {
        account.stakes.push_back({ "0050", -2000, 0, "6" });
        if (auto emerging = Pick(prices, Market::Stocks, &Instrument::isEmerging); !emerging.empty())
            account.stakes.push_back({ emerging.front().code, 3500 });
    } else if (account.market == Market::Futures) {
        // Instruments whose price can be negative are left out even if their code matches, because
        // a leg must be a plain contract.
        auto series = [&](const char* pattern) {
            return Pick(prices, Market::Futures,
                [&](auto& one) { return MatchesPattern(pattern, one.code) && !one.canBeNegative; });
        };
        AddPair(account, "2", series("TXO*"), false);
        AddPair(account, "3", series("FITE*"), true); // only the near months have a spread that closes it
    }
}

bool IsFollowed(const Setup& setup, const Account& account)
{
    return std::ranges::any_of(
        setup.users, [&](auto& user) { return std::ranges::count(user.followedAccounts, account.Id()) > 0; });
}

// A buy order without price and quantity; callers set these, and the side if they want to sell.
Order MakeOrder(const Instrument& instrument, const Account& account)
{
    return { .market = instrument.market,
        .account = account.Id(),
        .tradeType = instrument.market == Market::HongKong ? "99" : "0",
        .orderType = "0",
        .symbol = instrument.code,
        .side = "B",
        .offset = "2",
        .priceType = "0",
        .source = "3" };
}

void PlaceOrders(Ledger& ledger, const Account& account)
{
    // The orders are for something the account already holds long, options excepted. An account
    // without such a stake gets no orders.
    auto held = std::ranges::find_if(
        account.stakes, [](auto& stake) { return !stake->isShort && !stake->instrument.isOption; });
    if (held == account.stakes.end())
        return;
    // A copy, so that the later orders don't depend on what placing and filling do to the
    // account's stakes.
    Instrument instrument = (*held)->instrument;
    Quote quote = ledger.QuoteOf(instrument);
    // Where there is no lower limit, nine tenths of the last price stand in for it: 200 gives 180
    // before rounding.
    Decimal low = quote.lowerLimit > 0 ? quote.lowerLimit : (quote.last * Decimal(0.9)).RoundedDown();
    // Quantities count in lots for Hong Kong and in ones elsewhere. With a lot of 100, an order
    // for three units is for 300, and the partial fill of one unit leaves 200 open.
    Decimal unit = instrument.market == Market::HongKong ? instrument.lot : Decimal(1);
    auto buy = [&](int units, Decimal price) -> Ledger::Entry& {
        auto order = MakeOrder(instrument, account);
        order.price = price;
        order.original = unit * units;
        return *ledger.FindById(ledger.Place(order).id);
    };
    buy(2, low);
    // The market has touched its price once, and left before it was filled.
    if (auto& entry = buy(3, quote.low); entry.order.state == State::Taken && !quote.isCollecting)
        ledger.FillOrder(entry, unit, quote.low, {});
    // The odd 0.0003 takes the price off the usual steps, for the order that is to be refused.
    buy(1, low + Decimal(0.0003));
}

}

Setup WithSampleHoldings(Setup setup, PriceSource& prices)
{
    // The code below takes the first user, which an empty list doesn't have.
    if (setup.users.empty())
        return setup;
    auto& accounts = setup.users.front().accounts;
    for (Market market : { Market::Stocks, Market::Futures }) {
        // Only the first account of each market is extended; further ones stay as the setup
        // describes them.
        if (auto first = std::ranges::find(accounts, market, &AccountSetup::market); first != accounts.end())
            AddHoldings(*first, prices);
    }
    return setup;
}

std::string SampleSymbolLists()
{
    return "<Result><Data><Group grp='1' gname='手機自選' src='APP'>"
           "<Row sno='2330' area='TW' mkt='TSE' type='TSE'/><Row sno='0050' area='TW' mkt='TSE' type='TSE'/>"
           "<Row sno='FITX@N1' area='TW' mkt='TFE' type='TFE'/><Row sno='HSI' area='HK' mkt='HK' type='HK'/>"
           "<Row sno='0700' area='HK' mkt='HK' type='HK'/><Row sno='AAPL' area='US' mkt='US' type='US'/>"
           "</Group></Data></Result>";
}

void PlaceSampleOrders(Ledger& ledger, const Setup& setup)
{
    for (auto& account : ledger.Accounts()) {
        if (account->user == setup.users.front().id || IsFollowed(setup, *account))
            PlaceOrders(ledger, *account);
    }
}

// Meant to be called again and again: calls before m_next return at once, so the caller needs no
// timing of its own.
void BusyCustomers::Trade(Ledger& ledger, const Setup& setup)
{
    constexpr std::int64_t PauseMs = 12'000;
    constexpr const char* Stocks[] = { "2330", "2317", "1101", "2454", "2603" };
    if (ledger.Now() < m_next)
        return;
    // Set before the accounts are visited, so a round in which nothing could be traded also counts
    // as one.
    m_next = ledger.Now() + PauseMs;
    for (auto& account : ledger.Accounts()) {
        auto market = account->setup.market;
        if (!IsFollowed(setup, *account) || market == Market::HongKong)
            continue;
        // Two turns share a stock, first a buy and then a sale: turns 0 and 1 take "2330", turns 2
        // and 3 "2317", and after turn 9 the list starts again.
        auto* code = Stocks[m_turn / 2 % std::ssize(Stocks)];
        auto held = std::ranges::find_if(account->stakes, [&](auto& stake) { return !stake->instrument.isOption; });
        auto instrument = market == Market::Stocks ? ledger.Prices().Find(market, code)
            : held != account->stakes.end()        ? std::optional((*held)->instrument)
                                                   : std::nullopt;
        if (!instrument || !ledger.IsOpen(*instrument, "0", ledger.Now()))
            continue;
        bool isBuy = m_turn % 2 == 0;
        auto quote = ledger.QuoteOf(*instrument);
        auto order = MakeOrder(*instrument, *account);
        order.side = isBuy ? "B" : "S";
        order.price = isBuy ? quote.ask : quote.bid;
        // Runs through 1, 1, 2, 2, 3, 3 in step with the pairs of turns, so a sale has the
        // quantity of the buy before it.
        order.original = 1 + m_turn / 2 % 3;
        // A side of the book without a price gives no order.
        if (order.price > 0)
            ledger.Place(order);
    }
    ++m_turn;
}

}
