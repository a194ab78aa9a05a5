#include "demo/broker/TestBroker.h"

#include "demo/broker/AnswerFaults.h"
#include "demo/broker/Cipher.h"
#include "demo/broker/Control.h"
#include "demo/broker/HttpServer.h"
#include "demo/broker/News.h"
#include "demo/broker/Pages.h"
#include "demo/broker/WebSite.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <regex>
#include <zlib.h>

namespace broker {

namespace {

constexpr int PollSeconds = 25;
constexpr int TickMs = 50;

// How a request came and how its answer must go.
struct Envelope {
    std::string method; // "", "M1", "M2"
    std::string cipherKey;
    std::string user;
};

std::string Gzip(std::string_view bytes)
{
    z_stream stream {};
    deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, 15 + 16, 8, Z_DEFAULT_STRATEGY);
    std::string result(deflateBound(&stream, bytes.size()) + 32, '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = uInt(bytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(result.data());
    stream.avail_out = uInt(result.size());
    deflate(&stream, Z_FINISH);
    result.resize(stream.total_out);
    deflateEnd(&stream);
    return result;
}

// The page's name without its folder and ".aspx".
std::string PageName(const std::string& path)
{
    std::string name = path.substr(path.rfind('/') + 1);
    return Lower(name).ends_with(".aspx") ? name.substr(0, name.size() - 5) : "";
}

bool IsSecret(const std::string& field)
{
    return field == "u4" || field == "s0" || field == "s1" || field == "t1" || field.starts_with("ca");
}

std::int64_t Number(const Fault& fault)
{
    return Decimal::Parse(fault.value).Whole();
}

// The form text of a request; throws PageError when it can't be deciphered.
std::string OpenEnvelope(Core& core, const HttpRequest& request, Envelope& envelope)
{
    std::string method = request.Header("x-kv-encmethod");
    if (method.empty())
        return request.body;
    std::string text;
    if (method == "M1") {
        int date = 0;
        int index = 0;
        if (std::sscanf(request.Header("x-kv-enckey").c_str(), "%d-%d", &date, &index) != 2 || date < 0 || index < 0)
            throw PageError { "E040", "無法解密" };
        text = Rc4(StreamKey(core.options.setup.keys, date, index), request.body);
        text = text.substr(0, text.find('\0'));
    } else if (method == "M2") {
        auto session = std::find_if(core.sessions.begin(), core.sessions.end(),
            [&](auto& entry) { return entry.second.checkKey == request.Header("x-kv-sschkkey"); });
        if (session == core.sessions.end())
            throw PageError { "E005", "連線已失效，請重新登入" };
        envelope.cipherKey = session->second.cipherKey;
        envelope.user = session->second.user;
        text = DecipherBlocks(envelope.cipherKey, request.body).value_or("");
        auto users = FromBase64(request.Header("x-kv-ssuidlist"));
        if (!users || DecipherBlocks(envelope.cipherKey, *users) != envelope.user)
            throw PageError { "E040", "無法解密" };
    }
    std::string mark = "&Enc=" + method;
    if (!text.ends_with(mark))
        throw PageError { "E040", "無法解密" };
    envelope.method = method;
    text.resize(text.size() - mark.size());
    Form form(text);
    if (!envelope.user.empty() && form.Has("u1") && form.Get("u1") != envelope.user) // short forms name nobody
        throw PageError { "E012", "帳號未登入" };
    return text;
}

void Seal(const Keys& keys, Time now, const Envelope& envelope, const std::vector<Fault>& faults, HttpReply& reply)
{
    if (FindFault(faults, FaultKind::WrongMethod) && Number(*FindFault(faults, FaultKind::WrongMethod)) == 1) {
        reply.headers.emplace_back("X-KV-EncMethod", "M2");
        reply.body = EncipherBlocks(RandomBytes(32), reply.body);
    } else if (envelope.method == "M1") {
        int index = now.TimeOfDay() / 100 % 100 + now.TimeOfDay() % 100;
        int keyIndex = FindFault(faults, FaultKind::WrongKey) ? index + 1 : index;
        reply.headers.emplace_back("X-KV-EncMethod", FindFault(faults, FaultKind::WrongMethod) ? "m1" : "M1");
        reply.headers.emplace_back("X-KV-EncKey", now.DateText() + "-" + std::to_string(index));
        reply.body = Rc4Text(StreamKey(keys, now.Date(), keyIndex), reply.body);
    } else if (envelope.method == "M2") {
        reply.headers.emplace_back("X-KV-EncMethod", "M2");
        reply.body = EncipherBlocks(
            FindFault(faults, FaultKind::WrongKey) ? RandomBytes(32) : envelope.cipherKey, std::move(reply.body));
    }
}

std::string HostileXml(std::int64_t kind)
{
    std::string start = "<?xml version=\"1.0\" encoding=\"big5\"?>\n";
    auto repeat = [](const std::string& text, int count) {
        std::string result;
        for (int i = 0; i < count; ++i)
            result += text;
        return result;
    };
    if (kind == 1)
        return start
            + "<!DOCTYPE Result [<!ENTITY x SYSTEM \"file:///etc/hostname\">]><Result><Error Code=\"&x;\" "
              "Msg=\"&x;\"/>&x;</Result>";
    if (kind == 2)
        return start + "<Result>" + repeat("<Data>", 100000) + repeat("</Data>", 100000) + "</Result>";
    if (kind == 3)
        return start + "<Result><Data><" + std::string(1 << 20, 'n') + "/></Data></Result>";
    std::string entities = "<!ENTITY e0 \"demonstration\">";
    for (int i = 1; i < 10; ++i)
        entities += "<!ENTITY e" + std::to_string(i) + " \"" + repeat("&e" + std::to_string(i - 1) + ";", 10) + "\">";
    return start + "<!DOCTYPE Result [" + entities + "]><Result><Data><Row OrderNo=\"&e9;\">&e9;</Row></Data></Result>";
}

void SpoilText(const std::vector<Fault>& faults, HttpReply& reply)
{
    if (auto* fault = FindFault(faults, FaultKind::Hostile))
        reply.body = HostileXml(Number(*fault));
    if (auto* fault = FindFault(faults, FaultKind::WrongText))
        reply.body = Number(*fault) == 1 ? reply.body + RandomBytes(2000) : FromBig5(reply.body);
    auto replace = [&](const char* pattern, const std::string& by) {
        reply.body = std::regex_replace(reply.body, std::regex(pattern), by);
    };
    if (FindFault(faults, FaultKind::Mute))
        replace("(Msg)=\"[^\"]*\"", "$1=\"\"");
    if (FindFault(faults, FaultKind::Separators))
        replace("(Q\\w*)=\"(\\d{1,3})(\\d{3})\"", "$1=\"$2,$3.00\"");
    if (auto* fault = FindFault(faults, FaultKind::WrongTime)) {
        std::smatch time;
        if (std::regex_search(reply.body, time, std::regex("ServerTime=\"([^\"]*)\"")))
            replace("ServerTime=\"[^\"]*\"",
                "ServerTime=\"" + (Time::FromText(time[1].str()) + Number(*fault) * 1000).Text() + "\"");
    }
    if (auto* fault = FindFault(faults, FaultKind::BadXml)) {
        auto kind = Number(*fault);
        reply.body = kind == 2 ? ""
            : kind == 1        ? "<html><body><p>Demonstration broker: service unavailable<br></body></html>"
                               : reply.body.substr(0, reply.body.size() * 2 / 3) + "<Row \"";
    }
    if (auto* fault = FindFault(faults, FaultKind::Status)) {
        reply.status = int(Number(*fault));
        reply.body = "Demonstration broker: no answer";
    }
}

void SpoilTransport(const std::vector<Fault>& faults, HttpReply& reply)
{
    if (FindFault(faults, FaultKind::BadGzip)) {
        reply.headers.emplace_back("Content-Encoding", "gzip");
        reply.body = Gzip(reply.body);
        for (std::size_t i = 10; i < reply.body.size(); i += 3)
            reply.body[i] = char(~reply.body[i]);
    }
    if (FindFault(faults, FaultKind::BigHead))
        for (int i = 0; i < 20; ++i)
            reply.headers.insert(reply.headers.begin(), { "X-Filling-" + std::to_string(i), std::string(90, 'x') });
    if (auto* fault = FindFault(faults, FaultKind::WrongSize))
        reply.excess = Number(*fault);
    if (auto* fault = FindFault(faults, FaultKind::Endless))
        reply.endlessBytes = fault->value.empty() ? 1ull << 30 : std::uint64_t(Number(*fault));
    if (auto* fault = FindFault(faults, FaultKind::Cut))
        reply.cutAfter = Number(*fault);
    if (FindFault(faults, FaultKind::Lost))
        reply.cutAfter = 0;
}

}

struct TestBroker::Parts {
    Core core;
    News news;
    std::unique_ptr<HttpServer> server;
    std::thread clock;
    std::condition_variable stopped;

    explicit Parts(Options options)
        : core(std::move(options))
        , news(core)
    {
    }

    bool AcceptHead(const HttpRequest& request)
    {
        if (request.path.starts_with("/control/"))
            return true;
        std::string page = request.path.starts_with("/rws/") ? request.path : PageName(request.path);
        std::lock_guard guard(core.lock);
        // Only "refuse" may hit here; the others wait until the request is read.
        return !core.TakeRefusal(page);
    }

    HttpReply Answer(const HttpRequest& request)
    {
        if (request.path.starts_with("/control/"))
            return AnswerControl(core, request);
        if (request.path.starts_with("/rws/"))
            return AnswerNews(request);
        if (request.path.ends_with("/report"))
            return AnswerReport(request);
        if (auto page = AnswerWebSite(core, request))
            return *page;
        return AnswerPage(request);
    }

    // What the faults that were taken at this clearing hold up, until the next one.
    void HoldUp(FaultKind kind, const std::vector<Fault>& faults, int clearing, std::unique_lock<std::mutex>& guard)
    {
        if (auto* fault = FindFault(faults, kind))
            stopped.wait_for(guard, std::chrono::milliseconds(Number(*fault)),
                [=, this] { return core.isStopping || core.faultClearings != clearing; });
    }
    void HoldAnswer(const std::vector<Fault>& faults, int clearing)
    {
        std::unique_lock guard(core.lock);
        HoldUp(FaultKind::Slow, faults, clearing, guard);
    }

    HttpReply AnswerPage(const HttpRequest& request)
    {
        std::string page = PageName(request.path);
        if (!FindPage(page))
            return { .status = 404, .body = "Demonstration broker: no such page", .contentType = "text/plain" };
        if (request.method != "POST")
            return { .status = 405, .body = "Demonstration broker: POST only", .contentType = "text/plain" };
        HttpReply reply;
        std::vector<Fault> faults;
        int clearing = 0;
        Envelope envelope;
        Time now;
        {
            std::unique_lock guard(core.lock);
            core.CatchUp();
            FormAnswer answer;
            Arrival arrival { .page = Lower(page) };
            try {
                Form form(OpenEnvelope(core, request, envelope));
                faults = core.TakeFaults(page, form.Get("u0"));
                clearing = core.faultClearings;
                HoldUp(FaultKind::Late, faults, clearing, guard); // the client may be gone before it arrives
                core.CatchUp();
                answer = AnswerUnderFaults(core, page, form, "127.0.0.1", faults);
                arrival.stamp = form.Get("t0");
                for (auto& [name, value] : form.Fields()) {
                    if (name[0] == 'p')
                        arrival.parameters.push_back(value);
                    else if (!IsSecret(name))
                        arrival.fields.push_back(name);
                }
            } catch (const PageError& error) {
                answer.result = error.code;
                answer.text = ErrorDocument(core, error);
            }
            arrival.account = answer.account;
            arrival.orderIds = answer.orderIds;
            arrival.result = answer.result;
            reply.body = std::move(answer.text);
            SpoilText(faults, reply);
            now = core.ServerTime();
            for (auto& fault : faults)
                if (fault.kind != FaultKind::Slow && fault.kind != FaultKind::Double)
                    arrival.result = FaultKindText(fault.kind);
            core.arrivals.push_back(std::move(arrival));
        }
        Seal(core.options.setup.keys, now, envelope, faults, reply);
        SpoilTransport(faults, reply);
        bool wantsGzip = request.Header("accept-encoding").find("gzip") != std::string::npos;
        bool canShrink = envelope.method.empty() && reply.body.size() > 1000; // what is enciphered does not
        if (wantsGzip && canShrink && !FindFault(faults, FaultKind::BadGzip)) {
            reply.body = Gzip(reply.body);
            reply.headers.emplace_back("Content-Encoding", "gzip");
        }
        HoldAnswer(faults, clearing);
        return reply;
    }

    HttpReply AnswerNews(const HttpRequest& request)
    {
        HttpReply reply;
        std::vector<Fault> faults;
        int clearing = 0;
        {
            std::lock_guard guard(core.lock);
            core.CatchUp();
            faults = core.TakeFaults(request.path, "");
            clearing = core.faultClearings;
            reply = news.Answer(request);
            SpoilText(faults, reply);
            SpoilTransport(faults, reply);
        }
        HoldAnswer(faults, clearing);
        return reply;
    }

    // Holds the request until there is something to tell.
    HttpReply AnswerReport(const HttpRequest& request)
    {
        HttpReply reply { .contentType = "text/plain; charset=big5" };
        std::int64_t last = Decimal::Parse(Form(request.query).Get("seq")).Whole();
        std::string user = request.Header("x-kv-uid");
        std::unique_lock guard(core.lock);
        auto mayRead = [&] {
            return std::any_of(core.sessions.begin(), core.sessions.end(), [&](auto& entry) {
                return entry.second.user == user && entry.second.authKey == request.Header("x-kv-authkey");
            });
        };
        bool wasLoggedIn = mayRead();
        if (core.TakeReportFault(FaultKind::CutReport, "")) {
            reply.cutAfter = 0;
            return reply;
        }
        if (core.TakeReportFault(FaultKind::BarReport, ""))
            return { .status = 403 };
        auto collect = [&] {
            reply.body.clear();
            if (last > core.LastReport(user))
                last = 0; // counted before the lines began anew
            for (auto& line : core.Reports()) {
                if (line.number <= last || line.user != user)
                    continue;
                if (core.LosesLine(line))
                    continue;
                if (line.text.empty() && mayRead())
                    continue; // an older login was sent away, not this one
                reply.body += std::to_string(line.number)
                    + (line.text.empty() ? "\tkicked\n"
                                         : "\t" + line.channel + "\t" + line.account + "\t" + ToBig5(line.text) + "\n");
            }
            if (reply.body.empty() && core.LastReport(user) > last && mayRead())
                reply.body = std::to_string(core.LastReport(user)) + "\tlost\n";
            return !reply.body.empty();
        };
        if (!wasLoggedIn && !core.WasLoggedIn(user, request.Header("x-kv-authkey")))
            return { .status = 403, .body = "Demonstration broker: log in first", .contentType = "text/plain" };
        core.reported.wait_for(guard, std::chrono::seconds(Form(request.query).Get("wait") == "0" ? 0 : PollSeconds),
            [&] { return core.isStopping || collect(); });
        return reply;
    }

    void RunClock()
    {
        std::unique_lock guard(core.lock);
        while (!stopped.wait_for(guard, std::chrono::milliseconds(TickMs), [this] { return core.isStopping; }))
            core.CatchUp();
    }
};

TestBroker::TestBroker(Options options)
    : m_parts(std::make_unique<Parts>(std::move(options)))
{
    Parts& parts = *m_parts;
    parts.server = std::make_unique<HttpServer>(
        parts.core.options.port, [&parts](auto& request) { return parts.AcceptHead(request); },
        [&parts](auto& request) { return parts.Answer(request); });
    std::lock_guard guard(parts.core.lock);
    parts.core.address = "http://127.0.0.1:" + std::to_string(parts.server->Port());
    if (parts.core.options.speed > 0 || parts.core.options.prices->Clock())
        parts.clock = std::thread([&parts] { parts.RunClock(); });
}

TestBroker::~TestBroker()
{
    {
        std::lock_guard guard(m_parts->core.lock);
        m_parts->core.isStopping = true;
    }
    m_parts->stopped.notify_all();
    m_parts->core.reported.notify_all();
    if (m_parts->clock.joinable())
        m_parts->clock.join();
    m_parts->server.reset();
}

std::uint16_t TestBroker::Port() const
{
    return m_parts->server->Port();
}
std::string TestBroker::Address() const
{
    return "http://" + NewsHost() + "/";
}
std::string TestBroker::QueryBase() const
{
    return Address() + "q/";
}
std::string TestBroker::OrderBase() const
{
    return Address() + "o/";
}
std::string TestBroker::HKQueryBase() const
{
    return Address() + "hkq/";
}
std::string TestBroker::HKOrderBase() const
{
    return Address() + "hko/";
}
std::string TestBroker::ReportBase() const
{
    return Address() + "r";
}
std::string TestBroker::NewsHost() const
{
    return "127.0.0.1:" + std::to_string(Port());
}
int TestBroker::Connections() const
{
    return m_parts->server->Connections();
}

const Keys& TestBroker::SharedKeys() const
{
    return m_parts->core.options.setup.keys;
}

std::string TestBroker::Password(const std::string& user) const
{
    std::lock_guard guard(m_parts->core.lock);
    auto found = m_parts->core.users.find(user);
    return found == m_parts->core.users.end() ? std::string() : found->second.setup.password;
}

std::string TestBroker::Certificate(const std::string& user) const
{
    std::lock_guard guard(m_parts->core.lock);
    auto& core = m_parts->core;
    return core.users.contains(user) ? core.certificates.Issue(user, core.users[user].setup.certificateDays)
                                     : core.certificates.Issue(user);
}

void TestBroker::SaveCertificates(const std::string& folder) const
{
    std::filesystem::create_directories(folder);
    for (auto& user : m_parts->core.options.setup.users) {
        if (std::ranges::any_of(user.accounts, &AccountSetup::needsSignature))
            WritePrivateFile(folder + "/" + user.id + ".pem", Certificate(user.id));
    }
    WritePrivateFile(folder + "/Publisher.pem", m_parts->core.update.publisherKey);
}

std::vector<std::string> TestBroker::Accounts(const std::string& user, Market market) const
{
    std::lock_guard guard(m_parts->core.lock);
    std::vector<std::string> ids;
    for (auto& account : m_parts->core.ledger->Accounts())
        if (account->user == user && account->setup.market == market)
            ids.push_back(account->Id());
    return ids;
}

Time TestBroker::Now() const
{
    std::lock_guard guard(m_parts->core.lock);
    return m_parts->core.ledger->Now();
}

void TestBroker::SetTime(Time time)
{
    std::lock_guard guard(m_parts->core.lock);
    m_parts->core.SetTime(time);
}

void TestBroker::Advance(std::int64_t ms)
{
    std::lock_guard guard(m_parts->core.lock);
    m_parts->core.Advance(ms);
}

void TestBroker::SetPrice(const std::string& code, Decimal price, Decimal size)
{
    std::lock_guard guard(m_parts->core.lock);
    m_parts->core.ledger->SetPrice(code, price, size);
}

void TestBroker::ClearPrices()
{
    std::lock_guard guard(m_parts->core.lock);
    m_parts->core.ledger->ClearPrices();
}

void TestBroker::SetFault(const Fault& fault)
{
    std::lock_guard guard(m_parts->core.lock);
    m_parts->core.SetFault(fault);
}

void TestBroker::ClearFaults()
{
    std::lock_guard guard(m_parts->core.lock);
    m_parts->core.ClearFaults();
    m_parts->stopped.notify_all();
}

int TestBroker::FaultHits() const
{
    std::lock_guard guard(m_parts->core.lock);
    return m_parts->core.faultHits;
}

std::vector<Order> TestBroker::Orders(const std::string& account) const
{
    std::lock_guard guard(m_parts->core.lock);
    std::vector<Order> orders;
    for (auto& entry : m_parts->core.ledger->Entries())
        if (account.empty() || entry.order.account == account)
            orders.push_back(entry.order);
    return orders;
}

std::vector<Fill> TestBroker::Fills(const std::string& account) const
{
    std::lock_guard guard(m_parts->core.lock);
    std::vector<Fill> fills = m_parts->core.ledger->Fills();
    std::erase_if(fills, [&](auto& fill) { return !account.empty() && fill.account != account; });
    return fills;
}

std::vector<Arrival> TestBroker::Arrivals() const
{
    std::lock_guard guard(m_parts->core.lock);
    return m_parts->core.arrivals;
}

Decimal TestBroker::Cash(const std::string& account, const std::string& currency) const
{
    std::lock_guard guard(m_parts->core.lock);
    Account* found = m_parts->core.ledger->FindAccount(account);
    return found ? found->Cash(currency) : Decimal();
}

Decimal TestBroker::Holding(const std::string& account, const std::string& code) const
{
    std::lock_guard guard(m_parts->core.lock);
    Decimal held;
    if (Account* found = m_parts->core.ledger->FindAccount(account))
        for (auto& stake : found->stakes)
            if (stake->instrument.code == code)
                held += stake->Signed();
    return held;
}

void TestBroker::Reset()
{
    std::lock_guard guard(m_parts->core.lock);
    m_parts->core.Restart();
}

}
