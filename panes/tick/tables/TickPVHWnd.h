#pragma once

#include "panes/tick/tables/PriceVolumes.h"
#include "panes/tick/tables/TickRowsWnd.h"

// What the tables and the chart of the volume at each price share: the rows, the five buttons and the tips.
class CTickPVHWnd : public CTickRowsWnd {
public:
    DECLARE_DYNAMIC(CTickPVHWnd)

    enum ButtonId : UINT { FewerRowsId = 7601, MoreRowsId, AutomaticRowsId, OneDayId, TenDaysId };

    const PriceVolumes& GetRows() const { return m_rows; }

protected:
    CTickPVHWnd(bool isByPrice, UINT nameId);

    virtual CRect GetRowArea(int position) = 0; // where its tip shows; empty when it is out of sight

    void LoadRows(CStockKey& key, Start start) override;
    void TakeChange(CStockKey& key, const DataNotify& notify) override;
    Notice GetNotice(CStockKey& key) override;
    bool NeedsLiveData() const override { return true; }
    bool CreateControls() override;

    CRect GetTableRect() const; // left of the buttons
    void LayoutButtons();
    int GetCurrentPosition(CStockKey& key) const; // of the row with the last price; -1 none

    PriceVolumes m_rows;
    PriceLimits m_limits;
    bool m_wantsCentring = false;

private:
    void OnZoomCommand(UINT id);
    void OnPeriodCommand(UINT id);
    void OnMouseMove(UINT flags, CPoint point);
    CString GetTipText(CStockKey& key, const CSession& row) const;

    UINT m_nameId;
    CQOTwoStateBtn m_fewerButton, m_moreButton, m_automaticButton, m_oneDayButton, m_tenDaysButton;

    DECLARE_MESSAGE_MAP()
};
