#pragma once

#include "platform/text/string.h"

// The address of a company profile. Inside the program it has the scheme http-F10, and the list that the user steps
// through stands behind its symbol.
struct ProfileAddress {
    CString address; // for the browser
    CString symbol;
    CString list;

    static ProfileAddress Parse(const CString& text);
    CString ForDocument() const;
    bool IsOfStock() const; // even if it names none yet
};
