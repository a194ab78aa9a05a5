/*
 * Turns the attribute texts of reply rows into the texts that fields and records hold, and
 * compares rows for sorting. The conversions share one signature, so tables can name them freely;
 * they get the row as well, for values that depend on a second attribute. An empty optional means
 * that there is no value, which differs from an empty text. Moments go through two splitters, a
 * lenient and a strict one. Share counts are built by chaining: first the quantity is worked out,
 * then Shares converts it.
 */
#include "modules/tsOryx/requests/Conversions.h"

#include "modules/tsOryx/engine/Texts.h"
#include "modules/tsOryx/requests/XMLParser.h"

#include <algorithm>
#include <charconv>

namespace oryx {

namespace {

int Number(std::string_view text)
{
    // The 0 stays when the text is empty, doesn't start with a number or overflows an int. Reading
    // stops at the first other character, so "12a" gives 12.
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

// Views into the text that was split, so it mustn't outlive that text.
struct Moment {
    std::string_view date;
    std::string_view time; // hhmmss
    std::string_view milliseconds;
};

constexpr std::size_t DateLength = 8, TimeLength = 6, ExactTimeLength = 9;

Moment Cut(std::string_view date, std::string_view time)
{
    // Needs at least six characters of time, because substr throws when it starts beyond the end.
    // "093015123" becomes "093015" and "123"; "093015" leaves the milliseconds empty.
    return { date, time.substr(0, TimeLength), time.substr(TimeLength) };
}

// "yyyymmdd hhmmss", with two or three more digits or without.
std::optional<Moment> Split(std::string_view text)
{
    // Eight digits, a blank and six digits make 15; two or three more make 17 or 18. The length is
    // checked first, so the ninth character exists when it's read. Whether the rest are digits
    // isn't checked.
    if ((text.size() != 15 && text.size() != 17 && text.size() != 18) || text[DateLength] != ' ')
        return {};
    return Cut(text.substr(0, DateLength), text.substr(DateLength + 1));
}

std::optional<Moment> SplitExactly(std::string_view text)
{
    // A time alone, of 6 or 9 characters, gets an empty date.
    if (text.size() == TimeLength || text.size() == ExactTimeLength)
        return Cut({}, text);
    // Two digits after the seconds are refused here, though Split takes them, so the milliseconds
    // are either missing or three digits long.
    return text.size() == 17 ? std::nullopt : Split(text);
}

CString WithMilliseconds(const Moment& moment)
{
    // The zeros stay where no milliseconds are copied over them: "093015" gives "093015.000", and
    // with "123" it gives "093015.123". The size leaves out the terminating zero.
    char text[] = "hhmmss.000";
    moment.time.copy(text, TimeLength);
    moment.milliseconds.copy(text + TimeLength + 1, ExactTimeLength - TimeLength);
    return { text, sizeof text - 1 };
}

}

std::optional<CString> SideNumber(std::string_view text, const ReplyRow&)
{
    return CXMLParser::CodeToTradeType(text);
}
std::optional<CString> ConditionNumber(std::string_view text, const ReplyRow&)
{
    return CXMLParser::CodeToCondition(text);
}
std::optional<CString> SessionNumber(std::string_view text, const ReplyRow&)
{
    return CXMLParser::ZeroOneToCode(text);
}
std::optional<CString> YesNumber(std::string_view text, const ReplyRow&)
{
    return CXMLParser::YesFlags3(text, "", "");
}
std::optional<CString> ZeroWhenEmpty(std::string_view text, const ReplyRow&)
{
    return text.empty() ? "0" : text;
}
std::optional<CString> AlwaysZero(std::string_view, const ReplyRow&)
{
    return "0";
}

std::optional<CString> ProductNumber(std::string_view text, const ReplyRow&)
{
    constexpr const char* products[] = { "FS", "PT", "BD" };
    CString name = text;
    for (int i = 0; i < std::ssize(products); ++i) {
        // Upper and lower case are the same, so "pt" gives 2. Other names give no value.
        if (name.CompareNoCase(products[i]) == 0)
            return FormatText("%d", i + 1);
    }
    return {};
}

// ---- Moments ------------------------------------------------------------------------------------------------------

std::optional<CString> DateOf(std::string_view text, const ReplyRow&)
{
    auto moment = Split(text);
    return moment ? std::optional<CString>(moment->date) : std::nullopt;
}

std::optional<CString> TimeOf(std::string_view text, const ReplyRow&)
{
    auto moment = Split(text);
    return moment ? std::optional<CString>(moment->time) : std::nullopt;
}

std::optional<CString> ExactDateOf(std::string_view text, const ReplyRow&)
{
    auto moment = SplitExactly(text);
    // For a time alone this is an empty text, not a missing value.
    return moment ? std::optional<CString>(moment->date) : std::nullopt;
}

std::optional<CString> ExactTimeOf(std::string_view text, const ReplyRow&)
{
    auto moment = SplitExactly(text);
    return moment ? std::optional<CString>(moment->time) : std::nullopt;
}

std::optional<CString> MillisecondsOf(std::string_view text, const ReplyRow&)
{
    auto moment = SplitExactly(text);
    if (!moment)
        return {};
    // A bare "093015" is returned unchanged, while "20300102 093015" gives "093015.000".
    return text.size() == TimeLength ? CString(text) : WithMilliseconds(*moment);
}

std::optional<CString> TimeOrText(std::string_view text, const ReplyRow& row)
{
    auto time = TimeOf(text, row);
    return time ? time : CString(text);
}

std::optional<CString> TimeOrDigits(std::string_view text, const ReplyRow& row)
{
    auto time = TimeOf(text, row);
    // "093015123" has no date and blank, so it isn't a moment and gives "093015". A text shorter
    // than six characters is kept whole.
    return time ? time : CString(text.substr(0, 6));
}

std::optional<CString> ClockTime(std::string_view text, const ReplyRow&)
{
    return CString(text.substr(0, 6));
}

std::optional<CString> ClockMilliseconds(std::string_view text, const ReplyRow&)
{
    if (text.size() != TimeLength && text.size() != ExactTimeLength)
        return {};
    // Unlike MillisecondsOf, this also adds ".000" to a bare six-digit time, and it takes no date.
    return WithMilliseconds(Cut({}, text));
}

// ---- States -------------------------------------------------------------------------------------------------------

std::optional<CString> FailureFlag(std::string_view state, const ReplyRow&)
{
    return CXMLParser::StateFromStatus(state, "");
}
std::optional<CString> ConditionalFlag(std::string_view state, const ReplyRow&)
{
    return CXMLParser::StatusFlagC(state);
}
std::optional<CString> SlicedFlag(std::string_view state, const ReplyRow&)
{
    return CXMLParser::StatusFlagD(state);
}

std::optional<CString> ReachFlag(std::string_view type, const ReplyRow&)
{
    return type == "10" ? "1" : "0";
}

std::optional<CString> EventAction(std::string_view text, const ReplyRow&)
{
    // The check changes the text in place, so it needs a string of its own; the view can't be
    // written to.
    CString action = text;
    CXMLParser::CheckStatusA(action);
    return action;
}

std::optional<CString> SlicedAction(std::string_view text, const ReplyRow&)
{
    CString action = text;
    CXMLParser::CheckStatusB(action);
    return action;
}

std::optional<CString> OrderKind(std::string_view type, const ReplyRow& row)
{
    // Type wins when it's there. Only an empty one falls back to IsPreOrder, which becomes "1" or
    // "0".
    return type.empty() ? YesNumber(AttributeText(row, "IsPreOrder"), row) : CString(type);
}

std::optional<CString> Permissions(std::string_view canCancel, const ReplyRow& row)
{
    return CXMLParser::YesFlags4(canCancel, AttributeText(row, "CanModify"), "", AttributeText(row, "CanHigh"));
}

std::optional<CString> StandingPermissions(std::string_view canCancel, const ReplyRow& row)
{
    return CXMLParser::YesFlags3(canCancel, AttributeText(row, "CanExecute"), AttributeText(row, "CanSuspend"));
}

bool IsSuccess(std::string_view code)
{
    // Nothing but zeros is found in "" and "0000", so both are a success; "0010" is not.
    return code.find_first_not_of('0') == code.npos;
}
std::optional<CString> SuccessFlag(std::string_view code, const ReplyRow&)
{
    return IsSuccess(code) ? "1" : "0";
}

std::optional<CString> RowStatus(std::string_view errCode, const ReplyRow& row)
{
    // Either a code or a message is enough to mark the row as refused.
    return errCode.empty() && AttributeText(row, "ErrMsg").empty() ? "0" : "8200";
}

// ---- Quantities ---------------------------------------------------------------------------------------------------

CString InShares(std::string_view quantity, std::string_view tradeType, std::string_view stockId)
{
    // A row without a session counts as one in units. In other sessions the quantity is in shares
    // already and passes unchanged, as does an empty one.
    bool isInUnits = tradeType.empty() || tradeType == "0" || tradeType == "2";
    if (!isInUnits || quantity.empty())
        return quantity;
    constexpr std::int64_t limit = 1'000'000'000'000;
    // Both factors are limited so that the product can't overflow: 10^12 times 10^6 is 10^18,
    // which fits 64 bits. With a unit size of 1000, "3" becomes "3000".
    auto units = std::clamp<std::int64_t>(ReadInteger(quantity), -limit, limit);
    return std::to_string(units * std::min(CXMLParser::GetUnitSize(stockId), 1'000'000));
}

std::optional<CString> Shares(std::string_view quantity, const ReplyRow& row)
{
    return InShares(quantity, AttributeText(row, "TT"), AttributeText(row, "StockID"));
}

std::optional<CString> ReducedQuantity(std::string_view original, const ReplyRow& row)
{
    // Without Qnext the current quantity takes its place, so both arguments are then the same.
    auto next = AttributeText(row, "Qnext");
    auto current = AttributeText(row, "Qcurrent");
    return CXMLParser::SubtractByStatus(original, next.empty() ? current : next, current, AttributeText(row, "State"));
}

std::optional<CString> OpenQuantity(std::string_view current, const ReplyRow& row)
{
    return CXMLParser::Difference(current, AttributeText(row, "Qmatched"));
}

std::optional<CString> ReducedShares(std::string_view original, const ReplyRow& row)
{
    // Subtracts in the row's own units and converts last. The result is dereferenced unchecked, so
    // ReducedQuantity has to go on returning a value in all cases.
    return Shares(*ReducedQuantity(original, row), row);
}
std::optional<CString> OpenShares(std::string_view current, const ReplyRow& row)
{
    return Shares(*OpenQuantity(current, row), row);
}
std::optional<CString> WholeNumber(std::string_view text, const ReplyRow&)
{
    return CXMLParser::Sum(text, "");
}
std::optional<CString> Amount(std::string_view price, const ReplyRow& row)
{
    return CXMLParser::Product4(price, AttributeText(row, "Qmatched"));
}

// ---- Orders of rows -----------------------------------------------------------------------------------------------

int CompareCreateTime(XmlElement a, XmlElement b)
{
    // A time that can't be read counts as date 0 and time 0, so it comes before the readable ones
    // in ascending order. Milliseconds are ignored: two rows of the same second are equal.
    auto moment = [](XmlElement row) { return Split(AttributeText(row, "CreateTime")).value_or(Moment {}); };
    auto first = moment(a);
    auto second = moment(b);
    return CompareIntPair(Number(first.date), Number(first.time), Number(second.date), Number(second.time));
}

int CompareMatchTime(XmlElement a, XmlElement b)
{
    auto date = [](XmlElement row) { return Number(AttributeText(row, "TDate")); };
    // A double, because a time that repeats the date, such as 20300102093015, is too large for an
    // int.
    auto time = [](XmlElement row) { return static_cast<double>(ReadInteger(AttributeText(row, "MatchTime"))); };
    return CompareIntDoublePair(date(a), time(a), date(b), time(b));
}

int CompareStockId(XmlElement a, XmlElement b)
{
    // Compared as text, so "1101" comes before "233".
    return AttributeText(a, "StockID").compare(AttributeText(b, "StockID"));
}

int CompareProduct(XmlElement a, XmlElement b)
{
    auto isOption = [](XmlElement row) {
        auto type = AttributeText(row, "ProductType");
        return type == "1" || type == "2";
    };
    // The kind decides before the name. Types other than "1" and "2" count as futures.
    if (isOption(a) != isOption(b))
        return isOption(a) ? 1 : -1;
    return AttributeText(a, "CommID").compare(AttributeText(b, "CommID"));
}

}
