#pragma once

#include "news/model/NewsContent.h"
#include "news/model/NewsItem.h"

// One news as it is read, kept, printed and mailed.
struct NewsArticle {
    struct Stock {
        CString id;
        CString title; // "晶圓代工(2330)"
    };

    static NewsArticle Of(const CNewsItem& item, const CString& symbol = {});
    static NewsArticle Of(const RwStockNews& news);

    // The feed's own markup, for a view without scripts.
    CString GetBody() const;
    // A page for other programs: text alone, so that nothing of the feed runs there.
    CString MakePage() const;

    CString title;
    CString content; // as the feed gives it
    std::vector<Stock> stocks; // that it is about
    NewsText state = NewsText::Found; // of its content
};

CString EscapeHtml(CString text);
std::vector<NewsArticle::Stock> NameStocks(const std::vector<CString>& ids); // those that the program knows
