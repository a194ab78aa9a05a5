/*
 * Loads the accounts file and checks which result and which rights a login gives, by user name or
 * by trade account, and that two service keys made in a row differ.
 */
#include "libs/market/demo/Accounts.h"

#include <gtest/gtest.h>

using namespace market;

TEST(Accounts, AnswersEachUserWithHisResult)
{
    auto accounts = Accounts::Load(ACCOUNTS_FILE);
    ASSERT_TRUE(accounts);
    // The number in a test user's name is the result he gets, as 17 for test17, but only with the
    // right password: test17 with "x" gets 1, so the password is judged first.
    struct {
        const char *user, *password;
        int result;
    } cases[] = { { "demo", "demo", 0 }, { "basic", "demo", 0 }, { "demo", "Demo", 1 }, { "demo", "", 1 },
        { "nobody", "demo", 1 }, { "", "", 1 }, { "test01", "demo", 1 }, { "test03", "demo", 3 },
        { "test10", "demo", 10 }, { "test17", "demo", 17 }, { "test50", "demo", 50 }, { "test99", "demo", 99 },
        { "test17", "x", 1 } };
    for (auto& c : cases)
        EXPECT_EQ(accounts->Login(c.user, c.password).result, c.result) << c.user << " " << c.password;
    EXPECT_FALSE(accounts->Login("test10", "demo").message.empty());

    auto demo = accounts->Login("demo", "demo").account;
    EXPECT_EQ(demo.ExchangeList(), "1,2,3,7,8,9,20");
    EXPECT_EQ(demo.ExtraValue("features"), "BS;QNV01;QNV04");
    EXPECT_EQ(accounts->LoginTradeAccount("K200000001").account.ExchangeList(), demo.ExchangeList());
    EXPECT_EQ(accounts->LoginTradeAccount("../x").result, LoginWrongPassword); // would leave the user's folder
    EXPECT_NE(Accounts::MakeServiceKey(), Accounts::MakeServiceKey());
}
