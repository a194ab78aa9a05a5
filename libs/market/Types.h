#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <string>
#include <vector>

// The plain values that a market feed hands out.
namespace market {

using SymbolNo = int32_t; // stable for the life of a feed, never used again
constexpr SymbolNo NoSymbol = -1;

// Milliseconds of market time since 1970 in Taiwan local time. Only feeds make moments; readers compare them and
// pass them back. The trading date of a symbol and the date of a moment differ in night sessions.
using Moment = int64_t;

constexpr int32_t NoValue = std::numeric_limits<int32_t>::min();
constexpr double NoNumber = -2147483648.0;
constexpr int32_t MarketPrice = 999'999'999; // a bid or ask price of a market order

// One row of the symbol table. Texts are UTF-8.
struct Symbol {
    SymbolNo number = NoSymbol;
    std::string id; // "2330.TW"
    std::string name; // as shown, also the short Chinese name
    std::string readId; // displayed and traded contract of a continuous one; empty when equal to id
    std::string tradeId; // exchange code for orders; empty when the symbol can't be traded
    std::string spotId; // underlying
    std::string twinId; // the all-day twin of a contract and the other way round
    std::string product; // product code of a futures or option contract
    std::string fullName, englishShort, englishFull;

    int16_t exchange = 0;
    int16_t type = 0;
    int16_t subType = 0;
    int16_t decimals = 2;
    int16_t spreadRule = 0; // id of a SpreadRule
    int16_t authority = 0; // entitlement class: 1 what is traded, 2 indexes
    int16_t sector = 0; // position in the industries, 0 none
    char board = 0; // 'T', 'O', 'A', 'B' or 0
    std::array<char, 4> currency = {}; // "TWD"

    // HHMMhhmm, 0 after the last. A session that starts before its predecessor ends lies past midnight.
    std::array<int32_t, 4> sessions = {};
    std::array<int32_t, 2> oddSessions = {}; // 0 = no odd lots

    int32_t unitShares = 1; // shares per trading unit
    int32_t strike = 0; // in price units
    int32_t expiry = 0; // last trading date, 0 none
    double ratio = 1; // shares of the underlying per warrant, multiplier of a contract
    char right = 0; // 'C', 'P'; for warrants also 'U' bull, 'B' bear
};

struct Exchange {
    int16_t id;
    std::string code; // suffix of its symbols
    std::string name;
    bool isListed; // offered to the user
};

// Tick sizes: the band's lower bound is included, its upper excluded.
struct SpreadBand {
    int32_t low, high, tick; // in units of 10^-decimals
};

struct SpreadRule {
    int16_t id = 0;
    int16_t decimals = 2;
    int32_t fixedTick = 0; // 0 = use the bands
    bool allowsNegative = false;
    std::vector<SpreadBand> bands;
};

// Key: date, time, stamp. Volume counts in units of BarLotSize shares.
struct Bar {
    int32_t date = 0, lastDate = 0; // of the period; 0 = date
    int32_t time = 0; // hhmmss, end of the bar
    double volume = 0;
    int32_t stamp = 0; // numbers records of equal date and time
    int32_t close = 0, open = 0, high = 0, low = 0;
};

struct BarQuery {
    int frequency = 8; // FrequencyType
    int date = -1; // -1 = from the newest record
    int time = 0, stamp = 0;
    int count = 201;
    bool isBackward = true;
    bool isInclusive = true; // the record at the given key belongs to the answer
    bool hasRunningPeriod = false; // the live record of the current period as well
};

struct SeriesRecord {
    int32_t date = 0;
    std::array<double, 4> values = {};
    int32_t time = 0; // hhmmss, end of a minute bar
};

struct SeriesQuery {
    int kind = 0; // TADataType
    int frequency = 8;
    std::string parameter;
    int date = -1;
    int count = 201;
    bool isBackward = true;
};

using Row = std::vector<std::string>;

// Rows of a database item or an info table. Never changed after delivery.
struct Table {
    int32_t date = 0; // yyyymmdd, 0 none
    std::vector<Row> rows;
    std::vector<int32_t> rowDates; // empty, or one a row
};

struct Relation {
    SymbolNo symbol = NoSymbol;
    bool isSelected = false;
};

// A named list of symbols, or of further groups.
struct Group {
    std::string id, name;
    std::vector<Group> groups;
    std::vector<std::string> symbols; // ids; alert keys in signal groups
};

struct NewsProvider {
    std::string code, name;
};

struct NewsCategory {
    std::string parent, code, name;
};

struct NewsDate {
    int32_t date = 0;
    int32_t count = 0; // highest sequence number; the first is 1
};

struct Headline {
    std::string provider;
    int32_t date = 0, time = 0; // yyyymmdd, hhmmss
    int32_t sequence = 0;
    std::string title;
    std::vector<std::string> related; // symbol ids and category codes
};

// A hit of an alert definition ("AL000134.TW").
struct Signal {
    int32_t sequence = 0; // from 1 on, without gaps within a date
    int32_t time = 0; // seconds of the day
    SymbolNo symbol = NoSymbol;
    char side = '2';
    // Price, volume, day's volume, reference price, volume of the day before. Hong Kong's volumes are in shares.
    std::array<int32_t, 5> values = {};
};

struct FixedPage {
    int kind = 1; // 1 text page
    int fieldCount = 0;
    int fieldWidth = 0;
    std::vector<std::pair<std::string, int16_t>> fields; // text and color, 1 red, 2 green
};

}
