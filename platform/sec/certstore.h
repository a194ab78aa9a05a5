#pragma once

#include "platform/text/time.h"

#include <memory>
#include <vector>

// The user's certificates: PEM files with their keys, and PKCS#12 files without a password, in a folder of the user's.

class UserCertificate {
public:
    struct Data;
    explicit UserCertificate(std::shared_ptr<const Data> data)
        : m_data(std::move(data))
    {
    }

    time_type GetNotBefore() const; // seconds since 1970; 0 when it can't be told
    time_type GetNotAfter() const;
    bool IsValidAt(time_type time) const { return GetNotBefore() <= time && time <= GetNotAfter(); }
    bool IsRevoked() const; // by a list (.crl) that lies beside
    bool HasKey() const;
    CString GetSerial() const; // hexadecimal, the most significant byte first
    CString GetSubject() const; // a component in each line: "CN=..."
    // Part of a component's value, whatever its case.
    bool MatchesSubject(const CString& part) const;

    // PKCS#7 with the text inside, in Base64; empty when it can't sign.
    CString Sign(std::string_view text) const;

private:
    std::shared_ptr<const Data> m_data;
};

CString GetCertificateFolder();
void SetCertificateFolder(const CString& folder);
// False when the folder can't be read; one that doesn't exist is empty. `locked`: files whose key can't be read, as one
// that has a password.
bool ListCertificates(std::vector<UserCertificate>& certificates, std::vector<CString>* locked = nullptr);
