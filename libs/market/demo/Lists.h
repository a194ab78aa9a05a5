#pragma once

#include "libs/market/demo/World.h"
#include "libs/market/SymbolTypes.h"

#include <functional>

// Lists of symbol ids and texts for the tables beside the quotes.
namespace market {

std::string Join(const std::vector<std::string>& texts); // with commas
std::string Decimal(double value, int digits = 2);
std::string PriceText(const Symbol&, int32_t price);

inline bool IsCompany(const Symbol& symbol)
{
    return symbol.type == TypeStock && symbol.subType == 0;
}

// Ids of the symbols that a test accepts, the most traded first.
std::vector<std::string> FindSymbols(const World&, const std::function<bool(const Symbol&)>& test, size_t limit = 60);
std::vector<std::string> FindLargestCompanies(const World&); // the fifty of the greatest market value
std::vector<std::string> Constituents(const World&, const Symbol& index);
std::string IndexOf(const World&, const Symbol&); // that people compare the symbol with
std::vector<std::string> RelatedFutures(const World&, const Symbol&);

}
