#pragma once

#include "demo/broker/Books.h"

#include <initializer_list>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace broker {

// A value as pages write it. It may point at what it was made from, so it lasts as long as the call it stands in.
class Value {
public:
    Value(const std::string& value)
        : m_text(value)
    {
    }
    Value(const char* value)
        : m_text(value)
    {
    }
    Value(char value)
        : m_own { value }
        , m_text(m_own, 1)
    {
    }
    Value(Decimal value)
        : m_text(m_own, value.Write(m_own))
        , m_isPlain(true)
    {
    }
    Value(int value)
        : Value(Decimal(value))
    {
    }
    Value(std::size_t value)
        : Value(Decimal(std::int64_t(value)))
    {
    }
    Value(bool value)
        : m_text(value ? "Y" : "N")
        , m_isPlain(true)
    {
    }
    Value(Time value)
        : m_text(m_own, value.IsSet() ? value.WriteMs(m_own) : m_own)
        , m_isPlain(true)
    {
    }
    Value(const Value&) = delete;
    Value& operator=(const Value&) = delete;

    std::string_view Text() const { return m_text; }
    bool IsPlain() const { return m_isPlain; } // nothing in it needs an escape

private:
    char m_own[Decimal::LongestText];
    std::string_view m_text;
    bool m_isPlain = false;
};

struct Attribute {
    std::string_view name;
    Value value;
};

// One that is put together before it is written.
struct KeptAttribute {
    template <class T>
    KeptAttribute(const char* givenName, const T& givenValue)
        : name(givenName)
        , value(Value(givenValue).Text())
    {
    }

    const char* name;
    std::string value;
};

using Attributes = std::vector<KeptAttribute>;

std::string XmlEscape(std::string_view text); // control characters are left out

// Writes a document element by element, in Big5 as the wire speaks it.
class XmlWriter {
public:
    void Open(const char* name, std::initializer_list<Attribute> attributes = {});
    void Open(const char* name, const Attributes& attributes);
    void AddAttributes(std::initializer_list<Attribute> attributes); // right after Open
    void Close();
    void Element(const char* name, std::initializer_list<Attribute> attributes = {});
    void Element(const char* name, const Attributes& attributes);
    void TextElement(const char* name, std::string_view text);
    void Add(std::string_view text);
    void AddData(std::string_view text); // as one character-data section
    void AddXml(std::string_view elements); // as TakeText gave them
    std::string TakeText();
    void Reserve(std::size_t bytes); // for a long list

private:
    void AddAttribute(std::string_view name, std::string_view value, bool isPlain);
    void EndStart();
    void Write(std::initializer_list<std::string_view> parts);
    const std::string& Escaped(std::string_view text);

    std::string m_buffer; // its first `m_length` bytes are written: a list has half a million values to add
    std::size_t m_length = 0;
    std::vector<const char*> m_open;
    bool m_isStartOpen = false;
    std::unordered_map<std::string, std::string> m_escaped; // rows repeat their texts
};

}
