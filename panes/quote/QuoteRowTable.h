#pragma once

#include "panes/quote/QuoteRowEntry.h"

#include <span>
#include <vector>

class CStockList;

// The rows of a quote pane in the order in which they are shown, and the cursor in them.
class CQuoteRowTable {
public:
    using Sections = std::vector<std::pair<int, CString>>; // position in the stored list, heading

    void Build(const CStockList& list);
    void Build(const std::vector<CString>& codes, const Sections& sections);
    void Clear();
    // Without `keepsSections` the headings go behind all symbols.
    void RestoreListOrder(bool keepsSections);

    std::vector<CQuoteRowEntry>& GetEntries() { return m_entries; }
    const std::vector<CQuoteRowEntry>& GetEntries() const { return m_entries; }
    std::span<const CQuoteRowEntry> GetRange(int first, int count) const; // as far as there are rows
    int GetCount() const { return static_cast<int>(m_entries.size()); }
    int GetSectionCount() const { return m_sectionCount; }
    int GetSymbolRowCount() const { return GetCount() - m_sectionCount; }

    const CQuoteRowEntry* GetSymbolRow(int row) const; // null for a heading and outside the table
    int FindSymbolRow(const CString& code) const; // -1 when absent

    int GetCursorRow() const { return m_cursor; }
    int GetPreviousCursorRow() const { return m_previousCursor; }
    bool HasCursorMoved() const { return m_cursor != m_previousCursor; }
    CString GetCursorSymbol() const; // empty on no symbol
    // Both leave a heading for the next symbol: forward, or in the direction of the move.
    void PlaceCursor(int row);
    bool PlaceCursorOn(const CString& code); // false: no row has it
    void MoveCursor(int row);
    void SkipSectionRows(bool forward);
    int FindNextSymbolRow(bool forward) const; // the cursor row when there is none

private:
    std::vector<CQuoteRowEntry> m_entries;
    int m_sectionCount = 0;
    int m_cursor = 0;
    int m_previousCursor = 0;
};

CString JoinCodes(std::span<const CQuoteRowEntry> rows); // of the symbols among them, by commas
