#pragma once

// Queries that the server repeats by itself, such as the sorting of a list. Add-ons call these, too, and were built on
// their own: hence plain pointers.
namespace RwCmdSvr {

// Called on a thread of the service.
class IRwCmdServiceEvent {
public:
    virtual ~IRwCmdServiceEvent() = default;
    virtual void OnResult(unsigned long id) { }
    virtual void OnError(unsigned long id) { }
};

class IRwCmdRequest {
public:
    virtual unsigned long GetID() const = 0; // never 0
    virtual void SetMode(int mode) = 0;
    virtual void SetService(const char* name) = 0;
    virtual void SetCommand(const char* name) = 0;
    virtual void SetParam(const char* text) = 0;
    virtual void SetBody(const char* bytes, int length) = 0;
    virtual int Start() = 0;
    virtual void Stop() = 0;
    virtual void Cancel() = 0;
    virtual void Release() = 0;
    virtual int GetResult(int index, char** text, int* length, int flag) = 0; // the caller ends the text with delete[]
    virtual void SetInterval(int intervalMs) = 0;

protected:
    ~IRwCmdRequest() = default;
};

class IRwCmdService {
public:
    virtual IRwCmdRequest* CreateRequest(IRwCmdServiceEvent* events) = 0; // null: refused

protected:
    ~IRwCmdService() = default;
};

}

RwCmdSvr::IRwCmdService* rwCmdSvcGetService();
