#pragma once

#include "platform/com/unknown.h"

// Held with CComPtr, on any thread. A function that hands one out gives the caller a reference.
class GxCounted {
public:
    GxCounted() = default;
    GxCounted(const GxCounted&) = delete;
    GxCounted& operator=(const GxCounted&) = delete;

    void AddRef() { ++m_references; }
    void Release()
    {
        if (--m_references == 0)
            delete this;
    }

protected:
    virtual ~GxCounted() = default;

private:
    std::atomic<int> m_references = 0;
};
