#pragma once

#include "tests/broker/Core.h"
#include "tests/broker/HttpServer.h"
#include "tests/broker/Text.h"
#include "tests/broker/Xml.h"

namespace broker {

// The pages of the news host: made-up headlines about the market's instruments, thirty days of them and a new one every
// minute while the server runs.
class News {
public:
    explicit News(Core& core)
        : m_core(core)
        , m_start(core.ledger->Now())
    {
    }
    HttpReply Answer(const HttpRequest& request);

private:
    struct Item {
        std::string provider;
        std::string date;
        std::string time;
        int number; // unique per provider and day
        std::string headline;
        std::vector<std::string> symbols;
        std::string text;
    };

    std::vector<Item> ItemsOf(const std::string& provider, const std::string& date);
    Item Make(const std::string& provider, const std::string& date, int second, int number);
    void WriteDays(const std::string& provider, const std::string& last, int days, const std::string& symbol, XmlWriter& xml);
    void WriteCategories(XmlWriter& xml);
    void WriteHeadlines(const std::vector<Item>& items, XmlWriter& xml);
    void WriteLies(const std::string& provider, const std::string& date, XmlWriter& xml);

    Core& m_core;
    Time m_start;
};

}
