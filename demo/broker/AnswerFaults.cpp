/*
 * Answers a form as the broker would and then spoils the reply as the given faults demand.
 * AnswerUnderFaults gets the regular answer, has SpoilRows rewrite the rows of its XML, and keeps
 * the result in the core under the form's u0 field, so that a later request can be given an
 * earlier reply. The request is carried out in full except where an earlier answer is returned at
 * once.
 */
#include "demo/broker/AnswerFaults.h"

#include <algorithm>
#include <pugixml.hpp>
#include <sstream>
#include <utility>

namespace broker {

namespace {

using Rows = std::vector<pugi::xml_node>;

// Changes only attributes that the row already has, so a caller can pass the names of several row
// formats.
void Set(pugi::xml_node row, std::initializer_list<const char*> names, const std::string& value)
{
    for (auto* name : names) {
        if (auto attribute = row.attribute(name))
            attribute.set_value(value.c_str());
    }
}

// To an order of the same symbol and side that another customer sent.
void GiveAway(const Rows& rows, bool isRefused)
{
    // The number goes up in its second use: the first row gets F1 and z9001, the next F2 and
    // z9002.
    for (int number = 1; auto row : rows) {
        Set(row, { "OID" }, "F" + std::to_string(number));
        Set(row, { "OrderNo" }, "z" + std::to_string(9000 + number++));
        Set(row, { "CID" }, "another terminal's");
        Set(row, { "Code", "ErrCode" }, isRefused ? "E121" : "");
        Set(row, { "CodeMsg", "ErrMsg" }, isRefused ? Demo("可用餘額不足") : "");
    }
}

// Moving the rows to the front one by one reverses them within their own parent: 1, 2, 3 becomes
// 3, 2, 1.
void TurnRound(const Rows& rows)
{
    for (auto row : rows)
        row.parent().prepend_move(row);
}

void TakeRows(Rows& rows)
{
    // Empties the list first, so that no handle to a removed node stays in it.
    for (auto row : std::exchange(rows, {}))
        row.parent().remove_child(row);
}

std::string SpoilRows(std::string document, const std::vector<Fault>& faults)
{
    constexpr FaultKind Kinds[] = { FaultKind::Foreign, FaultKind::Swap, FaultKind::NoIds, FaultKind::NoRows };
    // Without a fault for rows the text stays byte for byte; parsing and saving could alter it.
    if (std::ranges::none_of(Kinds, [&](auto kind) { return FindFault(faults, kind); }))
        return document;
    pugi::xml_document reply;
    reply.load_string(FromBig5(document).c_str(), pugi::parse_full);
    Rows rows;
    for (auto data : reply.child("Result").children("Data"))
        std::ranges::copy(data.children("Row"), std::back_inserter(rows));
    if (auto* fault = FindFault(faults, FaultKind::Foreign))
        GiveAway(rows, fault->value == "1");
    if (FindFault(faults, FaultKind::Swap))
        TurnRound(rows);
    if (auto* fault = FindFault(faults, FaultKind::NoIds))
        std::ranges::for_each(rows, [=](auto row) { Set(row, { fault->value == "1" ? "OID" : "CID" }, ""); });
    if (FindFault(faults, FaultKind::NoRows))
        TakeRows(rows);
    std::ostringstream text;
    reply.save(text, "", pugi::format_raw);
    return ToBig5(text.str(), Missing::XmlReference);
}

}

FormAnswer AnswerUnderFaults(Core& core, const std::string& page, const Form& form, const std::string& clientAddress,
    const std::vector<Fault>& faults)
{
    auto* repeat = FindFault(faults, FaultKind::Repeat);
    auto earlier = repeat ? core.lastAnswers[form.Get("u0")] : std::string();
    // With any value but "1" the request never reaches AnswerForm. With "1" it is carried out and
    // only the reply is old.
    if (!earlier.empty() && repeat->value != "1")
        return { earlier, "ok", form.Get("u0"), {} };
    auto answer = AnswerForm(core, page, form, clientAddress, faults);
    answer.text = SpoilRows(std::move(answer.text), faults);
    // Stored before the reply is exchanged, so the answers lag by one: after A, the requests for B
    // and C get A and B.
    if (answer.result == "ok" && FindPage(page)->traits & OrderPage)
        core.lastAnswers[form.Get("u0")] = answer.text;
    if (!earlier.empty())
        answer.text = earlier;
    // Comes last and replaces only the text: the order may have been taken although the client
    // reads that the server is busy.
    if (FindFault(faults, FaultKind::Busy))
        answer.text = ErrorDocument(core, BusyServer);
    return answer;
}

}
