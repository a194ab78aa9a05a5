/*
 * Declares the handler that turns an HTTP request into a reply, with items from a news source and
 * the time from the ledger.
 */
#pragma once

#include "demo/broker/Core.h"
#include "demo/broker/HttpServer.h"
#include "demo/broker/Text.h"
#include "demo/broker/Xml.h"

namespace broker {

// The pages of the news host.
class News {
public:
    // If the options bring no source, the ledger must exist by now, since its time becomes the
    // start of the made-up news. The Core is kept by reference and has to outlive this object.
    explicit News(Core& core)
        : m_core(core)
        , m_source(core.options.news)
    {
        if (!m_source)
            m_source = MakeMadeUpNews(core.options.seed, core.options.prices, core.ledger->Now());
    }
    HttpReply Answer(const HttpRequest& request);

private:
    std::vector<NewsItem> ItemsOf(const std::string& provider, const std::string& date);
    void WriteDays(
        const std::string& provider, const std::string& last, int days, const std::string& symbol, XmlWriter& xml);
    void WriteCategories(XmlWriter& xml);
    void WriteHeadlines(const std::vector<NewsItem>& items, XmlWriter& xml);
    void WriteLies(const std::string& provider, const std::string& date, XmlWriter& xml);

    Core& m_core;
    std::shared_ptr<NewsSource> m_source;
};

}
