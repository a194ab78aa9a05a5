/*
 * Runs launch requests through TakeLaunchRequest, one for each row, and checks the step it returns
 * and the account data it leaves behind. The rows show that while someone is logged in, a request
 * for another account changes nothing.
 */
#include "app/frame/LaunchBridge.h"
#include "services/LoginSetting.h"

#include <gtest/gtest.h>

TEST(LaunchBridge, ActsOnlyForTheAccountThatWasHandedOver)
{
    using Kind = LaunchKind;
    using Step = LaunchStep;
    struct {
        Kind kind;
        bool isLoggedIn;
        const char* text;
        Step step;
        // Account, value and token afterwards, joined by blanks; "1 v t" means that nothing was
        // taken over.
        const char* stored;
    } cases[] = {
        { Kind::Launch, false, "a%3D2%26b%3Dw%26c%3Du", Step::LogIn, "2 w u" },
        { Kind::Launch, true, "a=2&b=w&c=u", Step::None, "1 v t" },
        { Kind::LogOut, true, "a=1&c=u", Step::LogOut, "1 v t" },
        { Kind::LogOut, true, "", Step::LogOut, "1 v t" },
        { Kind::LogOut, true, "a=2", Step::None, "1 v t" },
        { Kind::LogOut, false, "a=1", Step::None, "1 v t" },
        { Kind::Reload, false, "c=u", Step::Reload, "1 v u" },
        { Kind::LogInAgain, true, "b=w", Step::LogInAgain, "1 w t" },
        { Kind::Check, true, "a=1&b=v&c=t", Step::None, "1 v t" },
        { Kind::Check, true, "a=1&c=u", Step::Reload, "1 v u" },
        { Kind::Check, true, "a=1&b=w&c=t", Step::Reload, "1 w t" },
        { Kind::Check, true, "a=1&b=w", Step::None, "1 v t" },
        { Kind::Check, true, "a=2&c=u", Step::None, "1 v t" },
        { Kind::Check, false, "a=2&c=u", Step::LogIn, "2 v u" },
        { static_cast<Kind>(6), false, "a=2", Step::None, "1 v t" },
    };
    for (auto& c : cases) {
        SCOPED_TRACE(testing::Message() << static_cast<int>(c.kind) << " " << c.text);
        CLoginSetting settings;
        // Filled anew for each row, so that no row sees what an earlier one stored. The reference
        // shows what the call writes into the settings.
        auto& launch = settings.LaunchedBy = { "1", "v", "t" };
        EXPECT_EQ(TakeLaunchRequest(c.kind, c.text, c.isLoggedIn, settings), c.step);
        EXPECT_EQ(launch.account + " " + launch.value + " " + launch.token, c.stored);
        // Comparing two bools checks both directions: the branch is 8840 when isLaunched is set,
        // and something else when it isn't.
        EXPECT_EQ(settings.BranchID() == "8840", launch.isLaunched);
    }
}
