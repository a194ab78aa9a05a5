#pragma once

#include "platform/text/string.h"

// Commands for the windows of this program that go by one name: a settings sheet closes the other one with its name.
class CNamedMessage {
public:
    explicit CNamedMessage(const CString& name)
        : m_name(name)
    {
    }

    void Join(HWND window);
    void Leave(HWND window);
    // WM_COMMAND to all that joined but one; how many there were.
    int SendCommand(UINT id, HWND except = nullptr) const;

private:
    CString m_name;
};
