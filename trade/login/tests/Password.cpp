/*
 * Feeds a table of new passwords to FindPasswordFault, with "old1x" as the old one and 3 to 6 as
 * the length, where an empty text means accepted.
 */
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
        { "a1", "新密碼長度請設定在3位~6位間" },
        { "a1b2c3d", "新密碼長度請設定在3位~6位間" },
        { "a_1", "密碼不得使用英數以外字元" },
        { "a1密", "密碼不得使用英數以外字元" },
    };
    // Falling runs such as 987 count like rising ones; a pair passes, three alike don't.
    for (auto& c : cases) {
        EXPECT_EQ(FindPasswordFault(c.password, "old1x", { 3, 6 }), c.fault) << c.password;
    }
}
