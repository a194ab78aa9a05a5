/*
 * Finds out which order each row of a reply answers. Both sides are first reduced to the same
 * marks, where an empty mark means unknown and so neither agrees nor contradicts. Rows with a
 * comparable name are matched first; the others then go by their place, but only if nothing in the
 * whole reply speaks against that. An order is given to one row at most, so the passes depend on
 * their sequence.
 */
#include "modules/tsOryx/requests/AnswerMatching.h"

#include "modules/tsOryx/requests/Conversions.h"
#include "platform/text/number.h"

#include <algorithm>
#include <ranges>

namespace oryx {

namespace {

bool Differ(const CString& a, const CString& b)
{
    return !a.IsEmpty() && !b.IsEmpty() && a != b;
}

bool Agree(const CString& a, const CString& b)
{
    return !a.IsEmpty() && a == b;
}

bool IsPossible(const OrderMarks& order, const OrderMarks& row)
{
    bool isOther = Differ(order.CID, row.CID) || Differ(order.OID, row.OID) || Differ(order.Account, row.Account);
    // A change may give the order another number, but never another id.
    isOther |= !Agree(order.OID, row.OID) && Differ(order.OrderNo, row.OrderNo);
    // Order A/B and row B/A can thus be the same. The sides aren't compared in this case.
    if (!order.Symbol2.IsEmpty() && Agree(order.Symbol2, row.Symbol)) // the legs the other way round
        return !isOther && !Differ(order.Symbol, row.Symbol2);
    isOther |= Differ(order.Symbol, row.Symbol) || Differ(order.Symbol2, row.Symbol2);
    return !isOther && (!order.Side || !row.Side || order.Side == row.Side);
}

bool IsNamed(const OrderMarks& order, const OrderMarks& row)
{
    return Agree(order.CID, row.CID) || Agree(order.OID, row.OID) || Agree(order.OrderNo, row.OrderNo);
}

bool HasNumbersOf(const OrderMarks& order, const OrderMarks& row)
{
    // Compares values rather than spelling, so "10.50" agrees with "10.5". A text that isn't a
    // number agrees with nothing.
    auto agree = [](const CString& a, const CString& b) { return ReadNumber(a) && ReadNumber(a) == ReadNumber(b); };
    return agree(order.Price, row.Price) && agree(order.Quantity, row.Quantity);
}

bool HasName(const OrderMarks& row, const std::vector<OrderMarks>& orders)
{
    // Asks only whether some order has the same kind of name, not whether the names are equal. A
    // row whose kind of name no order has is treated as nameless.
    return std::ranges::any_of(orders, [&](auto& order) {
        return (!order.CID.IsEmpty() && !row.CID.IsEmpty()) || (!order.OID.IsEmpty() && !row.OID.IsEmpty())
            || (!order.OrderNo.IsEmpty() && !row.OrderNo.IsEmpty());
    });
}

}

char SideLetter(std::string_view side)
{
    if (side.empty())
        return 0;
    // Only the last character counts: an odd digit is B, an even one S, so "12" gives S.
    auto last = side.back();
    if (last >= '1' && last <= '6')
        return last % 2 ? 'B' : 'S';
    return last == 'B' || last == 'S' ? last : 0;
}

OrderMarks MarksOf(XmlElement row)
{
    // The names stand in order of precedence: a later one is read only while the value is still
    // empty.
    auto first = [&](std::initializer_list<const char*> names) {
        CString value;
        for (auto* name : names) {
            if (value.IsEmpty())
                value = ReadAttribute(row, name);
        }
        return value;
    };
    return { .CID = first({ "CID" }),
        .OID = first({ "OID", "IOID", "SAOID" }),
        .OrderNo = first({ "OrderNo" }),
        .Account = first({ "AID" }),
        .Symbol = first({ "CommID", "StockID" }),
        .Symbol2 = first({ "CommID2" }),
        .Side = SideLetter(AttributeText(row, "BS")),
        .Price = ReadAttribute(row, "Price"),
        .Quantity = ReadAttribute(row, "Qoriginal"),
        .IsRefusal = IsRefusal(row) };
}

bool IsRefusal(XmlElement row)
{
    return !IsSuccess(AttributeText(row, "Code")) || !AttributeText(row, "ErrCode").empty()
        || !AttributeText(row, "ErrMsg").empty();
}

std::vector<std::optional<std::size_t>> MatchAnswers(
    const std::vector<OrderMarks>& orders, const std::vector<OrderMarks>& rows)
{
    std::vector<std::optional<std::size_t>> places(rows.size());
    std::vector<bool> isAnswered(orders.size());
    auto take = [&](std::size_t row, std::size_t order) {
        places[row] = order;
        isAnswered[order] = true;
    };
    auto isFor = [&](std::size_t row, std::size_t order) {
        return order < orders.size() && !isAnswered[order] && IsPossible(orders[order], rows[row]);
    };
    // True if the row's numbers miss the order in its own place but fit another open one. With
    // orders of 10 and 20 at equal quantity, a first row saying 20 shows that places mean nothing.
    auto hasNumbersOfAnother = [&](std::size_t row) {
        auto fits = [&](std::size_t order) { return isFor(row, order) && HasNumbersOf(orders[order], rows[row]); };
        return !fits(row) && std::ranges::any_of(std::views::iota(std::size_t(0), orders.size()), fits);
    };
    bool isInPlace = rows.size() == orders.size();
    for (std::size_t row = 0; row < rows.size(); ++row) {
        if (!HasName(rows[row], orders))
            continue;
        auto isNamed = [&](std::size_t order) { return isFor(row, order) && IsNamed(orders[order], rows[row]); };
        // The row's own place is tried first, so that orders sharing a name are still answered in
        // their sequence.
        std::size_t order = isNamed(row) ? row : 0;
        while (order < orders.size() && !isNamed(order))
            ++order;
        // A named row that finds no order ends at orders.size(), which also rules out matching by
        // place.
        isInPlace &= order == row;
        if (order < orders.size())
            take(row, order);
    }
    // Needs all the names settled, since isFor rejects orders already taken. One nameless row that
    // can't belong to its place stops the matching by place for all.
    for (std::size_t row = 0; row < std::min(rows.size(), orders.size()); ++row)
        isInPlace &= places[row] || (isFor(row, row) && !hasNumbersOfAnother(row));
    for (std::size_t row = 0; row < rows.size() && isInPlace; ++row) {
        // Such a row stays without an order, but the other rows may still go by their places.
        bool isOfAnother = rows[row].IsRefusal && !rows[row].OrderNo.IsEmpty();
        if (!places[row] && !isOfAnother && isFor(row, row))
            take(row, row);
    }
    return places;
}

}
