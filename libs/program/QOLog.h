#pragma once

#include "platform/text/string.h"

#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

// Levels are bits; a line is written when its level is in the mask.
constexpr int LogError = 8;
constexpr int LogWarning = 16;
constexpr int LogInformation = 64;
constexpr int LogPlugin = 128;
constexpr int LogDebug = 256;

// Once, by the program. `days` and `maximumMb` bound a file; trade channels are enciphered with `encrypt`.
void QOLogInit(const char* folder, int levelMask, BOOL encrypt, int maximumMb);
void QOLogFini();

struct LogChannel;

class LogWriter {
public:
    LogWriter(LogChannel* channel, int level)
        : m_channel(channel)
        , m_level(level)
    {
    }

    template <class... Arguments> void Write(const char* format, const Arguments&... arguments)
    {
        if (m_channel)
            WriteLine(FormatText(std::string_view(format), arguments...));
    }
    void Write(const CString& text)
    {
        if (m_channel)
            WriteLine(text);
    }
    // A line with a block below it, such as the body of a reply. The values of XML attributes that are named so, or
    // whose names end so, are not written.
    void Content(CString content, const CString& line, std::initializer_list<const char*> hiddenAttributes = {});

private:
    void WriteLine(std::string_view text, CString content = {}, std::vector<std::string> hiddenAttributes = {});

    LogChannel* m_channel;
    int m_level;
};

// One named writer of a log file. Static objects may write before the program binds them and after it ended: such lines
// wait, or are dropped.
class CQOLog {
public:
    CQOLog();
    ~CQOLog();
    CQOLog(const CQOLog&) = delete;
    CQOLog& operator=(const CQOLog&) = delete;

    void storage(const char* folder, const char* fileName, const char* label, BOOL tradeData);
    // Costs next to nothing when the level is not written.
    LogWriter operator()(int level) const;

private:
    std::unique_ptr<LogChannel> m_channel;
};
