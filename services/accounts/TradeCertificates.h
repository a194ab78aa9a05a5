#pragma once

#include "libs/broker/gxrecords.h"

// The certificates with which the users of the active trade service sign. An empty `uid`: those of all.

std::vector<GXP_CAINFO> ListTradeCertificates(const CString& uid = {});
bool IsCheckRequired(const GXP_CAINFO& certificate); // at the login
// One notice for each that ends within a month, or has ended.
void NotifyCertificateExpiry(const CString& uid = {});
