/*
 * Gathers the ids of the Hong Kong pages from two levels of groups of the quote service, and
 * brings a typed page number into the form of those ids.
 */
#include "web/views/TelePages.h"

#include "libs/market/Exchanges.h"
#include "libs/quotes/RwProxy.h"

#include <algorithm>

namespace {

constexpr const char* Suffix = "HK";
constexpr int DigitCount = 4;

}

void TelePages::Load()
{
    m_ids.clear();
    for (auto& top : RwGetSubGroup(market::ExchangeHongKong, "")) {
        if (!top.hasSub)
            continue;
        for (auto& group : RwGetSubGroup(market::ExchangeHongKong, top.id)) {
            for (auto& page : RwGetGroupSymbol(market::ExchangeHongKong, group.id))
                m_ids.insert(page.id);
        }
    }
}

std::optional<CString> ParseTelePage(const CString& text)
{
    auto number = text;
    number.Trim();
    if (int dot = number.ReverseFind('.'); dot >= 0) {
        if (number.Mid(dot + 1).CompareNoCase(Suffix) != 0)
            return {};
        number = number.Left(dot);
    }
    // all_of also holds for no characters, so ".HK" needs the test for empty.
    bool isNumber = !number.IsEmpty() && std::ranges::all_of(number.Std(), [](char c) { return c >= '0' && c <= '9'; });
    if (!isNumber || number.GetLength() > DigitCount)
        return {};
    // At most four digits arrive here, so the count can't be negative: "700" gets one zero and
    // becomes "0700.HK".
    return CString(std::string(static_cast<std::size_t>(DigitCount - number.GetLength()), '0')) + number + "." + Suffix;
}
