#include "host/plugins/PluginHost.h"
#include "host/quicktrade/QuickTradeDlg.h"
#include "services/LoginState.h"
#include "shell/FeatureRoles.h"
#include "trade/frame/TradeDock.h"

namespace {

// The program's own quick-trade windows. They open as those of the add-on do, which come in their place when it is
// installed.
class CQuickTradeWindows : public CFrameMgrFeature, public IQuickTradeFeature {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override
    {
        FindFrameMgrFeature<CPluginHost>()->Registry().SetOwnWindows(QuickTradePlugin, Open, Close);
        return true;
    }
    void OnLoginState(int state) override;
    bool ShowQuickTradeWithOrder(const COrder& order) override;

private:
    static IExtUIWindow* Open(IWVApp* app, CWnd* manager);
    static void Close(IExtUIWindow* window);

    inline static std::vector<std::unique_ptr<CQuickTradeDlg>> windows;
};

}

REGISTER_FEATURE(CQuickTradeWindows)

IExtUIWindow* CQuickTradeWindows::Open(IWVApp* app, CWnd* manager)
{
    if (auto* dock = FindFrameFeature<CTradeDock>(GetFrameMgr()->GetActiveMainFrame()); dock && !dock->LogIn())
        return nullptr;
    auto window = std::make_unique<CQuickTradeDlg>(*app);
    return window->Create(*manager) ? windows.emplace_back(std::move(window)).get() : nullptr;
}

void CQuickTradeWindows::Close(IExtUIWindow* closed)
{
    std::erase_if(windows, [&](auto& window) { return window.get() == closed; });
}

void CQuickTradeWindows::OnLoginState(int state)
{
    while (state == StateLoggedOut && !windows.empty())
        FindFrameMgrFeature<CPluginHost>()->Registry().Release(windows.back().get());
}

// To the window that was opened last.
bool CQuickTradeWindows::ShowQuickTradeWithOrder(const COrder& order)
{
    if (!CQuickTradeDlg::Takes(order))
        return false;
    if (windows.empty())
        FindFrameMgrFeature<CPluginHost>()->OpenQuickTrade();
    return !windows.empty() && windows.back()->TakeOrder(order);
}
