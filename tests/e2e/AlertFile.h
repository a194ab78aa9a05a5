#pragma once

#include "tests/e2e/harness/Terminal.h"

#include <filesystem>
#include <fstream>

// A price of at least that, from a trading date on.
struct PriceAlert {
    std::string symbol;
    int firstDate;
    int price = 1;
};

// Before Start: those that the user demo has set.
inline void SetAlerts(const Terminal& terminal, const std::vector<PriceAlert>& alerts)
{
    constexpr int Price = 48;
    auto folder = std::filesystem::path(terminal.GetFolder()) / "User/demo/Data";
    create_directories(folder);
    std::ofstream file(folder / "AlertList.xml");
    file << "<AlertList>";
    for (auto& alert : alerts)
        file << "<Alert Symbol='" << alert.symbol << "' Field='" << Price << "' Kind='0' Value='" << alert.price
             << "' Date='" << alert.firstDate << "'/>";
    file << "</AlertList>";
}
