/*
 * Feeds a table of command strings to ReadLaunchCommand and compares the kind and text of what
 * comes back.
 */
#include "app/frame/LaunchBridge.h"

#include <gtest/gtest.h>

namespace {

TEST(LaunchBridge, KnowsTheCommandsOfOtherPrograms)
{
    // An empty kind means that no command may be recognised. Case counts, and the text ends at the
    // second comma, so "x" is dropped.
    struct {
        const char* command;
        std::optional<LaunchKind> kind;
        const char* text;
    } cases[] = {
        { "loginNolv,a=1&c=2,x", LaunchKind::WebLogin, "a=1&c=2" },
        { "reloadNolv,a", LaunchKind::Reload, "a" },
        { "reloadNolv2,a", LaunchKind::LogInAgain, "a" },
        { "logoutNolv", LaunchKind::LogOut, "" },
        { "LoginNolv,a", {}, "" },
        { "2330.TW", {}, "" },
        { "", {}, "" },
    };
    for (auto& one : cases) {
        auto command = ReadLaunchCommand(one.command);
        ASSERT_EQ(command.has_value(), one.kind.has_value()) << one.command;
        if (command) {
            EXPECT_EQ(command->kind, *one.kind);
            EXPECT_EQ(command->text, one.text);
        }
    }
}

}
