#pragma once

#include <string>
#include <string_view>
#include <utility>

// Sockets between processes of the same user. They lie in a folder that is his alone, and both sides see to it that the
// other one is his.

// An open file of the system.
class SystemFile {
public:
    explicit SystemFile(int file = -1)
        : m_file(file)
    {
    }
    SystemFile(SystemFile&& other) noexcept
        : m_file(std::exchange(other.m_file, -1))
    {
    }
    SystemFile& operator=(SystemFile&& other) noexcept { return std::swap(m_file, other.m_file), *this; }
    ~SystemFile();

    int Get() const { return m_file; }
    explicit operator bool() const { return m_file >= 0; }

private:
    int m_file;
};

std::string GetLocalSocketPath(std::string_view name); // empty: there is no such folder, or the name is too long

// `type` is SOCK_STREAM, or SOCK_SEQPACKET for whole messages. Reading and writing end after `waitMs`.
SystemFile ConnectLocalSocket(const std::string& path, int type, int waitMs);

bool HasLocalListener(const std::string& path); // of SOCK_STREAM; never waits, also for one that hangs

class LocalListener {
public:
    explicit LocalListener(std::string path)
        : m_path(std::move(path))
    {
    }
    bool Open(int type); // false when another process has this name already
    void Close(); // ends Accept, on whatever thread it runs
    // The next connection of the user. False: closed.
    bool Accept(SystemFile& connection, int waitMs);
    int Get() const { return m_socket.Get(); }

private:
    std::string m_path;
    SystemFile m_lock;
    SystemFile m_socket;
};
