#pragma once

#include "libs/login/QOSProxy.h"

// What the login service says of the sales service, with the arrays that belong to it.
class VelInfo {
public:
    VelInfo() = default;
    ~VelInfo()
    {
        delete[] m_record.accounts;
        delete[] m_record.entries;
    }
    VelInfo(const VelInfo&) = delete;
    VelInfo& operator=(const VelInfo&) = delete;

    int Read() { return QOSGetVelInfo(&m_record); } // once
    const QosVelInfo* operator->() const { return &m_record; }

private:
    QosVelInfo m_record {};
};
