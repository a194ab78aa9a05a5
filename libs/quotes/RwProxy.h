#pragma once

#include "libs/market/rwtypes.h"
#include "libs/quotes/DataNotify.h"
#include "platform/base/constants.h"
#include "platform/base/types.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

// The quote service as the whole program calls it, from any thread. Non-zero is success; lists and texts are empty
// where there is nothing. What it opens for a caller is released at the end of its handle.
using RwHandle = std::unique_ptr<void, void (*)(void*)>;

// WM_RW_NOTIFY as it is posted to the manager's window: notifications wait for RwGetNotify.
constexpr WPARAM RwDataWaiting = 0xFFFF;

// For the manager that owns the service
void RwSetNotifyWnd(HWND window);
constexpr int RwMaxPayload = 1024;
// The next notification into an 8-byte aligned buffer; its size, 0 when none waits.
int RwGetNotify(int* kind, void* buffer, int size);
int RwGetNotifyCount(); // how many wait

// Exchanges and symbols
std::vector<RwExch> RwGetExch();
int RwGetTradeID(const char* id, char (&tradeId)[20]); // the id under which it is traded; empty = it isn't
int RwGetWVID(int exchange, const char* foreignCode, char (&id)[20]);
int RwGetTradeSymbolInfo2(const char* id, RwSymbolInfo* info);
std::vector<RwBaseAttr> RwGetBaseAttrs(const char* ids);
RwHandle RwGetSymbol(const char* id);
void RwReleaseSymbol(void* symbol);
std::vector<RwRelation> RwGetSymbolRelation(void* symbol, int kind);
std::vector<RwRelation> RwGetSymbolBenchmark(void* symbol);
std::vector<RwExtAttr> RwGetExtendedAttr(const char* id);
std::vector<RwSpreadRule> RwGetSpreadRule();
int RwGetSymbolInfo(const char* id, RwSymbolInfo* info);
void RwApplyRights(); // after the table of entitlements has changed
std::vector<GroupInfo> RwFindSymbolGroup(const char* id, const char* qualifier2, const char* qualifier3);
std::vector<GroupInfo> RwGetSubGroup(int exchange, const char* group);
std::vector<RwSymbolInfo> RwGetGroupSymbol(int exchange, const char* group);
void RwSymbolInfoToLog();

// Data requests. Job 0: all data are at hand; else RWS_BackProcStatus follows until it is finished.
int RwBackProcAllItems(const char* ids, int* jobId);
int RwBackProcHist(const char* ids, int kind, int span, int* jobId);
void RwBackProcAbort(int jobId);
int RwUpdateData(const char* ids, int, const char*);
unsigned long RwAddQuote(const char* ids, int, int);
int RwRemoveQuote(unsigned long list);
void RwAddMsgDataNotify(int16_t type, const char* text);

// News
std::vector<RwNewsProvider> RwGetNewsProviderInfos();
std::vector<RwNewsCategory> RwGetNewsCategoryInfos();
int RwAddNews(const char* provider);
int RwRemoveNews(const char* provider);
std::vector<RwNewsDate> RwGetNewsSymbolInfos(const char* provider);
RwHandle RwGetNewsSymbol(const char* provider, const char* date);
void RwReleaseNewsSymbol(void* news);
std::vector<RwNewsHeadline> RwGetNewsHeadline(void* news, int first, int count, const char* application);
std::string RwGetNewsDetail(void* news, int sequence, const char* application);
int RwUpdateNews(const char* provider);
RwHandle RwGetStockNewsSymbol(const char* id, int lastDate, int days);
std::vector<RwStockNews> RwGetStockNewsHeadline(void* news, const char* application);
std::string RwGetStockNewsDetail(
    void* news, const char* provider, const char* date, int sequence, const char* application);
void RwClearStockNewsHeadline(void* news);
void RwReleaseStockNewsSymbol(void* news);

// Tables and page data
std::string RwGetInfoData(int table);
// By symbol, kind of page and a parameter. Adding is answered by RWS_HtmlDataChange; 0: there is no such page.
int RwAddHtmlData(const char* key1, const char* key2, const char* key3);
int RwRemoveHtmlData(const char* key1, const char* key2, const char* key3);
void RwClearHtmlData(const char* key1, const char* key2, const char* key3);
std::optional<std::string> RwGetHtmlData(const char* key1, const char* key2, const char* key3, const char* application);

// Clock: yyyymmdd and hhmmss; below 1 and -1 before the first connection.
long RwGetServerDate();
long RwGetServerTime();
using RwTimerEvent = void (*)(long date, long time);
void RwAddTimerEvent(RwTimerEvent event); // once a second, on the service's thread
void RwRemoveTimerEvent(RwTimerEvent event);

// Streams; their callbacks run on the service's thread.
using RwAlertEvent = void (*)(const RwTradeTS* trade);
int RwAddAlertTS(const char* ids);
int RwRemoveAlertTS(const char* ids);
void RwAddAlertTSEvent(RwAlertEvent event);
void RwRemoveAlertTSEvent();
using RwCallBackEvent = void (*)(int16_t kind, const void* message);
void RwAddCallBackDataEvent(int kind, RwCallBackEvent event);
void RwRemoveCallBackDataEvent(int kind, RwCallBackEvent event);
int RwAddCallBackData(int kind, const char* keys);
int RwRemoveCallBackData(int kind, const char* keys);
using RwMsgEvent = void (*)(int kind, const char* bytes, int length);
void RwAddMsgEvent(RwMsgEvent event);
void RwRemoveMsgEvent(RwMsgEvent event);
