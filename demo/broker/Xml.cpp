#include "demo/broker/Xml.h"

#include "demo/broker/Text.h"

#include <algorithm>
#include <array>

namespace broker {

namespace {

constexpr auto Escapes = [] {
    std::array<const char*, 256> escapes {};
    std::fill_n(escapes.begin(), 32, "");
    escapes['\n'] = escapes['\t'] = nullptr;
    escapes['&'] = "&amp;";
    escapes['<'] = "&lt;";
    escapes['>'] = "&gt;";
    escapes['"'] = "&quot;";
    escapes['\''] = "&apos;";
    return escapes;
}();

bool IsPlain(std::string_view text)
{
    return std::ranges::none_of(text, [](unsigned char c) { return c >= 0x80 || Escapes[c]; });
}

// The escapes come first: what Big5 lacks becomes a reference.
std::string Escaped(std::string_view text)
{
    return ToBig5(XmlEscape(text), Missing::XmlReference);
}

// Ahead of a row. Doubling would copy a list of thousands again and again.
void GrowLongText(std::string& text)
{
    constexpr std::size_t Long = 1 << 16, Row = 1 << 12;
    if (text.size() > Long && text.capacity() - text.size() < Row)
        text.reserve(4 * text.capacity());
}

}

std::string XmlEscape(std::string_view text)
{
    std::string result;
    std::size_t plain = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (auto* escape = Escapes[static_cast<unsigned char>(text[i])]) {
            result.append(text, plain, i - plain).append(escape);
            plain = i + 1;
        }
    }
    return result.append(text, plain);
}

void XmlWriter::EndStart()
{
    if (m_isStartOpen)
        m_text += '>';
    m_isStartOpen = false;
}

void XmlWriter::Open(const char* name, std::initializer_list<Attribute> attributes)
{
    EndStart();
    GrowLongText(m_text);
    m_text += '<';
    m_text += name;
    m_open.push_back(name);
    m_isStartOpen = true;
    AddAttributes(attributes);
}

void XmlWriter::Open(const char* name, const Attributes& attributes)
{
    Open(name);
    for (auto& attribute : attributes)
        AddAttribute(attribute.name, attribute.value, false);
}

void XmlWriter::AddAttributes(std::initializer_list<Attribute> attributes)
{
    for (auto& [name, value] : attributes)
        AddAttribute(name, value.Text(), value.IsPlain());
}

void XmlWriter::AddAttribute(std::string_view name, std::string_view value, bool isPlain)
{
    std::string escaped;
    if (!isPlain && !IsPlain(value))
        value = escaped = Escaped(value);
    // A list has half a million of them.
    auto start = m_text.size();
    m_text.resize(start + name.size() + value.size() + 4);
    auto* place = m_text.data() + start;
    *place++ = ' ';
    place += name.copy(place, name.size());
    *place++ = '=';
    *place++ = '"';
    place += value.copy(place, value.size());
    *place = '"';
}

void XmlWriter::Close()
{
    if (m_isStartOpen)
        m_text += "/>";
    else
        m_text.append("</").append(m_open.back()).append(">");
    m_isStartOpen = false;
    m_open.pop_back();
}

void XmlWriter::Element(const char* name, std::initializer_list<Attribute> attributes)
{
    Open(name, attributes);
    Close();
}

void XmlWriter::Element(const char* name, const Attributes& attributes)
{
    Open(name, attributes);
    Close();
}

void XmlWriter::TextElement(const char* name, std::string_view text)
{
    Open(name);
    Add(text);
    Close();
}

void XmlWriter::Add(std::string_view text)
{
    if (text.empty())
        return;
    EndStart();
    m_text += Escaped(text);
}

void XmlWriter::AddData(std::string_view text)
{
    EndStart();
    std::string data = "<![CDATA[";
    for (std::size_t end; (end = text.find("]]>")) != text.npos; text.remove_prefix(end + 2))
        data.append(text.substr(0, end + 2)).append("]]><![CDATA[");
    data.append(text).append("]]>");
    m_text += ToBig5(data, Missing::XmlReference);
}

}
