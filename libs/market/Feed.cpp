/*
 * Finds a stock under the id of its other board, and holds the empty answers of feeds without
 * spread rules or groups.
 */
#include "libs/market/Feed.h"

namespace market {

std::string GetIdOnOtherBoard(std::string_view id)
{
    constexpr std::string_view Listed = ".TW", Emerging = ".TE";
    auto code = id.substr(0, id.rfind('.'));
    // 2330.TW gives 2330.TE and the reverse; any other ending gives an empty id.
    return id.ends_with(Listed)  ? std::string(code).append(Emerging)
        : id.ends_with(Emerging) ? std::string(code).append(Listed)
                                 : std::string();
}

SymbolNo SymbolTable::FindPresent(std::string_view id) const
{
    auto number = Find(id);
    return number == NoSymbol ? Find(GetIdOnOtherBoard(id)) : number;
}

const std::vector<SpreadRule>& Feed::SpreadRules() const
{
    // Static, because the caller receives a reference.
    static const std::vector<SpreadRule> none;
    return none;
}

std::shared_ptr<const std::vector<Group>> Feed::Groups(int) const
{
    static const auto none = std::make_shared<const std::vector<Group>>();
    return none;
}

}
