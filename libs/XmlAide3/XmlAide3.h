#pragma once

#include "platform/xml/dom.h"

// The program's XML documents under the names that the news service and the host services use.
namespace XmlAide3 {

using CPugiXmlNode = XmlNode;
using CPugiXmlNodeList = std::vector<XmlNode>;

class CPugiXmlDocument : public XmlDocument {
public:
    // The options are pugixml's; only the default set (116) is in use.
    bool LoadXml(const CString& text, unsigned = 116) { return LoadText(text); }
};

inline bool ParseXML(const CString& text, XmlDocument& document)
{
    return document.LoadText(text);
}

}

class CPugiXmlUtil {
public:
    // Empty for a missing attribute.
    static CString GetAttr_String(const XmlNode& node, const char* name) { return node.GetAttribute(name); }
};
