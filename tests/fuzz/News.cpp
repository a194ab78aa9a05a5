/*
 * Runs the readers of news text on arbitrary bytes and mostly asks no more than that they return;
 * just the binary encoding has a result that can be checked. The first byte, modulo four, picks
 * the reader and the rest is its text, so a 6 leads to ReadStored.
 */
#include "libs/web/HtmlText.h"
#include "modules/NewsDepot/DBCache.h"
#include "modules/NewsDepot/Replies.h"
#include "news/text/NewsArticle.h"
#include "services/push/PushMsgData.h"
#include "services/ServiceHost.h"

// Replies of the news server, texts of feeds and pushed messages. The first byte chooses the reader.

namespace {

void ReadReply(std::string_view page)
{
    ParseGroups(page);
    if (auto days = ParseProviderDates(page))
        FindLatestDate(*days);
    ParseSymbolProviderDates(page);
    ParseProviderHeadlines(page, "RCNEWS", 20260105);
    ParseSymbolHeadlines(page, "2330.TW");
    ParseContent(page);
    // The clock is set only from a time that was parsed, so the zeros never reach it.
    int date = 0, time = 0;
    if (ParseServerTime(page, date, time))
        SetServerClock(date, time);
}

void ReadText(std::string_view text)
{
    auto html = DecodeHtml(text);
    TextOfHtml(html);
    TextOfTag(html, "title");
    LinksOfHtml(html);
    NewsArticle article { "title", html, {} };
    article.GetBody();
    article.MakePage();
}

void ReadStored(std::string_view text)
{
    // The first decoding takes the text as if it were encoded already. Its result lands in the
    // same string, so the second decoding must replace it and not append.
    std::string bytes;
    DecodeBinary(text, bytes);
    if (!DecodeBinary(EncodeBinary(text), bytes) || bytes != text)
        abort();
}

void ReadPushed(std::string_view text)
{
    ReadPushMsg(CString(text));
    ReadAlertTriggerRecord(std::string(text));
    ReadSystemMessage(CString(text));
}

}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    constexpr std::array Readers { ReadReply, ReadText, ReadStored, ReadPushed };
    if (size == 0)
        return -1;
    Readers[data[0] % Readers.size()]({ reinterpret_cast<const char*>(data) + 1, size - 1 });
    return 0;
}
