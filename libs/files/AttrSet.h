#pragma once

#include "platform/base/rect.h"
#include "platform/coll/arrays.h"
#include "platform/xml/dom.h"

#include <exception>
#include <memory>
#include <vector>

// Settings in XML attributes, as page files, layouts and pane settings store them.

class IAttrSet;
using AttrSetPtr = std::unique_ptr<IAttrSet>;

// One element. A child may outlive its parent.
class IAttrSet {
public:
    virtual ~IAttrSet() = default;
    // On a writable set a missing child is made (with that attribute); on a read-only one the answer is null.
    virtual AttrSetPtr GetChildSet(const char* name) = 0;
    virtual AttrSetPtr GetChildSet(const char* name, const char* attribute, const char* value) = 0;
    virtual CString GetXml() const = 0;
    virtual XmlNode GetNode() const = 0;
};

class CXmlAttrSet {
public:
    static AttrSetPtr Create(const XmlDocument& document, BOOL isWritable)
    {
        return Create(document.GetRoot(), isWritable);
    }
    static AttrSetPtr Create(const XmlNode& root, BOOL isWritable);
};

class CAttrSetException : public std::exception {
public:
    explicit CAttrSetException(const char* key)
        : m_text("no usable attribute " + std::string(key))
    {
    }
    const char* what() const noexcept override { return m_text.c_str(); }

private:
    std::string m_text;
};

// How values are written. Stored files depend on these texts.
namespace attr_text {

CString Write(int value);
CString Write(UINT value);
CString Write(LONGLONG value);
CString Write(bool value);
CString Write(double value); // the shortest that reads back
CString Write(const CString& value);
CString Write(const RECT& value); // "left,top,right,bottom"
CString Write(const SIZE& value);
CString Write(const POINT& value);
CString Write(const std::vector<int>& value); // "10,20,30"
CString Write(const std::vector<UINT>& value);
CString Write(const CUIntArray& value);
CString Write(const std::vector<CString>& value); // "a,b,"
CString Write(const CStringArray& value);

// False when the text holds no such value; the value is then untouched.
bool Read(const CString& text, int& value);
bool Read(const CString& text, UINT& value);
bool Read(const CString& text, DWORD_PTR& value);
bool Read(const CString& text, LONGLONG& value);
bool Read(const CString& text, bool& value);
bool Read(const CString& text, double& value);
bool Read(const CString& text, CString& value);
bool Read(const CString& text, RECT& value);
bool Read(const CString& text, SIZE& value);
bool Read(const CString& text, POINT& value);
bool Read(const CString& text, std::vector<int>& value);
bool Read(const CString& text, std::vector<UINT>& value);
bool Read(const CString& text, CUIntArray& value);
bool Read(const CString& text, std::vector<CString>& value);
bool Read(const CString& text, CStringArray& value);

}

class CAttrSetHelper {
public:
    explicit CAttrSetHelper(IAttrSet* set)
        : m_node(set ? set->GetNode() : XmlNode())
    {
    }

    template <class Value> void SetAttr(const char* key, const Value& value)
    {
        m_node.SetAttribute(key, attr_text::Write(value));
    }
    void SetAttr(const char* key, const char* value) { m_node.SetAttribute(key, value); }

    // Throws CAttrSetException when the key is missing or its text doesn't fit.
    template <class Value> void GetAttr(const char* key, Value& value) const
    {
        if (!m_node.HasAttribute(key) || !attr_text::Read(m_node.GetAttribute(key), value))
            throw CAttrSetException(key);
    }

    template <class Value, class Default>
    void GetOptionalAttr(const char* key, Value& value, const Default& defaultValue) const
    {
        if (!m_node.HasAttribute(key))
            value = defaultValue;
        else
            GetAttr(key, value);
    }

    // The stored list when it has that many values, filled up from the default to the default's length; else the
    // default.
    template <class Item>
    void GetOptionalAttr(
        const char* key, std::vector<Item>& value, const std::vector<Item>& defaultValue, int requiredCount) const
    {
        std::vector<Item> stored;
        if (!attr_text::Read(m_node.GetAttribute(key), stored) || std::ssize(stored) < requiredCount)
            stored.clear();
        for (auto i = stored.size(); i < defaultValue.size(); ++i)
            stored.push_back(defaultValue[i]);
        value = std::move(stored);
    }

private:
    XmlNode m_node;
};

// Lists with their count in front: "3,10,20,30". A text without a count is read as well.
class CUIntArray2 : public CUIntArray {
public:
    CString ToString() const;
    void FromString(const char* text);
};

class CStringArray2 : public CStringArray {
public:
    CString ToString() const;
    void FromString(const char* text);
};
