#pragma once

#include "modules/NewsDepot/NewsDepot.h"
#include "modules/NewsDepot/Worker.h"

#include <atomic>
#include <map>
#include <set>

class CWnd;

// A window that shows news. Calls come on threads of the news service, without locks; the manager may be asked
// meanwhile.
class IRSSNewsObjEvent {
public:
    virtual ~IRSSNewsObjEvent() = default;

    // One provider, or several separated by commas; the date 0 means all days. What they no longer have goes.
    virtual void OnProviderNewsChange(const CString& providers, int date) = 0;
    virtual void OnSymbolNewsChange(const CString& providers, const CString& symbol, int date) = 0;
    // An empty text: it can't be had now, or there is none.
    virtual void OnProviderContentReady(const CString& provider, int date, int number, const CString& text) = 0;
    virtual void OnSymbolContentReady(
        const CString& provider, const CString& symbol, int date, int number, const CString& text)
        = 0;
    virtual void OnNewsClear(const CString& provider) = 0; // empty: everything
    virtual void OnTotalHeadline(const NewsHeadlines& headlines) = 0; // all of the chosen providers
    virtual void OnCategoryUpdate() = 0;
};
using NewsObserver = std::shared_ptr<IRSSNewsObjEvent>;

struct NewsLogin {
    CString applicationId;
    CString language; // "TW" or "CN"
    CString programFolder;
    CString user;
    CString cookie;
    CString server;
    bool isAuthorized = true; // else nothing is chosen
    CString userFolder;
};

// The program's way to the news service: the user's choice of providers, and who is told when their news change.
// Changes of headlines are collected and told once a second. Any thread may call; Init and Finit come from one.
// Windows stay registered while the service is gone, and are told of the news again when it is back.
class CRssNewsMgr final : private IWVRSSNewsSvcEvent {
public:
    CRssNewsMgr() = default;
    ~CRssNewsMgr();

    bool Init(const NewsLogin& login);
    void Finit();

    // For the chosen providers, or for one symbol. False: it is registered already, or the symbol can't be.
    bool AddNotify(const NewsObserver& observer, const CString& symbol = {});
    void RemoveNotify(const NewsObserver& observer);
    // Fetches all anew, once until new headlines have come; the window is told what there is meanwhile.
    void UIRefresh(const NewsObserver& observer);

    CString GetProviderIDs() const;
    bool IsInProviderIDs(const CString& providers) const; // all of them
    void RefreshProviderIDs(const CString& providers);
    bool FindSettingXML() const;
    // False: cancelled. The new choice is in `providers`; RefreshProviderIDs applies it.
    bool ShowRSSNewsSettingDlg(CWnd* parent, const CString& userFolder, CString& providers);

    // The category that lists the provider; empty when none does.
    CString GetNewsProviderName(const CString& provider) const;
    // Of one day, or of all with the date 0.
    bool PullProviderNewsHeadline_Date(const CString& providers, int date, NewsHeadlines& headlines);
    // Of the chosen providers when none is given.
    bool PullSymbolNewsHeadline_Date(
        const CString& providers, const CString& symbol, int date, NewsHeadlines& headlines);
    NewsText GetNewsContent(const CString& provider, int date, int number, CString& text);
    NewsText GetSymbolNewsContent(const CString& provider, const CString& symbol, int date, int number, CString& text);
    bool SetServerTime(int date, int time); // -1 and -1: ask the server

private:
    struct Booking {
        NewsObserver observer;
        CString symbol; // empty: the chosen providers
    };
    struct Task {
        NewsObserver observer;
        std::set<CString> pending;
        NewsHeadlines headlines;
    };
    struct Change {
        CString provider;
        CString symbol;
        int date;
        auto operator<=>(const Change&) const = default;
    };

    void OnCategoryChange() override;
    void OnProviderHeadLineChange_Date(const CString& provider, int date) override;
    void OnNewsContentChange(const CString& provider, int date, int number) override;
    void OnSymbolNewsHeadLineChange_Date(const CString& provider, const CString& symbol, int date) override;
    void OnSymbolNewsContentChange(const CString& provider, const CString& symbol, int date, int number) override;
    void OnGetTotalHeadLineReq(const CString& provider, int request) override;

    void LoadSelection(const NewsLogin& login);
    std::vector<CNewsCategoryInfo> GetCategories() const;
    void AddChange(const Change& change);
    void TellChanges();
    void StartTotal(const NewsObserver& observer);
    bool Request(const Booking& booking);
    void TellStored(const Booking& booking);
    std::vector<NewsObserver> ObserversOf(const CString& symbol) const;
    std::vector<Booking> GetBookings() const;
    template <class Call> void Tell(const NewsObserver& observer, Call call);
    template <class Call> void Tell(const std::vector<NewsObserver>& observers, Call call);

    std::atomic<IWVRSSNewsSvc*> m_service = nullptr;

    mutable std::mutex m_lock; // guards these; never held while somebody is called
    CString m_providers;
    bool m_hasDefaultChoice = false; // the user hasn't chosen yet
    std::vector<Booking> m_bookings;
    std::vector<CNewsCategoryInfo> m_categories;
    std::map<int, Task> m_tasks;
    int m_lastTask = 0;
    std::set<Change> m_changes;
    std::set<CString> m_refreshing; // symbols; empty: the chosen providers

    std::unique_ptr<NewsWorker> m_notifier;
};
