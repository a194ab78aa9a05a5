#pragma once

#include "libs/GxProxy2/gxtypes.h"
#include "modules/tsOryx/requests/XMLParser.h"

#include <initializer_list>

// Every request registers itself for its commands, beside its class:
//
//     const Command<CXMLParser_Order> order(Market::Stock, { 1 });
//     const Command<CXMLParser_RtPosition, 1> fullPositions(Market::Stock, { 6 }); // constructor argument 1

namespace oryx {

enum class Market { Account = 1, Stock, Subscription, Futures, HongKong, Mix };

using RequestList = std::vector<std::unique_ptr<CXMLParser>>;
using RequestFactory = std::unique_ptr<CXMLParser>();

// `place`: which of a command's requests it is, for the commands that make two.
void RegisterCommand(Market market, int command, int place, RequestFactory* factory);

template <class Request, auto... Arguments>
class Command {
public:
    Command(Market market, std::initializer_list<int> commands, int place = 0)
    {
        for (int command : commands)
            RegisterCommand(market, command, place, [] { return std::unique_ptr<CXMLParser>(std::make_unique<Request>(Arguments...)); });
    }
};

// Appends the requests of a command; false when there are none or the installation lacks the market.
bool DispatchCommand(DWORD supportFlags, int market, int command, RequestList& requests);

}
