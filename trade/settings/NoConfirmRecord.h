#pragma once

#include "platform/text/string.h"

class CWnd;

// Puts on record for which markets that client wants no confirmation. Where his orders are signed, the broker has to
// accept his signature first, so none is switched off before the trade login; false, when the user has been told why.
bool RecordNoConfirmChoice(const CString& client, bool stock, bool futOpt, bool overseas, CWnd* parent);
