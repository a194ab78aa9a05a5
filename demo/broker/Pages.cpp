/*
 * Answers the form requests of the trading pages. AnswerForm finds the page, applies the faults
 * that were asked for, checks stamp, accounts, password and signature, reads the parameters and
 * lets the page write its XML. A check or page that fails throws a PageError, which becomes an
 * error document. The other functions serve the pages: they place and change orders through the
 * ledger, keep the errors of single rows to those rows, and select orders and fills by market,
 * account and date. What they share travels in the PageRequest.
 */
#include "demo/broker/Pages.h"

#include "demo/broker/Cipher.h"

#include <algorithm>

namespace broker {

namespace {

bool Holds(const std::vector<std::string>& texts, const std::string& text)
{
    return std::find(texts.begin(), texts.end(), text) != texts.end();
}

// The stamp and what proves that it was not taken from another request.
void CheckStamp(Core& core, const Form& form)
{
    const Keys& keys = core.options.setup.keys;
    std::string stamp = form.Get("t0");
    if (form.Has("s2")) {
        // s2 holds the date in 8 digits and, if it has 14, the clock in the other 6; with another
        // length the date stands alone.
        Time time = Time::FromText(
            form.Get("s2").substr(0, 8) + " " + (form.Get("s2").size() == 14 ? form.Get("s2").substr(8) : ""));
        auto user = core.users.find(form.Get("u1"));
        if (!core.IsFresh(time) || user == core.users.end()
            || form.Get("s1") != Base64(Sha1(user->second.setup.password + form.Get("s2"))))
            throw PageError { "E011", "驗證碼錯誤" };
        return;
    }
    // The length comes first because substr(13) throws on a stamp that is too short. Eight
    // characters are the date and four the hours and minutes; the thirteenth is skipped, and the
    // last two are the seconds: 0930x15 after the date reads as 093015.
    if (stamp.size() != 15
        || !core.IsFresh(Time::FromText(stamp.substr(0, 8) + " " + stamp.substr(8, 4) + stamp.substr(13))))
        throw PageError { "E010", "請求時間與伺服器時間不符" };
    if (form.Get("t1") != CheckValue(keys, form.Get("u0"), stamp))
        throw PageError { "E011", "驗證碼錯誤" };
}

void CheckPassword(Core& core, const Form& form)
{
    if (!form.Has("u4"))
        return;
    auto password = DecipherField(core.options.setup.keys, form.Get("u4"));
    auto ids = Split(form.Get("u1"), ',');
    auto user = core.users.find(ids.empty() ? "" : ids.back()); // several accounts send the last one's
    if (!password || user == core.users.end() || *password != user->second.setup.password)
        throw PageError { "E001", "帳號或密碼錯誤" };
}

void FindAccounts(PageRequest& request, unsigned traits)
{
    Core& core = request.core;
    auto users = Split(request.form.Get("u1"), ',');
    request.session = core.FindSession(request.form.Get("u9"));
    if (!request.session)
        throw PageError { "E005", "連線已失效，請重新登入" };
    for (auto& id : Split(request.form.Get("u0"), ',')) {
        Account* account = core.ledger->FindAccount(id);
        if (!account && traits & UserOnly)
            continue;
        // Any session of the account's user will do, not just that of u9, so one request can cover
        // accounts of several users. For an unknown account this stays false, which keeps the next
        // test from dereferencing null.
        bool isLoggedIn = account && std::any_of(core.sessions.begin(), core.sessions.end(), [&](auto& entry) {
            return entry.second.user == account->user;
        });
        if (!isLoggedIn || !Holds(users, account->user))
            throw PageError { "E012", "帳號 " + id + " 未登入" };
        request.accounts.push_back(account);
    }
}

void ReadParameters(PageRequest& request, unsigned traits)
{
    const Form& form = request.form;
    if (traits & Batch) {
        auto count = std::size_t(std::max<std::int64_t>(0, Decimal::Parse(form.Get("p0")).Whole()));
        // Stops at the first gap: p0 = 3 with only p1 and p3 gives one row and E030. Rows beyond
        // the count are ignored, and a count of 0 or less is refused.
        for (std::size_t i = 1; i <= count && form.Has("p" + std::to_string(i)); ++i)
            request.rows.push_back(Split(form.Get("p" + std::to_string(i)), '|'));
        if (!count || request.rows.size() != count)
            throw PageError { "E030", "委託筆數不符" };
        return;
    }
    for (int i = 0; form.Has("p" + std::to_string(i)); ++i)
        request.values.push_back(form.Get("p" + std::to_string(i)));
}

// Holdings and money lag behind like orders and fills.
void TurnBack(PageRequest& request)
{
    // Replaces the pointers in the request itself, so the page reads the old state without
    // knowing. An account that is missing from the past keeps its present state.
    for (auto*& account : request.accounts) {
        auto then = std::ranges::find(request.past->accounts, account->Id(), &Account::Id);
        if (then != request.past->accounts.end())
            account = then->get();
    }
}

void StartDocument(Core& core, XmlWriter& xml)
{
    xml.AddXml("<?xml version=\"1.0\" encoding=\"big5\"?>\n");
    xml.Open("Result", { { "ServerTime", core.ServerTime().Text() }, { "ResetTime", "020000-013000" } });
}

// Equal requests of one account within one second: a client that sends again looks like this.
void CountRepeats(Core& core, const std::string& page, const Form& form, const std::vector<std::string>& orderIds)
{
    // The stamp is part of the key, so the same order sent with a later stamp counts as new.
    std::string key = page + " " + form.Get("u0") + " " + form.Get("t0") + form.Get("s2");
    for (auto& [name, value] : form.Fields())
        if (name[0] == 'p')
            key += "\n" + value;
    // An order keeps the count of its own request: 1 for those of the first, 2 for those of the
    // next equal one. Requests that ended in an error count as well.
    int& count = core.repeats[key];
    ++count;
    for (auto& id : orderIds)
        core.ledger->FindById(id)->order.arrivals = count;
}

}

Account& PageRequest::Single() const
{
    if (accounts.size() != 1)
        throw PageError { "E013", "請指定一個帳號" };
    return *accounts[0];
}

Account& PageRequest::AccountOf(const std::string& id) const
{
    // Searches only the accounts that FindAccounts let through, so a row can't reach one that the
    // request didn't name in u0.
    for (Account* account : accounts)
        if (account->Id() == id)
            return *account;
    throw PageError { "E012", "帳號 " + id + " 未登入" };
}

const std::string& PageRequest::ValueAt(const std::vector<std::string>& row, std::size_t index)
{
    // Static, so that the returned reference stays valid. A row that is too short reads as if its
    // last fields were empty.
    static const std::string empty;
    return index < row.size() ? row[index] : empty;
}

// Ignores case except for the two names below: their lower-case forms are equal, so the second of
// them could never be found otherwise. Answers null for an unknown name.
const Page* FindPage(const std::string& name)
{
    // Two pages differ only in the case of one letter.
    if (name == "ePositionlist" || name == "ePositionList")
        for (auto& page : MoneyPages())
            if (name == page.name)
                return &page;
    std::string wanted = Lower(name);
    for (auto pages :
        { LoginPages(), StockPages(), FuturesPages(), HongKongPages(), MoneyPages(), StandingPages(), MixedPages() })
        for (auto& page : pages)
            if (Lower(page.name) == wanted)
                return &page;
    return nullptr;
}

FormAnswer AnswerForm(Core& core, const std::string& name, const Form& form, const std::string& clientAddress,
    const std::vector<Fault>& faults)
{
    // The name has to be one that FindPage knows, for page is used without a test for null.
    const Page* page = FindPage(name);
    PageRequest request { .core = core, .form = form, .clientAddress = clientAddress };
    XmlWriter xml;
    FormAnswer answer { .result = "ok", .account = form.Get("u0") };
    try {
        // The faults come before the checks, so an erased session makes FindAccounts fail with
        // E005. An Error ends the loop, and faults after it have no effect.
        for (auto& fault : faults) {
            if (fault.kind == FaultKind::Error && fault.value == LockedUser.code)
                throw LockedUser;
            if (fault.kind == FaultKind::Error)
                throw PageError { fault.value.empty() ? BusyServer.code : fault.value, BusyServer.text };
            if (fault.kind == FaultKind::Expire)
                core.sessions.erase(form.Get("u9"));
            if (fault.kind == FaultKind::RowError)
                request.refusedRow = int(Decimal::Parse(fault.value).Whole());
            if (fault.kind == FaultKind::Double)
                request.copies = 2;
            request.undoesReductions |= fault.kind == FaultKind::Undone;
            if (fault.kind == FaultKind::Stale)
                request.past = &core.PastOf(fault);
            if (fault.kind == FaultKind::Halt && page->traits & OrderPage)
                core.ledger->SetHalted(true);
        }
        bool isAnonymous = page->traits & Anonymous || (page->traits & ShortForm && !form.Has("u9"));
        if (!isAnonymous) {
            CheckStamp(core, form);
            FindAccounts(request, page->traits);
            CheckPassword(core, form);
            if (page->traits & Signed)
                for (Account* account : request.accounts)
                    CheckSignature(core, *account, form.Get("ca1"), form.Get("ca2"), form.Get("ca3"));
            if (!(page->traits & (ManyAccounts | UserOnly)))
                request.Single();
        }
        // Pages that order or need a signature keep the live accounts, because what they do has to
        // reach the present books.
        if (request.past && !(page->traits & (OrderPage | Signed)))
            TurnBack(request);
        ReadParameters(request, page->traits);
        StartDocument(core, xml);
        page->answer(request, xml);
        xml.Close();
        answer.text = xml.TakeText();
    } catch (const PageError& error) {
        // The half-written document in xml is dropped; ErrorDocument starts a new one.
        answer.result = error.code;
        answer.text = ErrorDocument(core, error);
    }
    // Comes after success and PageError alike, so that the halt ends with this request.
    core.ledger->SetHalted(false);
    if (page->traits & OrderPage)
        CountRepeats(core, page->name, form, request.orderIds);
    answer.orderIds = request.orderIds;
    return answer;
}

void CheckSignature(Core& core, const Account& account, const std::string& text, const std::string& signature,
    const std::string& serial)
{
    if (!account.setup.needsSignature)
        return;
    if (signature.empty())
        throw PageError { "E020", "此帳號委託須附憑證簽章" };
    auto parts = Split(text, '|');
    // Compares whole parts: the id 12 isn't found in 123|5. A signature can't serve for an account
    // that its text doesn't name.
    bool isForAccount = std::find(parts.begin(), parts.end(), account.Id()) != parts.end();
    if (!isForAccount || !core.certificates.IsValid(account.user, text, signature, serial))
        throw PageError { "E021", "憑證簽章驗證失敗" };
}

std::string ErrorDocument(Core& core, const PageError& error)
{
    XmlWriter xml;
    StartDocument(core, xml);
    xml.Element("Error", { { "Code", error.code }, { "Msg", Demo(error.text) }, { "ExtraMsg", "" } });
    xml.Close();
    return xml.TakeText();
}

std::string Demo(const std::string& text)
{
    // An empty text means no message and stays empty, or a row without an error would seem to have
    // one.
    return text.empty() ? text : "【示範證券】" + text;
}

void PlaceOrder(PageRequest& request, const Order& order, RowPlace place, RowWriter write, XmlWriter& xml)
{
    for (int i = 0; i < request.copies; ++i) {
        // A refused order is made too, so its id is noted and the row shows its code. With two
        // copies the client sees only the first.
        const Order& placed = request.Books().Place(order);
        request.orderIds.push_back(placed.id);
        if (i == 0)
            write(request, placed, place, { placed.code, placed.codeText }, xml);
    }
}

void ChangeOrder(
    PageRequest& request, Account& account, const OrderChange& change, RowPlace place, RowWriter write, XmlWriter& xml)
{
    Ledger& books = request.Books();
    auto* entry = books.Find(account.Id(), change.id, change.number);
    Order asked;
    asked.account = account.Id();
    asked.id = change.id;
    asked.number = change.number;
    asked.priceType = change.priceType;
    asked.source = change.source;
    asked.clientId = change.clientId;
    if (!entry)
        return write(request, asked, place, { "E133", "查無此委託" }, xml);
    asked.condition = change.condition.value_or(entry->order.condition);
    // Kept now because ChangeQuantity may alter it and UndoReduction needs the old value.
    auto before = entry->order.current;
    Refusal refusal = change.code == "1" ? books.ChangeQuantity(*entry, change.quantity, asked)
        : change.code == "2"             ? books.ChangePrice(*entry, change.price, asked)
        : change.code == "0"             ? books.Cancel(*entry, asked)
                                         : Refusal { "E134", "改單類別錯誤" };
    // The row goes out before the undoing, so the client reads about the reduction and finds it
    // undone later.
    write(request, entry->order, place, refusal, xml);
    if (request.undoesReductions && change.code == "1" && entry->order.IsOpen())
        books.UndoReduction(*entry, before, asked);
}

bool WriteRefusedRow(const PageRequest& request, int number, XmlWriter& xml)
{
    if (number != request.refusedRow)
        return false;
    xml.Element("Row", { { "ErrCode", "E031" }, { "ErrMsg", Demo("此筆委託處理失敗") } });
    return true;
}

// Turns a PageError into a row of its own, so the rows after it are still answered; let through,
// it would replace the whole document. What the callback wrote before it threw stays in xml.
void AnswerRow(const PageRequest& request, int number, XmlWriter& xml, const std::function<void()>& answer)
{
    try {
        if (!WriteRefusedRow(request, number, xml))
            answer();
    } catch (const PageError& error) {
        xml.Element("Row", { { "ErrCode", error.code }, { "ErrMsg", Demo(error.text) } });
    }
}

void ForEachRow(
    PageRequest& request, XmlWriter& xml, const std::function<void(Account&, const std::vector<std::string>&)>& each)
{
    // AccountOf runs inside the callback, so an unknown account in the first field spoils only its
    // own row.
    for (int number = 1; auto& row : request.rows)
        AnswerRow(request, number++, xml, [&] { each(request.AccountOf(PageRequest::ValueAt(row, 0)), row); });
}

bool IsAsked(const PageRequest& request, const std::string& account)
{
    return std::any_of(
        request.accounts.begin(), request.accounts.end(), [&](auto* asked) { return asked->Id() == account; });
}

bool IsBetween(const std::string& date, const std::string& first, const std::string& last)
{
    // Dates compare as text, which works while both have the year first and the same width. An
    // empty first or last leaves that end open.
    return date >= first && (last.empty() || date <= last);
}

std::vector<const Order*> OrdersOf(PageRequest& request, Market market)
{
    std::vector<const Order*> orders;
    auto add = [&](const Order& order) {
        if (order.market == market && IsAsked(request, order.account))
            orders.push_back(&order);
    };
    if (request.past)
        std::ranges::for_each(request.past->orders, add);
    else
        std::ranges::for_each(request.Books().Entries(), add, &Ledger::Entry::order);
    return orders;
}

std::vector<const Order*> OldOrdersOf(
    PageRequest& request, Market market, const std::string& first, const std::string& last)
{
    std::vector<const Order*> orders;
    // Old orders go by the calendar day of their creation, old fills by their trade date, which
    // can be the next day for an evening session.
    for (auto& order : request.Books().OldOrders())
        if (order.market == market && IsAsked(request, order.account)
            && IsBetween(order.created.DateText(), first, last))
            orders.push_back(&order);
    return orders;
}

std::vector<FillOfOrder> FillsOf(PageRequest& request, Market market)
{
    std::vector<FillOfOrder> fills;
    for (auto& fill : request.past ? request.past->fills : request.Books().Fills()) {
        if (!IsAsked(request, fill.account))
            continue;
        // The market comes from the order, and a fill whose order isn't found is left out. The
        // lookup uses the live books even when the fills are from the past.
        const Order* order = request.Books().OrderOf(fill);
        if (order && order->market == market)
            fills.push_back({ &fill, order });
    }
    return fills;
}

std::vector<FillOfOrder> OldFillsOf(
    PageRequest& request, Market market, const std::string& first, const std::string& last)
{
    std::vector<FillOfOrder> fills;
    for (auto& fill : request.Books().OldFills()) {
        if (!IsAsked(request, fill.account) || !IsBetween(fill.tradeDate, first, last))
            continue;
        const Order* order = request.Books().OrderOf(fill);
        if (order && order->market == market)
            fills.push_back({ &fill, order });
    }
    return fills;
}

std::vector<FillOfOrder> FillsBetween(PageRequest& request, Market market)
{
    // The first two parameters are the first and last trade date. Old fills come before today's,
    // and the stable sort keeps that order for equal times.
    auto fills = OldFillsOf(request, market, request.P(0), request.P(1));
    for (auto& fill : FillsOf(request, market))
        if (IsBetween(fill.fill->tradeDate, request.P(0), request.P(1)))
            fills.push_back(fill);
    std::ranges::stable_sort(fills, {}, [](auto& fill) { return fill.fill->time; });
    return fills;
}

std::string StateText(const Order& order)
{
    // A new state needs its case here, or it is shown as an empty text.
    switch (order.state) {
    case State::PreOrder:
        return Demo("預約單");
    case State::Taken:
        return Demo("委託傳送中");
    case State::Working:
        return Demo("委託成功");
    case State::PartlyFilled:
        return Demo("部分成交");
    case State::PartlyCancelled:
        return Demo("部分成交，餘量取消");
    case State::Filled:
        return Demo("完全成交");
    case State::Cancelled:
        return Demo("已取消");
    case State::RefusedByBroker:
    case State::RefusedByExchange:
        return Demo("委託失敗");
    }
    return "";
}

std::string NameOf(PageRequest& request, Market market, const std::string& code)
{
    auto instrument = request.Books().Prices().Find(market, code);
    return instrument ? instrument->name : code;
}

Instrument TradedNow(PageRequest& request, const Instrument& held)
{
    return request.Books().Prices().Find(held.market, held.code).value_or(held);
}

std::string ConditionNumber(char condition)
{
    return condition == 'F' ? "1" : condition == 'I' ? "2" : "0";
}

char ConditionLetter(const std::string& text)
{
    // Takes the letter or the number that ConditionNumber gives; anything else, even an empty
    // text, becomes R.
    if (text == "F" || text == "1")
        return 'F';
    return text == "I" || text == "2" ? 'I' : 'R';
}

void Append(Attributes& attributes, Attributes more)
{
    attributes.insert(attributes.end(), more.begin(), more.end());
}

}
