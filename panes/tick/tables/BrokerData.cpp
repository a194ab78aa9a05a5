/*
 * Reads the brokers, market makers and dealers behind a quote into two sides, bids and asks. For
 * Hong Kong, Parse collects one flat list of integers and hands it to one of two layouts, which
 * ValueReader walks strictly in order; each count read sizes a vector that later values fill. For
 * other symbols ReadBrokerRows makes one row from each record, and LoadInfo adds names once key
 * and kind are set. Lookups outside the data answer with a fixed value instead of failing.
 */
#include "panes/tick/tables/BrokerData.h"

#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/tables/TradeRows.h"
#include "util/NumberTexts.h"
#include "util/Values.h"

using namespace market;

namespace {

// Reads a list that comes from outside, and remembers when it has promised more than it holds.
class ValueReader {
public:
    // Only a view is kept, so the values must outlive the reader.
    explicit ValueReader(std::span<const int> values)
        : m_rest(values)
    {
    }

    bool IsSound() const { return m_isSound; }
    bool IsAtEnd() const { return m_rest.empty(); }

    // Past the end it gives 0 and the reader stays unsound, so a parser can read on and check once
    // at the end.
    int Next()
    {
        m_isSound = m_isSound && !m_rest.empty();
        return m_rest.empty() ? 0 : std::exchange(m_rest, m_rest.subspan(1)).front();
    }

    // A negative count is taken as 0. A count above the number of values left makes the reader
    // unsound and gives 0, so no vector is resized to a size the list can't fill.
    std::size_t NextCount()
    {
        auto count = static_cast<std::size_t>(std::max(Next(), 0));
        m_isSound = m_isSound && count <= m_rest.size();
        return m_isSound ? count : 0;
    }

    // Fills vectors that already have their sizes: all brokers of the bids, entry by entry, then
    // those of the asks.
    void ReadBrokers(std::array<std::vector<CHKBrokerItem>, 2>& sides)
    {
        for (auto& side : sides) {
            for (auto& entry : side)
                std::ranges::generate(entry.brokers, [this] { return Next(); });
        }
    }

private:
    std::span<const int> m_rest;
    bool m_isSound = true;
};

// Single-byte characters don't count.
CString KeepFourIdeographs(const CString& text)
{
    // Counts the lead bytes of UTF-8 characters and cuts only where a character begins. One letter
    // and five characters of three bytes each are cut at byte 13, after the letter and four of
    // them.
    int seen = 0;
    for (int place = 0; place < text.GetLength(); ++place) {
        auto byte = static_cast<unsigned char>(text[place]);
        bool isContinuation = (byte & 0xC0) == 0x80;
        if (seen == 4 && !isContinuation)
            return text.Left(place);
        seen += byte >= 0xC0;
    }
    return text;
}

}

// ---- Hong Kong ----------------------------------------------------------------------------------------------------

void CTickHKBrokerData::Clear()
{
    m_sides = {};
    m_orders = {};
}

bool CTickHKBrokerData::Parse(CStockKey& key, int set)
{
    Clear();
    if (key.GetExchID() != ExchangeHongKong)
        return false;
    // The set may be replaced by another here, and the new one decides which layout is read below.
    set = CStockKey::ModifyHKTickID(set);
    std::vector<int> values;
    for (int index = 0, count = key.GetTickCurrentIndex(set); index < count; ++index)
        values.push_back(key.GetTickField(set, index, FieldPrice));
    return set == SetMakers ? ParseQueue(values) : ParseLevels(values, key);
}

// The numbers of entries; price, volume and number of brokers of each; all brokers; five order counts of each side.
bool CTickHKBrokerData::ParseQueue(std::span<const int> values)
{
    Clear();
    ValueReader reader(values);
    m_sides[BidSide].resize(reader.NextCount());
    // A list that ends after the number of bids is accepted as having no asks.
    m_sides[AskSide].resize(reader.IsAtEnd() ? 0 : reader.NextCount());
    for (auto& side : m_sides) {
        for (auto& entry : side) {
            entry.price = reader.Next();
            entry.volume = reader.Next();
            entry.brokers.resize(reader.NextCount());
        }
    }
    // The numbers of brokers stand with the entries, but the brokers follow only after all entries
    // of both sides. 1, 0, 500, 200, 2, 11, 12 is one bid at 500 with volume 200 and brokers 11
    // and 12.
    reader.ReadBrokers(m_sides);
    // Checked before the order counts are read, so a list without them still succeeds and leaves
    // them at 0.
    if (!reader.IsSound())
        return Clear(), false;
    for (auto& side : m_orders)
        std::ranges::generate(side, [&] { return reader.Next(); });
    return true;
}

// One value unused; the numbers of levels; the best price of each side that has any; volume and orders of up to five
// levels a side; the number of brokers of each level; all brokers. The levels lie a price step apart.
bool CTickHKBrokerData::ParseLevels(std::span<const int> values, const CStockAttr& symbol)
{
    Clear();
    ValueReader reader(values);
    reader.Next();
    for (auto& side : m_sides)
        side.resize(reader.NextCount());
    for (auto side : { BidSide, AskSide }) {
        // A side without levels sends no price, and reading one would shift everything after it.
        int price = m_sides[side].empty() ? INT_MIN : reader.Next();
        for (auto& entry : m_sides[side]) {
            // Only the best price is sent. Bids step down from it and asks step up; a price the
            // symbol doesn't have is repeated.
            entry.price = price;
            if (symbol.HasPrice(price))
                price = side == BidSide ? symbol.FindLowerPrice(price) : symbol.FindUpperPrice(price);
        }
    }
    for (auto side : { BidSide, AskSide }) {
        auto& entries = m_sides[side];
        // Deeper levels send neither volume nor orders and keep volume 0, though their broker
        // counts follow below.
        for (std::size_t level = 0; level < std::min<std::size_t>(entries.size(), DepthLevels); ++level) {
            entries[level].volume = reader.Next();
            m_orders[side][level] = reader.Next();
        }
    }
    for (auto& side : m_sides) {
        for (auto& entry : side)
            entry.brokers.resize(reader.NextCount());
    }
    reader.ReadBrokers(m_sides);
    if (!reader.IsSound())
        Clear();
    return reader.IsSound();
}

const CHKBrokerItem* CTickHKBrokerData::Find(int entry, BookSide side) const
{
    // The pointer leads into the vectors and is good only until the next Parse or Clear.
    return entry >= 0 && entry < std::ssize(m_sides[side]) ? &m_sides[side][entry] : nullptr;
}

int CTickHKBrokerData::GetBrokerCount(int entry, BookSide side) const
{
    auto* found = Find(entry, side);
    return found ? static_cast<int>(found->brokers.size()) : 0;
}

int CTickHKBrokerData::GetBrokerId(int entry, BookSide side, int position) const
{
    // An entry that doesn't exist has no brokers, so Find can't return null once this holds.
    bool exists = position >= 0 && position < GetBrokerCount(entry, side);
    return exists ? Find(entry, side)->brokers[position] : INT_MIN;
}

int CTickHKBrokerData::GetLevelOrders(int level, BookSide side) const
{
    return level >= 0 && level < DepthLevels ? m_orders[side][level] : 0;
}

CString FormatBrokerNumber(int number)
{
    return FormatText("%04d", number);
}

// A row names one broker by the first and the last of its numbers.
CString GetBrokerName(int number)
{
    auto* rows = CStockKey::GetInfoArray(InfoBrokers);
    if (!rows)
        return {};
    // With leading zeros the order of the texts is that of the numbers: 15 becomes "0015" and
    // falls between "0010" and "0019".
    auto text = FormatBrokerNumber(number);
    for (auto* row : *rows) {
        if (row->GetSize() >= 3 && (row->GetAt(0) == text || (row->GetAt(0) < text && text <= row->GetAt(1))))
            return row->GetAt(2);
    }
    return {};
}

// ---- Market makers and dealers ------------------------------------------------------------------------------------

void CTickBrokerData::LoadInfo(bool withExtras)
{
    CStringArray* texts = nullptr;
    auto count = !key.IsEmpty() && CStockKey::GetInfoStringArray(kind, key, &texts) ? texts->GetSize() : 0;
    if (kind == InfoBondDealers) {
        // A dealer without an entry goes by its key, while a maker with fewer than four texts
        // keeps empty names.
        name = count >= 2 ? texts->GetAt(1) : key;
        shortName = KeepFourIdeographs(name);
    } else if (count >= 4) {
        name = texts->GetAt(1);
        extra1 = withExtras ? texts->GetAt(2) : CString();
        extra2 = withExtras ? texts->GetAt(3) : CString();
    }
}

// Callers pick cells by position: a wide maker has name, two extras and volume, a narrow one name
// and volume, a dealer name, volume and price, which is empty when there is none.
std::vector<CString> CTickBrokerData::FormatCells(bool isWide, CStockKey& symbol) const
{
    CString volume = FormatText("%.0f", value), priceText;
    if (symbol.GetSymbolType() == TypeEmergingStock)
        volume = FormatEmergingStockPrice(&symbol, FieldLastVolume, value);
    if (kind != InfoBondDealers)
        return isWide ? std::vector { name, extra1, extra2, volume } : std::vector { name, volume };
    if (price != INT_MIN)
        symbol.GetPriceString(price, priceText);
    return { isWide ? name : shortName, volume, priceText };
}

std::array<std::vector<CTickBrokerData>, 2> ReadBrokerRows(CStockKey& key)
{
    std::array<std::vector<CTickBrokerData>, 2> sides;
    bool isEmerging = key.GetSymbolType() == TypeEmergingStock;
    int unit = GetTypeDependentField(&key);
    // Without a unit the odd lots of an emerging stock can't be converted, so there are no rows at
    // all.
    if (isEmerging && unit <= 0)
        return sides;
    for (int index = 0, count = key.GetTickCurrentIndex(SetMakers); index < count; ++index) {
        auto read = [&](int field) { return key.GetTickField(SetMakers, index, field); };
        double shares = isEmerging ? std::max(read(FieldOddLotLastVolume), 0) : 0;
        // Odd lots count as a fraction: volume 3 and 250 shares at a unit of 1000 make 3.25.
        // Missing values are negative and count as 0; the lower limit of 1 prevents a division by
        // zero.
        CTickBrokerData row { .key = GetRecordText(key, { SetMakers, index }, FieldMaker),
            .value = std::max(read(FieldMakerVolume), 0) + shares / std::max(unit, 1),
            .price = read(FieldPrice),
            .kind = key.GetSymbolType() == TypeBond ? InfoBondDealers : InfoMakers };
        row.LoadInfo(true);
        sides[read(FieldOrderSide) == '0' ? BidSide : AskSide].push_back(std::move(row));
    }
    return sides;
}
