/*
 * Holds the rows of a quote pane, builds them from codes and section headings, and keeps a cursor
 * that avoids headings. Each entry remembers its list index and its position, so either order can
 * be restored after a sort. The cursor is a plain row number: whoever reorders the entries must
 * place it again to stay on the same symbol.
 */
#include "panes/quote/QuoteRowTable.h"

#include "services/StockList.h"

#include <algorithm>

void CQuoteRowTable::Build(const CStockList& list)
{
    std::vector<CString> codes(static_cast<std::size_t>(list.GetCount()));
    for (int index = 0; auto& code : codes)
        list.GetSymbolCodeText(index++, code);
    Build(codes, list.GetSections());
}

// Sections must come in ascending position, since the iterator only moves forward. Codes A, B with
// sections at 0 and 2 give heading, A, heading, B: positions 0 to 3, list indexes 100000, 0,
// 200000, 1.
void CQuoteRowTable::Build(const std::vector<CString>& codes, const Sections& sections)
{
    Clear();
    m_entries.reserve(codes.size() + sections.size());
    auto section = sections.begin();
    auto addSectionsUpTo = [&](auto isDue) {
        for (; section != sections.end() && isDue(section->first); ++section) {
            auto listIndex = ++m_sectionCount * CQuoteRowEntry::SectionStep;
            m_entries.push_back({ .listIndex = listIndex, .position = GetCount(), .text = section->second });
        }
    };
    for (int index = 0; auto& code : codes) {
        addSectionsUpTo([this](int position) { return position <= GetCount(); });
        m_entries.push_back({ .listIndex = index++, .position = GetCount(), .code = code });
    }
    // Sections placed at or behind the end of the list still get their row.
    addSectionsUpTo([](int) { return true; });
}

// The cursor is left as it was; lookups through GetSymbolRow check its range.
void CQuoteRowTable::Clear()
{
    m_entries.clear();
    m_sectionCount = 0;
}

void CQuoteRowTable::RestoreListOrder(bool keepsSections)
{
    // Section indexes start at SectionStep, so sorting by list index puts them behind the symbols.
    std::ranges::sort(m_entries, {}, keepsSections ? &CQuoteRowEntry::position : &CQuoteRowEntry::listIndex);
}

std::span<const CQuoteRowEntry> CQuoteRowTable::GetRange(int first, int count) const
{
    // Of 10 rows, a request for 5 from row 8 gives 2.
    first = std::clamp(first, 0, GetCount());
    return { m_entries.data() + first, static_cast<std::size_t>(std::clamp(count, 0, GetCount() - first)) };
}

const CQuoteRowEntry* CQuoteRowTable::GetSymbolRow(int row) const
{
    auto* entry = row >= 0 && row < GetCount() ? m_entries.data() + row : nullptr;
    return entry && entry->IsSymbol() ? entry : nullptr;
}

int CQuoteRowTable::FindSymbolRow(const CString& code) const
{
    auto found = std::ranges::find_if(m_entries, [&](auto& entry) { return entry.IsSymbol() && entry.code == code; });
    return found == m_entries.end() ? -1 : static_cast<int>(found - m_entries.begin());
}

CString CQuoteRowTable::GetCursorSymbol() const
{
    auto* entry = GetSymbolRow(m_cursor);
    return entry ? entry->code : CString();
}

void CQuoteRowTable::PlaceCursor(int row)
{
    m_cursor = row;
    SkipSectionRows(true);
    // Setting both makes HasCursorMoved false after a placement, unlike after MoveCursor.
    m_previousCursor = m_cursor;
}

bool CQuoteRowTable::PlaceCursorOn(const CString& code)
{
    auto row = FindSymbolRow(code);
    if (row >= 0)
        PlaceCursor(row);
    return row >= 0;
}

void CQuoteRowTable::MoveCursor(int row)
{
    m_previousCursor = std::exchange(m_cursor, row);
    SkipSectionRows(m_cursor >= m_previousCursor);
}

void CQuoteRowTable::SkipSectionRows(bool forward)
{
    // The order of min and max matters: an empty table yields -1 first and then 0.
    m_cursor = std::max(0, std::min(m_cursor, GetCount() - 1));
    // The second direction is tried only if the first found no symbol. In a table of headings
    // alone the cursor stays on one.
    for (auto direction : { forward, !forward }) {
        if (!GetSymbolRow(m_cursor))
            m_cursor = FindNextSymbolRow(direction);
    }
}

int CQuoteRowTable::FindNextSymbolRow(bool forward) const
{
    auto step = forward ? 1 : -1;
    for (auto row = m_cursor + step; row >= 0 && row < GetCount(); row += step) {
        if (GetSymbolRow(row))
            return row;
    }
    return m_cursor;
}

CString JoinCodes(std::span<const CQuoteRowEntry> rows)
{
    CString ids;
    for (auto& row : rows) {
        if (row.IsSymbol())
            ids += ids.IsEmpty() ? row.code : "," + row.code;
    }
    return ids;
}
