#include "demo/broker/WebSite.h"

#include "demo/broker/Declaration.h"
#include "demo/broker/Pages.h"
#include "demo/broker/SiteMembers.h"
#include "demo/broker/SitePages.h"

#include <set>

namespace broker {

namespace {

constexpr std::pair<const char*, const char*> Titles[] = {
    { "/", "Demonstration broker" },
    { "/about", "Demonstration broker" },
    { "/web/open", "預約開戶" },
    { "/web/certificate", "憑證中心" },
    { "/web/password", "忘記密碼／解鎖" },
};

// p0 is "0" and the user ids.
HttpReply AnswerPermits(Core& core, const HttpRequest& request)
{
    auto asked = Split(Form(request.query).Get("p0"), ',');
    std::set<std::string> users(asked.begin(), asked.end());
    XmlWriter xml;
    xml.Open("Result");
    xml.Open("Data");
    std::lock_guard guard(core.lock);
    for (auto& account : core.ledger->Accounts()) {
        auto market = account->setup.market;
        int isDomestic = market != Market::HongKong;
        if (users.contains(account->user))
            xml.Element("Row",
                { { "ID", account->user }, { "AID", account->Id() },
                    { "Type",
                        market == Market::Stocks ? "S"
                            : isDomestic         ? "F"
                                                 : "HK" },
                    { "YTrade", 1 }, { "MIT", isDomestic }, { "WVTrade", 1 }, { "KVAPI", isDomestic } });
    }
    xml.Close();
    xml.Close();
    return { .body = xml.Text() };
}

}

std::optional<HttpReply> AnswerWebSite(Core& core, const HttpRequest& request)
{
    if (request.path == "/web/declaration")
        return AnswerDeclaration(core, request);
    if (request.path == "/permit")
        return AnswerPermits(core, request);
    if (auto page = AnswerMember(core, request))
        return page;
    if (auto page = core.options.market ? AnswerSite(*core.options.market, request) : std::nullopt)
        return page;
    for (std::string_view path = request.path; auto& [known, title] : Titles) {
        if (path == known)
            return HttpReply { .body = std::string("<html><title>") + title + "</title><h2>" + title
                    + "</h2><p>This broker only pretends. Nothing here is real money.</p></html>",
                .contentType = "text/html; charset=utf-8" };
    }
    return {};
}

}
