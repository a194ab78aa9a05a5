/*
 * Keeps one table from market, command and place to the factory of a request. RegisterCommands
 * fills it and DispatchCommand looks requests up in it, making new ones for each call. A command
 * with several requests has them under consecutive places from 0.
 */
#include "modules/tsOryx/requests/Commands.h"

#include <cassert>
#include <map>
#include <tuple>

namespace oryx {

namespace {

// By market, command and place.
auto& GetFactories()
{
    // Built on the first call, so static objects of other source files can register in whatever
    // order they are initialised.
    static std::map<std::tuple<int, int, int>, RequestFactory> factories;
    return factories;
}

bool IsSupported(DWORD flags, int market)
{
    switch (static_cast<Market>(market)) {
    case Market::Account:
    case Market::Mix:
        return true;
    case Market::Stock:
    case Market::Subscription:
        return flags & GX_SUPPORT_STOCK;
    case Market::Futures:
        return flags & (GX_SUPPORT_FUTURES | GX_SUPPORT_OPTION | GX_SUPPORT_OPTION2);
    case Market::HongKong:
        return flags & GX_SUPPORT_OVERSEAS;
    }
    return false;
}

}

void RegisterCommands(Market market, CommandNumbers commands, const RequestFactory& factory)
{
    for (auto& command : commands) {
        bool isNew
            = GetFactories().try_emplace({ static_cast<int>(market), command.number, command.place }, factory).second;
        // A number registered twice stops a debug build; with asserts off the first factory stays.
        assert(isNew);
        static_cast<void>(isNew);
    }
}

bool DispatchCommand(DWORD supportFlags, int market, int command, RequestList& requests)
{
    if (!IsSupported(supportFlags, market))
        return false;
    auto& factories = GetFactories();
    // Stops at the first gap, so a request at place 1 is found only if place 0 is taken too.
    for (int place = 0;; ++place) {
        auto found = factories.find({ market, command, place });
        if (found == factories.end())
            return place > 0;
        requests.push_back(found->second());
    }
}

}
