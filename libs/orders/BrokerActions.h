#pragma once

#include "libs/orders/BrokerCalls.h"
#include "libs/orders/UnreadBoxes.h"
#include "libs/orders/Verdict.h"

#include <set>

// What the broker does once for an account, such as a withdrawal.
struct BrokerAction {
    CString service;
    AccInfo account;
    CString name;
    oryx::Market market {};
    int command = 0;
    std::vector<CString> parameters;
    std::function<void()> onAccepted = {}; // while the window is there that has asked for it
};

// Sends what the user has confirmed, at most once, and tells what became of it, whatever has become of his window.
class BrokerActions : private BrokerCalls {
public:
    // `confirm` asks him, and shows what he agrees to. What can't leave is told at once.
    void Send(const BrokerAction& action, const std::function<bool()>& confirm, CWnd* owner);
    bool IsSending() const { return IsBusy(); }
    UnreadBoxes& GetOutcomes() { return m_outcomes; }

private:
    Verdict Check(const BrokerAction& action, int login) const;
    Verdict Transmit(const BrokerAction& action, HWND owner);
    void Tell(const BrokerAction& action, HWND owner, ITSResult& result);

    std::set<std::tuple<CString, CString, int>> m_unanswered; // services, accounts and their kinds
    UnreadBoxes m_outcomes;
};
