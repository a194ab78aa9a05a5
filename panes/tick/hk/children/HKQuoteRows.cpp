/*
 * Builds the figures of a stock quote from a table that names a field for each row and, where the
 * field's own text won't do, a function that makes the text. ReadHKQuoteRows walks the table from
 * top to bottom, and GetHKQuoteLabel finds a label by the row's place in it, so table and label
 * texts must keep the same order. The averages are computed from stored daily closes and, where
 * these lack the current day, from the latest price.
 */
#include "panes/tick/hk/children/HKQuoteRows.h"

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "ui/table/ValueCell.h"
#include "util/NumberTexts.h"

#include <cmath>
#include <numeric>

using namespace market;

namespace {

constexpr UINT FirstLabelId = 42101, PerLotTextId = 42151;
constexpr const char* Missing = "--";

// Zero and INT_MIN both count as missing; a caller then falls back on another field, shows dashes
// or leaves the part out.
bool HasValue(int value)
{
    return value != 0 && value != INT_MIN;
}

CString ReadText(CStockKey& key, int field)
{
    CString text;
    key.GetFieldString(field, text);
    return text;
}

CString ThreeDecimals(double value)
{
    return FormatText("%.3f", value);
}

CString ReadVolume(CStockKey& key)
{
    return QuoteVolumeCell(key, FieldVolume).text;
}

CString ReadTurnover(CStockKey& key)
{
    CString text = Missing;
    if (double value = key.GetStockValue(); value > 0)
        FormatNumberWithUnit(value, text);
    return text;
}

CString ReadTradeCount(CStockKey& key)
{
    int count = key.GetTickCurrentIndex(SetTrades);
    return count < 0 ? CString(Missing) : CString(std::to_string(count));
}

// Told in hundreds of millions.
CString ReadMarketValue(CStockKey& key)
{
    constexpr int TenThousands = 10000;
    CString text;
    double value = key.GetDoubleFieldString(FieldMarketValue, text);
    if (value == NoNumber)
        return Missing;
    // Below one hundred million the value is told in ten thousands, so 0.05 becomes 500.0.
    return value < 1 ? FormatText("%.1f", value * TenThousands) + GetString(texts::TenThousand)
                     : text + GetString(texts::HundredMillion);
}

CString ReadLatestDividend(CStockKey& key)
{
    CString dividend, date;
    key.GetServerStockInfoString(FieldDividendText, dividend);
    key.GetServerStockInfoString(FieldDividendDate, date);
    // Amount and date are shown only together; if either is missing, the row has dashes.
    return dividend.IsEmpty() || date.IsEmpty() || dividend == Missing || date == Missing ? CString(Missing)
                                                                                          : dividend + " " + date;
}

CString ReadTradingUnit(CStockKey& key)
{
    return ReadText(key, FieldTradingUnit) + GetString(PerLotTextId);
}

CString ReadCurrency(CStockKey& key)
{
    CString currency;
    key.GetCurrency(currency);
    return currency;
}

CString ReadPriceEarnings(CStockKey& key)
{
    // Without a latest price the ratio is taken from the reference price.
    int field = HasValue(key.GetField(FieldPrice)) ? FieldPrice : FieldReference;
    CString rounded; // to cents, of which a cheap stock earns few
    double price = std::atof(ReadText(key, field)), earnings = key.GetDoubleFieldString(FieldEarningsPerShare, rounded);
    // The division uses the number, not its rounded text: a price of 0.28 over earnings of 0.014
    // gives 20.000, where 0.01 would give 28.000. Negative earnings give a negative ratio.
    return price != 0 && earnings != 0 && earnings != NoNumber ? ThreeDecimals(price / earnings) : CString(Missing);
}

CString ReadPriceSteps(CStockKey& key)
{
    auto step = [&](int field) {
        int price = key.GetField(field);
        // The spread is in the integer units of the price, so 50 with three decimals is 0.050. A
        // negative number of decimals is taken as zero.
        return HasValue(price) ? ThreeDecimals(key.FindSpread(price) / std::pow(10, std::max(key.GetDecimalPt(), 0)))
                               : CString(Missing);
    };
    return step(FieldBid) + "/" + step(FieldAsk);
}

CString ReadAverage(CStockKey& key, int days)
{
    std::vector<double> closes;
    for (int day = 0; day < std::min(key.GetDBItemCount(ItemDailyCloses), days); ++day) {
        // Rows that are null or empty are skipped, which can leave too few closes for an average.
        auto* row = key.GetDBItemStringArrayAt(ItemDailyCloses, day);
        if (row && row->GetSize() > 0)
            closes.push_back(std::atof(row->GetAt(0)));
    }
    int closesDate = key.GetDBDataDate(ItemDailyCloses);
    // When the closes carry the date of the trading day, the newest is already today's, and adding
    // the latest price would count the day twice. If either date is unknown, today is left out
    // too.
    bool isTodayMissing = closesDate > 0 && key.GetTradingDate() > 0 && key.GetTradingDate() != closesDate;
    std::optional<double> today;
    if (isTodayMissing && HasValue(key.GetField(FieldPrice)))
        today = std::atof(ReadText(key, FieldPrice));
    auto average = GetAverageClose(today, closes, days);
    return average ? ThreeDecimals(*average) : CString(Missing);
}

// A row without a function takes text and value from its field. One with a function keeps INT_MIN
// as its value, except for the averages.
struct RowKind {
    int field; // its text, unless that is computed
    CString (*read)(CStockKey& key) = nullptr;
};

// The two averages name FieldPrice, by which ReadHKQuoteRows knows to give them a value for the
// color: 12.346 with two decimals becomes 1235.
constexpr RowKind HKRows[] = {
    { FieldPrice },
    { FieldChange },
    { FieldChangeRatio },
    { FieldOpen },
    { FieldHigh },
    { FieldLow },
    { FieldReference },
    { FieldVolume, ReadVolume },
    { FieldValue, ReadTurnover },
    { 0, ReadTradeCount },
    { FieldAverage },
    { FieldPrice, [](CStockKey& key) { return ReadAverage(key, 10); } },
    { FieldPrice, [](CStockKey& key) { return ReadAverage(key, 20); } },
    { FieldMarketValue, ReadMarketValue },
    { FieldNetValuePerShare },
    { FieldDividend },
    { FieldEarningsPerShare },
    { 0, ReadPriceEarnings },
    { FieldDividendText, ReadLatestDividend },
    { FieldTradingUnit, ReadTradingUnit },
    { FieldCurrency, ReadCurrency },
    { 0, ReadPriceSteps },
};

}

std::vector<HKQuoteRow> ReadHKQuoteRows(CStockKey& key)
{
    constexpr int WithoutSign = 1; // an arrow shows it
    std::vector<HKQuoteRow> rows;
    for (auto& kind : HKRows) {
        HKQuoteRow row { kind.field };
        if (kind.read)
            row.text = kind.read(key);
        else
            row.value = key.GetFieldString(kind.field, row.text, kind.field == FieldChange ? WithoutSign : 0);
        // This has to come before the averages get their value: they still hold INT_MIN here, so
        // only the latest price gets the mark.
        if (kind.field == FieldPrice && HasValue(row.value))
            row.text += GetPriceAgeMark(key);
        // An average is colored like a price, against the last close.
        if (kind.field == FieldPrice && kind.read && row.text != Missing)
            row.value
                = static_cast<int>(std::lround(std::atof(row.text) * std::pow(10, std::max(key.GetDecimalPt(), 0))));
        rows.push_back(std::move(row));
    }
    return rows;
}

CString GetHKQuoteLabel(int row)
{
    // The ids follow each other, so row 3 has the label 42104.
    return GetString(FirstLabelId + static_cast<UINT>(row));
}

std::optional<double> GetAverageClose(std::optional<double> today, const std::vector<double>& closes, int days)
{
    // Today's price takes the place of one close: an average over 3 days with 12 today and closes
    // of 11 and 10 is 33 / 3 = 11. With too few closes there is no average, rather than one over a
    // shorter time.
    int past = days - (today ? 1 : 0);
    if (days <= 0 || std::ssize(closes) < past)
        return {};
    return std::accumulate(closes.begin(), closes.begin() + past, today.value_or(0)) / days;
}
