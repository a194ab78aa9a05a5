#pragma once

#include "libs/web/HtmlExternal.h"
#include "platform/backend/browser.h"

// A page calls the operations of CHtmlExternal by their names, with their in arguments; missing ones are empty. It
// gets the out argument, or else the result. The browser's own events are not among them.
const std::vector<CString>& GetPageOperations();
WebAnswer CallPageOperation(CHtmlExternal& external, const CString& name, const std::vector<CString>& arguments);
