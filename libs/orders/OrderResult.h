#pragma once

#include "libs/broker/gxtypes.h"
#include "platform/text/string.h"

enum class OrderOutcome { Unsent, Accepted, Refused, Unclear };

CString GetChangeName(AUTH_OPTION action); // of a change or cancellation

// What became of an order, or of a change to it. A status is the broker's own word for that.
class OrderResult {
    using enum OrderOutcome;

public:
    // What is unclear stays so until the broker has told.
    void Begin(AUTH_OPTION action);
    void Withhold(const CString& reason, bool isAtFault);

    void Refuse(CString reason, CString code = "", CString status = "") { Set(Refused, reason, code, status); }
    // With a reserve: not all of it, or not yet.
    void Accept(CString status = "", CString reserve = "", CString code = "") { Set(Accepted, reserve, code, status); }
    void SetUnclear(const CString& reason = "", const CString& code = "") { Set(Unclear, reason, code); }
    void SetLeaving(); // unclear until the broker answers

    AUTH_OPTION GetAction() const { return m_action; }
    OrderOutcome GetOutcome() const { return m_outcome; }
    bool IsLeaving() const { return m_isLeaving; }
    bool HasTrouble() const { return m_outcome != Accepted || !m_errorText.IsEmpty(); }
    CString GetStatusText() const; // the outcome in a word
    const CString& GetErrorText() const { return m_errorText; }
    const CString& GetErrorCode() const { return m_errorCode; }
    CString GetText() const; // the reason, if there is one

private:
    void Set(OrderOutcome outcome, const CString& error = "", const CString& code = "", const CString& status = "");

    AUTH_OPTION m_action = AUTH_NEWORDER;
    OrderOutcome m_outcome = Unsent;
    bool m_isLeaving = false;
    CString m_errorText, m_errorCode, m_statusText;
};
