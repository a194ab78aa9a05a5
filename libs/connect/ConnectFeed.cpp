/*
 * Starts the demo market with options made from the current time. The translator has to be set
 * before, as the market is built from these options.
 */
#include "libs/connect/Connect.h"
#include "libs/market/demo/DemoMarket.h"
#include "libs/market/demo/StartOptions.h"
#include "libs/program/Common.h"
#include "platform/text/simplified.h"
#include "platform/text/time.h"

std::shared_ptr<market::Feed> ConnectFeed()
{
    auto options = market::GetStartOptions(CTime::GetCurrentTime().GetTime());
    if (!IsTraditionChinese())
        options.translator = ToSimplified;
    auto market = std::make_shared<market::DemoMarket>(options);
    market->Run();
    return market;
}
