#pragma once

#include "platform/sec/certstore.h"

#include <optional>

// The signing component over the user's certificates. Its error codes are those that callers turn into texts.
class IVXCapi {
public:
    static constexpr int NoError = 0;
    static constexpr int NoMatch = 5010;
    static constexpr int Expired = 5011;
    static constexpr int Revoked = 5206;
    static constexpr int EmptyStore = 8010;
    static constexpr int CannotSign = 7306;

    // The valid certificate with that subject that ends last.
    int SelectSignerEx(const CString& subject, const CString&, const CString&, const CString&, const CString&,
        int flags, int keyUsage);
    int GetErrorCode() const { return m_error; }
    CString SignPkcs7(const CString& text, int flags); // empty on failure
    CString GetCertSerial() const { return m_signer ? m_signer->GetSerial() : CString(); }

private:
    std::optional<UserCertificate> m_signer;
    int m_error = NoError;
};
