#pragma once

#include "libs/market/rwtypes.h"
#include "platform/text/string.h"

#include <memory>
#include <utility>
#include <vector>

// The news service: fetches the headlines and texts of news providers from the news server and keeps them on the disk.

using NewsHeadline = RwNewsHeadline;
using NewsHeadlines = std::vector<std::shared_ptr<NewsHeadline>>;

struct CNewsCategoryInfo {
    CString name;
    std::vector<std::pair<CString, CString>> providers; // id, name

    bool operator==(const CNewsCategoryInfo&) const = default;
};

// What the service tells, on threads of its own. A receiver may ask the service, but must not wait for a thread that
// adds or removes receivers. One that throws is told nothing more.
class IWVRSSNewsSvcEvent {
public:
    virtual void OnCategoryChange() = 0;
    virtual void OnProviderHeadLineChange_Date(const CString& provider, int date) = 0;
    virtual void OnNewsContentChange(const CString& provider, int date, int number) = 0;
    virtual void OnSymbolNewsHeadLineChange_Date(const CString& provider, const CString& symbol, int date) = 0;
    virtual void OnSymbolNewsContentChange(const CString& provider, const CString& symbol, int date, int number) = 0;
    virtual void OnGetTotalHeadLineReq(const CString& provider, int request) = 0;

protected:
    ~IWVRSSNewsSvcEvent() = default;
};

enum class NewsText {
    Found, // empty: the server has none
    Failed,
    Requested, // an event follows when it has come, or can't be had
};

// Dates are yyyymmdd, times hhmmss; `number` is a headline's within its provider and day. Lists of providers are
// separated by commas. Headlines are added to those that the list holds; false: the provider is unknown, or the store
// failed.
class IWVRSSNewsSvc {
public:
    virtual void AddEvent(IWVRSSNewsSvcEvent* receiver) = 0;
    virtual void RemoveEvent(IWVRSSNewsSvcEvent* receiver) = 0; // after it no call runs any more

    virtual void SetConnectInfo(const CString& server, const CString& user, const CString& cookie) = 0;
    virtual bool Start() = 0;
    virtual void Stop() = 0; // nothing is refreshed any more; requests still are served

    virtual int GetCategoryCount() = 0;
    virtual CNewsCategoryInfo GetCategory(int index) = 0; // without a name when there is none

    // Keeps the providers fresh from now on, or no longer.
    virtual void RequestProvider(const CString& providers) = 0;
    virtual void ResetProviders(const CString& providers) = 0;
    virtual int GetProviderTotal(const CString& provider) = 0;
    virtual int GetProviderCount(const CString& provider, int date) = 0;
    virtual bool GetTotalHeadLine(const CString& provider, NewsHeadlines& headlines) = 0;
    // Answered by OnGetTotalHeadLineReq; the receiver then asks GetTotalHeadLine on that thread.
    virtual void GetTotalHeadLine_async(const CString& provider, int request) = 0;
    virtual void GetTotalHeadLine_cancel(int request) = 0;
    virtual bool GetHeadLine_Date(const CString& provider, int date, NewsHeadlines& headlines) = 0;
    virtual bool GetHeadLine_DateTime(const CString& provider, int date, int time, NewsHeadlines& headlines) = 0;
    virtual bool GetHeadLine_DateSeq(const CString& provider, int date, int number, NewsHeadlines& headlines) = 0;
    virtual NewsText GetNewsContent(const CString& provider, int date, int number, CString& text) = 0;

    // The same for the news of one symbol. False: a symbol that can't be.
    virtual bool RefSymbol(const CString& symbol, const CString& providers) = 0;
    virtual bool RefSymbolEx(const CString& symbol, const CString& providers) = 0; // ends RefSymbol
    virtual bool GetSymbolNewsTotalHeadLine(const CString& provider, const CString& symbol, NewsHeadlines& headlines)
        = 0;
    virtual bool GetSymbolNewsHeadLine_Date(
        const CString& provider, const CString& symbol, int date, NewsHeadlines& headlines)
        = 0;
    // So many days up to that date; 0 and 0: the last 30.
    virtual bool GetSymbolNewsHeadLine_Dates(
        const CString& provider, const CString& symbol, int date, int days, NewsHeadlines& headlines)
        = 0;
    virtual bool GetSymbolNewsHeadLine_DateTime(
        const CString& provider, const CString& symbol, int date, int time, NewsHeadlines& headlines)
        = 0;
    virtual bool GetSymbolNewsHeadLine_DateSeq(
        const CString& provider, const CString& symbol, int date, int number, NewsHeadlines& headlines)
        = 0;
    virtual bool GetSymbolNewsHeadLine_DateSETime(
        const CString& provider, const CString& symbol, int date, int first, int last, NewsHeadlines& headlines)
        = 0;
    virtual bool GetSymbolNewsHeadLine_DateSESeq(
        const CString& provider, const CString& symbol, int date, int first, int last, NewsHeadlines& headlines)
        = 0;
    virtual NewsText GetSymbolNewsContent(
        const CString& provider, const CString& symbol, int date, int number, CString& text)
        = 0;

protected:
    ~IWVRSSNewsSvc() = default;
};

// The one service of the process, made at the first call. Headlines lie beside the configuration folder, below
// "SvrData". Later calls change the language and the folder.
IWVRSSNewsSvc* RwGetWVRSSNewsSvc(const CString& type, const CString& language, const CString& configFolder);
void RwReleaseWVRSSNewsSvc(IWVRSSNewsSvc** service);
// -1 and -1 ask the server.
void RwRSSNewsSvcSetServerTime(int date, int time);
// Fetch everything again that is kept fresh.
void RwRSSNewsSvc_UpdateProviderCache();
void RwRSSNewsSvc_UpdateSymbolCache(const CString& symbol);
