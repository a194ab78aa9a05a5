/*
 * Works out the widths of titles and cells from two functions that measure a text in the text font
 * or the digit font. One wide character and one digit, measured once at construction, are the
 * units for padding and marks, so a meter is good only for the fonts it was built with.
 * GrowColumnWidths then merges such widths into stored ones and never narrows a column.
 */
#include "panes/quote/QuoteColumnMeter.h"

#include "ui/grid/FieldRoles.h"

using enum market::Field;

namespace {

constexpr int Margin = 4;

}

// The members are initialized in the order of their declaration, so the two functions must stay
// declared before the units that are measured with them.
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
    // The message column is sized by characters, not by its title, so callers may pass an empty
    // one.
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
    // With a character of 16, a FieldName text 160 wide that doesn't end in a digit is cut to 96,
    // then gets 8 for the margins and 32 for the marks: 136.
    switch (GetFieldTraits(field).face) {
    case FieldFace::Name:
        // Contracts and warrants are told apart by the number at the end of their names.
        if (text.IsEmpty() || !std::isdigit(static_cast<unsigned char>(text.Std().back())))
            width = std::min(m_character * 6, width);
        // Beside a name stand the badge of the trading state and the mark of an alert.
        return width + 2 * Margin + (field == FieldName ? 2 * m_character : 0);
    case FieldFace::SignedCount:
        // Positive counts are measured with a plus sign in front.
        return (std::atof(text) > 0 ? m_inDigitFont("+" + text) : width) + m_digit + Margin;
    case FieldFace::Count:
    case FieldFace::Text:
    case FieldFace::Message:
        return width + m_digit + Margin;
    case FieldFace::Change:
        return (m_marks.hasUpDownSymbol ? 2 * m_digit : m_digit / 2) + width + m_digit + Margin;
    case FieldFace::ChangeRatio:
        return width + m_digit * 4 / 5 + Margin;
    case FieldFace::RatioBar:
        return m_character * 4 + Margin;
    case FieldFace::Rate:
        return width + m_digit * 5 / 2 + Margin;
    case FieldFace::TrendMarks:
        return m_digit * 12 + Margin;
    case FieldFace::Amount:
        return width + m_digit * 3 / 2 + Margin;
    case FieldFace::Share:
        // Measured from a sample, like times and dates, so the column keeps its width whatever the
        // cell says.
        return m_inDigitFont("000.0000") + Margin;
    case FieldFace::Candle:
        return m_digit * 9 / 5 + m_character + Margin;
    case FieldFace::Time:
        return m_inDigitFont("00:00:000") + m_digit / 2 + Margin;
    case FieldFace::Date:
        return m_inDigitFont("1970/01/010") + Margin;
    case FieldFace::TradePrice:
        return (m_marks.hasPriceMarker ? m_digit * 3 / 2 : 0) + width + m_digit / 2 + Margin;
    default:
        return width + m_digit / 2 + Margin;
    }
}

bool GrowColumnWidths(std::vector<UINT>& widths, const std::vector<UINT>& needed)
{
    auto before = widths;
    // New columns start at 0 and take the needed width: {50, 80} with {60, 70, 40} becomes {60,
    // 80, 40}. Stored columns beyond the needed ones stay as they are.
    widths.resize(std::max(widths.size(), needed.size()));
    for (std::size_t column = 0; column < needed.size(); ++column)
        widths[column] = std::max(widths[column], needed[column]);
    return widths != before;
}
