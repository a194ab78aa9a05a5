#pragma once

#include "libs/market/Feed.h"
#include "tests/broker/PriceSource.h"

namespace broker {

// The prices and the clock of the market that the terminal shows.
std::shared_ptr<PriceSource> MakeFeedPrices(std::shared_ptr<const market::Feed> feed);

}
