#include "web/QuoteBridge.h"

#include "libs/quotes/RwProxy.h"
#include "libs/quotes/TradedSymbol.h"
#include "util/ProgramLog.h"
#include "util/TextLists.h"
#include "web/PageJson.h"

#include <ranges>

namespace {

constexpr const char* Failed = "failed";
constexpr const char* QuoteEvent = "OnSymbolQuoteChange";
constexpr const char* TickEvent = "OnSymbolTickChange";

// "F2" is 2.
std::vector<int> ReadNumbers(const CString& list)
{
    std::vector<int> numbers;
    for (auto& item : SplitText(list, ','))
        numbers.push_back(atoi(item.Mid(std::max(0, item.FindOneOf("-0123456789")))));
    return numbers;
}

// One number, or an array of them.
std::vector<int> ReadNumbers(const Json::Value& value)
{
    if (value.isInt())
        return { value.asInt() };
    std::vector<int> numbers;
    for (Json::ArrayIndex i = 0; value.isArray() && i < value.size(); ++i) {
        if (value[i].isInt())
            numbers.push_back(value[i].asInt());
    }
    return numbers;
}

int ReadNumber(const Json::Value& value)
{
    return value.isInt() ? value.asInt() : 0;
}

// Requests wrap their members in one object of any name.
const Json::Value& GetRequest(const Json::Value& root)
{
    return root.isObject() && !root.empty() ? *root.begin() : Json::Value::nullSingleton();
}

std::optional<Json::Value> ParseQuoteRequest(const char* json)
{
    auto root = ParseJson(json);
    if (!root)
        WriteProgramLog(LogError, "CHtmlViewWnd::ReadSymbolQuoteJSON: %s", json);
    return root;
}

Json::Value ReadQuote(CStockKey& key, const std::vector<int>& fields)
{
    Json::Value row(Json::arrayValue);
    for (int field : fields) {
        CString text;
        key.GetFieldString(field, text);
        row.append(text.Std());
    }
    return row;
}

// The rows that exist of those asked for, by their numbers.
std::map<int, Json::Value> ReadTicks(CStockKey& key, int kind, int start, int count, const std::vector<int>& fields)
{
    std::map<int, Json::Value> rows;
    auto end = std::min<long long>(0LL + start + count, key.GetTickCurrentIndex(kind));
    for (int index = std::max(start, 0); index < end; ++index) {
        auto& row = rows[index] = Json::Value(Json::arrayValue);
        for (int field : fields) {
            CString text;
            row.append(key.GetTickFieldString(kind, index, field, text) == INT_MIN ? "--" : text.Std());
        }
    }
    return rows;
}

CString WriteRow(const CString& name, const Json::Value& values)
{
    CString row;
    for (auto& value : values)
        row += (&value == &values[0] ? "" : ",") + TextOf(value);
    return name + ":" + row + ";";
}

std::optional<CString> FetchHtml(const std::array<CString, 3>& key)
{
    auto text = RwGetHtmlData(key[0], key[1], key[2], "");
    return text ? std::optional(CString(*text)) : std::nullopt;
}

}

// ---- Quotes -------------------------------------------------------------------------------------------------------

int CQuoteBridge::SetQuoteSymbols(const CString& symbols)
{
    m_quoteSymbols = symbols;
    NoteAskedIds();
    if (m_quoteList)
        return m_quotes.UpdateQuoteListWithData(m_quoteList, symbols, true, false);
    m_quoteList = m_quotes.AddQuoteListWithData(symbols, true, false);
    return 1;
}

void CQuoteBridge::ClearQuoteSymbols()
{
    m_quotes.RemoveQuoteListWithData(std::exchange(m_quoteList, 0));
    m_quoteSymbols.Empty();
    m_changedQuotes.clear();
}

int CQuoteBridge::SetQuoteSymbolsJSON(char** json)
{
    auto root = ParseQuoteRequest(*json);
    return root ? SetQuoteSymbols(TextOf(MemberOf(*root, "IDS"))) : 0;
}

int CQuoteBridge::ReadQuoteFields(const CString& symbols, const CString& fields, CString& text)
{
    text.Empty();
    auto numbers = ReadNumbers(fields);
    for (auto& symbol : SplitText(symbols, ',')) {
        if (auto* key = m_quotes.GetPoolStockKey(symbol))
            text += WriteRow(symbol, ReadQuote(*key, numbers));
    }
    if (!text.IsEmpty())
        return 1;
    text = Failed;
    return 0;
}

int CQuoteBridge::ReadSymbolQuoteJSON(char** json, CString& text)
{
    auto root = ParseQuoteRequest(*json);
    if (!root || !m_quoteList)
        return 0;
    auto& request = MemberOf(*root, "ReadQuote");
    auto fields = ReadNumbers(TextOf(MemberOf(request, "Field")));
    CString members; // in the order asked for
    for (auto& symbol : SplitText(TextOf(MemberOf(request, "IDS")), ',')) {
        if (auto* key = m_quotes.GetPoolStockKey(symbol))
            members += "," + WritePageJson(symbol.Std()) + ":" + WritePageJson(ReadQuote(*key, fields));
    }
    text = members.IsEmpty() ? CString(Failed) : "{" + members.Mid(1) + "}";
    return 1;
}

// ---- Ticks --------------------------------------------------------------------------------------------------------

int CQuoteBridge::AddTickSymbol(const CString& symbol, const CString& kinds)
{
    return AddTicks(symbol, ReadNumbers(kinds));
}

int CQuoteBridge::AddTickJSON(char** json)
{
    auto root = ParseJson(*json);
    if (!root)
        return 0;
    auto& request = GetRequest(*root);
    return AddTicks(TextOf(MemberOf(request, "IDS")), ReadNumbers(MemberOf(request, "TID")));
}

int CQuoteBridge::AddTicks(const CString& symbol, std::vector<int> kinds)
{
    std::ranges::sort(kinds);
    auto [entry, isNew] = m_tickKinds.emplace(CString(symbol).MakeUpper(), std::move(kinds));
    NoteAskedIds();
    return isNew && SubscribeTicks(symbol, entry->second);
}

bool CQuoteBridge::SubscribeTicks(const CString& symbol, const std::vector<int>& kinds)
{
    auto* key = m_ticks.AddPoolStockKey(symbol) ? m_ticks.GetPoolStockKey(symbol) : nullptr;
    if (!key)
        return false;
    for (int kind : kinds)
        key->UpdateTick(kind);
    key->UpdateQuote();
    return true;
}

void CQuoteBridge::RemoveTickSymbol(const CString& symbol, const CString&)
{
    m_ticks.DelPoolStockKey(symbol.GetString());
    m_tickKinds.erase(CString(symbol).MakeUpper());
}

int CQuoteBridge::ReadTickFields(const CString& symbol, const CString& fields, const CString& range, CString& text)
{
    auto* key = m_ticks.GetPoolStockKey(symbol);
    auto numbers = ReadNumbers(range); // kind, first row, rows
    text = key && !numbers.empty() ? "" : Failed;
    if (!text.IsEmpty())
        return 0;
    if (numbers.size() == 1)
        numbers = { numbers[0], 0, INT_MAX };
    numbers.resize(3);
    for (auto& [index, row] : ReadTicks(*key, numbers[0], numbers[1], numbers[2], ReadNumbers(fields)))
        text += WriteRow(CString(std::to_string(index)), row);
    return !text.IsEmpty();
}

int CQuoteBridge::ReadTickJSON(char** json, CString& text)
{
    auto root = ParseJson(*json);
    if (!root)
        return 0;
    auto member = [&](const char* name) -> auto& { return MemberOf(GetRequest(*root), name); };
    text = Failed;
    if (auto* key = m_ticks.GetPoolStockKey(TextOf(member("IDS")))) {
        Json::Value rows(Json::arrayValue);
        for (auto& [index, row] : ReadTicks(*key, ReadNumber(member("TID")), ReadNumber(member("Start")),
                 ReadNumber(member("Cnt")), ReadNumbers(member("Field"))))
            rows.append(Json::objectValue)[std::to_string(index)] = row;
        text = WritePageJson(rows);
    }
    return 1;
}

// ---- Pieces of HTML -----------------------------------------------------------------------------------------------

void CQuoteBridge::AddHtmlData(const CString& key1, const CString& key2, const CString& key3)
{
    if (m_htmlKeys.insert({ key1, key2, key3 }).second)
        RwAddHtmlData(key1, key2, key3);
}

void CQuoteBridge::RemoveHtmlData(const CString& key1, const CString& key2, const CString& key3)
{
    if (!m_htmlKeys.erase({ key1, key2, key3 }))
        return;
    m_htmlCache.erase({ key1, key2, key3 });
    RwRemoveHtmlData(key1, key2, key3);
}

void CQuoteBridge::ClearHtmlData(const CString& key1, const CString& key2, const CString& key3)
{
    RwClearHtmlData(key1, key2, key3);
}

void CQuoteBridge::GetHtmlData(const CString& key1, const CString& key2, const CString& key3, CString& data)
{
    HtmlKey key { key1, key2, key3 };
    if (auto cached = m_htmlCache.find(key); cached != m_htmlCache.end())
        data = cached->second;
    else if (auto html = FetchHtml(key))
        data = m_htmlCache[key] = *html;
}

void CQuoteBridge::UnregisterHtmlData()
{
    for (auto& key : std::exchange(m_htmlKeys, {}))
        RwRemoveHtmlData(key[0], key[1], key[2]);
    m_htmlCache.clear();
}

void CQuoteBridge::ResetHtmlData()
{
    auto keys = m_htmlKeys;
    UnregisterHtmlData();
    for (auto& key : keys)
        RwClearHtmlData(key[0], key[1], key[2]);
}

// ---- Changes ------------------------------------------------------------------------------------------------------

bool CQuoteBridge::TakeNotify(const DataNotify& notify)
{
    if (auto* change = notify.AsHtmlDataChange()) {
        if (HtmlKey key { change->k1, change->k2, change->k3 }; m_htmlKeys.contains(key)) {
            m_htmlCache[key] = FetchHtml(key).value_or("");
            FireEvent("OnHtmlDataChange", { key.begin(), key.end() });
        }
        return false;
    }
    if (!m_isShown || (!m_quoteList && m_tickKinds.empty()))
        return false;
    // Symbols that were unknown may be listed now.
    if (notify.GetKind() == RWS_ExchChange || notify.AsExchSymbolChange()) {
        ReleasePageFeeds(false);
        ReleasePageFeeds(true);
    }
    if (!notify.IsQuote() || !notify.HasPayload())
        return false;
    CString symbol = notify.GetSymbolID();
    if (auto asked = m_askedIds.find(symbol); asked != m_askedIds.end())
        symbol = asked->second;
    TellTicks(notify, symbol);
    auto* key = m_quotes.GetPoolStockKey(symbol);
    if (!key || !key->OnRwSDataNotify(notify) || notify.GetKind() == RWS_SymbolTickListChange)
        return false;
    key->UpdateQuote();
    m_changedQuotes[symbol] = notify.GetKind();
    return true;
}

void CQuoteBridge::NoteAskedIds()
{
    m_askedIds.clear();
    auto note = [this](const CString& asked) {
        if (auto present = GetPresentId(asked); present.CompareNoCase(asked) != 0)
            m_askedIds[present] = asked;
    };
    std::ranges::for_each(SplitText(m_quoteSymbols, ','), note);
    std::ranges::for_each(m_tickKinds | std::views::keys, note);
}

void CQuoteBridge::FireQuoteEvents()
{
    for (auto& [symbol, kind] : std::exchange(m_changedQuotes, {}))
        FireEvent(QuoteEvent, { symbol, CString(std::to_string(kind)), "" });
}

void CQuoteBridge::TellTicks(const DataNotify& notify, const CString& symbol)
{
    auto* key = m_ticks.GetPoolStockKey(symbol);
    if (!key || !key->OnRwSDataNotify(notify))
        return;
    CString change;
    if (notify.AsSunrise()) {
        key->UpdateQuote();
        FireEvent(TickEvent, { symbol, "3:" });
    } else if (auto* list = notify.AsTickListChange()) {
        key->UpdateTick(list->set);
        change.Format("%d,%d,%d;", list->set, list->first, list->count);
    } else if (notify.GetKind() == RWS_SymbolTick) {
        for (int kind : m_tickKinds[CString(symbol).MakeUpper()]) {
            if (!notify.ChangesAnySet({ kind }))
                continue;
            key->UpdateTick(kind);
            change.AppendFormat("%d,", kind);
            if (int index = CStockKey::GetTickIndexInBaseAttr(kind, 1); index >= 0)
                change.AppendFormat("%d;", notify.AsTick()->values[index]);
        }
    }
    if (!change.IsEmpty())
        FireEvent(TickEvent, { symbol, CString(std::to_string(notify.GetKind())) + ":" + change });
}

void CQuoteBridge::StopPageData()
{
    UnregisterHtmlData();
    ClearQuoteSymbols();
    m_ticks.ClearPoolStockKey();
    m_tickKinds.clear();
}

void CQuoteBridge::ResumePageData(const PageData& data)
{
    StopPageData();
    for (auto& [first, second, third] : data.htmlKeys)
        AddHtmlData(first, second, third);
    m_quoteSymbols = data.quoteSymbols;
    m_tickKinds = data.tickKinds;
    if (std::exchange(m_isShown, false))
        ReleasePageFeeds(true);
}

void CQuoteBridge::ReleasePageFeeds(bool isShown)
{
    if (std::exchange(m_isShown, isShown) == isShown)
        return;
    m_ticks.ClearPoolStockKey();
    m_quotes.RemoveQuoteListWithData(std::exchange(m_quoteList, 0));
    if (!isShown)
        return;
    NoteAskedIds();
    for (auto& [symbol, kinds] : m_tickKinds) {
        if (SubscribeTicks(symbol, kinds))
            FireEvent(TickEvent, { symbol, "3:" });
    }
    if (!m_quoteSymbols.IsEmpty())
        SetQuoteSymbols(m_quoteSymbols);
    for (auto& symbol : SplitText(m_quoteSymbols, ','))
        m_changedQuotes[symbol] = RWS_SymbolChange;
    FireQuoteEvents();
}

void CQuoteBridge::RefreshPooledSymbols()
{
    constexpr int QuoteAndSets = 1;
    if (m_quoteList)
        m_quotes.UpdateStocksData(QuoteAndSets, m_quoteSymbols);
    m_ticks.ForEach([](CStockKey& key) {
        key.ClearBuffer(QuoteAndSets);
        key.UpdateQuote();
        key.UpdateData(QuoteAndSets);
    });
}
