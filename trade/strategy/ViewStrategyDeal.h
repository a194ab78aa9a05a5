/*
 * Extends the multi-order page so that its rows can be edited and judged as the legs of one
 * strategy. Changes to the rows come in through the Take and OnRowsChanged overrides and through
 * button handlers, several of which only pass a market or a direction to a shared method. The
 * AskAbout family puts questions to the user before orders go out. The legs themselves stay with
 * the base page, while this class adds the analysis panels, the strategy buttons and its own
 * broker calls.
 */
#pragma once

#include "libs/orders/BrokerCalls.h"
#include "trade/strategy/StrategyGallery.h"
#include "trade/strategy/StrategyPanels.h"
#include "trade/views/multi/ViewTradeM.h"

#include <set>

// Where strategies are put together and sent: their legs, each an order, and what they gain and lose together.
class CViewStrategyDeal : public CViewTradeM {
public:
    DECLARE_DYNCREATE(CViewStrategyDeal)

    enum Control : int {
        AddOptionButton = 740,
        AddFuturesButton = 741,
        StrikeUpButton = 742,
        StrikeDownButton = 743,
        MultiplyButton = 744,
        TickAllButton = 750,
        DeleteTickedButton = 751,
        SendTickedButton = 752,
        TermsButton = 753,
        PositionsButton = 757,
        FirstStrategyButton = 760,
        LastStrategyButton = 769,
    };

    CViewStrategyDeal();

    // Hands out a reference, not a copy, so callers must not keep it beyond the life of this page.
    const CAnaList& GetAnalysis() { return m_panels.GetAnalysis().GetData(); }

    void DoPropExchange(CXTPPropExchange* exchange) override;
    void EnableDeal(const char* tsid, BOOL enable) override;

private:
    struct StrategyButton {
        CXTButton button;
        StrategyGallery gallery;
    };

    bool HasOrderBar() const override { return false; }
    std::vector<int> GetTools() const override;
    void LayOut(CRect area) override;
    void OnRowsChanged() override;
    bool Take(std::vector<COrder> orders) override;
    bool AskAbout(std::vector<COrder>& orders) override;
    void OnRowAction(CQNVStockTradeRec& row, UINT action) override;

    bool AddLegs(std::vector<COrder> legs);
    bool CheckAccount(); // false: the user has to choose one
    // Takes the orders as const: this question can only allow or refuse, while the three below may
    // also change the list.
    bool AskAboutStillOpening(const std::vector<COrder>& orders);
    bool AskAboutHeld(std::vector<COrder>& orders); // false: nothing shall be sent
    bool AskAboutNotHeld(std::vector<COrder>& orders);
    bool AskAboutPrices(std::vector<COrder>& orders);
    void AddContract(GX_DEAL market);
    void ChangeContract(const CString& orderKey);
    void StepStrikes(int steps);
    void AskForPositions(const std::set<CString>& replaced); // the rows that go for them
    void ShowPositions(ITSResult& result, const std::set<CString>& replaced);
    // Of all that can be changed.
    void ChangeRows(const std::function<void(COrder&)>& change);
    void AddStrategyButton(int view);
    UINT AskBelow(int button, CMenu& menu);

    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    void OnAddOption() { AddContract(GX_DEAL_OPTION); }
    void OnAddFutures() { AddContract(GX_DEAL_FUTURES); }
    void OnStrikeUp() { StepStrikes(1); }
    void OnStrikeDown() { StepStrikes(-1); }
    void OnMultiply();
    void OnTerms();
    void OnPositions();
    void OnImport();
    void OnExport() { Export(StrategyOrders); }
    void OnStrategyButton(UINT id);
    LRESULT OnQuoteNotice(WPARAM kind, LPARAM payload);
    LRESULT OnDockingNotice(WPARAM code, LPARAM payload);

    StrategyPanels m_panels;
    // Held by pointer because MFC window objects can't be copied and must keep their address while
    // the vector grows.
    std::vector<std::unique_ptr<StrategyButton>> m_strategyButtons;
    std::unique_ptr<BrokerCalls> m_calls;

    DECLARE_MESSAGE_MAP()
};
