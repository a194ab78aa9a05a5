/*
 * Checks how CQocMgr starts and stops its managers, using nine fakes that write a three-letter
 * phase and their number into one shared log. FakeOwner owns the fakes and hands them out as raw
 * pointers. Each test sets a flag on one fake, starts and stops the services, and counts the log
 * entries per phase to see how far the start got.
 */
#include "services/tests/World.h"

#include "services/MgrObj.h"

namespace {

using Log = std::vector<CString>;

class FakeMgr : public CMgrObj {
public:
    FakeMgr(int number, Log& log)
        : CMgrObj(FormatText("%d", number).c_str())
        , m_log(log)
    {
    }

    int InitPre(int* go) override
    {
        // Logged before the flags are read, so a manager that fails still counts as one that was
        // asked.
        m_log.push_back("pre" + GetName());
        // Asking to stop is not failing: go becomes 0 while the return value stays 1.
        if (asksToStop)
            *go = 0;
        return !failsFirst;
    }
    int InitPos(CWnd* parent) override
    {
        // The comma operator logs first; with failsSecond set, the base InitPos is then skipped.
        return m_log.push_back("pos" + GetName()), !failsSecond && CMgrObj::InitPos(parent);
    }
    int TermPos() override { return m_log.push_back("end" + GetName()), CMgrObj::TermPos(); }

    bool failsFirst = false, failsSecond = false, asksToStop = false;

private:
    Log& m_log;
};

class FakeOwner : public CQocMgr {
public:
    FakeOwner()
    {
        for (int i = 1; i <= 9; ++i)
            managers.push_back(std::make_unique<FakeMgr>(i, log));
    }
    std::vector<CMgrObj*> GetManagers() override
    {
        std::vector<CMgrObj*> all;
        for (auto& manager : managers)
            all.push_back(manager.get());
        return all;
    }
    void ShowStartFailure() override { ++failuresShown; }
    int Count(const char* phase) const
    {
        return static_cast<int>(std::ranges::count_if(log, [phase](auto& line) { return line.Left(3) == phase; }));
    }

    Log log;
    // Must stay below log: the fakes refer to it and so have to be destroyed first.
    std::vector<std::unique_ptr<FakeMgr>> managers;
    int failuresShown = 0;
};

}

TEST(CQocMgr, AFailedFirstPhaseEndsAllManagersAndTellsTheUser)
{
    World world;
    for (int failing = 0; failing < 9; ++failing) {
        FakeOwner owner;
        owner.managers[failing]->failsFirst = true;
        EXPECT_FALSE(owner.StartServices());
        owner.StopServices();
        // With failing = 4, managers 1 to 5 are asked and the rest are not, yet all nine get
        // TermPos, number 1 last.
        EXPECT_EQ(owner.Count("pre"), failing + 1);
        EXPECT_EQ(owner.Count("end"), 9);
        EXPECT_EQ(owner.log.back(), "end1");
        EXPECT_EQ(owner.failuresShown, 1);
    }
}

TEST(CQocMgr, AManagerThatAsksToStopLetsTheOthersBeginAndShowsNothing)
{
    World world;
    FakeOwner owner;
    owner.managers[0]->asksToStop = true;
    EXPECT_FALSE(owner.StartServices());
    owner.StopServices();
    EXPECT_EQ(owner.Count("pre"), 9);
    EXPECT_EQ(owner.Count("end"), 9);
    EXPECT_EQ(owner.failuresShown, 0);
}

TEST(CQocMgr, AFailedWindowClosesTheSplashFirst)
{
    World world;
    FakeOwner owner;
    owner.SetHost(&world.host);
    owner.managers[4]->failsSecond = true;
    EXPECT_TRUE(owner.StartServices());
    EXPECT_FALSE(owner.InitPos(world.host.GetWnd()));
    EXPECT_TRUE(world.host.isSplashClosed);
    // managers[4] is the fifth: its own attempt is logged, and the four after it are not asked.
    EXPECT_EQ(owner.Count("pos"), 5);
    owner.StopServices();
    EXPECT_EQ(owner.Count("end"), 9);
}
