/*
 * Turns one event of an order into a text record of fixed columns, with one layout for stocks and
 * another for futures and options. Small helpers bring numbers and texts to a width, so that later
 * columns keep their places. Events without a record give an empty text before any column is
 * built.
 */
#include "demo/broker/SalesLines.h"

#include "demo/broker/Ledger.h"

namespace broker {

namespace {

// Fills up with zeros on the left: 5 in four columns becomes "0005". A longer number is kept
// whole, as the minimum keeps the unsigned difference from wrapping.
std::string PadNumber(std::int64_t number, std::size_t width)
{
    auto text = std::to_string(number);
    return std::string(width - std::min(width, text.size()), '0') + text;
}

// Unlike PadNumber, this cuts to the width and keeps the last digits: "123456789" in eight columns
// becomes "23456789".
std::string Number(const std::string& digits, std::size_t width)
{
    auto known = std::min(width, digits.size());
    return std::string(width - known, '0') + digits.substr(digits.size() - known);
}

std::string Padded(std::string text, std::size_t width)
{
    text.resize(width, ' ');
    return text;
}

std::string Side(const std::string& side)
{
    return side.empty() ? " " : IsBuy(side) ? "B" : "S";
}

}

std::string SalesAccount(const std::string& accountId)
{
    // Without a dash, find gives npos, and adding one wraps to 0, so the whole id is returned.
    return accountId.substr(accountId.find('-') + 1);
}

std::string SalesLine(const Order& order, const Event& event)
{
    bool isStock = order.market == Market::Stocks;
    if (event.action > 9 || order.market == Market::HongKong
        || (isStock && (order.tradeType == "5" || event.action == 6)))
        return {};
    bool isFill = event.action == 5;
    auto head = PadNumber(isFill            ? 88
                        : event.action == 9 ? 2
                                            : event.action,
                    2)
        + SalesAccount(order.account) + Padded(order.number, 5);
    auto tail = order.tradeDate + event.time.ClockText() + Number(event.fillId, 8);
    Decimal price = isFill ? event.price : order.price;
    auto quantity = event.QuantityIn(order).Whole();
    if (isStock) {
        auto* kind = order.tradeType == "0" ? "0" : order.tradeType == "2" ? "1" : "2";
        auto* credit = order.orderType == "5" ? "3" : order.orderType == "6" ? "4" : "0";
        return "10" + head + kind + credit + Side(order.side) + Padded(order.symbol, 6)
            + PadNumber((price * 100).Whole(), 8) + PadNumber(quantity, 8) + Padded("", 14) + tail;
    }
    auto leg = [](const std::string& symbol, const std::string& side, Decimal legPrice) {
        // Decimals are dropped by scaling: 230.5 becomes "0000230500". The sign is lost here too.
        return Padded(symbol, 10) + Side(side) + PadNumber(std::abs((legPrice * 1000).Whole()), 10);
    };
    auto* offset = order.offset == "1" ? "1" : order.offset == "3" ? "2" : "0";
    return std::string("11") + (order.tradeType == "1" || order.tradeType == "2" ? "O" : "F") + head + Side(order.side)
        + "L" + order.condition + offset + leg(order.symbol, order.side, price)
        + leg(order.symbol2, order.side2, event.price2) + PadNumber(quantity, 4) + Padded("", 5) + tail;
}

}
