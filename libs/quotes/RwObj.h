#pragma once

#include "platform/coll/arrays.h"

// The quote service as its host calls it: only the quote manager and the refresher.

constexpr int RwRealTime = 1;
constexpr int RwDatabase = 2;

int RwInitData(const char* settings);
void RwFiniData();
void RwSetAuth(const char* key, const char* exchanges);
void RwSetHttpMode(bool isOn); // of the next connection: over HTTPS, or the best way that is found
int RwConnect(int flags);
void RwDisconnect(int flags);
// Every manager has its window: notifications may come.
void RwServerOK();
int RwRTGetPullState(); // non-zero in HTTP mode

struct RwFrameSummary {
    long long bytes = 0;
    long long frames = 0;
    int errors = 0;
    long long lastTime = 0;
};
int RwGetFrameSummary(RwFrameSummary* summary);

// Refreshing local copies, on a worker thread.
int RwRefreshBegin(const char* server, const char* key, const char*);
int RwRefreshSetting(int flags, int* done, int all);
int RwRefreshSymbol(CUIntArray& exchanges, CUIntArray& done, int all, int all2);
int RwRefreshGroup(int flags, int* done, int all, const char* kinds);
void RwRefreshEnd();
void RwRefreshAbort(); // any thread: the running call returns 0 soon
