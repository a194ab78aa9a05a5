#include "libs/broker/ReportChannel.h"

#include "libs/broker/Reports.h"
#include "platform/base/clock.h"
#include "platform/text/mbcs.h"

#include <algorithm>

namespace {

constexpr int ConnectMs = 4000;
constexpr int SilenceMs = 40'000; // the broker answers within 25 seconds, with nothing if need be
constexpr int LostMs = 10'000; // it answers at once when it needn't wait, and its machine always does
constexpr int Forbidden = 403;
constexpr std::int64_t Second = 1'000'000;
constexpr auto OwnChannel = "1";

std::string_view TakeUntil(std::string_view& text, char separator)
{
    auto part = text.substr(0, text.find(separator));
    text.remove_prefix(std::min(text.size(), part.size() + 1));
    return part;
}

// Something on the way may answer in the broker's place. An empty line says nothing.
bool AreLines(std::string_view text)
{
    auto isOfNumber = [](unsigned char c) { return std::isdigit(c) || std::isspace(c); };
    while (!text.empty()) {
        auto line = TakeUntil(text, '\n');
        if (!std::ranges::all_of(TakeUntil(line, '\t'), isOfNumber))
            return false;
    }
    return true;
}

}

ReportChannel::ReportChannel(
    const Address& address, std::function<void()> onSessionEnded, std::function<void()> onRefused)
    : m_address(address)
    , m_onSessionEnded(std::move(onSessionEnded))
    , m_onRefused(std::move(onRefused))
    , m_thread([this] { Listen(); })
{
}

ReportChannel::~ReportChannel()
{
    {
        std::lock_guard guard(m_lock);
        m_isStopping = true;
    }
    m_stopped.notify_all();
    m_http.Cancel();
    m_thread.join();
}

void ReportChannel::Listen()
{
    std::int64_t nextAsk = 0;
    for (int failures = 0; Pause(failures, nextAsk);) {
        bool waits = m_isUp; // the first answer comes at once, to show that the line stands
        auto lastLine = m_address.lastLine, askedAt = GetSteadyTime();
        auto reply = Ask(lastLine, waits);
        if (reply.error == HttpCancelled)
            return;
        if (reply && !Read(reply.body)) {
            SetUp(false);
            return m_onSessionEnded();
        }
        if (reply && !m_missing.empty())
            reply = FetchMissing();
        SetUp(static_cast<bool>(reply));
        if (reply && failures)
            TellGap();
        failures = reply ? 0 : failures + 1;
        nextAsk = waits && m_address.lastLine == lastLine ? askedAt + Second : 0; // not every broker holds a request
        if (failures % 2 == 0) // at the first failure, then in ever longer pauses
            continue;
        gxp::PostNotice({ .tsid = m_address.tsid, .uid = m_address.uid, .code = GXP_STATE_SILENT });
        if (reply.status == Forbidden)
            m_onRefused();
    }
}

HttpReply ReportChannel::Ask(std::int64_t lastLine, bool waits)
{
    auto reply
        = m_http.Send({ .address = FormatText("%s/report?seq=%d%s", m_address.base, lastLine, waits ? "" : "&wait=0"),
            .headers = { { "X-KV-UID", m_address.uid }, { "X-KV-AUTHKEY", m_address.authKey } },
            .connectTimeoutMs = ConnectMs,
            .receiveTimeoutMs = waits ? SilenceMs : LostMs,
            .lostAfterMs = LostMs,
            .proxy = m_address.proxy,
            .followsRedirects = false,
            .usesCookies = false });
    if (reply && !AreLines(reply.body))
        reply.error = HttpInvalidReply;
    return reply;
}

bool ReportChannel::Read(const std::string& body)
{
    for (std::string_view rest = body; !rest.empty();) {
        auto line = TakeUntil(rest, '\n');
        auto number = std::atoll(CString(TakeUntil(line, '\t')));
        CString channel = TakeUntil(line, '\t');
        CString account = TakeUntil(line, '\t');
        if (channel == "kicked")
            return false;
        constexpr int FirstLine = 1; // again: the server has begun anew
        if (number <= m_address.lastLine && number != FirstLine)
            continue;
        auto expected = std::exchange(m_address.lastLine, number) + 1;
        bool isLost = channel == "lost";
        if (expected != number || isLost) {
            m_missing.emplace_back(expected, isLost ? number : number - 1);
            TellGap();
        }
        Add(channel, account, line);
    }
    return true;
}

void ReportChannel::Add(const CString& channel, const CString& account, std::string_view text) const
{
    if (channel == OwnChannel)
        gxp::AddReport(m_address.tsid, m_address.uid, account, FromBig5(text));
    else if (!text.empty())
        gxp::AddFollowedLine(channel, account, FromBig5(text));
}

// The lists of the user's own accounts are asked for as a whole after a gap. But his notices come from these lines
// alone, and so does all that he hears of accounts that he follows.
HttpReply ReportChannel::FetchMissing()
{
    auto reply = Ask(m_missing.front().first - 1, false);
    if (!reply)
        return reply; // they are asked for again after the next answer
    for (std::string_view rest = reply.body; !rest.empty();) {
        auto line = TakeUntil(rest, '\n');
        auto number = std::atoll(CString(TakeUntil(line, '\t')));
        CString channel = TakeUntil(line, '\t');
        CString account = TakeUntil(line, '\t');
        bool isMissing = std::ranges::any_of(
            m_missing, [&](const Range& range) { return number >= range.first && number <= range.second; });
        if (isMissing)
            Add(channel, account, line);
    }
    m_missing.clear();
    return reply;
}

void ReportChannel::SetUp(bool isUp)
{
    if (m_isUp.exchange(isUp) != isUp)
        gxp::PostChannelState(isUp);
}

void ReportChannel::TellGap() const
{
    gxp::PostNotice({ .tsid = m_address.tsid, .uid = m_address.uid, .code = GXP_STATE_RECONNECTED, .hasFill = true });
}

// At once after the first failure, then ever more patiently.
bool ReportChannel::Pause(int failures, std::int64_t nextAsk)
{
    std::chrono::milliseconds pause(failures < 2 ? 0 : std::min(100 << std::min(failures - 2, 6), 5000));
    std::unique_lock guard(m_lock);
    return !m_stopped.wait_for(guard,
        std::max<std::chrono::microseconds>(pause, std::chrono::microseconds(nextAsk - GetSteadyTime())),
        [this] { return m_isStopping; });
}
