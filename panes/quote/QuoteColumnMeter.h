#pragma once

#include "platform/text/string.h"

#include <functional>
#include <vector>

// How wide the titles and cells of a quote table have to be, in the pixels of whatever measures their texts.
class QuoteColumnMeter {
public:
    using TextWidth = std::function<int(const CString&)>;
    struct Marks {
        bool hasUpDownSymbol = true; // before changes
        bool hasPriceMarker = true; // behind prices
    };

    QuoteColumnMeter(TextWidth inTextFont, TextWidth inDigitFont, Marks marks);

    int MeasureTitle(int field, const CString& title, bool isSortColumn) const;
    int MeasureCell(int field, const CString& text) const;
    int MeasureText(int field, const CString& text) const; // bare, in the field's font

private:
    TextWidth m_inTextFont;
    TextWidth m_inDigitFont;
    Marks m_marks;
    int m_character;
    int m_digit;
};

// Widens the columns that need it and adds those that are missing. False: all were wide enough.
bool GrowColumnWidths(std::vector<UINT>& widths, const std::vector<UINT>& needed);
