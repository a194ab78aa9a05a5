/*
 * Turns a symbol's quote into labelled, coloured and marked cells, and reads its order book as far
 * as it may be shown. GetFieldValue passes through ReadValue, which tries the blanked fields of
 * delayed symbols, then the special figures of a market index, then prices, volumes and plain
 * texts; MarkPrice adds the sign beside the price. During a trial, GetSource swaps fields for
 * their trial counterparts. A market index can subtract its warrants, which needs the sets of
 * GetWarrantlessSets subscribed beforehand.
 */
#include "panes/tick/quotes/QuoteCells.h"

#include "libs/market/FieldSet.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/OpeningTrial.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/BestQuoteChanges.h"
#include "panes/tick/tables/OrderStatistics.h"
#include "panes/tick/TickChildWnd.h"
#include "util/NumberTexts.h"
#include "util/Values.h"

using namespace market;

namespace {

constexpr int ColorDelayed = 545, ColorEndOfDay = 546, ColorAfterClose = 547;
constexpr int CellDepthAttribute = 8;

// Several fields may share one text. A field without an entry gives zero, which GetLabelText turns
// into an empty label.
constexpr FieldTable<UINT> LabelIds { { 40008, { FieldReference } }, { 40010, { FieldOpen } }, { 40004, { FieldHigh } },
    { 40005, { FieldLow } }, { 40007, { FieldPreviousVolume } }, { 40012, { FieldInnerVolume } },
    { 40014, { FieldOuterVolume } }, { 39007, { FieldBidPrices, FieldBid } }, { 39008, { FieldAskPrices, FieldAsk } },
    { texts::Bids, { FieldBidVolumes } }, { texts::Asks, { FieldAskVolumes } }, { 40009, { FieldOpenInterest } },
    { 39137, { FieldTotalBidVolume, FieldDepthBidVolume } }, { 40027, { FieldTotalBidOrders } },
    { 39138, { FieldTotalAskVolume, FieldDepthAskVolume } }, { 40028, { FieldTotalAskOrders } },
    { 39003, { FieldTime } }, { 39001, { FieldPrice } }, { 39005, { FieldLastVolume } }, { 39006, { FieldVolume } },
    { 40011, { FieldInnerIssues } }, { 40013, { FieldOuterIssues } }, { 40017, { FieldUpIssues } },
    { 40019, { FieldDownIssues } }, { 40015, { FieldUnchangedIssues } }, { 40021, { FieldUpLimitIssues } },
    { 40023, { FieldDownLimitIssues } }, { 40018, { FieldUpVolume } }, { 40020, { FieldDownVolume } },
    { 40016, { FieldUnchangedVolume } }, { 40003, { FieldBasis } }, { 40006, { FieldAverage } },
    { 40001, { FieldChange } }, { 40002, { FieldChangeRatio } }, { 39140, { FieldEstimatedVolume } },
    { 39139, { FieldTradedLots } }, { 39017, { FieldBank } }, { 40036, { FieldPreviousRate } },
    { 43344, { FieldIntrinsicValue } }, { 40053, { FieldBidAskDifference } }, { 40029, { FieldAverageBidSize } },
    { 40030, { FieldAverageAskSize } }, { 40044, { FieldAverageTradeSize } }, { 40047, { FieldEarningsPerShare } },
    { 40052, { FieldValue } }, { 40048, { FieldTradingUnit } }, { 40059, { FieldPriceEarnings } },
    { 40050, { FieldSpread } }, { 40051, { FieldAmplitude } } };

// These fields are formatted by QuotePriceCell with the price limits, those of the next set by
// QuoteVolumeCell. A field in neither falls through to plain text.
constexpr FieldSet Prices { FieldOpen, FieldHigh, FieldLow, Levels(FieldBidPrices), Levels(FieldAskPrices), FieldBid,
    FieldAsk, FieldAverage };
constexpr FieldSet Volumes { FieldPreviousVolume, FieldVolume, FieldInnerVolume, FieldOuterVolume, FieldUpVolume,
    FieldDownVolume, FieldUnchangedVolume, Levels(FieldBidVolumes), Levels(FieldAskVolumes), FieldEstimatedVolume };
// Membership decides only the colour: these fields appear in ColorUp, the sellers' in ColorDown
// and the others in ColorValue.
constexpr FieldSet BuyersFields { FieldOuterVolume, FieldTotalBidVolume, FieldTotalBidOrders, FieldOuterIssues,
    FieldUpIssues, FieldUpLimitIssues, FieldUpVolume, FieldDepthBidVolume, FieldAverageBidSize };
constexpr FieldSet SellersFields { FieldInnerVolume, FieldTotalAskVolume, FieldTotalAskOrders, FieldInnerIssues,
    FieldDownIssues, FieldDownLimitIssues, FieldDownVolume, FieldDepthAskVolume, FieldAverageAskSize };
// Blank for a delayed Hong Kong stock, as ReadDepth does with the volumes of its book.
constexpr FieldSet RealTimeOnly { Levels(FieldBidVolumes), Levels(FieldAskVolumes), FieldLastVolume };

int GetSideColorOf(int field)
{
    return BuyersFields.Has(field) ? ColorUp : SellersFields.Has(field) ? ColorDown : ColorValue;
}

bool IsHomeIndex(int type)
{
    return IsExchangeIndex(type) || type == TypeEmergingIndex;
}

CString GetLabelText(int field, int type)
{
    auto both = [](UINT first, UINT second) { return GetString(first) + "/" + GetString(second); };
    bool isBids = field == FieldTotalBidVolume || field == FieldDepthBidVolume;
    // Includes the bids, so each test below can pick one of two texts by isBids alone.
    bool isOrders = isBids || field == FieldTotalAskVolume || field == FieldDepthAskVolume;
    if (field == FieldPrice && CStockKey::IsShowStockValueFieldAsVol(type))
        return GetString(texts::Index);
    if (isOrders && type == TypeSubIndustryIndex)
        return GetString(isBids ? 40022 : 40024);
    if (isOrders && IsTypeAmong(type, TypeFutures, TypeOption))
        return GetString(isBids ? 40040 : 40041);
    if (isOrders && type == TypeEmergingIndex)
        return GetString(isBids ? texts::Bids : texts::Asks);
    if (type == TypeMarketIndex && field == FieldUpIssues)
        return both(40045, LabelIds[FieldUpLimitIssues]);
    if (type == TypeMarketIndex && field == FieldDownIssues)
        return both(40046, LabelIds[FieldDownLimitIssues]);
    if (type == TypeMarketIndex && field == FieldBidAskRatio)
        return both(texts::Bids, texts::Asks);
    // Reached only when no wording special to the symbol type has applied, so new exceptions
    // belong above.
    return LabelIds[field] ? GetString(LabelIds[field]) : CString();
}

CString FormatCount(int count)
{
    return count == INT_MIN ? CString("--") : CString(FormatText("%d", count));
}

}

// Type, limits and trial state are read once here, while field values are read at each call. Build
// a new object after the symbol or its trial state changes, and keep key and colours alive as long
// as it is used.
QuoteCells::QuoteCells(CStockKey& key, const CColorSet& colors, bool excludesWarrants)
    : m_key(key)
    , m_colors(colors)
    , m_limits(PriceLimits::Of(key))
    , m_type(key.GetSymbolType())
    , m_showsTrial(IsShowingSimQuote(&key))
    , m_excludesWarrants(excludesWarrants)
{
}

ValueCell QuoteCells::GetFieldLabel(int field) const
{
    return LabelCell(GetLabelText(field, m_type), ColorQuoteTitle, DT_LEFT);
}

MarkedCell QuoteCells::GetFieldValue(int field) const
{
    MarkedCell cell { ReadValue(field) };
    cell.value.field = field;
    if (field == FieldPrice)
        MarkPrice(cell);
    else if (field == FieldChange)
        cell.change = (cell.value.color == ColorUp) - (cell.value.color == ColorDown);
    return cell;
}

int QuoteCells::GetSource(int field) const
{
    // Comes before the trial mapping, so a currency's price is its bid in either case.
    if (field == FieldPrice && m_type == TypeCurrency)
        return FieldBid;
    return m_showsTrial ? FieldCodeToFieldId(field) : field;
}

ValueCell QuoteCells::ReadValue(int field) const
{
    if (RealTimeOnly.Has(field) && IsDelayedHongKongStock(&m_key))
        return MissingCell();
    // An empty answer means the market index has no special rule for this field, and the general
    // path below serves it too.
    if (auto cell = m_type == TypeMarketIndex ? ReadOfMarketIndex(field) : std::nullopt)
        return *cell;
    if (Prices.Has(field) || field == FieldPrice)
        return QuotePriceCell(m_key, GetSource(field), m_limits);
    if (Volumes.Has(field))
        return QuoteVolumeCell(m_key, GetSource(field), GetSideColorOf(field));

    auto cell = ReadText(field, GetSideColorOf(field));
    // Read from the same source as the text, so colour and figure agree during a trial.
    switch (int value = m_key.GetField(GetSource(field)); field) {
    case FieldTime:
        return ReadTime();
    case FieldLastVolume:
        return ReadLastVolume();
    case FieldValue:
        return ReadTradedValue();
    case FieldChange:
    case FieldBidAskDifference:
        // A missing change must count as zero, since INT_MIN would look like a steep fall.
        cell.color = GetDirectionColor(value == INT_MIN ? 0 : value);
        break;
    case FieldChangeRatio:
        cell.userColor = GetChangeColor(&m_key, &m_colors);
        break;
    case FieldAmplitude:
        // An amplitude is the size of a range and has no direction, so no plus is shown.
        cell.text.Remove('+');
        cell.userColor = GetFieldValueColor(&m_colors, &m_key, field, value);
        break;
    case FieldPreviousRate:
        // Only the colour is taken from this price cell: the previous price is judged against the
        // reference alone, without the day's limits.
        cell.color = PriceCell(m_key, m_key.GetField(FieldPreviousPrice), { m_limits.reference }).color;
        break;
    case FieldIntrinsicValue:
        m_key.GetOptFieldString(field, nullptr, {}, cell.text, 0, true);
        break;
    case FieldBank:
        cell.isDigits = false;
        break;
    case FieldTradingUnit:
        // Also catches an empty text, for which atoi gives 0; the volume unit is shown instead.
        return std::atoi(cell.text) == 0 ? ReadText(FieldVolumeUnit) : cell;
    }
    return cell;
}

ValueCell QuoteCells::ReadText(int field, int color) const
{
    constexpr int WithoutSign = 1;
    ValueCell cell { .color = color };
    m_key.GetFieldString(GetSource(field), cell.text, field == FieldChange ? WithoutSign : 0);
    return cell;
}

ValueCell QuoteCells::ReadTime() const
{
    // Before the first trade, and outside any trial, the time is shown as missing.
    return m_showsTrial || IsOpeningTrial(m_key) || m_key.GetTickCurrentIndex(SetTrades) > 0 ? ReadText(FieldTime)
                                                                                             : MissingCell();
}

ValueCell QuoteCells::ReadLastVolume() const
{
    int color = GetSideColor(m_key.GetField(m_showsTrial ? FieldTrialSide : FieldSide));
    if (IsHomeIndex(m_type)) {
        // For these indices the last two records set the colour instead of the trade side. With
        // five records, last is 4 and record 4 is compared with 3; with fewer than two there is
        // nothing to compare. The 64-bit prices keep the subtraction from overflowing.
        int last = m_key.GetTickCurrentIndex(SetTrades) - 1;
        auto price = [&](int index) -> std::int64_t { return m_key.GetTickField(SetTrades, index, FieldPrice); };
        color = last < 1 ? ColorQuoteTitle : GetDirectionColor(price(last) - price(last - 1));
    }
    return QuoteVolumeCell(m_key, GetSource(FieldLastVolume), color);
}

ValueCell QuoteCells::ReadTradedValue() const
{
    auto cell = MissingCell();
    // Types whose value counts as volume are formatted that way. For the others NoNumber leaves
    // the missing cell as it is, and only its colour is set.
    if (double value = m_key.GetStockValue(); CStockKey::IsShowStockValueFieldAsVol(m_type))
        cell = VolumeCell(m_key, value, FieldVolume);
    else if (value != market::NoNumber)
        FormatNumberWithUnit(value, cell.text);
    cell.userColor = GetFieldValueColor(&m_colors, &m_key, FieldValue, INT_MIN);
    return cell;
}

int QuoteCells::ReadLastRecord(int set, int field) const
{
    // The current index is one past the newest record.
    return m_key.GetTickField(set, m_key.GetTickCurrentIndex(set) - 1, field);
}

// Until the warrants' own figures have come, a total still includes them.
int QuoteCells::ReadMarketTotal(int field) const
{
    constexpr FieldSet Breadth { { FieldUpIssues, FieldDownLimitIssues } };
    int total = m_key.GetField(field);
    if (!m_excludesWarrants)
        return total;
    if (Breadth.Has(field))
        return ReadLastRecord(SetUpDownIssuesNoWarrants, field);
    if (field == FieldInnerVolume || field == FieldOuterVolume)
        return ReadLastRecord(SetSideValuesNoWarrants, field);
    // Missing warrant figures count as 0: a total of 900 with 60 for calls and INT_MIN for puts
    // gives 840. A missing total stays INT_MIN, as subtracting from it would overflow.
    for (int set : { SetCallWarrantOrders, SetPutWarrantOrders })
        total -= total == INT_MIN ? 0 : std::max(ReadLastRecord(set, field), 0);
    return total;
}

std::optional<ValueCell> QuoteCells::ReadOfMarketIndex(int field) const
{
    int color = GetSideColorOf(field);
    auto total = [&](int of) { return ReadMarketTotal(of); };
    // Asks have to be above zero because they divide the ratio below; for bids it is enough that a
    // figure exists.
    auto hasOrders = [&] { return total(FieldTotalBidVolume) != INT_MIN && total(FieldTotalAskVolume) > 0; };
    // Works on the formatted amount, whose fraction atoi drops. Texts of 12.9 and 10.1 would give
    // a difference of 2, not 2.8.
    auto amount = [&](int of) { return std::atoi(FormatTenThousandths(total(of))); };
    switch (field) {
    case FieldInnerVolume:
    case FieldOuterVolume:
        return VolumeCell(m_key, total(field), field, color);
    case FieldUpIssues:
    case FieldDownIssues: {
        int atLimit = total(field == FieldUpIssues ? FieldUpLimitIssues : FieldDownLimitIssues);
        return ValueCell { FormatCount(total(field)) + "/" + FormatCount(atLimit), color };
    }
    case FieldUnchangedIssues:
        return ValueCell { FormatCount(total(field)) };
    case FieldTotalBidVolume:
    case FieldTotalAskVolume:
        return ValueCell { FormatTenThousandths(total(field)), color };
    case FieldEstimatedVolume:
    case FieldTradedLots:
        // Once the market has closed there is nothing left to estimate, so only the traded lots
        // remain.
        if (field == FieldEstimatedVolume && m_key.GetField(FieldState) == StateClosed)
            return MissingCell();
        return ValueCell { FormatTenThousandths(m_key.GetField(field)) };
    case FieldAverageBidSize:
    case FieldAverageAskSize: {
        // With warrants included the key's own average will do; it has to be worked out anew only
        // after they were taken off.
        if (!m_excludesWarrants || !hasOrders())
            return ReadText(field, color);
        int side = field == FieldAverageBidSize ? FieldTotalBidVolume : FieldTotalAskVolume;
        // Relies on the number of orders having the field code right after its side's volume;
        // renumbering those fields would break the average.
        int volume = total(side), orders = total(side + 1);
        int average = volume > 0 && orders > 0 ? CStockAttr::CalcVolumeAverage(volume, orders) : 0;
        // The average comes in hundredths, so 1234 is shown as 12.34. No volume or no orders gives
        // 0.00.
        return ValueCell { FormatText("%.2f", average / 100.0), color };
    }
    case FieldBidAskDifference: {
        int difference = amount(FieldTotalBidVolume) - amount(FieldTotalAskVolume);
        return hasOrders() ? ValueCell { FormatCount(difference), GetDirectionColor(difference) } : MissingCell();
    }
    case FieldBidAskRatio:
        if (!hasOrders())
            return MissingCell();
        // The factor 1.0 forces a floating division: 300 bids to 400 asks give 0.75, where
        // integers would give 0.
        return ValueCell { FormatText("%.2f", 1.0 * total(FieldTotalBidVolume) / total(FieldTotalAskVolume)) };
    default:
        return {};
    }
}

void QuoteCells::MarkPrice(MarkedCell& cell) const
{
    int price = m_key.GetField(GetSource(FieldPrice)), state = m_key.GetField(FieldState);
    // Without a price there is nothing to qualify, so the cell keeps its default mark.
    if (!m_key.HasPrice(price))
        return;
    int exchange = m_key.GetExchID(), entitlement = m_key.GetField(FieldEntitlement);
    bool isOpen = CExchAuthUtil::IsInTradingTime(state);
    // The first rule that applies wins, so the order is the priority: a delayed quote shows 'd'
    // during trading hours even in a trial, and end-of-day data shows 'e' even after the close.
    // The last rule always applies, so the search below cannot come back empty; keep it last.
    const struct {
        bool applies;
        char mark;
        int color;
    } rules[] = {
        { CExchAuthUtil::IsEOD(exchange, entitlement), 'e', ColorEndOfDay }, // its close may be an old one
        { isOpen && CExchAuthUtil::IsDelay(exchange, entitlement).first, 'd', ColorDelayed },
        { isOpen && CExchAuthUtil::IsTWClose(exchange, entitlement), 'c', ColorAfterClose },
        { state == StateClosed, 's', ColorValue },
        { state == StateSuspended, '!', ColorSuspended },
        { state == StateOpeningTrial || m_showsTrial, '*', ColorTrialMark },
        { state == StateSecondOpeningTrial, '#', ColorTrialMark },
        { true, GetTickMark(price, m_key.GetField(FieldPreviousPrice)), ColorValue },
    };
    auto rule = std::ranges::find_if(rules, [](auto& each) { return each.applies; });
    cell.mark = rule->mark;
    cell.markColor = rule->color;
}

// Exactly the sets that ReadMarketTotal reads, so a change there has to be made here as well. The
// array is static because the span only points to it.
std::span<const int> GetWarrantlessSets()
{
    static constexpr int Sets[]
        = { SetUpDownIssuesNoWarrants, SetSideValuesNoWarrants, SetCallWarrantOrders, SetPutWarrantOrders };
    return Sets;
}

char GetTickMark(int price, int previousPrice)
{
    // Neither zero nor INT_MIN is a price to compare with; without this test, any price after them
    // would seem to rise.
    if (previousPrice == 0 || previousPrice == INT_MIN)
        return MarkedCell::NoMark;
    return price > previousPrice ? MarkedCell::Rising : price < previousPrice ? MarkedCell::Falling : MarkedCell::Even;
}

DepthBlock ReadDepth(CStockKey& key, int levels, const BestQuoteChanges* changes)
{
    using enum DepthRow::Column;
    auto block = DepthBlock::OfQuote(key, levels);
    bool isDelayed = IsDelayedHongKongStock(&key);
    if (isDelayed)
        block.heading.cells[BidVolume] = block.heading.cells[AskVolume] = {};
    for (int level = 0; auto& row : block.rows) {
        if (isDelayed) {
            // Only the best level keeps its prices, and no level keeps its volumes: of five rows,
            // row 0 shows bid and ask and rows 1 to 4 are blank. Changes in volume are left out
            // too, as they would reveal what is hidden.
            auto price = [&](auto column) { return level == 0 ? row.cells[column] : MissingCell(); };
            row = { { MissingCell(), price(BidPrice), price(AskPrice), MissingCell() } };
        } else if (changes) {
            // Adds the level to the first level's code, so the volume fields of one side must be
            // numbered in sequence.
            row.bidChange = changes->GetChangeCell(key, FieldBidVolumes + level);
            row.askChange = changes->GetChangeCell(key, FieldAskVolumes + level);
        }
        ++level;
    }
    return block;
}

int GetDepthLevels(const CStockKey& key)
{
    int levels = GetSymbolAttrV1(CellDepthAttribute, &key);
    // A negative attribute stands for full depth, while 0 really means no levels. With DepthLevels
    // at 5, 3 stays 3, and both 9 and -1 become 5.
    return levels < 0 ? DepthLevels : std::min(levels, DepthLevels);
}
