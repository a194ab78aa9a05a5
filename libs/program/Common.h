#pragma once

#include "platform/text/string.h"
#include "platform/win/wnd.h"

#include <exception>
#include <vector>

class CDialog;
class CPropertySheet;

// Runs a dialog while quotes, timers and the filter windows (floating order books, report windows) stay alive. Disabled
// is the main frame that owns it, with the top-level windows that belong to that frame; other frames go on.
int qoDoModal(CDialog* dialog);
int qoDoModal(CPropertySheet* sheet);
int qoDoModal_PropertySheet(CPropertySheet* sheet);

// Flag 0 adds the windows, 1 replaces the list.
void qoSetFilterHwnd(const std::vector<HWND>& windows, int flag);
void qoRemoveFilterHwnd(const std::vector<HWND>& windows);
void qoSetFilterPopupHwnd(const std::vector<HWND>& windows, int flag);

// FALSE closes menus and hides all visible top-level windows of the process. TRUE shows those again as they were, but
// `front` before the others if there is one.
void qoShowTopWindow(BOOL show, const CWnd* front = nullptr);

// The pressed button. The caption is the application's title; a null parent means the active window.
int qoShowMessageStr(CWnd* parent, const char* text, UINT style);
int qoShowMessageStr(HWND parent, const char* text, UINT style);
template <class... Arguments> int qoShowMessage(CWnd* parent, UINT textId, UINT style, const Arguments&... arguments)
{
    CString text;
    text.Format(textId, arguments...);
    return qoShowMessageStr(parent, text, style);
}

// The last error of the calling thread.
void _qoSetErrCode(UINT textId);
void _qoSetErrException(const std::exception& exception);
void qoResetErrCode();
BOOL qoGetErrString(char* buffer, int size); // FALSE and empty when there is none
int qoShowErrMessage(CWnd* parent = nullptr);

// The language of the program, decided when the resource library is loaded.
BOOL IsTraditionChinese();
void SetTraditionChinese(BOOL isTraditional);
// "big5" or "gb2312", as stored files declare it.
const char* GetXmlEncoding();
