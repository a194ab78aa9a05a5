/*
 * Converts between volumes and pixel rows, linearly or by logarithm, and picks the volumes to
 * label. The constructor fixes the top volume that the conversions and grids share: the largest
 * volume itself on a linear scale, a power of ten of at least 10 on a logarithmic one. The longer
 * grids ask VolumeToY for rows, to drop labels that would crowd one another.
 */
#include "ui/intraday/VolumeScale.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int MostLines = 3;

}

VolumeScale::VolumeScale(const CRect& area, double largest, int rowHeight, Options options)
    : m_top(area.top)
    , m_bottom(std::max<int>(area.top, area.bottom - 1))
    , m_topVolume(largest)
    , m_rowHeight(rowHeight)
    , m_options(options)
{
    if (!options.isLogarithmic)
        return;
    double digits = std::log10(std::max(largest, 10.0));
    double exponent = options.isOverlay ? std::floor(digits) + 1 : std::ceil(digits);
    // Another power of ten where that makes room for the top label.
    if (int room = m_bottom - m_top - rowHeight; !options.isOverlay && room > rowHeight) {
        // With 119 rows and labels of 14, an exponent of 4 stretches to 4.53 and becomes 5, while
        // 3 gives 3.4, rounds down and stays.
        double stretched = (m_bottom - m_top) * exponent / room;
        if (std::round(stretched) > stretched)
            exponent = std::round(stretched);
    }
    m_topVolume = std::pow(10.0, exponent);
}

int VolumeScale::VolumeToY(double volume) const
{
    if (m_topVolume <= 0 || volume <= 0)
        return m_bottom;
    // Volumes below 1 have a negative logarithm; the clamp puts them on the bottom row.
    double share = m_options.isLogarithmic ? std::log10(volume) / std::log10(m_topVolume) : volume / m_topVolume;
    return m_bottom - static_cast<int>((m_bottom - m_top) * std::clamp(share, 0.0, 1.0));
}

double VolumeScale::YToVolume(int y) const
{
    if (y >= m_bottom || m_bottom == m_top)
        return 0;
    double share = 1.0 * (m_bottom - std::max(y, m_top)) / (m_bottom - m_top);
    return m_options.isLogarithmic ? std::pow(m_topVolume, share) : share * m_topVolume;
}

std::vector<double> VolumeScale::CalcGrid() const
{
    if (m_topVolume <= 0)
        return { 0 };
    if (m_options.isOverlay)
        return { m_options.isLogarithmic ? 1.0 : 0.0, m_topVolume };
    return m_options.isLogarithmic ? CalcLogarithmicGrid() : CalcLinearGrid();
}

std::vector<double> VolumeScale::CalcLinearGrid() const
{
    std::vector<double> volumes { 0 };
    int rows = (m_bottom - m_top - m_rowHeight / 2) / (m_rowHeight + 1);
    if (rows <= 0)
        return volumes;
    double step = CalcVolumeStep(m_topVolume);
    while (std::floor(m_topVolume / step) > MostLines)
        step *= 2;
    for (double volume = step; volume <= m_topVolume; volume += step) {
        if (VolumeToY(volumes.back()) - VolumeToY(volume) > m_rowHeight)
            volumes.push_back(volume);
    }
    return volumes;
}

std::vector<double> VolumeScale::CalcLogarithmicGrid() const
{
    // The top is a power of ten here, so rounding just removes the error of the logarithm.
    int exponent = static_cast<int>(std::lround(std::log10(m_topVolume)));
    if (exponent < 2)
        return { 0, m_topVolume };
    std::vector<double> volumes;
    // The stride grows with the exponent: 3 tries the powers 0, 1 and 2, and 7 tries 0, 3 and 6.
    // The top itself follows after the loop.
    for (int power = 0; power < exponent; power += (exponent + 2) / MostLines) {
        double volume = std::pow(10.0, power);
        int y = VolumeToY(volume);
        if (y - m_top > m_rowHeight && (volumes.empty() || VolumeToY(volumes.back()) - y > m_rowHeight))
            volumes.push_back(volume);
    }
    volumes.push_back(m_topVolume);
    return volumes;
}

double CalcVolumeStep(double largest)
{
    double padded = std::floor(largest * 12 / 10), scale = 1;
    while (padded / scale >= 100)
        scale *= 10;
    // The step is the first in the list above a quarter of the leading digits. 4000 is padded to
    // 4800, which leaves 48 at a scale of 100; a quarter is 12, the next step 15, and the result
    // 1500. Zero counts as 6 and gives 2.
    int leading = padded == 0 ? 6 : padded < 5 ? static_cast<int>(padded) + 1 : static_cast<int>(padded / scale);
    for (int step : { 1, 2, 3, 5, 10, 15, 20 }) {
        if (step > leading / 4)
            return step * scale;
    }
    return 25 * scale;
}
