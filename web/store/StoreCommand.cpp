#include "libs/program/Common.h"
#include "shell/AppValues.h"
#include "shell/DesktopBrowser.h"
#include "shell/FrameFeature.h"
#include "util/ProgramLog.h"
#include "web/store/StrategyStore.h"

namespace {

constexpr UINT LeavingText = 6627;

// Held while it waits for its site: the next user gets another.
std::shared_ptr<IStrategyStoreURLMgr> GetStore()
{
    auto* feature = FindFrameMgrFeature<CStrategyStoreFeature>();
    return feature ? feature->GetStore() : nullptr;
}

}

// "command://sz_StrategyStore" leads to the strategy store, a site outside the firm. Grey where none is configured.
class CStrategyStoreCommand : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    bool TakesAddress(const CString& address) const override
    {
        return address.Find("command://") >= 0 && address.Find("sz_StrategyStore") >= 0 && GetStore();
    }

    bool OpenAddress(const CString&, int) override
    {
        if (qoShowMessage(FrameWnd(), LeavingText, MB_YESNO) != IDYES || !GetStore())
            return true;
        GetStore()->RequestToken();
        auto store = GetStore(); // the request lets messages through
        auto address = store ? AppValues().ReplaceUrlMacros(store->GetHomeUrl()) : CString();
        if (address.IsEmpty())
            return true;
        WriteProgramLog(LogInformation, "DoStrategyStore OK");
        ShowTokenInDesktopBrowser(FrameWnd(), address);
        return true;
    }
};

REGISTER_FEATURE(CStrategyStoreCommand)
