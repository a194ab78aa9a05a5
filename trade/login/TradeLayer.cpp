#include "libs/qoTrade/StockMgr2.h"
#include "platform/res/module.h"
#include "services/accounts/AccountMgr.h"
#include "services/MgrGx2.h"
#include "services/MgrMsg.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "shell/FrameMgrFeature.h"

namespace {

constexpr UINT TradeColoursFile = 146;

// Starts and ends the trade libraries, and keeps the store of the user's accounts.
class CTradeLayer : public CFrameMgrFeature {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override
    {
        CDealMgr::oColor.SetColor(FindResourceText(ResourceKind::File, TradeColoursFile));
        auto* quotes = StockMgr();
        if (!DealMgr()->Init(ManagerWnd()) || !quotes->Create(ManagerWnd())
            || !quotes->Init(GetApplicationId(), "", "", 1, GetStockMgr()->GetSymbolListMgr()))
            return false;
        GetMgrMsg()->AddNotifyWnd(WM_TRADEMSG, quotes->m_hWnd);
        GetMgrGx2()->AddNotifyWnd(WM_TRADESESSION, quotes->m_hWnd);
        DealMgr()->SetAccMgrIF(&m_accounts);
        return true;
    }

    void Term() override
    {
        if (auto* sessions = GetMgrGx2())
            sessions->LogoutAll();
        DealMgr()->SetAccMgrIF(nullptr);
        StockMgr()->Fini();
        DealMgr()->Term();
    }

private:
    CAccountMgr m_accounts;
};

}

REGISTER_FEATURE(CTradeLayer)
