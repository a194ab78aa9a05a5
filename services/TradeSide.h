#pragma once

#include "libs/RwProxy/DataNotify.h"
#include "platform/afx.h"

// The trade libraries as the services call them. This is the answer of a program without them: no trade service, no
// deal manager. They take the place of this header.

class CDealMgr {
public:
    static inline int bDelayQuery = 0; // 1 while a trade login runs: views start no query

    CString GetActServiceTSID() const { return {}; }
    int SetActService(const char*) { return 0; }
    int UpdateAccount(const char*, int) { return 0; }
    int LoadGroupAccount(int, const char*) { return 0; }
    int LoadSetting(const char*) { return 0; }
    int SetTradeConnState(const char*, int) { return 0; }
    int IsTradeSimType(int) const { return 0; }
    int GetHtmlTextMessage(const char*, int, const char*, CString*, CString*, int*, int*) const { return 0; }
    int TradeConnState(const char*) const { return 0; }
};
inline CDealMgr* DealMgr()
{
    return nullptr;
}
inline CWnd* StockMgr()
{
    return nullptr;
} // the trade side's quotes

inline int GxInitData(const char*)
{
    return 1;
}
inline void GxFiniData() { }
inline void GxSetServerTime(long, long) { }

inline int GxPGetTSCount()
{
    return 0;
}
struct GxTSInfo {
    char id[32];
    char name[256];
};
inline int GxPGetTSInfo(int, GxTSInfo*)
{
    return 0;
}

// The broker's report channel: a number for the subscription, 0 when there is none.
inline int GxMsgSubscribe(const char*, const char*)
{
    return 0;
}
inline void GxMsgUnsubscribe(int) { }
// New lines of a subscription: first and count of the new ones, positions of the replaced ones, the newest text.
inline int GxMsgRead(int, CStringArray&, int&, int&, CUIntArray&, CString&)
{
    return 0;
}

inline void SendToTradeStockMgr(UINT message, WPARAM wParam, const void* payload)
{
    if (auto* quotes = StockMgr(); quotes && IsWindow(quotes->m_hWnd))
        quotes->SendMessage(message, wParam, reinterpret_cast<LPARAM>(payload));
}

inline void SendToTradeStockMgr(const DataNotify& notify)
{
    SendToTradeStockMgr(WM_RW_NOTIFY, notify.GetWParam(), reinterpret_cast<const void*>(notify.GetLParam()));
}
