/*
 * Answers requests for news pages with invented stories that are computed for each request from
 * the seed, the provider, the day and a number, so none of them is stored. Answer picks the page
 * by the last part of the path; ItemsOf lists what a provider has published on a day up to now,
 * with Make writing each story, and the writers turn the lists into XML. The state kept here is
 * the start time, after which a story a minute is added. The finished page is converted to Big5 at
 * the very end.
 */
#include "tests/broker/News.h"

#include <algorithm>
#include <cstdio>

namespace broker {

namespace {

constexpr int KeptDays = 30;
constexpr std::int64_t DayMs = 86400000;

struct Provider {
    const char* category;
    const char* id;
    const char* name;
};

constexpr Provider Providers[] = { { "模擬即時新聞", "DMFLSH", "示範快訊" }, { "模擬即時新聞", "DMMKT", "示範盤勢" },
    { "模擬公司新聞", "DMCORP", "示範企業" }, { "模擬公司新聞", "DMREV", "示範營收" }, { "模擬國際新聞", "DMINT", "示範國際" },
    { "模擬國際新聞", "DMFX", "示範匯市" } };

constexpr const char* Events[] = { "公布月營收，較去年同期成長", "董事會通過股利分派案", "盤中量能放大，股價走高", "盤中賣壓出籠，股價回檔", "召開法人說明會，維持全年展望",
    "取得新訂單，下半年出貨增溫", "擴充產能，資本支出上修", "外資連三日買超" };

// Equal arguments give an equal result, which is what lets a story be found again without being
// stored. The arithmetic is unsigned and may wrap; the unsigned char keeps bytes above 127 from
// being sign-extended. The last shifts carry high bits down, because callers use remainders.
std::uint64_t Hash(std::uint64_t seed, const std::string& text, std::uint64_t number)
{
    std::uint64_t value = seed * 0x9e3779b97f4a7c15 + number;
    for (unsigned char c : text)
        value = (value ^ c) * 0x100000001b3;
    value ^= value >> 29;
    value *= 0xbf58476d1ce4e5b9;
    return value ^ value >> 32;
}

// Expects a second within one day: 32520 gives "090200". The fixed width makes the order of the
// texts the order of the times, and ItemsOf sorts by that.
std::string ClockText(int second)
{
    char text[16];
    std::snprintf(text, sizeof text, "%02d%02d%02d", second / 3600, second / 60 % 60, second % 60);
    return text;
}

std::string Expiry(Time time)
{
    return time.DateText() + "-" + time.ClockText();
}

// The result points into Providers, so ItemsOf can take its index from it; null for an unknown id.
const Provider* FindProvider(const std::string& id)
{
    for (auto& provider : Providers)
        if (id == provider.id)
            return &provider;
    return nullptr;
}

}

// The provider must be a known one, since its name is read without a check; ItemsOf sees to that.
// Without instruments the item comes back with no headline, symbols or text.
News::Item News::Make(const std::string& provider, const std::string& date, int second, int number)
{
    std::uint64_t random = Hash(m_core.options.seed, provider + date, std::uint64_t(number));
    Market market = provider == "DMINT" || provider == "DMFX" ? Market::HongKong : Market::Stocks;
    auto instruments = m_core.options.prices->List(market);
    Item item { .provider = provider, .date = date, .time = ClockText(second), .number = number };
    if (instruments.empty())
        return item;
    // One hash makes all choices, divided differently for each. With ten instruments, 640 picks
    // number 0 first, number 1 second (640 / 7 is 91) and event 2 (640 / 64 is 10, of eight), and
    // being a multiple of 5 it names both.
    auto& first = instruments[random % instruments.size()];
    auto& second2 = instruments[random / 7 % instruments.size()];
    const char* event = Events[random / 64 % std::size(Events)];
    item.symbols = { first.id };
    item.headline = "【模擬】" + first.name + event;
    if (random % 5 == 0 && second2.code != first.code) {
        item.symbols.push_back(second2.id);
        item.headline += "，" + second2.name + "同步受惠";
    }
    if (number == 3) // longer than a list can show
        item.headline += "；分析師指出，受惠於市場需求回溫與庫存去化告一段落，相關供應鏈營運可望逐季走高，惟仍須留意匯率波動與國際情勢變化帶來的影響";
    item.text = item.headline + "\r\n\r\n" + FindProvider(provider)->name + " " + date + " " + item.time
        + "\r\n\r\n本則新聞由示範伺服器產生，內容純屬虛構，與任何真實公司無關，亦不構成投資建議。\r\n";
    return item;
}

// Those of a day that have appeared by now.
std::vector<News::Item> News::ItemsOf(const std::string& provider, const std::string& date)
{
    std::vector<Item> items;
    auto* known = FindProvider(provider);
    Time day = Time::FromText(date);
    Time now = m_core.ledger->Now();
    // A day counts from its midnight, hence the extra day: at noon the day 30 days back is 30.5
    // days old and still has news, the one before it has none.
    if (!known || !day.IsSet() || day > now || now - day > (KeptDays + 1) * DayMs)
        return items;
    // Five to twenty stories, spread evenly between seven and nineteen o'clock. Five of them are
    // 7200 seconds apart, from 09:00 to 17:00. The number 0 is used for this count alone; stories
    // start at 1.
    int count = 5 + int(Hash(m_core.options.seed, provider + date, 0) % 16);
    for (int i = 1; i <= count; ++i) {
        int second = 7 * 3600 + i * (12 * 3600 / (count + 1));
        if (day + std::int64_t(second) * 1000 <= now)
            items.push_back(Make(provider, date, second, i));
    }
    // The providers take turns, so that each minute belongs to exactly one: index 2 gets minute
    // 542, which is 09:02, as number 1542. Starting at 1000 keeps these numbers apart from those
    // above.
    int turn = int(known - Providers);
    for (int minute = 0; minute < 1440; ++minute) {
        Time time = day + std::int64_t(minute) * 60000;
        if (time > m_start && time <= now && minute % int(std::size(Providers)) == turn)
            items.push_back(Make(provider, date, minute * 60, 1000 + minute));
    }
    // Newest first; at equal times the story made first stays in front.
    std::stable_sort(items.begin(), items.end(), [](auto& a, auto& b) { return a.time > b.time; });
    return items;
}

void News::WriteCategories(XmlWriter& xml)
{
    xml.Open("Data");
    const char* category = "";
    for (auto& provider : Providers) {
        // Relies on the providers of a category standing next to each other in the table;
        // otherwise a category would get several groups. Before the first group there is nothing
        // to close, and the last one is closed after the loop.
        if (std::string_view(category) != provider.category) {
            if (*category)
                xml.Close();
            xml.Open("Group", { { "V1", provider.category } });
            category = provider.category;
        }
        xml.Element("Item", { { "V1", provider.id }, { "V2", provider.name } });
    }
    xml.Close();
    xml.Close();
}

void News::WriteDays(const std::string& provider, const std::string& last, int days, const std::string& symbol, XmlWriter& xml)
{
    xml.Open("Data", { { "Provider", provider } });
    Time day = Time::FromText(last);
    for (int i = 0; i < days; ++i) {
        // DayMs makes this a 64-bit product; 29 days in milliseconds don't fit into 32 bits.
        std::string date = (day + -i * DayMs).DateText();
        auto items = ItemsOf(provider, date);
        auto count = std::count_if(items.begin(), items.end(), [&](auto& item) {
            return symbol.empty() || std::find(item.symbols.begin(), item.symbols.end(), symbol) != item.symbols.end();
        });
        // Days without a match are left out, so an unknown provider gets an empty element.
        if (count)
            xml.Element("Item", { { "Date", date }, { "Count", int(count) } });
    }
    xml.Close();
}

void News::WriteHeadlines(const std::vector<Item>& items, XmlWriter& xml)
{
    xml.Open("Data");
    for (auto& item : items) {
        xml.Open("News", { { "Date", item.date }, { "Provider", item.provider }, { "SeqNo", item.number }, { "Time", item.time },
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
    std::vector<std::string> symbols(500, "2330.TW");
    // The values are absurd, but every element is closed, so the reader gets past the markup and
    // meets the fields.
    xml.Open("Data", { { "Provider", provider + "TOOLONG" } });
    xml.Element("Item", { { "Date", "99999999999999999999" }, { "Count", "-5" } });
    xml.Element("Item", { { "Date", date }, { "Count", "4294967295" } });
    for (const char* number : { "70000", "-1", "x", "" }) {
        xml.Open("News", { { "Date", date }, { "Provider", "" }, { "SeqNo", number }, { "Time", "999999999" }, { "Related", Join(symbols, ',') } });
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
    // Without a slash, rfind gives npos, and adding 1 wraps to 0: the whole path is the page.
    std::string page = Lower(request.path.substr(request.path.rfind('/') + 1));
    Time now = m_core.ledger->Now();
    std::string date = query.Get("a").empty() ? now.DateText() : query.Get("a");
    auto providers = Split(query.Get("pid"), ',');
    const std::string& symbol = query.Get("sid");
    int expirySeconds = 60;
    XmlWriter xml;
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
            // Compared as text, so "07" doesn't find number 7. If nothing matches, the News
            // element stays empty.
            if (std::to_string(item.number) != query.Get("b"))
                continue;
            xml.Open("Detail");
            xml.AddData(item.text);
            xml.Close();
        }
        xml.Close();
    } else if (page == "getrsssymbolnewslist.rwxml") {
        xml.Open("Symbol");
        for (auto& provider : providers)
            WriteDays(provider, date, KeptDays, symbol, xml);
        xml.Close();
    } else if (page == "getrsssymbolnews.rwxml") {
        std::vector<Item> items;
        // The limits bound the work, as the full list of each day is made again for each provider.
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
    std::string text = "<?xml version=\"1.0\" encoding=\"big5\"?>\n<Result Expires=\"" + Expiry(now + expirySeconds * 1000) + "\">" + xml.Text() + "</Result>";
    // Must agree with the encoding named in the XML declaration above.
    return { .body = ToBig5(text, Missing::XmlReference) };
}

}
