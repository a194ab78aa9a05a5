#pragma once

#include "platform/text/string.h"

class CMgrObj;

// Logging in and out without asking which service carries the login. User-interface thread. Reasons: 0 the user, who is
// asked; 1 automatic.

CMgrObj* GetLoginManager(); // null before the services and after them
int GetLoginState();
bool IsLoggedIn();
bool SetLoginConnState(int state);
int GetLoginServer(CString& name, CString& path);
bool IsTradeConnected(int index);

// How the sales service is used; 0 = not at all.
int GetVelMode();
inline bool IsVelServiceOn()
{
    return GetVelMode() != 0;
}

void ToggleLogin(int reason);
void Logout(int reason);
