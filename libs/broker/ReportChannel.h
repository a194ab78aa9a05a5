#pragma once

#include "platform/net/http.h"

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

// Listens for the reports of one user id while it lives. The broker holds each request until it has something to tell.
class ReportChannel {
public:
    struct Address {
        CString tsid;
        CString base;
        CString proxy;
        CString uid;
        CString authKey;
        std::int64_t lastLine = 0; // up to this one they are older than the login
    };

    // Both run on the channel's thread. `onSessionEnded` is its last deed; `onRefused`: the session may have ended, or
    // something on the way to the broker doesn't let the channel through.
    ReportChannel(const Address& address, std::function<void()> onSessionEnded, std::function<void()> onRefused);
    ~ReportChannel();

    bool IsUp() const { return m_isUp; }

private:
    void Listen();
    HttpReply Ask(std::int64_t lastLine, bool waits);
    bool Read(const std::string& body); // false: the session has ended
    void Add(const CString& channel, const CString& account, std::string_view text) const;
    HttpReply FetchMissing();
    void SetUp(bool isUp);
    void TellGap() const;
    bool Pause(int failures, std::int64_t nextAsk); // false: stopped

    using Range = std::pair<std::int64_t, std::int64_t>; // first and last number

    Address m_address;
    std::vector<Range> m_missing; // lines that got lost on their way
    std::function<void()> m_onSessionEnded;
    std::function<void()> m_onRefused;
    HttpSession m_http;
    std::atomic<bool> m_isUp = false;
    std::mutex m_lock;
    std::condition_variable m_stopped;
    bool m_isStopping = false;
    std::thread m_thread;
};
