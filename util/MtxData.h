#pragma once

#include <mutex>

// A value that several threads read and write.
template <class T> class CMtxData {
public:
    void Set(const T& value)
    {
        std::lock_guard lock(m_lock);
        m_value = value;
    }
    T Get() const
    {
        std::lock_guard lock(m_lock);
        return m_value;
    }

private:
    mutable std::mutex m_lock;
    T m_value {};
};
