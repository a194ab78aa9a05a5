#include "demo/broker/Xml.h"

namespace broker {

namespace {

const char* EscapeOf(char c)
{
    switch (c) {
    case '&':
        return "&amp;";
    case '<':
        return "&lt;";
    case '>':
        return "&gt;";
    case '"':
        return "&quot;";
    case '\'':
        return "&apos;";
    default:
        return static_cast<unsigned char>(c) >= 32 || c == '\n' || c == '\t' ? nullptr : "";
    }
}

void AppendEscaped(std::string& result, std::string_view text)
{
    std::size_t plain = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (auto* escape = EscapeOf(text[i])) {
            result.append(text, plain, i - plain).append(escape);
            plain = i + 1;
        }
    }
    result.append(text, plain);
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
    AppendEscaped(result, text);
    return result;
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
        AddAttribute(attribute);
}

void XmlWriter::AddAttributes(std::initializer_list<Attribute> attributes)
{
    for (auto& attribute : attributes)
        AddAttribute(attribute);
}

void XmlWriter::AddAttribute(const Attribute& attribute)
{
    m_text.append(" ").append(attribute.name).append("=\"");
    AppendEscaped(m_text, attribute.value.text);
    m_text += '"';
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
    AppendEscaped(m_text, text);
}

void XmlWriter::AddData(std::string_view text)
{
    EndStart();
    m_text += "<![CDATA[";
    for (std::size_t end; (end = text.find("]]>")) != text.npos; text.remove_prefix(end + 2))
        m_text.append(text.substr(0, end + 2)).append("]]><![CDATA[");
    m_text.append(text).append("]]>");
}

}
