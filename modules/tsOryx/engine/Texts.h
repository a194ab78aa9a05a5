#pragma once

#include "libs/broker/tsobj.h"

#include <optional>

namespace oryx {

CString JoinTexts(const TSTexts& texts, char separator);
void AddMissing(TSTexts& list, const TSTexts& more); // keeps the order of first sight

// Order of two (date, time) pairs: -1, 0 or 1.
int CompareIntPair(int date1, int time1, int date2, int time2);
int CompareIntDoublePair(int date1, double time1, int date2, double time2);

// A form value: letters and digits as they are, a blank as "+", every other byte as "%" and two digits.
void AppendUrlEncoded(std::string& target, std::string_view bytes);
std::string UrlDecode(std::string_view text); // ends at a broken escape
// A form as logs may show it: readable, passwords, keys, signatures and session ids blanked, and the parameters on
// demand.
CString ReadableForm(std::string_view form, bool hidesParameters);

// The bytes of a document as UTF-8: by byte-order mark, as declared, as UTF-8 when valid, else from Big5.
CString DecodeDocument(std::string bytes);

// The whole part of the number that the text says; 0 for any other text. Bounded so that sums of a few stay exact.
std::int64_t ReadInteger(std::string_view text);

}
