#include "demo/broker/SiteMembers.h"

#include "demo/broker/Cipher.h"
#include "demo/broker/SitePages.h"
#include "demo/broker/Text.h"

namespace broker {

namespace {

constexpr const char* TrustTitle = "信託專區";
constexpr const char* TicketCookie = "ticketId";

User* FindMember(Core& core, const std::string& id)
{
    auto found = core.users.find(id);
    return found == core.users.end() ? nullptr : &found->second;
}

std::string CookieOf(const HttpRequest& request, const std::string& name)
{
    for (std::string_view cookie : Split(request.Header("cookie"), ';')) {
        cookie.remove_prefix(std::min(cookie.find_first_not_of(' '), cookie.size()));
        if (cookie.starts_with(name + "="))
            return std::string(cookie.substr(name.size() + 1));
    }
    return {};
}

HttpReply Connect(Core& core, const HttpRequest& request)
{
    Form form(request.body);
    User* user = FindMember(core, form.Get("IDToken1"));
    if (request.method != "POST" || !user || Md5Text(user->setup.password) != form.Get("IDToken2"))
        return { .status = 403, .contentType = "text/plain" };
    auto ticket = RandomText(32);
    core.trustTickets[ticket] = user->setup.id;
    auto cookie = [](const std::string& name, const std::string& value) {
        return std::pair<std::string, std::string>("Set-Cookie", name + "=" + value + "; Path=/; HttpOnly");
    };
    return { .headers = { cookie(TicketCookie, ticket), cookie("VXUUID", RandomText(16)), cookie("VX_LB", "1") },
        .body = "OK",
        .contentType = "text/plain" };
}

HttpReply TrustPage(Core& core, const HttpRequest& request)
{
    auto ticket = core.trustTickets.find(CookieOf(request, TicketCookie));
    if (ticket == core.trustTickets.end())
        return SitePage(TrustTitle, "<meta http-equiv=refresh content=2><p>請先登入交易帳號。</p>");
    return SitePage(core.users.at(ticket->second).setup.name + "的" + TrustTitle,
        "<table>" + Row({ "信託商品", "風險等級", "每月最低" }, "th") + Row({ "示範全球股票組合", "RR4", "3,000" })
            + Row({ "示範穩健債券組合", "RR2", "3,000" }) + Row({ "示範退休目標 2040", "RR3", "1,000" }) + "</table>");
}

}

std::optional<HttpReply> AnswerMember(Core& core, const HttpRequest& request)
{
    std::lock_guard guard(core.lock);
    if (request.path == "/ap/connect")
        return Connect(core, request);
    if (request.path == "/web/trust")
        return TrustPage(core, request);
    if (request.path != "/amserver/UI/Logout")
        return {};
    core.trustTickets.erase(CookieOf(request, TicketCookie));
    return HttpReply { .body = "OK", .contentType = "text/plain" };
}

}
