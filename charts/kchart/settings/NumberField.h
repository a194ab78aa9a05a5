#pragma once

#include "charts/indicators/IndicatorSpec.h"
#include "libs/controls/SpinBox.h"

// The edit of one parameter, whose range and decimals may change while its dialog is open.
class CNumberField {
public:
    void Bind(CDataExchange* exchange, int id);
    void Show(const TAParamDef& parameter, int value); // the default in place of a value out of range
    int Read() const { return m_box.GetValue(); }
    // Tells the user the range and ends the exchange, when the value lies outside.
    void Check(CDataExchange* exchange) { CheckFrom(exchange, m_parameter.minimum); }
    void CheckFrom(CDataExchange* exchange, int minimum);

private:
    CQOSpinBox m_box;
    TAParamDef m_parameter;
};
