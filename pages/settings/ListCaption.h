#pragma once

#include "libs/symbols/ListID.h"

// As a control names the list: "預設(自選股)". Empty for a group that is gone.
CString GetListCaption(const CListID& list);
