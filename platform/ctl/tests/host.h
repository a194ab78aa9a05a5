/*
 * Gives control tests a running application, a user for input and a top-level parent that records
 * notifications. A control's WM_COMMAND or WM_NOTIFY reaches the host, which appends "id:code" to
 * its record. A test reads that record with Take() and may steer a control through the answers
 * map.
 */
#pragma once

#include "platform/ctl/common.h"
#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"

#include <gtest/gtest.h>

// A top-level window that writes down what its controls tell it.
class HostWindow : public CWnd {
public:
    HostWindow()
    {
        CreateEx(0, nullptr, "host", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, CRect(100, 100, 700, 600), nullptr, 0);
    }

    // "id:code", notifications of WM_NOTIFY as negative codes.
    std::vector<std::string> told;
    // The answer to notifications with this code.
    std::map<int, std::function<LRESULT(NMHDR*)>> answers;

    // Joins the record with spaces, oldest first, and leaves it empty.
    std::string Take()
    {
        std::string all;
        for (auto& each : std::exchange(told, {}))
            all += (all.empty() ? "" : " ") + each;
        return all;
    }

private:
    BOOL OnCommand(WPARAM wParam, LPARAM) override
    {
        told.push_back(std::to_string(LOWORD(wParam)) + ":" + std::to_string(HIWORD(wParam)));
        return TRUE;
    }
    BOOL OnNotify(WPARAM, LPARAM lParam, LRESULT* result) override
    {
        auto* header = reinterpret_cast<NMHDR*>(lParam);
        // The unsigned code becomes negative, as in -100 for LVN_ITEMCHANGING.
        int code = static_cast<int>(header->code);
        // These three stay out of the record, but an entry in answers still gets them.
        if (code != static_cast<int>(NM_CUSTOMDRAW) && code != static_cast<int>(NM_SETFOCUS)
            && code != static_cast<int>(NM_KILLFOCUS))
            told.push_back(std::to_string(header->idFrom) + ":" + std::to_string(code));
        auto answer = answers.find(code);
        *result = answer == answers.end() ? 0 : answer->second(header);
        return TRUE;
    }
};

class ControlTest : public testing::Test {
protected:
    static constexpr DWORD Shown = WS_CHILD | WS_VISIBLE | WS_TABSTOP;

    TestApp app;
    TestUser user { app };
    HostWindow host;

    // Runs what the set-up has queued, so that tests start with an empty record.
    void SetUp() override
    {
        app.Pump();
        host.Take();
    }
};
