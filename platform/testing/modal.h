#pragma once

#include "platform/afx.h"

#include <deque>
#include <functional>

// Works the dialogs, sheets and message boxes that open while it lives, each with the next step that it was given. One
// that has no step, or is still open after its step, is cancelled, so that no test hangs.
class ModalUser {
public:
    using Step = std::function<void(CWnd& dialog)>;

    ModalUser();
    ~ModalUser();

    void OnNext(Step step) { m_steps.push_back(std::move(step)); }
    void AnswerNext(UINT button);

    bool IsDone() const { return m_steps.empty() && m_unexpected == 0; }

private:
    void Arm();
    void Look();

    std::deque<Step> m_steps;
    std::vector<HWND> m_seen;
    int m_unexpected = 0;
    UINT_PTR m_timer = 0;
};

// A dialog that came by itself, stops nothing and still stands; null without one.
CWnd* FindUnasked();
