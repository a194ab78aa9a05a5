#pragma once

#include "libs/broker/gxrecords.h"

// The certificates with which the users of the active trade service sign.

std::vector<GXP_CAINFO> ListTradeCertificates(int accountKind = GX_ACCOUNT_NONE);
bool IsCheckRequired(const GXP_CAINFO& certificate); // at the login
// One notice for each that ends within a month, or has ended.
void NotifyCertificateExpiry(int accountKind = GX_ACCOUNT_NONE);
