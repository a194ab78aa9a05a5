#pragma once

#include "platform/text/string.h"

#include <mutex>

namespace oryx {

enum LogLevel { LogError = 8, LogInfo = 64 };

// One kind of log file. Lines written before `storage` names it are lost.
class LogChannel {
public:
    class Writer {
    public:
        Writer(LogChannel& channel, int level) : m_channel(channel), m_level(level) { }
        template <class... Arguments>
        void Write(const char* format, const Arguments&... arguments) { m_channel.Add(m_level, FormatText(std::string_view(format), arguments...), {}); }
        void Content(const CString& content, const CString& line) { m_channel.Add(m_level, line, content); }

    private:
        LogChannel& m_channel;
        int m_level;
    };

    void storage(const CString& folder, const CString& prefix, const CString& label);
    Writer operator()(int level) { return { *this, level }; }

private:
    void Add(int level, std::string_view line, std::string_view content);

    std::mutex m_lock;
    CString m_start; // folder and prefix
    CString m_label;
};

extern LogChannel theTradeLog; // runs, with replies where wanted
extern LogChannel theSessionLog; // start, ciphers, transport

}
