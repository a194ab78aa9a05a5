/*
 * Carries lines from CQOLog objects to log files that are shared by path. The call operator picks
 * a writer, which has no channel when the level is masked out. The writer puts time, level and
 * thread around the text, and the channel adds its label. Until storage() binds a file the channel
 * keeps its lines; afterwards it writes short records at once and gives long ones to a queue.
 * LogFile appends them and changes files by day and size. QOLogInit must run before a storage()
 * call without a folder, and QOLogFini waits for the queue.
 */
#include "libs/program/QOLog.h"

#include "libs/program/TaskQueue.h"
#include "platform/file/path.h"
#include "platform/sec/cipher.h"
#include "platform/sec/protect.h"
#include "platform/sync/queue.h"
#include "platform/text/time.h"

#include <algorithm>
#include <atomic>
#include <bitset>
#include <fcntl.h>
#include <future>
#include <map>
#include <mutex>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

namespace {

constexpr std::size_t MaximumWaitingLines = 1000;
constexpr long long Megabyte = 1024 * 1024;
constexpr std::size_t LongRecordBytes = 64 * 1024;

// The atomic members are read by whichever thread writes a line, without a lock; the folder is
// read only when a channel is bound.
struct Settings {
    std::atomic<int> levelMask = 255;
    CString folder;
    std::atomic<bool> encrypts = true;
    std::atomic<long long> maximumBytes = 200 * Megabyte;
};

// A file that several writers, in several libraries, share.
class LogFile {
public:
    explicit LogFile(CString base)
        : m_base(std::move(base))
    {
    }
    ~LogFile() { Close(); }

    void Append(const std::string& line, long long maximumBytes)
    {
        std::lock_guard lock(m_lock);
        auto day = CTime::GetCurrentTime().Format("%Y%m%d");
        // The first line of a new day starts again at part 1, whose name has no number.
        if (day != m_day) {
            Close();
            m_day = day;
            m_part = 1;
        }
        // Runs until a file with room is open. With a limit of 200 MB, a full part 1 leads to part
        // 2; when that is full too, part 3 begins and part 1 is deleted. An existing part that is
        // already full is passed over in the same way.
        while (m_file < 0 || m_size >= maximumBytes) {
            if (m_file >= 0 && ++m_part > KeptParts)
                ::unlink(ToNativePath(GetName(m_part - KeptParts)).c_str());
            // The file stays closed after a failure, so this line is lost and the next one tries
            // the same part again.
            if (!Open())
                return; // a full or missing disk stops no work
        }
        if (::write(m_file, line.data(), line.size()) > 0)
            m_size += static_cast<long long>(line.size());
    }

private:
    static constexpr int KeptParts = 2; // of a day that writes without end

    CString GetName(int part) const
    {
        return part > 1 ? FormatText("%s_%s_%d.log", m_base, m_day, part) : FormatText("%s_%s.log", m_base, m_day);
    }
    bool Open()
    {
        Close();
        m_file = ::open(ToNativePath(GetName(m_part)).c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0600);
        struct stat status {};
        // Counts what an earlier run left in the file, so that the limit holds across restarts.
        m_size = m_file >= 0 && ::fstat(m_file, &status) == 0 ? status.st_size : 0;
        return m_file >= 0;
    }
    void Close()
    {
        if (m_file >= 0)
            ::close(m_file);
        m_file = -1;
    }

    std::mutex m_lock;
    CString m_base;
    CString m_day;
    int m_part = 1;
    int m_file = -1;
    long long m_size = 0;
};

struct LogFiles {
    std::mutex lock;
    std::map<CString, std::shared_ptr<LogFile>> files;
};

Settings& TheSettings()
{
    // Never deleted, so that static objects which write while the program ends still find it.
    static auto* settings = new Settings;
    return *settings;
}

LogFiles& TheFiles()
{
    static auto* files = new LogFiles;
    return *files;
}

std::shared_ptr<LogFile> FindFile(const CString& base)
{
    auto& files = TheFiles();
    std::lock_guard lock(files.lock);
    // One LogFile for each spelling of a path: its lock and size count work only if all writers of
    // a file share the object.
    auto& file = files.files[base];
    if (!file)
        file = std::make_shared<LogFile>(base);
    return file;
}

// Writes long records, such as lists of orders, while whoever asked for them goes on.
CTaskQueue& TheLongRecords()
{
    static CTaskQueue queue("Log");
    return queue;
}

void AppendIndented(std::string& target, std::string_view text, std::string_view lead)
{
    // Line breaks at the end are dropped, as the caller adds its own. With a tab as lead, "a\nb\n"
    // is appended as "a\n\tb"; the first line gets no lead.
    while (!text.empty() && (text.back() == '\n' || text.back() == '\r'))
        text.remove_suffix(1);
    target.reserve(target.size() + text.size() + 16 * lead.size());
    for (std::size_t end; (end = text.find('\n')) != text.npos; text.remove_prefix(end + 1))
        target.append(text.substr(0, end + 1)).append(lead);
    target += text;
}

void HideAttributes(std::string& text, std::size_t start, const std::vector<std::string>& names)
{
    if (names.empty())
        return;
    // Names must not be empty, because their last character is read here.
    std::bitset<256> lastLetters; // tell most of them apart: long lists have millions
    for (auto& name : names)
        lastLetters.set(static_cast<unsigned char>(name.back()));
    for (auto equals = text.find('=', start); equals != text.npos; equals = text.find('=', equals + 1)) {
        // A long element may go on in the next line.
        auto before = std::string_view(text).substr(0, equals);
        before = before.substr(0, before.find_last_not_of(" \t\r\n") + 1);
        // Compares only the end of what stands before the equals sign: the name "Password" also
        // covers UserPassword = "abc", which becomes UserPassword = "*". The comparison is
        // case-sensitive.
        if (before.empty() || !lastLetters[static_cast<unsigned char>(before.back())]
            || std::ranges::none_of(names, [&](auto& name) { return before.ends_with(name); }))
            continue;
        auto quote = text.find_first_not_of(" \t\r\n=", equals);
        if (quote == text.npos || (text[quote] != '"' && text[quote] != '\''))
            continue;
        // Without a closing quote, everything up to the end of the text is replaced. One star
        // stands for a value of any length, even an empty one.
        auto end = std::min(text.find(text[quote], quote + 1), text.size());
        text.replace(quote + 1, end - quote - 1, 1, '*');
        // Goes on behind the opening quote, as the replacement has moved all that follows.
        equals = quote;
    }
}

// A line, and what stands below it.
struct LogRecord {
    std::string text;
    CString content = {};
    std::vector<std::string> hiddenAttributes = {};

    std::string Compose()
    {
        if (!content.IsEmpty()) {
            text += '\t';
            auto start = text.size();
            AppendIndented(text, content, "\t");
            HideAttributes(text, start, hiddenAttributes);
            text += '\n';
        }
        // Moves the text out, so a record can be composed only once.
        return std::move(text);
    }
};

}

struct LogChannel {
    std::mutex lock;
    std::shared_ptr<LogFile> file;
    CString label;
    bool isTradeData = false;
    // Lines from before the channel was bound: what stands before its label, and behind it.
    std::vector<std::pair<std::string, std::string>> waiting;

    void Write(const std::string& start, LogRecord record)
    {
        std::lock_guard guard(lock);
        if (!file) {
            // Composed at once, so attribute values are already hidden while the line waits. When
            // the list is full, further lines are dropped.
            if (waiting.size() < MaximumWaitingLines)
                waiting.emplace_back(start, record.Compose());
            return;
        }
        record.text.insert(0, start + label.Std());
        // Must be measured before the lambda below takes the record away.
        bool isLong = record.content.Std().size() >= LongRecordBytes;
        auto write
            = [file = file, isSealed = isTradeData && TheSettings().encrypts, record = std::move(record)]() mutable {
                  // The lambda holds the file itself, so a queued record can still be written
                  // after QOLogFini has cleared the map or the channel was bound anew. Composing
                  // and enciphering happen in here, which spares the caller that work for long
                  // records.
                  auto text = record.Compose();
                  file->Append(isSealed ? Sealed(text) : text, TheSettings().maximumBytes);
              };
        // Short records are written under the channel's lock and may overtake a long one that
        // still waits in the queue; the time at their start tells the real order.
        if (!isLong)
            return write();
        TheLongRecords().Start();
        TheLongRecords().Push(std::move(write));
    }

    // One line for each record of a trade channel, so that a damaged one harms no other.
    static std::string Sealed(const std::string& line)
    {
        return EncodeBase64(EncipherAesGcm(GetUserKey(), line)).insert(0, "E1:").append("\n");
    }
};

void QOLogInit(const char* folder, int levelMask, BOOL encrypt, int maximumMb)
{
    auto& settings = TheSettings();
    settings.folder = folder;
    settings.levelMask = levelMask;
    settings.encrypts = encrypt;
    if (maximumMb > 0)
        settings.maximumBytes = maximumMb * Megabyte;
    CreateFolder(folder);
}

void QOLogFini()
{
    std::promise<void> written;
    TheLongRecords().Start();
    // A last task behind the waiting records: once it has run, the wait below ends. The queue is
    // started first, since nothing may have been long enough to start it before.
    TheLongRecords().Push([&] { written.set_value(); });
    written.get_future().wait();
    TheLongRecords().Stop(true);

    auto& files = TheFiles();
    std::lock_guard lock(files.lock);
    files.files.clear(); // channels that still write keep theirs
}

CQOLog::CQOLog()
    : m_channel(std::make_unique<LogChannel>())
{
}

CQOLog::~CQOLog() = default;

void CQOLog::storage(const char* folder, const char* fileName, const char* label, BOOL tradeData)
{
    CString place = folder && *folder ? CString(folder) : TheSettings().folder;
    auto file = FindFile(place + "/" + fileName);
    decltype(m_channel->waiting) waiting;
    {
        std::lock_guard lock(m_channel->lock);
        m_channel->file = file;
        m_channel->label = label;
        m_channel->isTradeData = tradeData;
        // Taken out under the lock but written after it is released, because Write locks the same
        // mutex.
        waiting.swap(m_channel->waiting);
    }
    // These lines keep the time at which they were made and get the label only now.
    for (auto& [start, rest] : waiting)
        m_channel->Write(start, { rest });
}

LogWriter CQOLog::operator()(int level) const
{
    // With the mask 255, level 64 gets the channel, while 256 gets null and its text is never
    // formatted.
    return { (TheSettings().levelMask.load(std::memory_order_relaxed) & level) != 0 ? m_channel.get() : nullptr,
        level };
}

void LogWriter::WriteLine(std::string_view text, CString content, std::vector<std::string> hiddenAttributes)
{
    SYSTEMTIME now;
    GetLocalTime(&now);
    auto start = FormatText("%04d-%02d-%02d %02d:%02d:%02d.%03d [%d] ", now.wYear, now.wMonth, now.wDay, now.wHour,
        now.wMinute, now.wSecond, now.wMilliseconds, m_level);
    // Kept apart from the start, because the label goes between the two.
    auto rest = FormatText(" %u ", GetCurrentThreadId());
    AppendIndented(rest, text, "    ");
    rest += '\n';
    m_channel->Write(start, { std::move(rest), std::move(content), std::move(hiddenAttributes) });
}

void LogWriter::Content(CString content, const CString& line, std::initializer_list<const char*> hiddenAttributes)
{
    if (m_channel)
        WriteLine(line, std::move(content), { hiddenAttributes.begin(), hiddenAttributes.end() });
}
