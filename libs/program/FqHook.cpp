/*
 * Remembers a set of keys and holds them registered between FqStart and FqStop. The window must be
 * set before FqStart, which registers with its value of that moment.
 */
#include "libs/program/FqHook.h"

#include "platform/sys/hotkey.h"

#include <set>

namespace {

HWND theWindow = nullptr;
bool isRunning = false;
std::set<int> theKeys;

}

void FqSetWindow(HWND window)
{
    theWindow = window;
}

void FqStart()
{
    isRunning = true;
    for (int key : theKeys)
        RegisterGlobalKey(key, theWindow, WM_FQHOOK_KEY);
}

void FqStop()
{
    isRunning = false;
    for (int key : theKeys)
        UnregisterGlobalKey(key);
}

BOOL FqAddKey(int virtualKey)
{
    // While stopped, the key is only remembered, and TRUE doesn't mean that the desktop grants it.
    if (isRunning && !RegisterGlobalKey(virtualKey, theWindow, WM_FQHOOK_KEY))
        return FALSE;
    theKeys.insert(virtualKey);
    return TRUE;
}

void FqRemoveKey(int virtualKey)
{
    if (theKeys.erase(virtualKey) && isRunning)
        UnregisterGlobalKey(virtualKey);
}
