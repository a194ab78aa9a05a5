/*
 * Signs a package together with its release line, using ECDSA on P-256 with SHA-256. The key pair
 * is made for this one object and freed with the constructor, so its signature can be checked only
 * with its own publisherKey.
 */
#include "demo/broker/SignedPackage.h"

#include <memory>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <stdexcept>

namespace broker {

SignedPackage::SignedPackage(const std::string& package, const std::string& release)
    : content(package + "#!qo-release " + release + "\n")
{
    std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    // Room enough: a DER signature for this curve takes at most 72 bytes. EVP_DigestSign reads the
    // capacity from length and stores the true size there.
    unsigned char bytes[128];
    auto length = sizeof bytes;
    if (EVP_DigestSignInit(context.get(), nullptr, EVP_sha256(), nullptr, key.get()) != 1
        || EVP_DigestSign(
               context.get(), bytes, &length, reinterpret_cast<const unsigned char*>(content.data()), content.size())
            != 1)
        throw std::runtime_error("a package can't be signed");
    signature.assign(bytes, bytes + length);

    std::unique_ptr<BIO, decltype(&BIO_free_all)> stream(BIO_new(BIO_s_mem()), BIO_free_all);
    PEM_write_bio_PUBKEY(stream.get(), key.get());
    char* text = nullptr;
    auto textLength = BIO_get_mem_data(stream.get(), &text);
    // The text still belongs to the stream, so it is copied before the stream is freed.
    publisherKey.assign(text, static_cast<std::size_t>(textLength));
}

}
