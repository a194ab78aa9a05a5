#include "panes/sector/SectorMembers.h"

#include "libs/market/Quote.h"
#include "libs/market/SymbolTypes.h"
#include "libs/RwProxy/RwProxy.h"

namespace {

constexpr double MoneyOfIndexUnit = 10000;

}

std::vector<CString> ReadMembers(CStockKey& industry, int item)
{
    std::vector<CString> members;
    industry.UpdateDBData(item);
    auto* row = industry.GetDBItemStringArrayAt(item, 0);
    if (!row || row->IsEmpty())
        return members;
    RwBaseAttr* found = nullptr;
    int count = 0;
    if (!RwGetBaseAttrs((*row)[0], &found, &count))
        return members;
    std::unique_ptr<RwBaseAttr[]> owner(found);
    for (int i = 0; i < count; ++i) {
        if (found[i].id[0])
            members.emplace_back(found[i].id);
    }
    return members;
}

CString JoinSymbols(const std::vector<CString>& symbols)
{
    CString text;
    for (auto& symbol : symbols)
        text += text.IsEmpty() ? symbol : "," + symbol;
    return text;
}

std::optional<double> ReadTurnover(CStockKey& key, CStockKey& marketIndex)
{
    if (market::IsExchangeIndex(key.GetSymbolType())) {
        int volume = key.GetField(market::FieldVolume);
        return volume > 0 ? std::optional<double>(volume) : std::nullopt;
    }
    double money = key.GetStockValue();
    if (money <= 0)
        return {};
    if (key.GetSymbolType() != market::TypeGeneralStock)
        return money / MoneyOfIndexUnit;
    int unit = marketIndex.GetField(market::FieldVolumeUnit);
    return money / std::max(unit, 1);
}

std::optional<double> ReadUsualShare(CStockKey& key)
{
    CString text;
    double fraction = key.GetDoubleFieldString(market::FieldAverageTurnoverShare, text);
    return fraction == market::NoNumber ? std::nullopt : std::optional(fraction * 100);
}
