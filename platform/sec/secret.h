#pragma once

#include "platform/sec/cipher.h"
#include "platform/text/string.h"

// A password or key that leaves memory with its owner.
class CSecret : public CString {
public:
    using CString::CString;
    CSecret() = default;
    CSecret(const CString& text)
        : CString(text)
    {
    }
    CSecret(const CSecret&) = default; // never moved, since that leaves characters behind
    CSecret& operator=(const CSecret& other)
    {
        if (this != &other) {
            WipeText(*this); // before a longer text takes other memory
            CString::operator=(other);
        }
        return *this;
    }
    ~CSecret() { WipeText(*this); }
};
