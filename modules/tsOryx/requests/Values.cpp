#include "modules/tsOryx/engine/RIRObj.h"
#include "modules/tsOryx/requests/XMLParser.h"

#include <algorithm>

// Numbers and codes as they stand in forms and replies.

namespace oryx {

namespace {

std::int64_t Integer(const CString& text)
{
    constexpr std::int64_t Limit = 1'000'000'000'000'000; // sums of a few stay exact
    return std::clamp<std::int64_t>(std::strtoll(text, nullptr, 10), -Limit, Limit);
}

double Real(const CString& text) { return std::strtod(text, nullptr); }
CString Text(std::int64_t number) { return std::to_string(number); }
CString Text6(double number) { return FormatText("%.6f", number); }

bool IsAmong(std::int64_t number, std::initializer_list<int> list)
{
    return std::find(list.begin(), list.end(), number) != list.end();
}

bool IsYes(std::string_view text) { return text == "Y" || text == "y"; }

// From 90 on nothing of the order is in force any more, but for three codes.
bool IsGone(std::int64_t status) { return status >= 90 && !IsAmong(status, { 97, 98, 99 }); }

int KeepKnown(CString& status, std::initializer_list<int> known)
{
    if (!status.IsEmpty() && IsAmong(Integer(status), known))
        return 1;
    status = "99";
    return 0;
}

constexpr const char* Sides[] = { "B", "S", "MB", "MS", "OB", "OS" };

}

CString CXMLParser::TradeTypeToCode(const CString& number)
{
    auto side = Integer(number);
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
    auto condition = number.IsEmpty() ? -1 : Integer(number);
    return condition >= 0 && condition < std::ssize(codes) ? codes[condition] : "";
}

CString CXMLParser::CodeToCondition(std::string_view code)
{
    return code.starts_with('R') ? "0" : code.starts_with('F') ? "1" : code.starts_with('I') ? "2" : "99";
}

CString CXMLParser::KindToCode(const CString& number) { return number == "0" ? "S" : number == "1" ? "F" : ""; }
CString CXMLParser::ZeroOneToCode(std::string_view text) { return text == "0" || text == "1" ? text : "999"; }

CString CXMLParser::YesFlags3(std::string_view a, std::string_view b, std::string_view c)
{
    return Text(IsYes(a) + 2 * IsYes(b) + 4 * IsYes(c));
}

CString CXMLParser::YesFlags4(std::string_view a, std::string_view b, std::string_view c, std::string_view d)
{
    return Text(IsYes(a) + 2 * IsYes(b) + 8 * IsYes(c) + 4 * IsYes(d));
}

int CXMLParser::CheckStatusA(CString& status) { return KeepKnown(status, { 0, 1, 3, 4, 5, 6, 9, 11, 31, 39, 41, 49, 61, 69 }); }
int CXMLParser::CheckStatusB(CString& status) { return KeepKnown(status, { 0, 10, 20, 30, 40, 50, 80, 90 }); }
CString CXMLParser::StatusFlagC(const CString& status) { return IsAmong(Integer(status), { 0, 10, 15, 20, 25, 30, 50 }) ? "0" : "1"; }
CString CXMLParser::StatusFlagD(const CString& status) { return IsAmong(Integer(status), { 0, 5, 10, 20, 90 }) ? "0" : "1"; }

CString CXMLParser::StateFromStatus(const CString& status, const CString& quantity)
{
    if (status[0] >= 'A' && status[0] <= 'Z')
        return "0";
    auto number = Integer(status);
    if (IsAmong(number, { 0, 5, 10, 30, 40, 45, 50, 55, 60, 70, 90, 97, 98, 99 }))
        return Real(quantity) == 0 ? "0" : "2";
    return number > 90 ? "1" : "0";
}

CString CXMLParser::SubtractByStatus(const CString& a, const CString& b, const CString& c, const CString& status)
{
    auto number = Integer(status);
    return IsGone(number) ? CString("0") : Difference(a, number >= 30 ? c : b);
}

CString CXMLParser::SubtractByStatusFloat(const CString& a, const CString& b, const CString& c, const CString& status)
{
    auto number = Integer(status);
    return IsGone(number) ? Text6(0) : DifferenceFloat(a, number >= 30 ? c : b);
}

CString CXMLParser::DifferenceByStatus(const CString& a, const CString& b, const CString& status)
{
    return IsGone(Integer(status)) ? CString("0") : Difference(a, b);
}

CString CXMLParser::Difference(const CString& a, const CString& b) { return Text(Integer(a) - Integer(b)); }
CString CXMLParser::DifferenceFloat(const CString& a, const CString& b) { return Text6(Real(a) - Real(b)); }
CString CXMLParser::Sum(const CString& a, const CString& b) { return Text(Integer(a) + Integer(b)); }
CString CXMLParser::Product4(const CString& a, const CString& b) { return FormatText("%.4f", Real(a) * Real(b)); }
CString CXMLParser::Net3(const CString& a, const CString& b, const CString& c) { return Text(Integer(a) + Integer(b) - Integer(c)); }
CString CXMLParser::Net3Float(const CString& a, const CString& b, const CString& c) { return Text6(Real(a) + Real(b) - Real(c)); }

CString CXMLParser::NetIfNotNegative(const CString& a, const CString& b, const CString& c, const CString& d)
{
    auto more = Integer(c) - Integer(d);
    return Text(Integer(a) - Integer(b) + std::max<std::int64_t>(more, 0));
}

CString CXMLParser::SplitBoardUnits(const CString& a1, const CString& a2, const CString& a3, const CString& b1, const CString& b2, const CString& b3, const CString& symbol, bool oddPart)
{
    auto whole = Integer(a1) + Integer(a2) - Integer(a3);
    auto odd = Integer(b1) + Integer(b2) - Integer(b3);
    int isKnown = 0;
    int unit = GetServiceObject().GetUnitSize(symbol, &isKnown);
    if (isKnown && unit > 0) {
        auto total = whole + odd;
        odd = ((total % unit) + unit) % unit;
        whole = total - odd;
    }
    return Text(oddPart ? odd : whole);
}

bool CXMLParser::SplitDateTime(std::string_view text, CString& date, CString& time)
{
    if ((text.size() != 15 && text.size() != 17 && text.size() != 18) || text[8] != ' ')
        return false;
    date = text.substr(0, 8);
    time = text.substr(9, 6);
    return true;
}

bool CXMLParser::SplitDateTimeMs(std::string_view text, CString& date, CString& time)
{
    auto withPoint = [](std::string_view digits) { return CString(digits.substr(0, 6)) + "." + (digits.size() > 6 ? digits.substr(6) : "000"); };
    if ((text.size() == 18 || text.size() == 15) && text[8] == ' ') {
        date = text.substr(0, 8);
        time = withPoint(text.substr(9));
    } else if (text.size() == 6 || text.size() == 9) {
        date.Empty();
        time = text.size() == 6 ? CString(text) : withPoint(text);
    } else {
        return false;
    }
    return true;
}

int CXMLParser::GetUnitSize(const CString& symbol)
{
    constexpr int usual = 1000;
    int isFound = 0;
    int size = GetServiceObject().GetUnitSize(symbol, &isFound);
    return size > 0 ? size : usual;
}

}
