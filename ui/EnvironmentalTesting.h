#pragma once

#include "libs/tradegrid/QotReportCtrl.h"
#include "platform/dlg/dialog.h"

// The user's machine and servers beside what is recommended.
class CEnvironmentalTesting : public CDialog {
public:
    explicit CEnvironmentalTesting(CWnd* parent);

private:
    BOOL OnInitDialog() override;
    void AddMachineRows();
    void AddConnectionRows();
    void OnSpeedTest(NMHDR* header, LRESULT* result);

    CQotReportCtrl m_report;

    DECLARE_MESSAGE_MAP()
};
