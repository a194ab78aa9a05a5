#pragma once

#include "libs/quotes/RwCmdSvc.h"
#include "platform/text/string.h"

#include <map>
#include <memory>
#include <mutex>

// The requests of one window to the command service. An unknown id fails everywhere. The window's thread only, but for
// HasRequest and GetRequestResult, which the service's events may call.
class CCmdSvrMgr {
public:
    explicit CCmdSvrMgr(RwCmdSvr::IRwCmdService* service = rwCmdSvcGetService())
        : m_service(service)
    {
    }
    ~CCmdSvrMgr();

    void Init(RwCmdSvr::IRwCmdServiceEvent* events) { m_events = events; }

    unsigned long CreateRequest(); // 0 before Init, and without a service
    bool AddSortRequest(unsigned long id, bool isSkipped, const CString& query, int mode, int intervalMs);
    bool StartRequest(unsigned long id);
    bool StopRequest(unsigned long id);
    bool CancelRequest(unsigned long id);
    bool RemoveRequest(unsigned long id);

    bool HasRequest(unsigned long id) const { return Find(id) != nullptr; }
    bool GetRequestResult(unsigned long id, int index, CString& text) const; // false when it is empty

private:
    // Shared, so that one which is removed lasts until its result has been read.
    using Request = std::shared_ptr<RwCmdSvr::IRwCmdRequest>;

    Request Find(unsigned long id) const;

    RwCmdSvr::IRwCmdService* m_service;
    RwCmdSvr::IRwCmdServiceEvent* m_events = nullptr;
    mutable std::mutex m_lock;
    std::map<unsigned long, Request> m_requests;
};
