/*
 * Copies tables of text rows from the feed into CStringArray objects, so that callers can be
 * handed plain pointers. Info tables sit in one map for the whole program, filled at the first
 * request; the tables of a symbol are copied per key into m_itemRows. FindChangedInfoTables
 * compares the kept info tables with the feed but leaves them as they are: a type is copied anew
 * only after SetInfoData or FreeInfoData has dropped it.
 */
#include "libs/market/rwtypes.h"
#include "libs/quotes/InfoTables.h"
#include "libs/quotes/StockKey.h"
#include "platform/text/mbcs.h"

namespace {

struct InfoTable {
    bool hasCome = false; // else somebody has asked for it in vain
    // Each row is a heap object of its own because `array` holds bare pointers to them, which stay
    // good while this vector grows.
    std::vector<std::unique_ptr<CStringArray>> rows;
    CInfoArray array;
};

std::map<int, InfoTable>& InfoTables()
{
    static std::map<int, InfoTable> tables;
    return tables;
}

void Fill(CStringArray& target, const market::Row& row)
{
    for (auto& text : row)
        target.Add(CString(text));
}

bool HasTexts(const CStringArray& texts, const market::Row& row)
{
    return std::equal(texts.begin(), texts.end(), row.begin(), row.end(),
        [](auto& known, auto& text) { return known == CString(text); });
}

}

std::vector<int> FindChangedInfoTables(const market::Feed& feed)
{
    std::vector<int> changed;
    for (auto& [type, known] : InfoTables()) {
        auto present = feed.InfoTable(type);
        auto hasTexts = [](auto& texts, auto& row) { return HasTexts(*texts, row); };
        // A table asked for in vain counts as changed once the feed has it, a copied one once the
        // feed has lost it; otherwise every text of every row must match.
        bool isSame = known.hasCome == (present != nullptr)
            && (!present || std::ranges::equal(known.rows, present->rows, hasTexts));
        if (!isSame)
            changed.push_back(type);
    }
    return changed;
}

CInfoArray* CStockKey::GetInfoArray(int type)
{
    // The entry is made even when the feed has nothing, which is how FindChangedInfoTables knows
    // of the vain request.
    auto& table = InfoTables()[type];
    if (table.hasCome)
        return &table.array;
    auto* feed = stock_source::GetFeed();
    auto source = feed ? feed->InfoTable(type) : nullptr;
    if (!source)
        return nullptr;
    table.hasCome = true;
    for (auto& row : source->rows) {
        Fill(*table.rows.emplace_back(std::make_unique<CStringArray>()), row);
        table.array.Add(table.rows.back().get());
    }
    return &table.array;
}

BOOL CStockKey::GetInfoStringArray(int type, const char* key, CStringArray** row)
{
    *row = nullptr;
    auto* array = GetInfoArray(type);
    if (!array || !key)
        return FALSE;
    for (auto* candidate : *array) {
        if (!candidate->IsEmpty() && candidate->GetAt(0) == key) {
            *row = candidate;
            return TRUE;
        }
    }
    return FALSE;
}

void CStockKey::SetInfoData(int type)
{
    // Ends the life of all arrays and rows that GetInfoArray and GetInfoStringArray have handed
    // out for this type.
    InfoTables().erase(type);
}
void CStockKey::FreeInfoData()
{
    InfoTables().clear();
}

int CStockKey::UpdateDBData(int item)
{
    auto table = m_data ? m_data->GetItem(item) : nullptr;
    return table != nullptr;
}

int CStockKey::GetDBItemCount(int item)
{
    auto table = m_data ? m_data->GetItem(item) : nullptr;
    return table ? static_cast<int>(table->rows.size()) : 0;
}

CStringArray* CStockKey::GetDBItemStringArrayAt(int item, int row, const CString& param)
{
    // The count is 0 without m_data or a table, so a row that passes here has both behind it.
    if (row < 0 || row >= GetDBItemCount(item))
        return nullptr;
    auto table = m_data->GetItem(item);
    auto& rows = m_itemRows[item];
    // Also true at the first call, when `rows` is empty. Clearing destroys the arrays, and with
    // them the pointers returned earlier for this item.
    if (rows.size() != table->rows.size()) {
        rows.clear();
        rows.resize(table->rows.size());
        for (std::size_t i = 0; i < rows.size(); ++i)
            Fill(rows[i], table->rows[i]);
    }
    return &rows[row];
}

int CStockKey::GetDBItemDateAt(int item, int row)
{
    auto table = m_data ? m_data->GetItem(item) : nullptr;
    return table && row >= 0 && row < std::ssize(table->rowDates) ? table->rowDates[row] : -1;
}

int CStockKey::GetDBDataDate(int item)
{
    auto table = m_data ? m_data->GetItem(item) : nullptr;
    return table ? table->date : 0;
}

BOOL CStockKey::GetDBBlockData(int item, CString& text, const CString& param)
{
    auto* row = GetDBItemStringArrayAt(item, 0, param);
    text = row && !row->IsEmpty() ? row->GetAt(0) : CString();
    return !text.IsEmpty();
}
