/*
 * Keeps a cell's few attributes in a fixed array, of which the first m_count entries are in use.
 */
#include "ui/quote/QuoteDataItem.h"

#include <algorithm>
#include <span>

void QuoteAttributes::Set(int id, int value)
{
    auto used = std::span(m_entries).first(m_count);
    if (auto found = std::ranges::find(used, id, &Entry::id); found != used.end()) {
        found->value = value;
        return;
    }
    // A seventh id makes at() throw before the count grows, so the entries already there stay
    // valid.
    m_entries.at(m_count) = { id, value };
    ++m_count;
}

int QuoteAttributes::Get(int id) const
{
    auto used = std::span(m_entries).first(m_count);
    auto found = std::ranges::find(used, id, &Entry::id);
    return found == used.end() ? INT_MIN : found->value;
}

bool QuoteAttributes::AreIn(const QuoteAttributes& other) const
{
    return std::ranges::all_of(
        std::span(m_entries).first(m_count), [&](Entry entry) { return other.Get(entry.id) == entry.value; });
}
