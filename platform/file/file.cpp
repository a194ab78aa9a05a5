/*
 * Gives programs files whose old content stays until the new one is complete. A CFile that
 * replaces a file writes to an unfinished one beside it; Close syncs that and renames it over the
 * target, while Abort or a failed write drops it. Damaged and unwritten files gather in a record
 * shared between threads, and a watcher is told of them. Files that couldn't be read are
 * remembered, so that a later replacement first puts the old one aside. CMemFile offers the same
 * reading and writing on bytes in memory, and CFileFind walks the sorted names of a folder.
 */
#include "platform/file/file.h"

#include "platform/base/assert.h"
#include "platform/base/log.h"
#include "platform/file/care.h"
#include "platform/text/mbcs.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <climits>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <fnmatch.h>
#include <mutex>
#include <set>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace {

CFileException MakeException(int error, const std::string& path)
{
    auto cause = [error] {
        switch (error) {
        case ENOENT:
            return CFileException::fileNotFound;
        case ENOTDIR:
        case ENAMETOOLONG:
        case ELOOP:
            return CFileException::badPath;
        case EMFILE:
        case ENFILE:
            return CFileException::tooManyOpenFiles;
        case EACCES:
        case EPERM:
        case EROFS:
        case EISDIR:
        case EEXIST:
            return CFileException::accessDenied;
        case EBADF:
            return CFileException::invalidFile;
        case ENOSPC:
        case EDQUOT:
        case EFBIG:
            return CFileException::diskFull;
        case EINVAL:
        case ESPIPE:
            return CFileException::badSeek;
        // The answer of a lock that would have to wait; OpenOrThrow asks for one with LOCK_NB.
        case EWOULDBLOCK:
            return CFileException::sharingViolation;
        case EIO:
            return CFileException::hardIO;
        default:
            return CFileException::genericException;
        }
    };
    return CFileException(cause(), error, path);
}

[[noreturn]] void Throw(const std::string& path)
{
    // Takes the cause from errno, so it has to be called before anything else can change that.
    throw MakeException(errno, path);
}

bool WriteAll(int file, const char* data, std::size_t count)
{
    while (count > 0) {
        // write may take fewer bytes than offered: of 10000 it may take 4096, and the loop goes on
        // with the other 5904. A signal in between isn't an error.
        auto written = write(file, data, count);
        if (written < 0 && errno == EINTR)
            continue;
        if (written <= 0)
            return false;
        data += written;
        count -= static_cast<std::size_t>(written);
    }
    return true;
}

// A link stays a link: what it points to is replaced.
std::string FollowLinks(const std::string& path)
{
    char target[PATH_MAX];
    // A path that can't be resolved, such as that of a missing file, comes back unchanged.
    return realpath(path.c_str(), target) ? target : path;
}

// DeleteUnfinishedFiles reads the process id from right behind this mark, so both must keep to the
// same layout.
constexpr std::string_view UnfinishedMark = ".unfinished-"; // then the writer's process id

int CreateBeside(const std::string& path, std::string& name)
{
    // Shared by the threads of the process, so that two saves at once get different names.
    static std::atomic<unsigned> count;
    int file = -1;
    do {
        // In the same folder, because rename can't cross file systems. A path without a slash
        // gives an empty folder part, which is the current one.
        name = path.substr(0, path.rfind('/') + 1) + FormatText("%s%d-%u", UnfinishedMark, getpid(), ++count);
        file = open(name.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    } while (file < 0 && errno == EEXIST);
    // The replacement takes over the permissions of the old file. After a failed open the stat is
    // skipped, so errno still holds the cause for the caller.
    if (struct stat old {}; file >= 0 && stat(path.c_str(), &old) == 0)
        fchmod(file, old.st_mode & 07777);
    // With an empty name Abort has nothing to delete.
    if (file < 0)
        name.clear();
    return file;
}

struct WatchedTroubles {
    std::mutex lock;
    FileTroubles found;
    std::function<void()> onFound;
};

WatchedTroubles& TheTroubles()
{
    // Never deleted, so it can still be used by code that runs while the program ends.
    static auto* troubles = new WatchedTroubles;
    return *troubles;
}

template <class File> void NoteTrouble(std::vector<File> FileTroubles::* kind, File file)
{
    auto& troubles = TheTroubles();
    std::lock_guard lock(troubles.lock);
    (troubles.found.*kind).push_back(std::move(file));
    // Called with the lock held: a callback that went on to TakeFileTroubles would wait for
    // itself.
    if (troubles.onFound)
        troubles.onFound();
}

// Those that were there and couldn't be read: whoever replaces one doesn't know what it holds.
struct UnreadFiles {
    std::mutex lock;
    std::set<std::string> paths;
};

UnreadFiles& TheUnreadFiles()
{
    static auto* files = new UnreadFiles;
    return *files;
}

void NoteReading(const std::string& path, bool isRead)
{
    auto& unread = TheUnreadFiles();
    std::lock_guard lock(unread.lock);
    // A missing file or a folder doesn't count as unread, and it clears an earlier note just as a
    // good reading does. Links are resolved because CFile looks the path up in its resolved form.
    if (struct stat status {}; !isRead && stat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode))
        unread.paths.insert(FollowLinks(path));
    else if (!unread.paths.empty())
        unread.paths.erase(FollowLinks(path));
}

bool TakeUnread(const std::string& path)
{
    auto& unread = TheUnreadFiles();
    std::lock_guard lock(unread.lock);
    // Erasing while asking means that one failed reading puts a file aside at most once.
    return unread.paths.erase(path) > 0;
}

// The new name itself is on the disk only when its folder is.
void SyncFolderOf(const std::string& path)
{
    // "/a/b" gives "/a/", and a bare name gives the current folder. Errors are passed over, as the
    // rename has been done by then.
    auto slash = path.rfind('/');
    int folder = open(
        slash == std::string::npos ? "." : path.substr(0, slash + 1).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder >= 0) {
        fsync(folder);
        close(folder);
    }
}

}

// ---- Whole files --------------------------------------------------------------------------------------------------

std::optional<std::string> ReadWholeFile(std::string_view path)
{
    auto native = ToNativePath(path);
    // A device or a pipe, which a stranger's link may name, has no end.
    int file = open(native.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    struct stat status {};
    // O_NONBLOCK keeps the open from waiting for a pipe's other end; here whatever isn't a regular
    // file is turned away.
    if (file < 0 || fstat(file, &status) != 0 || !S_ISREG(status.st_mode)) {
        close(file);
        NoteReading(native, false);
        return {};
    }
    std::string content;
    // Only a hint for the memory. The loop reads up to the real end, even if the file has grown
    // since.
    content.reserve(static_cast<std::size_t>(status.st_size));
    std::array<char, 16384> block;
    ssize_t count;
    // After an interrupted read count is -1, which the max turns into an append of nothing.
    while ((count = read(file, block.data(), block.size())) > 0 || (count < 0 && errno == EINTR))
        content.append(block.data(), static_cast<std::size_t>(std::max<ssize_t>(count, 0)));
    close(file);
    NoteReading(native, count == 0);
    // What was read before an error is thrown away, so nobody takes a part for the whole. An empty
    // file gives an empty string, not an empty optional.
    return count < 0 ? std::nullopt : std::optional(std::move(content));
}

bool WriteWholeFile(std::string_view path, std::string_view content)
{
    try {
        CFile file(path, CFile::modeCreate | CFile::modeWrite);
        file.Write(content.data(), static_cast<UINT>(content.size()));
        // Closed here and not by the destructor, which would only log a failed rename while this
        // function returned true.
        file.Close();
        return true;
    } catch (const CFileException& error) {
        LogProblem(std::string("Not written: ") + error.what());
        NoteUnwritten(path);
        return false;
    }
}

void NoteUnwritten(std::string_view path)
{
    NoteTrouble(&FileTroubles::unwritten, CString(ToNativePath(path)));
}

void PutFileAside(std::string_view path, std::string_view reason)
{
    auto old = ToNativePath(path);
    auto stem = old + ".damaged-" + CTime::GetCurrentTime().Format("%Y%m%d-%H%M%S").Std();
    auto name = stem;
    // Two damaged files of the same name within one second: the later gets "-2", then "-3", and
    // neither is overwritten.
    for (int i = 2; PathFileExists(name); ++i)
        name = stem + "-" + std::to_string(i);
    // On success the old name is free again; PutInPlace relies on this when it moves its new file
    // there.
    bool isKept = rename(old.c_str(), name.c_str()) == 0;
    if (isKept)
        LogProblem(FormatText("%s is damaged (%s); it was kept as %s", old, reason, GetFileName(name)));
    else
        LogProblem(FormatText("%s is damaged (%s)", old, reason));
    NoteTrouble(&FileTroubles::damaged, DamagedFile { old, isKept ? name : "" });
}

void WatchFileTroubles(std::function<void()> onFound)
{
    auto& troubles = TheTroubles();
    std::lock_guard lock(troubles.lock);
    troubles.onFound = std::move(onFound);
    // Troubles from before there was a watcher are reported now, else they would wait for the next
    // one. An empty function ends the watching.
    if (troubles.onFound && !(troubles.found.damaged.empty() && troubles.found.unwritten.empty()))
        troubles.onFound();
}

FileTroubles TakeFileTroubles()
{
    std::lock_guard lock(TheTroubles().lock);
    // Taken and cleared under one lock, so each trouble is handed out once and none slips in
    // between.
    return std::exchange(TheTroubles().found, {});
}

void DeleteUnfinishedFiles(std::string_view folder)
{
    namespace fs = std::filesystem;
    std::error_code error;
    for (fs::recursive_directory_iterator
             entry(ToNativePath(folder), fs::directory_options::skip_permission_denied, error),
        end;
        !error && entry != end; entry.increment(error)) {
        auto name = entry->path().filename().string();
        // atoi stops at the dash: ".unfinished-4711-3" gives 4711. Other names give 0, which is
        // ruled out below because kill takes 0 for the caller's own process group.
        auto writer = name.starts_with(UnfinishedMark) ? std::atoi(name.c_str() + UnfinishedMark.size()) : 0;
        // Signal 0 sends nothing and only asks whether the process exists. Another user's living
        // process gives EPERM, not ESRCH, so its file stays.
        if (writer > 0 && kill(writer, 0) != 0 && errno == ESRCH)
            unlink(entry->path().c_str());
    }
}

void MakePrivate(std::string_view path)
{
    auto native = ToNativePath(path);
    // 0644 becomes 0600 and 0755 becomes 0700. A folder needs no walk through its content, since
    // others can't get past it any more.
    if (struct stat status {}; stat(native.c_str(), &status) == 0 && (status.st_mode & 077) != 0)
        chmod(native.c_str(), status.st_mode & 0700);
}

CString CreatePrivateFolder()
{
    // mkdtemp writes the name it has chosen over the X's in this string and makes the folder with
    // mode 0700.
    auto path = ToNativePath(GetTempFolder()) + "/qo-XXXXXX";
    return mkdtemp(path.data()) ? CString(path) : CString();
}

FileLock::FileLock(std::string_view path)
{
    auto native = ToNativePath(path);
    auto folder = native.substr(0, native.rfind('/') + 1);
    // "data/list" is locked through "data/.list.lock". A lock on the file itself would stay with
    // the old one when CFile renames a new one into its place.
    m_file = open((folder + "." + native.substr(folder.size()) + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
    // Waits until the other holder is done; a signal only starts the wait again.
    while (m_file >= 0 && flock(m_file, LOCK_EX) < 0 && errno == EINTR) { }
}

FileLock::~FileLock()
{
    // Closing gives up the lock. The lock file stays on the disk for the next user.
    if (m_file >= 0)
        close(m_file);
}

// ---- CFile --------------------------------------------------------------------------------------------------------

CFile::CFile(std::string_view path, UINT flags)
{
    OpenOrThrow(path, flags);
}

CFile::~CFile()
{
    if (!IsOpen())
        return;
    // More exceptions under way than at the opening mean that a throw is leaving the scope. The
    // content may be half written then, so it must not replace the old file. Comparing with the
    // stored count lets a file opened during such a cleanup still be saved.
    if (std::uncaught_exceptions() > m_exceptions) {
        CFile::Abort();
        return;
    }
    try {
        CFile::Close();
    } catch (const CFileException& error) {
        LogProblem(std::string("Not written: ") + error.what());
    }
}

BOOL CFile::Open(std::string_view path, UINT flags, CFileException* error)
{
    try {
        OpenOrThrow(path, flags);
        return TRUE;
    } catch (const CFileException& thrown) {
        if (error)
            *error = thrown;
        return FALSE;
    }
}

void CFile::OpenOrThrow(std::string_view path, UINT flags)
{
    ASSERT(!IsOpen());
    auto native = ToNativePath(path);
    bool writes = flags & (modeWrite | modeReadWrite);
    // Emptying an existing file counts as replacing it. With modeNoTruncate the old bytes are
    // wanted, so that file is opened in place.
    bool replaces = writes && (flags & modeCreate) && !(flags & modeNoTruncate);
    auto share = flags & 0x70;
    bool isAlone = share == shareExclusive || (writes && (share == shareDenyWrite || share == shareDenyRead));
    struct stat status {};
    if (replaces && stat(native.c_str(), &status) == 0 && S_ISREG(status.st_mode)) {
        // Resolved first, so that the new file is made beside the real one and the link survives
        // the rename.
        native = FollowLinks(native);
        // A rename asks for rights to the folder, not to the file, so without this test a
        // read-only file would be replaced.
        if (access(native.c_str(), W_OK) != 0)
            Throw(native);
        m_file = CreateBeside(native, m_replacement);
    } else if (replaces && !isAlone && !native.empty() && lstat(native.c_str(), &status) != 0 && errno == ENOENT) {
        // lstat doesn't follow links: one that points to nothing counts as present and goes to the
        // plain open, which creates its target.
        m_file = CreateBeside(native, m_replacement); // half a first version would pass for a damaged file
    } else {
        // O_TRUNC isn't needed, as a regular file that is to be emptied has taken the first
        // branch.
        int mode = flags & modeReadWrite ? O_RDWR : writes ? O_WRONLY : O_RDONLY;
        m_file = open(native.c_str(), mode | O_CLOEXEC | (flags & modeCreate ? O_CREAT : 0), 0666);
    }
    if (m_file < 0)
        Throw(native);
    // The system lets a folder be opened for reading, so it has to be refused here.
    if (fstat(m_file, &status) == 0 && S_ISDIR(status.st_mode)) {
        close(std::exchange(m_file, -1));
        throw MakeException(EISDIR, native);
    }

    if (isAlone && flock(m_file, LOCK_EX | LOCK_NB) != 0) {
        // Saved first, because close may change errno.
        auto error = errno;
        close(std::exchange(m_file, -1));
        throw MakeException(error, native);
    }
    m_path = native;
    m_hasFailed = false;
    // The mark that the destructor compares with.
    m_exceptions = std::uncaught_exceptions();
}

void CFile::Close()
{
    if (!IsOpen())
        return;
    // After a failed Write, Flush or SetLength the new file is dropped and the old one stays.
    // Files opened in place are simply closed by Abort.
    if (!m_replacement.empty() && !m_hasFailed)
        return PutInPlace();
    Abort();
}

void CFile::PutInPlace()
{
    // Name and descriptor leave the object before anything can throw, so the destructor finds
    // nothing left to do.
    auto name = std::exchange(m_replacement, {});
    // Synced before the rename; otherwise a crash could leave the name on a file whose content
    // never reached the disk.
    bool isWhole = fsync(m_file) == 0;
    auto error = errno;
    // close stands first in the condition so that it runs after a failed sync too.
    isWhole = close(std::exchange(m_file, -1)) == 0 && isWhole;
    if (isWhole && TakeUnread(m_path.Std()) && PathFileExists(m_path)) // else its reader has put it aside
        PutFileAside(m_path, "it couldn't be read when it was last asked for");
    // rename swaps the files in one step: whoever opens the path gets the old content or the new,
    // not a mixture.
    if (isWhole && rename(name.c_str(), m_path) == 0)
        return SyncFolderOf(m_path.Std());
    if (isWhole)
        error = errno;
    unlink(name.c_str());
    throw MakeException(error, m_path.Std());
}

void CFile::Abort()
{
    // Of a replacement nothing remains, but bytes written to a file opened in place stay there.
    if (IsOpen())
        close(std::exchange(m_file, -1));
    if (!m_replacement.empty())
        unlink(std::exchange(m_replacement, {}).c_str());
}

UINT CFile::Read(void* buffer, UINT count)
{
    UINT done = 0;
    // Reads on until the buffer is full, so fewer bytes than asked for mean the end of the file.
    // CArchive takes 0 as that sign.
    while (done < count) {
        auto got = read(m_file, static_cast<char*>(buffer) + done, count - done);
        if (got < 0 && errno == EINTR)
            continue;
        if (got < 0)
            Throw(m_path.Std());
        if (got == 0)
            break;
        done += static_cast<UINT>(got);
    }
    return done;
}

void CFile::Write(const void* buffer, UINT count)
{
    if (WriteAll(m_file, static_cast<const char*>(buffer), count))
        return;
    // Remembered for Close, which must not put an incomplete file in place even if the caller
    // catches this exception.
    m_hasFailed = true;
    Throw(m_path.Std());
}

ULONGLONG CFile::Seek(LONGLONG offset, UINT from)
{
    // A value of from other than begin or current counts from the end.
    auto position = lseek(m_file, offset, from == begin ? SEEK_SET : from == current ? SEEK_CUR : SEEK_END);
    if (position < 0)
        Throw(m_path.Std());
    return static_cast<ULONGLONG>(position);
}

ULONGLONG CFile::GetPosition() const
{
    return static_cast<ULONGLONG>(lseek(m_file, 0, SEEK_CUR));
}

ULONGLONG CFile::GetLength() const
{
    struct stat status {};
    if (fstat(m_file, &status) != 0)
        Throw(m_path.Std());
    return static_cast<ULONGLONG>(status.st_size);
}

void CFile::SetLength(ULONGLONG length)
{
    if (ftruncate(m_file, static_cast<off_t>(length)) == 0)
        return;
    m_hasFailed = true;
    Throw(m_path.Std());
}

void CFile::Flush()
{
    if (fdatasync(m_file) == 0)
        return;
    m_hasFailed = true;
    Throw(m_path.Std());
}

BOOL CFile::GetStatus(std::string_view path, CFileStatus& result)
{
    auto native = ToNativePath(path);
    struct stat status {};
    // Follows links, so size and times are those of the target. On FALSE the result is left as it
    // was.
    if (stat(native.c_str(), &status) != 0)
        return FALSE;
    result.m_ctime = status.st_ctime;
    result.m_mtime = status.st_mtime;
    result.m_atime = status.st_atime;
    result.m_size = static_cast<ULONGLONG>(status.st_size);
    result.m_isFolder = S_ISDIR(status.st_mode);
    result.m_szFullName = native;
    return TRUE;
}

void CFile::Rename(std::string_view from, std::string_view to)
{
    // The cause is worked out afterwards: if the source is still there, the failure is reported as
    // access denied, else as file not found.
    if (!MoveFile(from, to))
        throw MakeException(PathFileExists(from) ? EEXIST : ENOENT, std::string(from));
}

void CFile::Remove(std::string_view path)
{
    if (!DeleteFile(path))
        Throw(std::string(path));
}

// ---- CMemFile -----------------------------------------------------------------------------------------------------

CMemFile::CMemFile(const void* bytes, UINT count)
    : m_bytes(static_cast<const BYTE*>(bytes), static_cast<const BYTE*>(bytes) + count)
{
}

UINT CMemFile::Read(void* buffer, UINT count)
{
    // Seek may have gone past the end; the min then makes this 0 instead of letting the
    // subtraction wrap round.
    auto left = m_bytes.size() - std::min(m_position, m_bytes.size());
    auto got = std::min<std::size_t>(count, left);
    if (got > 0)
        std::memcpy(buffer, m_bytes.data() + m_position, got);
    m_position += got;
    return static_cast<UINT>(got);
}

void CMemFile::Write(const void* buffer, UINT count)
{
    // Writing nothing must not stretch the bytes up to a position past the end.
    if (count == 0)
        return;
    // A gap left by Seek is filled with zeros: 4 bytes, position 6 and 2 new ones make 8, with
    // zeros at 4 and 5.
    if (m_position + count > m_bytes.size())
        m_bytes.resize(m_position + count);
    std::memcpy(m_bytes.data() + m_position, buffer, count);
    m_position += count;
}

ULONGLONG CMemFile::Seek(LONGLONG offset, UINT from)
{
    auto start = from == begin ? 0 : from == current ? m_position : m_bytes.size();
    auto position = static_cast<LONGLONG>(start) + offset;
    // Only positions before the start are refused. One past the end is allowed and takes no memory
    // until something is written.
    if (position < 0)
        throw CFileException(CFileException::badSeek);
    return m_position = static_cast<std::size_t>(position);
}

void CMemFile::SetLength(ULONGLONG length)
{
    m_bytes.resize(length);
    // When the bytes are cut short, the position moves back to the new end.
    m_position = std::min(m_position, m_bytes.size());
}

std::vector<BYTE> CMemFile::Detach()
{
    // The object is left empty at position 0 and can be used again.
    m_position = 0;
    return std::exchange(m_bytes, {});
}

// ---- CFileFind ----------------------------------------------------------------------------------------------------

BOOL CFileFind::FindFile(std::string_view pattern)
{
    m_names.clear();
    m_next = 0;
    m_folder = GetFolderOf(pattern);
    if (m_folder.IsEmpty())
        m_folder = ".";
    m_folder = ToNativePath(m_folder);
    auto name = ::GetFileName(pattern);
    if (name == "*.*" || name.IsEmpty())
        name = "*"; // names without a dot too
    std::error_code error;
    // The names are gathered in one go, so files that come or go during the walk don't disturb its
    // order. An error ends the gathering with what was found so far.
    for (std::filesystem::directory_iterator entry(m_folder.Std(), error), end; !error && entry != end;
        entry.increment(error)) {
        auto found = entry->path().filename().string();
        // Case is ignored, and a backslash in the pattern is an ordinary character.
        if (fnmatch(name, found.c_str(), FNM_CASEFOLD | FNM_NOESCAPE) == 0)
            m_names.push_back(found);
    }
    std::sort(m_names.begin(), m_names.end(), [](auto& a, auto& b) { return MbCompareNoCase(a, b) < 0; });
    return !m_names.empty();
}

BOOL CFileFind::FindNextFile()
{
    if (m_next >= m_names.size())
        return FALSE;
    ++m_next;
    // Cleared first, so a file that has vanished since FindFile doesn't show the data of the one
    // before.
    m_status = {};
    CFile::GetStatus(GetFilePath(), m_status);
    // Tells whether another follows, not whether this one is valid: with two names the calls give
    // TRUE, then FALSE, and the second name still has to be handled after that FALSE.
    return m_next < m_names.size();
}

const CString& CFileFind::Current() const
{
    ASSERT(m_next > 0 && m_next <= m_names.size()); // FindNextFile comes before the first
    return m_names[m_next - 1];
}
