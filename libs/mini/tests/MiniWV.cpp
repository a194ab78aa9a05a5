#include "libs/mini/MiniWV.h"
#include "demo/testing/TestMarket.h"
#include "libs/login/QOSProxy.h"
#include "libs/quotes/StockSource.h"
#include "libs/symbols/SymbolListMgr.h"
#include "platform/afx.h"
#include "platform/file/path.h"
#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"

#include <gtest/gtest.h>

namespace {

// The main frame, as the mini window sees it.
class Frame : public CWnd {
public:
    Frame() { CreateEx(0, nullptr, "frame", WS_POPUP, CRect(0, 0, 100, 100), nullptr, 0); }
    CString asked;

private:
    // Logs a request as its number, its text and a semicolon. The text is copied before the
    // message returns, so the sender's pointer needs to live no longer than that.
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_FRAME_REQUEST)
            return CWnd::WindowProc(message, wParam, lParam);
        CString text;
        // This request is told apart first because its lParam points to a struct; that of the
        // others is read as zero-terminated text or is zero.
        if (wParam == MiniChart) {
            auto& request = *reinterpret_cast<const MiniChartRequest*>(lParam);
            text = request.kind == MiniChartRequest::Kind::Show ? " show " + request.symbol : CString(" hide");
        } else if (lParam) {
            text = CString(" ") + reinterpret_cast<const char*>(lParam);
        }
        asked += CString(std::to_string(wParam)) + text + ";";
        return 0;
    }
};

}

TEST(MiniWindow, ShowsTheDefaultListAndAsksItsMainWindow)
{
    TestApp app;
    TestUser user(app);
    HoldTestMarket({ .time = 110000 });
    auto& service = DataService::Get();
    stock_source::Open(service.SharedMarket(), service.Queue());
    // The process id keeps test runs at the same time out of each other's folder.
    auto folder = GetTempFolder() + FormatText("/mini-window%d", getpid());
    CStringArray defaults;
    defaults.Add("2330.TW");
    defaults.Add("1101.TW");
    CQOSymbolListMgr lists;
    lists.Init(folder, defaults);

    Frame frame;
    mInitParameter parameter {
        .owner = frame, .mainWindow = frame, .settingsFile = folder + "/minimode.xml", .symbolLists = &lists
    };
    auto* mini = mCreateMiniWV(&parameter);
    ASSERT_NE(mini, nullptr);
    mini->Show(TRUE);
    app.Pump();
    EXPECT_EQ(::GetActiveWindow(), mini->GetWindow()) << "its key may not come";
    CString name;
    lists.GetSymbolTableMgr()->LookUpSymbolGetString(2, "2330.TW", name);
    // The spot is taken while 2330.TW is still first; the double-click below goes to the same spot
    // after the list has changed.
    auto first = FindText(mini->GetWindow(), name);
    ASSERT_TRUE(first) << name.GetString();
    if (auto* pictures = getenv("GALLERY"))
        SavePicture(mini->GetWindow(), (std::string(pictures) + "/mini.png").c_str());
    // Another window of this login has taken the first one from the list.
    QOSymbolListInfo info;
    ASSERT_TRUE(lists.GetQOSymbolListInfo(0, &info) && lists.DeleteSymbolList(info.id, 0));
    // Sent, not posted, so the window has had the notice before the double-click comes.
    QosCommand change { .command = QOSC_SymbolLists };
    ::SendMessage(mini->GetWindow(), WM_QOS_NOTIFY, QOS_Command, reinterpret_cast<LPARAM>(&change));
    user.DoubleClick(mini->GetWindow(), first->rect.CenterPoint());
    CRect client;
    CWnd::FromHandle(mini->GetWindow())->GetClientRect(client);
    user.Click(mini->GetWindow(), { client.right - 10, 10 });
    // 1101.TW has moved up into the first row. No request names 2330.TW, so the click was answered
    // from the new list and not from rows read earlier.
    EXPECT_EQ(frame.asked, "6 show 1101.TW;4 1101.TW;5;");

    // It comes back to where the user has left it.
    mini->Show(TRUE);
    CWnd::FromHandle(mini->GetWindow())
        ->SetWindowPos(nullptr, 40, 50, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    mini->Release();
    // The parameter names the same settings file as before, and the place has to outlive the first
    // window.
    mini = mCreateMiniWV(&parameter);
    CRect place;
    ::GetWindowRect(mini->GetWindow(), &place);
    EXPECT_EQ(place.TopLeft(), CPoint(40, 50));
    // One that hangs over an edge stays there when its list changes.
    mini->Show(TRUE);
    auto* window = CWnd::FromHandle(mini->GetWindow());
    window->SetWindowPos(nullptr, -30, 50, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    window->SendMessage(WM_QOS_NOTIFY, QOS_Command, reinterpret_cast<LPARAM>(&change));
    window->GetWindowRect(&place);
    // Only the side that hung over is corrected: left goes from -30 to 0, while top stays at 50.
    EXPECT_EQ(place.TopLeft(), CPoint(0, 50));
    mini->Release();
    stock_source::Close();
    DeleteFolder(folder);
}

TEST(Hotkeys, StayInTheirFile)
{
    const char* path = "\\User\\mini-keys.xml";
    // A file left by a run that broke off would let the first read succeed.
    DeleteFile(GetProgramFolder() + path);
    int key = VK_F1;
    EXPECT_FALSE(GetHotkey(key, 0, path));
    EXPECT_EQ(key, VK_F1);
    // The folder has to be there before the first key is saved.
    CreateFolder(GetProgramFolder() + "/User");
    EXPECT_TRUE(SetHotkey(1, VK_F9, path));
    EXPECT_TRUE(SetHotkey(0, VK_F5, path));
    // Kind 1 is set again with kind 0 in between: F8 must replace F9, and F5 must stay.
    EXPECT_TRUE(SetHotkey(1, VK_F8, path));
    EXPECT_TRUE(GetHotkey(key, 1, path));
    EXPECT_EQ(key, VK_F8);
    EXPECT_TRUE(GetHotkey(key, 0, path));
    EXPECT_EQ(key, VK_F5);
    DeleteFile(GetProgramFolder() + path);
}
