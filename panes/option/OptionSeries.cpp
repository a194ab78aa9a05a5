/*
 * Turns the contracts of a product into rows and sorts each row into two sets of groups, by month
 * and by strike. Build has to run first; the groups then hold plain pointers to rows that m_rows
 * owns, so another Build or Clear invalidates them and the pages made from them. MakePage takes
 * one group and pairs its calls and puts line by line, filling the holes with rows of its own.
 */
#include "panes/option/OptionSeries.h"

#include "libs/quotes/ExtAttr.h"

#include <map>

namespace {

constexpr int LongestMonth = 10;

// Gives null when one of V1 to V4 is missing or empty, and Build then skips the contract.
std::unique_ptr<OptionRow> ReadRow(const OptionContract& contract)
{
    CString year, month, strike, right;
    auto read = [&](const char* key, CString& value) {
        return ParseAttribute(contract.attributes.Std(), key, value) && !value.IsEmpty();
    };
    if (!read("V1", year) || !read("V2", month) || !read("V3", strike) || !read("V4", right))
        return nullptr;

    auto row = std::make_unique<OptionRow>();
    row->symbol = contract.symbol;
    // Year "2025" and month "01" give "2025/01". The month stays text and is compared as text, so
    // it relies on a leading zero: "2025/2" would come after "2025/10".
    row->month = (FormatText("%d/", std::atoi(year)) + month).Left(LongestMonth);
    auto series = ParseOptionSeries(contract.attributes.Std());
    row->week = series.IsEmpty() ? CString(MonthlySeries) : series;
    row->strike = strike;
    // Whatever is not "C" counts as a put.
    row->isCall = right.CompareNoCase("C") == 0;
    return row;
}

// The week is part of the key, so "2025/01W1" comes before the standard "2025/01W6", and both
// before "2025/02W1".
int CompareMonths(const OptionRow& a, const OptionRow& b)
{
    return (a.month + a.week).CompareNoCase(b.month + b.week);
}

int CompareRowStrikes(const OptionRow& a, const OptionRow& b)
{
    return CompareStrikes(a.strike, b.strike);
}

using RowOrder = int (*)(const OptionRow&, const OptionRow&);

// Keeps the groups in ascending order. A group is compared by its first row and so must not stay
// empty; a new one gets its row at once.
void AddToGroup(std::vector<COptionSeries::Group>& groups, OptionRow& row, RowOrder compare)
{
    auto firstOf = [](const COptionSeries::Group& group) -> const OptionRow& {
        return *(group.calls.empty() ? group.puts : group.calls).front();
    };
    // The projection turns each group into its comparison with the row, and the search finds the
    // first that is not below 0. With groups 22900 and 23100, strike 23000 gives -1 and 1, so the
    // new group goes in before 23100.
    auto place = std::ranges::lower_bound(groups, 0, {}, [&](auto& group) { return compare(firstOf(group), row); });
    if (place == groups.end() || compare(firstOf(*place), row) != 0)
        place = groups.insert(place, COptionSeries::Group());
    (row.isCall ? place->calls : place->puts).push_back(&row);
}

}

CString GetMonthText(const OptionRow& row)
{
    return row.week.CompareNoCase(MonthlySeries) == 0 ? row.month : row.month + row.week;
}

// Strikes are compared as numbers, so "23000" equals "23000.0" and "9900" is below "23000". Text
// that is no number counts as 0.
int CompareStrikes(const CString& a, const CString& b)
{
    auto left = std::atof(a), right = std::atof(b);
    return left < right ? -1 : left > right;
}

CString COptionSeries::Group::GetText() const
{
    // Build gives a month to the groups by month alone, so an empty one marks a group by strike.
    if (month.IsEmpty())
        return strike;
    return week.CompareNoCase(MonthlySeries) == 0 ? month : month + week;
}

void COptionSeries::Build(const std::vector<OptionContract>& contracts)
{
    Clear();
    for (int index = 0; auto& contract : contracts) {
        if (auto row = ReadRow(contract)) {
            row->index = index;
            AddToGroup(m_months, *row, CompareMonths);
            AddToGroup(m_strikes, *row, CompareRowStrikes);
            m_rows.push_back(std::move(row));
        }
        // Skipped contracts count too, because the index is the place in the list: if the second
        // of three is incomplete, the rows get 0 and 2.
        ++index;
    }
    for (auto& group : m_months) {
        auto& first = *(group.calls.empty() ? group.puts : group.calls).front();
        group.month = first.month;
        group.week = first.week;
    }
    for (auto& group : m_strikes)
        group.strike = (group.calls.empty() ? group.puts : group.calls).front()->strike;
}

int COptionSeries::FindGroup(bool isByMonth, const CString& text) const
{
    auto& groups = GetGroups(isByMonth);
    auto found = std::ranges::find_if(groups, [&](auto& group) { return group.GetText().CompareNoCase(text) == 0; });
    return found == groups.end() ? -1 : static_cast<int>(found - groups.begin());
}

int COptionSeries::GetDefaultGroup(bool isByMonth) const
{
    if (!isByMonth)
        return m_strikes.empty() ? -1 : 0;
    // Weekly series can come first: with "2025/01W1" before "2025/01" the answer is 1.
    auto standard
        = std::ranges::find_if(m_months, [](auto& group) { return group.week.CompareNoCase(MonthlySeries) == 0; });
    if (standard != m_months.end())
        return static_cast<int>(standard - m_months.begin());
    return m_months.empty() ? -1 : 0;
}

bool COptionSeries::Contains(const CString& symbol) const
{
    return std::ranges::any_of(m_rows, [&](auto& row) { return row->symbol.CompareNoCase(symbol) == 0; });
}

OptionPage COptionSeries::MakePage(bool isByMonth, int group, bool isAscending) const
{
    OptionPage page;
    auto& groups = GetGroups(isByMonth);
    // Also catches the -1 that FindGroup and GetDefaultGroup return for no group.
    if (group < 0 || group >= std::ssize(groups))
        return page;
    auto& source = groups[group];
    page.title = source.GetText();

    // Months always ascend.
    RowOrder compare = isByMonth ? CompareRowStrikes : CompareMonths;
    bool isDescending = isByMonth && !isAscending;
    auto isBefore = [&](const OptionRow* a, const OptionRow* b) {
        return isDescending ? compare(*a, *b) > 0 : compare(*a, *b) < 0;
    };
    // One entry per strike or month, holding its call and its put. Calls at 22900 and 23000 with
    // puts at 23000 and 23100 make three lines, with a gap for the put at 22900 and for the call
    // at 23100. If a side has two rows with equal keys, the later one replaces the earlier.
    std::map<const OptionRow*, std::pair<OptionRow*, OptionRow*>, decltype(isBefore)> lines(isBefore);
    for (auto* row : source.calls)
        lines.try_emplace(row).first->second.first = row;
    for (auto* row : source.puts)
        lines.try_emplace(row).first->second.second = row;
    for (auto& [row, sides] : lines) {
        auto [call, put] = sides;
        for (auto** side : { &call, &put }) {
            if (*side)
                continue;
            // The gap keeps index NoContract and an empty symbol. Being allocated singly, it stays
            // in place when the vector grows or the page is moved.
            auto& gap = page.gaps.emplace_back(std::make_unique<OptionRow>());
            gap->month = row->month;
            gap->week = row->week;
            gap->strike = row->strike;
            gap->isCall = side == &call;
            *side = gap.get();
        }
        page.calls.push_back(call);
        page.puts.push_back(put);
    }
    return page;
}
