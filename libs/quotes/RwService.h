#pragma once

// A data service that add-ons may ask for, and that no version of the program has.
namespace RwService {

class IRwService { };

}

inline RwService::IRwService* qoRwServiceGetRwService(const char*)
{
    static RwService::IRwService service;
    return &service;
}
