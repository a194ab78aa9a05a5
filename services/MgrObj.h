#pragma once

#include "platform/afx.h"
#include "services/NoticePace.h"

#include <atomic>
#include <climits>

// A service manager: a hidden window between a service library and the symbol hub. Made before any window exists; its
// phases are run by CQocMgr.
class CMgrObj : public CWnd {
public:
    explicit CMgrObj(const char* name)
        : m_name(name)
    {
    }

    virtual int InitPre(int* go); // service thread, while the UI thread waits: no window, no lock of the UI thread
    virtual int InitPos(CWnd* parent); // UI thread: the hidden window
    virtual int TermPre(); // UI thread, in reverse order
    virtual int TermPos(); // service thread, in reverse order; also after a start that failed before the other phases

    virtual int Connect(int on, int reason) { return 1; }
    virtual int GetConnState() const { return 0; }
    virtual void SetConnState(int state) { }

    const CString& GetName() const { return m_name; } // for logs
    bool IsTerminated() const { return m_isTerminated; }

protected:
    // Takes the next notification of the service and works it off; false: none waits.
    virtual bool TakeNotify() { return false; }
    virtual int CountWaiting() const { return INT_MAX; } // a service that merges waiting notifications tells
    // Takes what waits, for a slice of time; the rest after input and painting. While a receiver runs a dialog its loop
    // goes on with the next one.
    void TakeWaiting();

    // On to the symbol hub, when it exists.
    static LRESULT Forward(UINT message, WPARAM wParam, const void* payload);
    static LRESULT ForwardValue(UINT message, WPARAM wParam, LPARAM lParam);

private:
    void OnTimer(UINT_PTR id);

    CString m_name;
    NoticePace m_pace;
    std::atomic<bool> m_isTerminated = false;

    DECLARE_MESSAGE_MAP()
};
