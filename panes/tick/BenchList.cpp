/*
 * Keeps the symbols that can be drawn beside a given one, with their check marks, in step between
 * the quote service and the symbol's own stored arrays. Refresh joins the two: it loads both sides
 * into temporary lists, lays the marks over the service's symbols, saves if needed and then
 * replaces this object's rows. The custom rows travel apart from the service's entries and are
 * stored under a name of their own, by SaveCustom only. Writes pass through WriteArray, which
 * compares with the stored state first.
 */
#include "panes/tick/BenchList.h"

#include "libs/quotes/StockKey.h"
#include "services/StockList.h"
#include "services/StockMgr.h"

namespace {

using Entries = std::vector<CBenchList::Entry>;

constexpr const char* CustomName = "BenchUsermark";
constexpr int AbsoluteRelation = 7;

Entries ReadArray(const CStockKey& key, const char* name)
{
    Entries entries;
    // An entry is split over two arrays of one name, its symbol and its mark sharing an index.
    // Only a stored 1 counts as checked.
    for (int i = 0, count = key.fnStockDataGetSizeOfStringArray(name); i < count; ++i)
        entries.push_back({ key.fnStockDataGetStringFromArray(name, i), key.fnStockDataGetIntFromArray(name, i) == 1 });
    return entries;
}

void WriteArray(CStockKey& key, const char* name, const Entries& entries)
{
    if (ReadArray(key, name) == entries)
        return; // paging through a list must not write the file for each symbol
    // The add calls below append, so both arrays go first; clearing just one would pair symbols
    // with the wrong marks.
    key.fnStockDataRemoveStringArray(name);
    key.fnStockDataRemoveIntArray(name);
    for (auto& entry : entries) {
        key.fnStockDataArrayAddString(name, entry.symbol);
        key.fnStockDataArrayAddInt(name, entry.isChecked);
    }
    CStockKey::fnUpdateStockFile();
}

int CountChecked(const Entries& entries)
{
    return static_cast<int>(std::ranges::count(entries, true, &CBenchList::Entry::isChecked));
}

bool IsCustomRow(int row)
{
    // Rows 0 to 4 pass. The custom list is kept at CustomRows entries, so this test alone guards
    // the indexing in the accessors.
    return row >= 0 && row < CBenchList::CustomRows;
}

}

int CBenchList::GetCheckedCount() const
{
    return CountChecked(m_entries);
}

CString CBenchList::GetCustomSymbol(int row) const
{
    return IsCustomRow(row) ? m_custom[row].symbol : CString();
}

bool CBenchList::IsCustomChecked(int row) const
{
    return IsCustomRow(row) && m_custom[row].isChecked;
}

int CBenchList::GetCustomCheckedCount() const
{
    return CountChecked(m_custom);
}

void CBenchList::SetCustomSymbol(int row, const CString& symbol)
{
    if (IsCustomRow(row))
        m_custom[row].symbol = symbol;
}

void CBenchList::SetCustomChecked(int row, bool isChecked)
{
    if (IsCustomRow(row))
        m_custom[row].isChecked = isChecked;
}

std::vector<CString> CBenchList::GetCheckedSymbols() const
{
    std::vector<CString> symbols;
    for (auto* entries : { &m_entries, &m_custom }) {
        for (auto& entry : *entries) {
            // A checked custom row without a symbol is left out here, though GetCustomCheckedCount
            // counts it.
            if (entry.isChecked && !entry.symbol.IsEmpty())
                symbols.push_back(entry.symbol);
        }
    }
    return symbols;
}

// Symbols that this list doesn't know keep the mark they have in the other one, and custom rows
// are not touched.
bool CBenchList::ApplyChecksTo(CBenchList* other) const
{
    if (!other || other->m_kind != m_kind)
        return false;
    for (auto& entry : other->m_entries) {
        if (auto own = std::ranges::find(m_entries, entry.symbol, &Entry::symbol); own != m_entries.end())
            entry.isChecked = own->isChecked;
    }
    return true;
}

const char* CBenchList::GetStoredName() const
{
    return m_kind == Relative ? "Benchmark" : "Benchmark2";
}

void CBenchList::LoadStored(CStockKey* key)
{
    if (!key)
        return;
    m_entries = ReadArray(*key, GetStoredName());
    m_custom = m_kind == Relative ? ReadArray(*key, CustomName) : Entries();
    // Pads a short or absent stored array with blank rows, which the row accessors rely on.
    m_custom.resize(CustomRows);
}

void CBenchList::LoadFromService(CStockKey* key)
{
    auto* hub = GetSymbolHub();
    if (!key || !hub)
        return;
    auto list = m_kind == Relative ? hub->GetBenchmarkList(key) : hub->GetRelatedSymbols(key, AbsoluteRelation);
    if (!list)
        return;
    m_entries.assign(static_cast<std::size_t>(list->GetCount()), {});
    for (int index = 0; auto& entry : m_entries) {
        list->GetSymbolCodeText(index, entry.symbol);
        // Absolute entries all start checked; for Relative ones the service decides.
        entry.isChecked = m_kind == Absolute || list->IsSelected(index);
        ++index;
    }
}

void CBenchList::SaveList(CStockKey* key) const
{
    if (key)
        WriteArray(*key, GetStoredName(), m_entries);
}

void CBenchList::SaveCustom(CStockKey* key) const
{
    if (key && m_kind == Relative)
        WriteArray(*key, CustomName, m_custom);
}

void CBenchList::Refresh(CStockKey* key, bool takesStoredMarks)
{
    CBenchList stored(m_kind), fresh(m_kind);
    stored.LoadStored(key);
    fresh.LoadFromService(key);
    // Copied before the marks are applied, to tell afterwards whether they changed anything. If
    // the service offers A unchecked and B checked, and only A is stored, as checked, both end up
    // checked; that differs from the offer and is saved.
    auto offered = fresh.m_entries;
    (takesStoredMarks || m_entries.empty() ? stored : *this).ApplyChecksTo(&fresh);
    // What the service says anyway needn't be kept.
    if (!stored.m_entries.empty() || fresh.m_entries != offered)
        fresh.SaveList(key);
    m_entries = std::move(fresh.m_entries);
    m_custom = std::move(stored.m_custom);
    for (auto& row : m_custom) {
        // A custom symbol that can't be set up loses its text and its mark, in memory only.
        if (CStockKey known; !row.symbol.IsEmpty() && !known.Setup(row.symbol))
            row = {};
    }
}
