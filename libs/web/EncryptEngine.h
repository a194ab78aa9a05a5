#pragma once

#include "platform/text/string.h"

// Digests and sealed messages of the token service.
class CEncryptEngine {
public:
    int Init() { return 0; }
    int HashMessage(const CString& text, CString& digest) const; // SHA-256 in lower-case hexadecimal
    int GenSeed(const CString& keyText, CString& seed) const { return HashMessage(keyText, seed); }
    // Base64 of nonce, AES-256-GCM cipher text and tag. Negative when the seed isn't one of GenSeed.
    int EncryptMessage(const CString& seed, const CString& plain, CString& sealed) const;
};
