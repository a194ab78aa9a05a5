#pragma once

#include "trade/views/TradeHost.h"

// A plain child window with trade pages. It follows the logins of the trade service by itself.
class CTradeHostWnd : public CWnd, public TradeHost {
public:
    DECLARE_DYNAMIC(CTradeHostWnd)

    using CWnd::Create;
    BOOL Create(CWnd& parent, UINT id);
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    explicit CTradeHostWnd(std::unique_ptr<CTradePageTabs> tabs = std::make_unique<CTradePageTabs>());

    static const CTradeViewSetItem* FindSet(int id); // of the active trade service
    virtual void OnTradeLogin() = 0; // the pages are made for its accounts, and stay while some come or go
    virtual bool FitsAccounts() const { return true; } // whether they show the markets that those of now have

    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);

    DECLARE_MESSAGE_MAP()

private:
    void FollowLogin(const CString& tsid, bool isOn);

    CString m_service; // that the user has chosen in the frame around it
    CString m_signedInTo; // the trade service for whose user the pages were made
};

// One trade view set: a group, perhaps below an order bar.
class CQotViewWnd : public CTradeHostWnd {
public:
    DECLARE_DYNCREATE(CQotViewWnd)

    ~CQotViewWnd() override { DestroyWindow(); }

    void LoadSet(int setId, int tab = -1); // -1: as it was left

private:
    void OnTradeLogin() override { LoadSet(m_setId, GetTabs().GetCurSel()); }
    void TurnTo(int tradeKind) override;

    int m_setId = -1;
};
