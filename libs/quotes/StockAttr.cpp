/*
 * Answers questions about one symbol and turns its prices and figures into text. The object holds
 * just the symbol's number; Info() fetches the record at each call and gives an empty one when
 * nothing is bound, so the getters need no checks. Price steps go through RuleOf to the symbol's
 * tick ladder and leave the price as it is where there is none. Missing values travel as INT_MIN
 * and are shown as "--". CStaticKey binds itself anew with each query, so each query changes the
 * object.
 */
#include "libs/quotes/StockAttr.h"

#include "libs/market/Ladder.h"
#include "libs/market/Quote.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/ExtAttr.h"
#include "libs/quotes/StockSource.h"
#include "platform/res/texts.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>

namespace {

// The last index is 6, so decimals are clamped to 0 to 6 before they are used here.
constexpr int PowersOfTen[] = { 1, 10, 100, 1000, 10000, 100000, 1000000 };
constexpr DialogText MarketPriceText { 37229, "市價" };

const market::SpreadRule& RuleOf(const market::Symbol& symbol)
{
    // Static, because callers receive a reference that must outlive this call.
    static const market::SpreadRule none;
    auto* feed = stock_source::GetFeed();
    if (!feed)
        return none;
    for (auto& rule : feed->SpreadRules()) {
        if (rule.id == symbol.spreadRule)
            return rule;
    }
    return none;
}

bool HasLadder(const market::SpreadRule& rule)
{
    return rule.id != 0;
}

// Folds A to Z alone and compares other bytes as they are, whatever the locale: "2330.tw" equals
// "2330.TW".
bool IsSameId(std::string_view one, std::string_view other)
{
    auto toLower = [](char c) { return c >= 'A' && c <= 'Z' ? c + ('a' - 'A') : int { c }; };
    return std::ranges::equal(one, other, {}, toLower, toLower);
}

CString WithSign(CString text, int value, bool showsSign)
{
    // A negative text already has its minus, and zero gets no sign.
    return value > 0 && showsSign ? "+" + text : text;
}

}

// A failed search also drops the symbol bound before.
BOOL CStockAttr::BindSymbol(const char* id)
{
    m_symbol = stock_source::Find(id ? id : "");
    return m_symbol != market::NoSymbol;
}

const market::Symbol& CStockAttr::Info() const
{
    static const market::Symbol none;
    auto* symbols = stock_source::GetSymbols();
    return symbols && m_symbol != market::NoSymbol ? symbols->At(m_symbol) : none;
}

void CStockAttr::GetID(CString& id, int) const
{
    id = Info().id;
}
void CStockAttr::GetReadID(CString& id) const
{
    id = Info().readId;
}

BOOL CStockAttr::IsMyID(const char* id) const
{
    auto& symbol = Info();
    std::string_view text(id ? id : "");
    // Empty text is refused first, because the read id is empty for a symbol that stands for
    // itself and would match it.
    return !text.empty() && (IsSameId(text, symbol.id) || IsSameId(text, symbol.readId));
}

void CStockAttr::GetSpotID(CString& id) const
{
    id = Info().spotId;
}
void CStockAttr::GetNID(CString& id) const
{
    id = Info().twinId;
}
void CStockAttr::GetSubExchange(CString& board) const
{
    board = Info().board ? CString(Info().board) : CString();
}
void CStockAttr::GetName(CString& name) const
{
    name = Info().name;
}
void CStockAttr::GetCurrency(CString& currency) const
{
    currency = Info().currency.data();
}

// Sessions out of range give 0, so a caller can count up until the value is no longer positive.
int CStockAttr::GetTradeTime(int session) const
{
    auto& sessions = Info().sessions;
    return session >= 0 && session < std::ssize(sessions) ? sessions[session] : 0;
}

int CStockAttr::GetOddTradeTime(int session) const
{
    auto& sessions = Info().oddSessions;
    // A stored time of 0 or less counts as no session too, so the caller sees -1 in both cases.
    if (session < 0 || session >= std::ssize(sessions) || sessions[session] <= 0)
        return -1;
    return sessions[session];
}

bool CStockAttr::HasPrice(int price) const
{
    if (price == INT_MIN)
        return false;
    // A futures spread is the difference of two prices and may be zero or negative; for other
    // symbols such a value means that there is no price.
    return price > 0 || (Info().type == market::TypeFutures && Info().subType == market::SubTypeSpread);
}

// The tick is 0 without a ladder, so check it before dividing by it. The decimals are filled in
// either way.
int CStockAttr::FindSpread(int price, int* decimals) const
{
    auto& rule = RuleOf(Info());
    auto tick = HasLadder(rule) ? market::TickAt(rule, price) : 0;
    if (decimals)
        *decimals = DecimalsAt(price);
    return tick;
}

// Without a ladder the price comes back unchanged, so a loop that steps upwards must allow for a
// price that doesn't move.
int CStockAttr::FindUpperPrice(int price) const
{
    auto& rule = RuleOf(Info());
    return HasLadder(rule) ? market::NextUp(rule, price) : price;
}

int CStockAttr::FindLowerPrice(int price) const
{
    auto& rule = RuleOf(Info());
    return HasLadder(rule) ? market::NextDown(rule, price) : price;
}

int CStockAttr::FindUpperPrice1(int price) const
{
    auto& rule = RuleOf(Info());
    return HasLadder(rule) ? market::SnapUp(rule, price) : price;
}

int CStockAttr::FindLowerPrice1(int price) const
{
    auto& rule = RuleOf(Info());
    return HasLadder(rule) ? market::SnapDown(rule, price) : price;
}

int CStockAttr::DecimalsAt(int price) const
{
    auto& rule = RuleOf(Info());
    return HasLadder(rule) ? market::DecimalsAt(rule, price) : GetDecimalPt();
}

// Written digit by digit: grids ask for thousands of these in a frame.
CString CStockAttr::FormatPrice(int price, int decimals) const
{
    auto all = std::clamp(GetDecimalPt(), 0, static_cast<int>(std::size(PowersOfTen)) - 1);
    decimals = std::clamp(decimals, 0, all);
    // With 2 decimals in the symbol and 1 wanted, cut is 10: 12345 becomes (12345 + 5) / 10 =
    // 1235, written "123.5". The sign is left out until the end, so halves round away from zero.
    auto cut = PowersOfTen[all - decimals];
    auto rest
        = (static_cast<std::uint32_t>(std::abs(static_cast<std::int64_t>(price))) + static_cast<std::uint32_t>(cut / 2))
        / static_cast<std::uint32_t>(cut);
    char buffer[16];
    auto* place = std::end(buffer);
    // Digits are written from the right. The loop goes on past the last non-zero digit until one
    // stands before the point: 5 with 2 decimals gives "0.05".
    for (int digit = 0; rest > 0 || digit <= decimals; ++digit, rest /= 10) {
        // The second condition keeps a point from following a number without decimals.
        if (digit == decimals && digit > 0)
            *--place = '.';
        *--place = static_cast<char>('0' + rest % 10);
    }
    if (price < 0)
        *--place = '-';
    // The buffer has no closing zero, so the length is passed along.
    return { place, static_cast<int>(std::end(buffer) - place) };
}

int CStockAttr::GetPriceString(int price, CString& text, int mode) const
{
    // Tested before HasPrice, which refuses most negative values, so that either sign reads as a
    // market order. The wider type is needed because the absolute value of INT_MIN doesn't fit an
    // int.
    if (std::abs(static_cast<long long>(price)) == market::MarketPrice) {
        text = MarketPriceText;
        return price;
    }
    if (!HasPrice(price)) {
        text = "--";
        return price;
    }
    // A price between two ticks, such as an average, keeps all its decimals.
    auto decimals = mode == 2 ? GetDecimalPt() : DecimalsAt(price);
    // With 4 decimals in the symbol and 2 at the tick, cut is 100: 123400 is shown as "12.34",
    // while 123450 leaves a rest of 50 and is shown as "12.3450".
    auto cut = PowersOfTen[std::clamp(GetDecimalPt() - decimals, 0, 6)];
    text = FormatPrice(price, price % cut == 0 ? decimals : GetDecimalPt());
    return price;
}

int CStockAttr::CalcPriceDiff(int price, int reference)
{
    return price == INT_MIN || reference == INT_MIN ? INT_MIN : price - reference;
}

double CStockAttr::CalcPriceRatio(int difference, int reference)
{
    if (difference == INT_MIN || reference == INT_MIN || reference == 0)
        return market::NoNumber;
    // Dividing by the absolute reference lets the result keep the sign of the difference when the
    // reference is negative: 5 against -200 gives 250, a rise of 2.5%. The factor is a double, so
    // the product can't overflow an int.
    return difference * 10000.0 / std::abs(reference);
}

int CStockAttr::CalcVolumeAverage(int volume, int count)
{
    if (volume == INT_MIN || count == INT_MIN || count == 0)
        return INT_MIN;
    // Two decimals are kept inside the integer: 7 over 2 gives 350, which GetFieldString shows as
    // "3.50" for the average fields.
    return static_cast<int>(std::lround(volume * 100.0 / count));
}

int CStockAttr::GetPriceChangeRatioString(int price, int reference, CString& text, int mode) const
{
    auto ratio
        = HasPrice(price) && HasPrice(reference) ? CalcPriceRatio(price - reference, reference) : market::NoNumber;
    if (ratio == market::NoNumber) {
        text = "--";
        return INT_MIN;
    }
    // Rounded before the sign is chosen, so a ratio of 0.4 becomes 0 and reads "0.00%" without a
    // plus.
    auto rounded = static_cast<int>(std::lround(ratio));
    text.Format(mode == 2 ? "%.2f" : "%.2f%%", (mode == 1 ? std::abs(rounded) : rounded) / 100.0);
    text = WithSign(text, rounded, mode != 1);
    return rounded;
}

// Both prices must be present for this kind of symbol; otherwise INT_MIN goes on and becomes "--".
int CStockAttr::GetPriceChangeString(int price, int reference, CString& text, int mode) const
{
    auto change = HasPrice(price) && HasPrice(reference) ? price - reference : INT_MIN;
    return GetPriceChangeString(change, text, mode);
}

int CStockAttr::GetPriceChangeString(int change, CString& text, int mode) const
{
    if (change == INT_MIN) {
        text = "--";
        return change;
    }
    // A change is written with all decimals of the symbol in every mode; mode 1 drops the sign.
    auto decimals = GetDecimalPt();
    text = FormatPrice(mode == 1 ? std::abs(change) : change, decimals);
    text = WithSign(text, change, mode != 1);
    return change;
}

void CStockAttr::GetEMGStockFormat(int field, double value, CString& format) const
{
    // Gold comes first and has no decimals even for a broken value. Funds show three even for a
    // whole one; for the rest the value decides.
    if (GetSubType() == market::SubTypeGoldSpot)
        format = "%.0f";
    else if (GetSubType() == market::SubTypeOpenEndFund || value != std::floor(value))
        format = "%.3f";
    else
        format = "%.0f";
}

int CStockAttr::GetStockInfoString(int field, CString& text) const
{
    return GetStockInfoString(Info(), field, text);
}

// Number fields return their value as well as the text. Text fields return INT_MIN even when
// filled, so for these the text tells whether there was something: an empty one becomes "--".
int CStockAttr::GetStockInfoString(const market::Symbol& symbol, int field, CString& text)
{
    switch (field) {
    case market::FieldId:
        text = symbol.id;
        break;
    case market::FieldName:
        text = symbol.name;
        break;
    case market::FieldFullName:
        text = symbol.fullName.empty() ? symbol.name : symbol.fullName;
        break;
    case market::FieldShortEnglishName:
        text = symbol.englishShort;
        break;
    case market::FieldFullEnglishName:
        text = symbol.englishFull;
        break;
    case market::FieldShortName:
        text = symbol.name;
        break;
    case market::FieldProduct:
        text = symbol.product;
        break;
    case market::FieldUnderlying:
        text = symbol.spotId;
        break;
    case market::FieldCurrency:
        text = symbol.currency.data();
        break;
    case market::FieldBoard:
        text = symbol.board ? CString(symbol.board) : CString();
        break;
    case market::FieldSymbolType:
        text.Format("%d", symbol.type);
        return symbol.type;
    case market::FieldSubType:
        text.Format("%d", symbol.subType);
        return symbol.subType;
    case market::FieldExchange:
        text.Format("%d", symbol.exchange);
        return symbol.exchange;
    case market::FieldVolumeUnit:
    case market::FieldTradingUnit:
        text.Format("%d", symbol.unitShares);
        return symbol.unitShares;
    case market::FieldTableDecimals:
        text.Format("%d", symbol.decimals);
        return symbol.decimals;
    case market::FieldTableSpreadRule:
        text.Format("%d", symbol.spreadRule);
        return symbol.spreadRule;
    case market::FieldArea:
        text = "A-CN";
        break;
    case market::FieldWarrantKind:
        text = symbol.right ? CString(symbol.right) : CString();
        break;
    default:
        text.Empty();
        break;
    }
    if (text.IsEmpty())
        text = "--";
    return INT_MIN;
}

int CStockAttr::GetFieldString(int field, int value, CString& text) const
{
    if (value == INT_MIN)
        text = "--";
    else if (field == market::FieldChangeRatio)
        text.Format("%.2f%%", value / 100.0);
    else if (field == market::FieldTime)
        text.Format("%02d:%02d:%02d", value / 3600, value / 60 % 60, value % 60);
    else if (field == market::FieldAverageBidSize || field == market::FieldAverageAskSize
        || field == market::FieldAverageTradeSize)
        text.Format("%.2f", value / 100.0);
    else
        text.Format("%d", value);
    return value;
}

int CStaticKey::GetFieldString(const char* id, int field, CString& text)
{
    auto symbols = stock_source::ShareSymbols();
    m_symbol = symbols && id && *id ? symbols->FindPresent(id) : market::NoSymbol;
    // Uses the table just searched instead of Info(), which would ask for the table a second time.
    if (m_symbol != market::NoSymbol)
        return GetStockInfoString(symbols->At(m_symbol), field, text);
    text = "--";
    return INT_MIN;
}

BOOL CStaticKey::GetExtAttrField(const char* id, int kind, const char* key, CString& value)
{
    auto* feed = stock_source::GetFeed();
    // The order matters: BindSymbol sets m_symbol, which the attribute is then looked up by.
    return feed && BindSymbol(id) && ParseAttribute(feed->ExtendedAttribute(m_symbol, kind), key, value);
}
