#pragma once

#include "libs/web/HtmlExternal.h"
#include "platform/backend/browser.h"

// A page calls the operations of CHtmlExternal by their names, with their in arguments; missing ones are empty. It
// gets the out argument, or else the result. The browser's own events are not among them. A page that is being left
// neither speaks for the window any more nor does anything by itself.
const std::vector<CString>& GetPageOperations();
WebAnswer CallPageOperation(
    CHtmlExternal& external, const WebCaller& caller, const CString& name, const std::vector<CString>& arguments);
