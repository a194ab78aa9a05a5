#include "platform/net/localsocket.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

namespace {

// Of this user alone; empty when there is none.
std::string RuntimeFolder()
{
    auto* given = std::getenv("XDG_RUNTIME_DIR");
    auto folder = given && *given ? std::string(given) : "/tmp/runtime-" + std::to_string(getuid());
    mkdir(folder.c_str(), 0700);
    struct stat info {};
    bool isOurs = lstat(folder.c_str(), &info) == 0 && S_ISDIR(info.st_mode) && info.st_uid == getuid()
        && !(info.st_mode & 0022);
    return isOurs ? folder : std::string();
}

sockaddr_un AddressOf(const std::string& path)
{
    sockaddr_un address {};
    address.sun_family = AF_UNIX;
    path.copy(address.sun_path, sizeof address.sun_path - 1);
    return address;
}

bool IsSameUser(int connection)
{
    ucred peer {};
    socklen_t size = sizeof peer;
    return getsockopt(connection, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 && peer.uid == getuid();
}

void LimitWaiting(int connection, int waitMs)
{
    timeval limit { waitMs / 1000, waitMs % 1000 * 1000 };
    setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
    setsockopt(connection, SOL_SOCKET, SO_SNDTIMEO, &limit, sizeof limit);
}

}

SystemFile::~SystemFile()
{
    if (m_file >= 0)
        close(m_file);
}

std::string GetLocalSocketPath(std::string_view name)
{
    auto folder = RuntimeFolder();
    std::string file(name);
    std::replace(file.begin(), file.end(), '/', '_');
    auto path = folder + "/" + file;
    return folder.empty() || path.size() >= sizeof(sockaddr_un::sun_path) ? std::string() : path;
}

SystemFile ConnectLocalSocket(const std::string& path, int type, int waitMs)
{
    SystemFile connection(path.empty() ? -1 : socket(AF_UNIX, type | SOCK_CLOEXEC, 0));
    auto address = AddressOf(path);
    if (!connection)
        return SystemFile();
    LimitWaiting(connection.Get(), waitMs); // also of a peer that accepts nobody
    if (connect(connection.Get(), reinterpret_cast<sockaddr*>(&address), sizeof address) != 0
        || !IsSameUser(connection.Get()))
        return SystemFile();
    return connection;
}

bool HasLocalListener(const std::string& path)
{
    SystemFile connection(path.empty() ? -1 : socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0));
    auto address = AddressOf(path);
    return connection
        && (connect(connection.Get(), reinterpret_cast<sockaddr*>(&address), sizeof address) == 0 || errno == EAGAIN);
}

bool LocalListener::Open(int type)
{
    if (m_path.empty())
        return false;
    // Held as long as the process lives, so that a socket without its holder is a leftover.
    m_lock = SystemFile(open((m_path + ".lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600));
    if (!m_lock || flock(m_lock.Get(), LOCK_EX | LOCK_NB) != 0)
        return false;
    unlink(m_path.c_str());
    m_socket = SystemFile(socket(AF_UNIX, type | SOCK_CLOEXEC, 0));
    auto address = AddressOf(m_path);
    auto oldMask = umask(0177);
    bool isBound = m_socket && bind(m_socket.Get(), reinterpret_cast<sockaddr*>(&address), sizeof address) == 0
        && listen(m_socket.Get(), 16) == 0;
    umask(oldMask);
    return isBound;
}

void LocalListener::Close()
{
    if (!m_socket)
        return;
    unlink(m_path.c_str());
    shutdown(m_socket.Get(), SHUT_RDWR);
}

bool LocalListener::Accept(SystemFile& connection, int waitMs)
{
    for (;;) {
        connection = SystemFile(accept4(m_socket.Get(), nullptr, nullptr, SOCK_CLOEXEC));
        if (!connection && errno != EINTR && errno != ECONNABORTED)
            return false;
        if (connection && IsSameUser(connection.Get())) {
            LimitWaiting(connection.Get(), waitMs);
            return true;
        }
    }
}
