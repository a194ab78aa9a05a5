#pragma once

#include "libs/orders/Order.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/tradegrid/ReportColumn.h"

#include <span>

// What a row shows of its order, or does with it.
enum class OrderField {
    Tick,
    Delete,
    Send,
    DeleteAndSend,
    Account,
    Session,
    EmergingLots, // whole or odd
    OrderType,
    OrderTypeText,
    SellFirst,
    Auction,
    Side,
    Market,
    Product,
    ChangeProduct,
    LastPrice,
    Quantity,
    Method,
    Price,
    Offset,
    DayTrade,
    Condition,
    Currency,
    LongValid,
};

struct OrderColumn {
    OrderField field;
    UINT caption;
    int width;
};

// How the pages with many orders differ.
struct MultiOrderPage {
    UINT templateId = 402;
    int barType = BarStock;
    std::vector<int> accountKinds;
    std::vector<OrderColumn> columns; // their index is that of the cell
    bool hasTextButtons = false;
    bool isAfterHours = false; // every order is for the session at a fixed price
    bool offersOddLots = true; // a row may turn from lots to odd shares
    bool asksToSellFirst = false; // and keeps out who may not
    bool turnsTwoLegs = true; // else the side of two legs is fixed
    bool importsStrategyLegs = true;
    bool sendsFromOneAccount = false; // that of the account box; otherwise the box only chooses which rows show
    bool judgesEachOrder = false; // of those handed over: one that breaks a rule stays out, and the others come in

    static const MultiOrderPage Stock, Emerging, FutOpt, Overseas;
    static const MultiOrderPage VariantStock, VariantFutOpt, VariantOverseas;

    GX_DEAL GetMarket() const { return DealKindOfBar(barType); }
    bool IsFor(const COrder& order) const; // that of contracts is for all of them
    bool Has(OrderField field) const { return std::ranges::count(columns, field, &OrderColumn::field) > 0; }
    int FindColumn(OrderField field) const; // -1: none
    std::vector<ZoltFieldReport> MakeColumnTable() const;
};
