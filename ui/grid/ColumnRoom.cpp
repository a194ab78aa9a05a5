/*
 * Fits column widths to a room by dropping columns and widening the remaining ones.
 */
#include "ui/grid/ColumnRoom.h"

#include <algorithm>
#include <numeric>
#include <utility>

std::vector<int> ShareColumnRoom(std::vector<int> needs, std::span<const int> givenUp, int room)
{
    auto rest = room - std::accumulate(needs.begin(), needs.end(), 0);
    for (std::size_t given = 0; rest < 0 && given < givenUp.size(); ++given)
        rest += std::exchange(needs[givenUp[given]], 0);
    auto shown = static_cast<int>(std::ranges::count_if(needs, [](int width) { return width > 0; }));
    if (rest <= 0 || shown == 0)
        return needs;
    // Needs of 30, 20, 40 in a room of 81, with column 1 given up, leave 11: each gets 5, the last
    // also the odd pixel, giving 35, 0, 46.
    for (auto& width : needs)
        width += width > 0 ? rest / shown : 0;
    *std::ranges::find_if(needs.rbegin(), needs.rend(), [](int width) { return width > 0; }) += rest % shown;
    return needs;
}
