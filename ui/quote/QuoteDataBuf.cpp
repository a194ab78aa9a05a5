/*
 * Turns symbol keys into rows of formatted cells and finds those cells again by row key and field
 * id. Each builder sets the field map before it fills a row, because BuildItems makes one cell per
 * entry of m_fields and GetFieldIndex counts on the same order. The row map holds positions in
 * m_rows, so rows have to be added in the order of the keys it was made from. Reads go through
 * FindRow and FindCell and tell a missing row from a missing field. Building leaves the bar ranges
 * alone.
 */
#include "ui/quote/QuoteDataBuf.h"

#include "libs/market/FieldSet.h"
#include "libs/quotes/StockKeyPool.h"
#include "platform/text/mbcs.h"
#include "services/StockList.h"
#include "services/TitleList.h"
#include "ui/quote/QuoteFormatter.h"
#include "util/Values.h"

using enum market::Field;

namespace {

// GetCellNumber multiplies these and no others.
constexpr FieldSet FieldsInLots { FieldPreviousVolume, FieldAfterHoursVolume, FieldLastVolume, FieldVolume,
    FieldUpVolume, FieldDownVolume, FieldUpLimitVolume, FieldDownLimitVolume, FieldUnchangedVolume,
    FieldEstimatedVolume };

CStockKey* FindKey(const CStockkeyPoolMgr* pool, const CString& id)
{
    return pool && !id.IsEmpty() ? pool->GetPoolStockKey(id) : nullptr;
}

double FindInput(const CQuoteCell::Inputs* inputs, const CString& id)
{
    if (!inputs)
        return NoNumber;
    auto found = inputs->find(id);
    return found == inputs->end() ? NoNumber : found->second;
}

// An empty reference matches nothing, not even an empty id.
bool IsReference(const CQuoteCell& context, const CString& id)
{
    return !context.referenceId.IsEmpty() && context.referenceId.CompareNoCase(id) == 0;
}

// The calculators' inputs for one symbol.
std::vector<double> GetInputs(const CQuoteCell& context, const CString& id, const CString& underlying)
{
    // The places in the vector carry the meaning: the shared inputs, then the volatility, then the
    // second and third input.
    auto inputs = context.inputs;
    auto volatility = FindInput(context.firstInputs, underlying);
    // A positive volatility entered for the underlying goes before one for the symbol itself.
    // Something is pushed in either case, so that later inputs keep their places.
    inputs.push_back(volatility > 0 ? volatility : FindInput(context.firstInputs, id));
    if (context.useInputs && context.useSecond && (IsReference(context, id) || IsReference(context, underlying))) {
        inputs.push_back(FindInput(context.secondInputs, underlying));
        // An unused third input still fills its place.
        inputs.push_back(context.useThird ? FindInput(context.thirdInputs, id) : NoNumber);
    }
    return inputs;
}

// Lengths are compared with MbLen, and of equally long texts the first stays.
void KeepLongestTexts(const CQuoteDataArray& row, std::map<int, CString>& texts)
{
    for (auto& cell : row.items) {
        auto& longest = texts[cell.fieldId];
        if (MbLen(longest) < MbLen(cell.text))
            longest = cell.text;
    }
}

}

// Stamps are one above the second of the change: a change in second 100 has 101, so it outlasts an
// `until` of 100 and ends with 101. Cells that were changed but not highlighted lose their mark
// without being reported.
std::vector<int> CQuoteDataArray::EndChangeMarks(std::int64_t until)
{
    std::vector<int> fields;
    for (auto& item : items) {
        if ((!item.changed && !item.highlight) || item.changeStamp > until)
            continue;
        if (item.highlight)
            fields.push_back(item.fieldId);
        item.changed = item.highlight = 0;
    }
    return fields;
}

void CQuoteDataBuf::SetSymbols(CStockkeyPoolMgr* pool, const std::vector<CString>& ids, const int* fieldIds,
    int fieldCount, const CUIntArray& rowKeys)
{
    ClearRows();
    BuildFieldMap(fieldIds, fieldCount);
    BuildRowMap(rowKeys);
    for (auto rowKey : rowKeys) {
        // A key beyond the ids, or an unknown symbol, still gets a row. Leaving it out would shift
        // the later rows away from the positions in the row map.
        auto* key = rowKey < ids.size() ? FindKey(pool, ids[rowKey]) : nullptr;
        BuildItems(AddRow(static_cast<int>(rowKey), key), key, key ? key->next.get() : nullptr, nullptr);
    }
}

void CQuoteDataBuf::BuildRows(CStockkeyPoolMgr* pool, CStockkeyPoolMgr* relatedPool, CStockList* list,
    const CTitleList* columns, const CUIntArray& rowKeys, std::map<int, CString>* visibleTexts,
    const CQuoteCell& context)
{
    ClearRows();
    BuildFieldMap(columns);
    BuildRowMap(rowKeys);
    // Carries nothing but the inputs; the other members of `context` don't reach the formatter.
    CQuoteCell rowContext;
    for (int rowKey : rowKeys) {
        CString id, underlying;
        if (list)
            list->GetSymbolCodeText(rowKey, id);
        auto* key = FindKey(pool, id);
        CStockKey* relatedKey = nullptr;
        // Set again for each row, since GetInputs has replaced them for the one before.
        rowContext.inputs = context.inputs;
        if (key && relatedPool && (context.useInputs || context.useRelated)) {
            GetUnderlyingId(key, underlying);
            // The reference symbol stands in as its own underlying, so that its related key and
            // its volatility are looked up under its own id.
            if (underlying.IsEmpty() && IsReference(context, id))
                underlying = id;
            relatedKey = FindKey(relatedPool, underlying);
            if (!relatedKey)
                relatedKey = FindKey(pool, underlying);
            rowContext.inputs = GetInputs(context, id, underlying);
        }
        auto& row = AddRow(rowKey, key);
        row.SetRelatedIds(key);
        BuildItems(row, key, relatedKey, &rowContext);
        if (visibleTexts && context.visibleRows.contains(rowKey))
            KeepLongestTexts(row, *visibleTexts);
    }
}

void CQuoteDataBuf::BuildRowsFromIds(CStockkeyPoolMgr* pool, CStockkeyPoolMgr* relatedPool, const CStringArray& ids,
    const CUIntArray& fieldIds, const CUIntArray& rowKeys, const CQuoteCell* context, bool reset)
{
    // Lists that don't match change nothing, even with `reset`.
    if (ids.IsEmpty() || ids.GetSize() != rowKeys.GetSize())
        return;
    // BuildRowMap isn't used here. The entries are added one by one below, so the old ones must go
    // together with the rows.
    if (reset) {
        ClearRows();
        m_rowMap.clear();
        m_idMap.clear();
    }
    // Without `reset`, rows whose ids aren't listed keep their cells, so the fields must come in
    // the same order as before.
    BuildFieldMap(fieldIds);
    for (int i = 0; i < ids.GetSize(); ++i) {
        auto* key = FindKey(pool, ids[i]);
        // Unlike in the other builders, an unknown symbol gets no row.
        if (!key)
            continue;
        CString id, underlying;
        key->GetID(id);
        // A known id keeps its first row key, and the one passed now is ignored. If the row itself
        // is gone, it is added again under the new key.
        auto* row = HasRowForId(id) ? FindRow(m_idMap[id]) : nullptr;
        if (!row) {
            auto rowKey = static_cast<int>(rowKeys[i]);
            // The count before AddRow is the position the new row will get.
            m_rowMap[rowKey] = GetRowCount();
            m_idMap[id] = rowKey;
            row = &AddRow(rowKey, key);
        }
        row->lotSize = key->GetField(FieldVolumeUnit);
        // SetRelatedIds appends, so a row built anew would otherwise list its ids twice.
        row->relatedSymbolIds.RemoveAll();
        row->SetRelatedIds(key);
        GetUnderlyingId(key, underlying);
        BuildItems(*row, key, FindKey(relatedPool, underlying), context);
    }
}

// The reference outlives later additions, because m_rows holds pointers. Without a key the row
// takes the lot size of the row before it, or 1 if it is the first.
CQuoteDataArray& CQuoteDataBuf::AddRow(int rowKey, CStockKey* key)
{
    auto row = std::make_unique<CQuoteDataArray>();
    row->rowKey = rowKey;
    row->lotSize = key ? key->GetField(FieldVolumeUnit) : m_rows.empty() ? 1 : m_rows.back()->lotSize;
    return *m_rows.emplace_back(std::move(row));
}

void CQuoteDataBuf::BuildItems(
    CQuoteDataArray& row, CStockKey* key, CStockKey* relatedKey, const CQuoteCell* context) const
{
    QuoteFormatter formatter(key, relatedKey, context);
    row.items.SetSize(static_cast<int>(m_fields.size()));
    // A repeated field gets a blank cell, which keeps the indexes of the cells after it right.
    for (int index = 0; auto field : m_fields)
        row.items[index++] = field ? formatter.Format(field) : CQuoteDataItem();
}

// Goes through the levels in turn and keeps the first place of a repeated field, so repeats leave
// no blank cells here.
void CQuoteDataBuf::BuildFieldMap(const CTitleList* columns)
{
    std::vector<int> fields;
    for (int level = 0, levels = columns ? columns->GetLevelCount() : 0; level < levels; ++level) {
        for (int column = 0; column < columns->GetCount(); ++column) {
            if (auto field = columns->GetFieldID(level, column); std::ranges::find(fields, field) == fields.end())
                fields.push_back(field);
        }
    }
    BuildFieldMap(fields.data(), static_cast<int>(fields.size()));
}

void CQuoteDataBuf::BuildFieldMap(const CUIntArray& fieldIds)
{
    std::vector<int> fields(fieldIds.begin(), fieldIds.end());
    BuildFieldMap(fields.data(), fieldIds.GetSize());
}

// Ids 5, 7, 5 give the fields 5, 7, 0 and the indexes 0 for 5 and 1 for 7. A null list leaves no
// fields.
void CQuoteDataBuf::BuildFieldMap(const int* fieldIds, int count)
{
    m_fieldMap.clear();
    m_fields.clear();
    for (int i = 0; fieldIds && i < count; ++i)
        m_fields.push_back(m_fieldMap.try_emplace(fieldIds[i], i).second ? fieldIds[i] : 0);
}

// If a key is repeated, its last position counts.
void CQuoteDataBuf::BuildRowMap(const CUIntArray& rowKeys)
{
    m_rowMap.clear();
    for (int index = 0; int rowKey : rowKeys)
        m_rowMap[rowKey] = index++;
}

void CQuoteDataBuf::RemoveAll()
{
    ClearRows();
    BuildFieldMap(nullptr, 0);
}

void CQuoteDataBuf::ResetVolatileItems()
{
    for (auto& row : m_rows) {
        for (auto& cell : row->items) {
            if (!IsVolatileField(cell.fieldId))
                continue;
            // SetText also forgets the source of the old text, so the next update can't take the
            // cell for up to date.
            cell.SetText("--");
            cell.value = INT_MIN;
        }
    }
}

CQuoteDataArray* CQuoteDataBuf::FindRow(int rowKey) const
{
    auto found = m_rowMap.find(rowKey);
    if (found == m_rowMap.end() || found->second >= GetRowCount())
        return nullptr;
    // The map outlives the rows, and another one may have taken the place.
    auto* row = m_rows[found->second].get();
    return row->rowKey == rowKey ? row : nullptr;
}

int CQuoteDataBuf::GetFieldIndex(int fieldId) const
{
    auto found = m_fieldMap.find(fieldId);
    return found == m_fieldMap.end() ? -1 : found->second;
}

CQuoteDataItem* CQuoteDataBuf::FindCell(int rowKey, int fieldId) const
{
    auto* row = FindRow(rowKey);
    auto index = GetFieldIndex(fieldId);
    // A row may hold fewer cells than the map has fields, if the fields were set after it was
    // built.
    return row && index >= 0 && index < row->GetItemCount() ? row->GetItem(index) : nullptr;
}

CQuoteDataArray& CQuoteDataBuf::GetRowAt(int index) const
{
    if (index < 0 || index >= GetRowCount())
        throw CInvalidArgException();
    return *m_rows[index];
}

int CQuoteDataBuf::GetCellText(int rowKey, int fieldId, CString& text) const
{
    if (auto* cell = FindCell(rowKey, fieldId)) {
        text = cell->text;
        return cell->value;
    }
    if (!FindRow(rowKey))
        return INT_MIN;
    text.Empty();
    return 0;
}

double CQuoteDataBuf::GetCellNumber(int rowKey, int fieldId, int multiplier, CString& text) const
{
    if (!FindRow(rowKey))
        return NoRow;
    double value = GetCellText(rowKey, fieldId, text);
    if (!FindCell(rowKey, fieldId))
        return NoNumber;
    // Negative values, among them the INT_MIN and -1 of cells without data, stay as they are. The
    // product is a double: 3000000 lots of 1000 would not fit an int.
    return multiplier > 0 && value >= 0 && FieldsInLots.Has(fieldId) ? value * multiplier : value;
}

int CQuoteDataBuf::GetCellAttr(int rowKey, int fieldId) const
{
    auto* cell = FindCell(rowKey, fieldId);
    return cell ? cell->changed : FindRow(rowKey) ? 0 : INT_MIN;
}

// The stamps stay, so EndChangeMarks judges these marks by the last real change.
void CQuoteDataBuf::SetRowChanged(int rowKey, int value)
{
    if (auto* row = FindRow(rowKey)) {
        for (auto& cell : row->items)
            cell.changed = value;
    }
}

// Starts from zero, so the range always includes it: values 3 and 7 give 0 to 7, and no rows give
// 0 to 0.
std::pair<int, int> CQuoteDataBuf::GetRange(int fieldId) const
{
    int lowest = 0, highest = 0;
    for (auto& row : m_rows) {
        auto* cell = FindCell(row->rowKey, fieldId);
        if (!cell || cell->value == INT_MIN)
            continue;
        lowest = std::min(lowest, cell->value);
        highest = std::max(highest, cell->value);
    }
    return { lowest, highest };
}

// Reads the cells again and so can narrow the range, which TrackField79 only widens.
void CQuoteDataBuf::RecalcRange161()
{
    std::tie(range161Min, range161Max) = GetRange(FieldChangeBar);
}
void CQuoteDataBuf::RecalcRange160()
{
    std::tie(range160Min, range160Max) = GetRange(FieldVolumeRatio);
}

bool CQuoteDataBuf::TrackField79(CStockKey* key)
{
    if (!key)
        return false;
    CQuoteDataItem cell; // before the opening it shows the trial price's
    FormatQuoteField(key, nullptr, FieldChangeBar, cell);
    int change = cell.value;
    // With a range of -150 to 300, a change of 200 returns here, while 420 becomes the new
    // maximum.
    if (change == INT_MIN || (change >= range161Min && change <= range161Max))
        return false;
    (change > range161Max ? range161Max : range161Min) = change;
    return true;
}

// Only the upper end is tracked; a cell without a value has INT_MIN and never passes it.
bool CQuoteDataBuf::TrackField160(CStockKey* key)
{
    CQuoteDataItem cell;
    FormatQuoteField(key, nullptr, FieldVolumeRatio, cell);
    if (cell.value <= range160Max)
        return false;
    range160Max = cell.value;
    return true;
}
