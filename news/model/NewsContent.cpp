/*
 * Finds the text of a headline. The manager's items are looked up there, first under the symbol if
 * one is given and then without it. Other items come from the hub, and when that has nothing and a
 * symbol is given, they are looked up as stock news. Whatever the source, the text passes through
 * MakeReadable.
 */
#include "news/model/NewsContent.h"

#include "libs/program/Script.h"
#include "libs/quotes/RwProxy.h"
#include "news/model/NewsItem.h"
#include "news/model/RSSNewsCage.h"
#include "platform/text/mbcs.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"

namespace {

constexpr std::size_t LongestText = 1 << 20; // bytes; no reader goes further

// A feed's text of any length and encoding.
CString MakeReadable(std::string_view text)
{
    if (text.size() > LongestText) {
        text = text.substr(0, LongestText);
        // A byte below 0 isn't ASCII. Without this, a character cut in half would make the whole
        // text invalid UTF-8 and have it read as Big5.
        while (!text.empty() && static_cast<signed char>(text.back()) < 0) // part of a character, maybe
            text.remove_suffix(1);
    }
    return IsValidUtf8(text) ? CString(text) : FromBig5(text);
}

NewsContent GetManagerText(const CString& symbol, const CString& provider, const CString& dateText, int number)
{
    int date = std::atoi(dateText);
    // Without a provider, a date and a number above 0 the manager isn't asked, and the empty
    // result has the state Found.
    auto* news = provider.IsEmpty() || date <= 0 || number <= 0 ? nullptr : GetRssNewsMgr();
    if (!news || !news->IsInProviderIDs(provider))
        return {};
    CString text;
    auto state = symbol.IsEmpty() ? news->GetNewsContent(provider, date, number, text)
                                  : news->GetSymbolNewsContent(provider, symbol, date, number, text);
    return { MakeReadable(InUsersScript(text)), state };
}

}

NewsContent GetNewsContent(const CNewsItem& item, const CString& symbol)
{
    auto& record = item.record;
    if (item.isFromManager) {
        auto content
            = symbol.IsEmpty() ? NewsContent() : GetManagerText(symbol, record.ProviderID, record.Date, record.Seqno);
        return content.text.IsEmpty() ? GetManagerText({}, record.ProviderID, record.Date, record.Seqno) : content;
    }
    auto text = GetSymbolHub() ? MakeReadable(GetSymbolHub()->GetNewsDetail(record)) : CString();
    if (!text.IsEmpty() || symbol.IsEmpty())
        return { text };
    // Of a day that the service has by stock alone.
    RwStockNews news {};
    CopyFixed(news.symbol, symbol);
    CopyFixed(news.provider, record.ProviderID);
    CopyFixed(news.date, record.Date);
    news.seq = record.Seqno;
    return GetNewsContent(news);
}

NewsContent GetNewsContent(const RwStockNews& news)
{
    auto content = GetManagerText(news.symbol, news.provider, news.date, news.seq);
    if (!content.text.IsEmpty())
        return content;
    // Reached only when the manager gave no text; its state is kept beside what the service gives.
    if (auto symbol = RwGetStockNewsSymbol(news.symbol, std::atoi(news.date), 1))
        content.text
            = MakeReadable(RwGetStockNewsDetail(symbol.get(), news.provider, news.date, news.seq, GetApplicationId()));
    return content;
}
