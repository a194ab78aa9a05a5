/*
 * Runs the terminal against a broker in the same process, with all its files in a temporary folder
 * named after the process id. The constructor prepares the folder, the broker and the display,
 * starts the application and signs in, while DialogAnswers replies to the dialogs that come up.
 * From then on the application gets on only while ServeUntil runs, and that is also where the two
 * hooks are called.
 */
#include "tests/desk/bench/Program.h"

#include "app/App.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "demo/broker/FeedPrices.h"
#include "demo/broker/TestBroker.h"
#include "demo/testing/TestMarket.h"
#include "libs/login/QOSProxy.h"
#include "libs/orders/DealMgr.h"
#include "platform/backend/display.h"
#include "platform/base/clock.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/file/registry.h"
#include "platform/res/module.h"
#include "platform/win/loop.h"
#include "platform/win/modal.h"
#include "services/ManagerCommands.h"
#include "trade/login/LoginDlg.h"
#include "trade/login/LoginTrade2Dlg.h"

#include <cstdlib>
#include <unistd.h>

extern "C" const ResourceTable* qoProgramResources();

namespace {

constexpr market::MarketOptions Monday { .date = 20260105, .time = 100000 };
constexpr const char* TradeUser = "K200000001";

}

// Fills in the dialogs of the logins, and confirms all others.
class DialogAnswers : public CWnd {
public:
    // A window that is never shown, there for its timer: timer messages are also dispatched by the
    // loop of a modal dialog, so the answers come while a dialog blocks its caller.
    explicit DialogAnswers(CString tradePassword)
        : m_tradePassword(std::move(tradePassword))
    {
        constexpr UINT PeriodMs = 10;
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        SetTimer(1, PeriodMs);
    }
    ~DialogAnswers() override { DestroyWindow(); }

private:
    void OnTimer(UINT_PTR)
    {
        constexpr int Account = 6510, Password = 6511, TradeID = 6523, TradePassword = 6534;
        auto window = GetModalWindows().empty() ? nullptr : GetModalWindows().back();
        // Each dialog is answered once, though the timer ticks on while it is open. A tick without
        // any dialog clears the handle, so a later dialog that gets the same one is answered
        // again.
        if (window == std::exchange(m_answered, window) || !window)
            return;
        auto* dialog = FromHandle(window);
        if (dynamic_cast<CLoginDlg*>(dialog)) {
            dialog->SetDlgItemText(Account, "demo");
            dialog->SetDlgItemText(Password, "demo");
        } else if (dynamic_cast<CLoginTrade2Dlg*>(dialog)) {
            dialog->SetDlgItemText(TradeID, TradeUser);
            dialog->SetDlgItemText(TradePassword, m_tradePassword);
        }
        dialog->PostMessage(WM_COMMAND, IDOK);
    }

    CString m_tradePassword;
    HWND m_answered = nullptr;

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(DialogAnswers, CWnd)
ON_WM_TIMER()
END_MESSAGE_MAP()

Program::Program()
    : m_folder(GetTempFolder() + FormatText("/desk-bench%d", getpid()))
{
    // The folder comes first, because the broker's keys, certificates and addresses are written
    // into it, and the application is started after them.
    UseOwnFolder();
    StartBroker();
    // The last argument 0 leaves a value from outside in force. Qt reads the platform as it
    // starts, so this comes before the display.
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    setenv("QT_LOGGING_RULES", "default.warning=false", 0); // that platform can't fade pop-ups
    SetProgramResources(qoProgramResources());
    HoldTestMarket(Monday);
    GetDisplay();
    if (!GetApp().InitInstance())
        throw std::runtime_error("the terminal does not start");
    // Has to exist before SignIn, which waits for dialogs that nobody else would answer.
    m_answers = std::make_unique<DialogAnswers>(m_broker->Password(TradeUser));
    SignIn();
}

Program::~Program()
{
    // The loop runs once more below, and the hooks may refer to objects that are gone by now. The
    // broker is a member and so outlives this body: the terminal still has it while closing.
    onBefore = nullptr;
    onServed = nullptr;
    m_answers.reset();
    GetApp().GetFrameMgr()->ExitApplication();
    ServeUntil([] { return !GetApp().GetFrameMgr(); });
    GetApp().ExitInstance();
    DeleteFolder(m_folder);
}

void Program::UseOwnFolder()
{
    // Read before SetProgramFolder redirects it, as demo.xml is copied from there.
    auto installed = GetProgramFolder();
    DeleteFolder(m_folder);
    CreateFolder(m_folder + "/Plugin");
    setenv("XDG_RUNTIME_DIR", m_folder, 1);
    SetProgramFolder(m_folder);
    SetRegistryFolder(m_folder);
    CopyFile(installed + "/demo.xml", m_folder + "/demo.xml", TRUE);
}

void Program::StartBroker()
{
    // Prices, news and broker share this one feed, so they agree on the market.
    auto feed = std::make_shared<market::DemoMarket>(Monday);
    m_broker = std::make_unique<broker::TestBroker>(broker::Options { .seed = Monday.seed,
        .start = broker::StartOf(Monday),
        .speed = 1,
        .prices = broker::MakeFeedPrices(feed, false),
        .news = broker::MakeFeedNews(feed),
        .market = feed,
        .hasSampleDay = true,
        .checksStamps = false });
    m_broker->SharedKeys().Save((m_folder + "/Plugin/tsOryx.keys").Std());
    m_broker->SaveCertificates((m_folder + "/Certificates").Std());
    WriteWholeFile(m_folder + "/qo.ini",
        FormatText("[Site]\nTradeServer=%s\nNewsServer=%s\nHtmlServer=%s\nCertificates=%s/Certificates\n",
            m_broker->Address(), m_broker->NewsHost(), m_broker->NewsHost(), m_folder));
}

void Program::SignIn()
{
    // Being logged in is not enough: a dialog may still be open, or messages under way.
    auto isAtRest = [] { return GetModalWindows().empty() && !HasWaitingMessages(); };
    if (!ServeUntil([&] { return QOSIsLogin() && isAtRest(); }))
        throw std::runtime_error("nobody signs in");
    GetApp().GetFrameMgr()->PostMessage(WM_COMMAND, manager_command::FirstConnect);
    if (!ServeUntil([&] { return DealMgr()->IsConnected() && isAtRest(); }))
        throw std::runtime_error("nobody signs in to trading");
}

CMainFrame& Program::Frame() const
{
    return *GetApp().GetFrameMgr()->GetFrame(0);
}

// As CWinThread::Run does it.
bool Program::ServeUntil(const std::function<bool()>& condition, int timeoutMs)
{
    constexpr int LongestWaitMs = 1;
    // Milliseconds to microseconds, in 64 bits.
    auto end = GetSteadyTime() + timeoutMs * 1000LL;
    for (LONG idleCount = 0; !condition();) {
        if (GetSteadyTime() > end)
            return false;
        if (onBefore)
            onBefore();
        // Idle work goes on until OnIdle returns false; -1 then holds it off until a message
        // resets the count.
        while (idleCount >= 0 && !HasWaitingMessages())
            idleCount = GetApp().OnIdle(idleCount) ? idleCount + 1 : -1;
        // The short limit gets the condition, the timeout and onBefore looked at even when no
        // message comes.
        WaitForMessages(LongestWaitMs);
        MSG message;
        if (!PeekMessage(&message, nullptr, 0, 0, PM_REMOVE))
            continue;
        ServeMessage(message);
        // Paints and timers start no new idle work; otherwise the 10 ms timer of DialogAnswers
        // would keep it going.
        if (message.message != WM_PAINT && message.message != WM_TIMER)
            idleCount = 0;
        if (onServed)
            onServed(message);
    }
    return true;
}

void Program::ServeFor(int milliseconds)
{
    // The condition never holds, so the timeout ends the loop, and its false is no failure.
    ServeUntil([] { return false; }, milliseconds);
}
