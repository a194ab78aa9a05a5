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

    // `onSessionEnded` runs on the channel's thread, as its last deed.
    ReportChannel(const Address& address, std::function<void()> onSessionEnded);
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
    bool Pause(int failures); // false: stopped

    using Range = std::pair<std::int64_t, std::int64_t>; // first and last number

    Address m_address;
    std::vector<Range> m_missing; // lines that got lost on their way
    std::function<void()> m_onSessionEnded;
    HttpSession m_http;
    std::atomic<bool> m_isUp = false;
    std::mutex m_lock;
    std::condition_variable m_stopped;
    bool m_isStopping = false;
    std::thread m_thread;
};
