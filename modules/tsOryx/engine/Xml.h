#pragma once

#include "platform/text/string.h"

#include <memory>
#include <pugixml.hpp>
#include <vector>

// The broker's documents are read in place and by the ten thousand, so requests see their elements directly.

namespace oryx {

using XmlElement = pugi::xml_node;

class CXmlDoc {
public:
    // False for a text that isn't well-formed; the former document then stays.
    bool LoadXml(std::string_view utf8);
    void Clear() { Root = {}, m_document.reset(); }

    XmlElement Root;

private:
    std::unique_ptr<pugi::xml_document> m_document;
};

// Whatever the declaration says, the text is UTF-8 here. The document keeps its own copy.
bool LoadDocumentText(std::string_view utf8, pugi::xml_document& document);
// The same on several threads, for a long reply with one list: its rows come apart from the rest. False: it is short,
// or something else; then nothing counts.
bool LoadLongList(std::string_view utf8, pugi::xml_document& rest, std::vector<pugi::xml_document>& rows);

// Empty when the element has no such attribute; valid as long as the document.
std::string_view AttributeText(XmlElement element, const char* name);
bool GetAttributeText(XmlElement element, const char* name, CString& text); // leaves the text alone when it's missing
CString ReadAttribute(XmlElement element, const char* name, std::string_view missing = {});

// By a path such as "/Result/Data".
XmlElement SelectElement(XmlElement from, const char* path);
bool SelectText(XmlElement from, const char* path, CString& text);
bool SelectUInt(XmlElement from, const char* path, int& number); // digits only

std::string ElementXml(XmlElement element); // with its own tags
CString XmlEscape(std::string_view text);
void AppendEscaped(std::string& target, std::string_view text);

// Where there is room for `LongestEscape` bytes for each one of the text; returns the end.
constexpr std::size_t LongestEscape = 6;
char* WriteEscaped(char* target, std::string_view text);

}
