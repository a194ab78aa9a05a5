#include "modules/tsOryx/engine/Log.h"

#include "platform/file/path.h"
#include "platform/text/time.h"

#include <fcntl.h>
#include <unistd.h>

namespace oryx {

LogChannel theTradeLog;
LogChannel theSessionLog;

void LogChannel::storage(const CString& folder, const CString& prefix, const CString& label)
{
    std::lock_guard lock(m_lock);
    CreateFolder(folder);
    m_start = folder + "/" + prefix;
    m_label = label;
}

void LogChannel::Add(int level, std::string_view line, std::string_view content)
{
    std::lock_guard lock(m_lock);
    if (m_start.IsEmpty())
        return;
    SYSTEMTIME now;
    GetLocalTime(&now);
    auto text = FormatText("%04d-%02d-%02d %02d:%02d:%02d.%03d [%d] %s %d %s\n", now.wYear, now.wMonth, now.wDay, now.wHour, now.wMinute,
        now.wSecond, now.wMilliseconds, level, m_label, gettid(), line);
    if (!content.empty())
        text.append("\t").append(content).append("\n");
    auto path = ToNativePath(FormatText("%s_%04d%02d%02d.log", m_start, now.wYear, now.wMonth, now.wDay));
    int file = open(path.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0600);
    if (file < 0)
        return;
    [[maybe_unused]] auto written = write(file, text.data(), text.size()); // a full disk ends no order
    close(file);
}

}
