#include "services/MgrObj.h"

#include "platform/base/clock.h"
#include "services/StockMgr.h"

namespace {

constexpr UINT_PTR WaitingTimer = 1;
constexpr std::int64_t SliceMicroseconds = 8000;

}

BEGIN_MESSAGE_MAP(CMgrObj, CWnd)
ON_WM_TIMER()
END_MESSAGE_MAP()

int CMgrObj::InitPre(int* go)
{
    *go = 1;
    return 1;
}

int CMgrObj::InitPos(CWnd* parent)
{
    static UINT s_lastId = 0;
    if (IsWindow(m_hWnd))
        return 1;
    if (!parent || !IsWindow(parent->m_hWnd))
        return 0;
    return Create(nullptr, "", WS_CHILD, {}, parent, ++s_lastId);
}

int CMgrObj::TermPre()
{
    if (IsWindow(m_hWnd))
        DestroyWindow();
    return 1;
}

int CMgrObj::TermPos()
{
    m_isTerminated = true;
    return 1;
}

void CMgrObj::TakeWaiting()
{
    SetTimer(WaitingTimer, 1);
    auto now = GetSteadyTime();
    m_pace.Resume(now, CountWaiting());
    for (auto end = now + SliceMicroseconds; now < end;) {
        if (auto rest = m_pace.GetRest(now); rest > 0) {
            SetTimer(WaitingTimer, static_cast<UINT>(rest / 1000 + 1));
            return;
        }
        auto isTaken = TakeNotify();
        if (!IsWindow(m_hWnd))
            return;
        if (!isTaken) {
            KillTimer(WaitingTimer);
            return;
        }
        auto before = std::exchange(now, GetSteadyTime());
        m_pace.Count(now - before);
    }
}

void CMgrObj::OnTimer(UINT_PTR id)
{
    if (id == WaitingTimer)
        TakeWaiting();
}

LRESULT CMgrObj::Forward(UINT message, WPARAM wParam, const void* payload)
{
    return ForwardValue(message, wParam, reinterpret_cast<LPARAM>(payload));
}

LRESULT CMgrObj::ForwardValue(UINT message, WPARAM wParam, LPARAM lParam)
{
    auto* hub = GetSymbolHub();
    return hub && IsWindow(hub->m_hWnd) ? hub->SendMessage(message, wParam, lParam) : 0;
}
