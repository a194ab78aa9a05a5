#pragma once

#include "demo/broker/NewsSource.h"
#include "libs/market/demo/World.h"

namespace broker {

// The market that the terminal shows. With `sharesClock` the broker's time is the feed's, else only prices come from
// it.
std::shared_ptr<PriceSource> MakeFeedPrices(std::shared_ptr<const market::Feed> feed, bool sharesClock);
Time StartOf(const market::MarketOptions& market);
std::shared_ptr<NewsSource> MakeFeedNews(std::shared_ptr<const market::Feed> feed);

}
