#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

class CString;

// Digests and ciphers over bytes. Operations that can't fail throw std::runtime_error when the system's library is
// broken.

std::string Md5(std::string_view bytes);
std::string Sha1(std::string_view bytes);
std::string Sha256(std::string_view bytes);

std::string EncodeBase64(std::string_view bytes);
// Null when the text isn't Base64; white space is skipped.
std::optional<std::string> DecodeBase64(std::string_view text);

std::string RandomBytes(std::size_t count);

// The stream cipher of the trade protocol; enciphering and deciphering are the same.
std::string Rc4(std::string_view key, std::string_view bytes);
// The cipher key that a text stands for: 40 bits of its MD5 digest and eleven zero bytes, as the original provider
// salted short keys.
std::string DeriveRc4Key(std::string_view text);

// AES-256 with a key of 32 bytes. CBC fills the last block (PKCS #7); null when the bytes don't fit the key.
std::string EncipherAesCbc(std::string_view key, std::string_view vector, std::string_view bytes);
std::optional<std::string> DecipherAesCbc(std::string_view key, std::string_view vector, std::string bytes);
// GCM notices any change: the result holds a random nonce, the cipher text and its tag; `context` must be the same
// again.
std::string EncipherAesGcm(std::string_view key, std::string_view bytes, std::string_view context = {});
std::optional<std::string> DecipherAesGcm(std::string_view key, std::string_view sealed, std::string_view context = {});

// For passwords and keys that are no longer needed.
void WipeText(std::string& text);
void WipeText(CString& text);
