#pragma once

#include "platform/text/string.h"

class CMgrGx2;

// What the broker has to tell a user who has just logged in, one after the other. False: he has refused what the
// login depends on.
bool ShowLoginNotices(CMgrGx2& manager, int index);

// The password is old. Kinds 1 and 2 change it here, 4 and 5 on the broker's site; 1 and 5 may keep it.
void DoChangePswForGood(CMgrGx2& manager, int index, int kind, const CString& uid);

// The address of one of the service's view settings, in a browser window. Nothing when it has none.
void OpenBrokerPage(const CString& tsid, int viewId);
void OpenBrokerAddress(const CString& address);

enum BrokerPage : int { OpenAccountPage = 7003, CertificatePage = 8001, PasswordPage = 8801 };
