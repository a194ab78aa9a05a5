/*
 * Checks how command lines and server lists are read, how menu commands get their numbers, and how
 * surplus or old files are deleted. The parsing tests compare given input with expected results.
 * The OldFiles tests work on real files in a temporary folder that bears the process number; it is
 * deleted before and after, so leftovers of an earlier run can't change the outcome.
 */
#include "app/CmdParser.h"
#include "app/frame/menus/CmdMgr.h"
#include "app/InstallerCommands.h"
#include "app/OldFiles.h"
#include "app/ShellCmd.h"
#include "platform/file/file.h"

#include <filesystem>
#include <gtest/gtest.h>

TEST(ShellCmd, NamesAnActionAndItsText)
{
    // A kind of 0 marks input that must give no command; its action and text are then not
    // compared.
    struct {
        const char* arguments;
        int kind;
        ShellAction action;
        const char* text;
    } cases[] = {
        { "x,K,2330.TW,", 1, ShellAction::OpenChart, "2330.TW" },
        { "C:\\A\\B.QOP,", 1, ShellAction::OpenPage, "C:\\A\\B.QOP" },
        { "a.qoox,", 1, ShellAction::OpenPackage, "a.qoox" },
        { "report.btreport,", 2, {}, "report.btreport" },
        { "x.qo,", 0, {}, "" },
        { "a,zzz,2330.TW", 0, {}, "" },
        { ",", 0, {}, "" },
    };
    for (auto& c : cases) {
        auto command = ParseShellCmd(c.arguments);
        ASSERT_EQ(command.has_value(), c.kind != 0) << c.arguments;
        if (!command)
            continue;
        EXPECT_EQ(command->kind, c.kind) << c.arguments;
        EXPECT_EQ(command->action, c.action) << c.arguments;
        EXPECT_EQ(command->text, c.text) << c.arguments;
    }
}

TEST(CCmdParser, GivesAnOptionTheNextWordWhateverItIs)
{
    // Both "/" and "-" begin an option. A word that follows no option comes back with an empty
    // name, and an option at the end with an empty value.
    CCmdParser parser({ "/Foo", "bar", "plain", "-CopyReg" });
    EXPECT_EQ(parser.GetFirstParam(), (CmdParam { "Foo", "bar" }));
    EXPECT_EQ(parser.GetNextParam(), (CmdParam { "", "plain" }));
    EXPECT_EQ(parser.GetNextParam(), (CmdParam { "CopyReg", "" }));
    EXPECT_FALSE(parser.GetNextParam());
}

TEST(InstallerCommands, ReadAListOfServers)
{
    using Settings = std::vector<std::pair<CString, CString>>;
    // The part after the colon is the count and the part after the question mark the backup,
    // whatever their place in the result.
    EXPECT_EQ(ParseServerList("a,b,c?d:2"),
        (Settings { { "PrimaryServerCnt", "2" }, { "Primary", "a" }, { "Primary1", "b" }, { "Attribute1", "c" },
            { "Backup", "d" } }));
    EXPECT_EQ(
        ParseServerList("a,b:9"), (Settings { { "PrimaryServerCnt", "9" }, { "Primary", "a" }, { "Primary1", "b" } }));
    // Without a colon the whole text is taken as the count, and no server is named.
    EXPECT_EQ(ParseServerList("a,b"), (Settings { { "PrimaryServerCnt", "a,b" } }));
}

TEST(CCmdMgr, UsesFreedNumbersOnlyWhenTheOthersAreTaken)
{
    CCmdMgr commands;
    // The numbers are 10 to 12, as the upper end is not included. The first one given is 11, and
    // 10 comes only after the end is reached.
    commands.Reset(10, 13);
    EXPECT_EQ(commands.AddCommand("page://a", "a", ""), 11u);
    EXPECT_EQ(commands.AddCommand("page://b", "b", ""), 12u);
    commands.RemoveCommand(11);
    EXPECT_EQ(commands.AddCommand("page://c", "c", ""), 10u);
    EXPECT_EQ(commands.AddCommand("page://d", "d", ""), 11u);
    // 0 tells that all three numbers are taken.
    EXPECT_EQ(commands.AddCommand("page://e", "e", ""), 0u);
    ASSERT_TRUE(commands.GetCommand(11));
    EXPECT_EQ(commands.GetCommand(11)->address, "page://d");
}

TEST(OldFiles, TheOldestGoWhenAllAreTooLarge)
{
    std::string root = (GetTempFolder() + FormatText("/large-files%d", getpid())).Std();
    DeleteFolder(root);
    CreateFolder(root);
    // File 0 is an hour old, and each further one a day older. Together they have 40 bytes.
    for (int days = 0; days < 4; ++days) {
        auto file = root + "/" + std::to_string(days);
        WriteWholeFile(file, std::string(10, 'x'));
        std::filesystem::last_write_time(
            file, std::filesystem::file_time_type::clock::now() - std::chrono::hours(24 * days + 1));
    }
    // Under a limit of 25 bytes two files of 10 fit, so the two oldest go.
    DeleteSurplus(root, 25);
    EXPECT_TRUE(PathFileExists(root + "/1"));
    EXPECT_FALSE(PathFileExists(root + "/2") || PathFileExists(root + "/3"));
    DeleteSurplus(root, 5);
    EXPECT_TRUE(PathFileExists(root + "/0")); // still written to
    DeleteFolder(root);
}

TEST(OldFiles, GoWithTheFoldersThatTheyLeaveEmpty)
{
    auto root = GetTempFolder() + FormatText("/old-files%d", getpid());
    DeleteFolder(root);
    for (auto* file : { "/a.log", "/sub/b.log", "/kept.txt" }) {
        CreateFolder(GetFolderOf(root + file));
        WriteWholeFile(root + file, "x");
    }
    // The limit lies a minute back, so files written just now are too new to go, though the
    // pattern fits.
    DeleteOldFiles(root, "*.log", true, CTime::GetCurrentTime() - CTimeSpan(60));
    EXPECT_TRUE(PathFileExists(root + "/a.log"));
    // With a limit in the future age no longer protects them; false leaves the subfolders alone.
    DeleteOldFiles(root, "*.log", false, CTime::GetCurrentTime() + CTimeSpan(60));
    EXPECT_FALSE(PathFileExists(root + "/a.log"));
    EXPECT_TRUE(PathFileExists(root + "/sub/b.log"));
    DeleteOldFiles(root, "*.log", true, CTime::GetCurrentTime() + CTimeSpan(60));
    EXPECT_FALSE(PathIsDirectory(root + "/sub"));
    EXPECT_TRUE(PathFileExists(root + "/kept.txt"));
    DeleteFolder(root);
}
