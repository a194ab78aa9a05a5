/*
 * Keeps two pools of live symbols, one for the rows' own codes and one for the symbols that their
 * columns are computed from. SetShownFields sets the flags that decide which related ids are
 * collected, so it has to come before Subscribe, which fills both pools and the tables that lead
 * from ids and list indexes to rows and keys. Notifications then go to the pools, and BuildRows
 * hands both to the data buffer, together with the inputs for the calculators. The assumptions are
 * held by pointer only, so they must outlive their use here.
 */
#include "panes/quote/QuoteFeed.h"

#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/RwProxy.h"
#include "panes/quote/warrants/WarrantConditions.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "ui/quote/QuoteDataBuf.h"

#include <set>

using enum market::Field;
using enum market::SymbolType;

namespace {

constexpr int ReferenceFields[] = { FieldBasis, FieldSpread };
constexpr int ComponentFields[] = { FieldTurnoverShare, FieldVolumeRatio };

constexpr int NearFutureRelation = 7;
constexpr const char* MainIndexFuture = "TY.TF";

void AppendId(CString& ids, const CString& id)
{
    ids += ids.IsEmpty() ? id : "," + id;
}

CString GetReadId(const CString& symbol)
{
    CString id;
    CStockAttr(symbol).GetReadID(id);
    return id;
}

// A failed lookup gives nullopt, not 0, which could be taken for a real count of days.
std::optional<int> GetRemainingDays(CStockKey* key)
{
    int days = 0;
    return CWarrantCalcEngine::GetRemDay(key, days) ? std::optional(days) : std::nullopt;
}

}

CQuoteFeed::CQuoteFeed()
{
    m_pool.Init(GetApplicationId());
    m_relatedPool.Init(GetApplicationId());
    // Each pool gets one list, empty at first; Subscribe replaces the ids of that list through the
    // number kept here.
    m_quoteList = m_pool.AddQuoteListWithData("", true, false);
    m_relatedQuoteList = m_relatedPool.AddQuoteListWithData("", true, false);
}

// The set of subscribed symbols follows only with the next Subscribe, while GetRelatedIds,
// GetRowInputs and BuildRows use the new flags at once.
void CQuoteFeed::SetShownFields(const std::function<bool(int)>& isShown)
{
    m_showsUnderlyingFields = std::ranges::any_of(GetUnderlyingFields(), isShown);
    m_showsReferenceFields = std::ranges::any_of(ReferenceFields, isShown);
    m_showsComponentFields = std::ranges::any_of(ComponentFields, isShown);
}

// Works in two passes, as the key of a new symbol can be looked up only after the pool has taken
// its id. Without rows all tables and id lists end up empty, which is how Suspend stops the
// quotes.
void CQuoteFeed::Subscribe(std::span<const CQuoteRowEntry> rows)
{
    m_ids.Empty();
    m_relatedIds.Empty();
    m_listIndexes.RemoveAll();
    m_rowKeys.clear();
    m_windowTable.RemoveAll();
    m_relatedTable.RemoveAll();
    for (auto& row : rows) {
        if (!row.IsSymbol())
            continue;
        AppendId(m_ids, row.code);
        m_listIndexes.Add(static_cast<UINT>(row.listIndex));
        m_windowTable.Add(row.code, row.listIndex);
    }
    m_pool.UpdateQuoteListWithData(m_quoteList, m_ids, true, false);

    for (auto& row : rows) {
        auto* key = row.IsSymbol() ? m_pool.GetPoolStockKey(row.code) : nullptr;
        if (!key)
            continue;
        auto index = static_cast<std::size_t>(row.listIndex);
        // Grows but never shrinks within the loop: index 5 as the first gives six places, five of
        // them null, and a later index 2 keeps the six. GetRowKey returns those nulls for rows
        // without a key.
        m_rowKeys.resize(std::max(m_rowKeys.size(), index + 1));
        m_rowKeys[index] = key;
        // The row can then be found by its read id as well as by its code.
        if (auto readId = GetReadId(row.code); !readId.IsEmpty())
            m_windowTable.Add(readId, row.listIndex);
        for (auto& id : GetRelatedIdsOf(key)) {
            // The lookup has to come before the Add below: an id joins the list once, although
            // each row that needs it gets its own entry in the table. Two warrants on one
            // underlying give one id and two entries.
            if (m_relatedTable.Lookup(id) < 0)
                AppendId(m_relatedIds, id);
            m_relatedTable.Add(id, row.listIndex);
        }
    }
    m_relatedPool.UpdateQuoteListWithData(m_relatedQuoteList, m_relatedIds, true, false);
}

std::vector<CString> CQuoteFeed::GetRelatedIdsOf(CStockKey* key) const
{
    std::vector<CString> ids;
    // Options bring their underlying along even when no underlying column is shown.
    if (m_showsUnderlyingFields || key->GetSymbolType() == TypeOption)
        GetUnderlyingId(key, ids.emplace_back());
    if (m_showsReferenceFields) {
        auto reference = GetReferenceId(key);
        // The reference gives way to its read id if it has one; MainIndexFuture is taken as it
        // stands.
        auto contract = reference == MainIndexFuture ? CString() : GetReadId(reference);
        ids.push_back(contract.IsEmpty() ? reference : contract);
    }
    if (m_showsComponentFields) {
        CStringArray components;
        GetExtAttrV1List(key, components);
        ids.insert(ids.end(), components.begin(), components.end());
    }
    // The steps above can leave empty ids, such as that of a symbol without a reference. They must
    // not get into the comma-joined lists.
    std::erase(ids, CString());
    return ids;
}

CString CQuoteFeed::GetRelatedIds(std::span<const CQuoteRowEntry> rows) const
{
    CString ids;
    if (!m_showsUnderlyingFields && !m_showsReferenceFields && !m_showsComponentFields)
        return ids;
    std::set<CString> seen;
    for (auto& row : rows) {
        // A temporary key set up from the code is enough to find the related ids, so the pools are
        // not touched.
        CStockKey key;
        if (!row.IsSymbol() || !key.Setup(row.code))
            continue;
        for (auto& id : GetRelatedIdsOf(&key)) {
            if (seen.insert(id).second)
                AppendId(ids, id);
        }
    }
    return ids;
}

// The cases go in order: a market index on board T has a fixed reference, and one on board O takes
// the first future that the hub relates to it. Other market indexes, foreign index futures and
// futures that aren't spreads take the next key in their chain. All else, and a chain that ends
// here, gives an empty id.
CString CQuoteFeed::GetReferenceId(CStockKey* key) const
{
    CString id, board;
    auto type = key->GetSymbolType();
    key->GetSubExchange(board);
    if (type == TypeMarketIndex && board.CompareNoCase("T") == 0)
        return MainIndexFuture;
    if (type == TypeMarketIndex && board.CompareNoCase("O") == 0) {
        CStringArray futures;
        key->GetID(id);
        auto* hub = GetSymbolHub();
        return hub && hub->GetRelatedSymbolIDs(id, NearFutureRelation, &futures) && !futures.IsEmpty() ? futures[0]
                                                                                                       : CString();
    }
    auto isFuture
        = (type == TypeFutures && key->GetSubType() != market::SubTypeSpread) || type == TypeForeignIndexFutures;
    if (key->next && (type == TypeMarketIndex || isFuture))
        key->next->GetID(id);
    return id;
}

void CQuoteFeed::ReloadData()
{
    constexpr int Quotes = 1;
    m_pool.UpdateStocksData(Quotes, m_ids);
    m_relatedPool.UpdateStocksData(Quotes, m_relatedIds);
}

void CQuoteFeed::OnNotify(const DataNotify& notify)
{
    // All objects of a symbol share its quote, which is new already.
    if (notify.AsTick())
        return;
    m_pool.DoRwSDataNotify(notify);
    if (!m_relatedIds.IsEmpty())
        m_relatedPool.DoRwSDataNotify(notify);
}

CStockKey* CQuoteFeed::FindKey(const CString& symbol) const
{
    // A symbol in both pools answers with the object of the rows' own pool.
    auto* key = m_pool.GetPoolStockKey(symbol);
    return key ? key : m_relatedPool.GetPoolStockKey(symbol);
}

CStockKey* CQuoteFeed::GetRowKey(int listIndex) const
{
    return listIndex >= 0 && listIndex < std::ssize(m_rowKeys) ? m_rowKeys[listIndex] : nullptr;
}

CStockKey* CQuoteFeed::GetUnderlyingKey(CStockKey* key) const
{
    CString id;
    GetUnderlyingId(key, id);
    return id.IsEmpty() ? nullptr : FindKey(id);
}

// The assumptions hold for one underlying; a key with another underlying, or with none that is
// subscribed, doesn't match.
bool CQuoteFeed::IsAssumedOf(CStockKey* underlying) const
{
    return m_assumptions && underlying && underlying->IsMyID(m_assumptions->underlying);
}

double CQuoteFeed::GetVolatility(CStockKey* key, CStockKey* underlying) const
{
    return IsAssumedOf(underlying) ? m_assumptions->volatility : GetVolatilityInput(key, underlying);
}

CQuoteFeed::RowInputs CQuoteFeed::GetRowInputs(CStockKey* key) const
{
    RowInputs inputs;
    if (m_showsUnderlyingFields) {
        inputs.underlying = GetUnderlyingKey(key);
        // Volatility comes first, then the assumed price and the years. Without matching
        // assumptions the list holds the volatility alone.
        inputs.context.inputs = { GetVolatility(key, inputs.underlying) };
        if (IsAssumedOf(inputs.underlying))
            inputs.context.inputs.insert(
                inputs.context.inputs.end(), { m_assumptions->price, m_assumptions->GetYears(GetRemainingDays(key)) });
    }
    return inputs;
}

void CQuoteFeed::BuildRows(CQuoteDataBuf& buffer, CStockList& list, const CTitleList& columns,
    std::span<const CQuoteRowEntry> screenRows, std::map<int, CString>* visibleTexts)
{
    // The context below only points to these maps, so they must live until buffer.BuildRows has
    // returned.
    CQuoteCell::Inputs volatilities, prices, years;
    CString code;
    for (auto index : m_listIndexes) {
        list.GetSymbolCodeText(static_cast<int>(index), code);
        auto* key = m_showsUnderlyingFields ? FindKey(code) : nullptr;
        if (key)
            volatilities[code] = GetVolatility(key, GetUnderlyingKey(key));
        // Years are entered for every key found, whatever its underlying; referenceId below names
        // the one that is assumed.
        if (key && m_assumptions)
            years[code] = m_assumptions->GetYears(GetRemainingDays(key));
    }
    CQuoteCell context { .firstInputs = &volatilities, .useInputs = m_showsUnderlyingFields };
    if (m_assumptions) {
        prices[m_assumptions->underlying] = m_assumptions->price;
        context.referenceId = m_assumptions->underlying;
        context.secondInputs = &prices;
        context.thirdInputs = &years;
        context.useSecond = context.useThird = true;
    }
    // Maps a list index to its place on the screen: rows with the indexes 7 and 3 give 7 -> 0 and
    // 3 -> 1.
    for (int place = 0; auto& row : screenRows)
        context.visibleRows[row.listIndex] = place++;
    buffer.BuildRows(&m_pool, &m_relatedPool, &list, &columns, m_listIndexes, visibleTexts, context);
    buffer.RecalcRange161();
    buffer.RecalcRange160();
}
