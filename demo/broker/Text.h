#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace broker {

// Everything inside is UTF-8; the wire speaks Big5.
std::string FromBig5(std::string_view bytes); // unreadable bytes become "?"
enum class Missing { QuestionMark, XmlReference };
std::string ToBig5(std::string_view text, Missing missing = Missing::QuestionMark);

std::string UrlDecode(std::string_view text);
std::string UrlEncode(std::string_view bytes);

std::vector<std::string> Split(std::string_view text, char separator); // an empty text has no parts
std::string Join(const std::vector<std::string>& parts, char separator);
std::string Lower(std::string_view text); // ASCII
bool MatchesPattern(std::string_view pattern, std::string_view text); // "*" and "?", without regard to case

// Fields of a form in their order, decoded.
class Form {
public:
    Form() = default;
    explicit Form(std::string_view body);
    bool Has(std::string_view name) const;
    const std::string& Get(std::string_view name) const; // the first one; empty when missing
    const std::vector<std::pair<std::string, std::string>>& Fields() const { return m_fields; }

private:
    std::vector<std::pair<std::string, std::string>> m_fields;
};

}
