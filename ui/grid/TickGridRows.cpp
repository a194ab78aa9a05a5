#include "ui/grid/TickGridRows.h"

#include "libs/market/Fields.h"
#include "libs/market/Types.h"
#include "ui/quote/QuoteDataItem.h"
#include "util/TextLists.h"

#include <cmath>
#include <numeric>

namespace {

// Large volumes and amounts are shortened: "1.25億" is more than "9800萬".
double ParseShownNumber(const CString& text)
{
    constexpr std::pair<const char*, double> units[] = { { "萬", 1e4 }, { "万", 1e4 }, { "億", 1e8 }, { "亿", 1e8 } };
    for (auto [sign, factor] : units) {
        if (text.Find(sign) >= 0)
            return std::atof(text) * factor;
    }
    return std::atof(text);
}

}

TickGridSort TickGridSort::AfterClickOn(int clicked) const
{
    if (clicked != column || mark == SortMarkNone)
        return { clicked, SortMarkDescending };
    return { clicked, mark == SortMarkDescending ? SortMarkAscending : SortMarkNone };
}

void TickGridRows::SetSymbols(const std::vector<CString>& symbols)
{
    m_symbols = symbols;
    m_order.resize(symbols.size());
    std::iota(m_order.begin(), m_order.end(), 0);
}

void TickGridRows::Sort(std::vector<Cell> cells, int mark, bool isText)
{
    std::sort(m_order.begin(), m_order.end());
    if (mark == SortMarkNone || std::ssize(cells) != GetCount())
        return;
    auto isBefore = [&](int left, int right) {
        auto& a = cells[left];
        auto& b = cells[right];
        if (isText)
            return mark == SortMarkDescending ? b.text < a.text : a.text < b.text;
        return mark == SortMarkDescending ? b.value < a.value : a.value < b.value;
    };
    std::stable_sort(m_order.begin(), m_order.end(), isBefore);
}

bool TickGridRows::ApplyOrder(const CString& symbols)
{
    std::vector<int> order;
    for (auto& symbol : SplitText(symbols, ',')) {
        auto found = std::find(m_symbols.begin(), m_symbols.end(), symbol);
        if (found == m_symbols.end())
            return false;
        order.push_back(static_cast<int>(found - m_symbols.begin()));
    }
    auto sorted = order;
    std::sort(sorted.begin(), sorted.end());
    if (std::ssize(order) != GetCount() || std::adjacent_find(sorted.begin(), sorted.end()) != sorted.end())
        return false;
    m_order = std::move(order);
    return true;
}

CString TickGridRows::GetOrder() const
{
    CString text;
    for (auto index : m_order)
        text += (text.IsEmpty() ? "" : ",") + GetSymbol(index);
    return text;
}

int TickGridRows::GetIndex(int position) const
{
    return position >= 0 && position < GetCount() ? m_order[position] : -1;
}

int TickGridRows::GetPosition(int index) const
{
    auto found = std::find(m_order.begin(), m_order.end(), index);
    return found == m_order.end() ? -1 : static_cast<int>(found - m_order.begin());
}

TickGridRows::Cell GetSortCell(const CQuoteDataItem* item)
{
    if (!item || item->text.IsEmpty() || item->text == "--")
        return {};
    if (item->fieldId == market::FieldTime || item->fieldId == market::FieldTradingDay)
        return { static_cast<double>(item->value), item->text };
    auto number = ParseShownNumber(item->text);
    if (item->value == INT_MIN)
        return { number, item->text }; // a turnover has no more than its text
    if (number == 0 && std::abs(item->value) == market::MarketPrice)
        number = item->value; // an order at the market outbids every price
    return { item->value < 0 ? -std::abs(number) : number, item->text };
}
