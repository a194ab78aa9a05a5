#pragma once

#include "libs/tradegrid/QotReportCtrl.h"
#include "trade/views/ViewTitleBase.h"

// A trade page with one grid of orders below its title row, from the top of the anchor control downwards.
class CViewStrategyTitleReport : public CViewStrategyTitleBase {
public:
    DECLARE_DYNCREATE(CViewStrategyTitleReport)

    using CViewStrategyTitleBase::CViewStrategyTitleBase;
    CViewStrategyTitleReport() = default;

    CQotReportCtrl& GetGrid() { return m_grid; }
    void ResetView() override;
    COrder* GetRecordData(int row) override;

protected:
    void LayOut(CRect area) override;
    void PaintBackground(CDC& dc, const CRect& area) override { PaintTitleStrip(dc, area); }

    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    CQotReportCtrl m_grid;
};
