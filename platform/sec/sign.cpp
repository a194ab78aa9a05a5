/*
 * Chooses a signer among the user's certificates and signs with it. SelectSignerEx has to succeed
 * before SignPkcs7 can give a signature, and each new selection first drops the former signer.
 */
#include "platform/sec/sign.h"

int IVXCapi::SelectSignerEx(
    const CString& subject, const CString&, const CString&, const CString&, const CString&, int, int)
{
    m_signer.reset();
    std::vector<UserCertificate> certificates;
    if (!ListCertificates(certificates) || certificates.empty())
        return m_error = EmptyStore;
    m_error = NoMatch;
    auto now = CTime::GetCurrentTime().GetTime();
    for (auto& certificate : certificates) {
        if (!certificate.HasKey() || !certificate.MatchesSubject(subject))
            continue;
        if (certificate.IsRevoked())
            m_error = Revoked;
        else if (!certificate.IsValidAt(now))
            m_error = m_error == Revoked ? Revoked : Expired;
        else if (!m_signer || certificate.GetNotAfter() > m_signer->GetNotAfter())
            m_signer = certificate;
    }
    // One usable certificate outweighs the errors noted for others.
    if (m_signer)
        m_error = NoError;
    return m_error;
}

CString IVXCapi::SignPkcs7(const CString& text, int)
{
    auto signature = m_signer ? m_signer->Sign(text) : CString();
    m_error = signature.IsEmpty() ? CannotSign : NoError;
    return signature;
}
