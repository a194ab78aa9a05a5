#include "host/companion/CompanionMessage.h"

#include <gtest/gtest.h>

namespace {

TEST(CompanionMessage, OnlyTheUsersOwnCompanionIsHeard)
{
    auto read = [](const std::string& text, const char* key = "secret") { return ReadMessage(CString(text), key); };
    auto message = read(R"(loginstate;WVUSPARAM{"params":{"token":"secret","state":"1","number":5}})");
    ASSERT_TRUE(message);
    EXPECT_EQ(message->action, "loginstate");
    EXPECT_EQ(message->Get("state"), "1");
    EXPECT_EQ(message->Describe(), "loginstate state=1");

    for (auto* refused : { "", "loginstate", R"(loginstate;WVUSPARAM)", R"(a;WVUSPARAM{"params":5})",
             R"(a;WVUSPARAM[1])", R"(a;WVUSPARAM{"params":{"token":"Secret"}})",
             R"(a;WVUSPARAM{"params":{"state":"1"}})", R"(a;WVUSPARAM;WVUSPARAM{"params":{"token":"secret"}})" })
        EXPECT_FALSE(read(refused)) << refused;
    EXPECT_FALSE(read(R"(a;WVUSPARAM{"params":{"token":""}})", "")); // nobody is logged in
    EXPECT_FALSE(read("a;WVUSPARAM" + std::string(100'000, '[')));
}

TEST(CompanionMessage, TextsStayWhole)
{
    auto text = FormatMessage({ "execk", { { "id", "AAPL.US" } } }, "secret");
    text.Replace(";KVPARAM", ";WVUSPARAM");
    auto message = ReadMessage(text, "secret");
    ASSERT_TRUE(message);
    EXPECT_EQ(message->Get("id"), "AAPL.US");
    EXPECT_EQ(FormatLaunchText({ { "Ver", "1.0" }, { "ID", "a\"b\\" } }), R"({"Ver":"1.0","ID":"a\"b\\"})");
}

}
