/*
 * Offers digests, Base64, RC4 and AES, and builds from them the keys and enciphered fields that
 * the broker exchanges. FoldKey turns a text into a short printable key, which StreamKey and the
 * field functions use; EncipherField and EncipherBlocks are undone by DecipherField and
 * DecipherBlocks under the same keys. The functions that decode or decipher return nullopt for
 * input they can't accept, and nothing is kept between calls.
 */
#include "demo/broker/Cipher.h"

#include "demo/broker/Setup.h"

#include <algorithm>
#include <cstdio>
#include <memory>
#include <numeric>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <stdexcept>

namespace broker {

namespace {

const unsigned char* Bytes(std::string_view text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}

std::string Digest(const EVP_MD* method, std::string_view bytes)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, &length, method, nullptr))
        throw std::runtime_error("digest unavailable");
    return { digest, digest + length };
}

// One pass of AES-256-CBC with a zero vector; empty when the filling is wrong.
std::optional<std::string> RunBlocks(std::string_view key, std::string text, bool enciphers)
{
    // OpenSSL reads 32 bytes from the pointer whatever the string's length, so other sizes are
    // refused first.
    if (key.size() != 32)
        return {};
    const unsigned char vector[16] = {};
    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int size = int(text.size());
    // The work is done in place, so there must be room for the filling of 1 to 16 bytes: 20 bytes
    // of text become 32. The size is taken before this line, so the extra bytes are not
    // enciphered.
    text.resize(text.size() + 32);
    auto* out = reinterpret_cast<unsigned char*>(text.data());
    int length = 0;
    int last = 0;
    if (!EVP_CipherInit_ex(context.get(), EVP_aes_256_cbc(), nullptr, Bytes(key), vector, enciphers)
        || !EVP_CipherUpdate(context.get(), out, &length, out, size)
        || !EVP_CipherFinal_ex(context.get(), out + length, &last))
        return {};
    text.resize(length + last);
    return text;
}

}

std::string Base64(std::string_view bytes)
{
    // Four characters for each started group of three bytes, and one for the zero that
    // EVP_EncodeBlock writes: 5 bytes need 9, of which 8 remain.
    std::string result((bytes.size() + 2) / 3 * 4 + 1, '\0');
    result.resize(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(result.data()), Bytes(bytes), int(bytes.size())));
    return result;
}

std::optional<std::string> FromBase64(std::string_view text)
{
    std::string result(text.size() + 3, '\0');
    int length = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(result.data()), Bytes(text), int(text.size()));
    if (length < 0 || text.size() % 4)
        return {};
    // EVP_DecodeBlock counts the padding as zero bytes: "TQ==" gives 3, and taking off 2 leaves
    // "M".
    result.resize(length - (text.ends_with("==") ? 2 : text.ends_with("=") ? 1 : 0));
    return result;
}

std::string Md5Text(std::string_view text)
{
    std::string digits;
    // As unsigned char the shift can't give a negative index; 0xAF becomes "af".
    for (unsigned char byte : Digest(EVP_md5(), text)) {
        digits += "0123456789abcdef"[byte >> 4];
        digits += "0123456789abcdef"[byte & 15];
    }
    return digits;
}

std::string Sha1(std::string_view bytes)
{
    return Digest(EVP_sha1(), bytes);
}

std::string Sha256(std::string_view bytes)
{
    return Digest(EVP_sha256(), bytes);
}

std::string Rc4(std::string_view keyText, std::string_view bytes)
{
    std::string key = Digest(EVP_md5(), keyText).substr(0, 5) + std::string(11, '\0');
    unsigned char box[256];
    std::iota(std::begin(box), std::end(box), 0);
    for (int i = 0, j = 0; i < 256; ++i) {
        j = (j + box[i] + (unsigned char)key[i % key.size()]) & 255;
        std::swap(box[i], box[j]);
    }
    std::string result(bytes);
    int i = 0;
    int j = 0;
    for (char& c : result) {
        i = (i + 1) & 255;
        j = (j + box[i]) & 255;
        std::swap(box[i], box[j]);
        c = char(c ^ box[(box[i] + box[j]) & 255]);
    }
    return result;
}

std::string Rc4Text(std::string_view keyText, std::string_view text)
{
    // The added zero byte is enciphered too; DecipherField uses it to tell whether the key was
    // right.
    return Rc4(keyText, std::string(text) + '\0');
}

// Enciphers the text under itself, reverses the Base64, does both once more and keeps the middle
// 16 characters. Six bytes grow to 12 and then 20 characters, of which the two at each end are
// dropped. Texts of up to five bytes end with 8 or 12 characters and are returned whole.
std::string FoldKey(std::string_view text)
{
    std::string folded = Base64(Rc4Text(text, text));
    std::reverse(folded.begin(), folded.end());
    folded = Base64(Rc4Text(text, folded));
    std::reverse(folded.begin(), folded.end());
    return folded.size() < 16 ? folded : folded.substr((folded.size() - 16) / 2, 16);
}

std::string StreamKey(const Keys& keys, int date, int index)
{
    char start[32];
    std::snprintf(start, sizeof start, "%08d-%d-", date, index);
    // The index wraps round the phrases, which must not be empty: with four of them, index 5 takes
    // the second. The start still contains 5, so the key text differs from that of index 1.
    return FoldKey(start + keys.phrases.at(std::size_t(index) % keys.phrases.size()));
}

std::string EncipherField(const Keys& keys, std::string_view text, std::string_view prefix)
{
    return Base64(Rc4Text(FoldKey(std::string(prefix) + keys.fieldKey), text));
}

std::optional<std::string> DecipherField(const Keys& keys, std::string_view field, std::string_view prefix)
{
    auto bytes = FromBase64(field);
    if (!bytes || bytes->empty())
        return {};
    std::string text = Rc4(FoldKey(std::string(prefix) + keys.fieldKey), *bytes);
    // Under a wrong key the last byte is zero only by chance, about once in 256, so this catches
    // most wrong keys but not every one.
    if (text.back())
        return {};
    return text.substr(0, text.find('\0'));
}

std::string CheckValue(const Keys& keys, std::string_view account, std::string_view stamp)
{
    // SHA-1 gives 20 bytes, or 28 characters; the first 16 stand for its first 12 bytes.
    return Base64(Sha1(std::string(account) + std::string(stamp) + keys.checkText)).substr(0, 16);
}

std::string BlockKey(std::string_view seed)
{
    return Sha256(seed);
}

std::string EncipherBlocks(std::string_view key, std::string text)
{
    // The vector is constant, so this random first block is what makes equal texts come out
    // different. DecipherBlocks drops it again.
    text.insert(0, RandomBytes(16));
    return RunBlocks(key, std::move(text), true).value_or("");
}

std::optional<std::string> DecipherBlocks(std::string_view key, std::string_view bytes)
{
    auto text = RunBlocks(key, std::string(bytes), false);
    if (!text || text->size() < 16)
        return {};
    return text->substr(16);
}

std::optional<std::string> Unseal(std::string_view keyText, std::string_view sealed)
{
    constexpr std::size_t NonceSize = 12, TagSize = 16;
    // Bad Base64 becomes an empty string and fails the length check below.
    auto bytes = FromBase64(sealed).value_or("");
    if (bytes.size() < NonceSize + TagSize)
        return {};
    auto key = Sha256(keyText), nonce = bytes.substr(0, NonceSize), tag = bytes.substr(bytes.size() - TagSize);
    auto text = bytes.substr(NonceSize, bytes.size() - NonceSize - TagSize);
    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    auto* out = reinterpret_cast<unsigned char*>(text.data());
    int length = 0;
    // The tag must be set before the final step, which compares it. The text has been deciphered
    // in place by then, but is returned only if that step succeeds.
    bool isGenuine = EVP_DecryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce))
        && EVP_DecryptUpdate(context.get(), out, &length, out, int(text.size()))
        && EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, TagSize, tag.data())
        && EVP_DecryptFinal_ex(context.get(), out + length, &length) > 0;
    return isGenuine ? std::optional(text) : std::nullopt;
}

std::string RandomBytes(std::size_t count)
{
    std::string bytes(count, '\0');
    if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), int(count)) != 1)
        throw std::runtime_error("no random numbers");
    return bytes;
}

std::string RandomText(std::size_t count)
{
    std::string text = RandomBytes(count);
    // The table has 33 characters, without l, 0 and 1; the divisor must match its length.
    for (char& c : text)
        c = "abcdefghijkmnopqrstuvwxyz23456789"[(unsigned char)c % 33];
    return text;
}

}
