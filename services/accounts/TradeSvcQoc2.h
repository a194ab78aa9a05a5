#pragma once

#include "libs/broker/GxObj.h"
#include "libs/broker/GxProxy2.h"
#include "libs/orders/BrokerCalls.h"
#include "platform/afx.h"
#include "services/accounts/TradeSvcAccount.h"

// Keeps the login service up to date with one trade service: its accounts, its trading dates, and the symbols that
// each account holds. The proxy watches the dates; this passes them on.
class CTradeSvcQoc2 : public CWnd, public CTradeService {
public:
    explicit CTradeSvcQoc2(ITSObject* service);
    ~CTradeSvcQoc2() override;

    ITSObject* GetTSObject() const { return m_service; }

    void StartProcTradeData();
    void StopProcTradeData();
    bool IsStarted() const { return m_hWnd != nullptr; }

    void PublishDates();
    void RequestDates(); // of the broker, now
    void MarkHoldingsDirty(const GXP_NOTIFY& change); // what it leaves empty concerns all

private:
    struct Holdings {
        AccInfo account;
        bool isDirty = true;
        std::optional<CString> symbols; // as they were told last
        LagPause retryPause { 120'000 };
        FillEcho fillEcho;
    };

    void ForgetAccounts();
    void AskDirtyHoldings();
    void TakeHoldings();
    void OnTimer(UINT_PTR id);
    LRESULT OnRequestEnd(WPARAM, LPARAM);

    CComPtr<ITSObject> m_service;
    std::vector<Holdings> m_holdings;
    std::size_t m_asked = 0, m_next = 0; // of them
    CComPtr<ITSRequest> m_holdingsRequest;
    CComPtr<ITSRequest> m_dateRequest;
    LagPause m_datesPause; // while the broker hasn't told any

    DECLARE_MESSAGE_MAP()
};
