#pragma once

#include "libs/broker/tsobj.h"
#include "modules/tsOryx/engine/Xml.h"

#include <optional>

namespace oryx {

// By what an order and the row that answers it know each other. What one of them doesn't tell is empty.
struct OrderMarks {
    CString CID; // what the sender called it
    CString OID, OrderNo; // how the broker names it: known of changes only
    CString Account;
    CString Symbol, Symbol2;
    char Side = 0; // B or S
    CString Price, Quantity;
    bool IsRefusal = false; // of a row
};

OrderMarks MarksOf(XmlElement row);
bool IsRefusal(XmlElement row);
char SideLetter(std::string_view side); // of a number or a side's letters; 0: neither

template <class Record> OrderMarks MarksOf(const Record& order)
{
    OrderMarks marks {
        .Account = order.AID, .Side = SideLetter(order.BS), .Price = order.Price, .Quantity = order.Qoriginal
    };
    if constexpr (requires { order.CID; })
        marks.CID = order.CID;
    if constexpr (requires { order.OID; }) {
        marks.OID = order.OID;
        marks.OrderNo = order.OrderNo;
    } else {
        marks.OID = order.IOID;
    }
    if constexpr (requires { order.CommID; }) {
        marks.Symbol = order.CommID;
        marks.Symbol2 = order.CommID2;
    } else {
        marks.Symbol = order.StockID;
    }
    return marks;
}

// The order that each row answers, by its place; none: none of them, or it can't be told. Rows may come in any order,
// twice, or be about others' orders. A row that names no order counts by its place, unless there are more or fewer rows
// than orders, or a row shows that places mean nothing: by its name, or the price and quantity of another order. But a
// refused order has no number, so a refusal with one is another's.
std::vector<std::optional<std::size_t>> MatchAnswers(
    const std::vector<OrderMarks>& orders, const std::vector<OrderMarks>& rows);

}
