#include "util/KeyBoardMap.h"

#include "util/Values.h"

namespace {

struct Code {
    int number;
    int index;
};

constexpr Code ChartCodes[]
    = { { 0, 0 }, { 1, 1 }, { 5, 5 }, { 9, 6 }, { 7, 7 }, { 8, 8 }, { 84, 9 }, { 83, 10 }, { 85, 11 }, { 82, 12 },
          { 81, 13 }, { 80, 14 }, { 79, 15 }, { 78, 16 }, { 77, 17 }, { 76, 18 }, { 75, 19 }, { 74, 20 }, { 73, 21 },
          { 71, 22 }, { 72, 23 }, { 86, 24 }, { 87, 25 }, { 88, 26 }, { 89, 27 }, { 90, 28 }, { 91, 31 } };
constexpr Code AsteriskChartCodes[] = { { 2, 2 }, { 3, 3 }, { 4, 4 } };
constexpr Code SlashChartCodes[] = { { 28, 2 }, { 32, 3 }, { 27, 4 }, { 23, 29 }, { 26, 30 } };
constexpr Code SingleTickCodes[]
    = { { 78, 49 }, { 80, 36 }, { 81, 37 }, { 79, 79 }, { 71, 71 }, { 98, 50 }, { 99, 99 }, { 999, 999 } };

constexpr const char* AlertReportCode = "*34";
constexpr int AlertReportFeature = 14;

CString Spell(char prefix, int number)
{
    return CString(FormatText("%c%02d", prefix, number));
}

template <class Codes> void Add(std::map<CString, int>& indices, char prefix, const Codes& codes)
{
    for (auto [number, index] : codes)
        indices[Spell(prefix, number)] = index;
}

}

void CKeyBoardMap::Reset(int kind, int style)
{
    m_indices.clear();
    switch (kind) {
    case PageView:
        AddRun('*', 21, 34, 0);
        m_indices["*36"] = 15;
        break;
    case MainFrame:
        m_indices = { { "*1", 0 }, { "*2", 1 }, { "*3", 2 }, { "*4", 3 } };
        break;
    case KChartPane:
        AddChartCodes(style);
        break;
    case TickPane:
        AddTickCodes(style == AsteriskCodes ? '*' : '/');
        break;
    case BidAskPane:
        m_indices = { { "*71", 0 }, { "*79", 1 } };
        break;
    case TypedText:
        m_indices = { { "98", 0 }, { "89", 1 } };
        break;
    default:
        break;
    }
}

void CKeyBoardMap::AddRun(char prefix, int firstNumber, int lastNumber, int firstIndex)
{
    for (int number = firstNumber; number <= lastNumber; ++number)
        m_indices[Spell(prefix, number)] = firstIndex + number - firstNumber;
}

void CKeyBoardMap::AddChartCodes(int style)
{
    if (style == AsteriskCodes) {
        Add(m_indices, '*', ChartCodes);
        Add(m_indices, '*', AsteriskChartCodes);
    } else if (style == SlashCodes) {
        Add(m_indices, '/', ChartCodes);
        Add(m_indices, '/', SlashChartCodes);
    }
}

void CKeyBoardMap::AddTickCodes(char prefix)
{
    AddRun(prefix, 41, 70, 1);
    AddRun(prefix, 72, 76, 31);
    AddRun(prefix, 82, 87, 39);
    Add(m_indices, prefix, SingleTickCodes);
}

bool CKeyBoardMap::Lookup(const CString& code, int& index) const
{
    auto found = m_indices.find(code);
    if (found == m_indices.end() || (code == AlertReportCode && !IsFeatureAvailable(AlertReportFeature)))
        return false;
    index = found->second;
    return true;
}

bool CKeyBoardMap::TranslateCode(const CString& code, CString& result) const
{
    auto found = m_indices.find(code);
    int index = found == m_indices.end() ? -1 : found->second;
    result = index == 0 ? "981" : index == 1 ? "891" : "";
    return index >= 0;
}
