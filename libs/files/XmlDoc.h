#pragma once

#include "platform/xml/dom.h"

class CXmlDoc : public XmlDocument {
public:
    BOOL LoadFile(const char* path) { return XmlDocument::LoadFile(path); }
    BOOL LoadString(const CString& text) { return LoadText(text); }
    BOOL LoadXml(const CString& text) { return LoadText(text); }
};

class CXmlUtil {
public:
    // The text of a child or attribute of that name; empty when absent.
    static CString GetValue(const XmlNode& node, const char* name)
    {
        auto child = node.GetFirstChild(name);
        return child ? child.GetText() : node.GetAttribute(name);
    }
};
