#pragma once

#include "platform/afx.h"

// What a menu item or an address does when it names a class, not a page. Made by its name, run once and deleted.
class CMenuCustomHandler : public CObject {
public:
    DECLARE_DYNCREATE(CMenuCustomHandler)

    virtual bool CanRun(const CString& parameter) const { return true; }
    // This one opens the parameter in the program's browser.
    virtual bool Run(const CString& parameter, const CString& tradeService, int item);
};

bool IsCommandEnabled(CWnd& window, UINT id); // as a menu of that window would show it

// May this page be told the user's login? Only over https or on this machine, and only a page of the sites that the
// installation or the active trade service names.
bool MayKnowLogin(const CString& address);

// For the active trade service. A name that no class has means the handler that opens the address in a browser; classes
// that aren't handlers are never made. False: nothing ran.
bool RunMenuHandler(const CString& address, const CString& className, int item);

// "Action://[<class>]?<parameter>"
bool IsMenuAction(const CString& address);
bool CanRunMenuAction(const CString& address); // the program has its class, and that can run now
bool HandleMenuAction(const CString& address);
