#pragma once

#include "libs/tradegrid/QotReportCtrl.h"
#include "trade/strategy/AnaList.h"

// A curve in numbers: a row for each price of the index. Only what is seen is written.
class CNumericalAnalysisListCtrl : public CQotReportCtrl {
public:
    explicit CNumericalAnalysisListCtrl(const CAnaList& data)
        : m_data(data)
    {
    }

    BOOL CreateList(CWnd* parent);
    // Goes to the price that was chosen last, at first to that of the index.
    void Show(int curve);

private:
    void OnPrepareCell(XTP_REPORTRECORDITEM_DRAWARGS* args) override;
    LRESULT OnColorsChanged(WPARAM, LPARAM);

    const CAnaList& m_data;
    int m_curve = 0;
    int m_shownFrom = 0; // the price of the first row

    DECLARE_MESSAGE_MAP()
};
