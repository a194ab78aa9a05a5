#include "platform/file/file.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(News, AreReadInTheirWindowAndSaved)
{
    const auto Bar = Class("CEazyToolBar"), Menu = Class("CXTPPopupBar");
    constexpr int SaveButton = 9590, CloseButton = 9596;
    constexpr const char* Title = "早盤焦點：電子權值股表現活絡";
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("資訊").In(Bar), Command("即時新聞").In(Menu) });

    // The list of one category has no text below it.
    terminal.Click(Text(Title));
    terminal.Click(Control(SaveButton));
    terminal.WaitFor(Class("CFileDialog"));
    auto file = terminal.GetFolder() + "/news.htm";
    terminal.Press("ctrl+a");
    terminal.Type(file);
    terminal.Press("Return");
    terminal.WaitUntil(
        "the saved page", [&] { return ReadWholeFile(file).value_or("").find(Title) != std::string::npos; });
    terminal.Click(Control(CloseButton));
    terminal.WaitUntilGone(Control(CloseButton));
    EXPECT_EQ(terminal.Quit(), 0);
}
