/*
 * Answers the requests for a spreadsheet link when there is none: the start reports success with
 * 1, the end does nothing, and the rest show one common message and return 0.
 */
#include "libs/spreadsheet/ExcelLink.h"

#include "libs/program/Common.h"
#include "platform/res/texts.h"

namespace {

constexpr DialogText NoLinkText { 61671, "此平台不支援 Excel 連結" };

// Only ddeQuoteSeltitle has a window to pass as owner; the others leave it null.
int TellMissing(CWnd* owner = nullptr)
{
    qoShowMessageStr(owner, CString(NoLinkText), MB_OK | MB_ICONINFORMATION);
    return 0;
}

}

int InitExcelServer(const char*, int)
{
    return 1;
}
void FiniExcelServer() { }
int ddeQuoteSeltitle(CWnd* window, const char*, const char*, const char*, const char*, int)
{
    return TellMissing(window);
}
int DDEQuote(const char*, const char*, const char*)
{
    return TellMissing();
}
int DDEKLine(const char*, const char*)
{
    return TellMissing();
}
int DDEHist(const char*, const char*)
{
    return TellMissing();
}
int DDEMacroIndustry(const char*, const char*)
{
    return TellMissing();
}
