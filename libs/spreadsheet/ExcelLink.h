#pragma once

#include "platform/win/wnd.h"

// The spreadsheet link of other platforms. Here its start succeeds, and who uses it learns that there is none.
int InitExcelServer(const char* application, int);
void FiniExcelServer();
int ddeQuoteSeltitle(
    CWnd* window, const char* application, const char* server, const char* symbols, const char* fields, int);
int DDEQuote(const char* application, const char* server, const char* folder);
int DDEKLine(const char* application, const char* server);
int DDEHist(const char* application, const char* server);
int DDEMacroIndustry(const char* application, const char* server);
