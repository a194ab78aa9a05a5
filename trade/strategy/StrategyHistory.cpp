/*
 * Owns the store of the user's strategies between Init and Term, and gives it to other code
 * through StrategyMgr(), which returns null outside that time. A change in the store posts a
 * message to the manager window, and the save follows when that message is handled. The strategies
 * are also saved when the exchange starts its change of contracts, and pending changes when the
 * feature ends.
 */
#include "libs/quotes/DataNotify.h"
#include "services/ServiceHost.h"
#include "services/StockMgr.h"
#include "shell/FrameMgrFeature.h"
#include "trade/strategy/SentStrategies.h"
#include "trade/strategy/TrackedStrategy.h"

namespace {

constexpr UINT WM_SAVESTRATEGIES = WM_USER + 0x273; // posted, so that several changes are saved once

// Keeps the user's strategies for all windows, and their file up to date.
class CStrategyHistory : public CFrameMgrFeature, public ITradeFilesHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override
    {
        // The callback holds the handle rather than the window object, so it never touches an
        // object that is gone.
        auto window = ManagerWnd()->GetSafeHwnd();
        m_store = std::make_unique<CStrategyMgr>([window] { ::PostMessage(window, WM_SAVESTRATEGIES, 0, 0); });
        if (auto* hub = GetSymbolHub())
            hub->AddNotifyWnd(window);
        return true;
    }

    void Term() override
    {
        if (m_store)
            m_store->SaveChanges();
        // From here on GetStore() gives null. The handlers test for that, since a posted save may
        // still arrive.
        m_store.reset();
    }

    void ReloadUserTradeFiles(const CString& folder) override
    {
        if (!m_store)
            return;
        m_store->Load(folder);
        // Comes after loading, so that whoever reacts reads the new strategies.
        TellStrategiesChanged();
    }

    void SaveUserTradeFiles() override
    {
        if (!m_store)
            return;
        // The prices have to be noted before the save to get into the file.
        NoteLastPrices(*m_store);
        m_store->Save();
    }

    CStrategyMgr* GetStore() const { return m_store.get(); }

private:
    LRESULT OnSave(WPARAM, LPARAM) { return SaveUserTradeFiles(), 0; }
    LRESULT OnQuoteNotice(WPARAM kind, LPARAM)
    {
        if (kind == RWS_ExchChangeStart) // contracts that have ended are about to leave the list
            SaveUserTradeFiles();
        return 0;
    }

    std::unique_ptr<CStrategyMgr> m_store;

    DECLARE_MESSAGE_MAP()
};

}

REGISTER_FEATURE(CStrategyHistory)

BEGIN_MESSAGE_MAP(CStrategyHistory, CFrameMgrFeature)
ON_MESSAGE(WM_SAVESTRATEGIES, OnSave)
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotice)
END_MESSAGE_MAP()

CStrategyMgr* StrategyMgr()
{
    auto* history = FindFrameMgrFeature<CStrategyHistory>();
    return history ? history->GetStore() : nullptr;
}
