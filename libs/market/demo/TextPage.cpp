/*
 * Renders one symbol's quote at a given moment as a page of plain text: header, prices, bid and
 * ask levels, and up to sixteen of the latest trades. MakeTextPage reads the quote once and hands
 * printf formats to PageText, which cuts lines to the page's width. Finish must come last, as it
 * moves the collected lines into the page's fields.
 */
#include "libs/market/Calendar.h"
#include "libs/market/demo/Lists.h"
#include "libs/market/demo/World.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"

#include <cstdio>

namespace market {
namespace {

// Lines of a page of text, in columns of single characters.
class PageText {
public:
    void Add(const char* format, auto... values)
    {
        char line[TextPageColumns + 1] = "";
        // Text without values goes through "%s", so that a percent sign in it is printed and not
        // read as a format.
        if constexpr (sizeof...(values) > 0)
            std::snprintf(line, sizeof line, format, values...);
        else
            std::snprintf(line, sizeof line, "%s", format);
        m_lines.emplace_back(line);
    }
    FixedPage Finish()
    {
        FixedPage page { .kind = TextPage, .fieldCount = TextPageLines, .fieldWidth = TextPageColumns + 2 };
        // Rows beyond the page are dropped here, and missing ones become empty lines that the loop
        // fills with blanks.
        m_lines.resize(size_t(TextPageLines));
        for (auto& line : m_lines) {
            line.resize(size_t(TextPageColumns), ' ');
            page.fields.emplace_back(std::move(line), int16_t(0));
        }
        return page;
    }

private:
    std::vector<std::string> m_lines;
};

std::string ClockText(int32_t millis)
{
    // The clock is one decimal number: 91505 splits into 9, 15 and 5 and prints as 09:15:05.
    int clock = ClockOfSeconds(millis / 1000);
    char text[16];
    std::snprintf(text, sizeof text, "%02d:%02d:%02d", clock / 10000, clock / 100 % 100, clock % 100);
    return text;
}

}

// General stocks are shown in shares: 3 lots of 1000 give 3000. The product is taken in 64 bits,
// as it may not fit an int.
std::string VolumeText(const Symbol& symbol, int lots)
{
    return lots == NoValue ? "--"
                           : std::to_string(int64_t(lots) * (symbol.type == TypeGeneralStock ? symbol.unitShares : 1));
}

FixedPage MakeTextPage(const World& world, const Symbol& symbol, Moment moment)
{
    Quote quote;
    ReadQuote(world, symbol.number, moment, quote);
    std::vector<std::string> texts; // keeps what the formats point to
    // Growing the vector would move its strings and leave earlier c_str pointers dangling. The
    // page takes at most 8 strings plus 4 for each level, so 64 is enough for 14 levels.
    texts.reserve(64);
    auto price = [&](int field) {
        int value = quote.Get(field);
        return texts.emplace_back(value == NoValue || value == 0 ? "--" : PriceText(symbol, value)).c_str();
    };
    auto count = [&](int field) { return texts.emplace_back(VolumeText(symbol, quote.Get(field))).c_str(); };
    auto& name = symbol.englishShort.empty() ? symbol.id : symbol.englishShort;
    int day = world.DayAt(symbol.number, moment), date = TradingDate(day);
    int change = quote.Get(FieldChange) == NoValue ? 0 : quote.Get(FieldChange);

    PageText page;
    page.Add("%-10s%-38.38s%-6sLOT %-8d%02d/%02d/%04d", symbol.id.c_str(), name.c_str(), symbol.currency.data(),
        int(symbol.unitShares), date % 100, date / 100 % 100, date / 10000);
    page.Add(std::string(size_t(TextPageColumns), '-').c_str());
    // The change needs its own zero, because price() shows 0 as "--".
    page.Add("LAST  %12s     CHANGE %s%s", price(FieldPrice), change > 0 ? "+" : "", change ? price(FieldChange) : "0");
    page.Add("OPEN  %12s     HIGH  %12s     LOW   %12s", price(FieldOpen), price(FieldHigh), price(FieldLow));
    page.Add(
        "PREV  %12s     AVG   %12s     VOL   %12s", price(FieldReference), price(FieldAverage), count(FieldVolume));
    page.Add("");
    page.Add("            BID      VOLUME                  ASK      VOLUME");
    for (int level = 0; level < DepthLevels; ++level)
        page.Add("%d %13s%12s         %12s%12s", level + 1, price(FieldBidPrices + level),
            count(FieldBidVolumes + level), price(FieldAskPrices + level), count(FieldAskVolumes + level));
    page.Add("");
    page.Add("TRADES");

    constexpr int Rows = 8;
    auto trading = world.TradingOn(symbol.number, day);
    int seen = 0;
    while (trading && seen < std::ssize(trading->trades) && trading->trades[seen].millis <= MillisOn(day, moment))
        ++seen;
    // Counts back from the newest trade seen. Without a trading day seen stays 0, so this returns
    // before trading is touched.
    auto trade = [&](int back) {
        if (back >= seen)
            return std::string();
        auto& one = trading->trades[seen - 1 - back];
        char line[TextPageColumns / 2 + 1];
        std::snprintf(line, sizeof line, "%s%12s%10s", ClockText(one.millis).c_str(),
            PriceText(symbol, one.price).c_str(), VolumeText(symbol, trading->VolumeOf(seen - 1 - back)).c_str());
        return std::string(line);
    };
    // The newest trade is at the top left: with 20 seen, the first row holds trades 19 and 11.
    for (int row = 0; row < Rows; ++row)
        page.Add("%-38s%s", trade(row).c_str(), trade(row + Rows).c_str());
    return page.Finish();
}

}
