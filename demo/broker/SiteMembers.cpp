#include "demo/broker/SiteMembers.h"

#include "demo/broker/Cipher.h"
#include "demo/broker/Pages.h"
#include "demo/broker/SalesLines.h"
#include "demo/broker/SitePages.h"
#include "demo/broker/Text.h"

#include <algorithm>

namespace broker {

namespace {

constexpr const char *TrustTitle = "信託專區", *CustomerTitle = "客戶委託";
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

const UserSetup* FindVisitor(const Core& core, const HttpRequest& request)
{
    auto ticket = core.trustTickets.find(CookieOf(request, TicketCookie));
    return ticket == core.trustTickets.end() ? nullptr : &core.users.at(ticket->second).setup;
}

// Whom the terminal's menu brings: the headers name him, and his password proves it.
const UserSetup* FindProvenMember(Core& core, const HttpRequest& request)
{
    auto& key = core.options.setup.webKey;
    Form form(Unseal(key, request.body).value_or(""));
    auto stamp = form.Get("time");
    auto* user = FindMember(core, request.Header("x-kv-uid"));
    bool isFresh = stamp.size() == 14 && core.IsFresh(Time::FromText(stamp.substr(0, 8) + " " + stamp.substr(8)));
    bool isProven = user && isFresh && Unseal(key, form.Get("pwd")) == user->setup.password + "|" + stamp;
    return isProven ? &user->setup : nullptr;
}

HttpReply CertificatePage(const UserSetup& member)
{
    auto rows = Row({ "帳號", "委託須附憑證", "憑證剩餘天數" }, "th");
    for (auto& account : member.accounts)
        rows += Row({ account.id, account.needsSignature ? "是" : "否",
            account.needsSignature ? std::to_string(member.certificateDays) : "" });
    return SitePage(member.name + "的憑證中心", "<table>" + rows + "</table><p>" + CertificateNote + "</p>");
}

HttpReply PasswordPage(const UserSetup& member)
{
    return SitePage(member.name + "的密碼專區",
        "<table>" + Row({ "使用者", member.id }) + Row({ "密碼狀態", member.mustChangePassword ? "須變更" : "正常" })
            + "</table><p>本網站不提供變更密碼的服務。</p>");
}

HttpReply ShowToMember(Core& core, const HttpRequest& request, HttpReply (*makePage)(const UserSetup&))
{
    if (auto* member = FindProvenMember(core, request))
        return makePage(*member);
    auto page = SitePage("無法確認身分", "<p>登入資料有誤或已過期，請重新登入交易帳號後再開啟本頁。</p>");
    page.status = 403;
    return page;
}

HttpReply AskForLogin(const std::string& title)
{
    return SitePage(title, "<meta http-equiv=refresh content=2><p>請先登入交易帳號。</p>");
}

// The orders of one of his customers, for a salesperson.
HttpReply CustomerPage(Core& core, const HttpRequest& request)
{
    auto* visitor = FindVisitor(core, request);
    if (!visitor)
        return AskForLogin(CustomerTitle);
    auto asked = Form(request.query).Get("account");
    auto isAsked = [&](auto& account) { return SalesAccount(account) == asked; };
    if (std::ranges::none_of(visitor->followedAccounts, isAsked))
        return SitePage(CustomerTitle, "<p>沒有權限查詢此帳號的資料。</p>");
    auto rows = Row({ "時間", "委託書號", "商品", "買賣", "委託價", "委託量", "成交量", "成交均價", "狀態" }, "th");
    auto& entries = core.ledger->Entries();
    for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry) {
        auto& order = entry->order;
        if (!isAsked(order.account))
            continue;
        auto time = order.created.ClockText();
        time.insert(4, ":").insert(2, ":");
        rows += Row({ time, order.number, entry->instrument.name, IsBuy(order.side) ? "買" : "賣", order.price.ToText(),
            order.original.ToText(), order.filled.ToText(), order.filled > 0 ? order.AveragePrice().ToText() : "",
            StateText(order) });
    }
    return SitePage("客戶 " + EscapeHtml(asked) + " 委託", "<table>" + rows + "</table>");
}

HttpReply TrustPage(Core& core, const HttpRequest& request)
{
    auto* visitor = FindVisitor(core, request);
    if (!visitor)
        return AskForLogin(TrustTitle);
    return SitePage(visitor->name + "的" + TrustTitle,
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
    if (request.path == "/web/certificate" && request.method == "POST")
        return ShowToMember(core, request, CertificatePage);
    if (request.path == "/web/password" && request.method == "POST")
        return ShowToMember(core, request, PasswordPage);
    if (request.path == "/web/customer")
        return CustomerPage(core, request);
    if (request.path != "/amserver/UI/Logout")
        return {};
    core.trustTickets.erase(CookieOf(request, TicketCookie));
    return HttpReply { .body = "OK", .contentType = "text/plain" };
}

}
