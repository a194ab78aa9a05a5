#include "libs/login/QOSProxy.h"
#include "services/ServiceHost.h"
#include "shell/FrameMgrFeature.h"
#include "trade/views/BucketOrderMgr.h"
#include "trade/views/TradeHost.h"

namespace {

constexpr UINT WM_SAVEBUCKETS = WM_USER + 0x272; // posted, so that a batch of changes is saved once

// Keeps the order buckets for all windows, and their file up to date.
class COrderBuckets : public CFrameMgrFeature, public IOrderBucketsFeature, public ITradeFilesHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override
    {
        auto window = ManagerWnd()->GetSafeHwnd();
        m_store = std::make_unique<CBucketOrderMgr>([window] { ::PostMessage(window, WM_SAVEBUCKETS, 0, 0); });
        DealMgr()->AddNotifyWnd(window);
        return true;
    }

    void Term() override
    {
        if (m_store)
            m_store->SaveChanges();
        m_store.reset();
        DealMgr()->RemoveNotifyWnd(ManagerWnd()->GetSafeHwnd());
    }

    CBucketOrderMgr* GetBucketOrderMgr() override { return m_store.get(); }

    void ReloadUserTradeFiles(const CString& folder) override
    {
        if (m_store)
            m_store->Load(folder);
    }

    void SaveUserTradeFiles() override
    {
        if (m_store)
            m_store->Save();
    }

private:
    LRESULT OnSave(WPARAM, LPARAM) { return SaveUserTradeFiles(), 0; }
    LRESULT OnLoginNotify(WPARAM kind, LPARAM)
    {
        if (m_store && kind == QOS_TradeService)
            m_store->FollowAccounts();
        return 0;
    }
    LRESULT OnOrderNotice(WPARAM notice, LPARAM orders)
    {
        if (m_store && (notice == NoticeOrderAnswered || notice == NoticeBatchAnswered))
            m_store->OnOrdersAnswered(*reinterpret_cast<COrderArray*>(orders));
        return 0;
    }

    std::unique_ptr<CBucketOrderMgr> m_store;

    DECLARE_MESSAGE_MAP()
};

}

REGISTER_FEATURE(COrderBuckets)

BEGIN_MESSAGE_MAP(COrderBuckets, CFrameMgrFeature)
ON_MESSAGE(WM_SAVEBUCKETS, OnSave)
ON_MESSAGE(WM_ORDER_NOTICE, OnOrderNotice)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
END_MESSAGE_MAP()
