/*
 * Show keeps the parameter whose maximum and decimals the checks use later, so it must come before
 * Check and CheckFrom.
 */
#include "charts/kchart/settings/NumberField.h"

void CNumberField::Bind(CDataExchange* exchange, int id)
{
    DDX_Control(exchange, id, m_box);
    m_box.TakeArrows();
}

void CNumberField::Show(const TAParamDef& parameter, int value)
{
    m_parameter = parameter;
    m_box.SetRange(parameter.minimum, parameter.maximum);
    m_box.SetDP(parameter.decimals);
    // For a range of 1 to 99 with default 5, a value of 120 shows as 5.
    m_box.SetValue(value >= parameter.minimum && value <= parameter.maximum ? value : parameter.value);
}

void CNumberField::CheckFrom(CDataExchange* exchange, int minimum)
{
    DDV_MinMaxSpinBox(exchange, m_box.GetDlgCtrlID(), m_box, minimum, m_parameter.maximum, m_parameter.decimals);
}
