/*
 * Holds the trade book, the keyboard order window and the order folder, and opens them with the
 * active main frame as their owner. Messages and commands of the frame manager toggle them, order
 * actions reach the folder through SendToOrderFolder, and a logout destroys the windows.
 */
#include "libs/orders/DealMgr.h"
#include "services/LoginState.h"
#include "services/ManagerCommands.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "shell/FrameMgrFeature.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "trade/frame/TradeCommands.h"
#include "trade/views/MenuActions.h"
#include "trade/views/OrderFolderDlg.h"
#include "trade/views/TradeBook.h"

namespace {

// The trade book, the window for ordering by keyboard and the order folder, which the program has once.
class CTradeWindows : public CFrameMgrFeature, public IOrderFolderFeature, public ITradeHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    void DestroyWindows() override
    {
        // The dialog objects are members and outlive their windows, so this can run at one logout
        // after another.
        m_book.DestroyWindow();
        m_keyboard.DestroyWindow();
        m_folder.DestroyWindow();
    }

    // Nothing of one user's accounts is left for the next.
    void OnLoginState(int state) override
    {
        if (state == StateLoggedOut)
            DestroyWindows();
    }

    void OnTradeLogout() override { DestroyWindows(); }

    LRESULT SendToOrderFolder(WPARAM action, LPARAM payload, IMainFrame* frame) override
    {
        // Sent, not posted: the payload is a pointer of the caller and has to be used before this
        // returns. A folder that could not be shown gives 0.
        return m_folder.Show(frame ? frame->GetWnd() : GetOwner())
            ? m_folder.GetBuckets().SendMessage(WM_TRADE_ACTION, action, payload)
            : 0;
    }

private:
    CWnd* GetOwner() const
    {
        // Without an active main frame the window of the manager becomes the owner.
        auto* frame = Manager().GetActiveMainFrame();
        return frame ? frame->GetWnd() : ManagerWnd();
    }

    static CString GetFuturesPasswordPage()
    {
        constexpr int Notice = 10010;
        auto notice = DealMgr()->GetConfigObject().GetHtmlTextMessage(Notice, "FutChgPwdUrl");
        // A configuration without this notice gives an empty address, which disables the command
        // in OnUpdateFuturesPassword.
        return notice ? notice->url : CString();
    }

    // The comma runs the toggle first and then gives 1 as the result of the message.
    LRESULT OnTradeBook(WPARAM, LPARAM) { return m_book.Toggle(GetOwner()), 1; }
    LRESULT OnOrderFolder(WPARAM, LPARAM) { return m_folder.Toggle(GetOwner()), 1; }
    LRESULT OnColorsChanged(WPARAM, LPARAM)
    {
        // Windows that do not exist are skipped. SendMessageToDescendants reaches the children,
        // not the window itself.
        for (CWnd* window : std::initializer_list<CWnd*> { &m_book, &m_keyboard, &m_folder }) {
            if (window->m_hWnd)
                window->SendMessageToDescendants(WM_PANE_COLORSCHANGED);
        }
        return 0;
    }

    void OnKeyboardOrder() { m_keyboard.Toggle(GetOwner()); }
    void OnUpdateKeyboardOrder(CCmdUI* command) { command->Enable(DealMgr()->IsConnected()); }
    void OnFuturesPassword() { RunMenuHandler(GetFuturesPasswordPage(), PlainHandler, 0); }
    void OnUpdateFuturesPassword(CCmdUI* command)
    {
        // The address is looked up again at each update, so a change of the configuration shows
        // without further notice.
        command->Enable(DealMgr()->IsConnected() && !GetFuturesPasswordPage().IsEmpty());
    }

    CTradeBookDlg m_book;
    CTradeTypeBarDlg m_keyboard;
    COrderFolderDlg m_folder;

    DECLARE_MESSAGE_MAP()
};

}

REGISTER_FEATURE(CTradeWindows)

BEGIN_MESSAGE_MAP(CTradeWindows, CFrameMgrFeature)
ON_MESSAGE(WM_FRAMEMGR_TRADEBOOK, OnTradeBook)
ON_MESSAGE(WM_FRAMEMGR_ORDERFOLDER, OnOrderFolder)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_COMMAND(trade_command::KeyboardOrder, OnKeyboardOrder)
ON_UPDATE_COMMAND_UI(trade_command::KeyboardOrder, OnUpdateKeyboardOrder)
ON_COMMAND(manager_command::FuturesPassword, OnFuturesPassword)
ON_UPDATE_COMMAND_UI(manager_command::FuturesPassword, OnUpdateFuturesPassword)
END_MESSAGE_MAP()
