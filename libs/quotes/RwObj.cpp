/*
 * Passes the host's calls on to the data service, and plays through a refresh of local copies
 * without copying anything. Each refresh step is a short wait on a shared abort event, so
 * RwRefreshAbort can cut it short from another thread. RwRefreshBegin has to come first, as it
 * clears an earlier abort.
 */
#include "libs/quotes/RwObj.h"

#include "libs/quotes/DataService.h"
#include "libs/quotes/StockSource.h"
#include "platform/sync/waitable.h"

namespace {

constexpr DWORD StepMs = 10; // as long as a near server takes

struct Refresh {
    // Needs a manual reset: once set, it fails every further step until the next RwRefreshBegin.
    CEvent aborted { FALSE, TRUE };
};

Refresh& TheRefresh()
{
    static Refresh refresh;
    return refresh;
}

bool Step()
{
    // Running into the timeout is the good case; a signalled event means the refresh was aborted.
    return WaitForSingleObject(TheRefresh().aborted, StepMs) == WAIT_TIMEOUT;
}

}

int RwInitData(const char*)
{
    auto& service = DataService::Get();
    service.Start();
    return 1;
}

void RwFiniData()
{
    auto& service = DataService::Get();
    service.SetReady(false);
    service.Stop();
}

// The demonstration market asks nobody for a key; a live service does.
void RwSetAuth(const char*, const char*) { }

void RwSetHttpMode(bool isOn)
{
    DataService::Get().SetHttpMode(isOn);
}

int RwConnect(int flags)
{
    // Only the real-time flag has an effect; other flags are accepted and still return 1.
    if ((flags & RwRealTime) != 0)
        DataService::Get().Connect();
    return 1;
}

void RwDisconnect(int flags)
{
    if ((flags & RwRealTime) != 0)
        DataService::Get().Disconnect();
}

void RwServerOK()
{
    DataService::Get().SetReady(true);
}
int RwRTGetPullState()
{
    return DataService::Get().IsHttpMode();
}

int RwGetFrameSummary(RwFrameSummary* summary)
{
    auto& traffic = DataService::Get().GetTraffic();
    *summary = { .bytes = static_cast<long long>(traffic.bytes),
        .frames = static_cast<long long>(traffic.frames),
        .lastTime = traffic.lastTime };
    return 1;
}

int RwRefreshBegin(const char*, const char*, const char*)
{
    TheRefresh().aborted.ResetEvent();
    return 1;
}

int RwRefreshSetting(int flags, int* done, int)
{
    *done = Step() ? flags : 0;
    return *done != 0;
}

int RwRefreshSymbol(CUIntArray& exchanges, CUIntArray& done, int, int)
{
    // After an abort this holds the exchanges finished so far: if the second of three is
    // interrupted, only the first is listed.
    done.RemoveAll();
    for (auto exchange : exchanges) {
        if (!Step())
            return 0;
        done.Add(exchange);
    }
    return 1;
}

int RwRefreshGroup(int flags, int* done, int all, const char*)
{
    return RwRefreshSetting(flags, done, all);
}
void RwRefreshEnd() { } // for a live service
void RwRefreshAbort()
{
    TheRefresh().aborted.SetEvent();
}
