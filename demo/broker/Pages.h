#pragma once

#include "demo/broker/Core.h"
#include "demo/broker/Text.h"
#include "demo/broker/Xml.h"

#include <optional>
#include <span>

namespace broker {

// An error reply.
struct PageError {
    std::string code;
    std::string text;
};
inline const PageError BusyServer { "E999", "伺服器忙碌中" };
inline const PageError LockedUser { "E002", "密碼錯誤次數過多，帳號已鎖定，請十分鐘後再試" };

// A request that passed its checks.
struct PageRequest {
    Core& core;
    const Form& form;
    Session* session = nullptr; // free pages may have none
    std::vector<Account*> accounts; // of field u0
    std::vector<std::string> values; // p0, p1, ...; in a batch without the count
    std::vector<std::vector<std::string>> rows; // of a batch
    std::string clientAddress;
    int refusedRow = 0; // counted from 1, by a fault
    int copies = 1; // of every new order, by a fault
    bool undoesReductions = false; // once they are answered, by a fault
    const PastBooks* past = nullptr; // what lists tell in place of the books, by a fault
    std::vector<std::string> orderIds; // that it made

    Ledger& Books() const { return *core.ledger; }
    const std::string& P(std::size_t index) const { return ValueAt(values, index); }
    Account& Single() const; // throws PageError unless it is exactly one
    Account& AccountOf(const std::string& id) const; // one of the request's; throws PageError
    static const std::string& ValueAt(const std::vector<std::string>& row, std::size_t index);
};

enum PageTraits : unsigned {
    OneAccount = 0,
    ManyAccounts = 1,
    Batch = 2,
    Signed = 4, // carries a signature when the account requires one
    Anonymous = 8, // no account, no session
    OrderPage = 16, // makes or changes orders
    UserOnly = 32, // the account field may name the user
    ShortForm = 64, // also comes without session fields; the page looks after itself then
};

struct Page {
    const char* name; // without ".aspx"
    unsigned traits;
    void (*answer)(PageRequest& request, XmlWriter& xml); // writes what stands below the root
};

std::span<const Page> LoginPages();
std::span<const Page> StockPages();
std::span<const Page> FuturesPages();
std::span<const Page> HongKongPages();
std::span<const Page> MoneyPages();
std::span<const Page> StandingPages();
std::span<const Page> MixedPages();

const Page* FindPage(const std::string& name);

// Reads, checks and answers one decoded form. The result is a whole document in Big5; `result` becomes "ok" or the
// code of the error that it reports.
struct FormAnswer {
    std::string text;
    std::string result;
    std::string account;
    std::vector<std::string> orderIds;
};
FormAnswer AnswerForm(Core& core, const std::string& page, const Form& form, const std::string& clientAddress,
    const std::vector<Fault>& faults);

std::string ErrorDocument(Core& core, const PageError& error);

// The signature fields of an order: the signed text begins with the account and belongs to its user.
void CheckSignature(Core& core, const Account& account, const std::string& text, const std::string& signature,
    const std::string& serial);

// Every text that a person may see says that nothing here is real.
std::string Demo(const std::string& text);

// Shared by the markets' pages.

enum class RowPlace { Answer, BatchAnswer, List, History };

// What a change or cancel request names.
struct OrderChange {
    std::string code; // 0 cancel, 1 quantity, 2 price
    std::string id;
    std::string number;
    Decimal quantity;
    Decimal price;
    std::string priceType;
    std::optional<char> condition; // only futures name one
    std::string source;
    std::string clientId;
};

// Places an order, as often as a fault says, and writes one row for each.
using RowWriter
    = void (*)(PageRequest& request, const Order& order, RowPlace place, const Refusal& refusal, XmlWriter& xml);
void PlaceOrder(PageRequest& request, const Order& order, RowPlace place, RowWriter write, XmlWriter& xml);
void ChangeOrder(
    PageRequest& request, Account& account, const OrderChange& change, RowPlace place, RowWriter write, XmlWriter& xml);
// Refuses an order, counted from 1, with a row of its error alone, if a fault says so.
bool WriteRefusedRow(const PageRequest& request, int number, XmlWriter& xml);
// The same for an order of a batch, and for any whose `answer` throws a PageError.
void AnswerRow(const PageRequest& request, int number, XmlWriter& xml, const std::function<void()>& answer);
void ForEachRow(
    PageRequest& request, XmlWriter& xml, const std::function<void(Account&, const std::vector<std::string>&)>& each);

// Pages that take orders, made of a market's readers. `Least` is the number of values that a request must have.
template <auto ReadOrder, RowWriter Write, std::size_t Least> void AnswerNewOrder(PageRequest& request, XmlWriter& xml)
{
    if (request.values.size() < Least)
        throw PageError { "E030", "委託內容不完整" };
    xml.Open("Data");
    if (!WriteRefusedRow(request, 1, xml))
        PlaceOrder(request, ReadOrder(request.Single(), request.values, 0), RowPlace::Answer, Write, xml);
    xml.Close();
}

template <auto ReadChange, RowWriter Write, std::size_t Least> void AnswerChange(PageRequest& request, XmlWriter& xml)
{
    if (request.values.size() < Least)
        throw PageError { "E030", "改單內容不完整" };
    xml.Open("Data");
    if (!WriteRefusedRow(request, 1, xml))
        ChangeOrder(request, request.Single(), ReadChange(request.values, 0), RowPlace::Answer, Write, xml);
    xml.Close();
}

template <auto ReadNew, RowWriter Write> void AnswerNewOrders(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    ForEachRow(request, xml, [&](Account& account, const std::vector<std::string>& row) {
        PlaceOrder(request, ReadNew(account, row), RowPlace::BatchAnswer, Write, xml);
    });
    xml.Close();
}

// `ReadCancel` names the order of a row.
template <OrderChange (*ReadCancel)(const std::vector<std::string>&), RowWriter Write>
void AnswerCancels(PageRequest& request, XmlWriter& xml)
{
    xml.Open("Data");
    ForEachRow(request, xml, [&](Account& account, const std::vector<std::string>& row) {
        ChangeOrder(request, account, ReadCancel(row), RowPlace::BatchAnswer, Write, xml);
    });
    xml.Close();
}

// Of securities, here and in Hong Kong.
OrderChange ReadStockCancel(const std::vector<std::string>& row);

// How one market reads the rows of batches (the account first) and writes orders.
struct MarketRows {
    Order (*readNew)(const Account& account, const std::vector<std::string>& row);
    OrderChange (*readChange)(
        const std::vector<std::string>& row); // of the mixed pages: the account, then a change row
    RowWriter write;
};
extern const MarketRows StockRows;
extern const MarketRows FuturesRows;
extern const MarketRows HongKongRows;

// Orders and fills of the request's accounts in one market, with those of the dates `first` to `last` when given.
bool IsAsked(const PageRequest& request, const std::string& account);
bool IsBetween(const std::string& date, const std::string& first, const std::string& last); // empty: open
std::vector<const Order*> OrdersOf(PageRequest& request, Market market);
std::vector<const Order*> OldOrdersOf(
    PageRequest& request, Market market, const std::string& first, const std::string& last);
struct FillOfOrder {
    const Fill* fill;
    const Order* order;
};
std::vector<FillOfOrder> FillsOf(PageRequest& request, Market market);
std::vector<FillOfOrder> OldFillsOf(
    PageRequest& request, Market market, const std::string& first, const std::string& last);
std::vector<FillOfOrder> FillsBetween(PageRequest& request, Market market); // the dates in p0 and p1, by time

std::string StateText(const Order& order);
std::string NameOf(PageRequest& request, Market market, const std::string& code);
Instrument TradedNow(PageRequest& request, const Instrument& held); // on another board than when it was bought, perhaps
std::string ConditionNumber(char condition); // R 0, F 1, I 2
char ConditionLetter(const std::string& text); // of a letter or a number; R when empty
void Append(Attributes& attributes, Attributes more);

}
