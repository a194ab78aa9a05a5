/*
 * Runs broker requests and passes each result to its receiver by way of a message to a hidden
 * window. Start files a call under its request id, and Take removes it, either for the arriving
 * answer or after a failed start, so a receiver runs at most once per filed call. The lock guards
 * the map against starts from other threads.
 */
#include "libs/orders/BrokerCalls.h"

BrokerCalls::BrokerCalls()
{
    CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
}

BrokerCalls::~BrokerCalls()
{
    for (auto& [id, call] : m_calls)
        call.request->Cancel();
    DestroyWindow();
}

bool BrokerCalls::Start(
    ITSObject& service, ITSRequest* request, const CString& account, int accountKind, Receiver receiver)
{
    auto info = service.FindAccount(account, accountKind);
    // The account must be set before signing. A failure up to here has filed nothing, so there is
    // nothing to undo.
    if (!request || !info || request->SetAccountInfo(*info) < 0 || !request->Sign())
        return false;
    int id = request->GetID();
    {
        std::lock_guard guard(m_lock);
        // Filed before the call goes out, since the answer may come before Call returns.
        m_calls[id] = { request, std::move(receiver) };
    }
    if (request->Call({ m_hWnd, WM_TRADEREQUEST, static_cast<WPARAM>(id) }) >= 0)
        return true;
    Take(id);
    return false;
}

bool BrokerCalls::IsBusy() const
{
    std::lock_guard guard(m_lock);
    return !m_calls.empty();
}

BrokerCalls::Call BrokerCalls::Take(int id)
{
    std::lock_guard guard(m_lock);
    auto node = m_calls.extract(id);
    return node ? std::move(node.mapped()) : Call {};
}

LRESULT BrokerCalls::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message != WM_TRADEREQUEST)
        return CWnd::WindowProc(message, wParam, lParam);
    // Take has released the lock when the receiver runs, so the receiver can start another
    // request. An id that is no longer filed gives an empty call, which is passed over.
    auto call = Take(static_cast<int>(lParam));
    if (CComPtr<ITSResult> result; call.request && call.request->GetResult(&result))
        call.receiver(*result);
    return 0;
}
