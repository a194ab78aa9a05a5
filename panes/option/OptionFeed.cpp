/*
 * Feeds an option chain from three pools: one for the product with its spot and futures, one for
 * the contracts on show, one for their underlyings. Open comes first, then SetFutures with the
 * rows gives the futures of each month, and SetColumns followed by Show decides which contracts
 * and fields are live. BuildRows formats a whole side into its buffer, and UpdateRow refreshes one
 * row after a tick. The symbol tables beside the pools let a caller ask whether an incoming symbol
 * concerns the chain at all.
 */
#include "panes/option/OptionFeed.h"

#include "libs/market/Fields.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/OrderUtil.h"
#include "libs/quotes/OpeningTrial.h"
#include "libs/quotes/RwProxy.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "ui/quote/QuoteFields.h"
#include "util/TextLists.h"

#include <set>

using enum market::Field;

namespace {

constexpr int ContractRelation = 4;
constexpr int ContractAttributes = 3, FuturesAttribute = 17, RelatedSeriesAttribute = 19;
constexpr int QuoteData = 1; // of CStockkeyPoolMgr::UpdateStocksData

std::vector<CString> Split(const CString& list)
{
    std::vector<CString> parts;
    // Tokenize sets place to -1 once the list is used up, which ends the loop.
    for (int place = 0; place >= 0 && place < list.GetLength();) {
        if (auto part = list.Tokenize(",", place); !part.IsEmpty())
            parts.push_back(part);
    }
    return parts;
}

}

COptionFeed::COptionFeed()
{
    for (auto* pool : { &m_productPool, &m_contractPool, &m_spotPool })
        pool->Init(GetApplicationId());
    // The list starts empty and is made once; Show replaces its contents through this handle.
    m_quoteList = m_contractPool.AddQuoteListWithData("", true, false);
}

// ---- The product

bool COptionFeed::Open(const CString& product)
{
    CloseProduct();
    m_product = product;
    AddProductSymbol(product);
    auto* key = FindProductKey(product);
    if (!key)
        return false;
    key->GetSpotID(m_spot);
    if (m_spot.IsEmpty())
        m_spot = product; // the product's own symbol shows its spot
    AddProductSymbol(m_spot);
    key->GetExtAttrField(FuturesAttribute, "V1", m_futures);
    // There are no rows yet, so the month futures and the first contract stay empty until
    // SetFutures is called again with rows.
    SetFutures(m_futures, {});
    return true;
}

void COptionFeed::CloseProduct()
{
    // The contracts on show are not touched here; Suspend is what empties them.
    for (auto& buffer : m_buffers)
        buffer.RemoveAll();
    m_productPool.ClearPoolStockKey();
    m_productTable.RemoveAll();
    m_productSymbols.clear();
    m_monthFutures.clear();
    for (auto* text : { &m_product, &m_spot, &m_futures, &m_firstContract })
        text->Empty();
}

void COptionFeed::AddProductSymbol(const CString& symbol)
{
    // A symbol that is in the pool already, such as a spot equal to the product, is not added
    // twice.
    if (symbol.IsEmpty() || FindProductKey(symbol) || !m_productPool.AddPoolStockKey(symbol))
        return;
    m_productTable.Add(symbol, static_cast<int>(m_productSymbols.size()));
    m_productSymbols.push_back(symbol);
    if (CString readId; auto* key = FindProductKey(symbol)) {
        key->UpdateQuote();
        key->GetReadID(readId);
        // Ticks may name the symbol by this other ID. The number 0 is enough, since
        // ConcernsProduct only asks whether the lookup finds something.
        if (!readId.IsEmpty())
            m_productTable.Add(readId, 0);
    }
}

void COptionFeed::SetFutures(const CString& futures, const std::vector<OptionRow*>& rows)
{
    m_futures = futures;
    AddProductSymbol(m_futures);
    m_monthFutures.clear();
    for (auto* row : rows) {
        auto ofMonth = GetFuturesOfMonth(futures, row->month);
        // Rows of one month share their futures, so only the first of them adds the contract and
        // its twin.
        if (ofMonth.IsEmpty() || IsMonthFutures(ofMonth))
            continue;
        for (auto& contract : { ofMonth, FindAllDayTwin(ofMonth) }) {
            if (contract.IsEmpty())
                continue;
            m_monthFutures.push_back(contract);
            AddProductSymbol(contract);
        }
    }
    // Rows may lack a contract on this side, hence the search. GetSpotPrice and StandsForSpot take
    // the live spot from the contract found here.
    auto first = std::ranges::find_if(rows, &OptionRow::HasContract);
    m_firstContract = first == rows.end() ? CString() : (*first)->symbol;
    AddProductSymbol(m_firstContract);
}

CString COptionFeed::GetMonthFutures() const
{
    return m_monthFutures.empty() ? CString() : m_monthFutures.front();
}

bool COptionFeed::IsMonthFutures(const char* symbol) const
{
    return std::ranges::any_of(m_monthFutures, [&](auto& known) { return known.CompareNoCase(symbol) == 0; });
}

// The entries after the first are comma lists.
std::vector<CString> COptionFeed::GetFuturesChoices() const
{
    CStringArray* row = nullptr;
    std::vector<CString> symbols;
    if (CStockKey::GetInfoStringArray(market::InfoOptionFutures, m_product, &row)) {
        // Each entry with symbols replaces the one before, so the last wins: after the first
        // element, "A,B" and then "C" give only C.
        for (int i = 1; i < row->GetSize(); ++i)
            if (auto entry = Split((*row)[i]); !entry.empty())
                symbols = std::move(entry);
    }
    return symbols;
}

std::vector<OptionContract> COptionFeed::ReadContracts() const
{
    auto* hub = GetSymbolHub();
    auto* key = FindProductKey(m_product);
    if (!hub || !key)
        return {};
    // The product's own contracts come first, then those of its related series, in the order of
    // that attribute.
    std::vector<CString> products { m_product };
    if (CString related; key->GetExtAttrField(RelatedSeriesAttribute, "V1", related))
        for (auto& id : Split(related))
            products.push_back(id);

    std::vector<OptionContract> contracts;
    std::set<CString> seen;
    for (auto& product : products) {
        CStringArray ids;
        hub->GetRelatedSymbolIDs(product, ContractRelation, &ids);
        for (auto& id : ids) {
            // The products may list the same contract; only its first appearance counts, whether
            // or not it has the attribute needed below.
            if (!seen.insert(id).second)
                continue;
            auto attributes = RwGetExtendedAttr(id);
            auto own = std::ranges::find(attributes, ContractAttributes, &RwExtAttr::kind);
            if (own != attributes.end())
                contracts.push_back({ id, CString(own->text).Trim() });
        }
    }
    return contracts;
}

double COptionFeed::GetSpotPrice() const
{
    auto* contract = FindProductKey(m_firstContract);
    auto* key = contract ? contract->GetLiveSpot() : FindProductKey(m_spot);
    auto price = COrderUtil::GetFieldPrice(key, FieldPrice);
    return price ? *price : COrderUtil::GetFieldPrice(key, FieldReference).value_or(market::NoNumber);
}

bool COptionFeed::StandsForSpot(const char* symbol) const
{
    // With no underlying fields on show the answer is false, whatever the symbol.
    auto* contract = m_showsUnderlyingFields ? FindProductKey(m_firstContract) : nullptr;
    auto* live = contract ? contract->GetLiveSpot() : nullptr;
    return live && live->IsMyID(symbol);
}

// ---- The contracts

void COptionFeed::SetColumns(const std::vector<int>& columns)
{
    m_fields.RemoveAll();
    // Computed columns are no quote fields, so the pools and buffers are not asked for them.
    for (auto column : columns)
        if (!IsComputedColumn(column))
            m_fields.Add(static_cast<UINT>(column));
    // Show reads this flag when it collects the underlyings, so new columns need a Show afterwards
    // to take effect.
    m_showsUnderlyingFields
        = std::ranges::any_of(GetUnderlyingFields(), [&](int field) { return std::ranges::count(columns, field) > 0; });
}

void COptionFeed::Show(const std::vector<CString>& contracts)
{
    // Kept as text because Reload asks for the same contracts again.
    m_contracts = JoinText(contracts);
    // The whole list is replaced, so contracts left out lose their quotes; an empty one, as from
    // Suspend, leaves none.
    m_contractPool.UpdateQuoteListWithData(m_quoteList, m_contracts, true, false);
    m_contractTable.RemoveAll();
    m_underlyingTable.RemoveAll();
    m_spotPool.ClearPoolStockKey();
    for (int index = 0; auto& id : contracts) {
        m_contractTable.Add(id, index++);
        CString underlying;
        GetUnderlyingId(m_contractPool.GetPoolStockKey(id), underlying);
        // Many contracts share one underlying: forty on the same one add it to the table and the
        // pool once.
        if (!m_showsUnderlyingFields || underlying.IsEmpty() || m_underlyingTable.Lookup(underlying) >= 0)
            continue;
        m_underlyingTable.Add(underlying, 0);
        m_spotPool.AddPoolStockKey(underlying);
        if (auto* key = m_spotPool.GetPoolStockKey(underlying))
            key->UpdateQuote();
    }
}

void COptionFeed::Reload()
{
    m_productPool.UpdateStocksData(QuoteData, JoinText(m_productSymbols));
    m_contractPool.UpdateStocksData(QuoteData, m_contracts);
}

void COptionFeed::OnNotify(const DataNotify& notify)
{
    // All objects of a symbol share its quote, which is new already.
    if (notify.AsTick())
        return;
    m_productPool.DoRwSDataNotify(notify);
    m_contractPool.DoRwSDataNotify(notify);
    m_spotPool.DoRwSDataNotify(notify);
}

CStockKey* COptionFeed::GetKey(const OptionRow& row) const
{
    return row.HasContract() ? m_contractPool.GetPoolStockKey(row.symbol) : nullptr;
}

bool COptionFeed::IsOnTrial(const OptionRow& row) const
{
    auto* key = GetKey(row);
    return key && IsOpeningTrial(*key);
}

// ---- The cells

void COptionFeed::BuildRows(std::span<OptionRow* const> rows, bool isCall)
{
    CStringArray ids;
    CUIntArray rowKeys;
    CQuoteCell::Inputs volatilities;
    for (auto* row : rows) {
        auto* key = GetKey(*row);
        if (!key)
            continue;
        ids.Add(row->symbol);
        // The key is the row's own index, not its place in ids: if row 1 of rows 0 to 2 has no
        // key, the row keys are 0 and 2. UpdateRow relies on this to find the row.
        rowKeys.Add(static_cast<UINT>(row->index));
        if (m_showsUnderlyingFields) {
            CString underlying;
            GetUnderlyingId(key, underlying);
            volatilities[row->symbol] = GetVolatilityInput(key, m_spotPool.GetPoolStockKey(underlying));
        }
    }
    CQuoteCell context { .firstInputs = &volatilities, .useInputs = m_showsUnderlyingFields };
    // The bool picks the buffer: 0 holds the puts, 1 the calls.
    auto& buffer = m_buffers[isCall];
    buffer.RemoveAll();
    buffer.BuildRowsFromIds(&m_contractPool, &m_spotPool, ids, m_fields, rowKeys, &context, true);
}

void COptionFeed::UpdateRow(const OptionRow& row, bool isTrade, std::vector<int>& changedFields)
{
    auto* key = GetKey(row);
    if (!key)
        return;
    // Stays null when no underlying field is on show, as the cells then need nothing from it.
    CStockKey* underlying = nullptr;
    CQuoteCell context;
    if (m_showsUnderlyingFields) {
        CString id;
        GetUnderlyingId(key, id);
        underlying = m_spotPool.GetPoolStockKey(id);
        // A single row takes its input directly, where BuildRows hands over a map by symbol.
        context.inputs = { GetVolatilityInput(key, underlying) };
    }
    m_buffers[row.isCall].UpdateRowForTick(
        key, underlying, &context, row.index, nullptr, isTrade, false, &changedFields);
}

OptionPrices COptionFeed::GetPrices(const OptionRow& row) const
{
    auto* key = GetKey(row);
    return { COrderUtil::GetFieldPrice(key, FieldBid), COrderUtil::GetFieldPrice(key, FieldAsk) };
}

OptionPrices COptionFeed::GetFuturesPrices(const OptionRow& row) const
{
    // The all-day twin is preferred where there is one. SetFutures has put both into the product
    // pool for the rows it was given, so it has to run first.
    auto futures = GetFuturesOfMonth(m_futures, row.month), allDay = FindAllDayTwin(futures);
    auto* key = FindProductKey(allDay.IsEmpty() ? futures : allDay);
    return { COrderUtil::GetFieldPrice(key, FieldBid), COrderUtil::GetFieldPrice(key, FieldAsk) };
}
