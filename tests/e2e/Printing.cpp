/*
 * Opens the preview and the print dialog of the running terminal, prints into a PDF file, and
 * checks what is left of the main window when the preview ends. The fixture is itself a Terminal,
 * so each test starts with a new one and calls the harness directly.
 */
#include "platform/file/file.h"
#include "services/ManagerCommands.h"
#include "shell/FrameCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <filesystem>
#include <gtest/gtest.h>

namespace {

constexpr int PreviewCommand = 6007, SettingsButton = 8435, ZoomList = 8434, PrintButton = 58116, Landscape = 8432;

const auto Preview = Class("CQOPreviewView");
const auto PrintDialog = Class("CQOPrintDialog");
const auto Quotes = Class("CQuotePaneWnd");

class Printing : public testing::Test, protected Terminal {
protected:
    void OpenPreview()
    {
        Choose({ Command(MenuButton), Command("頁面").In(Class("CXTPPopupBar")), Command(PreviewCommand) });
        WaitFor(Preview);
    }

    std::string SaveAsPdf()
    {
        Click(Control(IDOK).In(PrintDialog));
        WaitFor(Class("CFileDialog"));
        auto file = GetFolder() + "/page.pdf";
        Press("ctrl+a");
        Type(file);
        Press("Return");
        // Return only starts the writing, and a file may be there half written. The mark %%EOF
        // ends a PDF, and a file that can't be read yet counts as empty, so the wait goes on.
        WaitUntil(
            "the whole file", [&] { return ReadWholeFile(file).value_or("").find("%%EOF") != std::string::npos; });
        return *ReadWholeFile(file);
    }
};

}

TEST_F(Printing, APageGoesFromThePreviewIntoAFile)
{
    Start();
    SignIn();
    // Taken before the preview, to see below that printing leaves the list's colours on the screen
    // as they were.
    auto screenColor = WaitFor(Text("2330.TW").In(Quotes)).color;
    OpenPreview();
    Click(Control(SettingsButton));
    Click(Control(Landscape).In(PrintDialog));
    Click(Control(IDOK).In(PrintDialog));
    Click(Preview);
    WaitFor(Control(ZoomList).Reading("75%"));

    Click(Control(PrintButton));
    // A4 measures 595 by 842 points, so a page 842 wide is landscape.
    EXPECT_NE(SaveAsPdf().find("/MediaBox [0 0 842"), std::string::npos); // lies on its side
    EXPECT_EQ(WaitFor(Text("2330.TW").In(Quotes)).color, screenColor);
    EXPECT_EQ(Quit(), 0);
}

TEST_F(Printing, HeadlinesGoIntoTheChosenFile)
{
    constexpr int ActiveCell = 1057;
    Start();
    SignIn();
    Click(Text("全部新聞"));
    WaitFor(Class("CNewsPaneWnd"));
    Press("ctrl+p");
    Click(Control(ActiveCell).In(PrintDialog));
    EXPECT_FALSE(SaveAsPdf().empty());
    EXPECT_EQ(Quit(), 0);
}

TEST_F(Printing, ThePreviewEndsAloneOrWithTheProgram)
{
    constexpr int TrayExit = 1942;
    Start();
    SignIn();
    Click(Text("2330.TW").In(Quotes));
    for (auto* key : { "Escape", "alt+F4" }) {
        OpenPreview();
        // Either key may close the preview only; the list that was clicked before has to get the
        // focus back.
        Press(key);
        WaitUntilGone(Preview);
        WaitFor(Quotes.Focused());
    }
    OpenPreview();
    Click(Control(SettingsButton));
    WaitFor(PrintDialog);
    SendTrayCommand(TrayExit);
    // The exit comes while the print dialog stands over the preview, and the process must still
    // end with 0.
    Click(Control(IDYES));
    EXPECT_EQ(WaitForEnd(), 0);
}

// Three seconds after the last click the program keeps what has changed, for the next start after a crash.
TEST_F(Printing, ALongLookAtThePreviewKeepsTheBars)
{
    Start();
    SignIn();
    WaitFor(Text("2330.TW").In(Quotes));
    OpenPreview();
    auto start = std::chrono::steady_clock::now();
    // Five seconds are more than the three named above, so the keeping falls into the time when
    // the preview is open.
    WaitUntil(
        "the user has looked", [&] { return std::chrono::steady_clock::now() - start > std::chrono::seconds(5); });
    Press("Escape");
    WaitUntilGone(Preview);
    WaitFor(Command(MenuButton));
    EXPECT_EQ(Quit(), 0);
}

TEST_F(Printing, ALogoutEndsThePreviewAndKeepsTheBars)
{
    Start();
    SignIn();
    WaitFor(Text("2330.TW").In(Quotes));
    OpenPreview();
    SendTrayCommand(manager_command::Logout);
    Click(Control(IDYES));
    WaitUntilGone(Preview);
    WaitFor(Command(MenuButton));
    EXPECT_EQ(Quit(), 0);
}
