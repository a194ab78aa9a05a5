/*
 * Signs text with a certificate of the user through m_capi, tells how long a certificate still
 * lasts, and looks up the serial and dates of the one that ends last. CreateCapi has to run before
 * SignDataKenCapi, which otherwise refuses at step 1. The error members are shared state: signing
 * writes the step it is about to take into m_errorText, and a failure wraps that step into the
 * final message. GetError hands the message out until a later call resets or replaces it.
 */
#include "modules/CaOryx/CAHelper.h"

#include "platform/file/path.h"

namespace {

constexpr int SignerFlags = 270;
constexpr int SignFlags = 2048;
constexpr time_type EarliestExpiry = 987756600; // 2001-04-20 16:50 in Taipei
constexpr const char* DateFormat = "%Y/%m/%d %H:%M:%S";
constexpr const char* Operation = ". CCAHelperOryx::SignDataKenCapi";

enum TextId : UINT {
    NoComponent = 5010,
    NoSignerId = 5011,
    NoData = 5012,
    NoSignerKey = 5013,
    BadSignerId = 5022,
    WhereToPutCertificates = 5812,
    LockedCertificates = 5813,
};

bool IsMissing(const char* text)
{
    return !text || !*text;
}

CString Step(const char* number)
{
    return CString(number) + Operation;
}

// Certificates of others that the user has are never chosen.
bool IsOurs(const UserCertificate& certificate)
{
    auto subject = certificate.GetSubject();
    return subject.Find("Sorvex") >= 0 || subject.Find("vurozuvoru") >= 0;
}

// Lists the certificates anew just to learn which files could not be read. The result starts with
// a line break because it is put behind a finished error message.
CString ExplainCertificates()
{
    std::vector<UserCertificate> certificates;
    std::vector<CString> locked;
    ListCertificates(certificates, &locked);
    CString where, names;
    where.Format(WhereToPutCertificates, CString(ToNativePath(GetCertificateFolder())));
    for (auto& name : locked)
        names += (names.IsEmpty() ? "" : "、") + name;
    // Format writes into names itself, so its argument has to be a copy. With no locked files
    // names stays empty and adds nothing.
    if (!locked.empty())
        names.Format(LockedCertificates, CString(names));
    return "\n" + where + names;
}

CString DateText(time_type time)
{
    return time == 0 ? CString("Invalid DateTime") : CTime(time).Format(DateFormat);
}

}

CCAHelperOryx& GetCAHelper()
{
    static CCAHelperOryx helper;
    return helper;
}

void CCAHelperOryx::SetError(int code, const CString& text)
{
    m_errorCode = code;
    m_errorText = text;
}

void CCAHelperOryx::SetErrorText(int code, UINT textId, const char* place)
{
    CString text;
    text.LoadString(textId);
    SetError(code, text + place);
}

// The code alone decides. After a successful signing m_errorText still holds the text of step 14,
// but the code is 0, so both arguments stay untouched and false is returned.
bool CCAHelperOryx::GetError(int& code, CString& text) const
{
    if (m_errorCode == 0)
        return false;
    code = m_errorCode;
    text = m_errorText;
    return true;
}

// An existing component is kept, so repeated calls cost nothing. After SignDataKenCapi has dropped
// it on an exception, signing is refused until this runs again.
bool CCAHelperOryx::CreateCapi()
{
    if (!m_capi)
        m_capi = std::make_unique<IVXCapi>();
    return true;
}

// Expects the component's code in m_errorCode and the step text in m_errorText, and replaces both.
// Callers then see Failed, with the component's number inside the text: 5011 picks text 5801 and
// gives "message(5011) step". A code that is not in the table gets text 5804.
void CCAHelperOryx::MapCapiError()
{
    constexpr struct {
        int code;
        UINT textId;
    } texts[] = { { 5001, 5800 }, { 5010, 5803 }, { 5011, 5801 }, { 5013, 5802 }, { 5206, 5811 }, { 8010, 5810 } };
    UINT textId = 5804;
    for (auto& known : texts) {
        if (known.code == m_errorCode)
            textId = known.textId;
    }
    CString message;
    message.LoadString(textId);
    bool isMissing = m_errorCode == IVXCapi::EmptyStore || m_errorCode == IVXCapi::NoMatch;
    // The whole message is built from the old code and text before SetError overwrites them.
    SetError(Failed,
        FormatText("%s(%d) %s", message, m_errorCode, m_errorText) + (isMissing ? ExplainCertificates() : CString()));
}

// Returns 1 or 0. The certificate is chosen by signerKey; signerId only has to be present.
// signature and serial may each be null and are written only after every step has succeeded.
int CCAHelperOryx::SignDataKenCapi(
    const char* signerId, const char* signerKey, const char* data, CString* signature, CString* serial)
{
    SetError(0, "");
    auto refuse = [this](UINT textId, const char* number) {
        SetErrorText(Failed, textId, " " + Step(number));
        return 0;
    };
    if (!m_capi)
        return refuse(NoComponent, "1");
    if (IsMissing(signerId))
        return refuse(NoSignerId, "2");
    if (IsMissing(signerKey))
        return refuse(NoSignerKey, "3");
    if (IsMissing(data))
        return refuse(NoData, "4");

    // Only the text changes here, not the code, so these step notes do not count as an error
    // unless a failure sets the code later.
    auto selectStep = [&](const char* number) {
        m_errorText = Step(number) + FormatText(" strSubject:%s dwFlags:%ld dwKeyUsage:%ld", signerKey, SignerFlags, 0);
    };
    auto signStep = [&](const char* number) {
        m_errorText = Step(number) + FormatText(" lpcszData2Sign:%s dwFlags:%ld", data, SignFlags);
    };
    auto fail = [this] {
        m_errorCode = m_capi->GetErrorCode();
        MapCapiError();
        return 0;
    };
    CString signedData, signerSerial;
    try {
        selectStep("6");
        m_capi->SelectSignerEx(signerKey, "", "", "", "", SignerFlags, 0);
        if (m_capi->GetErrorCode() != IVXCapi::NoError) {
            selectStep("9-1");
            return fail();
        }
        signStep("10");
        signedData = m_capi->SignPkcs7(data, SignFlags);
        // An empty signature is the sign of failure here; the reason is then fetched from the
        // component by fail.
        if (signedData.IsEmpty()) {
            signStep("12-1");
            return fail();
        }
        m_errorText = Step("13");
        signerSerial = m_capi->GetCertSerial();
        m_errorText = Step("14");
    } catch (const std::exception&) {
        // m_errorText still names the last step begun, so an exception in GetCertSerial yields the
        // texts of steps 13 and 15 joined. The component is dropped afterwards, as its state is
        // unknown after an exception.
        SetError(Failed, m_errorText + Step("15"));
        DropCapi();
        return 0;
    }
    if (signature)
        *signature = signedData;
    if (serial)
        *serial = signerSerial;
    return 1;
}

int CCAHelperOryx::CheckCertExpiry(const char* signerId, int days)
{
    constexpr int Valid = 1, EndsSoon = -1, Expired = -2, None = 0, NoStore = -99;
    constexpr time_type SecondsOfDay = 86400;
    if (IsMissing(signerId)) {
        SetErrorText(Failed, BadSignerId);
        return None;
    }
    std::vector<UserCertificate> certificates;
    if (!ListCertificates(certificates))
        return NoStore;
    // The id A123456789 becomes the subject TWA1234567891.
    auto subject = CString("TW") + signerId + "1";
    auto now = CTime::GetCurrentTime().GetTime();
    auto result = None;
    auto latest = EarliestExpiry;
    for (auto& certificate : certificates) {
        if (!certificate.MatchesSubject(subject))
            continue;
        bool isRevoked = certificate.IsRevoked();
        // One valid certificate outweighs expired or revoked ones, whatever their order in the
        // list. A certificate that is not valid yet and not revoked changes nothing, so alone it
        // leaves None.
        if (!isRevoked && certificate.IsValidAt(now)) {
            result = Valid;
            latest = std::max(latest, certificate.GetNotAfter());
        } else if ((isRevoked || certificate.GetNotAfter() < now) && result != Valid)
            result = Expired;
    }
    if (result != Valid)
        return result;
    // With an end 300 days ahead, days = 30 leaves 270 days and gives Valid, while days = 3000
    // puts the result before now and gives EndsSoon.
    return latest - days * SecondsOfDay < now ? EndsSoon : Valid;
}

bool CCAHelperOryx::SelectCert(const char* subject, const char* key, bool onlyValid)
{
    if (IsMissing(key)) {
        SetErrorText(Failed, BadSignerId);
        return false;
    }
    CreateCapi();
    // Emptied before the search, so that a search without a match does not leave the serial and
    // dates of the previous one.
    m_serial.Empty();
    m_notBefore.Empty();
    m_notAfter.Empty();
    SetError(0, "");
    std::vector<UserCertificate> certificates;
    ListCertificates(certificates);
    auto now = CTime::GetCurrentTime().GetTime();
    auto latest = EarliestExpiry;
    auto isFound = false;
    for (auto& certificate : certificates) {
        if (!certificate.MatchesSubject(subject ? subject : "") || !IsOurs(certificate)
            || (onlyValid && (certificate.IsRevoked() || !certificate.IsValidAt(now))))
            continue;
        isFound = true;
        // Of two certificates with the same end the one listed first stays chosen.
        if (certificate.GetNotAfter() <= latest)
            continue;
        latest = certificate.GetNotAfter();
        m_serial = certificate.GetSerial();
        m_notBefore = DateText(certificate.GetNotBefore());
        m_notAfter = DateText(certificate.GetNotAfter());
    }
    return isFound;
}

int CCAHelperOryx::VerifyData(const char* text, const char* signature, int, int)
{
    if (IsMissing(text))
        SetErrorText(Failed, NoSignerId);
    else if (IsMissing(signature))
        SetErrorText(Failed, NoSignerKey);
    return 0;
}
