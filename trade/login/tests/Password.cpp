#include "platform/res/module.h"
#include "trade/login/PswDlg.h"

#include <gtest/gtest.h>

TEST(Password, FollowsTheRulesOfTheFirm)
{
    AfxSetResourceHandle(LoadLibrary("qoVersion"));
    struct {
        const char *password, *fault;
    } cases[] = {
        { "a1b2c3", "" },
        { "aa1bb2", "" },
        { "old1x", "新密碼和舊密碼相同" },
        { "qwerty", "請輸入密碼不可全英文或數字" },
        { "@1@5", "請輸入密碼不可全英文或數字" },
        { "abc147", "密碼不得設定為連續字元" },
        { "x987", "密碼不得設定為連續字元" },
        { "x1777", "密碼不得設定為相同連續之重複字元" },
        { "a_1", "密碼不得使用英數以外字元" },
        { "a1密", "密碼不得使用英數以外字元" },
    };
    for (auto& c : cases) {
        auto fault = FindPasswordFault(c.password, "old1x");
        EXPECT_EQ(fault ? GetString(*fault) : "", c.fault) << c.password;
    }
}
