#pragma once

#include "platform/toolkit/dialogs/ResizeDialog.h"
#include "platform/toolkit/report/ReportControl.h"
#include "trade/login/CommLog.h"

#include <span>

// Today's events of one connection, and those that come while its window exists. Modeless.
class CCommLogDlg : public CXTResizeDialog {
public:
    DECLARE_DYNAMIC(CCommLogDlg)

    explicit CCommLogDlg(CommLogKind kind);

    bool AddItems(std::span<const CommLogItem> items); // false without a window

    BOOL OnInitDialog() override;

private:
    void AddColumns();

    CommLogKind m_kind;
    CXTPReportControl m_report;
};
