#pragma once

#include "platform/text/string.h"

// Limits the next refresh of trade data to the accounts that a further login has brought. For the user-interface
// thread.
void BeginAccountFilter(); // lets nothing pass yet
void AddAccountFilter(const CString& accountId); // only after the beginning
void ClearAccountFilter();
bool PassesAccountFilter(const CString& accountId);
