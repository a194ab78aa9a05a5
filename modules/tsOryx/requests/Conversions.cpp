#include "modules/tsOryx/requests/Conversions.h"

#include "modules/tsOryx/engine/Texts.h"
#include "modules/tsOryx/requests/XMLParser.h"

#include <algorithm>
#include <charconv>

namespace oryx {

namespace {

int Number(std::string_view text)
{
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

struct Moment {
    CString date;
    CString time;
};

std::optional<Moment> Split(std::string_view text)
{
    Moment moment;
    if (!CXMLParser::SplitDateTime(text, moment.date, moment.time))
        return {};
    return moment;
}

std::optional<Moment> SplitExactly(std::string_view text)
{
    Moment moment;
    if (!CXMLParser::SplitDateTimeMs(text, moment.date, moment.time))
        return {};
    return moment;
}

}

std::optional<CString> SideNumber(std::string_view text, XmlElement)
{
    return CXMLParser::CodeToTradeType(text);
}
std::optional<CString> ConditionNumber(std::string_view text, XmlElement)
{
    return CXMLParser::CodeToCondition(text);
}
std::optional<CString> SessionNumber(std::string_view text, XmlElement)
{
    return CXMLParser::ZeroOneToCode(text);
}
std::optional<CString> YesNumber(std::string_view text, XmlElement)
{
    return CXMLParser::YesFlags3(text, "", "");
}
std::optional<CString> ZeroWhenEmpty(std::string_view text, XmlElement)
{
    return text.empty() ? "0" : text;
}
std::optional<CString> AlwaysZero(std::string_view, XmlElement)
{
    return "0";
}

std::optional<CString> ProductNumber(std::string_view text, XmlElement)
{
    constexpr const char* products[] = { "FS", "PT", "BD" };
    CString name = text;
    for (int i = 0; i < std::ssize(products); ++i) {
        if (name.CompareNoCase(products[i]) == 0)
            return FormatText("%d", i + 1);
    }
    return {};
}

// ---- Moments ------------------------------------------------------------------------------------------------------

std::optional<CString> DateOf(std::string_view text, XmlElement)
{
    auto moment = Split(text);
    return moment ? std::optional(moment->date) : std::nullopt;
}

std::optional<CString> TimeOf(std::string_view text, XmlElement)
{
    auto moment = Split(text);
    return moment ? std::optional(moment->time) : std::nullopt;
}

std::optional<CString> ExactDateOf(std::string_view text, XmlElement)
{
    auto moment = SplitExactly(text);
    return moment ? std::optional(moment->date) : std::nullopt;
}

std::optional<CString> ExactTimeOf(std::string_view text, XmlElement)
{
    auto moment = SplitExactly(text);
    return moment ? std::optional(moment->time.Left(6)) : std::nullopt;
}

std::optional<CString> MillisecondsOf(std::string_view text, XmlElement)
{
    auto moment = SplitExactly(text);
    return moment ? std::optional(moment->time) : std::nullopt;
}

std::optional<CString> TimeOrText(std::string_view text, XmlElement row)
{
    auto time = TimeOf(text, row);
    return time ? time : CString(text);
}

std::optional<CString> TimeOrDigits(std::string_view text, XmlElement row)
{
    auto time = TimeOf(text, row);
    return time ? time : CString(text.substr(0, 6));
}

std::optional<CString> ClockTime(std::string_view text, XmlElement)
{
    return CString(text.substr(0, 6));
}

std::optional<CString> ClockMilliseconds(std::string_view text, XmlElement)
{
    if (text.size() != 6 && text.size() != 9)
        return {};
    return CString(text.substr(0, 6)) + "." + (text.size() == 9 ? text.substr(6) : std::string_view("000"));
}

// ---- States -------------------------------------------------------------------------------------------------------

std::optional<CString> FailureFlag(std::string_view state, XmlElement)
{
    return CXMLParser::StateFromStatus(state, "0.0");
}
std::optional<CString> ConditionalFlag(std::string_view state, XmlElement)
{
    return CXMLParser::StatusFlagC(state);
}
std::optional<CString> SlicedFlag(std::string_view state, XmlElement)
{
    return CXMLParser::StatusFlagD(state);
}

std::optional<CString> ReachFlag(std::string_view type, XmlElement)
{
    return type == "10" ? "1" : "0";
}

std::optional<CString> EventAction(std::string_view text, XmlElement)
{
    CString action = text;
    CXMLParser::CheckStatusA(action);
    return action;
}

std::optional<CString> SlicedAction(std::string_view text, XmlElement)
{
    CString action = text;
    CXMLParser::CheckStatusB(action);
    return action;
}

std::optional<CString> OrderKind(std::string_view type, XmlElement row)
{
    if (!type.empty())
        return type;
    auto isPreOrder = AttributeText(row, "IsPreOrder");
    return isPreOrder.empty() ? std::nullopt : YesNumber(isPreOrder, row);
}

std::optional<CString> Permissions(std::string_view canCancel, XmlElement row)
{
    return CXMLParser::YesFlags4(canCancel, AttributeText(row, "CanModify"), "", AttributeText(row, "CanHigh"));
}

std::optional<CString> StandingPermissions(std::string_view canCancel, XmlElement row)
{
    return CXMLParser::YesFlags3(canCancel, AttributeText(row, "CanExecute"), AttributeText(row, "CanSuspend"));
}

bool IsSuccess(std::string_view code)
{
    return code.find_first_not_of('0') == code.npos;
}
std::optional<CString> SuccessFlag(std::string_view code, XmlElement)
{
    return IsSuccess(code) ? "1" : "0";
}

std::optional<CString> RowStatus(std::string_view errCode, XmlElement row)
{
    return errCode.empty() && AttributeText(row, "ErrMsg").empty() ? "0" : "8200";
}

// ---- Quantities ---------------------------------------------------------------------------------------------------

CString InShares(const CString& quantity, const CString& tradeType, const CString& stockId)
{
    bool isInUnits = tradeType.IsEmpty() || tradeType == "0" || tradeType == "2";
    if (!isInUnits || quantity.IsEmpty())
        return quantity;
    constexpr std::int64_t limit = 1'000'000'000'000;
    auto units = std::clamp<std::int64_t>(std::strtoll(quantity, nullptr, 10), -limit, limit);
    return std::to_string(units * std::min(CXMLParser::GetUnitSize(stockId), 1'000'000));
}

std::optional<CString> Shares(std::string_view quantity, XmlElement row)
{
    return InShares(quantity, AttributeText(row, "TT"), AttributeText(row, "StockID"));
}

std::optional<CString> ReducedQuantity(std::string_view original, XmlElement row)
{
    auto next = AttributeText(row, "Qnext");
    auto current = AttributeText(row, "Qcurrent");
    return CXMLParser::SubtractByStatus(original, next.empty() ? current : next, current, AttributeText(row, "State"));
}

std::optional<CString> OpenQuantity(std::string_view current, XmlElement row)
{
    return CXMLParser::Difference(current, AttributeText(row, "Qmatched"));
}

std::optional<CString> ReducedShares(std::string_view original, XmlElement row)
{
    return Shares(*ReducedQuantity(original, row), row);
}
std::optional<CString> OpenShares(std::string_view current, XmlElement row)
{
    return Shares(*OpenQuantity(current, row), row);
}
std::optional<CString> WholeNumber(std::string_view text, XmlElement)
{
    return CXMLParser::Sum(text, "");
}
std::optional<CString> Amount(std::string_view price, XmlElement row)
{
    return CXMLParser::Product4(price, AttributeText(row, "Qmatched"));
}

// ---- Orders of rows -----------------------------------------------------------------------------------------------

int CompareCreateTime(XmlElement a, XmlElement b)
{
    auto moment = [](XmlElement row) { return Split(AttributeText(row, "CreateTime")).value_or(Moment {}); };
    auto first = moment(a);
    auto second = moment(b);
    return CompareIntPair(Number(first.date), Number(first.time), Number(second.date), Number(second.time));
}

int CompareMatchTime(XmlElement a, XmlElement b)
{
    auto number = [](XmlElement row, const char* name) { return Number(AttributeText(row, name)); };
    return CompareIntPair(number(a, "TDate"), number(a, "MatchTime"), number(b, "TDate"), number(b, "MatchTime"));
}

int CompareStockId(XmlElement a, XmlElement b)
{
    return AttributeText(a, "StockID").compare(AttributeText(b, "StockID"));
}

int CompareProduct(XmlElement a, XmlElement b)
{
    auto isOption = [](XmlElement row) {
        auto type = AttributeText(row, "ProductType");
        return type == "1" || type == "2";
    };
    if (isOption(a) != isOption(b))
        return isOption(a) ? 1 : -1;
    return AttributeText(a, "CommID").compare(AttributeText(b, "CommID"));
}

}
