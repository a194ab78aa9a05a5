#pragma once

#include "trade/rows/ReportFontSet.h"
#include "trade/strategy/StrategyPanels.h"
#include "trade/strategy/StrategyTrackTotal.h"
#include "trade/strategy/TrackDetailRec.h"
#include "trade/views/ViewTitleReport.h"

#include <set>

class CStrategyMgr;

// The strategies that the user has sent: what they have brought so far, and how they stand beside the account's
// positions. From here they go to the order page again, never to the broker.
class CViewStrategyTrack : public CViewStrategyTitleReport {
public:
    DECLARE_DYNCREATE(CViewStrategyTrack)

    enum Control : int {
        SendSameButton = 200,
        SendOppositeButton = 201,
        DeleteButton = 202,
        TickAllButton = 203,
        RefreshButton = 1101,
        TotalText = 1151,
        Heading = 1152,
    };

    CViewStrategyTrack();

    CStrategyTrackTotal& GetTotals() { return m_totals; }

    void EnableDeal(const char* tsid, BOOL enable) override;
    void ResetView() override;

protected:
    virtual CStrategyMgr* GetHistory() const;

private:
    std::vector<int> GetAccountKinds() const override;
    void OnAccountSelected() override;
    BOOL MakeRequest() override;
    void OnRequestResult(ITSResult& result) override;
    void OnRequestFailed(const CString& reason) override { m_totals.GetGrid().MarkAsOld(reason); }
    void EnableQueryControls(BOOL enable) override;
    int GetCheckAllColumn() const override { return CTrackDetailRec::Tick; }
    void LayOut(CRect area) override;
    void PaintBackground(CDC& dc, const CRect& area) override;

    std::vector<CTrackDetailRec*> GetStrategies();
    std::vector<CTrackDetailRec*> GetTicked(); // tells the user when there are none
    std::vector<TrackedStrategy> ListTracked() const; // of those who are signed in
    void Reload();
    void ShowPositions();
    void ShowTotal();
    void AnalyseTicked();
    std::set<CString> GetUnticked() const; // also of clients who are away
    void KeepTicks();
    void OnTicksChanged();
    void Delete(const std::vector<CString>& keys);
    void Edit(const CString& key);
    void HandOver(const std::vector<CTrackDetailRec*>& strategies, bool turnsRound);

    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    void OnSendSame() { HandOver(GetTicked(), false); }
    void OnSendOpposite() { HandOver(GetTicked(), true); }
    void OnDelete();
    void OnTickAll();
    void OnRefresh() { StartQueryForUser(); }
    void OnRowButton(NMHDR* header, LRESULT*);
    void OnTicked(NMHDR*, LRESULT*) { OnTicksChanged(); }
    void OnGridClick(NMHDR* header, LRESULT*);
    LRESULT OnQuoteNotice(WPARAM kind, LPARAM payload);
    LRESULT OnTradeNotice(WPARAM, LPARAM notice);
    LRESULT OnStrategiesChanged(WPARAM, LPARAM);
    LRESULT OnDockingNotice(WPARAM code, LPARAM payload);
    LRESULT OnColorsChanged(WPARAM, LPARAM);

    ReportFontSet m_fonts { 12, 15 };
    StrategyPanels m_panels;
    CStrategyTrackTotal m_totals;
    std::vector<COrder> m_held; // as the broker has told last
    CString m_heldBy; // the account

    DECLARE_MESSAGE_MAP()
};
