#pragma once

#include "platform/base/constants.h"
#include "platform/base/types.h"
#include "platform/text/string.h"

#include <vector>

// The sales service: verifies customers for salespeople and knows the accounts that they serve. Any thread.

constexpr UINT WM_VEL_NOTIFY = WM_USER + 0x82; // wParam VelAnswer, lParam the request's handle

enum VelAnswer {
    VelAnswered = 0,
    VelNoServer = 1,
    VelNoRight = 2,
    VelBadReply = 3,
    VelUnknown = 4,
    VelVerifyError = 5,
};

struct VelParamVerify {
    char second[11];
    char bid[11];
    char account[11];
    char user[21];
    char password[11];
};

enum VelStatus {
    VelAccepted = 6,
    VelNoAccount = 7,
    VelWrongPassword = 8,
    VelRefused = 9,
    VelLocked = 10,
    VelForbidden = 12,
};

struct VelVerdict {
    std::int32_t status = 0;
};

class IVelVerify {
public:
    virtual const VelVerdict& GetVerdict() const = 0;

protected:
    ~IVelVerify() = default;
};

int VelVerify(const VelParamVerify* customer, unsigned long* handle); // the answer is posted
IVelVerify* VelGetInterfaceVerify(unsigned long handle); // null before the answer and after the release
void VelRelease(unsigned long handle); // no answer comes afterwards

struct VelParamSales {
    char second[11];
    char bid[11];
};

struct VelSalesAuth {
    enum Kind { None = 0, Accounts = 6, Refused = 9 } kind = None;
    std::vector<CString> accounts;
};
VelSalesAuth VelGetSalesAuth(const VelParamSales& sales); // needs a login, not a connection
int VelUniqueAID(const char* account, int isRegistered);
int VelAsyncTDFReady(const char* id); // non-zero: the line was for this service alone
void VelSetServerTime(long date, long time);

// For the manager that owns the service
void VelSetNotifyWnd(HWND window);
int VelConnect();
void VelDisconnect();
