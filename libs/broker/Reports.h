#pragma once

#include "libs/broker/GxObj.h"
#include "libs/broker/GxProxy2.h"

// Where the report channels leave what they hear, for the user-interface thread. Any thread.
namespace gxp {

void PostNotice(const GXP_NOTIFY& notice);
void PostChannelState(bool isUp);

// An order that exists, whether or not a report will tell of it. `accepted`: a new one.
void AddOrder(const CString& tsid, const GXP_ACCOUNT_INFO& account, const GXP_NOTIFY::Order& order,
    std::deque<GXP_ORDER_RECORD> accepted);
// A line of the user's own account, which also makes a notice, or of a channel that the user follows.
void AddReport(const CString& tsid, const CString& uid, const CString& account, const CString& text);
void AddFollowedLine(const CString& channel, const CString& account, const CString& text);

void ForgetReports(const CString& channel, const CString& account);
void ForgetNotices(); // and all reports
// The next reading begins with the first line again.
void RewindReports(const CString& channel, const CString& account);
void AnnounceReports(const CString& channel, const CString& account);

}
