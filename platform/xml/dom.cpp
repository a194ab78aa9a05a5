/*
 * Reads, changes and writes XML through pugixml, with the text held as UTF-8. A node carries raw
 * pugixml pointers plus a share of its XmlTree, and XmlNode::Access turns them into pugixml's
 * handles and back, so nodes outlive the document object. LoadFile hands its bytes to LoadBytes,
 * which finds the encoding, converts and ends in LoadText, where a fresh tree is started. ToBytes
 * goes the other way: print, strip control characters, encode, and fall back to UTF-8 if the
 * encoding would spoil a name.
 */
#include "platform/xml/dom.h"

#include "platform/file/file.h"
#include "platform/text/mbcs.h"

#include <pugixml.hpp>

#include <cstring>
#include <sstream>

struct XmlTree {
    pugi::xml_document document;
};

struct XmlNode::Access {
    static pugi::xml_node Node(const XmlNode& node)
    {
        return pugi::xml_node(static_cast<pugi::xml_node_struct*>(node.m_node));
    }
    static pugi::xml_attribute Attribute(const XmlNode& node)
    {
        return pugi::xml_attribute(static_cast<pugi::xml_attribute_struct*>(node.m_attribute));
    }

    // In the same document as `near`.
    static XmlNode Make(const XmlNode& near, pugi::xml_node node, pugi::xml_attribute attribute = {})
    {
        XmlNode result;
        // An empty result gets no tree either, so it equals XmlNode() and keeps no document alive.
        if (!node && !attribute)
            return result;
        result.m_tree = near.m_tree;
        result.m_node = node.internal_object();
        result.m_attribute = attribute.internal_object();
        return result;
    }
};

namespace {

bool IsElement(pugi::xml_node node, const char* name)
{
    // An empty name fits any element. Text and comments fail the type test, so SkipTo passes over
    // them.
    return node.type() == pugi::node_element && (!*name || std::strcmp(node.name(), name) == 0);
}

pugi::xml_node SkipTo(pugi::xml_node node, const char* name)
{
    while (node && !IsElement(node, name))
        node = node.next_sibling();
    return node;
}

enum class Encoding { Unknown, Utf8, Big5, Gbk, Latin1 };

Encoding ParseEncoding(std::string_view text)
{
    static constexpr std::pair<const char*, Encoding> names[] = {
        { "utf-8", Encoding::Utf8 },
        { "big5", Encoding::Big5 },
        { "cp950", Encoding::Big5 },
        { "ms950", Encoding::Big5 },
        { "gb2312", Encoding::Gbk },
        { "gbk", Encoding::Gbk },
        { "gb18030", Encoding::Gbk },
        { "iso-8859-1", Encoding::Latin1 },
    };
    for (auto& [name, encoding] : names) {
        if (CString(name).CompareNoCase(text) == 0)
            return encoding;
    }
    return Encoding::Unknown;
}

Encoding FindDeclaredEncoding(std::string_view bytes)
{
    auto declaration = bytes.substr(0, bytes.find('>'));
    auto at = declaration.starts_with("<?xml") ? declaration.find("encoding") : std::string_view::npos;
    // Searching from the word on skips the quotes around the version. With version='1.0'
    // encoding='BIG5' this finds the quote before BIG5, and the name then ends at the next quote
    // of the same kind.
    auto quote = at == std::string_view::npos ? at : declaration.find_first_of("'\"", at);
    if (quote == std::string_view::npos)
        return Encoding::Unknown;
    auto name = declaration.substr(quote + 1);
    return ParseEncoding(name.substr(0, name.find(declaration[quote])));
}

CString Print(pugi::xml_node node, unsigned flags)
{
    std::ostringstream text;
    node.print(text, "  ", flags | pugi::format_no_declaration, pugi::encoding_utf8);
    return text.str();
}

// XML has no way to hold them, not even as the references that they are printed as.
CString WithoutControlCharacters(CString text)
{
    // Runs on printed text, where the character 1 stands as &#01;, so a&#01;b becomes ab. Tab,
    // line feed and return are legal and stay. A literal &#01; in the data is printed as &amp;#01;
    // and isn't touched.
    for (int code = 1; code < ' ' && text.Find("&#") >= 0; ++code) {
        if (code != '\t' && code != '\n' && code != '\r')
            text.Replace(FormatText("&#%02d;", code).c_str(), "");
    }
    return text;
}

// Settings are also named after ids from outside; with another name the file couldn't be read again.
bool IsAttributeName(std::string_view name)
{
    // UTF-8 bytes of other scripts count as letters without a closer look. unsigned char matters:
    // std::isalpha is undefined for negative values.
    auto isLetter = [](unsigned char each) { return each >= 0x80 || std::isalpha(each) || each == '_' || each == ':'; };
    auto isPart
        = [&](unsigned char each) { return isLetter(each) || std::isdigit(each) || each == '-' || each == '.'; };
    return !name.empty() && isLetter(static_cast<unsigned char>(name.front())) && std::ranges::all_of(name, isPart);
}

// In place of a character that the encoding lacks. There it makes the file unreadable.
bool HasReferenceInName(std::string_view xml)
{
    bool isInTag = false, isInValue = false;
    for (char each : xml) {
        // Values come first: a printed value may hold a bare >, which would otherwise end the tag
        // too early. Scanning single bytes works in Big5 and GBK because the second byte of a pair
        // is at least 0x40, above the quote, &, < and >.
        if (isInValue)
            isInValue = each != '"';
        else if (each == '"')
            isInValue = isInTag;
        else if (each == '<' || each == '>')
            isInTag = each == '<';
        else if (isInTag && each == '&')
            return true;
    }
    return false;
}

}

// ---- XmlNode ------------------------------------------------------------------------------------------------------

CString XmlNode::GetName() const
{
    return m_attribute ? Access::Attribute(*this).name() : Access::Node(*this).name();
}

void XmlNode::SetName(std::string_view name)
{
    Access::Node(*this).set_name(std::string(name).c_str());
}

CString XmlNode::GetText() const
{
    // An element's text is its first text node only: for a, then a child element, then c, the
    // result is a.
    return m_attribute ? Access::Attribute(*this).value() : Access::Node(*this).text().get();
}

void XmlNode::SetText(std::string_view text)
{
    std::string closed(text);
    if (m_attribute)
        Access::Attribute(*this).set_value(closed.c_str());
    else
        Access::Node(*this).text().set(closed.c_str());
}

std::vector<std::pair<CString, CString>> XmlNode::GetAttributes() const
{
    std::vector<std::pair<CString, CString>> attributes;
    for (auto attribute : Access::Node(*this).attributes())
        attributes.emplace_back(attribute.name(), attribute.value());
    return attributes;
}

CString XmlNode::GetAttribute(const char* name, std::string_view defaultText) const
{
    auto attribute = Access::Node(*this).attribute(name);
    // An attribute that exists but is empty gives the empty text, not the default.
    return attribute ? CString(attribute.value()) : CString(defaultText);
}

int XmlNode::GetAttributeInt(const char* name, int defaultValue) const
{
    return Access::Node(*this).attribute(name).as_int(defaultValue);
}

bool XmlNode::HasAttribute(const char* name) const
{
    return !Access::Node(*this).attribute(name).empty();
}

void XmlNode::SetAttribute(const char* name, std::string_view text)
{
    // A bad name is dropped without word to the caller, so the document stays readable once saved.
    if (!IsAttributeName(name))
        return;
    auto node = Access::Node(*this);
    auto attribute = node.attribute(name);
    if (!attribute)
        attribute = node.append_attribute(name);
    attribute.set_value(std::string(text).c_str());
}

void XmlNode::RemoveAttribute(const char* name)
{
    Access::Node(*this).remove_attribute(name);
}

XmlNode XmlNode::GetParent() const
{
    auto node = m_attribute ? Access::Node(*this) : Access::Node(*this).parent();
    // The root's parent is the document node, which is no element, so the climb ends there with an
    // empty node.
    return IsElement(node, "") ? Access::Make(*this, node) : XmlNode();
}

XmlNode XmlNode::GetFirstChild(const char* name) const
{
    return Access::Make(*this, SkipTo(Access::Node(*this).first_child(), name));
}

XmlNode XmlNode::GetNextSibling(const char* name) const
{
    return Access::Make(*this, SkipTo(Access::Node(*this).next_sibling(), name));
}

std::vector<XmlNode> XmlNode::GetChildren(const char* name) const
{
    std::vector<XmlNode> children;
    for (auto child = GetFirstChild(name); child; child = child.GetNextSibling(name))
        children.push_back(child);
    return children;
}

XmlNode XmlNode::AddChild(const char* name)
{
    return Access::Make(*this, Access::Node(*this).append_child(name));
}

XmlNode XmlNode::AddCopy(const XmlNode& node)
{
    return Access::Make(*this, Access::Node(*this).append_copy(Access::Node(node)));
}

// From the leaves up: the library goes down by recursion, and a file may be nested as deep as it likes.
void XmlNode::RemoveChild(const XmlNode& child)
{
    auto parent = Access::Node(*this), node = Access::Node(child);
    // Anything but a direct child is left alone; the loop below climbs until it meets parent and
    // depends on that.
    if (node.parent() != parent)
        return;
    while (node != parent) {
        if (auto below = node.last_child()) {
            node = below;
        } else {
            // Taken before the removal, which destroys node. For an element with children b and c
            // the order is c, b, then the element itself, after which node equals parent and the
            // loop ends.
            auto above = node.parent();
            above.remove_child(node);
            node = above;
        }
    }
}

void XmlNode::RemoveChildren()
{
    // pugixml's first_child and not GetFirstChild, which would leave text and comments behind.
    while (auto child = Access::Node(*this).first_child())
        RemoveChild(Access::Make(*this, child));
}

XmlNode XmlNode::SelectNode(const char* path) const
{
    auto found = SelectNodes(path);
    return found.empty() ? XmlNode() : found.front();
}

std::vector<XmlNode> XmlNode::SelectNodes(const char* path) const
{
    std::vector<XmlNode> nodes;
    try {
        auto found = Access::Node(*this).select_nodes(path);
        // XPath results come in no promised order; sorting gives document order, so SelectNode
        // returns the earliest match.
        found.sort();
        for (auto& node : found)
            nodes.push_back(node.attribute() ? Access::Make(*this, node.parent(), node.attribute())
                                             : Access::Make(*this, node.node()));
    } catch (const pugi::xpath_exception&) {
    }
    return nodes;
}

CString XmlNode::GetXml() const
{
    return m_attribute ? GetText() : Print(Access::Node(*this), pugi::format_raw);
}

// ---- XmlDocument --------------------------------------------------------------------------------------------------

XmlDocument::XmlDocument()
    : m_tree(std::make_shared<XmlTree>())
{
}

bool XmlDocument::LoadText(std::string_view text)
{
    constexpr std::string_view mark = "\xEF\xBB\xBF";
    if (text.starts_with(mark))
        text.remove_prefix(mark.size());
    m_tree = std::make_shared<XmlTree>(); // nodes of the old document keep it
    // The forced encoding makes pugixml ignore what the text declares, since it has been converted
    // by now. load_buffer copies, so text may go afterwards.
    auto result = m_tree->document.load_buffer(text.data(), text.size(), pugi::parse_default, pugi::encoding_utf8);
    m_error = result ? CString() : CString(FormatText("%s at byte %d", result.description(), result.offset));
    // A failed parse leaves what was read up to the error; a fresh tree discards it.
    if (!result)
        m_tree = std::make_shared<XmlTree>();
    return result;
}

bool XmlDocument::LoadBytes(std::string_view bytes)
{
    if (bytes.starts_with("\xEF\xBB\xBF"))
        return LoadText(bytes);
    if (bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF")) {
        pugi::xml_document wide;
        // pugixml picks the byte order from the mark; printing and parsing again brings the text
        // into m_tree as UTF-8.
        auto result = wide.load_buffer(bytes.data(), bytes.size());
        m_error = result.description();
        return result && LoadText(Print(wide, pugi::format_raw));
    }
    // An editor saves a file as UTF-8 and leaves its declaration. Big5 and GBK texts are hardly ever sound UTF-8 with
    // ideographs.
    if (IsValidUtf8(bytes) && std::ranges::any_of(bytes, [](unsigned char c) { return c >= 0xE0; }))
        return LoadText(bytes);
    switch (FindDeclaredEncoding(bytes)) {
    case Encoding::Big5:
        return LoadText(FromBig5(bytes));
    case Encoding::Gbk:
        return LoadText(FromGbk(bytes));
    case Encoding::Latin1: {
        std::string text;
        // Latin-1 bytes equal their code points, 0xE9 being U+00E9. As plain char it could be
        // negative.
        for (unsigned char c : bytes)
            AppendCharacter(text, c);
        return LoadText(text);
    }
    default:
        // Also taken for a declared utf-8: when the bytes aren't valid UTF-8, they are read as
        // Big5.
        return LoadText(IsValidUtf8(bytes) ? CString(bytes) : FromBig5(bytes));
    }
}

bool XmlDocument::LoadFile(std::string_view path)
{
    auto bytes = ReadWholeFile(path);
    if (bytes)
        return LoadBytes(*bytes);
    m_tree = std::make_shared<XmlTree>();
    m_error = "the file cannot be read";
    return false;
}

XmlNode XmlDocument::GetTop() const
{
    XmlNode top;
    top.m_tree = m_tree;
    top.m_node = m_tree->document.internal_object();
    return top;
}

XmlNode XmlDocument::GetRoot() const
{
    return GetTop().GetFirstChild();
}

XmlNode XmlDocument::CreateRoot(const char* name)
{
    m_tree = std::make_shared<XmlTree>();
    return GetTop().AddChild(name);
}

std::string XmlDocument::ToBytes(std::string_view encoding, bool indent) const
{
    auto text = "<?xml version='1.0' encoding='" + CString(encoding) + "' ?>\n"
        + WithoutControlCharacters(
            Print(XmlNode::Access::Node(GetTop()), indent ? pugi::format_indent : pugi::format_raw));
    auto kind = ParseEncoding(encoding);
    if (kind != Encoding::Big5 && kind != Encoding::Gbk)
        return text.Std();
    auto bytes = kind == Encoding::Big5 ? ToBig5(text) : ToGbk(text);
    // Calls itself at most once, since utf-8 returns above before this line. The text is built
    // anew because the declaration has to name the new encoding.
    return HasReferenceInName(bytes) ? ToBytes("utf-8", indent) : bytes;
}

bool XmlDocument::SaveFile(std::string_view path, std::string_view encoding, bool indent) const
{
    return WriteWholeFile(path, ToBytes(encoding, indent));
}
