/*
 * Hashes text and seals messages, keeping no state between calls; the hexadecimal digest that one
 * call returns is the seed that another turns into its key.
 */
#include "libs/web/EncryptEngine.h"

#include "platform/sec/cipher.h"

#include <charconv>

int CEncryptEngine::HashMessage(const CString& text, CString& digest) const
{
    digest.Empty();
    for (unsigned char byte : Sha256(text))
        digest.AppendFormat("%02x", int(byte));
    return 0;
}

int CEncryptEngine::EncryptMessage(const CString& seed, const CString& plain, CString& sealed) const
{
    constexpr int SeedLength = 64;
    sealed.Empty();
    if (seed.GetLength() != SeedLength)
        return -1;
    std::string key;
    for (auto* digits = seed.GetString(); *digits; digits += 2) {
        unsigned byte = 0;
        // Two digits make a byte, "0a" being 10, so 64 make the 32 of the key. Parsing that stops
        // early has met something other than a digit.
        if (std::from_chars(digits, digits + 2, byte, 16).ptr != digits + 2)
            return -1;
        key += static_cast<char>(byte);
    }
    sealed = EncodeBase64(EncipherAesGcm(key, plain));
    return 0;
}
