/*
 * Answers the broker's web paths: the declaration, permits, update files, member and site pages, a
 * day report, an order bar and fixed notices. FindPage tries them in order and the first that
 * answers wins; an empty result tells the caller that the path belongs to none of them.
 * AnswerWebSite then turns HTML into Simplified Chinese for browsers that ask for it. The replies
 * built here from the ledger take the core's lock themselves.
 */
#include "demo/broker/WebSite.h"

#include "demo/broker/Declaration.h"
#include "demo/broker/Pages.h"
#include "demo/broker/SiteMembers.h"
#include "demo/broker/SitePages.h"

#include <algorithm>
#include <set>
#include <unicode/translit.h>

namespace broker {

namespace {

// Where the terminal leads for what a real firm does on its site.
struct ServicePage {
    const char* path;
    const char* title;
    const char* text;
};
// The texts go into the page as HTML without escaping, so write them as markup.
constexpr ServicePage ServicePages[] = {
    { "/", "示範證券", "示範證券的網站。" },
    { "/about", "示範證券首頁", "本券商僅供示範，帳戶、委託與成交均為虛構。" },
    { "/web/open", "預約開戶", "示範證券不受理開戶。請以說明文件所列的示範帳號登入。" },
    { "/web/certificate", "憑證中心", CertificateNote },
    { "/web/password", "忘記密碼／解鎖", "密碼輸入錯誤過多時，帳號會鎖定十分鐘，之後自動解鎖。原始密碼見說明文件。" },
};

// The order bar that a broker may put in place of the terminal's own. The terminal only fills it in.
HttpReply ShowWebTicket(const Form& query)
{
    // Query values are escaped, so a quote in one cannot end the attribute.
    auto field = [&](const char* label, const char* name) {
        return "<label>" + std::string(label) + " <input name=" + name + " value=\"" + EscapeHtml(query.Get(name))
            + "\"></label> ";
    };
    // Anything but exactly "S" leaves the first option, buying, selected.
    bool isSale = query.Get("g") == "S";
    return SitePage("網頁下單",
        "<style>nav, h1 { display: none } body { margin: 6px } input { width: 6em; font: inherit }</style><form "
        "onsubmit=\""
        "document.getElementById('answer').textContent = '示範網站不受理網頁委託，委託未送出。'; return false\">"
            + field("代碼", "f") + "<select name=g><option value=B>買進<option value=S" + (isSale ? " selected" : "")
            + ">賣出</select> " + field("價格", "i")
            + "<button>送出委託</button> <small>示範網站</small> <b id=answer></b></form>");
}

// It asks who comes, as a site does that knows nothing of the terminal.
HttpReply ShowDayReport(Core& core, const HttpRequest& request)
{
    // `auto` copies the name before the temporary form is gone. A request without it gets the
    // form, which posts back to the same address.
    auto user = Form(request.body).Get("CustId");
    if (user.empty())
        return SitePage("日對帳單",
            "<form name=form1 method=post><label>帳號 <input name=CustId></label> "
            "<label>密碼 <input name=CustPwd type=password></label> <button>查詢</button></form>");
    std::string rows;
    std::lock_guard guard(core.lock);
    // The first account is looked at only inside the loop, so an empty ledger gives an empty
    // table.
    auto& accounts = core.ledger->Accounts(); // those of the first customer stand for everybody's
    for (auto& account : accounts)
        if (account->user == accounts.front()->user)
            rows += Row({ account->Id(), "本日明細請見程式的交易帳務" });
    return SitePage(user + " 的日對帳單", "<main>" + Section(user + " 的示範帳戶", rows, "class=text") + "</main>");
}

// p0 is "0" and the user ids.
HttpReply AnswerPermits(Core& core, const HttpRequest& request)
{
    // Split copies its parts while the temporary form still lives.
    auto asked = Split(Form(request.query).Get("p0"), ',');
    // The leading "0" lands in the set like an id and matters only if an account has that user.
    // Ids without an account get no row.
    std::set<std::string> users(asked.begin(), asked.end());
    XmlWriter xml;
    xml.Open("Result");
    xml.Open("Data");
    std::lock_guard guard(core.lock);
    for (auto& account : core.ledger->Accounts()) {
        auto market = account->setup.market;
        // An int on purpose: a bool would be written as Y or N, while these attributes are to read
        // 1 or 0. A Market::HongKong account gets Type "HK" with MIT and KVAPI 0.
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
    // Closes Data, then Result; with no rows Data becomes an empty element.
    xml.Close();
    xml.Close();
    return { .body = xml.TakeText() };
}

std::string InSimplified(const std::string& page)
{
    auto error = U_ZERO_ERROR;
    // Built on the first call and shared by later ones. If ICU cannot supply it, pages go out
    // unchanged.
    static const std::unique_ptr<icu::Transliterator> converter(
        icu::Transliterator::createInstance("Traditional-Simplified", UTRANS_FORWARD, error));
    if (!converter)
        return page;
    auto text = icu::UnicodeString::fromUTF8(page);
    converter->transliterate(text);
    std::string result;
    return text.toUTF8String(result);
}

std::optional<HttpReply> FindPage(Core& core, const HttpRequest& request)
{
    if (request.path == "/web/declaration")
        return AnswerDeclaration(core, request);
    if (request.path == "/permit")
        return AnswerPermits(core, request);
    if (request.path == "/update/setup")
        return HttpReply { .body = core.update.content };
    if (request.path == "/update/setup.sig")
        return HttpReply { .body = core.update.signature };
    // Members and site pages come before the paths below, so they take precedence if they answer
    // one of those.
    if (auto page = AnswerMember(core, request))
        return page;
    // The site pages need a market; without one the search goes on.
    if (auto page = core.options.market ? AnswerSite(*core.options.market, request) : std::nullopt)
        return page;
    if (request.path == "/web/dayreport")
        return ShowDayReport(core, request);
    if (request.path == "/web/trade")
        return ShowWebTicket(Form(request.query));
    // Compares the full path, so a longer path under a listed one does not match.
    auto* page = std::ranges::find(ServicePages, request.path, &ServicePage::path);
    if (page != std::end(ServicePages))
        return SitePage(page->title, "<p>" + std::string(page->text) + "</p>");
    return {};
}

}

std::optional<HttpReply> AnswerWebSite(Core& core, const HttpRequest& request)
{
    auto page = FindPage(core, request);
    // Looks only at the start of the header, the browser's first choice: "en,zh-CN" keeps
    // Traditional. Replies of other types keep their bytes.
    if (page && page->contentType.starts_with("text/html") && request.Header("accept-language").starts_with("zh-CN"))
        page->body = InSimplified(page->body);
    return page;
}

}
