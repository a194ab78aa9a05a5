#pragma once

#include <string>
#include <vector>

namespace broker {

enum class FaultKind {
    Slow, // answers after `value` milliseconds, or when the faults are cleared
    Refuse, // closes the connection before reading
    Cut, // closes it after `value` bytes of the reply
    Lost, // does what was asked and closes without an answer
    Status, // answers with the HTTP status `value`
    BadXml, // 0 broken XML, 1 an HTML page, 2 an empty body
    WrongKey, // enciphers with another key than the header says
    WrongMethod, // 0 names the method "m1", 1 enciphers for a user without a key
    BadGzip,
    BigHead, // 2 KB of reply headers
    Error, // an error reply with the code `value`: E999 busy, E002 the id is locked
    RowError, // refuses the `value`-th order of a request, counted from 1, in its row
    Double, // takes the order twice and reports both
    DupFill, // report channel: a fill's line comes twice
    Reorder, // report channel: the fill comes before its order
    LostLine, // report channel: a line is dropped; with the value 1, or of a customer (by his seven digits), on its way
    Renumber, // report channel: its lines count from 1 again
    CutReport, // report channel: the connection ends
    BarReport, // report channel: 403, as from something on the way that doesn't let it through
    Expire, // forgets the session
    Halt, // trading is suspended: refuses new orders
    WrongSize, // announces `value` bytes more (or fewer) than it sends
    WrongText, // 0 UTF-8 under the name of Big5, 1 bytes that are no text at all
    Endless, // `value` bytes of blanks after the document, or 1 GB
    Hostile, // 0 entities that swell, 1 an entity that names a file, 2 elements nested 100,000 deep, 3 one name of 1 MB
    Lie, // news: well-formed, but no field fits its place
    Late, // the request arrives after `value` ms, whatever the client does, or when the faults are cleared
    Repeat, // orders: the last answer to the account comes again. 0 the request never arrives, 1 it is done
    Busy, // orders, passwords: done, but the answer is the error of a busy server
    Foreign, // orders: done, but the answer is about somebody else's. 0 accepted, 1 refused
    Swap, // the rows come the other way round
    NoIds, // rows lack what the client called the order; with the value 1 the broker's own id of it
    Stale, // lists tell the books as they were when the fault was set, or up to `value` ms ago
    NoRows, // an empty list
    Undone, // reductions: taken, and then refused by the exchange
    WrongTime, // the reply's time is `value` seconds off
    Mute, // refuses without a word
    Separators, // numbers of four digits and more come as "15,345.00"
    OddReport, // report channel: 0 -5 lots at the price "nan", 1 a securities report at fixed positions
    Skew, // the server's clock is `value` seconds off, until the fault is cleared
};

struct Fault {
    FaultKind kind = FaultKind::Slow;
    std::string value;
    std::string page = "*"; // "eorder", "e*order*", "/rws/*"; without regard to case
    std::string account; // empty: all
    int skip = 0; // requests to leave alone first
    int hits = 1; // then so many are hit; -1: until cleared
    double chance = 1; // of each of them, from the broker's seed
};

bool FaultKindFromText(const std::string& text, FaultKind& kind); // "slow", "wrongkey" ...
const char* FaultKindText(FaultKind kind);
const Fault* FindFault(const std::vector<Fault>& faults, FaultKind kind); // null: none

}
