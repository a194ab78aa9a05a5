#pragma once

#include "platform/afx.h"

// The companion program on this machine, as it shows itself.
class CompanionProgram {
public:
    static CString GetPath(); // of what is installed; empty: nothing
    static CString GetUserKey(); // with which it is logged in
    static bool IsRunning();
    // The user's key goes where other users can't read it.
    static bool Launch(const CString& parameters, const CString& userKey);

    // Whether the installer here is the publisher's, and not for an older version than the installed one.
    static bool MayInstall(const CString& installer);
    // Runs it, and posts the message when it has ended.
    static void Install(const CString& installer, HWND notify, UINT message);
};
