/*
 * Covers what the service does besides trading: reading its settings, counting days, handing out
 * resources and checking a quiet connection. Settings stay in the service from one Init to the
 * next, so a test that relies on a value sets it itself. Time is held and moved by hand where a
 * day has to pass.
 */
#include "modules/tsOryx/tests/Terminal.h"
#include "platform/base/clock.h"
#include "platform/text/time.h"

#include <algorithm>

TEST_F(Terminal, ReadsItsConfiguration)
{
    ITSObj* again = nullptr;
    EXPECT_EQ(GetTSObject(&again), 1);
    EXPECT_EQ(again, service);
    EXPECT_EQ(GetTSObject(nullptr), 0);
    CString name;
    service->GetServiceName(&name);
    EXPECT_EQ(name, "Oryx");
    EXPECT_EQ(service->GetProtocolVersion(), "200");

    auto keys = "<KeyFile>" + (folder / "keys").string() + "</KeyFile>";
    auto init = [&](const std::string& text) { return service->Init("<TSInitData>" + keys + text + "</TSInitData>"); };
    EXPECT_TRUE(init("<StockOrderExpireTime>45</StockOrderExpireTime><FutureOrderExpireTime>-5</"
                     "FutureOrderExpireTime><QOSEncryptMethod>M1</QOSEncryptMethod>"));
    EXPECT_EQ(service->GetStockOrderExpireTime(), 45);
    // A negative time is not taken; 30 holds instead.
    EXPECT_EQ(service->GetFutureOrderExpireTime(), 30);
    EXPECT_EQ(service->GetQOSEncryptMethod(), "M1");
    EXPECT_TRUE(init(""));
    EXPECT_EQ(service->GetStockOrderExpireTime(), 45); // as it was
    // Three ways to fail: a time with 60 minutes, a tag left open and a key file that isn't there.
    EXPECT_FALSE(init("<StockResetTime>2460</StockResetTime>"));
    EXPECT_FALSE(init("<StockResetTime>200"));
    EXPECT_FALSE(service->Init("<TSInitData><KeyFile>/missing</KeyFile></TSInitData>"));
}

TEST_F(Terminal, BeginsADayAtTheResetTime)
{
    // Being tied to the scope, the clock runs again however the test ends.
    struct Clock {
        // The clock counts in microseconds, GetTime in seconds.
        Clock() { HoldClock(CTime(2026, 1, 5, 1, 0, 0).GetTime() * 1'000'000); }
        ~Clock() { ReleaseClock(); }
    } clock;
    auto hours = [](int count) { MoveClock(count * 3600'000'000LL); };
    Init("<StockResetTime>200</StockResetTime>");
    // It is 01:00 and the reset is due at 02:00, so nothing happens until the clock has moved by
    // an hour.
    EXPECT_EQ(service->AdvanceResetTime(2), 0);
    hours(1);
    EXPECT_EQ(service->AdvanceResetTime(2), 1);
    EXPECT_EQ(service->AdvanceResetTime(2), 0);
    // Two resets fall into these 48 hours. Each call takes one of them, and the third finds none
    // left.
    hours(48);
    EXPECT_EQ(service->AdvanceResetTime(2), 1); // one day at a time
    EXPECT_EQ(service->AdvanceResetTime(2), 1);
    EXPECT_EQ(service->AdvanceResetTime(2), 0);
    EXPECT_EQ(service->AdvanceResetTime(5), 0);
}

TEST_F(Terminal, HandsOutWhatTheProgramShows)
{
    EXPECT_EQ(service->GetTextResource(0), nullptr);
    service->LoadTextResources();
    const char* roots[] = { "<KVConfig", "<colorset", "<KVConfig", "<KVConfig", "<KVConfig" };
    for (int i = 0; i < 5; ++i) {
        // Has to stop the test, as the next line would build a string from a null pointer.
        ASSERT_NE(service->GetTextResource(i), nullptr) << i;
        EXPECT_NE(std::string(service->GetTextResource(i)).find(roots[i]), std::string::npos) << i;
    }
    EXPECT_EQ(service->GetTextResource(5), nullptr);
    EXPECT_EQ(service->GetTextResource(-1), nullptr);
    EXPECT_NE(service->LoadLogoBitmap(), nullptr);
}

TEST_F(Terminal, ChecksTheConnectionOnlyWhenItWasQuiet)
{
    LogIn("<StockTradeCheckPeriod>60</StockTradeCheckPeriod>");
    auto checks = [&] {
        auto arrivals = broker.Arrivals();
        return std::count_if(arrivals.begin(), arrivals.end(), [](auto& arrival) { return arrival.page == "check"; });
    };
    service->CheckTradeConnection(2);
    EXPECT_EQ(checks(), 1);
    EXPECT_NE(ReadLogs().find(" " + broker.OrderBase() + "check.aspx"), std::string::npos);
    service->CheckTradeConnection(2);
    // Right after the first check, neither market 2 nor market 3 causes another.
    service->CheckTradeConnection(3);
    EXPECT_EQ(checks(), 1);
}
