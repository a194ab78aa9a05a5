#pragma once

#include "libs/orders/StockMgr2.h"
#include "platform/ctl/slider.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"
#include "platform/toolkit/tabs/TabControl.h"
#include "trade/strategy/AnalysisGraphic.h"
#include "trade/strategy/NumericalAnalysisListCtrl.h"

class CStrategySummary;

// What the legs of a strategy page gain and lose together, as curves and in numbers.
class CStrategyAnalysis : public CXTResizeDialog {
public:
    BOOL CreatePanel(CWnd* parent, CStrategySummary& summary); // which outlives the panel
    const CAnaList& GetData() const { return m_data; }

    void SetLegs(const std::vector<COrder>& orders);
    void OnQuote(const DataNotify& notice); // a new day has another index, and a day less for the legs
    void Recalculate();

private:
    BOOL OnInitDialog() override;
    void OnOK() override { } // Enter and Escape leave the panel where it is
    void OnCancel() override { }

    bool ShowsGraph() const { return m_tabs.GetCurSel() == 0; }
    int GetShownCurve() const; // one of the data's
    void FillCurveCombo();
    void SetDaysRange();
    void EnableDays();
    void ShowResult();

    void OnTabChanged(NMHDR*, LRESULT*);
    void OnValueKindChanged();
    void OnCurveChanged() { ShowResult(); }
    void OnDaysEdited();
    void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    void HoldFor(int days);

    CAnaList m_data;
    PooledKey m_index { CAnaList::UnderlyingId };
    CStrategySummary* m_summary = nullptr;
    CAnalysisGraphic m_graph { m_data };
    CNumericalAnalysisListCtrl m_list { m_data };
    CXTPTabControl m_tabs;
    CurveValue m_kind = CurveProfit;
    bool m_isSettingDays = false;

    DECLARE_MESSAGE_MAP()
};
