#pragma once

#include "platform/text/string.h"

class CWnd;

// A CSV file for spreadsheets: a line of field names, then the quotes of this moment. Both lists are joined by commas;
// of the fields that share a column ("48:78") each gets its own.
std::string MakeQuoteSheet(const CString& codes, const CString& fields);

std::string ToSheetCell(const CString& text); // quoted where needed, and never a formula

// Writes such a file where the user says, and tells him whether that went well. He is offered the title as its name.
void ExportQuotes(CWnd* owner, const CString& title, const CString& codes, const CString& fields);
