#pragma once

#include "libs/controls/SpinBox.h"
#include "libs/tradegrid/QotReportCtrl.h"
#include "platform/dlg/dialog.h"
#include "trade/strategy/StrategyMgr.h"

// Edits what a tracked strategy has cost, how much of it there is, and its alerts. After IDOK GetRecord has it all.
class CStrategyRecordEditSetting : public CDialog {
public:
    CStrategyRecordEditSetting(const CStrategyRecord& record, CWnd* parent);

    const CStrategyRecord& GetRecord() const { return m_record; }
    CQotReportCtrl& GetGrid() { return m_grid; }

private:
    BOOL OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override;

    CStrategyRecord m_record;
    CQotReportCtrl m_grid;
    CDeltaSpinBox m_profitBox, m_lossBox;
    int m_profit, m_loss;
};
