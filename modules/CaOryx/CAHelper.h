#pragma once

#include "platform/sec/sign.h"

#include <memory>

// Picks certificates and signs; one for the process, shared by all plug-in objects. Keeps the last error for them.
class CCAHelperOryx {
public:
    static constexpr int MissingComponent = -1;
    static constexpr int Failed = -4;

    bool CreateCapi();
    void DropCapi() { m_capi.reset(); }
    int SignDataKenCapi(
        const char* signerId, const char* signerKey, const char* data, CString* signature, CString* serial);

    // 1 valid for that many days more, -1 ends within them, -2 expired, 0 none, -99 no store.
    int CheckCertExpiry(const char* signerId, int days);
    // The certificate of this firm's clients with that subject that ends last.
    bool SelectCert(const char* subject, const char* key, bool onlyValid);
    const CString& GetSerial() const { return m_serial; }
    const CString& GetNotBefore() const { return m_notBefore; }
    const CString& GetNotAfter() const { return m_notAfter; }

    int VerifyData(const char* text, const char* signature, int, int);
    bool GetError(int& code, CString& text) const;
    void SetError(int code, const CString& text);
    void SetErrorText(int code, UINT textId, const char* place = "");

private:
    void MapCapiError();

    std::unique_ptr<IVXCapi> m_capi;
    CString m_errorText; // while signing: the step that was reached
    int m_errorCode = 0;
    CString m_serial;
    CString m_notBefore;
    CString m_notAfter;
};

CCAHelperOryx& GetCAHelper();
