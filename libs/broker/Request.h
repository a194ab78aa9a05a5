#pragma once

#include "libs/broker/Service.h"
#include "platform/win/thread.h"

namespace gxp {

class Result : public ITSResult {
public:
    int GetResultCode() const override { return code; }
    CString GetCodeText() const override { return codeText; }
    CString GetMsgText() const override { return message; }
    GXP_TIME GetServerTime() const override { return serverTime; }
    CString GetXML() const override { return xml; }
    CString GetInfoXML() const override;

    bool Take(const Reply& reply); // false: it failed
    void Fail(const ITSConfig& config, int failure);

    int code = GXP_OK;
    CString codeText;
    CString message;
    GXP_TIME serverTime;
    CString xml;
    Records records;
    bool isBehind = false;
    CComPtr<ITSResultLogin> login;
    CString versions; // of a refused login
};

// Signs for the certificate's owner. False, with the reason in `error`, when it can't.
bool SignText(
    const GXP_CAINFO& certificate, const CString& text, const CString& time, TSCARecord& signature, CString& error);
CString GetSigningTime(const Service& service);
int NewRequestID();

// The life of a request; `Work` is its exchange with the broker.
template <class Interface = ITSRequest> class Request : public Interface {
public:
    int SetAccountInfo(const GXP_ACCOUNT_INFO& account) override
    {
        std::lock_guard guard(m_lock);
        if (m_state != State::New || account.account.IsEmpty())
            return -1;
        m_accounts.push_back(account);
        return 0;
    }

    int Call(const GXP_NOTIFYPARAM& notify) override
    {
        std::unique_lock guard(m_lock);
        if (m_state != State::New || !Prepare())
            return -1;
        m_state = State::Called;
        m_notify = notify;
        guard.unlock();
        if (Leave())
            return 0;
        Cancel();
        return -1;
    }

    bool IsBusy() const override
    {
        std::lock_guard guard(m_lock);
        return m_state == State::Called;
    }

    // An exchange that may have done something goes on, and nobody hears its answer. That of a login does until
    // another one needs its line.
    void Cancel() override
    {
        {
            std::lock_guard guard(m_lock);
            if (m_state != State::Ended)
                m_state = State::Cancelled;
            m_ended.SetEvent();
        }
        if (m_kind != Workers::Kind::Order && m_kind != Workers::Kind::Action)
            m_service->GiveUp(this);
    }

    bool Wait(int seconds) override
    {
        CComPtr<Request> self(this); // a message may drop the caller's reference
        return !IsBusy() || WaitWithMessages(m_ended, static_cast<DWORD>(seconds) * 1000) == WAIT_OBJECT_0;
    }

    int GetResult(ITSResult** result) const override
    {
        std::lock_guard guard(m_lock);
        *result = CComPtr<ITSResult>(m_result.p).Detach();
        return *result != nullptr;
    }

    int GetID() const override { return m_id; }
    int Sign() override { return 1; }
    CString GetSignError() const override { return m_signError; }

protected:
    Request(ITSObject* service, Workers::Kind kind)
        : m_service(static_cast<Service*>(service))
        , m_kind(kind)
    {
    }

    virtual bool Prepare() { return true; } // within Call, under the lock; false refuses it
    // Hands the exchange to the workers. False when the service has stopped.
    virtual bool Leave()
    {
        return m_service->Push(m_kind, [self = CComPtr<Request>(this)](Wire& wire) { self->Run(wire); }, this);
    }
    virtual void Work(Wire& wire, Result& result) = 0;
    // Under the lock, after Work: what only a request may do that was not cancelled.
    virtual void Conclude(Result&) { }
    virtual void CleanUp(Wire&) { } // after the answer was given, on the worker
    bool IsCancelled() const { return m_state == State::Cancelled; } // under the lock

    void End(CComPtr<Result> result)
    {
        std::lock_guard guard(m_lock);
        if (IsCancelled())
            return;
        Conclude(*result);
        m_state = State::Ended;
        m_result = result;
        m_ended.SetEvent();
        NotifyRequestEnd(m_notify, nullptr);
    }

    const CComPtr<Service> m_service;
    mutable std::mutex m_lock;
    std::vector<GXP_ACCOUNT_INFO> m_accounts;
    CString m_signError;

private:
    enum class State { New, Called, Ended, Cancelled };

    void Run(Wire& wire)
    {
        if (!IsBusy())
            return;
        CComPtr<Result> result(new Result);
        Work(wire, *result);
        End(std::move(result));
        CleanUp(wire);
    }

    const Workers::Kind m_kind;
    const int m_id = NewRequestID();
    State m_state = State::New;
    GXP_NOTIFYPARAM m_notify;
    CComPtr<Result> m_result;
    CEvent m_ended { FALSE, TRUE };
};

// Gives the caller the only reference to a new object.
template <class Interface, class Made> int HandOut(Interface** place, Made* made)
{
    *place = made;
    made->AddRef();
    return 1;
}

}
