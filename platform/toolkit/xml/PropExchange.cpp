/*
 * Moves named values between program variables and the sections of an XML document, in either
 * direction. The PX_ functions turn a value into text or back, and ExchangeProp puts that text
 * into an attribute or an element of the section, which OnBeforeExchange finds or creates on first
 * use. All sections of a document share it, but each has its own copy of the mode and the
 * encoding, taken when it is made; set both before asking for sub-sections.
 */
#include "platform/toolkit/xml/PropExchange.h"

#include "platform/text/number.h"

#include <charconv>
#include <cmath>

IMPLEMENT_DYNAMIC(CXTPPropExchange, CObject)
IMPLEMENT_DYNAMIC(CXTPPropExchangeXMLNode, CXTPPropExchange)

// ---- Sections ---------------------------------------------------------------------------------------------------

CXTPPropExchangeXMLNode::CXTPPropExchangeXMLNode(BOOL isLoading, CXTPPropExchangeXMLNode* parent, const char* section)
    : CXTPPropExchange(isLoading)
    , m_section(section)
{
    if (!parent) {
        m_document = std::make_shared<XmlDocument>();
        return;
    }
    // The parent must be open first, since its node is where this section is looked up or added.
    // When storing, this creates the parent even if it stays empty.
    if (!parent->m_node)
        parent->OnBeforeExchange();
    m_document = parent->m_document;
    m_parentNode = parent->m_node;
    m_encoding = parent->m_encoding;
    m_isCompact = parent->m_isCompact;
}

CXTPPropExchangeXMLNode::CXTPPropExchangeXMLNode(
    BOOL isLoading, std::shared_ptr<XmlDocument> document, const XmlNode& node)
    : CXTPPropExchange(isLoading)
    , m_document(std::move(document))
    , m_parentNode(node.GetParent())
    , m_node(node)
    , m_section(node.GetName())
{
}

// Written out because CObject can't be copied: the base is made anew from the direction, and the
// document is shared.
CXTPPropExchangeXMLNode::CXTPPropExchangeXMLNode(const CXTPPropExchangeXMLNode& other)
    : CXTPPropExchange(other.IsLoading())
    , m_document(other.m_document)
    , m_parentNode(other.m_parentNode)
    , m_node(other.m_node)
    , m_section(other.m_section)
    , m_encoding(other.m_encoding)
    , m_isCompact(other.m_isCompact)
{
}

BOOL CXTPPropExchangeXMLNode::LoadFromString(std::string_view text)
{
    // The old node belongs to the former content. The next exchange looks for the root again.
    m_node = {};
    return m_document->LoadText(text);
}

BOOL CXTPPropExchangeXMLNode::LoadFromFile(std::string_view path)
{
    m_node = {};
    return m_document->LoadFile(path);
}

BOOL CXTPPropExchangeXMLNode::SaveToFile(std::string_view path) const
{
    // The encoding is the one of this very section; one set on a sub-section has no effect here.
    return m_document->SaveFile(path, m_encoding, true);
}

BOOL CXTPPropExchangeXMLNode::OnBeforeExchange()
{
    // An open section keeps its node, so storing several values doesn't add an element for each.
    if (m_node)
        return TRUE;
    if (m_parentNode) {
        // When loading, a missing section is only reported, never created.
        m_node = m_parentNode.GetFirstChild(m_section);
        if (!m_node && IsStoring())
            m_node = m_parentNode.AddChild(m_section);
    } else {
        m_node = m_document->GetRoot();
        // A root of another name counts as none, so loading finds nothing in a foreign document.
        if (m_node && m_node.GetName() != m_section)
            m_node = {};
        if (!m_node && IsStoring())
            m_node = m_document->CreateRoot(m_section);
    }
    return m_node ? TRUE : FALSE;
}

CXTPPropExchangeXMLNode CXTPPropExchangeXMLNode::MakeSection(const XmlNode& node)
{
    CXTPPropExchangeXMLNode section(IsLoading(), m_document, node);
    // The constructor for existing elements starts with the default encoding and mode, so both are
    // carried over.
    section.m_encoding = m_encoding;
    section.m_isCompact = m_isCompact;
    return section;
}

CXTPPropExchangeXMLNode CXTPPropExchangeXMLNode::GetSection(const char* name)
{
    return CXTPPropExchangeXMLNode(IsLoading(), this, name);
}

std::vector<CXTPPropExchangeXMLNode> CXTPPropExchangeXMLNode::GetSections(const char* name)
{
    std::vector<CXTPPropExchangeXMLNode> sections;
    if (OnBeforeExchange()) {
        for (auto& node : m_node.GetChildren(name))
            sections.push_back(MakeSection(node));
    }
    return sections;
}

CXTPPropExchangeXMLNode CXTPPropExchangeXMLNode::AppendSection(const char* name)
{
    // When storing, this makes sure there is a node to add to.
    OnBeforeExchange();
    return MakeSection(m_node.AddChild(name));
}

BOOL CXTPPropExchangeXMLNode::ExchangeProp(const char* name, CString& value, const CString& defaultValue)
{
    if (!OnBeforeExchange()) {
        value = defaultValue;
        return FALSE;
    }
    auto element = m_node.GetFirstChild(name);
    if (IsLoading()) {
        // An attribute wins over an element of the same name, and one that is there but empty
        // still counts as there.
        bool isThere = m_node.HasAttribute(name) || element;
        value = m_node.HasAttribute(name) ? m_node.GetAttribute(name) : element ? element.GetText() : defaultValue;
        return isThere;
    }
    // Whichever form the section had before, only one remains.
    if (m_isCompact) {
        if (element)
            m_node.RemoveChild(element);
        m_node.SetAttribute(name, value);
    } else {
        m_node.RemoveAttribute(name);
        (element ? element : m_node.AddChild(name)).SetText(value);
    }
    return TRUE;
}

// ---- Values -----------------------------------------------------------------------------------------------------

namespace {

// Reads a number that is whole and fits the type. For an int, "12x", "1.5" and "3000000000" all
// give nothing, while the last is fine for 64 bits.
template <class Whole> std::optional<Whole> ReadWhole(std::string_view text)
{
    constexpr double Largest = 1e15; // that a double holds exactly
    auto number = ReadNumber(text);
    // The comparison with floor also turns NaN away, which isn't equal even to itself.
    if (!number || std::abs(*number) > Largest || std::floor(*number) != *number)
        return {};
    auto whole = static_cast<std::int64_t>(*number);
    return std::in_range<Whole>(whole) ? std::optional(static_cast<Whole>(whole)) : std::nullopt;
}

// "2024/02/29 09:05:01" becomes the fields 2024, 2, 29, 9, 5 and 1. With a date alone the time
// stays at zero, and the first part that isn't a whole number ends the reading.
std::optional<COleDateTime> ParseDateTime(const CString& text)
{
    int fields[6] = {};
    int count = 0;
    // Tokenize sets `start` to -1 when no part is left.
    for (int start = 0; count < 6 && start >= 0;) {
        auto part = text.Tokenize("/-: T", start);
        auto number = ReadWhole<int>(part);
        if (!number)
            break;
        fields[count++] = *number;
    }
    COleDateTime value;
    // SetDateTime refuses dates that don't exist, such as 30 February, and the caller then gets
    // its default.
    if (count < 3
        || value.SetDateTime(fields[0], fields[1], fields[2], fields[3], fields[4], fields[5]) != COleDateTime::valid)
        return {};
    return value;
}

template <class Value, class Format, class Parse>
BOOL Exchange(
    CXTPPropExchange* exchange, const char* name, Value& value, const Value& defaultValue, Format format, Parse parse)
{
    // The value is formatted only when storing; when loading it may not have been set yet.
    CString text = exchange->IsStoring() ? CString(format(value)) : CString();
    // The real default isn't passed on as text. It is set below, for a missing value and for an
    // unreadable one alike.
    BOOL isThere = exchange->ExchangeProp(name, text, "");
    if (exchange->IsStoring())
        return isThere;
    if (isThere) {
        if (auto loaded = parse(text)) {
            value = Value(*loaded);
            return TRUE;
        }
    }
    value = defaultValue;
    return FALSE;
}

}

BOOL PX_String(CXTPPropExchange* exchange, const char* name, CString& value, const CString& defaultValue)
{
    // Text needs no parsing that could fail, so the default goes straight to ExchangeProp.
    return exchange->ExchangeProp(name, value, defaultValue);
}

BOOL PX_Int(CXTPPropExchange* exchange, const char* name, int& value, int defaultValue)
{
    return Exchange(
        exchange, name, value, defaultValue, [](int number) { return FormatText("%d", number); }, ReadWhole<int>);
}

BOOL PX_DWord(CXTPPropExchange* exchange, const char* name, DWORD& value, DWORD defaultValue)
{
    // Older files hold large ones as negative numbers.
    auto parse = [](const CString& text) -> std::optional<DWORD> {
        // Read in 64 bits and cut to 32, so that "-1" and "4294967295" both give 0xFFFFFFFF.
        auto number = ReadWhole<std::int64_t>(text);
        return number ? std::optional(static_cast<DWORD>(*number)) : std::nullopt;
    };
    return Exchange(exchange, name, value, defaultValue, [](DWORD number) { return FormatText("%u", number); }, parse);
}

BOOL PX_Double(CXTPPropExchange* exchange, const char* name, double& value, double defaultValue)
{
    auto format = [](double number) {
        char text[32];
        // Writes the shortest text that reads back as the same double, 0.1 as "0.1", whatever the
        // locale. 32 characters are enough for any double.
        auto end = std::to_chars(text, text + sizeof(text), number).ptr;
        return std::string(text, end);
    };
    return Exchange(exchange, name, value, defaultValue, format, ReadNumber);
}

BOOL PX_DateTime(CXTPPropExchange* exchange, const char* name, COleDateTime& value, const COleDateTime& defaultValue)
{
    auto format = [](const COleDateTime& time) {
        // A date that isn't valid is stored as empty text, which loads as the default.
        return time.GetStatus() == COleDateTime::valid ? time.Format("%Y/%m/%d %H:%M:%S") : CString();
    };
    return Exchange(exchange, name, value, defaultValue, format, ParseDateTime);
}

BOOL PX_RuntimeClass(CXTPPropExchange* exchange, const char* name, CObject*& object, const CRuntimeClass* required)
{
    // No object is stored as an empty class name, which loads as null.
    CString className = exchange->IsStoring() && object ? object->GetRuntimeClass()->m_lpszClassName : "";
    BOOL isThere = exchange->ExchangeProp(name, className, "");
    if (exchange->IsStoring())
        return isThere;
    // Layouts come from outside: they may name no other classes than the caller expects.
    auto* runtimeClass = CRuntimeClass::FromName(className);
    // The class is checked before anything is created, so no constructor of an unexpected class
    // runs. The old pointer is overwritten, not deleted, and the new object belongs to the caller.
    object = runtimeClass && runtimeClass->IsDerivedFrom(required) ? runtimeClass->CreateObject() : nullptr;
    return object != nullptr;
}
