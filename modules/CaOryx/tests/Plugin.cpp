/*
 * Drives the plug-in from outside, through GetCAPlugin and its interface, with real certificates
 * made by OpenSSL. The fixture points the certificate folder at a folder of its own, Issue and
 * Revoke fill it, and Sign and LastError wrap the calls under test. The second test builds up its
 * folder step by step, so its checks depend on their order.
 */
#include "libs/broker/caplugin.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/sec/certstore.h"
#include "platform/sec/cipher.h"
#include "platform/sync/waitable.h"
#include "platform/sys/process.h"
#include "platform/text/mbcs.h"

#include <gtest/gtest.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <unistd.h>

extern "C" int GetCAPlugin(ICAPlugin** plugin);

namespace {

void WriteText(const CString& path, std::string_view text)
{
    CFile file(path, CFile::modeCreate | CFile::modeWrite);
    file.Write(text.data(), static_cast<UINT>(text.size()));
    file.Close();
}

// Takes over the stream: it is freed here once its bytes are copied, so the caller must not use it
// again.
std::string TextOf(BIO* stream)
{
    char* bytes = nullptr;
    auto length = BIO_get_mem_data(stream, &bytes);
    std::string text(bytes, static_cast<std::size_t>(length));
    BIO_free_all(stream);
    return text;
}

// Certificates of the user, made here, in a folder of their own.
class SigningTest : public testing::Test {
protected:
    SigningTest()
    {
        // The folder name holds only the process number, so a folder left by an earlier process
        // with the same number is removed first.
        DeleteFolder(m_folder);
        CreateFolder(m_folder);
        SetCertificateFolder(m_folder);
        EXPECT_EQ(GetCAPlugin(&m_plugin), 1);
        EXPECT_EQ(m_plugin->Initialize(), 1);
    }
    ~SigningTest() override
    {
        m_plugin->Release();
        DeleteFolder(m_folder);
    }

    // Valid from and to, in days from now.
    void Issue(const char* name, int from, int to, long serial, bool isRevoked = false)
    {
        auto* key = EVP_EC_gen("P-256");
        auto* certificate = X509_new();
        // The version field counts from zero, so 2 means X.509 version 3.
        X509_set_version(certificate, 2);
        ASN1_INTEGER_set(X509_get_serialNumber(certificate), serial);
        X509_gmtime_adj(X509_getm_notBefore(certificate), from * 86400L);
        X509_gmtime_adj(X509_getm_notAfter(certificate), to * 86400L);
        auto* subject = X509_get_subject_name(certificate);
        // The organization makes IsOurs accept the certificate, without which SelectCert would
        // pass over it.
        for (auto [field, value] : { std::pair { "O", "Sorvex" }, std::pair { "CN", name } })
            X509_NAME_add_entry_by_txt(
                subject, field, MBSTRING_UTF8, reinterpret_cast<const unsigned char*>(value), -1, -1, 0);
        // The certificate is its own issuer, so the same key signs it and, in Revoke, the
        // revocation list.
        X509_set_issuer_name(certificate, subject);
        X509_set_pubkey(certificate, key);
        X509_sign(certificate, key, EVP_sha256());
        auto* stream = BIO_new(BIO_s_mem());
        PEM_write_bio_PrivateKey(stream, key, nullptr, nullptr, 0, nullptr, nullptr);
        PEM_write_bio_X509(stream, certificate);
        // Key and certificate share one file named after the serial in decimal: 0x1002 gives
        // 4098.pem. Issuing the same serial twice would overwrite the first.
        WriteText(m_folder + FormatText("/%ld.pem", serial), TextOf(stream));
        if (isRevoked)
            Revoke(certificate, key);
        X509_free(certificate);
        EVP_PKEY_free(key);
    }

    int Sign(const char* subject, CString& signature)
    {
        // A refused signing leaves both pointers alone, so they start as null, which delete[]
        // accepts.
        char* text = nullptr;
        char* serial = nullptr;
        auto result = m_plugin->Sign("A123456789", subject, "2330|B|1000", &text, &serial);
        signature = text;
        m_serial = serial;
        delete[] text;
        delete[] serial;
        return result;
    }

    CString LastError()
    {
        CString text;
        int code = 0;
        m_plugin->GetLastError(text, &code);
        return text;
    }

    ICAPlugin* m_plugin = nullptr;
    CString m_folder = GetTempFolder() + FormatText("/ca-test%d", ::getpid());
    CString m_serial;

private:
    void Revoke(X509* certificate, EVP_PKEY* key)
    {
        // The list goes into a file with a fixed name, so a test can hold one revocation at a
        // time; a second would replace the first.
        auto* list = X509_CRL_new();
        X509_CRL_set_version(list, 1);
        X509_CRL_set_issuer_name(list, X509_get_issuer_name(certificate));
        auto* now = ASN1_TIME_adj(nullptr, time(nullptr), 0, 0);
        X509_CRL_set1_lastUpdate(list, now);
        auto* entry = X509_REVOKED_new();
        X509_REVOKED_set_serialNumber(entry, X509_get_serialNumber(certificate));
        X509_REVOKED_set_revocationDate(entry, now);
        // The list takes ownership of the entry and frees it with itself. The time was copied by
        // the setters and is freed separately.
        X509_CRL_add0_revoked(list, entry);
        X509_CRL_sign(list, key, EVP_sha256());
        auto* stream = BIO_new(BIO_s_mem());
        PEM_write_bio_X509_CRL(stream, list);
        WriteText(m_folder + "/revoked.crl", TextOf(stream));
        ASN1_TIME_free(now);
        X509_CRL_free(list);
    }
};

}

TEST_F(SigningTest, SignsWithTheCertificateThatEndsLast)
{
    // The certificate that ends later has the smaller serial and is issued second, so a choice by
    // highest serial or by first issue would fail the test.
    Issue("TWA1234567891", -10, 20, 0x0fa201);
    Issue("TWA1234567891", -10, 300, 0x1002);
    CString signature;
    // The subject is given in lower case and without the final 1, and must still match.
    ASSERT_EQ(Sign("twa123456789", signature), 1) << LastError();
    EXPECT_EQ(m_serial, "1002");
    EXPECT_EQ(LastError(), "");

    // The system's own command takes it, and finds the order text inside.
    auto message = m_folder + "/message.der", text = m_folder + "/text";
    WriteText(message, *DecodeBase64(signature));
    // The certificate is self-signed, so -noverify skips the check of its issuer; the signature
    // over the text is still checked. -binary keeps the text from being converted.
    auto verify = StartProcess("/usr/bin/openssl",
        { "cms", "-verify", "-noverify", "-binary", "-inform", "DER", "-in", message, "-out", text });
    ASSERT_NE(verify, nullptr);
    WaitForSingleObject(verify, 10000);
    // Starts as a failure, so the test does not pass if the exit code is never fetched.
    DWORD code = 1;
    GetExitCodeProcess(verify, &code);
    EXPECT_EQ(code, 0u);
    EXPECT_EQ(ReadWholeFile(text), "2330|B|1000");

    CAPluginCommand query { .Type = CACommandExpiry, .Value = 30 };
    CopyFixed(query.Text1, "A123456789");
    EXPECT_EQ(m_plugin->Command(&query), 1);
    EXPECT_EQ(query.Value, 1);
    // Value now holds the answer 1 and has to be set again. The certificate ends in 300 days,
    // which is beyond 30 but within 3000.
    query.Value = 3000;
    m_plugin->Command(&query);
    EXPECT_EQ(query.Value, -1);
    CAPluginCommand serial { .Type = CACommandSerial };
    CopyFixed(serial.Text1, "A123456789");
    // The key only has to be present; the search goes by Text1.
    CopyFixed(serial.Text2, "key");
    m_plugin->Command(&serial);
    EXPECT_STREQ(serial.Text1, "1002");
}

TEST_F(SigningTest, SaysWhyItCannotSign)
{
    CString signature;
    // The folder is still empty, which gives 8010 and adds the advice on where to put
    // certificates.
    EXPECT_EQ(Sign("TWA", signature), 0);
    EXPECT_EQ(LastError().Find("此電腦無憑證，請將備份憑證匯入(8010)"), 0) << LastError();
    EXPECT_GE(LastError().Find("放入 " + m_folder), 0) << LastError();
    // This is no readable certificate file, so its name has to appear among the locked ones.
    WriteText(m_folder + "/backup.pfx", "has a password");
    Sign("TWA", signature);
    EXPECT_GE(LastError().Find("無法讀取：backup.pfx"), 0) << LastError();
    // With one certificate in the folder the store is no longer empty, so an unknown subject now
    // gives 5010 instead of 8010, and the expired one itself gives 5011.
    Issue("TWB1", -100, -1, 1);
    EXPECT_EQ(Sign("TWA", signature), 0);
    EXPECT_GE(LastError().Find("(5010)"), 0);
    EXPECT_EQ(Sign("TWB1", signature), 0);
    EXPECT_EQ(LastError().Find("憑證己過期或電腦時間錯誤(5011)"), 0) << LastError();
    // The dates are valid here, so only the revocation can be the reason for the refusal.
    Issue("TWC1", -1, 100, 2, true);
    EXPECT_EQ(Sign("TWC1", signature), 0);
    EXPECT_EQ(LastError().Find("此電腦上憑證已失效，請匯入有效憑證(5206)"), 0) << LastError();
    // An empty subject is refused at step 3, before the component is asked, so the whole text is
    // known and can be compared exactly.
    EXPECT_EQ(Sign("", signature), 0);
    EXPECT_EQ(LastError(), "系統內部錯誤: SignerKey Null 3. CCAHelperOryx::SignDataKenCapi");
    EXPECT_EQ(m_plugin->SignWithUser("a", "b", "", nullptr, nullptr, nullptr, nullptr), 0);

    CAPluginCommand query { .Type = CACommandExpiry };
    // The ids B and C become the subjects TWB1 and TWC1. The second round starts with -2 in Value,
    // which does not matter, as the days count only for a valid certificate.
    for (auto* expiredOrRevoked : { "B", "C" }) {
        CopyFixed(query.Text1, expiredOrRevoked);
        m_plugin->Command(&query);
        EXPECT_EQ(query.Value, -2) << expiredOrRevoked;
    }
    query.Type = 3;
    EXPECT_EQ(m_plugin->Command(&query), 0);
}
