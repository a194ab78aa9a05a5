#pragma once

#include <cstdint>
#include <string>
#include <vector>

// Records that the quote, login and symbol services hand to their callers. Texts are UTF-8 and terminated.

// Exchanges and symbols

struct RwExch {
    int16_t id;
    char code[3]; // suffix of its symbols
    char name[102];
    int32_t listed; // non-zero: offered to the user
};

struct RwSymbolInfo {
    int16_t exch;
    char id[40];
    char name[98];
    int16_t kind; // symbol type
};
using SymbolInfo = RwSymbolInfo;

struct GroupInfo {
    int16_t kind; // from RwFindSymbolGroup: 1 starts a group, 0 adds a sub-group to it
    char id[17];
    char name[98];
    int32_t hasSub;
};

struct QOSymbolListInfo {
    char id[74]; // the list's name
    char name[126];
    int16_t flags;
};

struct RwBaseAttr {
    int16_t exch;
    char id[40];
    char name[102];
    uint16_t dir; // alert definitions: 0 red, 1 green, 2 neutral
    char product[20];
};
using BaseAttr = RwBaseAttr;

struct RwExtAttr {
    int16_t kind;
    char text[256]; // V1=".." tokens
};

struct RwSpreadRule {
    struct Band {
        int32_t low, high, tick; // high -1: open end
    };
    int16_t id;
    int16_t decimals;
    int16_t fixedTick; // 0 = use the bands
    int16_t unused;
    Band bands[16];
};

struct RwRelation {
    int16_t exch;
    char id[40];
    int32_t selected;
};

// News

struct RwNewsProvider {
    char code[7];
    char name[98];
};

struct RwNewsCategory {
    char parent[13];
    char code[13];
    char name[108];
};

struct RwNewsDate {
    char code[7];
    char date[9];
    int16_t count; // highest sequence number of the date
    int32_t flag;
};

struct RwNewsHeadline {
    char ProviderID[7];
    char Date[9];
    char Time[7];
    int16_t Seqno;
    std::vector<std::string> RelatedList; // with a "." a symbol, else a category
    char Headline[242];
};

struct RwStockNews {
    char symbol[20];
    char provider[7];
    char date[9];
    char time[8];
    int16_t seq;
    char title[244];
};

struct NewsKey {
    char code[7];
    char date[9];
    int32_t seq;
    int32_t count; // of kind 19
};

struct StockNewsKey {
    char symbol[36];
    char date[12];
    int32_t seq;
};

// Login service

struct QosServerEntry {
    char Name[130];
    char IP[129];
    char Path[261];
    char AttrKey[65];
    int16_t Backup;
};

struct RwSInfo {
    char web[129];
    char db[129];
    char rt[129];
    char pull[129];
    uint16_t rtPort;
};

struct QosAuth {
    char id[65]; // exchange number or news provider
    char start[13];
    char end[14]; // yyyymmdd or yyyymmddhhmm; shorter = no end
    int32_t on;
    char subId[65];
    char remark[258];
    char rtAuth[130]; // empty = no real-time right
};

struct QOS_TDATE {
    int64_t date; // local midnight, seconds since 1970
    int32_t value;
    int64_t last;
    int32_t subTT;
};

struct QOS_ACCTDATE {
    int64_t date;
};

struct QOS_ACCOUNTINFO {
    int32_t kind; // 1 securities, 2 futures and options, 3 sub-brokerage
    char accountId[32];
    char display[512];
    char userId[256];
    char displayUser[512];
};

struct QosCommand {
    char name[72]; // sender
    int32_t command;
    char text[4097];
};

struct QosTSState {
    char tsid[32];
    int32_t on;
};

struct QosHolding {
    char tsid[32];
    char account[32];
    int32_t kind;
};

// Quote-service notifications, by kind

struct RwExchSymbolChange { // 2
    int32_t count;
    char ids[10][19]; // joined by their blank padding
    char end; // terminates the text that starts at ids
    int16_t exch;
    int32_t update; // 0 or 3 changed, 1 added, else removed
};

struct RwSunrise { // 3
    char id[20];
};

struct RwTick { // 4 and 5
    char id[20];
    int32_t count; // 0 = everything may have changed
    int16_t sets[25]; // data sets that changed; unused entries 0
    int32_t values[25]; // kind 5: see GetTickIndexInBaseAttr
};

struct RwTickListChange { // 6
    char id[20];
    int16_t set;
    int32_t first;
    int32_t count; // -1 = 1
};

struct RwItemChange { // 8
    char id[20];
    int32_t item;
};

struct RwSeriesChange { // 9, 27, 28
    char id[20];
    int16_t dataKind;
    int16_t freq;
    int32_t jobId;
};

struct RwHistoryChange { // 10
    char id[20];
    int16_t freq;
    int32_t date;
};

struct RwGroupChange { // 14
    int16_t kind;
    char groupId[40];
};

struct RwPageChange { // 24
    char id[20];
    int16_t page;
    char text[256]; // pairs of first field and count; empty = whole page
};

struct RwJobStatus { // 26
    int32_t total, done, jobId, finished;
};

struct RwIdChange { // 29
    char oldId[20];
    char newId[20];
};

struct RwHtmlDataChange { // 39
    char k1[20];
    char k2[17];
    char k3[256];
};

struct RwWarning { // 43
    int32_t kind; // 1 to 4
    int32_t seconds; // or error code
    int32_t show;
};

struct RwMsgData { // 45
    int16_t type; // 6 monitor, 7 signal pane, 8 quote pane
    char text[1022];
};

// Callback streams

struct RwTradeTS {
    int16_t exch;
    char code[25]; // without suffix, blank-padded
    struct Trade {
        int32_t reference, price, bid, ask;
        int32_t volume, totalVolume; // in trading units
        int32_t previousPrice, side; // a TradeSide
        int32_t upLimit, downLimit, time;
        int32_t oddVolume, totalOddVolume; // shares beyond whole units
    } trade;
};

#pragma pack(push, 1)
struct RwSignalRecord {
    int32_t time; // seconds since midnight
    int32_t v1, v2, v3;
    char reserved[8];
    char side;
    char reserved2[9];
    char symbol[16];
    int32_t v4, v5;
};

// Its records are indexed by stride; they follow the header.
struct RwSignalMsg {
    int32_t type; // 0 sunrise, 1 data
    int16_t market; // 7 Hong Kong, 8 Shanghai, else Taiwan
    char code[21]; // "AL000134"
    uint32_t tradeDate;
    char reserved[4];
    int16_t series; // 24 or 25
    int32_t dataKind; // 26
    int32_t stride;
    uint32_t first; // sequence number of the first record
    uint32_t count;
    RwSignalRecord records[1];
};
#pragma pack(pop)
static_assert(sizeof(RwSignalRecord) == 58);
static_assert(sizeof(RwSignalMsg) == 53 + sizeof(RwSignalRecord));
