#pragma once

#include "libs/program/QOLog.h"

#include <map>
#include <mutex>

// The program's log under one form: "[class::code] message", and steps with their duration.
class CQoLogMgr {
public:
    void Init(CQOLog* log) { m_log = log; }
    CQOLog* GetLog() const { return m_log; }

    void WriteLog(const char* classText, const char* codeText, const char* message);
    void WriteProcStart(const char* name);
    void WriteProcEnd(const char* name);

private:
    CQOLog* m_log = nullptr;
    std::mutex m_lock;
    std::map<std::pair<CString, DWORD>, LONGLONG> m_started; // by name and thread, microseconds
};
