/*
 * Holds the user's order settings and moves them to and from an XML file. Load and Save both run
 * DoPropExchange, which hands the same members to an exchange object that either reads or writes,
 * so both directions share one list of keys. Who wants no confirmation is kept in two places: the
 * bits in OrderOptions speak for the client in m_client, while m_unconfirmed lists clients by
 * mark. ListUnconfirmed merges the two, and NoteUnconfirmed must write that merge back before
 * m_client changes or the lists are stored.
 */
#include "libs/orders/TradeSetting.h"

#include "libs/files/UserFile.h"
#include "libs/orders/PlaceMemory.h"
#include "platform/toolkit/xml/PropExchange.h"

namespace {

constexpr auto TradeSettingRootName = "TradeSetting";
constexpr int NoConfirmation = OptionNoConfirm | OptionNoConfirmOld;

// Folds seven deal kinds onto four option words by position, so the array has to follow the
// numbering of the deal kinds. Kinds 2 and 3 share WordOption, kind 5 returns to WordStock, and -1
// or 7 gives no word.
std::optional<OrderOptionWord> FindWord(int market)
{
    constexpr OrderOptionWord words[]
        = { WordStock, WordFutures, WordOption, WordOption, WordOverseas, WordStock, WordFutures };
    return market >= 0 && market < std::ssize(words) ? std::optional(words[market]) : std::nullopt;
}

CString MarkOfClient(const CString& client)
{
    // An empty client stays the empty mark, which the lists use for a tick made while no client
    // was followed.
    return client.IsEmpty() ? client : GetMarkOf(client);
}

void ExchangeNumbers(CXTPPropExchange* exchange, std::initializer_list<std::pair<const char*, int*>> numbers)
{
    // The present value is also passed as the default, so a key that is absent on loading leaves
    // the member as it was.
    for (auto [name, value] : numbers)
        PX_Int(exchange, name, *value, *value);
}

void ExchangeSymbols(CXTPPropExchange* exchange, const char* name, std::vector<CString>& symbols)
{
    CString joined;
    for (auto& symbol : symbols)
        joined += joined.IsEmpty() ? symbol : "," + symbol;
    PX_String(exchange, name, joined);
    // The list is rebuilt from the string in both directions. Empty entries are lost on the way:
    // "A", "", "B" is joined to "A,,B" and comes back as "A", "B".
    symbols.clear();
    int position = 0;
    for (auto symbol = joined.Tokenize(",", position); !symbol.IsEmpty(); symbol = joined.Tokenize(",", position))
        symbols.push_back(symbol);
}

}

void CTPSettingType::DoPropExchange(CXTPPropExchange* exchange)
{
    ExchangeNumbers(exchange,
        { { "RTBSType", &m_clickSide }, { "BarPriceType", &m_barPrice }, { "ShowBarRTPrice", &m_showsQuote },
            { "DefPieces", &m_lots }, { "DefShares", &m_oddShares }, { "DefBuySell", &m_side },
            { "SaveOT16", &m_keepsSellFirst } });
}

GX_OFFSET CTradeSafeSetting::GetDefaultOffset() const
{
    // The flag and the condition must both be set: flags 0x5 with condition 2 give a day trade,
    // flags 0x1 ignore the stored condition.
    bool isDayTrade = (FutOptFlags & UseDefaultCondition) && FutDefaultCondition == ConditionDayTrade;
    return isDayTrade ? GX_OFFSET_DAYTRADE : GX_OFFSET_AUTO;
}

int CTradeSafeSetting::GetDefaultCurrency() const
{
    return SubBrokerageFlags & UseDefaultCurrency ? SubBrokerageCurrency : 0;
}

void CTradeSafeSetting::DoPropExchange(CXTPPropExchange* exchange)
{
    ExchangeNumbers(exchange,
        { { "StockFlags", &StockFlags }, { "StockOptionFlags", &StockOptionFlags },
            { "StockWarnFlags", &StockWarnFlags }, { "FutOptFlags", &FutOptFlags },
            { "SubBrokerageFlags", &SubBrokerageFlags }, { "StockMaxLots", &StockMaxLots },
            { "FutOptMaxLots", &FutOptMaxLots }, { "StockMaxAmount", &StockMaxAmount },
            { "SubBrokerageCurrency", &SubBrokerageCurrency }, { "MarginQuotaLots", &MarginQuotaLots },
            { "ShortQuotaLots", &ShortQuotaLots }, { "FutDefaultCondition", &FutDefaultCondition } });
    PX_Double(exchange, "BuyPriceLimitPct", BuyPriceLimitPct, BuyPriceLimitPct);
    PX_Double(exchange, "SellPriceLimitPct", SellPriceLimitPct, SellPriceLimitPct);
    ExchangeSymbols(exchange, "NoProd", m_noTrade);
    ExchangeSymbols(exchange, "UseProd", m_onlyTrade);
}

int CTradePriceSetting::GetOrderOptions(int market) const
{
    auto word = FindWord(market);
    return word ? OrderOptions[*word] : 0;
}

bool CTradePriceSetting::IsConfirmed(int market, const CString& client) const
{
    auto word = FindWord(market);
    // A deal kind without an option word counts as confirmed, so the user is asked.
    return !word || !std::ranges::count(ListUnconfirmed(*word), MarkOfClient(client));
}

std::vector<CString> CTradePriceSetting::ListUnconfirmed(OrderOptionWord word) const
{
    auto clients = m_unconfirmed[word];
    bool isOff = OrderOptions[word] & NoConfirmation;
    // Without a followed client the bit speaks for all, so a cleared bit empties the whole list.
    if (m_client.IsEmpty() && !isOff)
        clients.clear();
    // The stored entry of the followed client may be out of date; the bit decides alone. With
    // client A and a stored list of A and B, a cleared bit gives B, a set bit gives B and A.
    std::erase(clients, m_client);
    // Without a client, the empty mark is added only to an empty list; where clients are named,
    // their marks already explain the set bit.
    if (isOff && (!m_client.IsEmpty() || clients.empty()))
        clients.push_back(m_client);
    return clients;
}

const CTPSettingType* CTradePriceSetting::GetTPSettingType(int market) const
{
    return market >= 0 && market < std::ssize(m_kinds) ? &m_kinds[market] : nullptr;
}

CTPSettingType* CTradePriceSetting::GetTPSettingType(int market)
{
    return const_cast<CTPSettingType*>(std::as_const(*this).GetTPSettingType(market));
}

void CTradePriceSetting::DoPropExchange(CXTPPropExchangeXMLNode& root)
{
    ExchangeNumbers(&root,
        { { "QuoteToOrderTarget", &QuoteToOrderTarget }, { "OddLotInterface", &OddLotInterface },
            { "QuoteAtMarketPrice", &QuoteAtMarketPrice }, { "HoldingQuoteKind", &HoldingQuoteKind },
            { "CertCheckAtLogin", &CertCheckAtLogin }, { "LoginAlert", &RemindsOfSettlement },
            { "StockOptions", &OrderOptions[WordStock] }, { "FuturesOptions", &OrderOptions[WordFutures] },
            { "OptionOptions", &OrderOptions[WordOption] }, { "OverseasOptions", &OrderOptions[WordOverseas] },
            { "ViewSyncAccView", &m_syncsViews }, { "ViewSyncAccTrade", &m_syncsBars },
            { "PriceToOrder", &m_syncsSymbol }, { "Split", &m_splits }, { "SplitVol", &m_splitLots },
            { "SplitOdd", &m_splitsOdd }, { "SplitOddVol", &m_splitShares } });
    // The names must stand in the order of OrderOptionWord, since the counter picks the list.
    for (std::size_t word = 0; auto* name : { "StockOff", "FuturesOff", "OptionOff", "OverseasOff" })
        ExchangeSymbols(&root, name, m_unconfirmed[word++]);
    auto safe = root.GetSection("Safe");
    Safe.DoPropExchange(&safe);
    for (std::size_t market = 0; market < m_kinds.size(); ++market) {
        // The deal kind's number is part of the section name, so renumbering the kinds would
        // attach saved sections to other kinds.
        auto section = root.GetSection(FormatText("Kind-%d", static_cast<int>(market)).c_str());
        m_kinds[market].DoPropExchange(&section);
    }
}

void CTradePriceSetting::RestoreDefaults()
{
    // The fresh option words have no confirmation bit. The next merge therefore drops the followed
    // client from the lists, or everybody if none is followed.
    CTradePriceSetting fresh;
    fresh.Safe = Safe;
    fresh.m_client = m_client;
    fresh.m_unconfirmed = m_unconfirmed;
    *this = fresh;
}

void CTradePriceSetting::NoteUnconfirmed()
{
    for (auto word : OrderOptionWords)
        m_unconfirmed[word] = ListUnconfirmed(word);
}

bool CTradePriceSetting::FollowClient(const CString& client)
{
    // Must come before m_client changes, or the old client's bits would be credited to the new
    // one.
    NoteUnconfirmed();
    m_client = MarkOfClient(client);
    bool takesOver = false;
    for (std::size_t word = 0; auto& clients : m_unconfirmed) {
        // An unnamed tick is taken out of the list and lives on as the bit below, from which
        // ListUnconfirmed later derives the new client's entry.
        bool isUnnamed = std::erase(clients, CString()) > 0;
        bool isHis = client.IsEmpty() ? !clients.empty() : std::ranges::count(clients, m_client) > 0;
        auto& options = OrderOptions[word++];
        // Both confirmation bits are cleared and only the newer one is set again: 0x303 becomes
        // 0x302, and 0x702 if he is ticked.
        options = (options & ~NoConfirmation) | (isUnnamed || isHis ? OptionNoConfirm : 0);
        takesOver |= isUnnamed;
    }
    return takesOver;
}

bool CTradePriceSetting::Follows(const CString& client) const
{
    return m_client == MarkOfClient(client);
}

bool CTradePriceSetting::Load(const CString& path)
{
    // This also forgets the followed client, so FollowClient has to be called again after a load.
    Init();
    auto document = std::make_shared<XmlDocument>();
    if (!LoadUserFile(*document, path, TradeSettingRootName))
        return false;
    CXTPPropExchangeXMLNode root(TRUE, document, document->GetRoot());
    DoPropExchange(root);
    // No client is followed yet, so a word shows the bit as soon as its list names somebody. A bit
    // stored beside an empty list is kept, as the unnamed tick.
    for (std::size_t word = 0; auto& clients : m_unconfirmed)
        OrderOptions[word++] |= clients.empty() ? 0 : OptionNoConfirm;
    return true;
}

bool CTradePriceSetting::Save(const CString& path) const
{
    CXTPPropExchangeXMLNode root(FALSE, nullptr, TradeSettingRootName);
    root.SetCompactMode();
    root.OnBeforeExchange();
    // The merge and the exchange both rewrite the lists, so they work on a copy.
    auto stored = *this;
    stored.NoteUnconfirmed();
    stored.DoPropExchange(root);
    return root.SaveToFile(path);
}
