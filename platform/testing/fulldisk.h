#pragma once

#include <csignal>
#include <sys/resource.h>

// While it lives, the process gets no more of a resource.
class Shortage {
public:
    explicit Shortage(decltype(RLIMIT_FSIZE) resource)
        : m_resource(resource)
    {
        getrlimit(m_resource, &m_before);
        rlimit none { 0, m_before.rlim_max };
        setrlimit(m_resource, &none);
    }
    Shortage(const Shortage&) = delete;
    Shortage& operator=(const Shortage&) = delete;
    ~Shortage() { setrlimit(m_resource, &m_before); }

private:
    decltype(RLIMIT_FSIZE) m_resource;
    rlimit m_before {};
};

// No file can be written.
struct FullDisk : Shortage {
    FullDisk()
        : Shortage(RLIMIT_FSIZE)
    {
        signal(SIGXFSZ, SIG_IGN);
    }
};

// No file can be opened.
struct NoHandles : Shortage {
    NoHandles()
        : Shortage(RLIMIT_NOFILE)
    {
    }
};
