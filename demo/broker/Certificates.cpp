/*
 * Issues P-256 certificates from a self-signed authority held in memory, signs text with them as
 * CMS messages and checks such signatures. Issue makes the authority when it is first needed and
 * keeps one PEM text per user; SignText turns that PEM and a text into a Base64 message, and
 * IsValid verifies the message against the store of the same authority. The authority lives and
 * dies with its Certificates object, so a PEM from one object does not verify in another.
 */
#include "demo/broker/Certificates.h"

#include "demo/broker/Cipher.h"
#include "demo/broker/Text.h"

#include <algorithm>
#include <openssl/cms.h>
#include <openssl/ec.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <stdexcept>

namespace broker {

namespace {

template <class T, void (*Free)(T*)> struct Deleter {
    void operator()(T* object) const { Free(object); }
};
using Key = std::unique_ptr<EVP_PKEY, Deleter<EVP_PKEY, EVP_PKEY_free>>;
using Certificate = std::unique_ptr<X509, Deleter<X509, X509_free>>;
using Store = std::unique_ptr<X509_STORE, Deleter<X509_STORE, X509_STORE_free>>;
using Message = std::unique_ptr<CMS_ContentInfo, Deleter<CMS_ContentInfo, CMS_ContentInfo_free>>;
using Stream = std::unique_ptr<BIO, Deleter<BIO, BIO_free_all>>;

constexpr long AuthoritySeconds = 3650L * 86400;

Key MakeKey()
{
    Key key(EVP_EC_gen("P-256"));
    if (!key)
        throw std::runtime_error("no key for certificates");
    return key;
}

// X509_add_ext stores a copy, so the extension made here is also freed here. Position -1 appends
// it.
void Extend(X509* certificate, int kind, const char* value)
{
    X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, nullptr, kind, value);
    X509_add_ext(certificate, extension, -1);
    X509_EXTENSION_free(extension);
}

// A null issuer makes the certificate its own issuer: it gets CA:TRUE and no OU, and issuerKey
// must then be its own key.
Certificate MakeCertificate(
    const std::string& name, EVP_PKEY* key, X509* issuer, EVP_PKEY* issuerKey, long serial, long validSeconds)
{
    Certificate certificate(X509_new());
    // Versions count from zero, so 2 means X.509 version 3, which extensions need.
    X509_set_version(certificate.get(), 2);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), serial);
    // The start lies a day before now, or a day before the end when the validity is negative: for
    // -5 days it runs from six to five days ago, which gives an expired certificate with its dates
    // still in order.
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), std::min(validSeconds, 0L) - 86400);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), validSeconds);
    X509_NAME* subject = X509_get_subject_name(certificate.get());
    auto add = [&](const char* field, const std::string& value) {
        X509_NAME_add_entry_by_txt(
            subject, field, MBSTRING_UTF8, reinterpret_cast<const unsigned char*>(value.c_str()), -1, -1, 0);
    };
    add("O", "Demonstration Broker");
    add("CN", name);
    if (issuer) // by this the signing plug-in finds when a holder's certificate ends
        add("OU", "TW" + name + "1");
    X509_set_issuer_name(certificate.get(), issuer ? X509_get_subject_name(issuer) : subject);
    X509_set_pubkey(certificate.get(), key);
    Extend(certificate.get(), NID_basic_constraints, issuer ? "critical,CA:FALSE" : "critical,CA:TRUE");
    X509_sign(certificate.get(), issuerKey, EVP_sha256());
    return certificate;
}

std::string NameOf(X509* certificate)
{
    char name[256] = "";
    X509_NAME_get_text_by_NID(X509_get_subject_name(certificate), NID_commonName, name, sizeof name);
    return name;
}

// Lower-case hexadecimal without a prefix: the first issued certificate, number 0x1001, gives
// "1001".
std::string SerialOf(X509* certificate)
{
    std::unique_ptr<BIGNUM, Deleter<BIGNUM, BN_free>> number(
        ASN1_INTEGER_to_BN(X509_get_serialNumber(certificate), nullptr));
    char* text = BN_bn2hex(number.get());
    std::string result = text;
    OPENSSL_free(text);
    return Lower(result);
}

}

struct Certificates::Authority {
    // The certificate's initializer uses the key, so the key must stay declared before it.
    Key key = MakeKey();
    Certificate certificate
        = MakeCertificate("Demonstration Authority", key.get(), nullptr, key.get(), 1, AuthoritySeconds);
    Store store { X509_STORE_new() };
    long serial = 0x1000;

    Authority()
    {
        // The store takes its own reference, so the member certificate is still freed by its own
        // pointer.
        X509_STORE_add_cert(store.get(), certificate.get());
        X509_STORE_set_purpose(store.get(), X509_PURPOSE_ANY);
    }
};

// Defined here, where Authority is complete, because the unique_ptr member has to be able to
// delete it.
Certificates::Certificates() = default;
Certificates::~Certificates() = default;

Certificates::Authority& Certificates::TheAuthority()
{
    if (!m_authority)
        m_authority = std::make_unique<Authority>();
    return *m_authority;
}

const std::string& Certificates::Issue(const std::string& user, int validDays)
{
    // The entry is filled only at the end, so if making the key throws, it stays empty and the
    // next call tries again. validDays counts only in the call that makes the certificate.
    std::string& text = m_issued[user];
    if (!text.empty())
        return text;
    Authority& authority = TheAuthority();
    Key key = MakeKey();
    Certificate certificate = MakeCertificate(
        user, key.get(), authority.certificate.get(), authority.key.get(), ++authority.serial, validDays * 24L * 3600);
    Stream stream(BIO_new(BIO_s_mem()));
    // The key goes before the certificate because SignText reads them from one stream in that
    // order, and reading a PEM block skips others on the way.
    PEM_write_bio_PrivateKey(stream.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr);
    PEM_write_bio_X509(stream.get(), certificate.get());
    char* bytes = nullptr;
    long length = BIO_get_mem_data(stream.get(), &bytes);
    return text = std::string(bytes, std::size_t(length));
}

bool Certificates::IsValid(
    const std::string& user, const std::string& text, const std::string& signature, const std::string& serial)
{
    // FromBase64 wants a length divisible by four, which line breaks and spaces would upset.
    std::string packed = signature;
    std::erase_if(packed, [](char c) { return c == '\r' || c == '\n' || c == ' '; });
    auto bytes = FromBase64(packed);
    if (!bytes || text.empty())
        return false;
    auto* start = reinterpret_cast<const unsigned char*>(bytes->data());
    Message message(d2i_CMS_ContentInfo(nullptr, &start, long(bytes->size())));
    if (!message)
        return false;

    // The comparison is on ToBig5(text), while SignText signs the bytes it is given, so its caller
    // must pass text in that form already.
    std::string wire = ToBig5(text);
    bool isDetached = CMS_is_detached(message.get()) == 1;
    Stream given(BIO_new_mem_buf(wire.data(), int(wire.size())));
    Stream signedText(BIO_new(BIO_s_mem()));
    // A detached message needs the content handed in; otherwise CMS_verify uses what the message
    // carries. Either way the content is written to signedText.
    if (CMS_verify(message.get(), nullptr, TheAuthority().store.get(), isDetached ? given.get() : nullptr,
            signedText.get(), CMS_BINARY)
        != 1)
        return false;
    char* content = nullptr;
    long length = BIO_get_mem_data(signedText.get(), &content);
    // A message that carries its own content proves only that this content was signed, so it must
    // also equal the expected text.
    if (std::string_view(content, std::size_t(length)) != wire)
        return false;

    // The signers are known only after CMS_verify has succeeded. The stack is ours to free, but
    // its certificates belong to the message, hence sk_X509_free without freeing the elements.
    // Exactly one signer is accepted.
    STACK_OF(X509)* signers = CMS_get0_signers(message.get());
    X509* signer = signers && sk_X509_num(signers) == 1 ? sk_X509_value(signers, 0) : nullptr;
    bool isUsers = signer && NameOf(signer) == user && (serial.empty() || SerialOf(signer) == Lower(serial));
    sk_X509_free(signers);
    return isUsers;
}

std::string SignText(const std::string& pem, const std::string& text)
{
    Stream source(BIO_new_mem_buf(pem.data(), int(pem.size())));
    Key key(PEM_read_bio_PrivateKey(source.get(), nullptr, nullptr, nullptr));
    Certificate certificate(PEM_read_bio_X509(source.get(), nullptr, nullptr, nullptr));
    Stream content(BIO_new_mem_buf(text.data(), int(text.size())));
    // Without CMS_DETACHED the message carries the text itself. CMS_BINARY keeps line ends from
    // being translated, which would break the byte comparison in IsValid.
    Message message(CMS_sign(certificate.get(), key.get(), nullptr, content.get(), CMS_BINARY));
    unsigned char* bytes = nullptr;
    int length = i2d_CMS_ContentInfo(message.get(), &bytes);
    std::string signature = Base64({ reinterpret_cast<char*>(bytes), std::size_t(length) });
    OPENSSL_free(bytes);
    return signature;
}

}
