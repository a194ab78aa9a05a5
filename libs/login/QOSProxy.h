#pragma once

#include "libs/market/Directory.h"
#include "libs/market/rwtypes.h"
#include "platform/base/constants.h"
#include "platform/base/types.h"
#include "platform/text/string.h"

#include <map>
#include <vector>

// The login service as every part of the program calls it, from any thread. Non-zero is success; texts are cut at a
// whole character and always terminated.

constexpr UINT WM_QOS_NOTIFY = WM_USER + 0x6e;
// Posted to the login manager's window: notifications wait for QOSGetNotify.
constexpr WPARAM QOSDataWaiting = 0xFFFF;

enum QOSNotifyKind {
    QOS_LoginAnswer
    = 0, // market::LoginResult: a plain number to the window named in QOSLogin, a pointer to an int32 behind the hub
    QOS_Command = 3, // QosCommand
    QOS_VersionCheck = 5,
    QOS_TradeService = 8, // QosTSState
    QOS_Holding = 9, // QosHolding
};

// Commands between the windows of all programs on one login.
enum QOSCommandNo {
    QOSC_Quit = 0,
    QOSC_Login = 3,
    QOSC_SymbolLists = 4,
    QOSC_Titles = 5,
    QOSC_AlertSettings = 6,
    QOSC_AlertHistory = 7,
    QOSC_Notices = 8,
    QOSC_ConnectionStatus = 9,
    QOSC_UserDetails = 10,
    QOSC_ChangePassword = 11,
    QOSC_SystemParameters = 12,
    QOSC_PageNumbers = 13,
    QOSC_Defaults = 14,
    QOSC_DrawingTools = 15,
    QOSC_State = 18,
    QOSC_Configuration = 19,
    QOSC_InitState = 20,
    QOSC_Update = 21,
    QOSC_Companion = 22,
    QOSC_TabFont = 24,
    QOSC_Colors = 25,
    QOSC_SignalGrids = 26,
    QOSC_QuoteGrids = 28,
    QOSC_QuoteGridLines = 29,
    QOSC_ServerSortReleased = 30,
    QOSC_QuoteRows = 32,
    QOSC_AlertParameters = 39,
    QOSC_UserLists = 40,
    QOSC_CloudLists = 41,
};

// For the manager that owns the service
void QOSSetNotifyWnd(HWND window);
int QOSGetNotify(int* kind, void* buffer, int size);

// Comes back as QOS_Command to every application on the login, the caller included. An empty application and -1: to
// all.
int QOSCall(const char* application, int target, int command, const char* text = "");

// The answer arrives later at the window as WM_QOS_NOTIFY, QOS_LoginAnswer.
int QOSLogin(HWND notify, const char* account, const char* password, const char* address, const char* path,
    const char* text, const char* macAddresses, const char* accountIds);
void QOSLogout();
void QOSAbort(); // ends an attempt without an answer
int QOSIsLogin(); // from the start of a login until its end
int QOSGetConnState(); // 0 idle, 1 logging in, 2 logged in
void QOSSetConnState(int state);
const char* QOSLastError();
int QOSChangePwd(const char* password, int atService);

// Numbered items of the user and of the login, and named extra values. Unset: an empty text.
int QOSGetUserInfo(int item, char* text, int size, const char* key = "");
int QOSSetUserInfo(int item, const char* text, const char* key = "");
int QOSGetLoginInfo(int item, char* text, int size, const char* key = "");
int QOSSetLoginInfo(int item, const char* text);
int QOSGetUserExtraValue(const char* application, const char* key, char* text, int size);
std::vector<QosAuth> QOSGetLoginInfoAuth(int kind); // 0 exchanges, 1 news
int QOSGetRwSInfo(RwSInfo* servers);
using QosVelInfo = market::Account::Sales;
QosVelInfo QOSGetVelInfo(); // without a branch: the user has no customers
int QOSGetHtmlHost(char* host, int size); // answers before any login

int QOSGetAppInitState(int* state); // 2 system files refreshed, 3 login cancelled
void QOSAppInitState(int state);

std::vector<QosServerEntry> QOSGetQOSInfo();
int QOSServerGroupNext(const char* id); // 0: the user has no such group
int QOSServerGroupDefault();
int QOSApCount(); // running applications on this login, at least 1
int QOSWinExec(const char* application, const char* file, const char* argument);
int QOSVersionCheck(); // non-zero: QOS_VersionCheck follows, since newer programs may be known
struct QosUpdateInfo {
    CString version;
    CString language;
    CString address;
    CString description;
};
int QOSGetUpdateInfo(const char* application, QosUpdateInfo* update); // the newest version that the service knows
void QOSSetVersionCheck(int on);
void QOSDefaultLogin(const char* text);

// Trade services: dates, accounts and holdings
int QOSAddTS(const char* service, const char* name);
int QOSAddTSAccount(const char* service, const QOS_ACCOUNTINFO* account);
int QOSClearTSAccount(const char* service);
bool QOSHasAccount(const char* account, int kind); // any trade service
int QOSSetTSStatus(const char* service, int isOn);
int QOSGetTDate(const char* service, int type, QOS_TDATE* date, const char* product = nullptr); // type -1 = any
int QOSSetTDate(const char* service, int type, const QOS_TDATE* date);
int QOSSetAccTDate(const char* service, int type, const QOS_ACCTDATE* date);
int QOSSetID2SubTT(const char* service, const char* id, int type, int subTT);
int QOSSetSubTT2Session(const char* service, int subTT, int session);
int QOSClearTDateSubTTMap(const char* service);
int QOSSetAccountHolding(const char* service, const char* account, int kind, const char* symbols);
// The comma list that was set last; empty when unknown.
int QOSGetAccountHolding(const char* service, const char* account, int kind, char* symbols, int size);
