/*
 * Turns a login that another program hands over into one step for the caller. ReadLaunchCommand
 * splits a raw command into kind and text; TakeLaunchRequest decodes such a text, has ChooseStep
 * compare it with the last hand-over, and stores the data only for steps that lead to a login or a
 * reload.
 */
#include "app/frame/LaunchBridge.h"

#include "libs/text/StrUtil.h"
#include "services/LoginSetting.h"

namespace {

constexpr const char* LaunchBranchId = "8840"; // of every account that is handed over

struct Request {
    std::optional<CString> account;
    std::optional<CString> value;
    std::optional<CString> token;
};

Request ReadRequest(const CString& encoded)
{
    auto read = [text = CUrlEncoder::Decode(encoded)](const char* name) {
        CString value;
        // A missing attribute stays nullopt, so that value_or can fall back to the known one
        // later.
        return CStrUtil::GetAttr(text, name, value) ? std::optional(value) : std::nullopt;
    };
    return { read("a"), read("b"), read("c") };
}

bool RenewsLogin(const Request& request, const CLoginSetting::Launch& known)
{
    // A token is required, and a missing value counts as unchanged. After token T1, the same
    // account with T2 renews the login, while T1 without a value does not.
    return request.account == known.account && request.token
        && (request.token != known.token || request.value.value_or(known.value) != known.value);
}

LaunchStep ChooseStep(LaunchKind kind, const Request& request, bool isLoggedIn, const CLoginSetting::Launch& known)
{
    switch (kind) {
    case LaunchKind::Launch:
        return isLoggedIn ? LaunchStep::None : LaunchStep::LogIn;
    case LaunchKind::LogOut:
        // A request without an account means the known one; a logout for a different account is
        // ignored.
        return isLoggedIn && request.account.value_or(known.account) == known.account ? LaunchStep::LogOut
                                                                                      : LaunchStep::None;
    case LaunchKind::Reload:
        return LaunchStep::Reload;
    case LaunchKind::LogInAgain:
        return LaunchStep::LogInAgain;
    case LaunchKind::Check:
        if (!isLoggedIn)
            return LaunchStep::LogIn;
        return RenewsLogin(request, known) ? LaunchStep::Reload : LaunchStep::None;
    default: // no login dialog of this program waits for a web page's answer
        return LaunchStep::None;
    }
}

}

LaunchStep TakeLaunchRequest(LaunchKind kind, const CString& text, bool isLoggedIn, CLoginSetting& settings)
{
    auto request = ReadRequest(text);
    auto& known = settings.LaunchedBy;
    // Chosen before known is overwritten: it refers to the settings themselves, and the request
    // would otherwise be compared with itself.
    auto step = ChooseStep(kind, request, isLoggedIn, known);
    if (step == LaunchStep::None || step == LaunchStep::LogOut)
        return step;
    known = { request.account.value_or(known.account), request.value.value_or(known.value),
        request.token.value_or(known.token), true };
    settings.BranchID(LaunchBranchId);
    settings.SetAccountText(LoginByStockAccount, request.account.value_or(""));
    return step;
}

std::optional<LaunchCommand> ReadLaunchCommand(const CString& command)
{
    constexpr std::pair<const char*, LaunchKind> Words[] = { { "loginNolv", LaunchKind::WebLogin },
        { "logoutNolv", LaunchKind::LogOut }, { "reloadNolv", LaunchKind::Reload },
        { "reloadNolv2", LaunchKind::LogInAgain }, { "reloginNolv", LaunchKind::Check } };
    auto word = command.SpanExcluding(",");
    auto* known = std::ranges::find_if(Words, [&](auto& entry) { return word == entry.first; });
    if (known == std::end(Words))
        return {};
    // "reloadNolv,x,y" gives the text "x"; without a comma the text is empty.
    return LaunchCommand { known->second, command.Mid(word.GetLength() + 1).SpanExcluding(",") };
}
