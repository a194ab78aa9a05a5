/*
 * Forwards the rewinding and announcing of an account's reports on a channel to gxp.
 */
#include "libs/NoteProxy/NoteProxy.h"

#include "libs/GxObj/Reports.h"

void RwMsgClearBuffer(const char* channel, const char* account)
{
    gxp::RewindReports(channel, account);
}

void RwMsgUpdateData(const char* channel, const char* account)
{
    gxp::AnnounceReports(channel, account);
}
