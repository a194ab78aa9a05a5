#pragma once

#include "tests/e2e/harness/Process.h"
#include "tests/e2e/harness/Sight.h"

#include <memory>

namespace broker {
class TestBroker;
}

// A user at the terminal: a display, a folder that outlasts the program's starts, a mouse and a keyboard. A step that
// can't be done throws, which ends the test with what was on the screen.
class Terminal {
public:
    static constexpr CSize MonitorSize { 1280, 800 };

    explicit Terminal(int monitors = 1); // side by side
    ~Terminal();

    // ---- The program
    void Start(const std::vector<std::string>& arguments = {});
    int RunSecond(const std::vector<std::string>& arguments); // beside the first; its exit code
    void EnterLogin(const std::string& user, const std::string& password);
    void SignIn(const std::string& user = "demo"); // until the frame is the user's
    int Quit(); // closes the only frame and says yes; the exit code
    int WaitForEnd();
    std::optional<int> WaitForEnd(std::chrono::milliseconds longest); // nothing while it runs
    int Terminate(); // as the system does when it goes down
    void BeginSession(); // before Start: of the desktop, with a manager that the program hears
    int EndSession(int signal); // to the manager: an order to end, or its own crash
    void Unplug(); // the second of two monitors
    void PlugIn();
    void Kill();
    int EndDisplay(); // and with it the program
    void KillWebPages();
    void KillWebEngine(); // and its pages; none can be started any more
    void SetMarketStart(const std::string& time) { m_environment["QO_MARKET_START"] = time; } // yyyymmddhhmmss
    void MoveMarketOn(const std::string& time); // of the running program and its broker, which live through it
    void TellClockChange() { TellAsTray({ WM_TIMECHANGE }); } // as the system does after a sleep
    void Preload(const std::string& library) { m_preloaded += ":" + library; } // before Start
    void CutQuoteLine(bool isCut = true); // until it is called with false
    void ReportQuoteStatus(int code); // a ConnCode; the line stands meanwhile
    std::string ReadLog() const; // what it printed
    void CatchOpened(); // before Start: the desktop opens nothing from now on
    std::string ReadOpened() const; // what it would have: each file or address, a file's folder's rights and its text
    void SetEnvironment(const std::string& name, const std::string& value) { m_environment[name] = value; }
    std::string GetFolder() const { return m_folder + "/root"; } // for qo.ini, User/ and the like
    void StoreSettings(const std::string& file, const std::string& text) const; // before Start: as demo has left them
    std::string ListFilesWith(const std::string& secret) const; // in there, by content or name

    // Changes the demo service's users before the first start.
    void ReplaceInAccounts(const std::string& text, const std::string& replacement);
    // As the menu of the tray icon does; the display has no tray.
    void SendTrayCommand(int id);
    void ClickTray();

    // ---- Trading
    // Before Start: a broker on the terminal's market and clock, with empty books unless it has the day of ./run.
    broker::TestBroker& StartBroker(bool hasSampleDay = false);
    void AddBroker(); // before Start: a second one for the program to choose, with the same books
    void EnterTradeLogin(const std::string& user, const std::string& password); // into the open dialog
    void SignInToTrading(const std::string& user = "K200000001"); // after SignIn, until its dialogs have gone
    void StartTrading(); // Start, with both logins
    broker::TestBroker& StartTradingAt(const std::string& time); // yyyymmddhhmmss, with a broker
    void WaitOutTradeLogin(); // closes the reminder of settlements

    // ---- Looking
    Sight Look();
    bool Shows(const Match& match) { return !match.FindAll(Look()).empty(); }
    Seen WaitFor(const Match& match);
    void WaitUntilGone(const Match& match);
    void WaitUntil(const std::string& what, const std::function<bool()>& condition);
    std::string ColorAt(CPoint screen); // to compare with others
    void SavePicture(const std::string& file);
    void KeepPicture(const std::string& name); // for a look: only when the variable PICTURES names a folder

    // ---- The mouse; each waits until the thing is enabled, uncovered and at rest
    void Hover(const Match& match) { MoveTo(Reach(match)); }
    void Click(const Match& match) { ClickAt(Reach(match)); }
    void RightClick(const Match& match) { ClickAt(Reach(match), RightButton); }
    void DoubleClick(const Match& match);
    void Drag(const Match& from, const Match& to) { DragAt(Reach(from), Reach(to)); }
    void Choose(const std::vector<Match>& path); // a menu, its sub-menus, the command
    void BeginPage(const std::string& kind); // a new one; the wizard opens for its pane
    enum Button { LeftButton = 1, MiddleButton, RightButton, WheelUp, WheelDown };
    void ClickAt(CPoint screen, Button button = LeftButton);
    void DragAt(CPoint from, CPoint to);
    void ResizeWindow(CSize size); // the active one
    void HoldWindowManager(bool isHeld); // as on a busy machine; the keyboard stays where it is
    void MinimizeWindow(); // the active one
    void ClickWhileBusy(const std::vector<CPoint>& places); // the program hears of all together

    // ---- The keyboard; each waits until the display and the program agree on the active window
    void Type(const std::string& text); // ASCII
    void Press(const std::string& keys); // as xdotool names them: "ctrl+s", "Down Down Return"
    void PressAnywhere(const std::string& keys); // also while no window of the program has the keyboard
    // The program is busy and hears of both together: the keys that lead to another window, and those pressed there.
    void PressWhileBusy(const std::string& leading, const std::string& keys);

private:
    void StartDisplay(int monitors);
    void DivideDisplay(int monitors);
    std::unique_ptr<Process> StartProgram(const std::vector<std::string>& arguments, Environment environment);
    std::optional<std::string> Run(const std::vector<std::string>& command); // its output; nothing when it failed
    void Input(std::vector<std::string> arguments);
    void TellAsTray(TrayMessage message);
    template <class Message> void Tell(const Message& message); // to the probe
    void Enter(const Match& edit, const std::string& text);
    void MoveTo(CPoint screen);
    void AvoidDoubleClick(CPoint screen) const;
    CPoint Reach(const Match& match);
    void WaitForKeyboard();
    std::string GetLog() const { return m_folder + "/output.log"; }
    [[noreturn]] void Fail(const std::string& why);

    std::string m_folder;
    std::string m_programFile = PROGRAM_FILE;
    Environment m_environment;
    std::string m_preloaded = PROBE_FILE;
    std::unique_ptr<broker::TestBroker> m_broker;
    std::unique_ptr<Process> m_display;
    std::unique_ptr<Process> m_windowManager;
    std::unique_ptr<Process> m_sessionManager;
    std::unique_ptr<Process> m_program;
    Sight m_lastSight;
    std::pair<CPoint, std::chrono::steady_clock::time_point> m_lastClick;
};
