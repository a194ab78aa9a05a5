/*
 * Finds or makes a mutex in shared memory under a path built from the user and the name. Two file
 * locks rule its life: the gate byte lets one process at a time open or remove the name, and every
 * holder keeps a shared lock on the holder byte. Whoever finds no other holder sets the mutex up,
 * and the last to leave removes the name. The kernel drops the file locks of a process that ends,
 * so a crash leaves no false holder.
 */
#include "platform/sync/namedmutex.h"

#include "platform/base/log.h"
#include "platform/sync/lock.h"

#include <cerrno>
#include <cstdio>
#include <ctime>
#include <fcntl.h>
#include <pthread.h>
#include <string>
#include <string_view>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

struct SharedState {
    pthread_mutex_t mutex;
};

namespace {

// Bytes of the file whose locks mean something.
constexpr off_t GateByte = 0; // whoever opens or makes the name
constexpr off_t HolderByte = 1; // shared by all who hold it

// For F_OFD_GETLK the result tells whether another holder's lock is in the way, for the other
// commands whether the call succeeded. These locks belong to the open file, not to the process, so
// two objects in one process count as two holders.
bool SetFileLock(int file, int command, short type, off_t byte)
{
    struct flock lock {};
    lock.l_type = type;
    lock.l_whence = SEEK_SET;
    lock.l_start = byte;
    lock.l_len = 1;
    int result;
    do
        result = fcntl(file, command, &lock);
    while (result < 0 && errno == EINTR);
    return command == F_OFD_GETLK ? lock.l_type != F_UNLCK : result == 0;
}

void InitMutex(pthread_mutex_t* mutex)
{
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_setpshared(&attributes, PTHREAD_PROCESS_SHARED);
    // With this, the next to lock learns that the owner died, instead of waiting forever.
    pthread_mutexattr_setrobust(&attributes, PTHREAD_MUTEX_ROBUST);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    pthread_mutex_init(mutex, &attributes);
    pthread_mutexattr_destroy(&attributes);
}

}

NamedMutex::NamedMutex(const char* name)
{
    std::uint64_t hash = 14695981039346656037ULL;
    for (unsigned char c : std::string_view(name))
        hash = (hash ^ c) * 1099511628211ULL;
    // The hash gives a path of limited length, whatever the name contains.
    std::snprintf(m_path, sizeof m_path, "/terminal-%u-%016llx", geteuid(), static_cast<unsigned long long>(hash));
    if (!Open()) {
        LogProblem("The name " + std::string(name) + " cannot be shared with other processes");
        return;
    }
    // The query is for a write lock, as only that conflicts with the shared locks of holders.
    // Without holders, any state left in the memory is stale and is set up anew.
    m_alreadyExisted = SetFileLock(m_file, F_OFD_GETLK, F_WRLCK, HolderByte);
    if (!m_alreadyExisted)
        InitMutex(&m_state->mutex);
    // Taken before the gate opens, so the next process sees a holder and does not set up the mutex
    // again while it is in use.
    SetFileLock(m_file, F_OFD_SETLK, F_RDLCK, HolderByte);
    SetFileLock(m_file, F_OFD_SETLK, F_UNLCK, GateByte);
}

// Opens the shared memory and stands in its gate.
bool NamedMutex::Open()
{
    for (;;) {
        m_file = shm_open(m_path, O_RDWR | O_CREAT | O_CLOEXEC, 0600);
        struct stat status {};
        if (m_file < 0 || fstat(m_file, &status) != 0 || status.st_uid != geteuid())
            return false;
        SetFileLock(m_file, F_OFD_SETLKW, F_WRLCK, GateByte);
        // The last holder may have taken the name away meanwhile.
        if (fstat(m_file, &status) == 0 && status.st_nlink > 0)
            break;
        close(m_file);
    }
    // New memory grows from zero to full size; existing memory of that size keeps its content.
    if (ftruncate(m_file, sizeof(SharedState)) != 0)
        return false;
    auto* memory = mmap(nullptr, sizeof(SharedState), PROT_READ | PROT_WRITE, MAP_SHARED, m_file, 0);
    m_state = memory == MAP_FAILED ? nullptr : static_cast<SharedState*>(memory);
    return m_state;
}

NamedMutex::~NamedMutex()
{
    if (m_state) {
        SetFileLock(m_file, F_OFD_SETLKW, F_WRLCK, GateByte);
        // The object's own lock does not count here, so this asks whether others still hold the
        // name. The gate keeps newcomers out until it is removed.
        if (!SetFileLock(m_file, F_OFD_GETLK, F_WRLCK, HolderByte))
            shm_unlink(m_path);
        munmap(m_state, sizeof(SharedState));
    }
    if (m_file >= 0)
        close(m_file);
}

bool NamedMutex::Lock(DWORD timeoutMs)
{
    if (!m_state)
        return false;
    int result;
    if (timeoutMs == INFINITE)
        result = pthread_mutex_lock(&m_state->mutex);
    else {
        timespec end {};
        clock_gettime(CLOCK_MONOTONIC, &end);
        // With 700,000,000 ns on the clock and a timeout of 1500 the sum is 1,200,000,000: one
        // second carries over and 200,000,000 remain, as tv_nsec must stay below a second.
        auto nanoseconds = end.tv_nsec + static_cast<long>(timeoutMs % 1000) * 1'000'000;
        end.tv_sec += timeoutMs / 1000 + nanoseconds / 1'000'000'000;
        end.tv_nsec = nanoseconds % 1'000'000'000;
        result = pthread_mutex_clocklock(&m_state->mutex, CLOCK_MONOTONIC, &end);
    }
    // The lock is already ours here, but it must be marked consistent, or after the unlock nobody
    // could take it again.
    if (result == EOWNERDEAD)
        result = pthread_mutex_consistent(&m_state->mutex);
    return result == 0;
}

bool NamedMutex::Unlock()
{
    return m_state && pthread_mutex_unlock(&m_state->mutex) == 0;
}
