#pragma once

#include "modules/NewsDepot/DBCache.h"
#include "modules/NewsDepot/Replies.h"

#include <map>
#include <mutex>
#include <set>

// What is known of categories, or of symbols, and their providers: the days with their numbers of headlines, and when
// to ask again. Mirrored in an index file that several programs share. An empty symbol means the provider in whatever
// category. Any thread may call; no lock is held while files are read or written.
class CNewsCache {
public:
    void SetFolder(const CString& folder)
    {
        std::lock_guard guard(m_lock);
        m_folder = folder;
    }
    void LoadInfoFile();
    void SaveInfoFile();
    // At the end of a round that changed something, but once in a few minutes at most: it may have many entries.
    void SaveInfoFileInTurn();

    std::vector<CString> GetExpiredProviders(const CString& symbol = {});
    void ClearRequestMark(const CString& symbol, const CString& provider);
    // All that is kept fresh is fetched again; until then the old stays.
    void Update(const CString& symbol = {});

    // False: the provider is unknown. `droppedDate`: a day that ceased to be, or 0.
    bool InsertDates(
        const CString& expires, const CString& symbol, const CString& provider, const NewsDays& days, int& droppedDate);
    // Their headlines are to be fetched; the marks are cleared.
    NewsDays GetChangedDays(const CString& symbol, const CString& provider);
    void SetChanged(const CString& symbol, const CString& provider, int date);
    // Whole days.
    bool InsertHeadlines(const CString& symbol, const CString& provider, const NewsHeadlines& headlines);
    bool InsertContent(const CString& symbol, const CString& provider, int date, int number, const CString& text);
    // The text may have been corrected: it was fetched by an earlier run, or before the last change of its day.
    bool IsContentOld(const CString& symbol, const CString& provider, int date, int number);

    // Of one day, or of all with the date 0.
    int GetHeadLineCount(const CString& provider, int date);
    bool GetHeadLines(const CString& symbol, const CString& provider, int date, const HeadlineFilter& filter,
        NewsHeadlines& headlines);
    // Of so many days up to that one.
    bool GetHeadLine_Dates(
        const CString& symbol, const CString& provider, int lastDate, int dayCount, NewsHeadlines& headlines);
    // False: its text must be fetched.
    bool GetNewsContent(const CString& symbol, const CString& provider, int date, int number, CString& text);

protected:
    struct Format {
        const char* file;
        const char* element;
        const char* name; // attribute
        bool keepsOthers; // what only another program's index has is taken over
        bool forgets; // what nobody has asked for in the last days
    };
    struct Info {
        ExpireStamp expire;
        std::vector<CNewsCategory> categories;
    };

    explicit CNewsCache(const Format& format)
        : m_format(format)
    {
    }
    CNewsCategory* FindCategory(const CString& name);
    CNewsProvider* Find(const CString& symbol, const CString& provider);

    std::mutex m_lock;
    Info m_info;

private:
    CString GetFolder();
    DBCache Open(const CString& symbol, const CString& provider);
    bool Check(StoreResult result, const CString& symbol, const CString& provider);
    bool Select(const CString& symbol, const CString& provider, const std::vector<int>& dates,
        const HeadlineFilter& filter, NewsHeadlines& headlines);
    std::optional<Info> ReadInfoFile(const CString& path) const;
    void TakeOver(const Info& others);
    std::vector<CString> TakeForgotten();

    const Format m_format;
    CString m_folder; // with a separator at its end
    std::map<std::tuple<CString, CString, int>, std::set<int>> m_newTexts; // by symbol, provider, date
    bool m_isChanged = false; // since the index was saved
    std::int64_t m_savedAt = 0;
};

class CCategoryNewsDBCache : public CNewsCache {
public:
    CCategoryNewsDBCache()
        : CNewsCache({ "RSSNewsCategoryInfo.xml", "Category", "Name", false, false })
    {
    }

    bool IsExpired();
    // Providers that stay keep their days.
    void SetCategories(const CategoryReply& reply);
    int GetCategoryCount();
    CNewsCategoryInfo GetCategory(int index);
    void SetRequestMark(const CString& provider);
};

class CSymbolNewsDBCache : public CNewsCache {
public:
    CSymbolNewsDBCache()
        : CNewsCache({ "RSSNewsSymbolInfo.xml", "Symbol", "ID", true, true })
    {
    }

    // Kept fresh from now on.
    void AddSymbolProvider(const CString& symbol, const CString& provider);
    void SetProviderExpire(const CString& expires, const CString& symbol, const CString& provider);
    std::vector<CString> GetSymbols();
};
