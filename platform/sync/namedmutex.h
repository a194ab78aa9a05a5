#pragma once

#include "platform/base/types.h"

// A mutex that all processes of this user find by its name. It lives in shared memory; when its owner ends, the next
// one gets it.
class NamedMutex {
public:
    explicit NamedMutex(const char* name);
    NamedMutex(const NamedMutex&) = delete;
    NamedMutex& operator=(const NamedMutex&) = delete;
    ~NamedMutex();

    bool AlreadyExisted() const { return m_alreadyExisted; }
    bool Lock(DWORD timeoutMs);
    bool Unlock();

private:
    bool Open();

    char m_path[64];
    int m_file = -1; // its locks tell others that the name is held
    struct SharedState* m_state = nullptr;
    bool m_alreadyExisted = false;
};
