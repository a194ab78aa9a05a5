#include "libs/broker/TaggedText.h"

#include <algorithm>
#include <charconv>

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

template <class Number> Number Read(const CString& text)
{
    Number number = 0;
    std::from_chars(text.GetString(), text.GetString() + text.GetLength(), number);
    return number;
}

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
    int type = GetHeader(KindTag) == "2" && !m_body.empty() ? Read<int>(GetHeader(TypeTag)) : 0;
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
    return Read<int>(Get(tag));
}

double CTaggedText::GetDouble(int tag) const
{
    return Read<double>(Get(tag));
}
