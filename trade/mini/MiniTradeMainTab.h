#pragma once

#include "libs/controls/MainTab.h"
#include "libs/orders/forms/TradeBar.h"

// The tabs for what a trade service and the user's accounts support (GX_SUPPORT bits), in their order.
std::vector<int> GetMiniTradeTypes(DWORD service, DWORD accounts);

// Upright order forms, a tab for each market.
class CMiniTradeMainTab : public CQotMainTab {
public:
    DECLARE_DYNAMIC(CMiniTradeMainTab)

    // The host is its parent, and gets the trade actions of the forms.
    using CQotMainTab::Create;
    BOOL Create(CWnd& host, const TradePlace& place);
    // After a login or logout. Where the markets differ, the forms are made anew.
    void ApplyTradeState(const CString& tsid, bool isConnected);
    const CString& GetService() const { return m_service; } // with which the forms trade

    CMiniTradeBase* GetShownPage() const; // null: no market can be traded
    CTradeBarCtxInterface* GetShownForm() const;
    CString GetShownSymbol() const;
    bool SelectPage(int barType);
    int GetStockPage() const; // in lots or in shares, also while another market is shown
    // Turns to the form of its market and fills it. False: there is none.
    bool SetOrder(const COrder& given, int priceRule);
    void RememberPage(bool isChosen) const; // by a click or a code there: else it counts for this run only
    CSize GetWantedSize() const; // that shows every form whole

    int firstPage = BarStock; // of a user of whom nothing is known here
    std::function<void()> onPageChosen; // by a click, also on the tab that shows already

protected:
    void OnItemClick(CXTPTabManagerItem* item) override;
    void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    bool ShowPage(int barType);
    void ShowLastPage(); // of this user
    void MakePages(const std::vector<int>& types);
    std::vector<int> GetTypes() const;
    std::optional<int> RecallPage(const char* which) const;

    std::optional<TradePlace> m_place; // from Create on
    CString m_service;
    CString m_user; // as PlaceMemory has it
    std::vector<std::unique_ptr<CMiniTradeBase>> m_pages;
};
