#pragma once

#include "platform/win/wnd.h"

// The pointer says "wait" until the block ends.
class CWaitCursor {
public:
    CWaitCursor()
        : m_previous(SetCursor(LoadCursor(IDC_WAIT)))
    {
    }
    ~CWaitCursor() { SetCursor(m_previous); }
    CWaitCursor(const CWaitCursor&) = delete;
    CWaitCursor& operator=(const CWaitCursor&) = delete;
    void Restore() { SetCursor(LoadCursor(IDC_WAIT)); } // after a message box

private:
    HCURSOR m_previous;
};
