#pragma once

#include "libs/broker/GxObj.h"
#include "libs/program/TaskQueue.h"
#include "services/MgrObj.h"

#include <map>
#include <shared_mutex>

constexpr UINT WM_TRADEMSG2 = WM_USER + 0x8c;

// The report texts of one channel and account. Lines belong to the user-interface thread, `latest` to the worker.
struct CMsgSymbol {
    int code = 0;
    int serviceIndex = 0; // in CMgrGx2
    CString id; // channel
    CString key; // account
    CString latest;
    CStringArray lines; // the newest
    int droppedCount = 0; // lines before them
    int firstNew = 0;
    int newCount = 0;
    CUIntArray replaced; // lines whose text changed, counted with the dropped ones
    int refs = 0;
    int subscription = 0;
};

class ITradeDataUpdateEvent {
public:
    // On a worker. Converts, queues and posts; never registers from inside.
    virtual void OnTradeDataUpdate(int kind, CMsgSymbol* symbol) = 0;

protected:
    ~ITradeDataUpdateEvent() = default;
};

struct TradeMsgChannel {
    CString name;
    CString address;
    CString address2; // of modes 1 and 2
    int port = 0;
    int mode = 0;
    int connected = 0;
};

// Order and fill reports of the brokers.
class CMgrMsg : public CMgrObj {
public:
    CMgrMsg();
    ~CMgrMsg() override;

    int InitPos(CWnd* parent) override;
    int TermPre() override;
    int TermPos() override;

    // Counted. Who comes later gets all lines once more, marked new and replaced: receivers drop what they know.
    int AddRef(const CString& id, const CString& key);
    int RemoveRef(const CString& id, const CString& key);
    int Refresh(const CString& id, const CString& key);
    bool Clear(const CString& id, const CString& key);
    void BeginDay(); // receivers take the lines anew, and pass over those of a former day

    void AddDataUpdateListener(ITradeDataUpdateEvent* listener);
    void RemoveDataUpdateListener(ITradeDataUpdateEvent* listener);

    std::map<CString, TradeMsgChannel>& GetChannels() { return m_channels; }
    void OpenChannel(const CString& tsid, const TradeMsgChannel& channel);
    void CloseChannel(const CString& tsid);
    // 1144: a further receiver of WM_TRADEMSG; 1164: the one of WM_TRADEMSG2.
    void AddNotifyWnd(int message, HWND window);

protected:
    // What has come for a subscription.
    virtual std::vector<CString> ReadTexts(int subscription) { return GxMsgRead(subscription); }

private:
    LRESULT OnNotify(WPARAM kind, LPARAM lParam);
    LRESULT OnNotify2(WPARAM kind, LPARAM lParam);
    CMsgSymbol* Find(const CString& id, const CString& key);
    void ReadLines(CMsgSymbol& symbol);
    void TellChannelStates();
    void Deliver(int kind, LPARAM payload);
    void DeliverAll(CMsgSymbol& symbol);
    void TellListeners(CMsgSymbol* symbol, const CString& text);

    std::map<std::pair<CString, CString>, std::unique_ptr<CMsgSymbol>>
        m_symbols; // freed at the end: shown orders point to them
    std::map<CString, TradeMsgChannel> m_channels;
    std::vector<HWND> m_notifyWnds;
    HWND m_notifyWnd2 = nullptr;
    std::shared_mutex m_listenerLock;
    std::vector<ITradeDataUpdateEvent*> m_listeners;
    CTaskQueue m_worker { "TradeReport" };

    DECLARE_MESSAGE_MAP()
};

bool ClearMsgSymbolData(const CString& id, const CString& key);
