#include "demo/broker/SiteNotices.h"

#include "libs/market/DataSets.h"
#include "libs/market/Feed.h"
#include "libs/market/Random.h"

#include <algorithm>
#include <cmath>

namespace broker {

namespace {

int DateOf(std::string text)
{
    std::erase(text, '-');
    return std::atoi(text.c_str());
}

HttpReply BrokersOfPeriod(const market::Feed& feed, const Form& query)
{
    constexpr int DaysRead = 1500;
    auto symbols = feed.Symbols();
    auto number = symbols->Find(query.Get("b"));
    int start = DateOf(query.Get("sD")), end = DateOf(query.Get("ed"));
    auto brokers = feed.InfoTable(market::InfoMakers);
    if (number == market::NoSymbol || !brokers)
        return SitePage("查無商品", "<p>找不到「" + EscapeHtml(query.Get("b")) + "」。</p>");
    double volume = 0;
    for (auto& bar : feed.Bars(number, { .count = DaysRead }, feed.Now()))
        volume += bar.date >= start && bar.date <= end ? bar.volume : 0;

    // Each has a share of its own in both sides of the volume.
    auto seed = market::Hash(static_cast<std::uint64_t>(number), start, end);
    auto shareOf = [&](std::size_t broker, int side) { return 0.2 + market::Unit(market::Hash(seed, broker, side)); };
    double shares[2] {};
    for (std::size_t i = 0; i < brokers->rows.size(); ++i)
        for (int side : { 0, 1 })
            shares[side] += shareOf(i, side);
    std::vector<std::pair<double, std::string>> buyers, sellers;
    for (std::size_t i = 0; i < brokers->rows.size(); ++i) {
        double bought = std::round(volume * shareOf(i, 0) / shares[0]);
        double sold = std::round(volume * shareOf(i, 1) / shares[1]);
        auto row = Row({ brokers->rows[i][1], Fixed(bought, 0), Fixed(sold, 0), Fixed(bought - sold, 0) });
        (bought > sold ? buyers : sellers).emplace_back(std::abs(bought - sold), row);
    }
    auto list = [](auto& rows) {
        std::ranges::sort(rows, std::greater());
        std::string html = Row({ "券商", "買進", "賣出", "買賣超" }, "th");
        for (auto& [difference, row] : rows)
            html += row;
        return html;
    };
    return SitePage(TitleOf(symbols->At(number)) + " 主力進出 " + DateText(start) + " - " + DateText(end),
        "<p>期間成交量 " + Fixed(volume, 0) + " 張</p><main>" + Section("買超", list(buyers))
            + Section("賣超", list(sellers)) + "</main>");
}

}

std::optional<HttpReply> AnswerNotices(const market::Feed& feed, const std::string& path, const Form& query)
{
    if (path == "/zoltweb/qov3.aspx" && query.Get("C") == "310")
        return BrokersOfPeriod(feed, query);
    if (path == "/zoltweb/notice.html")
        return SitePage("示範公告",
            "<p>歡迎使用示範帳號。所有報價、新聞與成交均為虛構，委託只會送到示範證券。</p>"
            "<p>勾選下方「下次不再通知我」後關閉視窗，這則公告就不會再出現。</p>");
    if (path == "/zoltweb/messages.html")
        return SitePage("歷史訊息",
            "<table class=text><tr><th>時間<th>訊息<tr><td>每日 08:45<td>開盤提醒<tr><td>每日 10:05<td>系統公告"
            "<tr><td>每日 12:30<td>盤中提醒<tr><td>每日 13:35<td>收盤通知</table>");
    return {};
}

}
