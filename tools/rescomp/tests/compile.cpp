/*
 * Checks the resource compiler all the way from source text to the finished container. The tests
 * write small trees below one temporary folder, compile them through CompileEdition and then look
 * into the ResourceTable, or compare the message of the SourceError that stopped the compiler. The
 * destructor of the fixture removes the folder, so a test doesn't find the files of the one
 * before.
 */
#include "tools/rescomp/resources.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

// Small trees of source files in a folder of their own.
class Compile : public testing::Test {
protected:
    ~Compile() override { fs::remove_all(m_root); }

    void Write(const std::string& path, const std::string& text) { WriteFile(m_root / path, text); }

    ResourceTable Build(const std::string& tree, const std::string& replaces = "")
    {
        // Kept in a member because the table is made from a span over these bytes, which have to
        // outlive this call. The next Build overwrites them.
        m_container = CompileEdition({ m_root / tree, replaces.empty() ? fs::path() : m_root / replaces }, {});
        return ResourceTable(std::as_bytes(std::span(m_container)));
    }

    // What the compiler says, with the path below the tree.
    std::string RefusalOf(const std::string& tree, const std::string& replaces = "")
    {
        try {
            Build(tree, replaces);
            return "none";
        } catch (const SourceError& error) {
            // The message starts with the path of the tree. Cutting one character more takes the
            // slash too, which leaves "strings/00100.tsv:2: ..." for the comparison.
            return std::string(error.what()).substr((m_root / tree).string().size() + 1);
        }
    }

private:
    fs::path m_root = fs::temp_directory_path() / ("rescomp-test-" + std::to_string(getpid()));
    std::string m_container;
};

// The id must be one of the dialog's, since the result of the search is dereferenced directly.
const ControlTemplate& ControlOf(const DialogTemplate& dialog, int id)
{
    return *std::ranges::find(dialog.controls, id, &ControlTemplate::id);
}

}

TEST_F(Compile, RefusesWhatWouldFailLater)
{
    // Several cases lie just past a limit: 200 is the first id outside 100 to 199, and 256 the
    // first number too large for a part of a color. The repeated 101 passes the check for
    // ascending order, which allows equal ids, and must be refused after it.
    struct {
        const char* file;
        const char* text;
        const char* refusal;
    } cases[] = {
        { "strings/00100.tsv", "101\tone\n101\ttwo\n", "strings/00100.tsv:2: id 101 is already taken by" },
        { "strings/00100.tsv", "200\tone\n", "strings/00100.tsv:1: id 200 belongs into another file" },
        { "dialogs/00007-CPage.dlg", "dialog 7 CPage \"\"\nbutton 1 \"A\"\nedit 1\n",
            "dialogs/00007-CPage.dlg:3: control id 1 is used twice" },
        { "dialogs/00008-CPage.dlg", "dialog 7 CPage \"\"\n",
            "dialogs/00008-CPage.dlg:1: the file name begins with another id" },
        { "menus/00010.menu", "menu 10\n  6001\n",
            "menus/00010.menu:2: command 6001 has neither a text here nor a string" },
        { "menus/00010.menu", "menu 10\n  2001 \"A\"\n",
            "menus/00010.menu:2: command 2001 lies in a range that data uses" },
        { "bars/00020.bar", "bar 20\n  6001\n", "bars/00020.bar:2: command 6001 has no string" },
        { "keys/00015.keys", "keys 15\n  Ctrl+Foo 6001\n", "keys/00015.keys:2: unknown key" },
        { "colors/style0.tsv", "20\t0,0,256\tBG\n", "colors/style0.tsv:1: expected a color" },
    };
    int number = 0;
    for (const auto& c : cases) {
        // Each case has its own tree, or the file of an earlier one would be compiled along and
        // could be refused first.
        const std::string tree = "case" + std::to_string(++number);
        Write(tree + "/" + c.file, c.text);
        EXPECT_TRUE(RefusalOf(tree).starts_with(c.refusal)) << RefusalOf(tree);
    }
}

TEST_F(Compile, PlacesControlsInRowsAndColumns)
{
    Write("base/dialogs/00007-CPage.dlg", R"(dialog 7 CPage "Name" modal
edit 10 "原密碼:" password
edit 11 "確認新密碼:"
group "G"
  radio 20 "甲"
  radio 21 "乙"
buttons
  button 1 "確定" default
  button 2 "取消"
)");
    const auto table = Build("base");
    const auto dialog = *FindDialog(table, 7);
    const auto& first = ControlOf(dialog, 10);
    const auto& second = ControlOf(dialog, 11);
    EXPECT_EQ(first.rect.x, second.rect.x) << "fields stand below each other";
    // The longer label has six characters. At 8 units each behind a margin of 7 the fields can't
    // begin before 55.
    EXPECT_GE(first.rect.x, 7 + 6 * 8) << "behind the widest label";
    EXPECT_GT(second.rect.y, first.rect.y + first.rect.height);
    EXPECT_EQ(first.style & 0x20, 0x20u);

    EXPECT_TRUE(ControlOf(dialog, 20).style & 0x20000) << "starts a group";
    EXPECT_FALSE(ControlOf(dialog, 21).style & 0x20000);

    const auto& cancel = ControlOf(dialog, 2);
    EXPECT_EQ(cancel.rect.x + cancel.rect.width, dialog.rect.width - 7) << "at the lower right";
    EXPECT_EQ(cancel.rect.y + cancel.rect.height, dialog.rect.height - 7);
}

TEST_F(Compile, ReplacesTextsOfTheSimplifiedEdition)
{
    if (std::system("opencc --version > /dev/null 2>&1") != 0)
        GTEST_SKIP() << "the converter is not installed";
    // 101 and 102 are only in the base, so they show the converter's work. 103 is in both trees,
    // and there the edition's own text has to win.
    Write("base/strings/00100.tsv", "101\t關閉(&C)\n102\t代碼%s\\n說明\n103\t軟體\n");
    Write("good/strings/00100.tsv", "103\t软件\n");
    const auto table = Build("good", "base");
    EXPECT_EQ(table.FindString(101), "关闭(&C)");
    EXPECT_EQ(table.FindString(102), "代码%s\n说明");
    EXPECT_EQ(table.FindString(103), "软件");

    // Each text replaces one of the base that it doesn't fit: another mnemonic, another format
    // specifier, or a single part where the base has two with a line break between them.
    struct {
        const char* text;
        const char* fault;
    } cases[] = { { "101\t关闭(&K)\n", "mnemonic" }, { "102\t代码%d\\n说明\n", "format specifiers" },
        { "102\t代码%s\n", "number of parts" } };
    for (const auto& c : cases) {
        // The same file is written again each time, so a case never meets the text of the one
        // before.
        Write("bad/strings/00100.tsv", c.text);
        EXPECT_NE(RefusalOf("bad", "base").find(c.fault), std::string::npos) << RefusalOf("bad", "base");
    }
}
