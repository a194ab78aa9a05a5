/*
 * Wraps OpenSSL's digests, Base64 and AES in functions that take and return strings of bytes, and
 * works out RC4 itself. StartCipher checks the sizes and builds a context, and RunCipher sends the
 * input through it; for GCM the extra context is fed in between the two. Wrong key sizes and a
 * refusing library raise exceptions, while input that doesn't decode or decipher gives null, so a
 * caller can tell bad data from a broken setup.
 */
#include "platform/sec/cipher.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <numeric>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <stdexcept>

namespace {

constexpr std::size_t KeySize = 32;
constexpr std::size_t VectorSize = 16;
constexpr std::size_t NonceSize = 12;
constexpr std::size_t TagSize = 16;

using Context = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

const unsigned char* Bytes(std::string_view text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}
unsigned char* Bytes(std::string& text)
{
    return reinterpret_cast<unsigned char*>(text.data());
}

[[noreturn]] void Fail()
{
    throw std::runtime_error("the cipher library refuses");
}

std::string Digest(const EVP_MD* method, std::string_view bytes)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, &length, method, nullptr))
        Fail();
    return { digest, digest + length };
}

Context StartCipher(const EVP_CIPHER* method, std::string_view key, std::string_view vector, bool enciphers)
{
    // OpenSSL is given bare pointers and reads as many bytes as the method needs, so a shorter key
    // or vector would be read past its end.
    if (key.size() != KeySize || static_cast<int>(vector.size()) != EVP_CIPHER_get_iv_length(method))
        throw std::invalid_argument("wrong size of a cipher key");
    Context context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    if (!context || !EVP_CipherInit_ex(context.get(), method, nullptr, Bytes(key), Bytes(vector), enciphers))
        Fail();
    return context;
}

// All bytes through the cipher; null when the last block or the tag is wrong.
std::optional<std::string> RunCipher(EVP_CIPHER_CTX* context, std::string_view bytes)
{
    // CBC padding adds up to a whole block: 16 bytes become 32, so the buffer has one block to
    // spare.
    std::string result(bytes.size() + VectorSize, '\0');
    int length = 0;
    int last = 0;
    // The final step writes behind what the update wrote, and it is the one that checks the
    // padding or the tag.
    if (!EVP_CipherUpdate(context, Bytes(result), &length, Bytes(bytes), static_cast<int>(bytes.size()))
        || !EVP_CipherFinal_ex(context, Bytes(result) + length, &last))
        return {};
    result.resize(static_cast<std::size_t>(length + last));
    return result;
}

}

std::string Md5(std::string_view bytes)
{
    return Digest(EVP_md5(), bytes);
}
std::string Sha1(std::string_view bytes)
{
    return Digest(EVP_sha1(), bytes);
}
std::string Sha256(std::string_view bytes)
{
    return Digest(EVP_sha256(), bytes);
}

std::string EncodeBase64(std::string_view bytes)
{
    // Four letters for every three bytes begun, and one more for the zero that EVP_EncodeBlock
    // writes at the end: 4 bytes need (4 + 2) / 3 * 4 + 1 = 9, cut back to 8 by the resize.
    std::string result((bytes.size() + 2) / 3 * 4 + 1, '\0');
    result.resize(
        static_cast<std::size_t>(EVP_EncodeBlock(Bytes(result), Bytes(bytes), static_cast<int>(bytes.size()))));
    return result;
}

std::optional<std::string> DecodeBase64(std::string_view text)
{
    std::string letters(text);
    std::erase_if(letters, [](char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; });
    // Filling may stand only at the end: "YW=j" has one '=' at index 2, before 4 - 1 = 3, and is
    // refused. Without any, the search gives npos and passes.
    auto filling = static_cast<std::size_t>(std::count(letters.begin(), letters.end(), '='));
    if (letters.size() % 4 || filling > 2 || letters.find_first_of('=') < letters.size() - filling)
        return {};
    std::string result(letters.size() / 4 * 3, '\0');
    if (letters.empty())
        return result;
    if (EVP_DecodeBlock(Bytes(result), Bytes(letters), static_cast<int>(letters.size())) < 0)
        return {};
    // EVP_DecodeBlock counts each '=' as zero bits and gives whole groups of three bytes: "YWI="
    // yields three, and dropping one leaves "ab".
    for (; filling > 0; --filling)
        result.pop_back();
    return result;
}

std::string RandomBytes(std::size_t count)
{
    std::string bytes(count, '\0');
    if (RAND_bytes(Bytes(bytes), static_cast<int>(count)) != 1)
        Fail();
    return bytes;
}

std::string Rc4(std::string_view key, std::string_view bytes)
{
    if (key.empty())
        throw std::invalid_argument("empty cipher key");
    unsigned char box[256];
    std::iota(std::begin(box), std::end(box), 0);
    // Shuffles the box by the key, which is repeated when it is shorter than 256 bytes.
    for (unsigned i = 0, j = 0; i < 256; ++i) {
        j = (j + box[i] + static_cast<unsigned char>(key[i % key.size()])) & 255;
        std::swap(box[i], box[j]);
    }
    std::string result(bytes);
    // The stream starts anew in every call, so a message split over two calls gives other bytes
    // than in one.
    unsigned i = 0;
    unsigned j = 0;
    for (char& byte : result) {
        i = (i + 1) & 255;
        j = (j + box[i]) & 255;
        std::swap(box[i], box[j]);
        byte = static_cast<char>(byte ^ box[(box[i] + box[j]) & 255]);
    }
    return result;
}

std::string DeriveRc4Key(std::string_view text)
{
    auto key = Md5(text);
    // The key keeps its 16 bytes: the key is repeated in Rc4, so five bytes without the zeros
    // would give another stream.
    std::fill(key.begin() + 5, key.end(), '\0');
    return key;
}

std::string EncipherAesCbc(std::string_view key, std::string_view vector, std::string_view bytes)
{
    // The temporary context lives until the end of this statement, so RunCipher may use the bare
    // pointer.
    auto result = RunCipher(StartCipher(EVP_aes_256_cbc(), key, vector, true).get(), bytes);
    if (!result)
        Fail();
    return *result;
}

// In place: a list can have many megabytes.
std::optional<std::string> DecipherAesCbc(std::string_view key, std::string_view vector, std::string bytes)
{
    auto cipher = StartCipher(EVP_aes_256_cbc(), key, vector, false);
    int length = 0;
    int last = 0;
    // Source and target are the same memory; this works because the plain text is never longer
    // than the cipher text.
    auto* place = Bytes(bytes);
    if (!EVP_CipherUpdate(cipher.get(), place, &length, place, static_cast<int>(bytes.size()))
        || !EVP_CipherFinal_ex(cipher.get(), place + length, &last))
        return {};
    bytes.resize(static_cast<std::size_t>(length + last));
    return bytes;
}

std::string EncipherAesGcm(std::string_view key, std::string_view bytes, std::string_view context)
{
    // GCM loses its protection when a nonce is used twice with one key, so each call draws a new
    // one.
    auto nonce = RandomBytes(NonceSize);
    auto cipher = StartCipher(EVP_aes_256_gcm(), key, nonce, true);
    int length = 0;
    // A null output marks these bytes as authenticated but not enciphered; they must come before
    // the text.
    if (!EVP_CipherUpdate(cipher.get(), nullptr, &length, Bytes(context), static_cast<int>(context.size())))
        Fail();
    auto text = RunCipher(cipher.get(), bytes);
    std::string tag(TagSize, '\0');
    // The tag exists only after the final step, so it is fetched after RunCipher.
    if (!text || !EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, TagSize, tag.data()))
        Fail();
    std::string sealed;
    sealed.reserve(NonceSize + text->size() + TagSize);
    // Nonce, text, tag: 5 bytes become 12 + 5 + 16 = 33. DecipherAesGcm cuts at the same places.
    sealed.append(nonce).append(*text).append(tag);
    return sealed;
}

std::optional<std::string> DecipherAesGcm(std::string_view key, std::string_view sealed, std::string_view context)
{
    // Also keeps the subtractions below from wrapping around.
    if (sealed.size() < NonceSize + TagSize)
        return {};
    auto cipher = StartCipher(EVP_aes_256_gcm(), key, sealed.substr(0, NonceSize), false);
    std::string tag(sealed.substr(sealed.size() - TagSize));
    int length = 0;
    // The expected tag must be set before the final step, where a changed byte, key or context
    // makes RunCipher give null.
    if (!EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, TagSize, tag.data())
        || !EVP_CipherUpdate(cipher.get(), nullptr, &length, Bytes(context), static_cast<int>(context.size())))
        Fail();
    return RunCipher(cipher.get(), sealed.substr(NonceSize, sealed.size() - NonceSize - TagSize));
}

void WipeText(std::string& text)
{
    text.resize(text.capacity()); // with what a longer text left behind
    // Unlike memset, explicit_bzero isn't dropped by the optimizer when the bytes aren't read
    // again.
    explicit_bzero(text.data(), text.size());
    text.clear();
}

void WipeText(CString& text)
{
    auto size = text.Std().capacity();
    explicit_bzero(text.GetBuffer(static_cast<int>(size)), size);
    text.ReleaseBuffer(0);
}
