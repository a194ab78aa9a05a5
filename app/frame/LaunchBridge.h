#pragma once

#include "platform/text/string.h"

#include <optional>

class CLoginSetting;

// What another program of the firm wants when it hands its login over.
enum class LaunchKind { Launch, WebLogin, LogOut, Reload, LogInAgain, Check };

// What is left to do for the frame manager.
enum class LaunchStep { None, LogIn, LogOut, Reload, LogInAgain };

// The text is "a=<account>&b=<value>&c=<token>", URL-encoded. What leads to a login or a reload goes into the settings.
LaunchStep TakeLaunchRequest(LaunchKind kind, const CString& text, bool isLoggedIn, CLoginSetting& settings);

// The same from another program, by WM_COPYDATA: "loginNolv,<text>". Nothing for any other text.
struct LaunchCommand {
    LaunchKind kind = LaunchKind::Launch;
    CString text; // empty: there is nothing to do
};
std::optional<LaunchCommand> ReadLaunchCommand(const CString& command);
