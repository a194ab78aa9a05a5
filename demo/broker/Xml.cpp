/*
 * Builds XML text in one growing buffer, escaping values and converting them to Big5 on the way.
 * Open leaves its start tag unfinished so that attributes can follow; the next content or child
 * ends it, and Close shortens an element without content to "/>". Each Open needs its Close before
 * TakeText, which hands over the text and leaves the writer ready for another document.
 */
#include "demo/broker/Xml.h"

#include "demo/broker/Text.h"

#include <algorithm>
#include <array>
#include <utility>

namespace broker {

namespace {

// Null means written as it is, an empty string means left out, and anything else is the
// replacement. Tab and newline are restored after the fill, so they survive while other control
// characters go.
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

// Bytes from 0x80 up are not plain either, since they still need converting to Big5.
bool IsPlain(std::string_view text)
{
    return std::ranges::none_of(text, [](unsigned char c) { return c >= 0x80 || Escapes[c]; });
}

}

std::string XmlEscape(std::string_view text)
{
    std::string result;
    std::size_t plain = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // Copies whole runs between escapes: in "a<b", "a" goes out with "&lt;" and "b" follows at
        // the end.
        if (auto* escape = Escapes[static_cast<unsigned char>(text[i])]) {
            result.append(text, plain, i - plain).append(escape);
            plain = i + 1;
        }
    }
    return result.append(text, plain);
}

// The buffer's size is its room, and m_length says how much is used. At least doubling it keeps
// the copying rare; pointers into it are void afterwards.
void XmlWriter::Reserve(std::size_t bytes)
{
    if (m_buffer.size() - m_length < bytes)
        m_buffer.resize(std::max(m_length + bytes, 2 * m_buffer.size()));
}

void XmlWriter::Write(std::initializer_list<std::string_view> parts)
{
    std::size_t bytes = 0;
    for (auto part : parts)
        bytes += part.size();
    Reserve(bytes);
    auto* place = m_buffer.data() + m_length;
    for (auto part : parts)
        place += part.copy(place, part.size());
    m_length += bytes;
}

std::string XmlWriter::TakeText()
{
    m_buffer.resize(std::exchange(m_length, 0));
    return std::exchange(m_buffer, {});
}

// The escapes come first: what Big5 lacks becomes a reference.
const std::string& XmlWriter::Escaped(std::string_view text)
{
    constexpr std::size_t MostKept = 1000;
    // Emptied before the new entry goes in, so the returned reference holds at least until the
    // next call.
    if (m_escaped.size() >= MostKept)
        m_escaped.clear();
    auto [known, isNew] = m_escaped.try_emplace(std::string(text));
    if (isNew)
        known->second = ToBig5(XmlEscape(text), Missing::XmlReference);
    return known->second;
}

void XmlWriter::EndStart()
{
    if (std::exchange(m_isStartOpen, false))
        Write({ ">" });
}

void XmlWriter::Open(const char* name, std::initializer_list<Attribute> attributes)
{
    EndStart();
    Write({ "<", name });
    // Keeps the pointer, not a copy, so the name must last until Close.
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
    // Plain values, such as numbers, skip both the conversion and the table of known texts.
    if (!isPlain && !IsPlain(value))
        value = Escaped(value);
    // The 4 are the space, the equals sign and two quotes.
    Reserve(name.size() + value.size() + 4);
    auto* place = m_buffer.data() + m_length;
    *place++ = ' ';
    place += name.copy(place, name.size());
    *place++ = '=';
    *place++ = '"';
    place += value.copy(place, value.size());
    *place++ = '"';
    m_length = std::size_t(place - m_buffer.data());
}

void XmlWriter::Close()
{
    if (std::exchange(m_isStartOpen, false))
        Write({ "/>" });
    else
        Write({ "</", m_open.back(), ">" });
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
    // Empty text must not end the start tag, so TextElement with no text gives "<a/>".
    if (!text.empty())
        AddXml(Escaped(text));
}

void XmlWriter::AddData(std::string_view text)
{
    std::string data = "<![CDATA[";
    // A section cannot hold its own end mark, so it is split after the brackets: "a]]>b" becomes
    // "<![CDATA[a]]]]><![CDATA[>b]]>".
    for (std::size_t end; (end = text.find("]]>")) != text.npos; text.remove_prefix(end + 2))
        data.append(text.substr(0, end + 2)).append("]]><![CDATA[");
    data.append(text).append("]]>");
    AddXml(ToBig5(data, Missing::XmlReference));
}

// Takes finished Big5 markup and neither escapes nor converts it.
void XmlWriter::AddXml(std::string_view elements)
{
    EndStart();
    Write({ elements });
}

}
