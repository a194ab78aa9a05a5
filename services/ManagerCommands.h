#pragma once

#include "platform/base/types.h"

// The commands of the frame manager: its tray menu, what main frames hand on, and what any program may ask of the login
// service.
namespace manager_command {

enum : UINT {
    TogglePopups = 1910,
    NetworkSettings = 1912,
    ConnectionStatus = 1920,
    UserDetails = 1921,
    Notices = 1922,
    ShowQuoteLog = 1924,
    ShowReportLog = 1925,
    ChangePassword = 1927,
    SymbolLists = 1928,
    ColumnSets = 1929,
    AlertSettings = 1930,
    AlertHistory = 1931,
    UpdateSystem = 1932,
    HistorySchedule = 1933,
    Help = 1934,
    FuturesPassword = 1936,
    Login = 1940,
    Logout = 1941,
    Exit = 1942,
    FirstConnect = 1950, // plus the index of the trade service
    FirstDisconnect = 1975,
    LastDisconnect = 1999,
    SendUsageLog = 12002,

    FirstOfMainFrames = TogglePopups,
    LastOfMainFrames = Exit,
};

}
