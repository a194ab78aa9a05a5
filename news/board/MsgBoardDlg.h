#pragma once

#include "news/board/MsgRecords.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"
#include "platform/toolkit/report/ReportControl.h"

// By its age on that day: of the day, of its month, of its year, or older.
CString GetAgeGroup(const COleDateTime& time, const COleDateTime& today);

// The messages of the quote service, the newest first. It reads what earlier runs have kept when it is first shown.
class CMsgBoardDlg : public CXTResizeDialog {
public:
    DECLARE_DYNAMIC(CMsgBoardDlg)

    CMsgBoardDlg();
    ~CMsgBoardDlg() override;

    void SetHistoryUrl(const CString& address) { m_historyAddress = address; }
    void AddMessages(const std::vector<CMsgItem>& messages); // does nothing before the first showing

protected:
    BOOL OnInitDialog() override;
    void OnOK() override { ShowWindow(SW_HIDE); }
    void OnCancel() override { OnOK(); }

private:
    void OnHistory();
    DECLARE_MESSAGE_MAP()

    CXTPReportControl m_messages;
    CString m_historyAddress;
};
