#pragma once

#include "demo/broker/Books.h"

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace broker {

// A value as pages write it.
struct Value {
    std::string text;
    Value(std::string value)
        : text(std::move(value))
    {
    }
    Value(const char* value)
        : text(value)
    {
    }
    Value(char value)
        : text(1, value)
    {
    }
    Value(Decimal value)
        : text(value.ToText())
    {
    }
    Value(int value)
        : text(std::to_string(value))
    {
    }
    Value(std::size_t value)
        : text(std::to_string(value))
    {
    }
    Value(bool value)
        : text(value ? "Y" : "N")
    {
    }
    Value(Time value)
        : text(value.IsSet() ? value.TextMs() : "")
    {
    }
};

struct Attribute {
    const char* name;
    Value value;
};

using Attributes = std::vector<Attribute>;

std::string XmlEscape(std::string_view text); // control characters are left out

// Writes a document in UTF-8, element by element.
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
    bool HasContent() const { return !m_text.empty(); }
    const std::string& Text() const { return m_text; }
    std::string TakeText() { return std::move(m_text); }

private:
    void AddAttribute(const Attribute& attribute);
    void EndStart();
    std::string m_text;
    std::vector<const char*> m_open;
    bool m_isStartOpen = false;
};

}
