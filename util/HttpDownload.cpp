#include "util/HttpDownload.h"

#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/net/http.h"
#include "platform/sync/waitable.h"
#include "platform/text/mbcs.h"
#include "platform/text/time.h"
#include "platform/win/wnd.h"

#include <atomic>
#include <cstring>
#include <thread>

namespace {

constexpr std::size_t ChunkBytes = 10240;
constexpr DWORD StopTimeoutMs = 5000;

}

struct CHttpDownloadThread::Job {
    CString address;
    CString target;
    HWND window = nullptr;
    int pauseMs = 0;
    UpgradeInfo info;
    HttpSession session;
    CString proxyFailure;
    std::atomic<bool> isStopped = false;
    CEvent ended { FALSE, TRUE };

    CString PartFile() const { return GetPartFile(target); }

    void Tell(DownloadNotice notice, LPARAM value = 0)
    {
        if (!isStopped && window)
            ::PostMessage(window, WM_DOWNLOAD, notice, value);
    }

    // What an earlier attempt left, when it belongs to the same address.
    void ReadPart()
    {
        UpgradeInfo earlier;
        CFile part;
        if (!part.Open(PartFile(), CFile::modeRead) || part.Read(&earlier, sizeof earlier) != sizeof earlier)
            return;
        auto isOurs = std::strncmp(earlier.address, info.address, sizeof earlier.address) == 0;
        if (isOurs && earlier.state == UpgradePartial && part.GetLength() >= sizeof earlier + earlier.received)
            info = earlier;
    }

    HttpRequest Request() const
    {
        HttpRequest request;
        request.address = address;
        request.inflates = false;
        request.headers.emplace_back("Cache-Control", "no-cache");
        return request;
    }

    HttpReply Send(const HttpRequest& request)
    {
        auto reply = session.Send(request);
        proxyFailure = reply.proxyFailure;
        return reply;
    }

    bool IsSameFile(const HttpReply& head) const
    {
        return info.received > 0 && info.received < info.total
            && std::atoll(head.GetHeader("Content-Length")) == info.total && ModifiedOf(head) == info.modified;
    }

    static time_type ModifiedSeconds(const HttpReply& reply)
    {
        std::tm fields {};
        auto text = reply.GetHeader("Last-Modified");
        return !text.IsEmpty() && ::strptime(text, "%a, %d %b %Y %H:%M:%S", &fields) ? ::timegm(&fields) : 0;
    }

    static CString ModifiedOf(const HttpReply& reply)
    {
        auto seconds = ModifiedSeconds(reply);
        return seconds == 0 ? CString() : CTime(seconds).Format("%Y%m%d%H%M%S");
    }

    void WriteHeader(CFile& part)
    {
        part.Seek(0, CFile::begin);
        part.Write(&info, sizeof info);
        part.Seek(0, CFile::end);
    }

    bool Fetch()
    {
        ReadPart();
        auto head = Request();
        head.method = "HEAD";
        auto known = Send(head);
        if (!known || isStopped)
            return false;
        if (!IsSameFile(known)) {
            info.received = 0;
            info.total = static_cast<DWORD>(std::atoll(known.GetHeader("Content-Length")));
            CopyFixed(info.modified, ModifiedOf(known));
            DeleteFile(PartFile());
        }
        info.state = UpgradePartial;
        Tell(DownloadModified, ModifiedSeconds(known));
        Tell(DownloadTotal, info.total);

        CFile part;
        if (!part.Open(PartFile(), CFile::modeCreate | CFile::modeNoTruncate | CFile::modeReadWrite))
            return false;
        part.SetLength(sizeof info + info.received); // after a crash it holds more than its header knows of
        WriteHeader(part);
        if (info.received > 0)
            Tell(DownloadProgress, info.received);
        std::size_t sinceReport = 0;
        auto request = Request();
        request.resumeFrom = info.received;
        request.onData = [&](std::string_view bytes) {
            part.Write(bytes.data(), static_cast<UINT>(bytes.size()));
            info.received += static_cast<DWORD>(bytes.size());
            sinceReport += bytes.size();
            if (sinceReport >= ChunkBytes) {
                sinceReport = 0;
                Tell(DownloadProgress, info.received);
                if (pauseMs > 0)
                    std::this_thread::sleep_for(std::chrono::milliseconds(pauseMs));
            }
            return !isStopped;
        };
        auto reply = Send(request);
        WriteHeader(part);
        part.Close();
        constexpr int PartialContent = 206;
        if (reply && request.resumeFrom > 0 && reply.status != PartialContent) {
            DeleteFile(PartFile()); // the server begins anew: so do we
            info.received = 0;
            return Fetch();
        }
        Tell(DownloadProgress, info.received);
        return reply && !isStopped && (info.total == 0 || info.received == info.total);
    }

    // The part without its header, under the final name.
    bool Finish()
    {
        CFile part, file;
        CString whole = target + ".new";
        if (!part.Open(PartFile(), CFile::modeRead) || !file.Open(whole, CFile::modeCreate | CFile::modeWrite))
            return false;
        part.Seek(sizeof info, CFile::begin);
        std::vector<char> buffer(64 * 1024);
        for (UINT count; (count = part.Read(buffer.data(), static_cast<UINT>(buffer.size()))) > 0;)
            file.Write(buffer.data(), count);
        file.Close();
        part.Close();
        if (!MoveFile(whole, target, TRUE))
            return false;
        DeleteFile(PartFile());
        info.state = UpgradeComplete;
        CopyFixed(info.address, target);
        return true;
    }

    void Run()
    {
        auto isDone = false;
        try {
            isDone = Fetch() && Finish();
        } catch (const CFileException&) {
            // a full disk: the part stays for the next attempt
        }
        Tell(isDone ? DownloadComplete : DownloadFailed);
        if (isDone)
            Tell(DownloadEnded);
        ended.SetEvent();
    }
};

CHttpDownloadThread::CHttpDownloadThread() = default;

BOOL CHttpDownloadThread::SetJob(const CString& address, const CString& file)
{
    m_address = address;
    m_file = file;
    return !address.IsEmpty() && !file.IsEmpty();
}

void CHttpDownloadThread::SetProgressWnd(HWND window)
{
    m_window = IsWindow(window) ? window : nullptr;
}

BOOL CHttpDownloadThread::SetFolder(const CString& folder)
{
    m_folder = folder;
    return !folder.IsEmpty() && CreateFolder(folder);
}

int CHttpDownloadThread::SetRateLimit(int limit)
{
    if (limit <= 0)
        return -1;
    return m_pauseMs = 81920000 / (limit * 1024);
}

BOOL CHttpDownloadThread::Start()
{
    Stop();
    if (m_address.IsEmpty() || m_file.IsEmpty())
        return FALSE;
    m_job = std::make_shared<Job>();
    m_job->address = m_address;
    m_job->target = m_folder.IsEmpty() ? m_file : m_folder + "/" + GetFileName(m_file);
    m_job->window = m_window;
    m_job->pauseMs = m_pauseMs;
    if (m_info)
        m_job->info = *m_info;
    CopyFixed(m_job->info.address, m_address);
    std::thread([job = m_job] { job->Run(); }).detach();
    return TRUE;
}

BOOL CHttpDownloadThread::IsRunning() const
{
    return m_job && WaitForSingleObject(m_job->ended, 0) != WAIT_OBJECT_0;
}

void CHttpDownloadThread::Stop()
{
    if (!m_job)
        return;
    auto job = std::exchange(m_job, nullptr);
    job->isStopped = true;
    job->session.Cancel();
    if (WaitForSingleObject(job->ended, StopTimeoutMs) == WAIT_OBJECT_0 && m_info)
        *m_info = job->info;
}

CString CHttpDownloadThread::Explain(const CString& failure) const
{
    return m_job && !m_job->proxyFailure.IsEmpty() ? failure + "：" + m_job->proxyFailure : failure;
}
