/*
 * Sets up the offset and factor by which values become pixel rows, and turns rows back into
 * values.
 */
#include "charts/engine/ValueScale.h"

ValueScale::ValueScale(ValueRange range, int top, int bottom, bool isLogarithmic)
    : m_range(range)
    , m_top(top)
    , m_bottom(bottom)
    , m_isLogarithmic(isLogarithmic && range.min > 0)
    , m_origin((top + bottom) / 2.0)
{
    if (range.max <= range.min)
        return;
    // With this half pixel, the floor in ToY rounds to the nearest row.
    m_origin = top + 0.5;
    m_high = Map(range.max);
    m_factor = (bottom - top) / (m_high - Map(range.min));
}

double ValueScale::ToValue(int y) const
{
    if (m_factor == 0)
        return m_range.IsEmpty() ? 0 : m_range.max;
    double mapped = m_high - (y - m_top) / m_factor;
    return m_isLogarithmic ? std::exp(mapped) : mapped;
}
