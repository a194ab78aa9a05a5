#include "platform/file/file.h"
#include "tests/e2e/harness/Terminal.h"

#include <filesystem>
#include <gtest/gtest.h>

namespace {

const auto Quotes = Class("CQuotePaneWnd");
const auto Notice = Class("CTextPopup");

class Files : public testing::Test, protected Terminal {
protected:
    std::string GetUserFile(const std::string& name) { return GetFolder() + "/User/demo/" + name; }
};

}

TEST_F(Files, TheUserHearsOfDamageAndKeepsWhatCanBeRead)
{
    std::filesystem::create_directories(GetUserFile("Data"));
    WriteWholeFile(GetUserFile("Data/SymbolList.xml"), "<SymbolList><List Name='a' Value='1218.TW'/><List Name='b' Va");
    Start();
    SignIn();
    WaitFor(TextWith("SymbolList.xml.damaged").In(Notice));
    WaitFor(Text("1218.TW").In(Quotes));
    using std::filesystem::perms;
    EXPECT_EQ(std::filesystem::status(GetFolder() + "/User").permissions(), perms::owner_all);
    EXPECT_EQ(Terminate(), 0);
}

// Installed for everybody, its registry and its key lie there.
TEST_F(Files, TheUserHearsOfAConfigurationFolderThatCantBeWritten)
{
    WriteWholeFile(GetFolder() + "/../.config", "in the way");
    Start();
    SignIn();
    WaitFor(TextWith("/.config/").In(Notice));
    KeepPicture("unwritten");
    EXPECT_EQ(Terminate(), 0);
}
