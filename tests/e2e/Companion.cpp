#include "demo/broker/TestBroker.h"
#include "platform/file/registry.h"
#include "platform/net/localsocket.h"
#include "platform/net/pipe.h"
#include "tests/e2e/harness/Terminal.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <mutex>
#include <sstream>
#include <sys/socket.h>

namespace {

std::string ReadFile(const std::string& path)
{
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

// The companion program of the US market, as the terminal knows it: an entry in the settings, a main window, two pipes.
class Companion {
public:
    explicit Companion(const std::string& folder)
        : m_folder(folder)
        , m_window((setenv("XDG_RUNTIME_DIR", std::filesystem::path(folder).parent_path().c_str(), 1),
              GetLocalSocketPath("ZoltFrameMgrZoltUS.window")))
    {
        SetRegistryFolder(folder);
        std::ofstream(GetProgram()) << "#!/bin/sh\n"
                                    << "printf '%s' \"$1\" >" << folder << "/arguments\n"
                                    << "printf '%s' \"$WVUS_RWKEY\" >" << folder << "/key\n";
        std::filesystem::permissions(GetProgram(), std::filesystem::perms::owner_all);
        SetValue("FullPath", GetProgram());
    }

    bool WasStarted() const { return !GetKey().empty(); }
    std::string GetKey() const { return ReadFile(m_folder + "/key"); }
    std::string GetArguments() const { return ReadFile(m_folder + "/arguments"); }

    void LogIn()
    {
        SetValue("KVRwKey", GetKey());
        ASSERT_TRUE(m_window.Open(SOCK_STREAM));
        ASSERT_TRUE(m_pipe.Open("DataPipeZoltUS_WVUS", [this](CString message) {
            std::lock_guard lock(m_lock);
            m_heard.push_back(message.Std());
        }));
        Say("loginstate", R"("state":"1")");
    }
    void Say(const std::string& action, const std::string& texts)
    {
        ASSERT_TRUE(SendToPipe(
            "DataPipeqo_KV", action + R"(;WVUSPARAM{"params":{"token":")" + GetKey() + "\"," + texts + "}}", 1000));
    }
    // With the user's key.
    bool Heard(const std::string& action, const std::string& part = "")
    {
        std::lock_guard lock(m_lock);
        return std::ranges::any_of(m_heard, [&](auto& message) {
            return message.starts_with(action + ";KVPARAM") && message.find(part) != message.npos
                && message.find('"' + GetKey() + '"') != message.npos;
        });
    }

private:
    std::string GetProgram() const { return m_folder + "/companion.sh"; }
    static void SetValue(const char* name, const std::string& text)
    {
        CRegKey key;
        key.Create(HKEY_CURRENT_USER, "Software\\Zolt\\ZoltUS\\AppList\\ZoltUS");
        key.SetString(name, text);
    }

    std::string m_folder;
    LocalListener m_window;
    std::mutex m_lock;
    std::vector<std::string> m_heard;
    PipeServer m_pipe;
};

TEST(Companion, TheTerminalStartsItAndBothSpeakWithEachOther)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker(true);
    auto orders = broker.Orders().size();
    terminal.ReplaceInAccounts(
        R"(<Exchange ID="20")", R"(<Exchange ID="12" RealTime=",9:1" Remark="美國"/><Exchange ID="20")");
    Companion companion(terminal.GetFolder());
    terminal.StartTrading();

    terminal.Type("AAPL.US");
    terminal.Press("Return");
    auto link = Text("開啟美股程式");
    terminal.Click(link);
    terminal.WaitUntil("the companion", [&] { return companion.WasStarted(); });
    EXPECT_NE(companion.GetArguments().find(R"("Action":"exectick?AAPL.US")"), std::string::npos);
    EXPECT_EQ(companion.GetArguments().find(companion.GetKey()), std::string::npos);

    companion.LogIn();
    companion.Say("getlist", R"("listid":"ALLUSLIST")");
    terminal.WaitUntil("the watch list", [&] { return companion.Heard("syncSymbollist", "ALLUSLIST"); });
    companion.Say("refreshallholding", R"("x":"")");
    terminal.WaitUntil("the holdings", [&] { return companion.Heard("syncSymbollist", R"("type" : "6")"); });
    terminal.Click(link);
    terminal.WaitUntil("the trend page", [&] { return companion.Heard("exectick", "AAPL.US"); });

    terminal.RightClick(Class("CTickChartWnd"));
    terminal.Click(Command("美股技術分析"));
    terminal.WaitUntil("the chart page", [&] { return companion.Heard("execk", "AAPL.US"); });

    companion.Say("quote2trade", R"("symbolid":"AAPL.US","bs":"83","price":"123.45")");
    terminal.WaitFor(Text("123.45").In(Class("CTradeBar")));
    EXPECT_EQ(terminal.Quit(), 0);
    EXPECT_TRUE(companion.Heard("closewvus"));
    EXPECT_EQ(broker.Orders().size(), orders); // a price is no order
}

}
