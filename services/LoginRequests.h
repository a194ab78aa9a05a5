#pragma once

#include "platform/afx.h"

// The frame manager's commands that answer what any program may ask of the login service.
enum LoginRequestCommand : UINT {
    RequestConnectionStatus = 1920,
    RequestUserDetails = 1921,
    RequestNotices = 1922,
    RequestChangePassword = 1927,
    RequestAlertSettings = 1930,
    RequestAlertHistory = 1931,
    RequestLogin = 1940,
};
