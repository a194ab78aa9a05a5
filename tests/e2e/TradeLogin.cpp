/*
 * Takes the trade login through its ways in and its failures: from the menu, as the only login of
 * an edition marked for trading, and with a broker that is wrongly addressed or incomplete. The
 * tests write the settings file before the start and judge by the dialogs and by the requests the
 * broker has received.
 */
#include "demo/broker/TestBroker.h"
#include "services/ManagerCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace {

// Looks through all requests so far for this exact page name, so it stays true once the page has
// come.
bool HasArrived(broker::TestBroker& broker, const std::string& page)
{
    return std::ranges::count(broker.Arrivals(), page, &broker::Arrival::page) > 0;
}

TEST(TradeLogin, FromTheMenuAfterAWrongPassword)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker(true);
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("選單"), Command("設定"), Command("交易登入...") });
    terminal.EnterTradeLogin("k200000001", "wrong");
    terminal.Click(Control(IDOK).Reading("確定"));
    terminal.WaitFor(TextWith("帳號或密碼錯誤"));
    terminal.Type("demo0001");
    // Keeps the login under way long enough for the second Return to fall into it.
    broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "700", .page = "eLogin" });
    terminal.Press("Return Return"); // the second one doesn't give it up
    terminal.WaitOutTradeLogin();
    terminal.WaitUntil("the holdings", [&] { return HasArrived(broker, "ertposition"); });
    EXPECT_EQ(terminal.Quit(), 0);
    // Asked after the end, because the logout is sent while the program quits.
    EXPECT_TRUE(HasArrived(broker, "elogout"));
}

TEST(TradeLogin, CarriesTheWholeLoginInAMarkedEdition)
{
    Terminal terminal;
    std::ofstream(terminal.GetFolder() + "/qo.ini") << "[App]\nEdition=Trade\n";
    auto sounds = terminal.GetFolder() + "/sounds.raw";
    // Makes the default sound device write into a file and play nothing. The size of the file then
    // tells whether there was a sound.
    std::ofstream(terminal.GetFolder() + "/sounds.conf")
        << "pcm.!default { type file file \"" << sounds << "\" slave.pcm { type null } }\n";
    terminal.SetEnvironment("ALSA_CONFIG_PATH", terminal.GetFolder() + "/sounds.conf");
    auto& broker = terminal.StartBroker(true);
    terminal.Start();
    terminal.WaitFor(Window("系統公告"));
    terminal.EnterTradeLogin("K200000001", "demo0001");
    terminal.WaitOutTradeLogin();
    terminal.WaitFor(Text("2330.TW").In(Class("CQuotePaneWnd")));
    terminal.WaitFor(Class("CMainFrame").Enabled());

    // The file comes into being only with the first use of the device, so a missing one counts as
    // silence.
    auto heard = [&] { return std::filesystem::exists(sounds) ? std::filesystem::file_size(sounds) : 0; };
    EXPECT_EQ(heard(), 0u);
    auto orders = broker.Orders();
    auto open = std::ranges::find_if(orders, [](auto& order) { return order.IsOpen() && order.symbol == "2330"; });
    ASSERT_NE(open, orders.end());
    // Moving the market to the order's own price fills it, and the report of that has to be heard.
    broker.SetPrice(open->symbol, open->price);
    terminal.WaitUntil("the sound of its report", [&] { return heard() > 0; });
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(TradeLogin, WaitsAtTheStartForABrokerThatCanBeUsed)
{
    Terminal terminal;
    auto file = terminal.GetFolder() + "/qo.ini";
    std::ofstream(file) << "[App]\nEdition=Trade\n[Site]\nTradeServer=ftp://nowhere\n";
    terminal.Start();
    terminal.WaitFor(TextWith("位址須以 https:// 開頭"));
    // Opening the file anew drops the wrong address, and the retry below reads it again without a
    // restart.
    std::ofstream(file) << "[App]\nEdition=Trade\n";
    terminal.StartBroker();
    terminal.Click(Control(IDRETRY));
    terminal.WaitFor(Class("CLoginTrade2Dlg"));
}

TEST(TradeLogin, NamesWhatABrokerOfOnesOwnStillLacks)
{
    Terminal terminal;
    terminal.StartBroker();
    auto keys = terminal.GetFolder() + "/Plugin/tsOryx.keys";
    // Taken away between the two starts, so the broker is there but the terminal finds no keys for
    // it. The message must name the path.
    std::filesystem::remove(keys);
    terminal.Start();
    terminal.SignIn();
    terminal.SendTrayCommand(manager_command::FirstConnect);
    terminal.EnterTradeLogin("K200000001", "demo0001");
    terminal.WaitFor(TextWith(keys));
    terminal.KeepPicture("no-keys");
}

TEST(TradeLogin, SaysWhyNoBrokerCanBeUsed)
{
    Terminal terminal;
    std::ofstream(terminal.GetFolder() + "/qo.ini") << "[Site]\nTradeServer=http://broker.example\n";
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("選單"), Command("設定"), Command("交易登入...") });
    // The refusal shows the address with a slash added at its end.
    terminal.WaitFor(TextWith("[http://broker.example/]"));
    terminal.KeepPicture("unsafe-broker");
}

}
