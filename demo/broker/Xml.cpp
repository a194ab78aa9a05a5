#include "demo/broker/Xml.h"

namespace broker {

namespace {

void AppendEscaped(std::string& result, std::string_view text)
{
    for (char c : text) {
        switch (c) {
        case '&':
            result += "&amp;";
            break;
        case '<':
            result += "&lt;";
            break;
        case '>':
            result += "&gt;";
            break;
        case '"':
            result += "&quot;";
            break;
        case '\'':
            result += "&apos;";
            break;
        default:
            if ((unsigned char)c >= 32 || c == '\n' || c == '\t')
                result += c;
        }
    }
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

void XmlWriter::Open(const char* name, const Attributes& attributes)
{
    EndStart();
    m_text += '<';
    m_text += name;
    for (auto& attribute : attributes) {
        m_text += ' ';
        m_text += attribute.name;
        m_text += '=';
        m_text += '"';
        AppendEscaped(m_text, attribute.value.text);
        m_text += '"';
    }
    m_open.push_back(name);
    m_isStartOpen = true;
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
