#pragma once

#include "platform/text/string.h"

#include <optional>
#include <vector>

// Each "%s" or "%d" of a configured address takes the next value, escaped. Other percent signs stay.
CString FillAddressTemplate(const CString& address, const std::vector<CString>& values);
// With its macros replaced, and the symbol escaped.
CString ExpandWebAddress(const CString& address, const CString& symbol = {});

// An address that a page has led to, made fit to be kept: the frame finds no macro and no command in it later.
CString DefuseAddress(CString address);

CString StripPipeSegment(const CString& address); // from "|" up to "&c"
CString GetLastSegment(const CString& address); // of its path; empty when that ends with "/"
bool IsOfSite(const CString& address, const CString& site); // the same scheme, host and port

// What the page map goes by: the values of A, B and C, in upper case.
struct PageKeys {
    std::vector<CString> values { 3 };
    bool namesGroup = false; // A is set, and not the only item
};
std::optional<PageKeys> ReadPageKeys(const CString& address); // none: the map doesn't know such addresses

// "key$value,key$value": each key in the address gives way to its value, or to nothing when it hasn't exactly one.
CString ApplyMenuParameters(CString address, const CString& parameters);

// May a page have the main frame open this? Web pages, modules, delivered pages and those in the page folders, and the
// actions that the configuration's menus name.
bool MayPageOpen(const CString& address);

// Whether "ROOT\key\name" is in the settings store.
bool HasStoredValue(const CString& path);
