#pragma once

#include "platform/text/string.h"

// Edits of the field list of a column set: "1,2,48:78,51".

CString WithFieldAfter(const CString& fields, int column, int field); // at the end, for a column beyond it
CString WithoutColumn(const CString& fields, int column); // the first one stays
// Where the column of an earlier list stands now; -1: it has gone.
int FindSeenColumn(const CString& fields, const CString& seen, int column);
// For a spreadsheet: the place of a field that is only drawn stays empty.
CString GetExportedFields(const CString& fields);
