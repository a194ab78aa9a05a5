#include "modules/tsOryx/engine/RIRObj.h"
#include "modules/tsOryx/engine/Texts.h"
#include "modules/tsOryx/requests/XMLParser.h"
#include "platform/text/number.h"

#include <algorithm>

// Numbers and codes as they stand in forms and replies.

namespace oryx {

namespace {

double Real(const CString& text)
{
    return ReadNumber(text).value_or(0);
}
CString Text(std::int64_t number)
{
    return std::to_string(number);
}
CString Text6(double number)
{
    return FormatText("%.6f", number);
}

bool IsAmong(std::int64_t number, std::initializer_list<int> list)
{
    return std::find(list.begin(), list.end(), number) != list.end();
}

bool IsYes(std::string_view text)
{
    return text == "Y" || text == "y";
}

// From 90 on nothing of the order is in force any more, but for three codes.
bool IsGone(std::int64_t status)
{
    return status >= 90 && !IsAmong(status, { 97, 98, 99 });
}

int KeepKnown(CString& status, std::initializer_list<int> known)
{
    if (!status.IsEmpty() && IsAmong(ReadInteger(status), known))
        return 1;
    status = "99";
    return 0;
}

constexpr const char* Sides[] = { "B", "S", "MB", "MS", "OB", "OS" };

}

CString CXMLParser::TradeTypeToCode(const CString& number)
{
    auto side = ReadInteger(number);
    return side >= 1 && side <= std::ssize(Sides) ? Sides[side - 1] : "";
}

CString CXMLParser::CodeToTradeType(std::string_view code)
{
    auto found = std::find_if(std::begin(Sides), std::end(Sides), [&](auto* side) { return code == side; });
    return found == std::end(Sides) ? CString() : Text(found - std::begin(Sides) + 1);
}

CString CXMLParser::ConditionToCode(const CString& number)
{
    constexpr const char* codes[] = { "R", "F", "I" };
    auto condition = number.IsEmpty() ? -1 : ReadInteger(number);
    return condition >= 0 && condition < std::ssize(codes) ? codes[condition] : "";
}

CString CXMLParser::CodeToCondition(std::string_view code)
{
    return code.starts_with('R') ? "0" : code.starts_with('F') ? "1" : code.starts_with('I') ? "2" : "99";
}

CString CXMLParser::KindToCode(const CString& number)
{
    auto kind = ReadInteger(number);
    return kind == 0 ? "S" : kind == 1 ? "F" : "";
}
CString CXMLParser::ZeroOneToCode(std::string_view text)
{
    return text == "0" || text == "1" ? text : "999";
}

CString CXMLParser::YesFlags3(std::string_view a, std::string_view b, std::string_view c)
{
    return Text(IsYes(a) + 2 * IsYes(b) + 4 * IsYes(c));
}

CString CXMLParser::YesFlags4(std::string_view a, std::string_view b, std::string_view c, std::string_view d)
{
    return Text(IsYes(a) + 2 * IsYes(b) + 8 * IsYes(c) + 4 * IsYes(d));
}

int CXMLParser::CheckStatusA(CString& status)
{
    return KeepKnown(status, { 0, 1, 3, 4, 5, 6, 9, 11, 31, 39, 41, 49, 61, 69 });
}
int CXMLParser::CheckStatusB(CString& status)
{
    return KeepKnown(status, { 0, 10, 20, 30, 40, 50, 80, 90 });
}
CString CXMLParser::StatusFlagC(const CString& status)
{
    return IsAmong(ReadInteger(status), { 0, 10, 15, 20, 25, 30, 50 }) ? "0" : "1";
}
CString CXMLParser::StatusFlagD(const CString& status)
{
    return IsAmong(ReadInteger(status), { 0, 5, 10, 20, 90 }) ? "0" : "1";
}

CString CXMLParser::StateFromStatus(const CString& status, const CString& quantity)
{
    if (status[0] >= 'A' && status[0] <= 'Z')
        return "0";
    auto number = ReadInteger(status);
    if (IsAmong(number, { 0, 5, 10, 30, 40, 45, 50, 55, 60, 70, 90, 97, 98, 99 }))
        return quantity.IsEmpty() || Real(quantity) == 0 ? "0" : "2";
    return number > 90 ? "1" : "0";
}

CString CXMLParser::SubtractByStatus(
    std::string_view a, std::string_view b, std::string_view c, std::string_view status)
{
    auto number = ReadInteger(status);
    return IsGone(number) ? CString("0") : Difference(a, number >= 30 ? c : b);
}

CString CXMLParser::SubtractByStatusFloat(const CString& a, const CString& b, const CString& c, const CString& status)
{
    auto number = ReadInteger(status);
    return IsGone(number) ? Text6(0) : DifferenceFloat(a, number >= 30 ? c : b);
}

CString CXMLParser::DifferenceByStatus(std::string_view a, std::string_view b, std::string_view status)
{
    return IsGone(ReadInteger(status)) ? CString("0") : Difference(a, b);
}

CString CXMLParser::Difference(std::string_view a, std::string_view b)
{
    return Text(ReadInteger(a) - ReadInteger(b));
}
CString CXMLParser::DifferenceFloat(const CString& a, const CString& b)
{
    return Text6(Real(a) - Real(b));
}
CString CXMLParser::Sum(std::string_view a, std::string_view b)
{
    return Text(ReadInteger(a) + ReadInteger(b));
}
CString CXMLParser::Product4(const CString& a, const CString& b)
{
    return FormatText("%.4f", Real(a) * Real(b));
}
CString CXMLParser::Net3(const CString& a, const CString& b, const CString& c)
{
    return Text(ReadInteger(a) + ReadInteger(b) - ReadInteger(c));
}
CString CXMLParser::Net3Float(const CString& a, const CString& b, const CString& c)
{
    return Text6(Real(a) + Real(b) - Real(c));
}

CString CXMLParser::NetIfNotNegative(const CString& a, const CString& b, const CString& c, const CString& d)
{
    auto more = ReadInteger(c) - ReadInteger(d);
    return Text(ReadInteger(a) - ReadInteger(b) + std::max<std::int64_t>(more, 0));
}

CString CXMLParser::SplitBoardUnits(const CString& a1, const CString& a2, const CString& a3, const CString& b1,
    const CString& b2, const CString& b3, const CString& symbol, bool oddPart)
{
    auto whole = ReadInteger(a1) + ReadInteger(a2) - ReadInteger(a3);
    auto odd = ReadInteger(b1) + ReadInteger(b2) - ReadInteger(b3);
    int isKnown = 0;
    int unit = GetServiceObject().GetUnitSize(symbol, &isKnown);
    if (isKnown && unit > 0) {
        auto total = whole + odd;
        odd = ((total % unit) + unit) % unit;
        whole = total - odd;
    }
    return Text(oddPart ? odd : whole);
}

int CXMLParser::GetUnitSize(const CString& symbol)
{
    constexpr int usual = 1000;
    int isFound = 0;
    int size = GetServiceObject().GetUnitSize(symbol, &isFound);
    return size > 0 ? size : usual;
}

}
