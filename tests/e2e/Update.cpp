/*
 * Lets the terminal find, download and install updates from a small web server inside the test.
 * UpdateTest signs a shell script as the installer, puts the public key in the terminal's folder
 * and adds the offer to the accounts, all before the terminal starts. The script does no more than
 * leave a file named installed, by which the tests tell whether it ran. Download is checked as
 * well, since a package has to be gone once it is installed or refused. The broker's test does
 * without this server and uses the broker's own publisher key.
 */
#include "demo/broker/HttpServer.h"
#include "demo/broker/SignedPackage.h"
#include "pages/PageCommands.h"
#include "services/ManagerCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace {

// The publisher: has a key, and a server that offers version 9.
class UpdateTest : public testing::Test {
protected:
    // The members exist before this body runs, so the server's port is already known and can go
    // into the offered address.
    UpdateTest()
    {
        Sign("qo 9.0.0");
        auto address = "http://127.0.0.1:" + std::to_string(m_server.Port()) + "/setup";
        terminal.ReplaceInAccounts("</Accounts>",
            R"(<Update App="qo" Version="9.0.0" Lang="TW" Url=")" + address + R"(">更快</Update></Accounts>)");
    }

    // Replaces both the package and the key file, so the last call counts. Call it before the
    // terminal can ask for the package, because Serve answers from the same member.
    void Sign(const std::string& release)
    {
        auto mark = terminal.GetFolder() + "/installed";
        // Writes to a second name and renames it, so that whoever sees the file installed finds it
        // complete. Its content is the script's first argument, which the first test reads back.
        m_package.emplace(
            "#!qo-installer\necho \"$1\" >" + mark + ".new && mv " + mark + ".new " + mark + "\n", release);
        std::ofstream(terminal.GetFolder() + "/Publisher.pem") << m_package->publisherKey;
    }

    void AnswerYes(const std::string& question)
    {
        terminal.WaitFor(TextWith(question));
        terminal.Click(Control(IDYES));
    }
    void ExpectRefusal()
    {
        terminal.Start();
        terminal.SignIn();
        terminal.WaitFor(Text("更快"));
        terminal.Click(Text("下載更新"));
        AnswerYes("是否立即安裝");
        terminal.WaitFor(TextWith("無效的更新安裝程式"));
        terminal.Press("Return");
        terminal.Click(Text("離開"));
        EXPECT_EQ(terminal.Quit(), 0);
        EXPECT_TRUE(std::filesystem::is_empty(terminal.GetFolder() + "/Download"));
    }

    // The checks don't wait, so the login window has to come first: it is the sign that the
    // installer is through and the program is back.
    void ExpectNewStart()
    {
        terminal.WaitFor(Class("CLoginDlg"));
        EXPECT_TRUE(IsInstalled());
        EXPECT_TRUE(std::filesystem::is_empty(terminal.GetFolder() + "/Download"));
    }

    bool IsInstalled() const { return std::filesystem::exists(terminal.GetFolder() + "/installed"); }

    // Its server becomes the terminal's web site, which asks for a component.
    void AskForComponent()
    {
        // The key and version in the manifest return in the signed release, "Viewer 1.10" and the
        // folder, so change them together.
        auto host = "127.0.0.1:" + std::to_string(m_server.Port());
        m_manifest = R"(<Result><Modules><Module Name="元件" UnInstallKey="Viewer" Version="1.10" MustRemove="1")"
                     R"( InstantInstall="1" Path="http://)"
            + host + R"(/setup" Command="/elsewhere"/></Modules></Result>)";
        Sign("Viewer 1.10 " + terminal.GetFolder());
        std::ofstream(terminal.GetFolder() + "/qo.ini", std::ios::app) << "[Site]\nHtmlServer=" << host << "\n";
    }

    Terminal terminal;
    // Atomic because the test sets it while Serve reads it for the server.
    std::atomic<bool> isTamperedWith = false;

private:
    broker::HttpReply Serve(const broker::HttpRequest& request) const
    {
        if (request.path.starts_with("/vandrel"))
            return { .body = m_manifest };
        if (request.path == "/setup.sig")
            return { .body = m_package->signature };
        // The added line leaves the script working as before, and the signature is served
        // unchanged, so only checking one against the other can tell.
        return { .body = m_package->content + (isTamperedWith ? "true\n" : "") };
    }

    std::optional<broker::SignedPackage> m_package;
    std::string m_manifest;
    // Declared last and so destroyed first: the package, manifest and flag that Serve reads
    // outlive the server.
    broker::HttpServer m_server { 0, [](auto&) { return true; }, [this](auto& request) { return Serve(request); } };
};

}

TEST_F(UpdateTest, ATooOldProgramSaysSoAndInstallsTheNewOne)
{
    terminal.Start();
    terminal.EnterLogin("test17", "demo");
    terminal.WaitFor(TextWith("程式版本過舊"));
    terminal.Click(Text("立即安裝"));
    AnswerYes("是否立即安裝");
    AnswerYes("確定關閉");
    ExpectNewStart();
    std::string place;
    std::getline(std::ifstream(terminal.GetFolder() + "/installed"), place);
    EXPECT_TRUE(std::filesystem::exists(place + "/qo")) << place << " isn't where the program lies";
}

TEST_F(UpdateTest, OneThatIsCalledOffWaitsUntilItIsAskedForAgain)
{
    auto start = [&] {
        terminal.Start();
        terminal.SignIn();
        EXPECT_FALSE(IsInstalled());
    };
    // Agrees to the install itself; the answer is for the question after it, whether the terminal
    // may close.
    auto install = [&](const std::string& link, int answer) {
        terminal.Click(Text(link));
        AnswerYes("安裝");
        terminal.WaitFor(TextWith("確定關閉"));
        terminal.Click(Control(answer));
    };
    start();
    install("下載更新", IDNO);
    EXPECT_EQ(terminal.Quit(), 0);

    // A copied page is an unsaved change, so closing leads to one more question, at which the
    // install can still be called off.
    auto installWithChangedPage = [&](const std::string& link) {
        terminal.Choose({ Command("選單"), Command("頁面"), Command(page_command::CopyAsNewPage) });
        install(link, IDYES);
        terminal.WaitFor(TextWith("是否儲存"));
    };
    start();
    installWithChangedPage("安裝下載完成的更新");
    // Cancelling here calls off the install too: the ordinary exit that follows must not run it,
    // which the next start checks.
    terminal.Click(Control(IDCANCEL));
    terminal.Press("alt+F4");
    AnswerYes("確定離開");
    terminal.WaitFor(TextWith("是否儲存"));
    terminal.Click(Control(IDNO));
    EXPECT_EQ(terminal.WaitForEnd(), 0);
    start();
    installWithChangedPage("安裝下載完成的更新");
    EXPECT_EQ(terminal.Terminate(), 0);

    start();
    terminal.RunSecond({});
    terminal.WaitUntil("a second frame", [&] { return Class("CMainFrame").FindAll(terminal.Look()).size() == 2; });
    install("安裝下載完成的更新", IDYES);
    ExpectNewStart();

    // Without this the file from the last install would satisfy ExpectNewStart. The link reads
    // 下載更新 again, as the earlier download has been used up.
    std::filesystem::remove(terminal.GetFolder() + "/installed");
    terminal.SignIn();
    installWithChangedPage("下載更新");
    // Comes while the question about saving is open. Both questions are then asked again, and the
    // install must still go through.
    terminal.SendTrayCommand(manager_command::Exit); // once more
    AnswerYes("確定關閉");
    terminal.WaitFor(TextWith("是否儲存"));
    terminal.Click(Control(IDNO));
    ExpectNewStart();
}

TEST(BrokersUpdate, IsInstalledAfterARefusedTradeLogin)
{
    Terminal terminal;
    terminal.StartBroker();
    auto folder = terminal.GetFolder();
    std::filesystem::copy_file(folder + "/Certificates/Publisher.pem", folder + "/Publisher.pem");
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("選單"), Command("設定"), Command("交易登入...") });
    terminal.EnterTradeLogin("K200000017", "demo0017");
    terminal.WaitFor(TextWith("請先更新程式"));
    terminal.Click(Text("立即安裝"));
    for (auto* question : { "是否立即安裝", "確定關閉" }) {
        terminal.WaitFor(TextWith(question));
        terminal.Click(Control(IDYES));
    }
    // No Start comes before this: the login has to be that of the program that came up after the
    // install.
    terminal.SignIn();
}

TEST_F(UpdateTest, AChangedInstallerIsRefused)
{
    isTamperedWith = true;
    ExpectRefusal();
}

TEST_F(UpdateTest, AnOldInstallerDoesNotComeBack)
{
    // Properly signed, but 0.9.0 while the accounts still offer 9.0.0, so it is the release that
    // must be refused.
    Sign("qo 0.9.0");
    ExpectRefusal();
}

TEST_F(UpdateTest, AComponentOfTheSiteIsInstalledOnce)
{
    AskForComponent();
    for (bool isFirstLogin : { true, false }) {
        terminal.Start();
        terminal.SignIn();
        if (isFirstLogin)
            terminal.WaitUntil("the installer", [&] { return IsInstalled(); });
        EXPECT_EQ(terminal.Quit(), 0);
        // True in the first round, false in the second. The file is deleted after each round, so a
        // repeated install would show, and looking after Quit leaves it time to happen.
        EXPECT_EQ(IsInstalled(), isFirstLogin);
        std::filesystem::remove(terminal.GetFolder() + "/installed");
    }
}
