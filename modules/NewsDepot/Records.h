#pragma once

#include "libs/program/QOLog.h"
#include "modules/NewsDepot/NewsDepot.h"

#include <compare>

CQOLog& NewsLog();

// The news server's clock, as far as it is known. By default the local one.
void SetServerClock(int date, int time);
void ResetServerClock();

// A moment of the server's clock; "20260105-093000" as text.
struct ExpireStamp {
    int date = 0;
    int time = 0;

    static ExpireStamp Now();
    static ExpireStamp FromText(const CString& text);
    CString ToText() const { return FormatText("%08d-%06d", date, time); }
    bool IsExpired() const { return *this < Now(); }
    ExpireStamp DaysBefore(int days) const;
    auto operator<=>(const ExpireStamp&) const = default;
};

// One day of a provider, as the server listed it.
struct CNewsList {
    int date = 0;
    int count = 0;
    bool isChanged = false; // its headlines are to be fetched

    bool operator==(const CNewsList&) const = default;
};
using NewsDays = std::vector<CNewsList>;

struct CNewsProvider {
    CString id;
    CString name;
    ExpireStamp expire;
    bool isRequested = false; // somebody wants it fresh
    NewsDays days; // newest first

    bool IsDue() const;
    CNewsList* FindDay(int date);
};

// A category, or a symbol, and its providers.
struct CNewsCategory {
    CString name;
    std::vector<CNewsProvider> providers;

    CNewsProvider* Find(const CString& id);
};

constexpr std::size_t RelatedBytes = 1900; // of the list in files
constexpr std::size_t RelatedWidth = 19; // of one symbol there
// `symbols` is separated by commas; what has no room is left out.
void SetRelated(NewsHeadline& headline, const CString& symbols);

// Names of providers become names of files and tables, those of symbols names of folders.
bool IsPlainProvider(const CString& id);
// False: it can't be one. "*" becomes "_".
bool ValidateSymbol(CString& symbol);

// Without empty pieces.
std::vector<CString> SplitIds(const CString& list);
CString JoinIds(const std::vector<CString>& ids);
