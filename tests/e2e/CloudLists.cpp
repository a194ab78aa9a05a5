#include "demo/broker/TestBroker.h"
#include "services/ManagerCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

TEST(CloudLists, ComeBackInANewProfile)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    auto profile = terminal.GetFolder() + "/User/demo";
    std::filesystem::create_directories(profile + "/Data");
    std::ofstream(profile + "/Data/SymbolList.xml")
        << "<SymbolList Default='0'><List ID='Mine' Name='Mine' Value='1101.TW,2330.TW'/></SymbolList>";
    auto isSynced = [&] {
        auto arrivals = broker.Arrivals();
        return std::ranges::count(arrivals, "euserfile", &broker::Arrival::page) >= 2; // read, then written
    };
    terminal.StartTrading();
    terminal.WaitUntil("the lists to go to the broker", isSynced);
    terminal.Choose({ Command("選單"), Command("設定"), Command("雲端自選股設定...") });
    terminal.WaitFor(Class("CloudSettingsDlg"));
    terminal.KeepPicture("cloud-settings");
    terminal.Click(Control(IDCANCEL).In(Class("CloudSettingsDlg")));
    EXPECT_EQ(terminal.Quit(), 0);

    std::filesystem::remove_all(profile);
    terminal.StartTrading();
    terminal.WaitUntil("the list in the new profile", [&] {
        std::ifstream file(profile + "/Data/SymbolList.xml");
        return std::string(std::istreambuf_iterator<char>(file), {}).find("\"Mine\"") != std::string::npos;
    });
    terminal.Choose({ Command("選單"), Command("設定"), Command("雲端自選組合回復...") });
    terminal.WaitFor(Class("CloudHistoryDlg"));
    terminal.KeepPicture("cloud-history");
    terminal.Click(Control(IDOK).In(Class("CloudHistoryDlg")));
    terminal.WaitUntilGone(Class("CloudHistoryDlg"));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(CloudLists, OfOtherProgramsAreEditedHere)
{
    auto lists = Window("雲端商品組合");
    Terminal terminal;
    auto& broker = terminal.StartBroker(true);
    auto openList = [&] {
        terminal.Choose({ Command("選單"), Command("設定"), Command("雲端商品組合(C)...") });
        terminal.DoubleClick(Text("手機自選").In(lists));
        terminal.WaitFor(Text("HSI.HK"));
    };
    auto addSymbol = [&](const std::string& code) {
        terminal.Type(code);
        terminal.WaitFor(Text(code + ".HK"));
        terminal.Press("Return");
        terminal.Click(Control(IDOK));
    };
    terminal.StartTrading();
    openList();
    terminal.KeepPicture("cloud-list");
    addSymbol("HSCEI");
    broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "1500", .page = "eSymbolList", .hits = 2 });
    terminal.Click(Control(IDOK).In(lists));
    EXPECT_EQ(terminal.Quit(), 0); // with the list still on its way
    terminal.StartTrading();
    openList();
    terminal.WaitFor(Text("HSCEI.HK"));
    terminal.Click(Control(IDCANCEL));
    terminal.Click(Control(IDCANCEL).In(lists));

    // After the logout from trading it is still there, and the next login brings the change to the broker.
    terminal.SendTrayCommand(manager_command::FirstDisconnect);
    terminal.Click(Control(IDYES));
    terminal.WaitUntil("the logout", [&] { return broker.Arrivals().back().page == "elogout"; });
    openList();
    addSymbol("0700");
    terminal.Click(Control(IDOK).In(lists));
    EXPECT_EQ(terminal.Quit(), 0);
    terminal.StartTrading();
    openList();
    terminal.WaitFor(Text("0700.HK"));
    terminal.KeepPicture("cloud-list-after-logout");
}

// Two share one desktop user; each has a login to the quotes and one to trading.
TEST(CloudLists, AreJoinedWithThoseOfAnotherClientOnlyAtHisWord)
{
    constexpr auto She = "K200000001", He = "K200000002";
    constexpr int SyncLists = 1101;
    const auto settings = Class("CloudSettingsDlg");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    auto keepList = [&](const std::string& user, const std::string& name) {
        auto folder = terminal.GetFolder() + "/User/" + user + "/Data";
        std::filesystem::create_directories(folder);
        std::ofstream(folder + "/SymbolList.xml")
            << "<SymbolList Default='0'><List ID='" << name << "' Name='" << name << "' Value='2330.TW'/></SymbolList>";
    };
    auto signIn = [&](const char* client, int requests) {
        auto count = [&] { return std::ranges::count(broker.Arrivals(), "euserfile", &broker::Arrival::page); };
        auto before = count();
        terminal.SignInToTrading(client);
        terminal.WaitUntil("the exchange with the cloud", [&] { return count() >= before + requests; });
    };
    auto hasHisList = [&] {
        std::ifstream file(terminal.GetFolder() + "/User/demo/Data/SymbolList.xml");
        return std::string(std::istreambuf_iterator<char>(file), {}).find("His") != std::string::npos;
    };
    keepList("delayed", "His");
    keepList("demo", "Hers");
    terminal.Start();
    terminal.SignIn("delayed");
    signIn(He, 2); // read, then written
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    terminal.SignIn();
    for (auto [client, requests] : { std::pair(He, 0), { She, 2 }, { He, 0 } }) {
        signIn(client, requests);
        terminal.Choose({ Command("選單"), Command("設定"), Command("雲端自選股設定...") });
        EXPECT_EQ(terminal.WaitFor(Control(SyncLists).In(settings)).isChecked, client == She);
        EXPECT_FALSE(hasHisList());
        terminal.KeepPicture(std::string("cloud-settings-") + client);
        terminal.Click(Control(IDCANCEL).In(settings));
        terminal.WaitUntilGone(settings);
        terminal.SendTrayCommand(manager_command::FirstDisconnect);
        terminal.Click(Control(IDYES));
        terminal.WaitUntil("the logout", [&] { return broker.Arrivals().back().page == "elogout"; });
    }
    signIn(He, 0);
    terminal.Choose({ Command("選單"), Command("設定"), Command("雲端自選股設定...") });
    terminal.Click(Control(SyncLists).In(settings));
    terminal.Click(Control(IDOK).In(settings));
    terminal.WaitUntil("his list beside hers", hasHisList);
    EXPECT_EQ(terminal.Quit(), 0);
}
