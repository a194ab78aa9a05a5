#include "libs/broker/TaggedText.h"

#include "platform/text/number.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cmath>

namespace {

constexpr char BodyStart = 0x05;
constexpr char ValueStart = 0x06;
constexpr char FieldEnd = 0x07;

std::map<int, CString> ReadFields(std::string_view text)
{
    std::map<int, CString> fields;
    while (!text.empty()) {
        auto field = text.substr(0, text.find(FieldEnd));
        text.remove_prefix(std::min(text.size(), field.size() + 1));
        if (std::ranges::count(field, ValueStart) != 1)
            continue;
        CString tag = field.substr(0, field.find(ValueStart));
        fields.try_emplace(std::atoi(tag), CString(field.substr(field.find(ValueStart) + 1)).Trim(" "));
    }
    return fields;
}

CString Find(const std::map<int, CString>& fields, int tag)
{
    auto found = fields.find(tag);
    return found == fields.end() ? CString() : found->second;
}

int ReadInt(const CString& text)
{
    return static_cast<int>(std::clamp<double>(ReadNumber(text).value_or(0), INT_MIN, INT_MAX));
}

}

int GetFixedReportKind(std::string_view text)
{
    constexpr std::size_t Shortest = 60; // with the time of the order
    bool isOne = text.size() >= Shortest && text[0] == '0' && text[1] >= '1' && text[1] <= '6'
        && text.find(BodyStart) == text.npos;
    return isOne ? text[1] - '0' : 0;
}

CTaggedText::CTaggedText(std::string_view text)
{
    auto split = text.find(BodyStart);
    if (split == 0 || split == text.npos)
        return;
    m_header = ReadFields(text.substr(0, split));
    if (std::ranges::count(text, BodyStart) == 1)
        m_body = ReadFields(text.substr(split + 1));
}

CTaggedText::Type CTaggedText::GetType() const
{
    constexpr int KindTag = 1, TypeTag = 5;
    int type = GetHeader(KindTag) == "2" && !m_body.empty() ? ReadInt(GetHeader(TypeTag)) : 0;
    return type >= 1 && type <= Emerging ? static_cast<Type>(type) : NoReport;
}

CString CTaggedText::GetHeader(int tag) const
{
    return Find(m_header, tag);
}

CString CTaggedText::Get(int tag) const
{
    return Find(m_body, tag);
}

int CTaggedText::GetInt(int tag) const
{
    return ReadInt(Get(tag));
}

double CTaggedText::GetDouble(int tag) const
{
    return ReadNumber(Get(tag)).value_or(0);
}

bool CTaggedText::IsPossible() const
{
    constexpr double HighestPrice = 1e9, MostShares = 1e9, MostUnits = 2e6; // whose shares can still be counted
    bool isOverseas = GetType() <= Overseas;
    auto read = [this](int tag) { return Get(tag).IsEmpty() ? 0 : ReadNumber(Get(tag)).value_or(NAN); };
    auto isPrice = [&](int tag) { return std::abs(read(tag)) <= HighestPrice; };
    auto isQuantity = [&](int tag) {
        auto quantity = read(tag);
        return quantity >= 0 && quantity <= (isOverseas ? MostShares : MostUnits)
            && (isOverseas || quantity == std::floor(quantity));
    };
    return std::ranges::all_of(std::array { Price, LegPrice, Leg2Price, SecondPrice }, isPrice)
        && std::ranges::all_of(std::array { Quantity, FilledQuantity, Before, Filled, After }, isQuantity)
        && (Get(FillID).IsEmpty() || read(Quantity) > 0);
}
