/*
 * Holds the symbols of a performance pane with their bars and builds the lines that compare them
 * over one range. Load follows the settings and fetches only what differs, while OnDataNotify
 * follows the market. Both end in BuildLines, because the lines are made from the bars of all
 * symbols together.
 */
#include "charts/special/performance/Comparison.h"

#include "libs/market/Exchanges.h"
#include "libs/quotes/StockKey.h"
#include "services/StockMgr.h"
#include "util/PriceTexts.h"

namespace {

constexpr int LastDate = 99991231;

// After these the loaded bars no longer hold as a whole, so they are loaded again and not just
// updated.
bool ReplacesBars(RwNotifyKind kind)
{
    constexpr RwNotifyKind Kinds[]
        = { RWS_ExchChange, RWS_ExchSymbolChage, RWS_Sunrise, RWS_SymbolTickListChange, RWS_HistoryChange };
    return std::ranges::count(Kinds, kind) > 0;
}

}

static CString AsWrittenAt(int exchange, CString text)
{
    if (exchange == market::ExchangeUnitedStates)
        TrimPriceZeros(text);
    return text;
}

CString FormatPriceOf(const CStockAttr& symbol, int price)
{
    CString text;
    symbol.GetPriceString(price, text);
    return AsWrittenAt(symbol.GetExchID(), text);
}

CString FormatChangeOf(const CStockAttr& symbol, int change)
{
    constexpr int WithoutSign = 1;
    CString text;
    symbol.GetPriceChangeString(change, text, WithoutSign);
    return AsWrittenAt(symbol.GetExchID(), text);
}

// A stock may have gone to another board since it was loaded.
static bool IsCurrent(const Comparison::Symbol& symbol)
{
    // An id that gave no key is never current. Load therefore tries it again each time, and
    // IsComplete stays false until it is known.
    return symbol.key ? !stock_source::HasMoved(symbol.key->GetSymbolNo()) : symbol.id.IsEmpty();
}

void Comparison::Clear()
{
    m_lines = {};
    for (auto& symbol : m_symbols) {
        symbol.bars.Clear();
        symbol.key.reset();
        symbol.id.Empty();
    }
}

void Comparison::Reload(const CEffectModeData& settings)
{
    Clear();
    Load(settings);
}

void Comparison::Load(const CEffectModeData& settings)
{
    bool hasOtherFrequency = std::exchange(m_frequency, settings.GetFrequency()) != m_frequency;
    for (size_t place = 0; auto& symbol : m_symbols) {
        // Place 0 is the main symbol, so place 3 takes OthersID[2].
        auto& id = place == 0 ? settings.SymbolID : settings.OthersID[place - 1];
        ++place;
        bool isSame = symbol.id == id && IsCurrent(symbol);
        if (isSame && !hasOtherFrequency)
            continue;
        symbol.bars.Clear();
        // If only the frequency differs, the key is kept and just the bars are loaded anew.
        if (!isSame) {
            symbol.id = id;
            symbol.key = GetSymbolHub() ? GetSymbolHub()->CreateStockKey(id) : nullptr;
        }
        LoadBars(symbol, m_frequency);
    }
    BuildLines(settings);
}

bool Comparison::IsComplete() const
{
    return std::ranges::all_of(m_symbols, IsCurrent);
}

void Comparison::LoadBars(Symbol& symbol, int frequency)
{
    if (!symbol.key)
        return;
    symbol.key->UpdateTick(market::SetTrades);
    symbol.bars.Load(*symbol.key, GetChartFreq(symbol.key.get(), frequency), 0);
}

void Comparison::BuildLines(const CEffectModeData& settings)
{
    std::array<std::span<const TABar>, SymbolCount> bars;
    std::ranges::transform(m_symbols, bars.begin(), [](auto& symbol) { return symbol.bars.GetBars(); });
    auto range = settings.GetRange(GetMarketToday());
    if (settings.RangeMode != RangeBetween)
        range.end = LastDate; // in the evening contracts already trade for the next day
    m_lines.Build(settings.GetFrequency(), range, bars);
}

Comparison::Change Comparison::OnDataNotify(const DataNotify& notify, const CEffectModeData& settings)
{
    auto change = Change::None;
    for (auto& symbol : m_symbols) {
        if (!symbol.key || !symbol.key->OnRwSDataNotify(notify))
            continue;
        bool isTrade = notify.GetKind() == RWS_SymbolChange || notify.GetKind() == RWS_SymbolTick;
        if (!isTrade && !ReplacesBars(notify.GetKind()))
            continue;
        // An empty result means that the trade left the bars as they were, so only the quote
        // changed. After a withdrawn trade the bars are loaded again.
        auto update = isTrade ? symbol.bars.Update() : std::nullopt;
        if (!isTrade || (update && update->isWithdrawn))
            LoadBars(symbol, m_frequency);
        // Relies on the order None, Quote, Data: a mere quote of a later symbol can't hide new
        // data of an earlier one.
        change = !isTrade || update ? Change::Data : std::max(change, Change::Quote);
    }
    // Done once after the loop, however many symbols the notification concerned.
    if (change == Change::Data)
        BuildLines(settings);
    return change;
}
