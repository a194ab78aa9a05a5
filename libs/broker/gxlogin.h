#pragma once

#include "libs/broker/GxProxy2.h"

// Signing in and out. Each user id of a client has a login of its own; the first one is the main one.

// The broker's code text for a wrong password or user id. Any other failure says nothing against them.
constexpr auto GXP_CODE_WRONG_LOGIN = "E001";

struct GXP_LOGIN_INFO {
    GXP_LOGINKIND kind = GXP_LOGIN_ID;
    CString branch; // for the two kinds of account
    CString account; // id number or account, as typed
    CSecret password;
    CString version;
    CString machine;
    CString proxy; // "host:port"; empty: the system's
};

class ITSResultLogin : public GxCounted {
public:
    CString uid;
    std::vector<AccInfo> accounts; // with the password; they are traded with after ITSObject::SetAccounts
    CString authKey; // shows the login to the broker's web pages
    std::vector<GXP_CAINFO> certificates;
    std::map<CString, CString> extras; // MultiUID, Birthday, PwdAlert, CAStatus ...; notices by their key
    std::vector<GXP_TDATE> dates;
    std::int64_t serverTime = 0;
    CString reportAddress;
};

// From its success on, the service speaks for that user id and listens for its reports. A login that was cancelled
// leaves nothing behind.
int GxPRequest_Login(ITSObject* service, ITSRequest** request, const GXP_LOGIN_INFO& login);
int GxPResult_Login(ITSResult* result, ITSResultLogin** login);
// What the broker offers to a program that it refused with GXP_UPDATE_FIRST, as XML: a section for each application
// with its Version (Lang, Ver, Url) under the root Data.
CString GxPResult_Versions(ITSResult* result);

// Ends the login of one user id, or all. Its accounts are gone at once and nothing more is sent for them; the broker is
// told in the background.
void GxPLogout(ITSObject* service, const CString& uid = {});

// Also for a user whom the broker refuses until the password is changed. The service's accounts take the new one. With
// GXP_UNCLEAR either password may be in force.
int GxPRequest_ChangePassword(
    ITSObject* service, ITSRequest** request, const CString& uid, const CString& old, const CString& fresh);

// Lets the broker verify a signature, perhaps under a statement of the user: Sign, then Call.
int GxPRequest_CASignCheck(
    ITSObject* service, ITSRequest** request, const GXP_CAINFO& certificate, const CString& statement = {});
