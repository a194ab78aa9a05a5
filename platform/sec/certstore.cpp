/*
 * Lists the user's certificates from a folder, answers questions about them and signs text with
 * their keys, all through OpenSSL. ListCertificates parses the files in sorted order, keeps
 * revocation lists apart, and marks revoked certificates after the last file, since a list may
 * come later than the certificates it names. Copies of a UserCertificate share one parsed Data,
 * which frees the OpenSSL objects with its last owner. The folder is one setting for the whole
 * program.
 */
#include "platform/sec/certstore.h"

#include "platform/file/path.h"
#include "platform/sec/cipher.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <openssl/cms.h>
#include <openssl/pem.h>
#include <openssl/pkcs12.h>
#include <sstream>

namespace {

// The free function is part of the type, so a handle stores no function pointer.
template <class Type, auto Free> struct Deleter {
    void operator()(Type* object) const { Free(object); }
};
template <class Type, auto Free> using Handle = std::unique_ptr<Type, Deleter<Type, Free>>;
using Certificate = Handle<X509, X509_free>;
using PrivateKey = Handle<EVP_PKEY, EVP_PKEY_free>;
using Stream = Handle<BIO, BIO_free_all>;
using RevocationList = Handle<X509_CRL, X509_CRL_free>;

// An end date that can't be read thus lies in 1970, and IsValidAt refuses today's time.
constexpr time_type Unknown = 0;

CString& Folder()
{
    // Built at the first call, so it is ready even for code that runs during static
    // initialization.
    static CString folder;
    return folder;
}

// The bytes must outlive the stream.
Stream Open(std::string_view bytes)
{
    // With the length given, zero bytes inside binary content don't end the stream early.
    return Stream(BIO_new_mem_buf(bytes.data(), static_cast<int>(bytes.size())));
}

time_type ToSeconds(const ASN1_TIME* time)
{
    std::tm fields {};
    // Null is tested first because ASN1_TIME_to_tm takes it for the current time. timegm reads the
    // fields as UTC; mktime would shift them by the local zone.
    return time && ASN1_TIME_to_tm(time, &fields) ? ::timegm(&fields) : Unknown;
}

CString ToText(const ASN1_STRING* value)
{
    unsigned char* utf8 = nullptr;
    // OpenSSL allocates the UTF-8 buffer; it is copied into the result before it is freed.
    auto length = ASN1_STRING_to_UTF8(&utf8, value);
    if (length < 0)
        return {};
    CString text(reinterpret_cast<char*>(utf8), length);
    OPENSSL_free(utf8);
    return text;
}

template <class Visitor> void ForEachComponent(X509* certificate, Visitor visit)
{
    auto* subject = X509_get_subject_name(certificate);
    for (int i = 0; i < X509_NAME_entry_count(subject); ++i) {
        auto* entry = X509_NAME_get_entry(subject, i);
        visit(OBJ_nid2sn(OBJ_obj2nid(X509_NAME_ENTRY_get_object(entry))), ToText(X509_NAME_ENTRY_get_data(entry)));
    }
}

}

struct UserCertificate::Data {
    Certificate certificate;
    PrivateKey key;
    bool isRevoked = false;
};

namespace {

// Null when no certificate could be parsed. A key that is absent or can't be read still gives
// data, with an empty key.
std::shared_ptr<UserCertificate::Data> Read(const std::string& bytes, bool isPkcs12)
{
    auto data = std::make_shared<UserCertificate::Data>();
    if (isPkcs12) {
        auto stream = Open(bytes);
        Handle<PKCS12, PKCS12_free> package(d2i_PKCS12_bio(stream.get(), nullptr));
        // PKCS12_parse hands over ownership of both objects, and on failure both stay null.
        X509* certificate = nullptr;
        EVP_PKEY* key = nullptr;
        if (package)
            PKCS12_parse(package.get(), "", &key, &certificate, nullptr);
        data->certificate.reset(certificate);
        data->key.reset(key);
    } else {
        // An empty password keeps a protected key from asking on the terminal.
        static char noPassword[] = "";
        // Each read gets a stream of its own from the start of the bytes, so certificate and key
        // may stand in either order.
        data->certificate.reset(PEM_read_bio_X509(Open(bytes).get(), nullptr, nullptr, noPassword));
        data->key.reset(PEM_read_bio_PrivateKey(Open(bytes).get(), nullptr, nullptr, noPassword));
    }
    return data->certificate ? data : nullptr;
}

bool IsIn(X509_CRL* list, X509* certificate)
{
    X509_REVOKED* entry = nullptr;
    // Serial numbers are unique only within one issuer, so the issuer must match first. The call
    // returns 2 for an entry that takes a certificate off the list again; comparing with 1 leaves
    // that out.
    return X509_NAME_cmp(X509_CRL_get_issuer(list), X509_get_issuer_name(certificate)) == 0
        && X509_CRL_get0_by_cert(list, &entry, certificate) == 1;
}

}

time_type UserCertificate::GetNotBefore() const
{
    return ToSeconds(X509_get0_notBefore(m_data->certificate.get()));
}
time_type UserCertificate::GetNotAfter() const
{
    return ToSeconds(X509_get0_notAfter(m_data->certificate.get()));
}
bool UserCertificate::IsRevoked() const
{
    return m_data->isRevoked;
}
bool UserCertificate::HasKey() const
{
    return m_data->key != nullptr;
}

CString UserCertificate::GetSerial() const
{
    CString text;
    auto* serial = X509_get0_serialNumber(m_data->certificate.get());
    // Two digits for each byte keep leading zeros: the bytes 01 and AB give "01ab".
    for (int i = 0; i < ASN1_STRING_length(serial); ++i)
        text.AppendFormat("%02x", int(ASN1_STRING_get0_data(serial)[i]));
    return text;
}

CString UserCertificate::GetSubject() const
{
    CString subject;
    ForEachComponent(m_data->certificate.get(), [&](const char* name, const CString& value) {
        subject += (subject.IsEmpty() ? "" : "\r\n") + CString(name) + "=" + value;
    });
    return subject;
}

bool UserCertificate::MatchesSubject(const CString& part) const
{
    auto wanted = part;
    wanted.MakeLower();
    auto matches = false;
    // The value comes as a copy because MakeLower changes it in place. Names such as CN aren't
    // compared.
    ForEachComponent(
        m_data->certificate.get(), [&](const char*, CString value) { matches |= value.MakeLower().Find(wanted) >= 0; });
    return matches;
}

CString UserCertificate::Sign(std::string_view text) const
{
    if (!HasKey())
        return {};
    auto stream = Open(text);
    // CMS_BINARY keeps OpenSSL from translating line ends, so exactly the given bytes are signed.
    Handle<CMS_ContentInfo, CMS_ContentInfo_free> message(
        CMS_sign(m_data->certificate.get(), m_data->key.get(), nullptr, stream.get(), CMS_BINARY));
    // Starting from null makes i2d_CMS_ContentInfo allocate the buffer, which is then ours to
    // free.
    unsigned char* bytes = nullptr;
    auto length = message ? i2d_CMS_ContentInfo(message.get(), &bytes) : -1;
    if (length <= 0)
        return {};
    auto packed = EncodeBase64({ reinterpret_cast<char*>(bytes), static_cast<std::size_t>(length) });
    OPENSSL_free(bytes);
    return packed;
}

CString GetCertificateFolder()
{
    return Folder().IsEmpty() ? GetConfigFolder() + "/certificates" : Folder();
}
void SetCertificateFolder(const CString& folder)
{
    Folder() = folder;
}

bool ListCertificates(std::vector<UserCertificate>& certificates, std::vector<CString>* locked)
{
    // The result starts empty, while names are only added to `locked`.
    certificates.clear();
    std::error_code error;
    std::filesystem::path folder = ToNativePath(GetCertificateFolder());
    // exists also gives false on an error, so the error code tells a missing folder from an
    // unreadable one.
    if (!std::filesystem::exists(folder, error))
        return !error;
    std::vector<std::filesystem::path> files;
    for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        files.push_back(entry->path());
    // A failed increment ends the loop as well; without this test a partial list would look
    // complete.
    if (error)
        return false;
    // The order of a directory isn't specified; sorting makes the result repeatable.
    std::ranges::sort(files);

    std::vector<RevocationList> revoked;
    std::vector<std::shared_ptr<UserCertificate::Data>> found;
    for (auto& path : files) {
        std::ostringstream content;
        content << std::ifstream(path, std::ios::binary).rdbuf();
        auto bytes = content.str();
        auto extension = path.extension();
        if (extension == ".crl") {
            // A list that can't be parsed leaves an empty handle, which the check below skips.
            revoked.emplace_back(PEM_read_bio_X509_CRL(Open(bytes).get(), nullptr, nullptr, nullptr));
            continue;
        }
        bool isPkcs12 = extension == ".p12" || extension == ".pfx";
        auto data = Read(bytes, isPkcs12);
        // A PEM file counts as locked only when it has a key block; a certificate alone isn't
        // reported.
        if (locked && (isPkcs12 || bytes.find("PRIVATE KEY") != bytes.npos) && !(data && data->key))
            locked->emplace_back(path.filename().string());
        if (data)
            found.push_back(std::move(data));
    }
    for (auto& data : found) {
        data->isRevoked = std::ranges::any_of(
            revoked, [&](auto& list) { return list && IsIn(list.get(), data->certificate.get()); });
        certificates.emplace_back(data);
    }
    return true;
}
