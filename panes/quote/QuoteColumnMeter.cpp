#include "panes/quote/QuoteColumnMeter.h"

#include "libs/market/FieldSet.h"
#include "ui/grid/FieldRoles.h"

using enum market::Field;

namespace {

constexpr int Margin = 4;

// What a cell holds, and what is drawn beside it.
enum class Shape : std::uint8_t {
    Number,
    Name,
    Text,
    Count,
    SignedCount,
    Change,
    ChangeRatio,
    RatioBar,
    Rate,
    Trend,
    Amount,
    Share,
    Candle,
    Time,
    Date,
    Price,
    Message
};

constexpr FieldTable<Shape> Shapes {
    { Shape::Count,
        { FieldPreviousVolume, FieldInnerVolume, FieldOuterVolume, FieldAfterHoursVolume, Levels(FieldBidVolumes),
            Levels(FieldAskVolumes), FieldOpenInterest, FieldTotalBidVolume, FieldTotalBidOrders, FieldTotalAskVolume,
            FieldTotalAskOrders, FieldLastVolume, FieldVolume, FieldInnerIssues, FieldOuterIssues, FieldUpIssues,
            FieldDownIssues, FieldUnchangedIssues, FieldUpLimitIssues, FieldDownLimitIssues, FieldUpVolume,
            FieldDownVolume, FieldUnchangedVolume, FieldDepthBidVolume, FieldDepthAskVolume, FieldTradedLots,
            FieldTradeCount, FieldBestBidVolume, FieldBestAskVolume, FieldAverageBidSize, FieldAverageAskSize,
            FieldAverageTradeSize, FieldPerShareFigure, FieldEarningsPerShare, FieldMarketValue, FieldExtraVolume1,
            FieldExtraVolume2, FieldExtraVolume3, FieldAverageDailyVolume } },
    { Shape::Text,
        { FieldCurrency, FieldBank, FieldSecondBank, FieldCompanyText, FieldSecondCompanyText, FieldFullName,
            FieldShortEnglishName, FieldFullEnglishName, FieldShortName, FieldWarrantKind, FieldExtraText1,
            FieldExtraText2, FieldExtraText3, FieldExtraText4, FieldCloseDelay } },
    { Shape::Name, { FieldId, FieldName, FieldUnderlying } },
    { Shape::SignedCount, { FieldOpenInterestChange, FieldBasis } },
    { Shape::Change, { FieldChange, FieldUnderlyingChange, FieldOddLotChange } },
    { Shape::ChangeRatio, { FieldChangeRatio, FieldUnderlyingChangeRatio } },
    { Shape::RatioBar, { FieldInnerOuterRatio } },
    { Shape::Rate, { FieldRate, FieldPreviousRate } },
    { Shape::Trend, { FieldTrend } },
    { Shape::Amount, { FieldValue } },
    { Shape::Share, { FieldTurnoverShare } },
    { Shape::Candle, { FieldKBar } },
    { Shape::Time, { FieldTime } },
    { Shape::Date, { FieldTradingDay } },
    { Shape::Price, { FieldPrice, FieldUnderlyingPrice } },
    { Shape::Message, { FieldMessage } },
};

}

QuoteColumnMeter::QuoteColumnMeter(TextWidth inTextFont, TextWidth inDigitFont, Marks marks)
    : m_inTextFont(std::move(inTextFont))
    , m_inDigitFont(std::move(inDigitFont))
    , m_marks(marks)
    , m_character(m_inTextFont("國"))
    , m_digit(m_inDigitFont("8"))
{
}

int QuoteColumnMeter::MeasureTitle(int field, const CString& title, bool isSortColumn) const
{
    auto sortMark = isSortColumn ? m_character : 0;
    if (field == FieldMessage)
        return m_character * 10 + sortMark;
    return m_inTextFont(title) + (field == FieldRho ? m_character * 9 / 8 : m_character * 4 / 5) + sortMark;
}

int QuoteColumnMeter::MeasureText(int field, const CString& text) const
{
    return IsTextQuoteField(field) || field == FieldMessage ? m_inTextFont(text) : m_inDigitFont(text);
}

int QuoteColumnMeter::MeasureCell(int field, const CString& text) const
{
    auto width = MeasureText(field, text);
    switch (Shapes[field]) {
    case Shape::Name:
        // Beside a name stand the badge of the trading state and the mark of an alert.
        return std::min(m_character * 6, width) + 2 * Margin + (field == FieldName ? 2 * m_character : 0);
    case Shape::SignedCount:
        return (std::atof(text) > 0 ? m_inDigitFont("+" + text) : width) + m_digit + Margin;
    case Shape::Count:
    case Shape::Text:
    case Shape::Message:
        return width + m_digit + Margin;
    case Shape::Change:
        return (m_marks.hasUpDownSymbol ? 2 * m_digit : m_digit / 2) + width + m_digit + Margin;
    case Shape::ChangeRatio:
        return width + m_digit * 4 / 5 + Margin;
    case Shape::RatioBar:
        return m_character * 4 + Margin;
    case Shape::Rate:
        return width + m_digit * 5 / 2 + Margin;
    case Shape::Trend:
        return m_digit * 12 + Margin;
    case Shape::Amount:
        return width + m_digit * 3 / 2 + Margin;
    case Shape::Share:
        return m_inDigitFont("000.0000") + Margin;
    case Shape::Candle:
        return m_digit * 9 / 5 + m_character + Margin;
    case Shape::Time:
        return m_inDigitFont("00:00:000") + m_digit / 2 + Margin;
    case Shape::Date:
        return m_inDigitFont("1970/01/010") + Margin;
    case Shape::Price:
        return (m_marks.hasPriceMarker ? m_digit * 3 / 2 : 0) + width + m_digit / 2 + Margin;
    default:
        return width + m_digit / 2 + Margin;
    }
}

bool GrowColumnWidths(std::vector<UINT>& widths, const std::vector<UINT>& needed)
{
    auto before = widths;
    widths.resize(std::max(widths.size(), needed.size()));
    for (std::size_t column = 0; column < needed.size(); ++column)
        widths[column] = std::max(widths[column], needed[column]);
    return widths != before;
}
