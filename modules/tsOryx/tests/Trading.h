/*
 * Extends the logged-in terminal to three accounts: stocks, futures and Hong Kong. LogInEverywhere
 * must come first, because Run picks one of these accounts by market. The static builders make the
 * rows for Run, and At reads the typed records that it left in the set.
 */
#pragma once

#include "modules/tsOryx/tests/Terminal.h"

// A terminal with accounts in every market, on a Monday morning.
class Trading : public Terminal {
protected:
    // Counts on from 1, so Stocks is 2, Futures 4 and HongKong 5. The numbers go to the service as
    // they are.
    enum TradeMarket { AccountPages = 1, Stocks, Offers, Futures, HongKong, Mix };

    // The broker starts on the same day that the order rows below carry as their date.
    Trading(broker::Options options = { .start = broker::Time::FromText("20260105 100000") })
        : Terminal(std::move(options))
    {
    }

    void LogInEverywhere(const std::string& settings = {})
    {
        LogIn("<HKStockServer>" + broker.HKQueryBase() + "</HKStockServer><HKStockServerForTrade>"
            + broker.HKOrderBase() + "</HKStockServerForTrade>" + settings);
        stock = futures = hongKong = account;
        futures.AccountId = broker.Accounts(user, broker::Market::Futures).at(0);
        futures.MarketKind = 2;
        hongKong.AccountId = broker.Accounts(user, broker::Market::HongKong).at(0);
        hongKong.MarketKind = 3;
        // Follows the account numbers set above, since it copies them.
        for (auto* one : { &stock, &futures, &hongKong })
            one->BlockId = one->AccountId;
    }

    const TSAccount& AccountOf(int market) const
    {
        // Markets without an account of their own here, such as Offers and Mix, use the stock
        // account.
        return market == Futures ? futures : market == HongKong ? hongKong : stock;
    }

    int Run(int market, int command, const TSRows& rows, const TSRowObjects* objects = nullptr)
    {
        // A new set for each run keeps earlier records out. References obtained from At end with
        // it.
        set = std::make_unique<CResultSet>();
        return service->RunBatchByUrl(
            market, command, { &AccountOf(market) }, nullptr, rows, objects, result, set.get());
    }

    template <class Record> const Record& At(std::size_t index) const
    {
        // A wrong index or record type throws, which fails the test instead of reading something
        // else.
        return dynamic_cast<const Record&>(*set->Records.at(index));
    }

    static TSTexts StockOrder(
        const char* code, const char* side, const char* quantity, const char* price, const char* tradeType = "0")
    {
        // Here the side stands before the code. In the futures and Hong Kong rows the code comes
        // first.
        return { "20260105", tradeType, "0", side, code, quantity, "0", price, "5", "客戶", "", "", "0", "", "0" };
    }
    static TSTexts FuturesOrder(const char* code, const char* side, const char* quantity, const char* price)
    {
        return { "20260105", "0", code, side, "0", price, quantity, "2", "0", "", "", "5", "客戶" };
    }
    static TSTexts HKOrder(const char* code, const char* side, const char* quantity, const char* price)
    {
        return { "20260105", "HK", code, side, "0", quantity, "0", price, "HKD", "0", "0", "客戶", "R" };
    }
    static TSTexts InBatch(const TSAccount& account, TSTexts row)
    {
        // The row is a copy. The account number goes in front and moves each other column back by
        // one.
        row.insert(row.begin(), account.AccountId);
        return row;
    }

    TSAccount stock;
    TSAccount futures;
    TSAccount hongKong;
    std::unique_ptr<CResultSet> set;
};
