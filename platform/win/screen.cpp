/*
 * Hands out the display in use, which a replacement, even a null one, overrides, and takes the
 * first thread that asks as the input thread.
 */
#include "platform/win/dispatch.h"

namespace {

Display* theReplacement = nullptr;
bool isReplaced = false;
DWORD theInputThread = 0;

}

void ReplaceDisplay(Display* display)
{
    theReplacement = display;
    isReplaced = true;
}

Display* FindDisplay()
{
    static const bool isFirst = [] { return theInputThread = GetCurrentThreadId(); }();
    static_cast<void>(isFirst);
    return isReplaced ? theReplacement : &GetDisplay();
}

bool HasInput()
{
    return GetCurrentThreadId() == theInputThread;
}
