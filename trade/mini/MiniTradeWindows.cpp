#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeUtility.h"
#include "services/LoginState.h"
#include "services/ServiceHost.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameMgrFeature.h"
#include "shell/Messages.h"
#include "trade/frame/TradeCommands.h"
#include "trade/frame/TradeDock.h"
#include "trade/mini/MiniTradeDlg.h"

namespace {

// The mini trade windows. A command opens a further one, unless the user has hidden one; orders that come from
// elsewhere go to the first.
class CMiniTradeWindows : public CFrameMgrFeature, public IMiniTradeFeature, public ITradeHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool ShowMiniTradeWithOrder(const COrder& order, IMainFrame& frame) override;

    void DestroyWindows() override
    {
        for (auto& window : m_windows)
            window->DestroyWindow();
        DeleteClosed();
    }
    void OnMainFrameGone(IMainFrame& frame) override;
    void OnSystemParametersChanged() override { OnColorsChanged(0, 0); }
    void OnLoginState(int state) override
    {
        if (state == StateLoggedOut)
            DestroyWindows();
    }
    void OnTradeLogout() override { DestroyWindows(); }

private:
    CMiniTradeDlg* Open(IMainFrame& frame);
    void DeleteClosed()
    {
        std::erase_if(m_windows, [](auto& window) { return window->MayBeDeleted(); });
    }

    CMiniTradeDlg* Find(auto fits) const
    {
        auto found = std::ranges::find_if(m_windows, [&](auto& window) { return window->IsUsable() && fits(*window); });
        return found == m_windows.end() ? nullptr : found->get();
    }

    void OnMiniTrade();
    LRESULT OnTradeAction(WPARAM action, LPARAM);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

    std::vector<std::unique_ptr<CMiniTradeDlg>> m_windows;
};

}

REGISTER_FEATURE(CMiniTradeWindows)

BEGIN_MESSAGE_MAP(CMiniTradeWindows, CFrameMgrFeature)
ON_COMMAND(trade_command::MiniTrade, OnMiniTrade)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
END_MESSAGE_MAP()

CMiniTradeDlg* CMiniTradeWindows::Open(IMainFrame& frame)
{
    int number = 1;
    while (std::ranges::count(m_windows, number, &CMiniTradeDlg::GetNumber))
        ++number;
    auto window = std::make_unique<CMiniTradeDlg>(number);
    return window->Create(frame) ? m_windows.emplace_back(std::move(window)).get() : nullptr;
}

void CMiniTradeWindows::OnMiniTrade()
{
    auto* dock = FindFrameFeature<CTradeDock>(Manager().GetActiveMainFrame());
    if (dock && !dock->LogIn())
        return;
    auto* frame = Manager().GetActiveMainFrame();
    if (!frame)
        return;
    DeleteClosed();
    auto* hidden = Find([](auto& window) { return !window.IsWindowVisible(); });
    auto* window = hidden ? hidden : Open(*frame);
    if (!window)
        return;
    window->FollowFrame(frame);
    window->Show();
}

bool CMiniTradeWindows::ShowMiniTradeWithOrder(const COrder& order, IMainFrame& frame)
{
    DeleteClosed();
    auto* first = Find([](auto&) { return true; });
    auto* window = first ? first : Open(frame);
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

LRESULT CMiniTradeWindows::OnColorsChanged(WPARAM, LPARAM)
{
    for (auto& window : m_windows) {
        if (window->IsUsable())
            window->SendMessage(WM_PANE_COLORSCHANGED);
    }
    return 0;
}
