/*
 * Defines the chart frequencies, the walk through them in menu order and the questions asked about
 * them. Frequencies travel as plain ints, so the tests take any number and answer false for an
 * unknown one. A walk goes from FreqBegin to FreqEnd over positions, and dereferencing turns each
 * position into a frequency.
 */
#pragma once

#include "platform/text/string.h"

// Chart frequencies. The numbers are stored and sent; their order in menus is that of CFreqIterator.
enum FrequencyType {
    FreqNone = 0,
    FreqTick = 1,
    FreqMin1 = 2,
    FreqMin5 = 3,
    FreqMin10 = 4,
    FreqMin15 = 5,
    FreqMin30 = 6,
    FreqMin60 = 7,
    // Day to month, adjusted day to adjusted month and quarter to year each have to stay
    // consecutive: IsDWM, IsAdjustDWM and IsQHY test only the two ends.
    FreqDay = 8,
    FreqWeek = 9,
    FreqMonth = 10,
    FreqAdjustedDay = 11,
    FreqAdjustedWeek = 12,
    FreqAdjustedMonth = 13,
    FreqQuarter = 14,
    FreqHalfYear = 15,
    FreqYear = 16,
    FreqMin20 = 17,
    FreqMin3 = 18,
    FreqMin45 = 19,
    FreqMin90 = 20,
    FreqMin120 = 21,
    FreqMin180 = 22,
    // Minute frequencies are neither consecutive nor in order of length, so IsMin asks GetMinutes
    // instead of comparing a range.
    FreqMin2 = 23,
    FreqEndMark = 26,
};

class CFreqIterator {
public:
    explicit CFreqIterator(int position)
        : m_position(position)
    {
    }
    FrequencyType operator*() const;
    // There is no bound here; a loop has to stop at FreqEnd.
    CFreqIterator& operator++() { return ++m_position, *this; }
    bool operator!=(const CFreqIterator& other) const { return m_position != other.m_position; }
    int GetPosition() const { return m_position; }

private:
    int m_position;
};

class CFrequencyUtility {
public:
    // Has to equal the number of entries in the menu order; a static_assert holds the two
    // together.
    static constexpr int size = 23;
    // Commands run from here to FirstCommand + size - 1, which is 8604.
    static constexpr UINT FirstCommand = 8582;

    static bool IsValid(int frequency);
    static bool IsTick(int frequency) { return frequency == FreqTick; }
    static bool IsMin(int frequency);
    static int GetMinutes(int frequency); // 0 when it is none of minutes
    // The adjusted ones don't count here; they have their own test.
    static bool IsDWM(int frequency) { return frequency >= FreqDay && frequency <= FreqMonth; }
    static bool IsAdjustDWM(int frequency) { return frequency >= FreqAdjustedDay && frequency <= FreqAdjustedMonth; }
    static bool IsDAdjustD(int frequency) { return frequency == FreqDay || frequency == FreqAdjustedDay; }
    static bool IsWAdjustW(int frequency) { return frequency == FreqWeek || frequency == FreqAdjustedWeek; }
    static bool IsMAdjustM(int frequency) { return frequency == FreqMonth || frequency == FreqAdjustedMonth; }
    static bool IsQHY(int frequency) { return frequency >= FreqQuarter && frequency <= FreqYear; }

    static CString GetKChartString(int frequency);
    static CString GetDlgString(int frequency) { return GetKChartString(frequency); }
    // Menu command and frequency; none: 0.
    static FrequencyType SwitchFrequencyType(UINT command);
    static UINT SwitchKChartPopupID(int frequency);

    static CFreqIterator FreqBegin() { return CFreqIterator(0); }
    // One past the last position: 23, while the last frequency stands at 22.
    static CFreqIterator FreqEnd() { return CFreqIterator(size); }
};
