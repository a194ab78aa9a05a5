#pragma once

#include "platform/text/string.h"

// A CSV file for spreadsheets: a line of field names, then the quotes of this moment. Both lists are joined by commas.
std::string MakeQuoteSheet(const CString& codes, const CString& fields);

std::string ToSheetCell(const CString& text); // quoted where needed, and never a formula
