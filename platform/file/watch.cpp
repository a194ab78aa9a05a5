/*
 * Reports changes in a folder, and in its sub-folders if wanted, by means of inotify. The
 * constructor sets the first watches and then starts a thread, which waits for events, turns them
 * into FolderWatch flags and calls the callback. New sub-folders are added by that thread as their
 * events arrive. An eventfd wakes the thread when it has to end.
 */
#include "platform/file/watch.h"

#include "platform/file/path.h"

#include <cerrno>
#include <filesystem>
#include <map>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/inotify.h>
#include <thread>
#include <unistd.h>

// The callback runs on the watcher's thread, except that nothing is told while the constructor
// sets the first watches.
class FolderWatcher {
public:
    FolderWatcher(const std::string& folder, bool withSubFolders, UINT changes,
        std::function<void(const CString& path, UINT change)> changed)
        : m_withSubFolders(withSubFolders)
        , m_changes(changes)
        , m_changed(std::move(changed))
    {
        Watch(folder, false);
        // Without a watch on the folder there is no thread, which is how IsWatching tells failure.
        if (!m_folders.empty())
            m_thread = std::thread([this] { Run(); });
    }

    ~FolderWatcher()
    {
        // Wake, join, then close: the thread uses both descriptors until it has ended. It would
        // wait for itself if the callback destroyed the watcher.
        eventfd_write(m_stop, 1);
        if (m_thread.joinable())
            m_thread.join();
        close(m_stop);
        close(m_events);
    }

    bool IsWatching() const { return m_thread.joinable(); }

private:
    // `tellsContents`: files in a new folder may be older than its watch.
    void Watch(const std::string& folder, bool tellsContents)
    {
        constexpr auto mask
            = IN_CLOSE_WRITE | IN_MODIFY | IN_CREATE | IN_DELETE | IN_MOVED_FROM | IN_MOVED_TO | IN_ONLYDIR;
        // The watch is set before the folder is listed, so a file made in between may be told
        // twice but isn't missed. For a folder that is already watched, inotify returns the same
        // number, and the entry just gets the current path.
        auto watch = inotify_add_watch(m_events, folder.c_str(), mask);
        if (watch < 0)
            return;
        m_folders[watch] = folder;
        if (!m_withSubFolders)
            return;
        std::error_code error;
        for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
            entry.increment(error)) {
            // Links to folders aren't followed, so a link to a parent can't lead round in circles.
            if (entry->is_directory(error) && !entry->is_symlink(error))
                Watch(entry->path().string(), tellsContents);
            else if (tellsContents && (m_changes & (FolderWatch::FileNames | FolderWatch::FileContents)))
                m_changed(entry->path().string(), FolderWatch::FileNames | FolderWatch::FileContents);
        }
    }

    void Run()
    {
        alignas(inotify_event) char buffer[16384];
        for (;;) {
            pollfd sources[] = { { m_stop, POLLIN, 0 }, { m_events, POLLIN, 0 } };
            if (poll(sources, 2, -1) < 0 && errno != EINTR)
                return;
            // Checked first, so a stop goes before waiting events. The eventfd is never read and
            // stays signalled.
            if (sources[0].revents)
                return;
            if (!sources[1].revents)
                continue;
            auto size = read(m_events, buffer, sizeof buffer);
            for (char* at = buffer; at < buffer + size;) {
                auto* event = reinterpret_cast<inotify_event*>(at);
                Tell(*event);
                // len counts the name with its padding, which keeps the next event aligned.
                at += sizeof(inotify_event) + event->len;
            }
        }
    }

    void Tell(const inotify_event& event)
    {
        auto folder = m_folders.find(event.wd);
        if (folder == m_folders.end())
            return;
        // The kernel has dropped this watch, for instance because the folder was deleted. Such an
        // event has no name, so it must be handled before the check of len.
        if (event.mask & IN_IGNORED) {
            m_folders.erase(folder);
            return;
        }
        if (event.len == 0)
            return;
        auto path = folder->second + "/" + event.name;
        bool isFolder = event.mask & IN_ISDIR;
        bool isName = event.mask & (IN_CREATE | IN_DELETE | IN_MOVED_FROM | IN_MOVED_TO);
        // A file moved into place has new contents too.
        bool isContents = !isFolder && (event.mask & (IN_CLOSE_WRITE | IN_MODIFY | IN_MOVED_TO));
        // A file moved in gives FileNames and FileContents, a new folder just FolderNames.
        UINT change = 0;
        if (isName)
            change |= isFolder ? FolderWatch::FolderNames : FolderWatch::FileNames;
        if (isContents)
            change |= FolderWatch::FileContents;
        if (change & m_changes)
            m_changed(path, change);
        // Comes after the folder itself was told, so its name is reported before its files. A
        // folder renamed within the tree gets its new path this way.
        if (m_withSubFolders && isFolder && (event.mask & (IN_CREATE | IN_MOVED_TO)))
            Watch(path, true);
    }

    bool m_withSubFolders;
    UINT m_changes;
    std::function<void(const CString& path, UINT change)> m_changed;
    std::map<int, std::string> m_folders; // the thread's own, once it runs
    int m_events = inotify_init1(IN_CLOEXEC | IN_NONBLOCK);
    int m_stop = eventfd(0, EFD_CLOEXEC);
    std::thread m_thread;
};

FolderWatch::FolderWatch() = default;
// Defined here because destroying the watcher needs the complete FolderWatcher.
FolderWatch::~FolderWatch() = default;

BOOL FolderWatch::Start(std::string_view folder, bool withSubFolders, UINT changes,
    std::function<void(const CString& path, UINT change)> changed)
{
    // A watch that was already running is destroyed only after the new one has started, so for a
    // moment both may report.
    m_watcher = std::make_unique<FolderWatcher>(ToNativePath(folder), withSubFolders, changes, std::move(changed));
    if (!m_watcher->IsWatching())
        m_watcher.reset();
    return m_watcher != nullptr;
}

void FolderWatch::Stop()
{
    // Joins the thread, so no callback runs after this returns; it must not be called from the
    // callback.
    m_watcher.reset();
}
