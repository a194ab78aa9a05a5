#include "libs/broker/RequestTracker.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

GXP_NOTIFYPARAM theNotify;

TEST(RequestTracker, TheAnswerMayComeWhileItsRequestIsGivenUp)
{
    CRequestTracker tracker;
    theNotify = tracker.GetNotifyParam();
    tracker.SetCancel([](ITSRequest*) { std::jthread([] { NotifyRequestEnd(theNotify, nullptr); }); });
    int request = 0;
    int status = 0;
    EXPECT_FALSE(tracker.Wait(reinterpret_cast<ITSRequest*>(&request), 0, status));
    EXPECT_EQ(status, CRequestTracker::TimedOut);
    EXPECT_FALSE(tracker.IsWaiting());
}

}
