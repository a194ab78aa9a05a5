/*
 * Passes the trade-message manager's two calls on to the reports, arguments unchanged.
 */
#include "libs/broker/NoteProxy.h"

#include "libs/broker/Reports.h"

void RwMsgClearBuffer(const char* channel, const char* account)
{
    gxp::RewindReports(channel, account);
}

void RwMsgUpdateData(const char* channel, const char* account)
{
    gxp::AnnounceReports(channel, account);
}
