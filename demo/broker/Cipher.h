#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace broker {

struct Keys;

std::string Base64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text);
std::string Md5Text(std::string_view text); // lower-case hexadecimal
std::string Sha1(std::string_view bytes);
std::string Sha256(std::string_view bytes);

// RC4 under a text: the key is the first five bytes of the text's MD5 digest and eleven zero bytes.
// Enciphering and deciphering are the same operation.
std::string Rc4(std::string_view keyText, std::string_view bytes);
// The text with its terminating zero byte.
std::string Rc4Text(std::string_view keyText, std::string_view text);

std::string FoldKey(std::string_view text); // 16 characters
std::string StreamKey(const Keys& keys, int date, int index); // of the method M1
std::string EncipherField(const Keys& keys, std::string_view text, std::string_view prefix = {});
std::optional<std::string> DecipherField(const Keys& keys, std::string_view field, std::string_view prefix = {});
std::string CheckValue(const Keys& keys, std::string_view account, std::string_view stamp); // 16 characters

// The method M2: AES-256 in CBC mode; sixteen random bytes lead the plain text.
std::string BlockKey(std::string_view seed);
std::string EncipherBlocks(std::string_view key, std::string text);
std::optional<std::string> DecipherBlocks(std::string_view key, std::string_view bytes);

// What the terminal gives to the web site: Base64 of nonce, AES-256-GCM cipher text and tag.
std::optional<std::string> Unseal(std::string_view keyText, std::string_view sealed);

std::string RandomBytes(std::size_t count);
std::string RandomText(std::size_t count); // letters and digits

}
