#pragma once

#include "platform/text/string.h"

#include <memory>
#include <utility>
#include <vector>

// XML documents. A node keeps its document alive; questions to a node that doesn't exist get empty answers.

class XmlNode {
public:
    XmlNode() = default;
    explicit operator bool() const { return m_node || m_attribute; }
    bool operator==(const XmlNode&) const = default;

    CString GetName() const;
    void SetName(std::string_view name);
    // An element's own text, or an attribute's value.
    CString GetText() const;
    void SetText(std::string_view text);

    // In the order written.
    std::vector<std::pair<CString, CString>> GetAttributes() const;
    CString GetAttribute(const char* name, std::string_view defaultText = {}) const;
    int GetAttributeInt(const char* name, int defaultValue = 0) const;
    bool HasAttribute(const char* name) const;
    void SetAttribute(const char* name, std::string_view text);
    void SetAttribute(const char* name, int value) { SetAttribute(name, FormatText("%d", value)); }
    void RemoveAttribute(const char* name);

    // Elements only. An empty name takes all.
    XmlNode GetParent() const;
    XmlNode GetFirstChild(const char* name = "") const;
    XmlNode GetNextSibling(const char* name = "") const;
    std::vector<XmlNode> GetChildren(const char* name = "") const;

    XmlNode AddChild(const char* name);
    // A copy with all below it, also from another document.
    XmlNode AddCopy(const XmlNode& node);
    void RemoveChild(const XmlNode& child); // the child may not be used afterwards
    void RemoveChildren();

    // By XPath; elements and attributes. A wrong expression selects nothing.
    XmlNode SelectNode(const char* path) const;
    std::vector<XmlNode> SelectNodes(const char* path) const;

    // As text, without a declaration and without added white space.
    CString GetXml() const;

private:
    friend class XmlDocument;
    struct Access;

    std::shared_ptr<struct XmlTree> m_tree;
    void* m_node = nullptr;
    void* m_attribute = nullptr;
};

class XmlDocument {
public:
    XmlDocument();

    // A text in memory, whatever encoding it declares. False when it isn't well-formed; the document is then empty.
    bool LoadText(std::string_view text);
    // The bytes of a file or a reply: by byte-order mark, else as declared, else UTF-8 when valid, else Big5.
    bool LoadBytes(std::string_view bytes);
    bool LoadFile(std::string_view path);
    // Why the last load failed.
    const CString& GetError() const { return m_error; }

    XmlNode GetRoot() const;
    // Replaces what there is.
    XmlNode CreateRoot(const char* name);
    XmlNode SelectNode(const char* path) const { return GetTop().SelectNode(path); }
    std::vector<XmlNode> SelectNodes(const char* path) const { return GetTop().SelectNodes(path); }

    CString GetXml() const { return GetRoot().GetXml(); }
    // With a declaration, in "big5", "gb2312" or "utf-8"; what the encoding lacks becomes a numeric reference.
    std::string ToBytes(std::string_view encoding, bool indent = false) const;
    // The old file stays whole when it fails.
    bool SaveFile(std::string_view path, std::string_view encoding, bool indent = false) const;

private:
    XmlNode GetTop() const;

    std::shared_ptr<XmlTree> m_tree;
    CString m_error;
};
