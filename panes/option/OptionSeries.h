#pragma once

#include "panes/option/OptionRows.h"

#include <optional>

// A contract with its attributes: V1 year, V2 month, V3 strike, V4 "C" or "P", V5 and V6 the week.
struct OptionContract {
    CString symbol;
    CString attributes;
};

// The contracts of one product, by month and by strike.
class COptionSeries {
public:
    struct Group {
        CString GetText() const; // "2025/01", "2025/01W11" or "23000"

        CString month, week, strike;
        std::vector<OptionRow*> calls, puts;
    };

    void Build(const std::vector<OptionContract>& contracts); // incomplete ones are left out
    void Clear() { *this = {}; }

    const std::vector<Group>& GetMonths() const { return m_months; }
    const std::vector<Group>& GetStrikes() const { return m_strikes; }
    const std::vector<Group>& GetGroups(bool isByMonth) const { return isByMonth ? m_months : m_strikes; }
    int FindGroup(bool isByMonth, const CString& text) const; // -1 when there is none
    int GetDefaultGroup(bool isByMonth) const; // the first standard month, or the first group
    bool Contains(const CString& symbol) const;

    // Both sides show the same strikes, or months; what one of them lacks is a gap.
    OptionPage MakePage(bool isByMonth, int group, bool isAscending) const;

private:
    std::vector<std::unique_ptr<OptionRow>> m_rows;
    std::vector<Group> m_months, m_strikes; // in ascending order
};

CString GetMonthText(const OptionRow& row); // with the week of a weekly series
int CompareStrikes(const CString& a, const CString& b); // by value: below, equal to or above 0
