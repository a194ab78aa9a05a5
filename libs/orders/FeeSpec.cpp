#include "libs/orders/FeeSpec.h"

#include <algorithm>
#include <charconv>

namespace {

bool ReadNumber(std::string_view& text, double& number)
{
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    return error == std::errc() && number >= 0;
}

}

int CFeeSpec::Setup(const char* specification, const char*)
{
    m_entries.clear();
    std::string_view rest = specification ? specification : "";
    while (!rest.empty()) {
        auto text = rest.substr(0, rest.find(';'));
        rest.remove_prefix(std::min(rest.size(), text.size() + 1));
        Entry entry {};
        auto equals = text.find('=');
        if (equals == text.npos || equals == 0)
            return m_entries.clear(), 0;
        entry.key = text.substr(0, equals);
        text.remove_prefix(equals + 1);
        bool isRead = ReadNumber(text, entry.rate);
        if (isRead && text.starts_with(',')) {
            text.remove_prefix(1);
            isRead = ReadNumber(text, entry.minimum);
        }
        if (!isRead || !text.empty())
            return m_entries.clear(), 0;
        m_entries.push_back(entry);
    }
    return !m_entries.empty();
}

double CFeeSpec::Calculate(double amount, int dealKind, char side, const char*) const
{
    CString key;
    key.Format("%d%c", dealKind, side);
    auto find = [this](const CString& wanted) { return std::ranges::find(m_entries, wanted, &Entry::key); };
    auto entry = find(key);
    if (entry == m_entries.end())
        entry = find("*");
    return entry == m_entries.end() ? 0 : std::max(amount * entry->rate, entry->minimum);
}
