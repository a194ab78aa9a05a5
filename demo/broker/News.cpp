/*
 * Answers the requests to the news host as XML. Answer picks the page by the last part of the
 * path, collects its elements in one XmlWriter and wraps them in a Result that says when it
 * expires. The writers' items come from the news source through ItemsOf, anew for each request;
 * this class keeps none of them.
 */
#include "demo/broker/News.h"

#include <algorithm>

namespace broker {

namespace {

constexpr const char* Disclaimer
    = "\r\n\r\n本則新聞由示範伺服器產生，內容純屬虛構，與任何真實公司無關，亦不構成投資建議。\r\n";

// Every other news of a company leads to the company's page, as some feeds do; the rest are plain lines.
std::string MakeDetail(const std::string& text, const NewsItem& item, const HttpRequest& request)
{
    // Item 4 gets a link, item 3 is a plain line; without a symbol there is nothing to link to.
    // The last symbol is taken, so a headline about two companies leads to the second one.
    if (item.symbols.empty() || item.number % 2)
        return text + Disclaimer;
    return "<p>" + text + "<p>" + Disclaimer + "<p><a href=\"http://" + request.Header("host")
        + "/zoltweb/qov3.aspx?b=" + UrlEncode(item.symbols.back()) + "\">原文連結</a>";
}

std::string Expiry(Time time)
{
    return time.DateText() + "-" + time.ClockText();
}

}

std::vector<NewsItem> News::ItemsOf(const std::string& provider, const std::string& date)
{
    // The ledger's clock counts, not the system's, so the news follows when the books jump to
    // another time.
    return m_source->Items(provider, date, m_core.ledger->Now());
}

void News::WriteCategories(XmlWriter& xml)
{
    xml.Open("Data");
    std::string category;
    // A group is opened when the category changes, so the providers of one category must come
    // together, or it would get a second group. While category is empty no group is open, which is
    // why the last Close depends on it.
    for (auto& provider : m_source->Providers()) {
        if (category != provider.category) {
            if (!category.empty())
                xml.Close();
            xml.Open("Group", { { "V1", provider.category } });
            category = provider.category;
        }
        xml.Element("Item", { { "V1", provider.id }, { "V2", provider.name } });
    }
    if (!category.empty())
        xml.Close();
    xml.Close();
}

void News::WriteDays(
    const std::string& provider, const std::string& last, int days, const std::string& symbol, XmlWriter& xml)
{
    xml.Open("Data", { { "Provider", provider } });
    Time day = Time::FromText(last);
    // Goes back from the last day: 30 days are that day and the 29 before it. Days without a
    // matching item are left out instead of getting a zero.
    for (int i = 0; i < days; ++i) {
        std::string date = (day + -i * DayMs).DateText();
        auto items = ItemsOf(provider, date);
        auto count = std::count_if(items.begin(), items.end(), [&](auto& item) {
            return symbol.empty() || std::find(item.symbols.begin(), item.symbols.end(), symbol) != item.symbols.end();
        });
        if (count)
            xml.Element("Item", { { "Date", date }, { "Count", int(count) } });
    }
    xml.Close();
}

void News::WriteHeadlines(const std::vector<NewsItem>& items, XmlWriter& xml)
{
    xml.Open("Data");
    for (auto& item : items) {
        xml.Open("News",
            { { "Date", item.date }, { "Provider", item.provider }, { "SeqNo", item.number }, { "Time", item.time },
                { "Related", Join(item.symbols, ',') } });
        xml.Open("Headline");
        xml.AddData(item.headline);
        xml.Close();
        xml.Close();
    }
    xml.Close();
}

// What no honest server sends: fields that don't fit their places.
void News::WriteLies(const std::string& provider, const std::string& date, XmlWriter& xml)
{
    // 500 symbols of seven characters and the commas between them make 3999 characters in each
    // Related.
    std::vector<std::string> symbols(500, "2330.TW");
    xml.Open("Data", { { "Provider", provider + "TOOLONG" } });
    xml.Element("Item", { { "Date", "99999999999999999999" }, { "Count", "-5" } });
    xml.Element("Item", { { "Date", date }, { "Count", "4294967295" } });
    for (const char* number : { "70000", "-1", "x", "" }) {
        xml.Open("News",
            { { "Date", date }, { "Provider", "" }, { "SeqNo", number }, { "Time", "999999999" },
                { "Related", Join(symbols, ',') } });
        xml.TextElement("Headline", std::string(5000, 'x'));
        xml.Element("Headline");
        xml.Close();
    }
    xml.Open("Group", { { "V1", std::string(3000, 'g') } });
    xml.Element("Item", { { "V1", "LONGERTHANSIX" }, { "V2", std::string(3000, 'n') } });
    xml.Close();
    xml.Close();
}

HttpReply News::Answer(const HttpRequest& request)
{
    Form query(request.query);
    // Without a slash rfind gives npos, and adding 1 makes that 0, so the whole path is the name.
    // The names below have to be in lower case.
    std::string page = Lower(request.path.substr(request.path.rfind('/') + 1));
    Time now = m_core.ledger->Now();
    std::string date = query.Get("a").empty() ? now.DateText() : query.Get("a");
    auto providers = Split(query.Get("pid"), ',');
    const std::string& symbol = query.Get("sid");
    int expirySeconds = 60;
    XmlWriter xml;
    // Comes before the page names, so a lie can take the place of any page, even an unknown one.
    if (m_core.TakeLie(request.path)) {
        WriteLies(query.Get("pid"), date, xml);
    } else if (page == "getextradata.rwxml") {
        expirySeconds = 3600;
        WriteCategories(xml);
    } else if (page == "getrssnewslist.rwxml") {
        for (auto& provider : providers)
            WriteDays(provider, now.DateText(), KeptDays, "", xml);
    } else if (page == "getrssnewsheadline.rwxml") {
        WriteHeadlines(ItemsOf(query.Get("pid"), date), xml);
    } else if (page == "getrssnewsdetail.rwxml") {
        xml.Open("News");
        for (auto& item : ItemsOf(query.Get("PID"), date)) {
            // Compared as text: 03 doesn't find item 3. An unknown number leaves the News element
            // empty and is no error.
            if (std::to_string(item.number) != query.Get("b"))
                continue;
            xml.Open("Detail");
            xml.AddData(MakeDetail(m_source->Text(item), item, request));
            xml.Close();
        }
        xml.Close();
    } else if (page == "getrsssymbolnewslist.rwxml") {
        xml.Open("Symbol");
        for (auto& provider : providers)
            WriteDays(provider, date, KeptDays, symbol, xml);
        xml.Close();
    } else if (page == "getrsssymbolnews.rwxml") {
        std::vector<NewsItem> items;
        // Between 1 and 30 days: 0 becomes 1, and 100 becomes 30. The items are collected by
        // provider, then by day, so their order by time holds only within one provider. An empty
        // symbol isn't a wildcard here as it is in WriteDays.
        int days = std::clamp(int(Decimal::Parse(query.Get("b")).Whole()), 1, KeptDays);
        for (auto& provider : providers)
            for (int i = 0; i < days; ++i)
                for (auto& item : ItemsOf(provider, (Time::FromText(date) + -i * DayMs).DateText()))
                    if (std::find(item.symbols.begin(), item.symbols.end(), symbol) != item.symbols.end())
                        items.push_back(item);
        WriteHeadlines(items, xml);
    } else if (page == "gettime.rwxml") {
        xml.TextElement("Time", now.Text());
    } else {
        return { .status = 404, .body = "Demonstration news: no such page", .contentType = "text/plain" };
    }
    return { .body = "<?xml version=\"1.0\" encoding=\"big5\"?>\n<Result Expires=\""
            + Expiry(now + expirySeconds * 1000) + "\">" + xml.TakeText() + "</Result>" };
}

}
