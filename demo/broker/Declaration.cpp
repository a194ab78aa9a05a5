/*
 * Shows a declaration to a logged-in user and takes his signature. The same address serves both: a
 * plain request gets the form, and the form posts back with `sign` in the query, which removes the
 * user's "KYC" notice and brings the receipt.
 */
#include "demo/broker/Declaration.h"

#include "demo/broker/Pages.h"

#include <algorithm>

namespace broker {

namespace {

constexpr const char* Head = R"html(<!doctype html><html lang=zh-TW><title>海外即時報價聲明書</title><style>
:root { color-scheme: light dark } html, body { font: 16px/1.8 "Noto Sans CJK TC", sans-serif }
body { max-width: 40em; margin: 1.5em auto; padding: 0 1em } h1 { font-size: 1.4em } small { opacity: .7 }
label, button { display: block; box-sizing: border-box; position: fixed; left: 25%; width: 50%; height: 40px; font: inherit }
label { bottom: 70px; text-align: center } button { bottom: 20px }
</style><h1>海外即時報價聲明書</h1><small>示範網站：本聲明書為虛構，不具任何效力。</small>)html";

constexpr const char* Terms = R"html(<ol><li>本人為非專業投資人，海外即時報價僅供個人投資參考。
<li>本人不會將報價轉售、轉載或提供他人使用。<li>本人身分如有變更，將立即通知示範證券。</ol>
<p>簽署後系統將為您登出，重新登入即生效。</p>
<form method=post action="?sign=1" onsubmit="return agreed.checked || !external.OnActionAlert('請先勾選同意聲明內容')">
<label><input type=checkbox id=agreed> 本人已閱讀並同意上述聲明</label><button>簽署</button></form>)html";

constexpr const char* Receipt = "<p>簽署完成。</p><script>external.OnActionSubmit('')</script>";

// The fragments are appended to Head, which leaves the body open for them.
HttpReply MakePage(const char* body, int status = 200)
{
    return { .status = status, .body = std::string(Head) + body, .contentType = "text/html; charset=utf-8" };
}

}

HttpReply AnswerDeclaration(Core& core, const HttpRequest& request)
{
    auto user = request.Header("x-kv-uid"), key = request.Header("x-kv-authkey");
    // Held to the end, as both the sessions and the user's setup belong to the shared state.
    std::lock_guard guard(core.lock);
    // User and key must match in one and the same session; a key from another user's login gets
    // 403.
    if (std::ranges::none_of(
            core.sessions, [&](auto& entry) { return entry.second.user == user && entry.second.authKey == key; }))
        return MakePage("<p>請先登入交易帳號。</p>", 403);
    if (request.method != "POST" || !Form(request.query).Has("sign"))
        return MakePage(Terms);
    core.users.at(user).setup.notices.erase("KYC");
    return MakePage(Receipt);
}

}
