/*
 * Turns address text into a checked HTTP address and hands its canonical form to the desktop;
 * callers that want a message on failure go through OpenOrTell.
 */
#include "libs/program/DefaultBrowser.h"

#include "libs/program/Common.h"
#include "platform/net/http.h"
#include "platform/sys/shell.h"

BOOL CDefaultBrowserUtil::OpenDefaultBrowser(const char* address, int)
{
    CString text = CString(address).Trim();
    // Case doesn't matter here; other text without a scheme goes on unchanged, for
    // SplitHttpAddress to judge.
    if (text.Find("://") < 0 && text.Left(4).CompareNoCase("www.") == 0)
        text = "http://" + text;
    HttpAddress parts;
    return SplitHttpAddress(text, parts) && ShellExecute("open", parts.canonical);
}

void CDefaultBrowserUtil::OpenOrTell(CWnd* parent, const char* address)
{
    if (!OpenDefaultBrowser(address))
        TellNoBrowser(parent);
}

void CDefaultBrowserUtil::TellNoBrowser(CWnd* parent)
{
    constexpr UINT NoBrowserText = 47358;
    qoShowMessage(parent, NoBrowserText, MB_ICONEXCLAMATION);
}
