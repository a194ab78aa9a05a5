#include "host/plugins/PluginHost.h"
#include "host/quicktrade/QuickTradeDlg.h"
#include "libs/orders/DealMgr.h"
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
    void OnLoginState(int state) override
    {
        if (state == StateLoggedOut)
            EndAll();
    }
    bool ShowQuickTradeWithOrder(const COrder& order) override;

private:
    void EndAll();
    static IExtUIWindow* Open(IWVApp* app, CWnd* manager);
    static void Close(IExtUIWindow* window);
    static CQuickTradeDlg* FindCurrent();

    inline static CQuickTradeDlg::Windows windows;
};

}

REGISTER_FEATURE(CQuickTradeWindows)

IExtUIWindow* CQuickTradeWindows::Open(IWVApp* app, CWnd* manager)
{
    if (auto* dock = FindFrameFeature<CTradeDock>(GetFrameMgr()->GetActiveMainFrame()); dock && !dock->LogIn())
        return nullptr;
    auto window = std::make_unique<CQuickTradeDlg>(*app, windows);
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

// The last one for the accounts that the user trades with now.
CQuickTradeDlg* CQuickTradeWindows::FindCurrent()
{
    auto found = std::find_if(windows.rbegin(), windows.rend(),
        [](auto& window) { return window->GetServiceId() == DealMgr()->GetActServiceTSID(); });
    return found == windows.rend() ? nullptr : found->get();
}

bool CQuickTradeWindows::ShowQuickTradeWithOrder(const COrder& order)
{
    if (!CQuickTradeDlg::Takes(order))
        return false;
    if (!FindCurrent())
        FindFrameMgrFeature<CPluginHost>()->OpenQuickTrade();
    auto* window = FindCurrent();
    return window && window->TakeOrder(order);
}
