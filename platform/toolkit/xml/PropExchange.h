#pragma once

#include "platform/afx.h"
#include "platform/text/time.h"
#include "platform/xml/dom.h"

// Stores and loads values by name; an object has one routine, DoPropExchange, for both directions.
class CXTPPropExchange : public CObject {
public:
    DECLARE_DYNAMIC(CXTPPropExchange)

    explicit CXTPPropExchange(BOOL isLoading)
        : m_isLoading(isLoading)
    {
    }

    BOOL IsLoading() const { return m_isLoading; }
    BOOL IsStoring() const { return !m_isLoading; }

    // A missing value leaves the default. False: there was none.
    virtual BOOL ExchangeProp(const char* name, CString& value, const CString& defaultValue) = 0;

private:
    BOOL m_isLoading;
};

// A section of an XML document. Copies are cheap and stand for the same section.
class CXTPPropExchangeXMLNode : public CXTPPropExchange {
public:
    DECLARE_DYNAMIC(CXTPPropExchangeXMLNode)

    // Without a parent it begins a document of its own, whose root has the section's name.
    CXTPPropExchangeXMLNode(BOOL isLoading, CXTPPropExchangeXMLNode* parent, const char* section);
    // An existing element.
    CXTPPropExchangeXMLNode(BOOL isLoading, std::shared_ptr<XmlDocument> document, const XmlNode& node);

    CXTPPropExchangeXMLNode(const CXTPPropExchangeXMLNode& other);

    BOOL LoadFromString(std::string_view text);
    BOOL LoadFromFile(std::string_view path);
    // In the declared encoding; the old file stays whole when it fails.
    BOOL SaveToFile(std::string_view path) const;
    CString GetXml() const { return m_node.GetXml(); }

    // Opens the section, creates it when storing. False: nothing to exchange.
    virtual BOOL OnBeforeExchange();

    // Values as attributes, or as elements of their own. Loading takes both. Sub-sections begin with the same.
    void SetCompactMode(BOOL isCompact = TRUE) { m_isCompact = isCompact; }
    // "big5", "gb2312" or "utf-8".
    void SetEncoding(const char* encoding) { m_encoding = encoding; }

    const std::shared_ptr<XmlDocument>& GetDocument() const { return m_document; }
    const XmlNode& GetNode() const { return m_node; }

    CXTPPropExchangeXMLNode GetSection(const char* name);
    // In the order of the document; an empty name takes all.
    std::vector<CXTPPropExchangeXMLNode> GetSections(const char* name = "");
    CXTPPropExchangeXMLNode AppendSection(const char* name); // behind others of the same name

    BOOL ExchangeProp(const char* name, CString& value, const CString& defaultValue) override;

protected:
    std::shared_ptr<XmlDocument> m_document;
    XmlNode m_parentNode; // none for the root
    XmlNode m_node; // none before OnBeforeExchange
    CString m_section;
    CString m_encoding = "big5";
    BOOL m_isCompact = FALSE;

private:
    CXTPPropExchangeXMLNode MakeSection(const XmlNode& node);
};

// False: the value was missing or not readable, and is the default now.
BOOL PX_String(CXTPPropExchange* exchange, const char* name, CString& value, const CString& defaultValue = "");
BOOL PX_Int(CXTPPropExchange* exchange, const char* name, int& value, int defaultValue = 0);
BOOL PX_DWord(CXTPPropExchange* exchange, const char* name, DWORD& value, DWORD defaultValue = 0);
BOOL PX_Double(CXTPPropExchange* exchange, const char* name, double& value, double defaultValue = 0);
BOOL PX_DateTime(
    CXTPPropExchange* exchange, const char* name, COleDateTime& value, const COleDateTime& defaultValue = {});
// Loading makes an object of the named class, when it is registered and derives from `required`.
BOOL PX_RuntimeClass(CXTPPropExchange* exchange, const char* name, CObject*& object, const CRuntimeClass* required);
