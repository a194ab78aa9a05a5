#include "host/plugins/PluginHost.h"
#include "host/quicktrade/QuickTradeDlg.h"
#include "services/LoginState.h"
#include "services/ServiceHost.h"
#include "shell/FeatureRoles.h"
#include "trade/frame/TradeDock.h"

namespace {

// The program's own quick-trade windows. They open as those of the add-on do, which come in their place when it is
// installed.
class CQuickTradeWindows : public CFrameMgrFeature, public IQuickTradeFeature, public ITradeFilesHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override
    {
        FindFrameMgrFeature<CPluginHost>()->Registry().SetOwnWindows(QuickTradePlugin, Open, Close);
        return true;
    }
    void OnMainFrameGone(IMainFrame& gone) override
    {
        for (auto& window : windows) {
            if (window->GetFrame() == &gone)
                window->FollowFrame(Manager().GetMainFrame(0));
        }
    }
    void OnLoginState(int state) override
    {
        if (state == StateLoggedOut)
            EndAll();
    }
    void ReloadUserTradeFiles(const CString&) override
    {
        for (auto& window : windows)
            window->ReloadSettings();
    }
    void SaveUserTradeFiles() override
    {
        for (auto& window : windows)
            window->SaveSettings();
    }
    bool ShowQuickTradeWithOrder(const COrder& order) override;

private:
    void EndAll();
    static IExtUIWindow* Open(IWVApp* app, CWnd* manager);
    static void Close(IExtUIWindow* window);
    static CQuickTradeDlg* FindLastActive(IMainFrame* frame);

    inline static CQuickTradeDlg::Windows windows;
    inline static bool isForPrice = false; // the one that opens now: a price was clicked elsewhere
};

}

REGISTER_FEATURE(CQuickTradeWindows)

IExtUIWindow* CQuickTradeWindows::Open(IWVApp* app, CWnd* manager)
{
    if (auto* dock = FindFrameFeature<CTradeDock>(GetFrameMgr()->GetActiveMainFrame()); dock && !dock->LogIn())
        return nullptr;
    auto* frame = GetFrameMgr()->GetActiveMainFrame();
    if (!frame) // the program has ended during the login
        return nullptr;
    auto window = std::make_unique<CQuickTradeDlg>(*app, windows, isForPrice);
    return window->Create(*manager, frame) ? windows.emplace_back(std::move(window)).get() : nullptr;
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

// By the user, for the accounts that he trades with now.
CQuickTradeDlg* CQuickTradeWindows::FindLastActive(IMainFrame* frame)
{
    CQuickTradeDlg* last = nullptr;
    for (auto& window : windows) {
        if (window->GetServiceId() == CQuickTradeDlg::GetServiceOf(frame) && window->GetFrame() == frame
            && (!last || last->GetActivation() < window->GetActivation()))
            last = window.get();
    }
    return last;
}

bool CQuickTradeWindows::ShowQuickTradeWithOrder(const COrder& order)
{
    if (!CQuickTradeDlg::Takes(order))
        return false;
    auto* frame = GetFrameMgr()->GetActiveMainFrame(); // until a ladder opens
    if (!FindLastActive(frame)) {
        isForPrice = true;
        FindFrameMgrFeature<CPluginHost>()->OpenQuickTrade();
        isForPrice = false;
    }
    auto* window = FindLastActive(frame);
    return window && window->TakeOrder(order);
}
