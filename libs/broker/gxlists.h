#pragma once

#include "libs/broker/GxProxy2.h"

// Whether a list of today's orders or fills is older than the broker's reports, or lacks what earlier ones had: what it
// doesn't show isn't gone, and it should be asked for again in a moment.
bool GxPResult_IsBehind(const ITSResult& result);

// What an account may do with a stock. It leaves at once, since the user's order waits for it.
int GxPRequest_Quota(ITSObject* service, ITSRequest** request, const CString& code);
