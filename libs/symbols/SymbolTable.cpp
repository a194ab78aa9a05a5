/*
 * Answers questions about symbols and exchanges from the market feed. The lookups share Find,
 * which splits the text into code and suffix and, when there is no suffix, tries the default
 * exchanges in turn. They return 0 when the symbol or the value is missing. The search order and
 * the exchanges that the account may use are kept here too; the latter have to be read by
 * InitAuthorizedExch before IsAuthorizedExch can find them.
 */
#include "libs/symbols/SymbolTable.h"

#include "libs/login/QOSProxy.h"
#include "libs/market/Fields.h"
#include "libs/quotes/DataService.h"
#include "libs/quotes/ExtAttr.h"
#include "libs/quotes/StockAttr.h"
#include "libs/symbols/SymbolSearch.h"
#include "platform/text/number.h"

#include <climits>

namespace {

market::Feed& SymbolFeed()
{
    return DataService::Get().Market();
}

}

std::pair<CString, CString> CSymbolTableMgr::GetSymbolAndExchID(const CString& text)
{
    // Splits at the last point: "2330.tw" gives 2330 and TW. Without a point, or with one only at
    // the start, the whole text is the code and the suffix stays empty.
    auto id = ToPlainCodes(text).MakeUpper();
    auto point = id.ReverseFind('.');
    return point <= 0 ? std::pair(id, CString()) : std::pair(id.Left(point), id.Mid(point + 1));
}

// The result points into the given table, so the caller must hold the shared pointer for as long
// as it uses the symbol. Null means not found.
const market::Symbol* CSymbolTableMgr::Find(
    const std::shared_ptr<const market::SymbolTable>& symbols, const char* symbol, const char* exchange) const
{
    auto [code, suffix] = GetSymbolAndExchID(symbol);
    if (code.IsEmpty())
        return nullptr;
    // A given exchange overrides the suffix in the text. Either one rules out the default
    // exchanges: a miss there is final.
    if (exchange && *exchange)
        suffix = exchange;
    auto at = [&](market::SymbolNo number) { return number == market::NoSymbol ? nullptr : &symbols->At(number); };
    if (!suffix.IsEmpty())
        return at(symbols->FindPresent(ToCodeOf(suffix, code) + "." + suffix));
    // The order matters, as a code known to several default exchanges belongs to the first of
    // them.
    for (auto known : m_defaultExchanges) {
        suffix = FindExchID(known);
        if (auto* found = at(symbols->Find(ToCodeOf(suffix, code) + "." + suffix)))
            return found;
    }
    return nullptr;
}

int CSymbolTableMgr::LookUpSymbolGetString(int field, const char* symbol, const char* exchange, CString& text) const
{
    auto symbols = SymbolFeed().Symbols();
    auto* found = Find(symbols, symbol, exchange);
    if (!found)
        return 0;
    // Answered with the suffix of the exchange, not its number.
    if (field == market::FieldExchange) {
        text = FindExchID(found->exchange);
        return 1;
    }
    CString value;
    CStaticKey().GetFieldString(found->id.c_str(), field, value);
    // Two dashes stand for a missing value; the caller's text is then left as it was.
    if (value == "--")
        return 0;
    text = value;
    return 1;
}

int CSymbolTableMgr::LookUpSymbolGetInt(int field, const char* symbol, const char* exchange, int& value) const
{
    auto symbols = SymbolFeed().Symbols();
    auto* found = Find(symbols, symbol, exchange);
    if (!found)
        return 0;
    // These three come from the quote as of now, not from the static data read below.
    if (field == market::FieldTableLimitDate || field == market::FieldTableUpLimit
        || field == market::FieldTableDownLimit) {
        market::Quote quote;
        SymbolFeed().Read(found->number, SymbolFeed().Now(), quote);
        value = field == market::FieldTableLimitDate
            ? quote.date
            : quote.Get(field == market::FieldTableUpLimit ? market::FieldUpLimit : market::FieldDownLimit);
        // INT_MIN marks a missing value. It has already been written to the caller's variable, so
        // the return value must be checked.
        return value != INT_MIN;
    }
    CString text;
    // The emerging unit is read from the field of the trading unit. The number is the return
    // value; the text is not used.
    auto number = CStaticKey().GetFieldString(
        found->id.c_str(), field == market::FieldEmergingUnit ? market::FieldTradingUnit : field, text);
    if (number == INT_MIN)
        return 0;
    value = number;
    return 1;
}

int CSymbolTableMgr::LookUpSymbolGetValue(int field, const char* symbol, const char* exchange, long& value) const
{
    int number = 0;
    if (!LookUpSymbolGetInt(field, symbol, exchange, number))
        return 0;
    value = number;
    return 1;
}

int CSymbolTableMgr::LookUpSymbolGetExAttr(int kind, const char* symbol, CString& text) const
{
    auto symbols = SymbolFeed().Symbols();
    auto* found = Find(symbols, symbol, "");
    if (!found)
        return 0;
    // An attribute whose V1 is there but empty counts as missing.
    return ParseAttribute(SymbolFeed().ExtendedAttribute(found->number, kind), "V1", text) && !text.IsEmpty();
}

std::vector<CString> CSymbolTableMgr::GetSymbolIDs(int exchange) const
{
    std::vector<CString> ids;
    auto symbols = SymbolFeed().Symbols();
    // The ids are copied, so the result doesn't depend on the table once this returns.
    for (auto number : symbols->OfExchange(static_cast<int16_t>(exchange)))
        ids.emplace_back(symbols->At(number).id);
    return ids;
}

// Gives the suffix used in symbol ids, such as TW, or an empty text for an unknown number.
CString CSymbolTableMgr::FindExchID(int exchange) const
{
    for (auto& known : SymbolFeed().Exchanges()) {
        if (known.id == exchange)
            return known.code;
    }
    return {};
}

std::vector<int> CSymbolTableMgr::GetSearchOrder() const
{
    // Starts with the chosen order, or the default exchanges if there is none, and appends the
    // listed exchanges not yet in it: { 2, 1 } with 1, 2 and 5 listed becomes { 2, 1, 5 }. Search
    // ranks equal matches by this order.
    auto order = m_searchOrder.empty() ? m_defaultExchanges : m_searchOrder;
    for (auto& known : SymbolFeed().Exchanges()) {
        if (known.isListed && std::ranges::find(order, known.id) == order.end())
            order.push_back(known.id);
    }
    return order;
}

bool CSymbolTableMgr::IsDefaultExchange(int exchange) const
{
    return std::ranges::find(m_defaultExchanges, exchange) != m_defaultExchanges.end();
}

CString CSymbolTableMgr::HandleDefaultExchangeSymbol(const CString& id) const
{
    auto symbols = SymbolFeed().Symbols();
    // The suffix is dropped only if the bare code leads back to the same id. When an earlier
    // default exchange has the same code, the id stays whole, or it would come to mean another
    // symbol.
    auto code = GetSymbolAndExchID(id).first;
    auto* found = Find(symbols, code, "");
    return found && id.CompareNoCase(found->id.c_str()) == 0 ? code : id;
}

CString CSymbolTableMgr::MapExchIDsToExchName(const CString& ids) const
{
    CString names;
    for (int start = 0; start >= 0;) {
        auto id = ids.Tokenize(",", start);
        for (auto& exchange : SymbolFeed().Exchanges()) {
            // The last round of Tokenize yields an empty text, which atoi would turn into 0; the
            // check keeps that from naming an exchange. Unknown numbers are left out.
            if (!id.IsEmpty() && exchange.id == std::atoi(id))
                names += (names.IsEmpty() ? "" : ",") + CString(exchange.name);
        }
    }
    return names;
}

void CSymbolTableMgr::InitAuthorizedExch()
{
    constexpr int EntitledExchanges = 0, ListSize = 1024;
    char list[ListSize + 1];
    // Emptied before the query, so that a failure leaves no rights of an earlier call behind.
    m_authorized.clear();
    if (!QOSGetUserInfo(EntitledExchanges, list, ListSize))
        return;
    CString ids(list);
    for (int start = 0; start >= 0;) {
        // Rights are kept as suffixes, which FindExchID takes from the feed, so its exchanges must
        // be known by now.
        if (auto id = ids.Tokenize(",", start); !id.IsEmpty())
            m_authorized.insert(FindExchID(std::atoi(id)));
    }
    // One right may hold for all that the account doesn't list.
    if (!QOSGetUserExtraValue("", "OtherExchanges", list, ListSize) || !*list)
        return;
    for (auto& exchange : SymbolFeed().Exchanges())
        m_authorized.insert(FindExchID(exchange.id));
}

bool CSymbolTableMgr::IsAuthorizedExch(const char* suffix) const
{
    // The argument may be in either case, but the stored suffixes are compared as the feed spells
    // them.
    return m_authorized.contains(CString(suffix).MakeUpper());
}
