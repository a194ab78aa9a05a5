/*
 * Translates between a chart frequency, its place in the menus, its menu command and its name. The
 * place in MenuOrder links them: PositionOf finds it for a frequency, and names and commands are
 * numbered upward from their first id in the same order. Five minutes, stored as 3, stands at
 * place 4 and so has name 41006 and command 8586.
 */
#include "libs/quotes/Frequency.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr UINT FirstNameId = 41002;

// The order is tied to the string ids and the menu commands, so an insertion in the middle shifts
// the name and command of every later entry.
constexpr FrequencyType MenuOrder[] = { FreqTick, FreqMin1, FreqMin2, FreqMin3, FreqMin5, FreqMin10, FreqMin15,
    FreqMin20, FreqMin30, FreqMin45, FreqMin60, FreqMin90, FreqMin120, FreqMin180, FreqDay, FreqWeek, FreqMonth,
    FreqAdjustedDay, FreqAdjustedWeek, FreqAdjustedMonth, FreqQuarter, FreqHalfYear, FreqYear };
// The iterator and the command range trust size as the bound of this array.
static_assert(std::size(MenuOrder) == CFrequencyUtility::size);

int PositionOf(int frequency)
{
    auto* found = std::ranges::find(MenuOrder, frequency, [](FrequencyType known) { return static_cast<int>(known); });
    return found == std::end(MenuOrder) ? -1 : static_cast<int>(found - MenuOrder);
}

}

FrequencyType CFreqIterator::operator*() const
{
    // The end position and any other outside the array give FreqEndMark instead of reading beyond
    // it.
    return m_position >= 0 && m_position < CFrequencyUtility::size ? MenuOrder[m_position] : FreqEndMark;
}

bool CFrequencyUtility::IsValid(int frequency)
{
    // FreqNone and FreqEndMark aren't in the menu order and so aren't valid.
    return PositionOf(frequency) >= 0;
}

int CFrequencyUtility::GetMinutes(int frequency)
{
    switch (frequency) {
    case FreqMin1:
        return 1;
    case FreqMin2:
        return 2;
    case FreqMin3:
        return 3;
    case FreqMin5:
        return 5;
    case FreqMin10:
        return 10;
    case FreqMin15:
        return 15;
    case FreqMin20:
        return 20;
    case FreqMin30:
        return 30;
    case FreqMin45:
        return 45;
    case FreqMin60:
        return 60;
    case FreqMin90:
        return 90;
    case FreqMin120:
        return 120;
    case FreqMin180:
        return 180;
    default:
        return 0;
    }
}

bool CFrequencyUtility::IsMin(int frequency)
{
    return GetMinutes(frequency) > 0;
}

CString CFrequencyUtility::GetKChartString(int frequency)
{
    CString name;
    // An unknown frequency leaves the name empty.
    if (auto position = PositionOf(frequency); position >= 0)
        name.LoadString(FirstNameId + static_cast<UINT>(position));
    return name;
}

FrequencyType CFrequencyUtility::SwitchFrequencyType(UINT command)
{
    // The lower bound is tested first, since the unsigned difference would wrap for smaller
    // commands. 8582 gives FreqTick and 8604, the last one, FreqYear.
    return command >= FirstCommand && command < FirstCommand + size ? MenuOrder[command - FirstCommand] : FreqNone;
}

UINT CFrequencyUtility::SwitchKChartPopupID(int frequency)
{
    auto position = PositionOf(frequency);
    return position >= 0 ? FirstCommand + static_cast<UINT>(position) : 0;
}
