#pragma once

#include "app/dialogs/UserInfoDlg.h"
#include "app/frame/NoticePopup.h"
#include "services/HistSchedule.h"
#include "trade/login/CommLogDlg.h"
#include "trade/login/CommStatusDlg.h"

// The frame manager's windows about the login and its connections. Each gets its window when it is first shown.
struct LoginWindows {
    explicit LoginWindows(CAppMenuMap& programs)
        : userInfo(programs)
    {
    }

    CCommLogDlg logs[2] { CCommLogDlg(QuoteLog), CCommLogDlg(ReportLog) };
    CCommStatusDlg status;
    CHistScheduleDlg schedule;
    CUserInfoDlg userInfo;
    CNoticePopup notice;
    CNoticePopup expiry;
};
