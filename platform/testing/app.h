#pragma once

#include "platform/afx.h"
#include "platform/win/loop.h"

// The layer on a screen that nobody sees; ready in some 50 ms. One for each test or one for all: it keeps no state but
// the recording of texts.
class TestApp {
public:
    TestApp();
    ~TestApp();

    // Serves messages, input, paints and due timers until nothing waits; gives up after ten seconds.
    void Pump();
    // True when the condition came true in time.
    bool PumpUntil(const std::function<bool()>& condition, int timeoutMs = 20000);
};
