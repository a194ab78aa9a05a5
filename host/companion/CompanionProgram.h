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

    // Runs its installer, which lies here with its signature, and posts the message when that has ended. An installer
    // of somebody else isn't run.
    static void Install(const CString& installer, HWND notify, UINT message);
};
