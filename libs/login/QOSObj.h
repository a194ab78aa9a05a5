#pragma once

#include "platform/text/string.h"

#include <map>

// The login service as its host program calls it, on the service thread in this order.
int QOSInitData2(const char* versionText, const char* localAddress, int isTradeLogin, const char* updateText);
int QOSProcessCmdLine(int* go);
int QOSAddIP(const char* addressAndPath, const char* name, const char* attributeKey, int isBackup);
int QOSRegisterClassFactory();
void QOSFiniData();

// What the host learns when a login was accepted.
struct QosLoginRecord {
    CString ExchID;
    CString NewsID;
    CString AppID;
    CString LastAuthTime;
    CString RwKey;
    CString DefExch;
    CString DefExchPush;
    CString SysMsgSeq;
    CString UserIDFull;
    CString AutoLogoutTime;
    CString UserKey;
    std::map<CString, CString> ExtraValues;
};
int QOSGetLoginRecord(QosLoginRecord& record);
