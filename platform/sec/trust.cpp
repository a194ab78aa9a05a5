/*
 * Tells whether a file matches the publisher's signature beside it. The installed public key, the
 * signature and the whole file are read, and OpenSSL verifies them with SHA-256; a missing piece
 * or an unreadable key gives false.
 */
#include "platform/sec/trust.h"

#include "platform/file/file.h"
#include "platform/file/path.h"

#include <memory>
#include <openssl/evp.h>
#include <openssl/pem.h>

CString GetSignatureFile(const CString& path)
{
    return path + ".sig";
}

bool IsSignedByPublisher(const CString& path)
{
    auto keyText = ReadWholeFile(FindInstalledFile("Publisher.pem"));
    auto signature = ReadWholeFile(GetSignatureFile(path));
    // The file itself is read only once key and signature are there.
    auto content = keyText && signature ? ReadWholeFile(path) : std::nullopt;
    if (!content)
        return false;
    std::unique_ptr<BIO, decltype(&BIO_free)> source(
        BIO_new_mem_buf(keyText->data(), static_cast<int>(keyText->size())), BIO_free);
    std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
        PEM_read_bio_PUBKEY(source.get(), nullptr, nullptr, nullptr), EVP_PKEY_free);
    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> check(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    auto bytes = [](const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); };
    // Both calls can return negative numbers on errors, which would count as true without the
    // comparison with 1.
    return key && check && EVP_DigestVerifyInit(check.get(), nullptr, EVP_sha256(), nullptr, key.get()) == 1
        && EVP_DigestVerify(check.get(), bytes(*signature), signature->size(), bytes(*content), content->size()) == 1;
}
