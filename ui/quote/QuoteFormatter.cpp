/*
 * Turns the quote of one symbol into table cells: a text, a number to compare and sort by, and
 * further attributes. The constructor reads the state, price and limits once, while Format reads
 * the field itself at each call, so a new formatter is due after each quote update. Format leaves
 * the calculators' fields to FormatDerivedField and has the others read by the rule in their
 * traits, through ReadByRule or ReadTextByRule. GetSource tells whether a single quote field
 * decides the text, in which case an unchanged cell keeps the text it had.
 */
#include "ui/quote/QuoteFormatter.h"

#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/FieldTraits.h"
#include "libs/quotes/StockKey.h"
#include "platform/text/mbcs.h"
#include "services/StockMgr.h"
#include "ui/quote/QuoteFields.h"
#include "util/NumberTexts.h"
#include "util/Values.h"

using namespace market;

namespace {

constexpr int ImpliedBidAttribute = 387, ImpliedAskAttribute = 391; // of cells
constexpr UINT CloseDelayedText = 40055;

using Rule = FieldRule;

// True for Hong Kong symbols of these subtypes while the user has no real-time right for that
// exchange. It costs them the fields marked RealTimeOnly, not the whole quote.
bool IsDelayed(const CStockKey& key)
{
    auto subType = key.GetSubType();
    return key.GetSymbolType() == TypeGeneralStock && key.GetExchID() == ExchangeHongKong
        && (subType == SubTypeHongKongShare || subType == 201 || (subType >= 203 && subType <= 205))
        && !CDirectoryExchAuthUtil::IsRT(ExchangeHongKong);
}

// Compares the whole code, so an empty or longer one gives "--" as an unknown letter does.
CString GetWarrantKindName(const CString& kind)
{
    constexpr std::pair<const char*, UINT> names[] = { { "C", 59286 }, { "P", 59287 }, { "U", 59371 }, { "B", 59372 } };
    for (auto [code, text] : names) {
        if (kind == code)
            return GetString(text);
    }
    return "--";
}

}

QuoteFormatter::QuoteFormatter(CStockKey* key, CStockKey* relatedKey, const CQuoteCell* context)
    : m_key(key)
    , m_relatedKey(relatedKey)
    , m_context(context)
{
    // Without a key the members keep their defaults, and Format answers "--" for fields that the
    // calculators don't make.
    if (!key)
        return;
    m_type = key->GetSymbolType();
    m_subType = key->GetSubType();
    m_hasData = key->GetField(FieldTradingDay) > 0;
    m_showsTrial = IsShowingSimQuote(key);
    m_isEmerging = HasFractionalLots(*key);
    m_isDelayed = IsDelayed(*key);
    m_state = key->GetField(FieldState);
    // Whoever isn't shown trial matching gets the closing trial as plain trading. The state then
    // agrees with the prices, which GetSourceField takes from the ordinary fields in that case.
    if (m_state == StateClosingTrial && !m_showsTrial)
        m_state = StateTrading;
    m_deferral = key->GetField(FieldDeferral);
    m_oddLotState = key->GetField(FieldOddLotState);
    m_price = key->GetField(FieldPrice);
    m_upLimit = key->GetField(FieldUpLimit);
    m_downLimit = key->GetField(FieldDownLimit);
}

CQuoteDataItem QuoteFormatter::Format(int field, std::int64_t changeStamp, const CQuoteDataItem* before) const
{
    CQuoteDataItem cell;
    cell.fieldId = field;
    // This goes before the test for a key because FormatDerivedField accepts null keys. Such cells
    // return without the source, state and attributes that are added further down.
    if (IsDerivedField(field)) {
        FormatDerivedField(m_key, m_relatedKey, field, cell, changeStamp, m_context);
        // The same exception as in Read: a file needs the sign in the text.
        if (m_isPlain && field == FieldUnderlyingChange && m_relatedKey)
            m_relatedKey->GetFieldString(FieldChange, cell.text);
        return cell;
    }
    // Here the numbers are -1, not the INT_MIN of a field without a value. Fields that don't
    // belong to a trading day, such as the name, are still read when there is no data.
    if (!m_key || (!m_hasData && IsVolatileField(field))) {
        cell.text = "--";
        cell.value = cell.quoteField12 = cell.statusCode = -1;
        return cell;
    }
    cell.source = GetSource(field);
    // The source holds symbol, field and number, so if a volume was 7021 and still is, its text
    // needn't be made again. It doesn't record plain mode: `before` has to come from a formatter
    // in the same mode.
    if (before && cell.source.field && cell.source == before->source) {
        cell.text = before->text;
        cell.value = before->value;
    } else {
        // The order of the rules counts: those before Currency yield a number, Currency and the
        // later ones only a text. A new rule has to be placed on the proper side.
        cell.value = GetFieldTraits(field).rule < Rule::Currency ? ReadByRule(field, cell.text)
                                                                 : ReadTextByRule(field, cell.text);
    }
    if (field == FieldName && (cell.text.IsEmpty() || cell.text == "--"))
        m_key->GetFieldString(FieldId, cell.text);
    // Only the text is hidden, the number stays. GetSource gives these fields no source, so the
    // "--" isn't taken over once the right is back.
    if (m_isDelayed && GetFieldTraits(field).Is(FieldTraits::RealTimeOnly))
        cell.text = "--";
    // Comes after the reading, since AddImpliedOrder looks at the cell's number.
    AddAttributes(cell);
    cell.changeStamp = changeStamp;
    cell.quoteField12 = m_deferral;
    cell.statusCode = m_state;
    cell.quoteField872 = m_oddLotState;
    return cell;
}

CQuoteDataItem::Source QuoteFormatter::GetSource(int field) const
{
    auto& traits = GetFieldTraits(field);
    auto [kind, rule] = std::pair(traits.kind, traits.rule);
    auto isVolume = rule == Rule::Volume || rule == Rule::VolumeInShares || rule == Rule::Counted;
    auto isInteger = kind != FieldKind::Text && kind != FieldKind::Number;
    // A source is only given where equal numbers mean equal texts. Volumes with fractions fail
    // that: 1.500 and 1.900 lots both have the number 1.
    if (!isInteger || (rule != Rule::Plain && !isVolume) || (m_isEmerging && kind == FieldKind::Volume)
        || (m_isDelayed && traits.Is(FieldTraits::RealTimeOnly)))
        return {};
    auto source = GetSourceField(field);
    return { static_cast<int>(m_key->GetSymbolNo()), source, m_key->GetField(source) };
}

int QuoteFormatter::GetSourceField(int field) const
{
    // The bar is drawn from the change ratio. During a shown trial the field is swapped for its
    // trial counterpart, for example price 48 for 468.
    auto source = field == FieldChangeBar ? FieldChangeRatio : field;
    return m_showsTrial ? FieldCodeToFieldId(source) : source;
}

int QuoteFormatter::Read(int field, CString& text) const
{
    constexpr int WithoutSign = 1, WithoutPercent = 2;
    auto face = GetFieldTraits(field).face;
    // The mode affects the text alone: a fall of 2.00 reads "2.00" and keeps the number -200.
    // Plain mode brings the sign back, while the ratio goes without its percent sign in both.
    int mode = face == FieldFace::ChangeRatio     ? WithoutPercent
        : face == FieldFace::Change && !m_isPlain ? WithoutSign
                                                  : 0;
    return m_key->GetFieldString(GetSourceField(field), text, mode);
}

int QuoteFormatter::ReadVolume(int field, CString& text, bool countsShares) const
{
    if (!m_isEmerging) {
        auto volume = m_key->GetField(GetSourceField(field));
        FormatFieldVolumeText(m_key, text, volume, field, m_isPlain);
        return volume;
    }
    // The number has whole lots only, so the fraction must be taken from the text. With "1.900"
    // and 1000 units to the lot, the result is 1900 when shares are counted and 1 otherwise.
    auto wholeLots = Read(field, text);
    auto units = GetTypeDependentField(m_key);
    if (wholeLots == INT_MIN || units == INT_MIN)
        return wholeLots;
    auto lots = std::atof(text);
    FormatFieldVolumeText(m_key, text, lots, field, m_isPlain);
    return countsShares ? TruncateScaled(lots, units) : wholeLots;
}

// Returns the number for the cell and fills its text; INT_MIN means no value. Cases that may skip
// the reading set "--" beforehand, as nothing else would fill the text.
int QuoteFormatter::ReadByRule(int field, CString& text) const
{
    auto rule = GetFieldTraits(field).rule;
    switch (rule) {
    case Rule::Volume:
    case Rule::Counted:
        return ReadVolume(field, text, false);
    case Rule::VolumeInShares:
        return ReadVolume(field, text, true);
    case Rule::DepthSum:
        if (m_isEmerging || IsExchangeIndex(m_type) || m_type == TypeGeneralStock)
            return ReadVolume(field, text, false);
        return Read(field, text);
    case Rule::Decimal:
        m_key->GetDoubleFieldString(field, text);
        // There is no integer for such a field, so the length of the text stands in: "23.27" gives
        // 5. As "24.10" gives 5 too, a change shows in the text only.
        return MbLen(text);
    case Rule::InnerOuterRatio:
        return HasInnerOuterRatio(*m_key) ? Read(field, text) : INT_MIN;
    case Rule::PreviousPrice:
        text = "--";
        // A futures spread that has no price yet shows no previous price either.
        return m_type == TypeFutures && m_subType == SubTypeSpread && m_price == INT_MIN ? INT_MIN : Read(field, text);
    case Rule::Contract:
        if (m_type == TypeOption)
            m_key->GetOptFieldString(field, m_relatedKey, {}, text, 0, true);
        else
            m_key->GetWarrantFieldString(field, m_relatedKey, {}, text, true);
        return MbLen(text);
    case Rule::Entitled:
        text = "--";
        return IsExchangeEntitled() ? Read(field, text) : INT_MIN;
    case Rule::Ratio:
        // In ten-thousandths, so 1.5 becomes 15000.
        return m_key->GetDoubleFieldString(field, text) == ::NoNumber ? INT_MIN
                                                                      : TruncateScaled(std::atof(text), 10000);
    case Rule::TradingUnit: {
        m_key->GetStockInfoString(field, text);
        auto shares = std::atoi(text);
        // Where the stock information has no positive number, atoi gives 0 or less and the
        // emerging unit replaces both text and number.
        return shares > 0 ? shares : Read(FieldEmergingUnit, text);
    }
    case Rule::NotForForeignFutures:
        text = "--";
        return m_type == TypeForeignIndexFutures || m_type == TypeForeignIndexSpot ? INT_MIN : Read(field, text);
    default:
        break;
    }
    auto value = Read(field, text);
    if (rule == Rule::Abbreviated && !m_isPlain && text != "--")
        FormatAbbrevNumber(std::atof(text), text);
    // Falls bring their own minus and zero stays bare, so only a rise without a sign gets the
    // plus.
    if (rule == Rule::Signed && value > 0 && text[0] != '+')
        text = "+" + text;
    return value;
}

// For fields whose text is all there is; the number is INT_MIN throughout. Without the right to
// the exchange, the first two rules leave the text as it came.
int QuoteFormatter::ReadTextByRule(int field, CString& text) const
{
    switch (GetFieldTraits(field).rule) {
    case Rule::Currency:
        if (IsExchangeEntitled())
            m_key->GetCurrency(text);
        break;
    case Rule::EntitledText:
        if (IsExchangeEntitled())
            Read(field, text);
        break;
    case Rule::TradedValue:
        FormatTradedValue(m_key->GetStockValue(), text);
        break;
    case Rule::OddLotValue:
        FormatTradedValue(m_key->GetField(field), text);
        break;
    case Rule::WarrantKind:
        Read(field, text);
        text = GetWarrantKindName(text);
        break;
    case Rule::Underlying:
        Read(field, text);
        text = FormatSymbolTitle(text);
        break;
    case Rule::CloseDelay:
        text = m_state == StateCloseDelayed ? GetString(CloseDelayedText) : CString("--");
        break;
    default:
        // A field without a number keeps the text that the call has put there; a number is written
        // anew with three decimals.
        if (auto number = m_key->GetDoubleFieldString(field, text); number != ::NoNumber)
            text.Format("%.3f", number);
    }
    return INT_MIN;
}

bool QuoteFormatter::IsExchangeEntitled() const
{
    CString id;
    m_key->GetID(id);
    int isEntitled = 0;
    auto* hub = GetSymbolHub();
    // Without a hub or a known symbol the answer is no.
    return hub && hub->LookUpSymbolClass(id, &isEntitled) && isEntitled;
}

void QuoteFormatter::FormatTradedValue(double value, CString& text) const
{
    // Must be tested first, or the marker for a missing number would be formatted as an amount.
    if (value == ::NoNumber)
        text = "--";
    else if (CStockKey::IsShowStockValueFieldAsVol(m_type))
        FormatFieldVolumeText(m_key, text, value, FieldVolume, m_isPlain);
    else if (m_isPlain)
        text.Format("%.0f", value);
    else
        FormatNumberWithUnit(value, text);
}

void QuoteFormatter::AddAttributes(CQuoteDataItem& cell) const
{
    auto field = cell.fieldId;
    auto add = [&](int id) { cell.SetAttr(id, m_key->GetField(id)); };
    auto& traits = GetFieldTraits(field);
    auto followsPrice = traits.Is(FieldTraits::FollowsPrice),
         followsOddLot = traits.Is(FieldTraits::FollowsOddLotPrice);
    if (followsPrice || followsOddLot) {
        cell.SetAttr(FieldUpLimit, m_upLimit);
        cell.SetAttr(FieldDownLimit, m_downLimit);
    }
    // The price cell has this value as its own number already, so it isn't added twice.
    if (followsPrice && field != FieldPrice && field != FieldKBar)
        cell.SetAttr(FieldPrice, m_price);
    if (followsOddLot) {
        add(FieldReference);
        if (field != FieldOddLotPrice)
            add(FieldOddLotPrice);
    }
    switch (field) {
    case FieldBid:
        return add(FieldDerivedBid);
    case FieldAsk:
        return add(FieldDerivedAsk);
    case FieldOddLotBid:
        return add(FieldOddLotBidPrices);
    case FieldOddLotAsk:
        return add(FieldOddLotAskPrices);
    case FieldBestBidVolume:
        return AddImpliedOrder(cell, ImpliedBidAttribute, FieldDerivedBid);
    case FieldBestAskVolume:
        return AddImpliedOrder(cell, ImpliedAskAttribute, FieldDerivedAsk);
    case FieldLastVolume:
        // An index gets a computed direction, stored under the field's own id, in place of the
        // side of the trade.
        if (IsExchangeIndex(m_type) || m_type == TypeEmergingIndex || m_type == TypeGeneralIndex)
            return cell.SetAttr(FieldLastVolume, GetDealDirection());
        return add(FieldSide);
    }
}

// Price and volume in one number, which changes when either does.
void QuoteFormatter::AddImpliedOrder(CQuoteDataItem& cell, int attribute, int priceField) const
{
    if (cell.value == INT_MIN)
        return;
    // The volume's field id follows that of the price. The sum is unsigned because a missing value
    // is INT_MIN: two of them would overflow an int, whereas here they wrap to 0.
    auto sum = static_cast<int>(
        static_cast<unsigned>(m_key->GetField(priceField)) + static_cast<unsigned>(m_key->GetField(priceField + 1)));
    cell.SetAttr(attribute, sum);
}

// Indexes have no sides: 1 rose, 2 fell, 3 neither.
int QuoteFormatter::GetDealDirection() const
{
    auto previous = m_key->GetField(FieldPreviousPrice);
    // With either price missing there is nothing to compare, which counts as neither.
    if (!IsValidFieldValue(previous, m_type, m_subType) || !IsValidFieldValue(m_price, m_type, m_subType))
        return 3;
    return m_price > previous ? 1 : m_price < previous ? 2 : 3;
}
