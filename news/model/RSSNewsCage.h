#pragma once

#include "modules/qoRSS/RssNewsMgr.h"
#include "news/model/NewsItem.h"

#include <mutex>
#include <optional>

// Posted to the window of a cage.
constexpr UINT WM_NEWS_HEADLINES = WM_USER + 0x255; // they have changed: query again
// A text has come. The window deletes both keys: wParam StockNewsKey* or 0, lParam NewsKey*.
constexpr UINT WM_NEWS_TEXT = WM_USER + 0x256;

// The headlines that the news manager gives one window. The manager calls on threads of its own.
class CRSSNewsCage final : public IRSSNewsObjEvent, public std::enable_shared_from_this<CRSSNewsCage> {
public:
    explicit CRSSNewsCage(HWND owner)
        : m_owner(owner)
    {
    }

    // For the user's choice of providers, or for one symbol; ends what was there before.
    void Subscribe(const CString& symbol = {});
    void Unsubscribe(); // and forgets all headlines
    void RequestRefresh(); // forgets them, and has them sent again

    HeadlineStore CopyHeadlines() const;

    void OnProviderNewsChange(const CString& providers, int date) override;
    void OnSymbolNewsChange(const CString& providers, const CString& symbol, int date) override;
    void OnProviderContentReady(const CString& provider, int date, int number, const CString& text) override;
    void OnSymbolContentReady(
        const CString& provider, const CString& symbol, int date, int number, const CString& text) override;
    void OnNewsClear(const CString& provider) override;
    void OnTotalHeadline(const NewsHeadlines& headlines) override { Merge({}, headlines); }
    void OnCategoryUpdate() override { }

private:
    // All that these providers have, of one day or with the date 0 of all days: their others go.
    void Merge(const CString& symbol, const NewsHeadlines& headlines, const CString& providers = {}, int date = 0);
    void PostText(std::unique_ptr<StockNewsKey> symbolKey, const CString& provider, int date, int number);

    HWND m_owner;
    mutable std::mutex m_lock; // guards what follows
    std::optional<CString> m_subscribed; // symbol; empty: the chosen providers
    HeadlineStore m_store;
};

// What a window does with WM_NEWS_TEXT: tells all windows that show news, and deletes the keys.
void AnnounceNewsText(WPARAM symbolKey, LPARAM key);

// The news manager; null when the program has none.
CRssNewsMgr* GetRssNewsMgr();
