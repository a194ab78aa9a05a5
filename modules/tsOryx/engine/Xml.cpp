/*
 * Parses UTF-8 XML with pugixml, reads attributes and element text from it, and writes elements
 * and escaped text back. A long list is cut into parts that threads parse into documents of their
 * own, while the text around the list goes through the ordinary loader. Elements are handles into
 * their document, so they must not outlive it.
 */
#include "modules/tsOryx/engine/Xml.h"

#include "platform/sync/parallel.h"

#include <algorithm>
#include <array>
#include <atomic>

namespace oryx {

bool CXmlDoc::LoadXml(std::string_view utf8)
{
    auto document = std::make_unique<pugi::xml_document>();
    if (!LoadDocumentText(utf8, *document) || !document->document_element())
        return false;
    // Replaced only after a successful parse. This frees the former document, so elements taken
    // from it are invalid from here on, and Root has to be set anew.
    m_document = std::move(document);
    Root = m_document->document_element();
    return true;
}

bool LoadDocumentText(std::string_view utf8, pugi::xml_document& document)
{
    // By default pugixml drops a DOCTYPE silently; the extra flag keeps it as a node for the loop
    // below to find.
    if (!document.load_buffer(utf8.data(), utf8.size(), pugi::parse_default | pugi::parse_doctype, pugi::encoding_utf8))
        return false;
    // The broker declares no types or entities of its own: whoever does, wrote something else than it seems.
    for (auto node : document) {
        if (node.type() == pugi::node_doctype)
            return false;
    }
    return true;
}

bool LoadLongList(std::string_view utf8, pugi::xml_document& rest, std::vector<pugi::xml_document>& rows)
{
    constexpr std::size_t BytesOfAPart = 1 << 20; // fewer aren't worth a thread
    constexpr std::string_view Row = "<Row ";
    auto start = utf8.find(Row), end = utf8.rfind("</Data>");
    // A missing row gives npos, the largest value, so `start >= end` covers it too. The minimum of
    // two parts also keeps the division below from giving none.
    if (end == utf8.npos || start >= end || end - start < 2 * BytesOfAPart)
        return false;
    rows = std::vector<pugi::xml_document>((end - start) / BytesOfAPart);
    std::vector<std::size_t> cuts { start };
    // Each cut moves on from an even share to the next row start: 5.5 MiB make 5 parts, cut near
    // each fifth. When no row follows, the cut is `end` and the remaining parts are empty, which a
    // fragment may be.
    for (std::size_t i = 1; i < rows.size(); ++i)
        cuts.push_back(std::min(end, utf8.find(Row, start + (end - start) * i / rows.size())));
    cuts.push_back(end);

    // A cut within anything but the list leaves a part that isn't made of whole rows.
    std::atomic<bool> isList = true;
    // Each thread writes only its own document; the shared flag only ever goes from true to false,
    // so the order of the threads doesn't matter.
    RunParallel(rows.size(), [&](std::size_t i) {
        auto part = utf8.substr(cuts[i], cuts[i + 1] - cuts[i]);
        constexpr auto Flags = pugi::parse_default | pugi::parse_doctype | pugi::parse_fragment;
        if (!rows[i].load_buffer(part.data(), part.size(), Flags, pugi::encoding_utf8)
            || std::ranges::any_of(rows[i], [](auto node) { return std::string_view(node.name()) != "Row"; }))
            isList = false;
    });
    // What remains is the text before the first row joined to the closing tags, which must itself
    // be a well-formed document with one Data in its Result.
    auto data = isList && LoadDocumentText(std::string(utf8.substr(0, start)).append(utf8.substr(end)), rest)
        ? rest.child("Result").child("Data")
        : XmlElement();
    return data && !data.next_sibling("Data");
}

std::string_view AttributeText(XmlElement element, const char* name)
{
    return element.attribute(name).value();
}

bool GetAttributeText(XmlElement element, const char* name, CString& text)
{
    auto attribute = element.attribute(name);
    if (attribute)
        text = attribute.value();
    return static_cast<bool>(attribute);
}

CString ReadAttribute(XmlElement element, const char* name, std::string_view missing)
{
    // The default stands only for an absent attribute; one that is present but empty gives an
    // empty text.
    CString text = missing;
    GetAttributeText(element, name, text);
    return text;
}

XmlElement SelectElement(XmlElement from, const char* path)
{
    return from.first_element_by_path(path);
}

bool SelectText(XmlElement from, const char* path, CString& text)
{
    struct Texts : pugi::xml_tree_walker {
        bool for_each(pugi::xml_node& node) override
        {
            found += node.value();
            return true;
        }
        CString found;
    } texts;
    auto element = SelectElement(from, path);
    if (!element)
        return false;
    // Visits all descendants in document order, so <a>1<b>2</b>3</a> gives "123". An element
    // without text still succeeds, with an empty result.
    element.traverse(texts);
    text = texts.found;
    return true;
}

bool SelectUInt(XmlElement from, const char* path, int& number)
{
    CString text;
    // An empty element passes this check and reads as 0; "-5" and "12a" fail and leave `number`
    // alone.
    if (!SelectText(from, path, text) || text.SpanIncluding("0123456789") != text)
        return false;
    // Too large a number is capped instead of wrapping: "3000000000" gives 2147483647.
    number = static_cast<int>(std::clamp(std::strtoll(text, nullptr, 10), 0LL, 2147483647LL));
    return true;
}

std::string ElementXml(XmlElement element)
{
    struct Writer : pugi::xml_writer {
        void write(const void* data, std::size_t size) override { text.append(static_cast<const char*>(data), size); }
        std::string text;
    } writer;
    element.print(writer, "", pugi::format_raw | pugi::format_no_declaration, pugi::encoding_utf8);
    return writer.text;
}

char* WriteEscaped(char* target, std::string_view text)
{
    static constexpr auto escapes = [] {
        std::array<const char*, 256> table {};
        table['&'] = "&amp;";
        table['<'] = "&lt;";
        table['>'] = "&gt;";
        table['"'] = "&quot;";
        table['\''] = "&apos;";
        return table;
    }();
    for (char character : text) {
        if (auto* escape = escapes[static_cast<unsigned char>(character)]) [[unlikely]]
            target = std::ranges::copy(std::string_view(escape), target).out;
        else
            *target++ = character;
    }
    return target;
}

void AppendEscaped(std::string& target, std::string_view text)
{
    auto start = target.size();
    // Makes room for the worst case, then cuts to what was written: "a<b" gets 18 bytes and keeps
    // 6. Resizing may move the buffer, so `text` must not point into `target`.
    target.resize(start + LongestEscape * text.size());
    target.resize(static_cast<std::size_t>(WriteEscaped(target.data() + start, text) - target.data()));
}

CString XmlEscape(std::string_view text)
{
    std::string escaped;
    AppendEscaped(escaped, text);
    return escaped;
}

}
