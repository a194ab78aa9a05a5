#pragma once

// Events of a data service that no version of the program subscribes to; tick pages implement them.
namespace RwService {

class IRwServiceEvent {
public:
    virtual ~IRwServiceEvent() = default;
    virtual void OnRwService1() { }
    virtual void OnRwService2() { }
    virtual void OnRwService3() { }
    virtual void OnRwService4() { }
    virtual void OnRwService5() { }
    virtual void OnRwService6() { }
    virtual void OnRwService7() { }
    virtual void OnRwService8() { }
    virtual void OnRwService9() { }
};

class IRwService { };

}

inline RwService::IRwService* qoRwServiceGetRwService(const char*)
{
    static RwService::IRwService service;
    return &service;
}
inline void qoRwServiceRelease() { }
