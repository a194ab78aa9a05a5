#pragma once

#include "platform/sync/queue.h"
#include "platform/sync/waitable.h"
#include "platform/win/cmdtarget.h"

class CWnd;

constexpr DWORD CREATE_SUSPENDED = 4;
constexpr DWORD STILL_ACTIVE = 259;
constexpr int THREAD_PRIORITY_IDLE = -15;
constexpr int THREAD_PRIORITY_LOWEST = -2;
constexpr int THREAD_PRIORITY_BELOW_NORMAL = -1;
constexpr int THREAD_PRIORITY_NORMAL = 0;
constexpr int THREAD_PRIORITY_ABOVE_NORMAL = 1;
constexpr int THREAD_PRIORITY_HIGHEST = 2;

using AFX_THREADPROC = UINT (*)(LPVOID);

// A thread and its object. A function runs until it returns; a class derived from this one runs a message loop, which
// ends when its main window dies. The object deletes itself at the thread's end while m_bAutoDelete is set; then only a
// duplicate of m_hThread outlives it.
class CWinThread : public CCmdTarget {
public:
    DECLARE_DYNCREATE(CWinThread)

    CWinThread() = default;
    CWinThread(AFX_THREADPROC function, LPVOID param)
        : m_function(function)
        , m_param(param)
    {
    }
    ~CWinThread() override;

    BOOL CreateThread(DWORD flags = 0, UINT stackSize = 0);
    DWORD ResumeThread();
    BOOL SetThreadPriority(int priority);
    BOOL PostThreadMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0)
    {
        return ::PostThreadMessage(m_nThreadID, message, wParam, lParam);
    }

    // TRUE: Run follows; else ExitInstance at once.
    virtual BOOL InitInstance() { return FALSE; }
    virtual int Run();
    virtual int ExitInstance() { return m_exitCode; }
    // After the queue ran empty, with 0, 1, 2 ... until it returns FALSE.
    virtual BOOL OnIdle(LONG count) { return FALSE; }
    virtual BOOL PreTranslateMessage(MSG* message);
    // The window whose end ends the thread, and which is offered every key and click that others left alone.
    virtual CWnd* GetMainWnd() { return m_pMainWnd; }
    // Serves one message, waiting for it; FALSE for WM_QUIT.
    virtual BOOL PumpMessage();

    HANDLE m_hThread = nullptr;
    DWORD m_nThreadID = 0;
    BOOL m_bAutoDelete = TRUE;
    CWnd* m_pMainWnd = nullptr;
    MSG m_msgCur; // the one in hand

    static const MessageMap* GetThisMessageMap();
    const MessageMap* GetMessageMap() const override;

protected:
    // For the application: the object of the thread that runs already.
    void AdoptThisThread();

private:
    friend class ThreadObject;
    DWORD RunToEnd();
    bool IsIdleMessage(const MSG& message);
    bool CallThreadMessage(const MSG& message);

    AFX_THREADPROC m_function = nullptr;
    LPVOID m_param = nullptr;
    int m_exitCode = 0;
    POINT m_lastPoint;
    std::shared_ptr<class ThreadObject> m_thread;
};

// Null when the system gives no thread.
CWinThread* AfxBeginThread(
    AFX_THREADPROC function, LPVOID param, int priority = THREAD_PRIORITY_NORMAL, UINT stackSize = 0, DWORD flags = 0);
CWinThread* AfxBeginThread(
    CRuntimeClass* threadClass, int priority = THREAD_PRIORITY_NORMAL, UINT stackSize = 0, DWORD flags = 0);
// The calling thread's object; null on threads of other makers.
CWinThread* AfxGetThread();

// Waits until the threads that ended by themselves have left nothing behind. Those that still run are not waited for,
// nor are those that were given up. Happens by itself at the program's end, but after the first static objects are
// gone.
void JoinEndedThreads();

DWORD ResumeThread(HANDLE thread);
// STILL_ACTIVE while it runs.
BOOL GetExitCodeThread(HANDLE thread, DWORD* exitCode);
// The last resort after a bounded wait. No thread can be ended from outside without harm: this one is given up. It
// counts as ended with this code from now on and may go on for itself, so whatever it uses must live on with it.
BOOL TerminateThread(HANDLE thread, DWORD exitCode);

// The same waits while messages go on being served. WM_QUIT ends them with WAIT_FAILED and stays in the queue.
DWORD WaitWithMessages(std::span<const HANDLE> objects, DWORD timeoutMs);
inline DWORD WaitWithMessages(HANDLE object, DWORD timeoutMs)
{
    return WaitWithMessages(std::span(&object, 1), timeoutMs);
}
