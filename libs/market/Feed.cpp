#include "libs/market/Feed.h"

namespace market {

SymbolNo SymbolTable::FindPresent(std::string_view id) const
{
    constexpr std::string_view Boards[] = { ".TW", ".TE" };
    auto number = Find(id);
    for (int i = 0; i < 2 && number == NoSymbol; ++i) {
        if (id.ends_with(Boards[i]))
            number = Find(std::string(id.substr(0, id.size() - Boards[i].size())).append(Boards[1 - i]));
    }
    return number;
}

}
