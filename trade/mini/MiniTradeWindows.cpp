/*
 * Keeps the mini trade windows of all main frames in one vector and decides which of them a
 * command or an order reaches. Both ways in first free the windows that may go, then look for a
 * usable one of the frame with FindLastActive, and open a new one if none fits. The vector owns
 * the windows, and a closed one stays in it until its MayBeDeleted agrees, which is why the
 * lookups test IsUsable. When a frame goes, its windows move to main frame 0.
 */
#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeUtility.h"
#include "services/LoginState.h"
#include "services/ServiceHost.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameMgrFeature.h"
#include "shell/Messages.h"
#include "shell/TradePlaces.h"
#include "trade/frame/TradeCommands.h"
#include "trade/frame/TradeDock.h"
#include "trade/mini/MiniTradeDlg.h"

namespace {

// The mini trade windows. A command opens a further one, unless the user has hidden one; orders that come from
// elsewhere go to the one of their frame in which he was last.
class CMiniTradeWindows : public CFrameMgrFeature, public IMiniTradeFeature, public ITradeHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool ShowMiniTradeWithOrder(const COrder& order, int priceRule, IMainFrame& frame) override;
    CTradeBarCtxInterface* FindMiniTradeForm(IMainFrame& frame) const override
    {
        // Hidden windows do not count here, though an order would bring one back. The result is
        // null when the user sees none in this frame.
        auto* window = FindLastActive(frame, [](auto& window) { return window.IsWindowVisible(); });
        return window ? window->GetShownForm() : nullptr;
    }

    void DestroyWindows() override
    {
        for (auto& window : m_windows)
            window->DestroyWindow();
        // DestroyWindow ends the window but not its object. Those that may not be deleted yet stay
        // in the vector for a later call.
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

    CMiniTradeDlg* FindLastActive(IMainFrame& frame, auto fits) const;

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

// One that he has hidden comes after all that he sees.
CMiniTradeDlg* CMiniTradeWindows::FindLastActive(IMainFrame& frame, auto fits) const
{
    // Pairs compare by their first part, so a visible window with activation 3 beats a hidden one
    // with 9. Between equals the one that stands earlier in the vector wins.
    auto rank = [](auto& window) { return std::pair(window.IsWindowVisible(), window.GetActivation()); };
    CMiniTradeDlg* last = nullptr;
    for (auto& window : m_windows) {
        if (window->IsUsable() && window->GetFrame() == &frame && fits(*window)
            && (!last || rank(*last) < rank(*window)))
            last = window.get();
    }
    return last;
}

CMiniTradeDlg* CMiniTradeWindows::Open(IMainFrame& frame)
{
    constexpr int Remembered = 10;
    std::vector<TradePlace> free;
    // With n windows there are 10 + n names to try and at most n of them are taken, so free is
    // never empty. With two windows these are mini 1 to mini 12.
    for (int number = 1; number <= Remembered + std::ssize(m_windows); ++number) {
        auto place = GetWindowPlace(&frame, CString(FormatText("mini %d", number)));
        auto isThere = [&](auto& window) { return window->IsUsable() && window->GetPlace().name == place.name; };
        if (std::ranges::none_of(m_windows, isThere))
            free.push_back(place);
    }
    auto window = std::make_unique<CMiniTradeDlg>(free[FindPlaceLeftLast(free)]);
    // A window joins the vector only after Create has succeeded. Otherwise the unique_ptr frees it
    // and the caller gets null.
    return window->Create(frame) ? m_windows.emplace_back(std::move(window)).get() : nullptr;
}

void CMiniTradeWindows::OnMiniTrade()
{
    auto* dock = FindFrameFeature<CTradeDock>(Manager().GetActiveMainFrame());
    if (dock && !dock->LogIn())
        return;
    // The frame is asked for again after LogIn, not kept from before it.
    auto* frame = Manager().GetActiveMainFrame();
    if (!frame)
        return;
    DeleteClosed();
    auto* hidden = FindLastActive(*frame, [](auto& window) { return !window.IsWindowVisible(); });
    if (auto* window = hidden ? hidden : Open(*frame))
        window->Show();
}

bool CMiniTradeWindows::ShowMiniTradeWithOrder(const COrder& order, int priceRule, IMainFrame& frame)
{
    DeleteClosed();
    // Any usable window of the frame will do, a hidden one too, but a visible one ranks first.
    auto* open = FindLastActive(frame, [](auto&) { return true; });
    auto* window = open ? open : Open(frame);
    if (!window)
        return false;
    window->Show();
    return window->SetOrder(order, priceRule);
}

void CMiniTradeWindows::OnMainFrameGone(IMainFrame& gone)
{
    for (auto& window : m_windows) {
        if (window->GetFrame() == &gone)
            window->FollowFrame(Manager().GetMainFrame(0));
    }
    OnColorsChanged(0, 0); // they may have had those of the frame that goes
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
        // A closed window may still wait in the vector for its deletion and gets no message.
        if (window->IsUsable())
            window->SendMessage(WM_PANE_COLORSCHANGED);
    }
    return 0;
}
