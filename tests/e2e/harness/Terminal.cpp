/*
 * Runs the program under test on a virtual display with its own window manager and folder, and
 * works it as a user would. Input goes through xdotool to the display, while Look asks the program
 * over its socket for what it shows; the waits repeat Look until a Match is found or the patience
 * ends, and then Fail throws. Programs get their environment when they start, so what changes it,
 * such as StartBroker, CatchOpened or BeginSession, has to come before Start. The calls that wait
 * for the program's end drop it once it has ended, and it must be started again before further
 * use.
 */
#include "tests/e2e/harness/Terminal.h"

#include "demo/broker/FeedPrices.h"
#include "demo/broker/TestBroker.h"
#include "demo/testing/SecondPlugIn.h"
#include "libs/market/demo/DemoMarket.h"
#include "platform/testing/webprocesses.h"
#include "platform/toolkit/core/XtDefs.h"
#include "services/ManagerCommands.h"

#include <csignal>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>
#include <thread>

using namespace std::chrono_literals;

// The program's two libraries share some inline variables with it.
extern "C" const char* __asan_default_options()
{
    // The address sanitizer asks for this at start. The constructor passes the same text on in
    // ASAN_OPTIONS, so that started programs follow it too.
    return "detect_leaks=0:detect_odr_violation=0";
}

namespace {

constexpr const char* MarketStart = "20260105100000"; // a Monday morning
// The first two fields are in CLoginDlg, the other two in CLoginTrade2Dlg.
constexpr int AccountField = 6510;
constexpr int PasswordField = 6511;
constexpr int TradeIDField = 6523;
constexpr int TradePasswordField = 6534;

// A file that doesn't exist reads as an empty text; BeginSession relies on this while it waits for
// one to appear.
std::string ReadFile(const std::string& path)
{
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

std::string MakeFolder()
{
    auto name = (std::filesystem::temp_directory_path() / "e2e-XXXXXX").string();
    // mkdtemp writes the chosen name over the six X in place.
    if (!mkdtemp(name.data()))
        throw std::runtime_error("no folder for the test");
    return name;
}

}

Terminal::Terminal(int monitors)
    : m_folder(MakeFolder())
{
    std::filesystem::create_directory(GetFolder());
    // Home and runtime folder lie in the test's own folder, so tests don't share settings. The
    // empty WAYLAND_DISPLAY and xcb bring Qt to the virtual X display. Start preloads a library,
    // which the sanitizer would refuse if it checked the link order.
    m_environment = { { "HOME", m_folder }, { "XDG_RUNTIME_DIR", m_folder },
        { "DBUS_SESSION_BUS_ADDRESS", "disabled:" }, { "QT_QPA_PLATFORM", "xcb" }, { "WAYLAND_DISPLAY", "" },
        { "TZ", "Asia/Taipei" }, { "LC_ALL", "C.UTF-8" }, { "QO_MARKET_START", MarketStart },
        { "ASAN_OPTIONS", std::string(__asan_default_options()) + ":verify_asan_link_order=0" } };
    StartDisplay(monitors);
}

Terminal::~Terminal()
{
    // WaitForEnd drops a program whose end the test expected, so one that is still held here and
    // has an exit code ended unasked. When an exception is on its way, that already tells of the
    // failure.
    if (auto code = m_program ? m_program->WaitForEnd(0ms) : std::nullopt; code && !std::uncaught_exceptions())
        ADD_FAILURE() << "the program ended by itself with " << *code << "\n" << ReadFile(GetLog());
    if (m_program)
        Kill(); // asked to end, it would take the time to save
    // Both are clients of the display, so it goes last.
    m_sessionManager.reset();
    m_windowManager.reset();
    m_display.reset();
    // After a failure the folder stays, with the log and the picture that Fail names.
    std::error_code error;
    if (!std::uncaught_exceptions() && !testing::Test::HasFailure())
        std::filesystem::remove_all(m_folder, error);
}

void Terminal::StartDisplay(int monitors)
{
    // The server chooses a free number. Without -noreset it would start anew whenever its last client leaves.
    std::vector<std::string> server { "Xvfb", "-displayfd", std::to_string(Process::SocketOfProgram), "-screen", "0",
        FormatText("%dx%dx24", monitors * MonitorSize.cx, MonitorSize.cy), "-nolisten", "tcp", "-noreset" };
    m_display = std::make_unique<Process>(server, m_environment, GetLog());
    // The server writes its number to file 3, which is the socket, once it accepts clients.
    auto number = m_display->ReceiveUntil([](auto& text) { return text.ends_with('\n'); });
    if (!number)
        throw std::runtime_error("no display: " + ReadFile(GetLog()));
    // stoi stops at the line break: "99\n" becomes ":99". What starts from here on finds the
    // display by this.
    m_environment["DISPLAY"] = ":" + std::to_string(std::stoi(*number));
    if (monitors > 1)
        DivideDisplay(monitors);
    // Its start-up command runs when it is ready for windows.
    auto ready = m_folder + "/ready";
    m_windowManager = std::make_unique<Process>(
        std::vector<std::string> { "openbox", "--sm-disable", "--startup", "touch " + ready }, m_environment,
        "/dev/null");
    WaitUntil("the window manager", [&] { return std::filesystem::exists(ready); });
}

void Terminal::DivideDisplay(int monitors)
{
    for (int i = 0; i < monitors; ++i) {
        // Pixels and millimetres. The first takes the place of the one that spans the whole.
        auto place = FormatText("%d/340x%d/210+%d+0", MonitorSize.cx, MonitorSize.cy, i * MonitorSize.cx);
        // The star makes the first monitor the primary one. The display has a single output,
        // called screen, which that monitor takes; the others name none.
        if (!Run({ "xrandr", "--setmonitor", FormatText("%s%d", i == 0 ? "*M" : "M", i), place,
                i == 0 ? "screen" : "none" }))
            throw std::runtime_error("no second monitor: " + ReadFile(m_folder + "/tool.log"));
    }
}

void Terminal::Unplug()
{
    // The order matters: a mode must exist and belong to the output before the output can take it.
    // The second monitor goes before the screen shrinks to 1280 by 800, and the first after it,
    // which leaves the output as the one monitor.
    for (auto& change : std::vector<std::vector<std::string>> {
             { "--newmode", "single", "83.50", "1280", "1352", "1480", "1680", "800", "803", "809", "831" },
             { "--addmode", "screen", "single" }, { "--delmonitor", "M1" },
             { "--output", "screen", "--mode", "single" }, { "--delmonitor", "M0" } }) {
        auto command = change;
        command.insert(command.begin(), "xrandr");
        Run(command);
    }
}

void Terminal::PlugIn()
{
    DivideDisplay(2); // first: the window manager asks for the monitors when the screen grows
    Run({ "xrandr", "--output", "screen", "--mode", FormatText("%dx%d", 2 * MonitorSize.cx, MonitorSize.cy) });
}

// Waits for the tool and gives what it printed, or nothing when it failed or took too long. The
// file stays afterwards, and DivideDisplay quotes it in its message.
std::optional<std::string> Terminal::Run(const std::vector<std::string>& command)
{
    auto output = m_folder + "/tool.log";
    // A Process appends to its log, so the output of the tool before would still be in it.
    std::filesystem::remove(output);
    if (Process(command, m_environment, output).WaitForEnd() != 0)
        return {};
    return ReadFile(output);
}

void Terminal::Fail(const std::string& why)
{
    // Shows the last sight that was read and takes no new one, because the program may be dead or
    // stuck. The picture comes from the display, which doesn't need the program.
    auto picture = m_folder + "/screen.png";
    SavePicture(picture);
    throw std::runtime_error(why + "\n" + Describe(m_lastSight) + ReadFile(GetLog()) + "The screen: " + picture);
}

// ---- The program --------------------------------------------------------------------------------------------------

std::unique_ptr<Process> Terminal::StartProgram(const std::vector<std::string>& arguments, Environment environment)
{
    std::vector<std::string> command { m_programFile, "--root", GetFolder() };
    command.insert(command.end(), arguments.begin(), arguments.end());
    // insert leaves names that are already there, so the caller's values win over the common ones.
    environment.insert(m_environment.begin(), m_environment.end());
    return std::make_unique<Process>(command, environment, GetLog());
}

void Terminal::Start(const std::vector<std::string>& arguments)
{
    // A program from RunSecond gets neither of these two, so Look speaks to this one alone.
    m_program = StartProgram(
        arguments, { { "LD_PRELOAD", m_preloaded }, { "E2E_SOCKET", std::to_string(Process::SocketOfProgram) } });
}

int Terminal::RunSecond(const std::vector<std::string>& arguments)
{
    // The second program is a temporary: if it doesn't end in time, it is stopped before Fail is
    // called.
    auto code = StartProgram(arguments, {})->WaitForEnd();
    if (!code)
        Fail("the second start doesn't end");
    return *code;
}

void Terminal::Enter(const Match& edit, const std::string& text)
{
    Click(edit);
    WaitFor(edit.Focused());
    // Selects the old content, so that the typed text replaces it.
    Press("End shift+Home");
    Type(text);
}

void Terminal::EnterLogin(const std::string& user, const std::string& password)
{
    Enter(Control(AccountField).In(Class("CLoginDlg")), user);
    Enter(Control(PasswordField).In(Class("CLoginDlg")), password);
    Press("Return");
}

void Terminal::SignIn(const std::string& user)
{
    EnterLogin(user, "demo");
    // The title names the user after the login; a frame that is still disabled doesn't count yet.
    WaitFor(Class("CMainFrame").Reading("[" + user + "]").Enabled());
}

int Terminal::Quit()
{
    // The keys go to whichever window is active, so alt+F4 might otherwise close another one.
    WaitFor(Class("CMainFrame").Where("active", &Seen::isActive));
    Press("alt+F4");
    WaitFor(TextWith("確定離開"));
    Click(Control(IDYES));
    return WaitForEnd();
}

int Terminal::WaitForEnd()
{
    auto code = m_program->WaitForEnd();
    if (!code) {
        // Gives Fail a fresh sight to describe. If the program doesn't even answer, Look fails
        // with its own message.
        Look();
        Fail("the program doesn't end");
    }
    // From here the destructor takes the end for an expected one.
    m_program.reset();
    if (*code != 0)
        std::cerr << ReadFile(GetLog());
    return *code;
}

std::optional<int> Terminal::WaitForEnd(std::chrono::milliseconds longest)
{
    auto code = m_program->WaitForEnd(longest);
    // While the program still runs it is kept, and the test can go on with it.
    if (code)
        m_program.reset();
    return code;
}

std::string Terminal::ReadLog() const
{
    return ReadFile(GetLog());
}

std::string Terminal::ListFilesWith(const std::string& secret) const
{
    std::string found;
    for (auto& entry : std::filesystem::recursive_directory_iterator(GetFolder())) {
        auto path = entry.path().string();
        // A folder is judged by its path alone, a file by its path and its content.
        auto content = entry.is_regular_file() ? ReadFile(path) : std::string();
        if ((path + content).find(secret) != std::string::npos)
            found += path + "\n";
    }
    return found;
}

void Terminal::CatchOpened()
{
    // A script of this name comes first in the PATH and takes down what it is asked to open: the
    // argument, the mode of the folder around it, such as 700, and the content of the file. It
    // appends, so several calls stand one after the other.
    auto programs = m_folder + "/programs", opener = programs + "/xdg-open";
    std::filesystem::create_directory(programs);
    std::ofstream(opener) << "#!/bin/sh\n{ echo \"$1\"; stat -c %a \"$(dirname \"$1\")\"; cat \"$1\"; } >>" << m_folder
                          << "/opened 2>/dev/null\n";
    std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
    SetEnvironment("PATH", programs + ":" + std::getenv("PATH"));
}

std::string Terminal::ReadOpened() const
{
    return ReadFile(m_folder + "/opened");
}

int Terminal::Terminate()
{
    m_program->Signal(SIGTERM);
    return WaitForEnd();
}

void Terminal::BeginSession()
{
    // The manager runs what .xsmstartup lists. That is a script which writes down the address that
    // the manager gave it, since the test can't learn it otherwise.
    auto address = m_folder + "/session", client = m_folder + "/client";
    std::filesystem::remove(address);
    std::filesystem::remove(m_folder + "/.XSM-Default"); // or the manager would ask which session to begin
    std::ofstream(client) << "#!/bin/sh\necho $SESSION_MANAGER >" << address << "\n";
    std::filesystem::permissions(client, std::filesystem::perms::owner_all);
    std::ofstream(m_folder + "/.xsmstartup") << client << "\n";
    m_sessionManager = std::make_unique<Process>(std::vector<std::string> { "xsm" }, m_environment, "/dev/null");
    // The shell creates the file before echo fills it, so its existence isn't enough; the line
    // break comes last.
    WaitUntil("the session", [&] { return ReadFile(address).ends_with('\n'); });
    // Programs started from now on belong to the session; one that already runs doesn't.
    m_environment["SESSION_MANAGER"] = CString(ReadFile(address)).Trim();
}

int Terminal::EndSession(int signal)
{
    // The signal goes to the manager, and the program has to end in consequence.
    m_sessionManager->Signal(signal);
    return WaitForEnd();
}

int Terminal::EndDisplay()
{
    m_display->Signal(SIGKILL);
    return WaitForEnd();
}

void Terminal::KillWebPages()
{
    ::KillWebPages(m_program->GetId());
}

void Terminal::KillWebEngine()
{
    ::KillWebEngine(m_program->GetId());
}

void Terminal::Kill()
{
    m_program->Signal(SIGKILL);
    // Its destructor waits for the end, so the program is gone when this returns.
    m_program.reset();
}

void Terminal::ReplaceInAccounts(const std::string& text, const std::string& replacement)
{
    // The test's own copy comes first, so that several replacements add up; the installed file is
    // read for the first one and stays as it is.
    auto own = GetFolder() + "/demo.xml";
    CString accounts = ReadFile(
        std::filesystem::exists(own) ? own : std::filesystem::path(PROGRAM_FILE).replace_filename("demo.xml").string());
    // Without this a test would go on with accounts that it believes changed.
    if (accounts.Replace(text, replacement) == 0)
        throw std::runtime_error("the accounts have no " + text);
    std::ofstream(own) << accounts.Std();
}

template <class Message> void Terminal::Tell(const Message& message)
{
    // The bytes go as they lie in memory, so both sides must be built with the same layout. A
    // QuoteStatus is '=' and the four bytes of its int. No answer comes; a Look afterwards shows
    // that the program has read it.
    m_program->Send(
        std::string(1, Message::Mark) + std::string(reinterpret_cast<const char*>(&message), sizeof message));
}

void Terminal::SendTrayCommand(int id)
{
    TellAsTray({ WM_COMMAND, static_cast<WPARAM>(id) });
}
void Terminal::ClickTray()
{
    // The tray's message carries the mouse event in its lParam.
    TellAsTray({ WM_XTP_TRAYICON, 0, WM_LBUTTONUP });
}

void Terminal::TellAsTray(TrayMessage message)
{
    Look(); // its window exists
    Tell(message);
}

// ---- Trading ------------------------------------------------------------------------------------------------------

broker::TestBroker& Terminal::StartBroker(bool hasSampleDay)
{
    // The first eight digits are the date, the rest the time: "20260105100000" gives 20260105 and
    // 100000.
    auto start = m_environment["QO_MARKET_START"];
    market::MarketOptions market { .date = std::stoi(start.substr(0, 8)),
        .time = std::stoi(start.substr(8)),
        .isFalling = m_environment.contains("QO_MARKET_FALLS") };
    // Prices, news and the broker's market share this one feed, so they can't contradict each
    // other.
    auto feed = std::make_shared<market::DemoMarket>(market);
    broker::Options options { .seed = market.seed,
        .start = broker::StartOf(market),
        .speed = 1,
        .prices = broker::MakeFeedPrices(feed, false),
        .news = broker::MakeFeedNews(feed),
        .market = feed,
        .hasSampleDay = hasSampleDay,
        .checksStamps = false };
    // The real time in seconds at which this broker's market began, beside the market's own start
    // in QO_MARKET_START.
    m_environment["QO_MARKET_SINCE"] = std::to_string(std::time(nullptr));
    m_broker = std::make_unique<broker::TestBroker>(std::move(options));

    std::filesystem::create_directories(GetFolder() + "/Plugin");
    m_broker->SharedKeys().Save(GetFolder() + "/Plugin/tsOryx.keys");
    m_broker->SaveCertificates(GetFolder() + "/Certificates");
    // Appended, so settings that a test has already written to the file stay.
    std::ofstream(GetFolder() + "/qo.ini", std::ios::app)
        << "\n[Site]\nTradeServer=" << m_broker->Address() << "\nNewsServer=" << m_broker->NewsHost()
        << "\nHtmlServer=" << m_broker->NewsHost() << "\nCertificates=" << GetFolder() << "/Certificates\n";
    return *m_broker;
}

void Terminal::AddBroker()
{
    // Plug-ins lie beside the program, which follows no link to itself.
    auto installed = std::filesystem::path(PROGRAM_FILE).parent_path(), own = std::filesystem::path(m_folder) / "bin";
    std::filesystem::create_directories(own / "Plugin");
    for (auto* folder : { "", "Plugin" }) {
        for (auto& file : std::filesystem::directory_iterator(installed / folder)) {
            // The program itself is left out because it is copied below; all other files are
            // links.
            if (file.is_regular_file() && file.path() != PROGRAM_FILE)
                create_symlink(file.path(), own / folder / file.path().filename());
        }
    }
    m_programFile = own / std::filesystem::path(PROGRAM_FILE).filename();
    std::filesystem::copy_file(PROGRAM_FILE, m_programFile);
    AddSecondPlugIn(installed / "Plugin", own / "Plugin");
}

void Terminal::MoveMarketOn(const std::string& time)
{
    // "20260105133000" is read as "20260105 133000". The broker advances by the difference to its
    // own clock, the program gets the moment itself, and so both arrive at the same time.
    auto moment = broker::Time::FromText(time.substr(0, 8) + " " + time.substr(8));
    if (m_broker)
        m_broker->Advance(moment - m_broker->Now());
    Tell(MarketMove { moment.Ms() });
    Look(); // it has moved
}

void Terminal::CutQuoteLine(bool isCut)
{
    Tell(QuoteLine { isCut });
}

void Terminal::ReportQuoteStatus(int code)
{
    Tell(QuoteStatus { code });
}

void Terminal::EnterTradeLogin(const std::string& user, const std::string& password)
{
    Enter(Control(TradeIDField).In(Class("CLoginTrade2Dlg")), user);
    Enter(Control(TradePasswordField).In(Class("CLoginTrade2Dlg")), password);
    Press("Return");
}

void Terminal::SignInToTrading(const std::string& user)
{
    SendTrayCommand(manager_command::FirstConnect);
    // The password comes from the broker, so StartBroker must have run.
    EnterTradeLogin(user, m_broker->Password(user));
    WaitOutTradeLogin();
}

void Terminal::StartTrading()
{
    Start();
    SignIn();
    SignInToTrading();
}

broker::TestBroker& Terminal::StartTradingAt(const std::string& time)
{
    // StartBroker reads the start time from the environment and writes the settings with its
    // address, so the time is set before it and the program starts after it.
    SetMarketStart(time);
    auto& broker = StartBroker();
    StartTrading();
    return broker;
}

void Terminal::StoreSettings(const std::string& file, const std::string& text) const
{
    auto folder = std::filesystem::path(GetFolder()) / "User/demo/Data";
    create_directories(folder);
    std::ofstream(folder / file) << text;
}

void Terminal::WaitOutTradeLogin()
{
    auto reminder = Class("LoginAlertDlg");
    WaitUntilGone(Class("CLoginTrade2Dlg"));
    WaitUntil("the end of the trade login", [&] {
        // The reminder may come or not, and may come late, so each round looks for it anew.
        if (Shows(reminder)) {
            Click(Control(IDOK).In(reminder));
            WaitUntilGone(reminder);
        }
        // All conditions are judged on one sight; with a look for each, a dialog could open
        // between two of them unnoticed.
        auto sight = Look();
        return !Class("CMainFrame").Enabled().FindAll(sight).empty()
            && std::ranges::all_of(std::array { "LoginAlertDlg", "CCASignCheck", "CLoginIDUpdateDlg" },
                [&](auto* name) { return Class(name).FindAll(sight).empty(); });
    });
}

// ---- Looking ------------------------------------------------------------------------------------------------------

Sight Terminal::Look()
{
    m_program->Send("?");
    // A sight with nothing in it is one line break, so the test for two would wait in vain.
    auto lines = m_program->ReceiveUntil([](auto& text) { return text == "\n" || text.ends_with("\n\n"); });
    if (!lines) {
        // The socket of a dying program can close a little before its exit code is there. The
        // pause tells an end from a program that hangs.
        auto code = m_program->WaitForEnd(5s);
        Fail(code ? "the program ended with " + std::to_string(*code) : "the program doesn't answer");
    }
    return m_lastSight = ReadSight(*lines);
}

void Terminal::WaitUntil(const std::string& what, const std::function<bool()>& condition)
{
    auto end = std::chrono::steady_clock::now() + Patience;
    // The condition is tried at least once. Fail throws, so a caller may take it as fulfilled
    // after the return.
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end)
            Fail("waited in vain for " + what);
        std::this_thread::sleep_for(10ms);
    }
}

Seen Terminal::WaitFor(const Match& match)
{
    std::vector<Seen> found;
    WaitUntil(match.GetName(), [&] { return !(found = match.FindAll(Look())).empty(); });
    // With several matches the first in the sight counts; a window stands before what it holds.
    return found.front();
}

void Terminal::WaitUntilGone(const Match& match)
{
    WaitUntil("the end of " + match.GetName(), [&] { return !Shows(match); });
}

std::string Terminal::ColorAt(CPoint screen)
{
    // The point 30, 40 becomes "1x1+30+40", a picture of one pixel.
    auto pixel = "1x1+" + std::to_string(screen.x) + "+" + std::to_string(screen.y);
    auto color = Run({ "import", "-silent", "-window", "root", "-crop", pixel, "-format", "%[hex:p{0,0}]", "info:" });
    if (!color)
        Fail("no picture of the screen");
    return *color;
}

void Terminal::SavePicture(const std::string& file)
{
    Run({ "import", "-window", "root", file });
}

void Terminal::KeepPicture(const std::string& name)
{
    if (auto* folder = getenv("PICTURES"))
        SavePicture(std::string(folder) + "/" + name + ".png");
}

// ---- Input --------------------------------------------------------------------------------------------------------

void Terminal::Input(std::vector<std::string> arguments)
{
    arguments.insert(arguments.begin(), "xdotool");
    // The tool's name is now at the front, so the second argument is the xdotool command that
    // failed.
    if (!Run(arguments))
        Fail("xdotool " + arguments[1] + " failed");
}

// The program knows of a new window before the window manager has shown it; that gives it the keyboard last.
void Terminal::WaitForKeyboard()
{
    WaitUntil("the keyboard", [&] {
        // The display and the program must agree: the title of the window that has the focus has
        // to be that of the window which the program calls active. Trim takes off the line break
        // that xdotool prints.
        auto title = Run({ "xdotool", "getwindowfocus", "getwindowname" });
        auto active = Window("").Where("active", &Seen::isActive).FindAll(Look());
        return title && !active.empty() && CString(*title).Trim() == CString(active.front().text);
    });
}

CPoint Terminal::Reach(const Match& match)
{
    auto usable = match.Enabled().Where("not covered", [](auto& seen) { return !seen.isCovered; });
    auto place = WaitFor(usable).rect;
    WaitUntil(match.GetName() + " to rest", [&] {
        WaitForKeyboard();
        // Stores the new place and compares it with the one before. Something seen at 100, 120 and
        // 120 from the left is at rest in the second round.
        auto before = std::exchange(place, WaitFor(usable).rect);
        return before == place;
    });
    return place.CenterPoint();
}

void Terminal::MoveTo(CPoint screen)
{
    Input({ "mousemove", std::to_string(screen.x), std::to_string(screen.y) });
}

void Terminal::AvoidDoubleClick(CPoint screen) const
{
    constexpr int NearPixels = 10;
    constexpr auto DoubleClickTime = 600ms;
    // After a click at 100, 100 one at 105, 92 is near, with distances of 5 and 8, and waits until
    // 600 ms after the first. If that time has passed, there is no pause.
    if (auto [place, time] = m_lastClick;
        std::abs(place.x - screen.x) < NearPixels && std::abs(place.y - screen.y) < NearPixels)
        std::this_thread::sleep_until(time + DoubleClickTime);
}

void Terminal::ClickAt(CPoint screen, Button button)
{
    MoveTo(screen);
    // In X the wheel's turns are buttons above the right one; they make no double click and need
    // no pause.
    if (button <= RightButton)
        AvoidDoubleClick(screen);
    Input({ "click", "--delay", "0", std::to_string(button) });
    m_lastClick = { screen, std::chrono::steady_clock::now() };
}

void Terminal::DoubleClick(const Match& match)
{
    auto place = Reach(match);
    MoveTo(place);
    AvoidDoubleClick(place);
    // On a busy machine shorter pauses vanish, and two presses of one moment are no double click.
    Input({ "click", "--repeat", "2", "--delay", "100", std::to_string(LeftButton) });
}

void Terminal::ResizeWindow(CSize size)
{
    WaitForKeyboard();
    // getactivewindow leaves its window to the command that follows it in the same call.
    Input({ "getactivewindow", "windowsize", std::to_string(size.cx), std::to_string(size.cy) });
}

void Terminal::MinimizeWindow()
{
    WaitForKeyboard();
    Input({ "getactivewindow", "windowminimize", "--sync" });
}

void Terminal::ClickWhileBusy(const std::vector<CPoint>& places)
{
    // The display keeps the clicks until the program goes on and finds them all waiting. A stopped
    // program can't answer Look, so the places must be known beforehand.
    m_program->Signal(SIGSTOP);
    for (auto place : places)
        Input({ "mousemove", std::to_string(place.x), std::to_string(place.y), "click", std::to_string(LeftButton) });
    m_program->Signal(SIGCONT);
}

void Terminal::HoldWindowManager(bool isHeld)
{
    m_windowManager->Signal(isHeld ? SIGSTOP : SIGCONT);
}

void Terminal::DragAt(CPoint from, CPoint to)
{
    constexpr int Steps = 4;
    MoveTo(from);
    AvoidDoubleClick(from);
    Input({ "mousedown", std::to_string(LeftButton) });
    for (int step = 1; step <= Steps; ++step) {
        Look(); // moves that wait together would count as one
        // Whole numbers: from 100 to 200 the steps are 125, 150, 175 and 200. The last lands
        // exactly on the target, whatever the others lose by rounding.
        MoveTo({ from.x + (to.x - from.x) * step / Steps, from.y + (to.y - from.y) * step / Steps });
    }
    Look();
    Input({ "mouseup", std::to_string(LeftButton) });
}

void Terminal::Choose(const std::vector<Match>& path)
{
    // The first step may be anywhere, such as on a menu bar; later ones must be in an open popup,
    // so that a like command elsewhere isn't clicked. Comparing addresses keeps this right when
    // two steps have the same name.
    for (auto& step : path)
        Click(&step == &path.front() ? step : step.In(Class("CXTPPopupBar")));
}

void Terminal::BeginPage(const std::string& kind)
{
    Click(Command("開啟新頁"));
    Click(Control(IDOK).Reading("確定"));
    // The new page has an empty pane, whose context menu offers the kinds by the start of their
    // caption.
    RightClick(Class("CUnassignedPaneWnd"));
    Click(Command(kind));
}

void Terminal::Type(const std::string& text)
{
    WaitForKeyboard();
    // After the two dashes a text that begins with a dash isn't taken for an option.
    Input({ "type", "--delay", "0", "--", text });
}

void Terminal::Press(const std::string& keys)
{
    WaitForKeyboard();
    PressAnywhere(keys);
}

void Terminal::PressWhileBusy(const std::string& leading, const std::string& keys)
{
    // Asks the display alone, since WaitForKeyboard needs an answer from the program, which is
    // stopped here.
    auto findFocus = [&] { return Run({ "xdotool", "getwindowfocus" }); };
    auto before = findFocus();
    m_program->Signal(SIGSTOP);
    PressAnywhere(leading);
    // The leading keys must move the focus without the program's help, or this waits in vain. The
    // other keys then go to the new window and wait there for the program.
    WaitUntil("another window", [&] { return findFocus() != before; });
    PressAnywhere(keys);
    m_program->Signal(SIGCONT);
}

void Terminal::PressAnywhere(const std::string& keys)
{
    std::vector<std::string> arguments { "key", "--delay", "0" };
    std::istringstream names(keys);
    // Blanks separate the keys: "End shift+Home" is two arguments, pressed one after the other.
    for (std::string name; names >> name;)
        arguments.push_back(name);
    Input(arguments);
    // The display's clock is coarser than ours: a look just after the last key would count as one before it.
    constexpr auto ClockGrain = 12ms;
    std::this_thread::sleep_for(ClockGrain);
}
