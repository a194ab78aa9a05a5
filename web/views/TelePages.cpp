#include "web/views/TelePages.h"

#include "libs/market/Exchanges.h"
#include "libs/quotes/RwProxy.h"

#include <algorithm>
#include <memory>

namespace {

constexpr const char* Suffix = "HK";
constexpr int DigitCount = 4;

template <class Record> std::vector<Record> TakeOver(Record* records, int count)
{
    std::unique_ptr<Record[]> owned(records);
    return { records, records + (records ? count : 0) };
}

std::vector<GroupInfo> ReadGroups(const char* parent)
{
    GroupInfo* groups = nullptr;
    int count = 0;
    bool isRead = RwGetSubGroup(market::ExchangeHongKong, parent, &groups, &count);
    return TakeOver(groups, isRead ? count : 0);
}

}

void TelePages::Load()
{
    m_ids.clear();
    for (auto& top : ReadGroups("")) {
        if (!top.hasSub)
            continue;
        for (auto& group : ReadGroups(top.id)) {
            RwSymbolInfo* pages = nullptr;
            int count = 0;
            bool isRead = RwGetGroupSymbol(market::ExchangeHongKong, group.id, &pages, &count);
            for (auto& page : TakeOver(pages, isRead ? count : 0))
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
    bool isNumber = !number.IsEmpty() && std::ranges::all_of(number.Std(), [](char c) { return c >= '0' && c <= '9'; });
    if (!isNumber || number.GetLength() > DigitCount)
        return {};
    return CString(std::string(static_cast<std::size_t>(DigitCount - number.GetLength()), '0')) + number + "." + Suffix;
}
