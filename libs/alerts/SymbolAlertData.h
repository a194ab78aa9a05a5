#pragma once

#include "libs/alerts/AlertHit.h"

#include <cstdint>
#include <vector>

class IAlertMgr;

using AlertHits = std::vector<AlertHit>;

// Of a day's hits the newest are kept, as many as a scroll bar can reach, and the last one of each symbol.
constexpr std::size_t MostAlertHits = 0xffff;

struct IgnoresCase {
    bool operator()(const CString& one, const CString& other) const { return one.CompareNoCase(other) < 0; }
};

// Called on the data centre's thread; OnDataEvent for kind 2 on the user-interface thread.
class IWVSymbolAlertDataEvent {
public:
    virtual ~IWVSymbolAlertDataEvent() = default;
    virtual int OnAlertHit(AlertHit hit) { return 0; }
    virtual void OnDataEvent(int kind) { }
    virtual int OnReset() { return 0; } // a new day, or another user
    virtual int OnHistoryHits(int request, const AlertHits& hits) { return 0; } // answers RequestHits, once
    virtual int OnRebuild(const AlertHits& hits) { return 0; }
};

// The hits of the day, from the user's conditions and from strategies.
class IWVSymbolAlertData {
public:
    virtual void AddListener(IWVSymbolAlertDataEvent* listener) = 0;
    virtual void RemoveListener(IWVSymbolAlertDataEvent* listener) = 0; // waits for a call that runs
    virtual int RequestHits(IWVSymbolAlertDataEvent* listener) = 0;
    virtual void CancelRequest(int request) = 0;
    virtual int GetTriggerCount(const CString& symbol, int direction = 0) = 0; // 0: all
    virtual void Reload(int) = 0;
    virtual void RequestRefresh(int kind) = 0;
    virtual void OnMsgData(int16_t type) = 0;
    virtual AlertHits GetHits(const CString& symbol) = 0; // newest first
    // Of the strategy store; empty = there is none.
    virtual CString GetStoreAddress() = 0;
    virtual CString GetStoreUrl() = 0;

protected:
    ~IWVSymbolAlertData() = default;
};

// The pages of the strategy store.
class IStrategyStoreURLMgr {
public:
    virtual ~IStrategyStoreURLMgr() = default;

    virtual void SetUrlList(const CString& list) = 0; // "Token:..;Home:..;My:..;strategy:.."
    virtual void SetStoreAddress(const CString& address) = 0;
    virtual void SetEnabled(int isEnabled) = 0;
    virtual CString GetHomeUrl() const = 0;
    virtual CString GetMyUrl() const = 0;
    virtual CString GetHome() const = 0;
    virtual CString GetStrategyUrl() const = 0;
    virtual CString GetLogout() const = 0;
    virtual int GetEnabled() const = 0;
    virtual bool IsReady() const = 0;
    virtual bool SplitUrlList() = 0; // before any address is asked for
    virtual void RequestToken() = 0; // waits for the answer; after a failure the last token stays
    virtual CString GetUserKey() const = 0;
};

// For the frame manager.
class IWVSymbolAlertDataHandle {
public:
    virtual void SetStoreURLMgr(std::shared_ptr<IStrategyStoreURLMgr> store) = 0;
    virtual void ResetDay() = 0;

protected:
    ~IWVSymbolAlertDataHandle() = default;
};

// User-interface thread. Null before Init and after Finit.
// At each connection: takes the day's hits that it lacks, the user's own and what strategies have found.
int InitWVSymbolAlertData(IAlertMgr* alerts, const AlertHits& ofStrategies = {});
void LogoutWVSymbolAlertData();
void FinitWVSymbolAlertData();
IWVSymbolAlertData* GetIWVSymbolAlertData();
IWVSymbolAlertDataHandle* GetIWVSymbolAlertDataHandle();
void AddPushedAlertHit(const AlertHit& hit); // any thread
