#include "host/plugins/PluginHost.h"
#include "host/quicktrade/QuickTradeDlg.h"
#include "services/LoginState.h"
#include "services/ServiceHost.h"
#include "shell/FeatureRoles.h"
#include "trade/frame/TradeDock.h"

namespace {

// The program's own quick-trade windows. They open as those of the add-on do, which come in their place when it is
// installed.
class CQuickTradeWindows : public CFrameMgrFeature, public IQuickTradeFeature, public ITradeHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override
    {
        FindFrameMgrFeature<CPluginHost>()->Registry().SetOwnWindows(QuickTradePlugin, Open, Close);
        return true;
    }
    void OnLoginState(int state) override
    {
        if (state == StateLoggedOut)
            EndAll();
    }
    void OnTradeLogout() override { EndAll(); }
    bool ShowQuickTradeWithOrder(const COrder& order) override;

private:
    void EndAll();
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

// Nothing of one user's accounts is left for the next.
void CQuickTradeWindows::EndAll()
{
    while (!windows.empty())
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
