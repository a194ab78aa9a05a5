#pragma once

#include "platform/text/string.h"

class CMgrGx2;

// What the broker has to tell a user who has just logged in, one after the other. False: the login must end, for he
// has refused what it depends on, or has signed what needs a new one.
bool ShowLoginNotices(CMgrGx2& manager, int index);

constexpr int GreetingSeconds = 5;

// The password is old.
enum PasswordAlert : int { MayChangeHere = 1, MustChangeHere = 2, MustChangeOnSite = 4, MayChangeOnSite = 5 };
constexpr int KeepsOldPassword = 8; // the user's answer
void DoChangePswForGood(CMgrGx2& manager, int index, int kind, const CString& uid);

// The address of one of the service's view settings, in a browser window. Nothing when it has none.
void OpenBrokerPage(const CString& tsid, int viewId);
void OpenBrokerAddress(const CString& address);
void OpenFailedLoginPage(const CString& tsid, const CString& uid);

enum BrokerPage : int { OpenAccountPage = 7003, CertificatePage = 8001, PasswordPage = 8801, FailedLoginPage = 10014 };
