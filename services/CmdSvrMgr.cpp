/*
 * Keeps the command service's request objects by id and passes calls on to them. Init has to come
 * before CreateRequest, which needs the receiver of the events. The lock guards the map alone:
 * Find copies a shared pointer under it, and the request is then used without the lock.
 */
#include "services/CmdSvrMgr.h"

#include "util/ProgramLog.h"

CCmdSvrMgr::~CCmdSvrMgr()
{
    // RemoveRequest erases the entry, so the loop takes begin() anew each time instead of keeping
    // an iterator.
    while (!m_requests.empty()) {
        auto id = m_requests.begin()->first;
        CancelRequest(id);
        RemoveRequest(id);
    }
}

CCmdSvrMgr::Request CCmdSvrMgr::Find(unsigned long id) const
{
    std::lock_guard guard(m_lock);
    auto found = m_requests.find(id);
    return found == m_requests.end() ? nullptr : found->second;
}

unsigned long CCmdSvrMgr::CreateRequest()
{
    auto* created = m_service && m_events ? m_service->CreateRequest(m_events) : nullptr;
    if (!created)
        return 0;
    auto id = created->GetID();
    std::lock_guard guard(m_lock);
    // The service's objects are given back with Release, not deleted; that happens when the last
    // holder lets go.
    m_requests.emplace(id, Request(created, [](auto* request) { request->Release(); }));
    return id;
}

bool CCmdSvrMgr::AddSortRequest(unsigned long id, bool isSkipped, const CString& query, int mode, int intervalMs)
{
    auto request = Find(id);
    if (!request || isSkipped)
        return request != nullptr;
    request->SetService("FqSort");
    request->SetCommand("Sort");
    request->SetParam("");
    request->SetMode(mode);
    request->SetInterval(intervalMs);
    request->SetBody(query, query.GetLength());
    WriteProgramLog(LogDebug, "Add a new auto sort request command : %s\n", query);
    return true;
}

bool CCmdSvrMgr::StartRequest(unsigned long id)
{
    auto request = Find(id);
    return request && request->Start();
}

bool CCmdSvrMgr::StopRequest(unsigned long id)
{
    auto request = Find(id);
    if (request)
        request->Stop();
    return request != nullptr;
}

bool CCmdSvrMgr::CancelRequest(unsigned long id)
{
    auto request = Find(id);
    if (request)
        request->Cancel();
    return request != nullptr;
}

bool CCmdSvrMgr::RemoveRequest(unsigned long id)
{
    auto request = Find(id); // released after the lock
    std::lock_guard guard(m_lock);
    return m_requests.erase(id) > 0;
}

bool CCmdSvrMgr::GetRequestResult(unsigned long id, int index, CString& text) const
{
    text.Empty();
    auto request = Find(id);
    char* bytes = nullptr;
    int length = 0;
    bool hasResult = request && request->GetResult(index, &bytes, &length, 1);
    // Takes over the array whatever GetResult returned, so it is also freed when there is no
    // usable result.
    std::unique_ptr<char[]> owner(bytes);
    if (hasResult && bytes)
        text = CString(bytes, length);
    return !text.IsEmpty();
}
