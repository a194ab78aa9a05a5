/*
 * Writes made-up news from templates, chosen by seeds that depend on the world, the provider and
 * the date. StoriesOf decides which stories a day has and in what order. Write turns them into
 * numbered headlines, and Text runs StoriesOf again to find the body by that number, so both rely
 * on it giving the same list each time. Headlines are kept per provider and date under a lock,
 * while Until and Dates show only what has been published by a given moment.
 */
#include "libs/market/demo/NewsDesk.h"

#include "libs/market/Calendar.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Random.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>

namespace market {
namespace {

constexpr const char* ProviderCodes[] = { "CNW", "FEX" };
constexpr std::string_view MarketCategory = "MARKET";
constexpr const char* MarketIndex = "TSE.TW";

struct Story {
    const char* category;
    const char* title; // {0} the company
    const char* text;
    int mood; // 1 for good days, -1 for bad ones, 0 always
    int from = 0, to = 0; // hhmm of a trading day; 0 at any time
};

constexpr Story CompanyStories[] = {
    { "STOCK", "{0}上月營收創同期新高",
        "{0}公布上月合併營收，較去年同期成長兩位數，公司表示主要受惠於新產品出貨放量，對下季接單看法審慎樂觀。", 1 },
    { "STOCK", "{0}接獲長期訂單，產能利用率回升",
        "{0}指出，近期與客戶簽訂長期供貨合約，產能利用率已回升至九成，新廠預計明年上半年投產。", 1 },
    { "STOCK", "{0}早盤量增走高",
        "{0}早盤買盤湧入，成交量明顯放大，股價站上短期均線。法人指出，後續仍須觀察量能是否延續。", 1, 900, 1130 },
    { "STOCK", "{0}下修全年資本支出",
        "{0}在法人說明會中表示，考量市場需求復甦速度，將全年資本支出下修約一成，研發投入維持不變。", -1 },
    { "STOCK", "{0}庫存去化未如預期，股價承壓",
        "{0}公布的季度存貨天數仍高於往年平均，股價早盤走弱。公司預期調整將在兩季內完成。", -1, 900, 1330 },
    { "STOCK", "{0}董事會決議配發現金股利", "{0}董事會通過盈餘分配案，擬配發現金股利，除息交易日將另行公告。", 0 },
    { "STOCK", "{0}參展發表新一代方案", "{0}於國際展會發表新一代解決方案，並與多家夥伴簽署合作備忘錄。", 0 },
    { "STOCK", "{0}公告董事異動", "{0}公告董事異動情形，新任董事任期至本屆董事會屆滿為止，對公司營運並無影響。", 0 },
};

constexpr Story MarketStories[] = {
    { "MARKET", "盤前重點：留意國際股市與匯率走勢",
        "昨夜國際股市漲跌互見，今日臺股預料以區間整理為主，投資人宜留意匯率與外資期貨部位變化。", 0, 730, 900 },
    { "MARKET", "早盤焦點：電子權值股表現活絡",
        "臺股開盤後，電子權值股交投活絡，金融與傳產個股輪動表現，市場觀望午後籌碼變化。", 0, 900, 1130 },
    { "MARKET", "午盤分析：指數於均線附近震盪", "加權指數早盤震盪，午前量能略縮，技術面關注月線支撐與前高反壓。", 0,
        1130, 1330 },
    { "MARKET", "收盤總覽：成交量較前一日變化不大",
        "今日臺股收盤，各類股漲跌互見，三大法人買賣超與融資餘額將於盤後公布。", 0, 1335, 1500 },
    { "GLOBAL", "美股盤後：科技股財報陸續登場", "美國大型科技公司本週起陸續公布財報，市場聚焦資本支出展望與雲端需求。",
        0, 730, 1000 },
    { "GLOBAL", "亞股早盤多數走高", "亞洲主要股市早盤多數上漲，投資人等待區域內製造業數據。", 0, 900, 1130 },
    { "FOREX", "新臺幣匯率早盤小幅波動", "外匯市場早盤交易清淡，進出口商拋補互見，匯價於狹幅區間整理。", 0, 900, 1130 },
    { "FOREX", "美元指數回落，商品貨幣反彈", "美元指數自高檔回落，商品貨幣同步反彈，市場等待央行官員談話。", 0 },
    { "FUND", "債券型基金連續數週淨流入", "統計顯示，債券型基金已連續數週呈現淨流入，投資等級債最受青睞。", 0 },
    { "FUND", "高股息產品規模再成長", "高股息產品規模持續成長，業者提醒投資人留意成分股調整與費用。", 0 },
};

// Starts from the front after each replacement, so the name put in must not contain {0} itself.
std::string Insert(std::string text, const std::string& company)
{
    for (size_t at; (at = text.find("{0}")) != std::string::npos;)
        text.replace(at, 3, company);
    return text;
}

// Points into the story tables and the world's symbols without owning either, so it is valid only
// while the world is.
struct Told {
    const Story* story;
    const Symbol* company; // null for the market as a whole
    int seconds;
};

// The start belongs to the window and the end doesn't: 900 to 1130 takes 9:00:00 but not 11:30:00.
// Stories with a window never appear on days without trading.
bool IsOfTime(const Story& story, int date, int seconds)
{
    return !story.to
        || (IsTradingDay(date) && seconds >= SecondsOfClock(story.from) && seconds < SecondsOfClock(story.to));
}

constexpr float LeastVolume = 2500, LeastVolumeOfHongKong = 6000; // of companies that make headlines any day

bool IsOfHongKong(const Symbol& symbol)
{
    return symbol.exchange == ExchangeHongKong && symbol.type == TypeGeneralStock && symbol.subType == 2;
}

bool IsOfTaiwan(const Symbol& symbol)
{
    return symbol.type == TypeStock && symbol.subType == 0;
}

// After the close, the small companies tell something, too: each of them once a month.
void AddFilings(const World& world, int date, std::vector<Told>& told)
{
    constexpr int Round = 20; // trading days
    int day = TradingDayNumber(date);
    for (auto& symbol : world.universe.symbols) {
        float volume = world.InstrumentAt(symbol.number).volume;
        bool isSmall
            = IsOfTaiwan(symbol) ? volume <= LeastVolume : IsOfHongKong(symbol) && volume <= LeastVolumeOfHongKong;
        uint64_t seed = world.Seed(501, symbol.number, day / Round);
        // Spreads the companies over the round. Symbol number 7 has its turn on days that leave 13
        // when divided by 20.
        if (!isSmall || (symbol.number + day) % Round)
            continue;
        int seconds = SecondsOfClock(1400) + Below(seed, SecondsOfClock(1800) - SecondsOfClock(1400));
        auto isAlwaysTrue = [](auto& story) { return story.mood == 0; };
        auto first = std::ranges::find_if(CompanyStories, isAlwaysTrue);
        auto count = std::ranges::count_if(CompanyStories, isAlwaysTrue);
        // Counting on from the first match works only while the stories of mood 0 stand together
        // in the table.
        told.push_back({ first + Below(Mix(seed), int(count)), &symbol, seconds });
    }
    // Filings were added at the end, so the whole list is put back in order of time. The numbers
    // of the headlines follow from this order.
    std::ranges::stable_sort(told, {}, &Told::seconds);
}

// Busy before the open and after the close, quiet at night.
std::vector<Told> StoriesOf(const World& world, std::string_view provider, int date)
{
    uint64_t seed = world.Seed(500, provider == ProviderCodes[0] ? 0 : 1, date);
    std::vector<Told> told;
    int count = IsTradingDay(date) ? 34 + Below(seed, 16) : 5;
    for (int i = 0; i < count; ++i) {
        uint64_t hash = Hash(seed, i);
        // Each story gets its own slice of the time from 7:30 to 18:30, so the list is in order of
        // time from the start. With 40 stories a slice is 990 seconds, and the first falls before
        // 7:46:30.
        double place = (i + Unit(hash)) / count;
        int seconds = SecondsOfClock(730) + int(place * (SecondsOfClock(1830) - SecondsOfClock(730)));
        if (Unit(Mix(hash)) < 0.3) {
            const Story* story;
            // Draws again until a story fits the time. The loop can end on any date because some
            // stories in the table have no window.
            for (int j = 0;; ++j) {
                story = &MarketStories[Below(Hash(hash, 5, j), int(std::size(MarketStories)))];
                if (IsOfTime(*story, date, seconds))
                    break;
            }
            told.push_back({ story, nullptr, seconds });
            continue;
        }
        // Mostly companies that people hold, and some of Hong Kong.
        bool isOfHongKong = Unit(Hash(hash, 4)) < 0.15;
        auto isMeant = [&](const Symbol& symbol) { return isOfHongKong ? IsOfHongKong(symbol) : IsOfTaiwan(symbol); };
        float leastVolume = isOfHongKong ? LeastVolumeOfHongKong : LeastVolume;
        const Symbol* company = nullptr;
        for (int j = 0; !company; ++j) {
            auto& symbol = world.universe.symbols[Below(Hash(hash, 2, j), int(world.universe.firmProducts))];
            // After 600 failed draws the volume no longer matters, so that a lack of busy
            // companies can't keep the loop going.
            if (isMeant(symbol) && (j > 600 || world.InstrumentAt(symbol.number).volume > leastVolume))
                company = &symbol;
        }
        int day = TradingDayNumber(date);
        // Good and bad news agree with how the company's price opens on the day.
        int mood = world.prices.OpensHigher(company->number, day) ? 1 : -1;
        const Story* story;
        // Ends because the stories of mood 0 have no window and so fit any company at any time.
        for (int j = 0;; ++j) {
            story = &CompanyStories[Below(Hash(hash, 3, j), int(std::size(CompanyStories)))];
            if ((story->mood == 0 || story->mood == mood) && IsOfTime(*story, date, seconds))
                break;
        }
        told.push_back({ story, company, seconds });
    }
    if (provider == ProviderCodes[1] && IsTradingDay(date))
        AddFilings(world, date, told);
    return told;
}

}

std::vector<NewsProvider> NewsDesk::Providers() const
{
    return { { ProviderCodes[0], "財經即時通" }, { ProviderCodes[1], "產業快訊" } };
}

std::vector<NewsCategory> NewsDesk::Categories() const
{
    return { { "", "STOCK", "個股新聞" }, { "", "MARKET", "臺股盤勢" }, { "", "GLOBAL", "國際財經" },
        { "", "FOREX", "外匯" }, { "", "FUND", "基金債券" } };
}

// The lock is held while the list is written, so a second caller for the same day waits and gets
// the same list.
std::shared_ptr<const std::vector<Headline>> NewsDesk::Of(std::string_view provider, int date) const
{
    std::lock_guard guard(m_lock);
    auto& written = m_written[{ std::string(provider), date }];
    if (!written)
        written = std::make_shared<const std::vector<Headline>>(Write(provider, date));
    return written;
}

std::vector<Headline> NewsDesk::Write(std::string_view provider, int date) const
{
    if (std::ranges::find(ProviderCodes, provider) == std::end(ProviderCodes))
        return {};
    std::vector<Headline> headlines;
    for (auto& [story, company, seconds] : StoriesOf(m_world, provider, date)) {
        // Numbers start at 1, and Text subtracts that 1 again.
        Headline headline { std::string(provider), date, ClockOfSeconds(seconds), int(headlines.size()) + 1,
            story->title, { story->category } };
        if (company) {
            headline.title = Insert(headline.title, company->name);
            headline.related.push_back(company->id);
        } else if (story->category == MarketCategory) {
            headline.related.push_back(MarketIndex);
        }
        headlines.push_back(std::move(headline));
    }
    return headlines;
}

std::vector<Headline> NewsDesk::Until(
    std::string_view provider, int date, Moment moment, const std::function<bool(const Headline&)>& isWanted) const
{
    int today = DateOf(moment), time = ClockOfSeconds(SecondsOf(moment));
    // Nothing is shown for dates to come or for those more than KeptDays back.
    if (date > today || date < DateOfDays(DaysSince1970(today) - KeptDays))
        return {};
    std::vector<Headline> headlines;
    // For today only headlines up to the current time pass, while those of earlier days pass
    // whatever their time.
    std::ranges::copy_if(*Of(provider, date), std::back_inserter(headlines),
        [&](auto& headline) { return (date < today || headline.time <= time) && isWanted(headline); });
    return headlines;
}

std::vector<NewsDate> NewsDesk::Dates(std::string_view provider, Moment moment) const
{
    std::vector<NewsDate> dates;
    int today = DaysSince1970(DateOf(moment));
    // Goes from the oldest day to today, both included, and leaves out days without headlines.
    // Today's count grows as the day goes on.
    for (int day = today - KeptDays; day <= today; ++day)
        if (auto count = int(Until(provider, DateOfDays(day), moment, [](auto&) { return true; }).size()))
            dates.push_back({ DateOfDays(day), count });
    return dates;
}

std::string NewsDesk::Text(std::string_view provider, int date, int sequence) const
{
    if (std::ranges::find(ProviderCodes, provider) == std::end(ProviderCodes))
        return {};
    auto stories = StoriesOf(m_world, provider, date);
    if (sequence < 1 || sequence > std::ssize(stories))
        return {};
    auto& [story, company, seconds] = stories[sequence - 1];
    return company ? Insert(story->text, company->name + "(" + company->id + ")") : story->text;
}

}
