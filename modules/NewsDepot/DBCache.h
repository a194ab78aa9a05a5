#pragma once

#include "modules/NewsDepot/Records.h"

#include <span>

enum class StoreResult {
    Done,
    Failed, // said in the log; the file is as before
    Lost, // it was damaged and has been put aside
};

struct HeadlineFilter {
    const char* column = nullptr; // "Time" or "Seqno"; null: all
    int first = 0;
    int last = 0;
};

// The headlines and texts of one provider: an SQLite file with a table for each day, read and written by several
// programs at once. Each operation is one transaction. Any thread may call.
class DBCache {
public:
    explicit DBCache(const CString& baseName);

    // The day then has exactly these headlines; texts of those that stay are kept.
    StoreResult ReplaceDay(const CString& provider, int date, std::span<const std::shared_ptr<NewsHeadline>> headlines);
    StoreResult DropDays(const CString& provider, std::span<const int> dates);
    StoreResult InsertContent(const CString& provider, int date, int number, const CString& text);

    // Missing days and files are empty.
    StoreResult SelectHeadlines(const CString& provider, std::span<const int> dates, const HeadlineFilter& filter,
        NewsHeadlines& headlines) const;
    // `isMissing`: the headline is there, its text isn't yet.
    StoreResult SelectContent(const CString& provider, int date, int number, CString& text, bool& isMissing) const;

private:
    template <class Work> StoreResult Run(const char* operation, bool writes, Work work) const;

    CString m_path;
};

// How the files hold bytes in texts: no zeros, no quotes.
std::string EncodeBinary(std::string_view bytes);
bool DecodeBinary(std::string_view text, std::string& bytes); // false: damaged
