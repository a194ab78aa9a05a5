/*
 * Brings the trade libraries up at the start, takes them down at the end and owns the account
 * store that the deal manager works with. Init connects the hub and the store and may refuse to go
 * on; Term logs the sessions out and takes the connections apart. Between them, the first main
 * frame may bring up a start message in a window without a modal loop.
 */
#include "libs/orders/StockMgr2.h"
#include "platform/res/module.h"
#include "services/accounts/AccountMgr.h"
#include "services/MgrGx2.h"
#include "services/MgrMsg.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "services/StockMgr.h"
#include "shell/FrameMgrFeature.h"
#include "trade/login/BusyDialogs.h"
#include "trade/login/NoticeDialogs.h"
#include "util/Services.h"

namespace {

constexpr UINT TradeColorsFile = 146;

// Starts and ends the trade libraries, and keeps the store of the user's accounts.
class CTradeLayer : public CFrameMgrFeature {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override
    {
        if (IsTradeLoginMode() && !HasTradeServices())
            return false;
        CDealMgr::oColor.SetColor(FindResourceText(ResourceKind::File, TradeColorsFile));
        auto* quotes = GetTradeHub();
        if (!DealMgr()->Init(ManagerWnd()) || !quotes->Create()
            || !quotes->Init(GetApplicationId(), GetSymbolHub()->GetSymbolListMgr()))
            return false;
        // The hub can be registered only now, as its window exists after Create.
        GetMgrMsg()->AddNotifyWnd(WM_TRADEMSG, quotes->m_hWnd);
        GetMgrGx2()->AddNotifyWnd(WM_TRADESESSION, quotes->m_hWnd);
        // The deal manager gets the address of a member, so Term has to take it back before this
        // object goes.
        DealMgr()->SetAccMgrIF(&m_accounts);
        DealMgr()->SetPlaceStore(Services().GetRegConfig());
        return true;
    }

    void OnMainFrameCreated(IMainFrame&) override
    {
        // The flag is exchanged only in trade login mode; further main frames then find it set and
        // show nothing.
        if (IsTradeLoginMode() && !std::exchange(m_hasGreeted, true))
            ShowStartMessage();
    }

    void DestroyWindows() override
    {
        if (m_startMessage.GetSafeHwnd())
            m_startMessage.DestroyWindow();
    }

    void Term() override
    {
        // The sessions end first, while the store, the hub and the deal manager are still there to
        // take part.
        if (auto* sessions = GetMgrGx2())
            sessions->LogoutAll();
        DealMgr()->SetAccMgrIF(nullptr);
        GetTradeHub()->Fini();
        DealMgr()->Term();
    }

private:
    // Without one nobody could log in.
    bool HasTradeServices()
    {
        if (DescribeServiceFailures().IsEmpty())
            return true;
        GetServiceHost()->CloseSplash();
        CTradeConfigUpdateDlg dialog;
        return Manager().RunModal(&dialog) == CTradeConfigUpdateDlg::Ready;
    }

    void ShowStartMessage()
    {
        constexpr int Notice = 10001;
        auto notice = DealMgr()->GetConfigObject().GetHtmlTextMessage(Notice, "StartMessage");
        if (!notice || notice->IsEmpty())
            return;
        m_startMessage.SetSize(notice->width, notice->height);
        m_startMessage.SetUrl(notice->url);
        // An address wins over a text: the text is passed on only when the notice has no address.
        m_startMessage.SetHtmlText(notice->url.IsEmpty() ? notice->html : CString());
        if (m_startMessage.Create(m_startMessage.GetTemplateId(), ManagerWnd()))
            m_startMessage.ShowWindow(SW_SHOWNOACTIVATE);
    }

    CAccountMgr m_accounts;
    CUnLoginAnnounceDlg m_startMessage;
    bool m_hasGreeted = false;
};

}

REGISTER_FEATURE(CTradeLayer)
