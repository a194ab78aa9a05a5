#pragma once

#include "app/frame/StatusBar.h"
#include "services/ManagerCommands.h"
#include "shell/FrameCommands.h"

// Which commands of the main frame there are before the login, and for a user without any exchange.

template <class... Ids> constexpr bool IsOneOf(UINT id, Ids... ids)
{
    return ((id == static_cast<UINT>(ids)) || ...);
}
constexpr bool IsWithin(UINT id, UINT first, UINT last)
{
    return id >= first && id <= last;
}

// Runs before the login; its own update handler decides how it looks.
constexpr bool IsPreLoginCommand(UINT id)
{
    return IsOneOf(id, Refresh, ExitCommand) || IsWithin(id, FirstTabCommand, LastTabCommand + 3)
        || IsWithin(id, FirstWorkspace, LastWorkspace) || IsWithin(id, FirstRecentFile, LastRecentFile);
}

constexpr bool IsEnabledBeforeLogin(UINT id)
{
    return IsOneOf(id, manager_command::NetworkSettings, manager_command::Login, FunctionsButton, MenuButton,
        ReportsButton, TradeSettingsMenu, PagesMenu);
}

constexpr bool IsEnabledWithoutExchanges(UINT id)
{
    return IsOneOf(id, manager_command::NetworkSettings, manager_command::Logout, CQOStatusBar::LoginPane,
               FunctionsButton, MenuButton, ReportsButton, TradeSettingsMenu, PagesMenu, GeneralMenu, GeneralItem)
        || IsWithin(id, FirstPopupAddress, LastPopupAddress);
}
