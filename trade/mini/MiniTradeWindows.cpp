#include "libs/qoTrade/DealMgr.h"
#include "libs/qoTrade/TradeUtility.h"
#include "services/LoginState.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameMgrFeature.h"
#include "trade/frame/TradeCommands.h"
#include "trade/frame/TradeDock.h"
#include "trade/mini/MiniTradeDlg.h"

namespace {

// The mini trade windows. A command opens a further one, unless the user has hidden one; orders that come from elsewhere
// go to the first.
class CMiniTradeWindows : public CFrameMgrFeature, public IMiniTradeFeature {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool ShowMiniTradeWithOrder(const COrder& order, IMainFrame& frame) override;

    void DestroyWindows() override { m_windows.clear(); }
    void OnMainFrameGone(IMainFrame& frame) override;
    void OnLoginState(int state) override
    {
        if (state == StateLoggedOut)
            DestroyWindows();
    }

private:
    CMiniTradeDlg* Open(IMainFrame& frame);
    void DeleteClosed()
    {
        std::erase_if(m_windows, [](auto& window) { return window->IsClosed(); });
    }

    void OnMiniTrade();
    LRESULT OnTradeAction(WPARAM action, LPARAM);
    DECLARE_MESSAGE_MAP()

    std::vector<std::unique_ptr<CMiniTradeDlg>> m_windows;
};

}

REGISTER_FEATURE(CMiniTradeWindows)

BEGIN_MESSAGE_MAP(CMiniTradeWindows, CFrameMgrFeature)
ON_COMMAND(trade_command::MiniTrade, OnMiniTrade)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
END_MESSAGE_MAP()

CMiniTradeDlg* CMiniTradeWindows::Open(IMainFrame& frame)
{
    auto window = std::make_unique<CMiniTradeDlg>();
    return window->Create(frame) ? m_windows.emplace_back(std::move(window)).get() : nullptr;
}

void CMiniTradeWindows::OnMiniTrade()
{
    auto* frame = Manager().GetActiveMainFrame();
    auto* dock = FindFrameFeature<CTradeDock>(frame);
    if (!frame || (dock && dock->AskForLogin()))
        return;
    DeleteClosed();
    auto hidden = std::ranges::find_if(m_windows, [](auto& window) { return !window->IsWindowVisible(); });
    auto* window = hidden == m_windows.end() ? Open(*frame) : hidden->get();
    if (!window)
        return;
    window->FollowFrame(frame);
    window->Show();
}

bool CMiniTradeWindows::ShowMiniTradeWithOrder(const COrder& order, IMainFrame& frame)
{
    DeleteClosed();
    auto* window = m_windows.empty() ? Open(frame) : m_windows.front().get();
    if (!window)
        return false;
    window->FollowFrame(&frame);
    window->Show();
    return window->SetOrder(order, CTradeUtility::GetPriceRuleOpt(&order, 0));
}

void CMiniTradeWindows::OnMainFrameGone(IMainFrame& gone)
{
    for (auto& window : m_windows) {
        if (window->GetFrame() == &gone)
            window->FollowFrame(Manager().GetMainFrame(0));
    }
}

LRESULT CMiniTradeWindows::OnTradeAction(WPARAM action, LPARAM)
{
    if (static_cast<int>(action) == ActionPruneMiniWindows)
        DeleteClosed();
    return 0;
}
