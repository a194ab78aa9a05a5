/*
 * Answers the calls of a sorting service without doing any work. Init and connect report 1,
 * rwCmdSvcGetService gives the one shared service, and its CreateRequest makes numbered requests
 * that the caller ends with Release; Start reports 0.
 */
#pragma once

#include <memory>

// Sorting at the server. The program never enables it: requests can be made, but none starts and no event comes.
namespace RwCmdSvr {

class IRwCmdServiceEvent {
public:
    virtual ~IRwCmdServiceEvent() = default;
    virtual void OnResult(unsigned long id) { }
    virtual void OnError(unsigned long id) { }
};

class IRwCmdRequest {
public:
    explicit IRwCmdRequest(unsigned long id) : m_id(id) { }

    unsigned long GetID() const { return m_id; }
    void SetMode(int) { }
    void SetService(const char*) { }
    void SetCommand(const char*) { }
    void SetParam(const char*) { }
    void SetBody(const char*, int) { }
    void SetInterval(int) { }
    int Start() { return 0; }
    void Stop() { }
    void Cancel() { }
    // Frees the object itself, so it has to come from new, as in CreateRequest, and its pointer is
    // dead afterwards.
    void Release() { delete this; }
    // Writes through both pointers even though there is no result, so neither may be null.
    int GetResult(int, char** text, int* length, int)
    {
        *text = nullptr;
        *length = 0;
        return 0;
    }

private:
    unsigned long m_id;
};

class IRwCmdService {
public:
    IRwCmdRequest* CreateRequest(IRwCmdServiceEvent*) { return new IRwCmdRequest(++m_lastId); }

private:
    unsigned long m_lastId = 0;
};

}

inline int rwCmdSvcInit(const char*, const char*, const char*, const char*) { return 1; }
inline int rwCmdSvcConnect(const char*, const char*) { return 1; }
inline RwCmdSvr::IRwCmdService* rwCmdSvcGetService()
{
    static RwCmdSvr::IRwCmdService service;
    return &service;
}
inline void rwCmdSvcDisconnect() { }
inline void rwCmdSvcFini() { }
