#pragma once

#include "platform/text/string.h"

// An address that the services gave, in a browser window of the program. "@TSID" in it stands for the first trade
// service.
void OpenServicePage(CString address);
