/*
 * Runs CWinThread objects on POSIX threads. CreateThread makes a ThreadObject, whose new thread
 * first reports its number and then waits for Resume or a cancel. Once let go it runs the owner's
 * function or message loop, deletes an owner that asks for it, enters itself among the
 * EndedThreads and only then wakes those who wait for it. The owner, the handle and the thread may
 * end in any order, so what they share lives in the ThreadObject. The functions at the end reach
 * it through its handle.
 */
#include "platform/win/thread.h"

#include "platform/base/log.h"
#include "platform/text/format.h"
#include "platform/win/loop.h"

#include <atomic>
#include <cstdlib>
#include <pthread.h>
#include <sys/resource.h>
#include <unistd.h>

IMPLEMENT_DYNCREATE(CWinThread, CCmdTarget)

BEGIN_MESSAGE_MAP(CWinThread, CCmdTarget)
END_MESSAGE_MAP()

static thread_local CWinThread* theThread = nullptr;

namespace {

// Threads that did their work but may still be clearing what libraries keep for each thread. That must be over before
// the libraries themselves are cleared at the program's end.
class EndedThreads {
public:
    static EndedThreads& Get()
    {
        static auto* all = new EndedThreads; // never deleted: threads end at any time
        return *all;
    }

    // False when it is too late to clear anything.
    bool Add(pthread_t thread)
    {
        std::lock_guard lock(m_lock);
        if (!m_isClosed)
            m_threads.push_back(thread);
        return !m_isClosed;
    }

    // Gives back the stacks of those that are gone.
    void Collect()
    {
        std::lock_guard lock(m_lock);
        // A thread still busy with its cleanup can't be joined yet and stays in the list for a
        // later call.
        std::erase_if(m_threads, [](pthread_t thread) { return pthread_tryjoin_np(thread, nullptr) == 0; });
    }

    void Join()
    {
        std::unique_lock lock(m_lock);
        // Takes the list out under the lock but joins without it, so other threads can still add
        // themselves meanwhile. No thread is joined twice, as the list no longer has it.
        auto threads = std::exchange(m_threads, {});
        lock.unlock();
        for (auto thread : threads)
            pthread_join(thread, nullptr);
    }

private:
    EndedThreads()
    {
        // Registered by the first Get. Exit handlers run in reverse order, so those registered
        // before this one run after the threads are joined.
        std::atexit([] { Get().Close(); });
    }

    void Close()
    {
        {
            std::lock_guard lock(m_lock);
            // Must come before the join: a thread that adds itself later would be missed, so Add
            // turns it away and it never leaves.
            m_isClosed = true;
        }
        Join();
    }

    std::mutex m_lock;
    std::vector<pthread_t> m_threads;
    bool m_isClosed = false;
};

}

void JoinEndedThreads()
{
    EndedThreads::Get().Join();
}

// What a thread, its CWinThread and its handles share; each of them may be gone before the others.
class ThreadObject : public Waitable, public std::enable_shared_from_this<ThreadObject> {
public:
    explicit ThreadObject(CWinThread* owner)
        : m_owner(owner)
    {
    }

    bool IsReady(DWORD) const override { return m_hasEnded; }

    // Returns when the thread has its number and its queue; it then waits for Resume.
    DWORD Start(UINT stackSize)
    {
        // Each new thread first clears away finished ones, so their stacks don't pile up in a long
        // run.
        EndedThreads::Get().Collect();
        pthread_attr_t attributes;
        pthread_attr_init(&attributes);
        // Zero keeps the system's default; a request of 1000 bytes is raised to 262144.
        if (stackSize > 0)
            pthread_attr_setstacksize(&attributes, std::max<std::size_t>(stackSize, SmallestStack));
        // The thread gets a shared_ptr of its own on the heap, which keeps this object alive even
        // when the owner and the handles are gone. Main takes it over, hence the release after
        // success; on failure it is freed here.
        auto self = std::make_unique<std::shared_ptr<ThreadObject>>(shared_from_this());
        pthread_t thread;
        bool isStarted = pthread_create(&thread, &attributes, Main, self.get()) == 0;
        pthread_attr_destroy(&attributes);
        if (!isStarted)
            return 0;
        self.release();
        std::unique_lock lock(m_lock);
        m_stepDone.wait(lock, [this] { return m_threadId != 0; });
        return m_threadId;
    }

    // False when it ran already.
    bool Resume() { return LeaveStart(Order::Run); }

    void ForgetOwner()
    {
        // A thread still waiting to start wakes up and ends without touching the owner. For one
        // that runs already this changes nothing, and the null owner below keeps DeleteOwner from
        // deleting it again.
        LeaveStart(Order::Cancel);
        std::lock_guard lock(m_lock);
        m_owner = nullptr;
    }

    // Does not stop the thread, only counts it as ended: waiters wake and the given exit code
    // stays, since a later End is refused. A thread that was never resumed is cancelled and ends
    // by itself, so nothing is logged.
    void GiveUp(DWORD exitCode)
    {
        if (!End(exitCode) || LeaveStart(Order::Cancel))
            return;
        LogProblem(FormatText("Thread %u did not stop in time and was given up", m_threadId));
    }

    DWORD GetExitCode()
    {
        auto lock = LockAll();
        return m_exitCode;
    }

private:
    enum class Order { Wait, Run, Cancel };
    static constexpr std::size_t SmallestStack = 256 * 1024;

    static void* Main(void* raw)
    {
        std::unique_ptr<std::shared_ptr<ThreadObject>> self(static_cast<std::shared_ptr<ThreadObject>*>(raw));
        (*self)->Run();
        return nullptr;
    }

    void Run()
    {
        MSG message;
        // Comes before the number is given out, so whoever learns the number can already post to
        // the thread.
        PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE); // makes the queue
        CWinThread* owner;
        {
            std::unique_lock lock(m_lock);
            m_threadId = GetCurrentThreadId();
            m_stepDone.notify_all();
            // The same condition serves both steps, Start waiting for the number and this thread
            // for its order. The predicates make it harmless if a notification comes before the
            // wait.
            m_stepDone.wait(lock, [this] { return m_order != Order::Wait; });
            owner = m_order == Order::Run ? m_owner : nullptr;
        }
        DWORD exitCode = 0;
        if (owner) {
            theThread = owner;
            exitCode = owner->RunToEnd();
            theThread = nullptr;
            DeleteOwner();
        }
        // Whoever waits for the end may end the program next.
        bool canLeave = EndedThreads::Get().Add(pthread_self());
        End(exitCode);
        // Too late to be joined, so the thread must not return and start its cleanup. The loop is
        // needed because pause returns after a signal.
        while (!canLeave)
            pause();
    }

    void DeleteOwner()
    {
        std::unique_lock lock(m_lock);
        auto* owner = m_owner && m_owner->m_bAutoDelete ? m_owner : nullptr;
        // The owner's destructor calls ForgetOwner, which takes this lock again; holding it during
        // the delete would block forever.
        lock.unlock();
        delete owner;
    }

    // The first order wins: after Run a Cancel returns false, and the other way round.
    bool LeaveStart(Order order)
    {
        std::lock_guard lock(m_lock);
        if (m_order != Order::Wait)
            return false;
        m_order = order;
        m_stepDone.notify_all();
        return true;
    }

    // False when it counted as ended already.
    bool End(DWORD exitCode)
    {
        auto lock = LockAll();
        if (m_hasEnded)
            return false;
        m_hasEnded = true;
        m_exitCode = exitCode;
        WakeWaiters();
        return true;
    }

    // Guards the order and the owner. It is not held together with the lock of all waitable
    // objects, so the two can't block each other.
    std::mutex m_lock;
    std::condition_variable m_stepDone;
    Order m_order = Order::Wait;
    DWORD m_threadId = 0;
    CWinThread* m_owner;

    // Under the lock of all waitable objects
    bool m_hasEnded = false;
    DWORD m_exitCode = STILL_ACTIVE;
};

// ---- CWinThread ---------------------------------------------------------------------------------------------------

CWinThread::~CWinThread()
{
    if (m_thread)
        m_thread->ForgetOwner();
    CloseHandle(m_hThread);
    // The variable belongs to the calling thread, so this clears it only when the object dies on
    // the thread it stands for.
    if (theThread == this)
        theThread = nullptr;
}

void CWinThread::AdoptThisThread()
{
    theThread = this;
    m_nThreadID = GetCurrentThreadId();
}

BOOL CWinThread::CreateThread(DWORD flags, UINT stackSize)
{
    ASSERT(!m_thread);
    m_thread = std::make_shared<ThreadObject>(this);
    m_nThreadID = m_thread->Start(stackSize);
    if (!m_nThreadID) {
        m_thread.reset();
        return FALSE;
    }
    // The number and the handle are set before the thread is let go. With m_bAutoDelete this
    // object may be gone right after Resume, so no member is used from there on.
    m_hThread = RegisterWaitable(m_thread);
    if (!(flags & CREATE_SUSPENDED))
        m_thread->Resume();
    return TRUE;
}

DWORD CWinThread::ResumeThread()
{
    return ::ResumeThread(m_hThread);
}

BOOL CWinThread::SetThreadPriority(int priority)
{
    // Going above the normal takes rights that a user's program has not; it then stays normal.
    int nice = priority <= THREAD_PRIORITY_IDLE ? 19 : priority * -5;
    return setpriority(PRIO_PROCESS, m_nThreadID, nice) == 0 || priority > THREAD_PRIORITY_NORMAL;
}

DWORD CWinThread::RunToEnd()
{
    if (m_function)
        return m_function(m_param); // this object may be gone afterwards
    // When InitInstance fails the loop is skipped, but ExitInstance still runs and gives the exit
    // code.
    return static_cast<DWORD>(InitInstance() ? Run() : ExitInstance());
}

int CWinThread::Run()
{
    HWND mainWindow = nullptr;
    for (LONG idleCount = 0;;) {
        // Idle work goes on while the queue is empty and OnIdle asks for more. Then the count
        // becomes -1, which stops it until a message worth it sets 0 again; PumpMessage meanwhile
        // waits.
        while (idleCount >= 0 && !HasWaitingMessages())
            idleCount = OnIdle(idleCount) ? idleCount + 1 : -1;

        // It may die with the very next message.
        if (!mainWindow && m_pMainWnd)
            mainWindow = m_pMainWnd->GetSafeHwnd();
        if (!PumpMessage())
            return ExitInstance();
        if (IsIdleMessage(m_msgCur))
            idleCount = 0;

        if (mainWindow && !IsWindow(mainWindow)) {
            m_pMainWnd = nullptr;
            return ExitInstance();
        }
    }
}

bool CWinThread::IsIdleMessage(const MSG& message)
{
    if (message.message == WM_MOUSEMOVE || message.message == WM_NCMOUSEMOVE) {
        // A mouse message at the same point as the last doesn't start idle work anew. Neither do
        // paints and timers, or a steady timer would keep it going.
        bool hasMoved = message.pt != m_lastPoint;
        m_lastPoint = message.pt;
        return hasMoved;
    }
    return message.message != WM_PAINT && message.message != WM_TIMER;
}

BOOL CWinThread::PumpMessage()
{
    MSG message;
    if (!GetMessage(&message)) {
        m_exitCode = static_cast<int>(message.wParam);
        return FALSE;
    }
    m_msgCur = message;
    // Serves the local copy, as a handler that pumps messages itself overwrites m_msgCur.
    ServeMessage(message);
    return TRUE;
}

BOOL CWinThread::PreTranslateMessage(MSG* message)
{
    if (!message->hwnd)
        return CallThreadMessage(*message);
    return PreTranslate(*message);
}

bool CWinThread::CallThreadMessage(const MSG& message)
{
    // Goes from the most derived class to its bases. An entry whose call returns false doesn't end
    // the search.
    for (auto* map = GetMessageMap(); map; map = map->getBase ? map->getBase() : nullptr) {
        for (auto& entry : std::span(map->entries, map->count)) {
            LRESULT result = 0;
            if (entry.message == message.message
                && entry.call(*this, { message.message, message.wParam, message.lParam }, result))
                return true;
        }
    }
    return false;
}

// ---- Functions ----------------------------------------------------------------------------------------------------

static CWinThread* Begin(std::unique_ptr<CWinThread> thread, int priority, UINT stackSize, DWORD flags)
{
    // Created suspended whatever the flags say, so the priority is set before any work and the
    // pointer is released before the object can delete itself. On failure the unique_ptr deletes
    // it.
    if (!thread || !thread->CreateThread(CREATE_SUSPENDED, stackSize))
        return nullptr;
    if (priority != THREAD_PRIORITY_NORMAL)
        thread->SetThreadPriority(priority);
    auto* started = thread.release(); // from here on it may delete itself at any time
    if (!(flags & CREATE_SUSPENDED))
        started->ResumeThread();
    return started;
}

CWinThread* AfxBeginThread(AFX_THREADPROC function, LPVOID param, int priority, UINT stackSize, DWORD flags)
{
    return Begin(std::make_unique<CWinThread>(function, param), priority, stackSize, flags);
}

CWinThread* AfxBeginThread(CRuntimeClass* threadClass, int priority, UINT stackSize, DWORD flags)
{
    // Checked before the cast below, which would accept any class. Should CreateObject give null,
    // Begin returns null.
    if (!threadClass->IsDerivedFrom(RUNTIME_CLASS(CWinThread)))
        return nullptr;
    return Begin(
        std::unique_ptr<CWinThread>(static_cast<CWinThread*>(threadClass->CreateObject())), priority, stackSize, flags);
}

CWinThread* AfxGetThread()
{
    return theThread;
}

DWORD ResumeThread(HANDLE handle)
{
    auto thread = FindWaitable<ThreadObject>(handle);
    // Gives 1 when this call let the thread go, 0 when it had its order already and -1 for an
    // unknown handle.
    return thread ? thread->Resume() : static_cast<DWORD>(-1);
}

BOOL GetExitCodeThread(HANDLE handle, DWORD* exitCode)
{
    auto thread = FindWaitable<ThreadObject>(handle);
    if (thread)
        *exitCode = thread->GetExitCode();
    return thread != nullptr;
}

BOOL TerminateThread(HANDLE handle, DWORD exitCode)
{
    auto thread = FindWaitable<ThreadObject>(handle);
    if (thread)
        thread->GiveUp(exitCode);
    return thread != nullptr;
}

static bool ServeMessages(int timeoutMs)
{
    MSG message;
    if (!PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE)) {
        WaitForMessages(timeoutMs);
        return true;
    }
    // Only peeked at, so WM_QUIT stays in the queue and the thread's own loop still finds it after
    // the wait is broken off.
    if (message.message == WM_QUIT)
        return false;
    return PumpMessage();
}

DWORD WaitWithMessages(std::span<const HANDLE> objects, DWORD timeoutMs)
{
    return WaitWhileServing(objects, FALSE, timeoutMs, ServeMessages);
}
