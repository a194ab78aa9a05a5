/*
 * Opens the two trade settings sheets and saves what the user accepts. Menu commands and
 * WM_TRADE_ACTION messages reach CTradeSettings, which calls the two public functions; both end in
 * Edit. That runs the sheet on a copy of the settings and puts the copy in place only after OK.
 */
#include "libs/broker/GxObj.h"
#include "libs/orders/DealMgr.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "shell/FrameFeature.h"
#include "shell/TradePlaces.h"
#include "trade/settings/TradeSafeSettingDlg.h"
#include "trade/settings/TradeSettingDlg.h"
#include "util/Config.h"
#include "util/Services.h"

namespace {

constexpr UINT NotSavedText = 64186;

template <class Sheet> bool Edit(CWnd* parent, const CString& client, int pages, UINT firstPage)
{
    CSingleDBChecker checker;
    if (!checker.Check(parent))
        return false;
    // The sheet holds a reference to this copy, so the copy has to outlive it. Cancelling simply
    // drops the copy, along with whatever the pages had already written to it.
    auto copy = *DealMgr()->GetTradeSetting();
    copy.FollowClient(client);
    Sheet sheet(parent, pages, firstPage, copy);
    if (qoDoModal(&sheet) != IDOK)
        return false;
    *DealMgr()->GetTradeSetting() = copy;
    // A failed save only warns. The new settings are already in force in memory, so the result is
    // still true.
    if (!DealMgr()->SaveTradeSetting())
        qoShowMessage(parent, NotSavedText, MB_ICONWARNING);
    return true;
}

class CTradeSettings : public CFrameFeature {
public:
    using CFrameFeature::CFrameFeature;

    // They can be edited before the trade login, too.
    void OnLogin() override { DealMgr()->LoadSetting(Services().GetConfig()->GetUserDataFolder()); }

private:
    static void Open(const TradeSettingsRequest& request)
    {
        if (request.isForLimits)
            OpenTradeSafetySettings(request.window, request.client);
        else
            OpenTradeSettings(request.window, request.client, 0, CTradeSettingDlg::ForMainFrame);
    }

    void OnSettings() { Open({ FrameWnd(), FindClientOf(&Frame()) }); }
    void OnSafety() { Open({ FrameWnd(), FindClientOf(&Frame()), true }); }
    LRESULT OnTradeAction(WPARAM action, LPARAM payload)
    {
        // The payload is read as a TradeSettingsRequest for this action alone; for other actions
        // it may be something else and must not be touched.
        if (static_cast<int>(action) == ActionOpenSettings)
            Open(*reinterpret_cast<const TradeSettingsRequest*>(payload));
        return 0;
    }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CTradeSettings, CFrameFeature)
ON_COMMAND(TradeSettingsCommand, OnSettings)
ON_COMMAND(TradeSafetyCommand, OnSafety)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
END_MESSAGE_MAP()

}

REGISTER_FEATURE(CTradeSettings)

bool OpenTradeSettings(CWnd* parent, const CString& client, UINT firstPage, int pages)
{
    return Edit<CTradeSettingDlg>(parent, client, pages, firstPage);
}

bool OpenTradeSafetySettings(CWnd* parent, const CString& client)
{
    using Sheet = CTradeSafeSettingDlg;
    auto type = GxGetTSServiceType(DealMgr()->GetActServiceTSID());
    // The overseas bit has to be set both in the service type and in what the accounts support.
    bool hasOverseas = type & DealMgr()->GetAccountSupportTrade("") & GX_SERVICE_OVERSEAS;
    // Each service adds its pages, and the warnings come along with stock. With none of the
    // services the mask is 0, which CTradeSafeSettingDlg takes as All.
    int pages = (type & GX_SERVICE_STOCK ? Sheet::Stock | Sheet::Warnings : 0)
        | (type & GX_SERVICE_FUTOPT ? Sheet::FutOpt : 0) | (hasOverseas ? Sheet::Overseas : 0);
    return Edit<Sheet>(parent, client, pages, 0);
}
