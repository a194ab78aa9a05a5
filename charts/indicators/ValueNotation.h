#pragma once

#include "charts/indicators/IndicatorSpec.h"
#include "libs/text/Texts.h"

class CStockAttr;

constexpr UINT TextNoValue = texts::NoFigure;

// How the values of one line read for one symbol.
struct ValueNotation {
    enum class Style { Fixed, Trimmed, Abbreviated, Volume, Text };

    Style style = Style::Fixed;
    double factor = 1; // times a value: the number that is shown
    int decimals = 2;
    CString unit;
    bool isCounted = false; // the axis has no steps below 1
    bool isPrice = false; // never shortened to K or M
    bool hidesZero = false;
    const CStockAttr* symbol = nullptr;
    double largest = 0; // in view

    CString Format(double value) const;
    CString FormatLabel(double value, double step) const;
    CString FormatCursor(double value, double step) const; // a digit more than the labels
};

struct NotationContext {
    const CStockAttr* symbol = nullptr;
    double volumeUnit = 1;
    double largest = 0; // magnitude in view
    int column = 0;
};

ValueNotation MakeNotation(ValueFormat format, const NotationContext& context);
