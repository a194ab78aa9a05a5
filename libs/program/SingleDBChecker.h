#pragma once

#include "platform/base/types.h"

class CWnd;

// Counts the running modal operations of the program:
//     CSingleDBChecker checker;
//     if (!checker.Check(this)) return;
class CSingleDBChecker {
public:
    CSingleDBChecker() { ++s_count; }
    ~CSingleDBChecker() { --s_count; }
    CSingleDBChecker(const CSingleDBChecker&) = delete;
    CSingleDBChecker& operator=(const CSingleDBChecker&) = delete;

    // Non-zero when this is the only one.
    BOOL Check(CWnd*) const { return s_count == 1; }
    static int RefCount() { return s_count; }

private:
    static int s_count;
};
