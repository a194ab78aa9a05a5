/*
 * Checks that the time of the service stays put when the machine's clock is set and moves on with
 * the market. The test holds the wall clock, shifts it and tells the manager's window, which
 * carries a clock feature and no other.
 */
#include "app/frame/manager/ProgramClock.h"
#include "platform/base/clock.h"
#include "platform/text/time.h"
#include "services/tests/World.h"
#include "trade/views/tests/ManagerWnd.h"

namespace {

class ClockManager : public CBareManagerWnd {
public:
    // The feature list is a member and so exists before the window opens; the destructor closes
    // the window while the list is still there.
    ClockManager() { Open(); }
    ~ClockManager() override { DestroyWindow(); }

    const CFeatureList& GetFeatures() const override { return m_features; }
    CProgramClock& GetClock() const { return *m_features.Find<CProgramClock>(); }

private:
    struct ClockAlone : CFeatureList {
        explicit ClockAlone(IFeatureFrameMgr& manager)
        {
            m_features.push_back(std::make_unique<CProgramClock>(manager));
        }
    };
    ClockAlone m_features { *this };
};

}

TEST(ProgramClock, KeepsTheServicesTimeWhenTheMachinesClockIsSet)
{
    constexpr std::int64_t TwoMinutes = 120'000'000;
    World world;
    ASSERT_TRUE(world.Start());
    DataService::Get().Connect();
    HoldClock(GetWallTime());
    ClockManager manager;
    manager.GetClock().StartServerClock();
    auto time = manager.GetClock().GetServerTime();
    EXPECT_EQ(CTime(time).Format("%H%M%S"), "100000");
    // In microseconds: one shift forward by two minutes, then one back by four.
    for (auto shift : { TwoMinutes, -2 * TwoMinutes }) {
        HoldClock(GetWallTime() + shift);
        manager.SendMessage(WM_TIMECHANGE);
        EXPECT_EQ(manager.GetClock().GetServerTime(), time);
    }
    // 54 minutes in milliseconds take the expected time from 10:00:00 to 10:54:00.
    TestMarket().Advance(54 * 60'000); // after a sleep the quotes need a moment to catch up
    EXPECT_EQ(CTime(manager.GetClock().GetServerTime()).Format("%H%M%S"), "105400");
    manager.GetClock().Term();
    ReleaseClock();
}
