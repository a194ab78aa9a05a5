/*
 * Turns the broker's fee text into entries and works out a deal's fee from them. Setup replaces
 * what an earlier call read and keeps nothing at the first mistake, so Calculate then gives 0
 * instead of a fee from half a list.
 */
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
        // The separator goes too, so a ';' at the very end is accepted, while an empty entry
        // between two makes the whole text unreadable.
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

double CFeeSpec::Calculate(double amount, int dealKind, char side, const char* symbol) const
{
    CString deal;
    deal.Format("%d%c", dealKind, side);
    // How closely an entry fits: that for some codes before that of the deal, before that for all.
    auto rank = [&](std::string_view key) {
        if (!key.ends_with('*'))
            return key == deal.Std() ? 1 : -1;
        key.remove_suffix(1);
        return std::string_view(symbol).starts_with(key) ? 2 * static_cast<int>(key.size()) : -1;
    };
    const Entry* closest = nullptr;
    // For code 0012, "00*" ranks 4, "0B" 1 and "*" 0; on a tie the earlier entry stays. With
    // "0B=0.001,20;*=0.002" an amount of 5000 costs 5, raised to 20, as deal 0B, and 10 as 0S.
    for (auto& entry : m_entries)
        if (rank(entry.key) > (closest ? rank(closest->key) : -1))
            closest = &entry;
    return closest ? std::max(amount * closest->rate, closest->minimum) : 0;
}
