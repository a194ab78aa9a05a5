/*
 * Turns a request record into enciphered bytes with matching headers, and the answer back into
 * text. Send makes the whole trip over CHttpLine; BuildSocketRequest and DecodeReply do the two
 * halves for a caller with its own transport. Both routes share EncryptBody and DecodeReply, and
 * the headers name the cipher method by which a body is read. Keys and ids come from the setters
 * and have to be in place before a request is enciphered.
 */
#include "modules/tsOryx/engine/ReqMgr.h"

#include "libs/files/Dari2.h"
#include "modules/tsOryx/engine/Cipher.h"
#include "modules/tsOryx/engine/Log.h"
#include "modules/tsOryx/engine/RIRObj.h"
#include "modules/tsOryx/engine/Texts.h"
#include "platform/sec/cipher.h"
#include "platform/text/mbcs.h"
#include "platform/text/time.h"

#include <algorithm>
#include <charconv>

namespace oryx {

namespace {

constexpr std::int64_t MaximumReply = 64 << 20;

// The list is flat: name, value, name, value. Names match in any case, the first match wins, and a
// missing header gives an empty text.
CString FindHeader(const TSTexts& headers, std::string_view name)
{
    for (std::size_t i = 0; i + 1 < headers.size(); i += 2) {
        if (headers[i].CompareNoCase(name) == 0)
            return headers[i + 1];
    }
    return {};
}

bool IsGzip(const TSTexts& headers)
{
    return FindHeader(headers, "Content-Encoding").MakeLower().Find("gzip") >= 0;
}

// What the user can do about it.
CString GetAdvice(int number)
{
    switch (number) {
    case HttpCertificateOfOther:
    case HttpCertificateUnknown:
        return GetModuleText(IdCertificateDoubtful);
    case HttpCertificateExpired:
        return GetModuleText(IdCertificateExpired);
    case HttpCannotConnect:
    case HttpNameNotResolved:
    case HttpTimedOut:
        return GetModuleText(IdUnreachable);
    default:
        return {};
    }
}

// Status 404 gives 8003, the code Run.cpp also uses for an unknown command; status 500 and the
// other failures give 8200. An explanation from the proxy, if there is one, replaces the advice.
bool Fail(TSRequestRecord& record, UINT messageId, int number = 0, const CString& proxyFailure = {})
{
    constexpr int PageMissing = 404;
    record.ErrorCode = messageId == IdServerStatus && number == PageMissing ? 8003 : 8200;
    record.ErrorText.Format(GetModuleText(messageId), number);
    record.ErrorText += proxyFailure.IsEmpty() ? GetAdvice(number) : proxyFailure;
    return false;
}

// "20260105-52": the two numbers of an M1 key.
bool ReadKeyNumbers(const CString& text, int& date, int& index)
{
    // In the example the dash at position 8 gives 20260105 and 52. A text without a dash or
    // starting with one is refused, and so is a negative number, as in "20260105--5".
    auto dash = text.Find('-');
    auto read = [](std::string_view digits, int& number) {
        return std::from_chars(digits.data(), digits.data() + digits.size(), number).ec == std::errc() && number >= 0;
    };
    return dash > 0 && read(text.Left(dash), date) && read(text.Mid(dash + 1), index);
}

// http on the port of https is meant to be https.
CString SecureAddress(const CString& url)
{
    HttpAddress parts;
    bool isSecure = url.Left(5).CompareNoCase("http:") == 0 && SplitHttpAddress(url, parts) && parts.port == 443;
    return isSecure ? "https" + url.Mid(4) : url;
}

}

HttpReply CHttpLine::Send(const HttpRequest& request)
{
    std::unique_lock guard(m_lock);
    // The copy keeps this session alive if SetInterrupted replaces it meanwhile. The lock is
    // released before sending, or nobody could interrupt a request that is under way.
    auto session = m_session;
    guard.unlock();
    return session->Send(request);
}

void CHttpLine::SetInterrupted(bool isOn)
{
    std::lock_guard guard(m_lock);
    // The cancelled session stays in place until a call with false brings a fresh one.
    if (isOn)
        m_session->Cancel();
    else
        m_session = std::make_shared<HttpSession>();
}

CReqMgr::CReqMgr(CHttpLine& line, bool enciphers, bool enciphersSocket, const CString& method)
    : m_line(line)
    , m_enciphers(enciphers)
    , m_enciphersSocket(enciphersSocket)
    , m_method(method.IsEmpty() ? CString("M2") : method)
{
}

// Over HTTP a user with a key gets the method from the settings; without one EncryptBody falls
// back on M1.
void CReqMgr::SetAesSeed(const CString& userId, const CString& seed)
{
    m_aesKeys[userId] = CEncryptEngine::DeriveAesKey(seed);
    theSessionLog(LogInformation).Write("Key of user %s set", userId);
}

const std::string* CReqMgr::FindAesKey(const CString& userId) const
{
    auto found = m_aesKeys.find(userId);
    return found == m_aesKeys.end() ? nullptr : &found->second;
}

// Chooses the method, appends its name to the form and enciphers the result, adding the headers
// needed to read it. Socket requests look up no key and so use M1. An empty return means failure
// only if record.Body was not empty, which both callers check.
std::string CReqMgr::EncryptBody(const TSRequestRecord& record, TSTexts& headers, bool isSocket) const
{
    auto* key = isSocket ? nullptr : FindAesKey(record.UserIdText);
    auto method = key ? m_method : CString("M1");
    bool isPlain = !(isSocket ? m_enciphersSocket : m_enciphers) || !record.AllowEncryption
        || (method != "M1" && method != "M2");
    if (isPlain)
        return record.Body;

    auto engine = GetCipherEngine();
    if (!engine)
        return {};
    auto text = record.Body + "&Enc=" + method.Std();
    if (method == "M1") {
        CTime now(ServiceNow());
        int date = now.GetYear() * 10000 + now.GetMonth() * 100 + now.GetDay();
        // With the date 20260105 and a clock at 10:20:32 the index is 20 + 32 = 52, so the header
        // reads "20260105-52"; ReadKeyNumbers takes the same form apart in a reply.
        int index = now.GetMinute() + now.GetSecond();
        headers.insert(headers.end(), { "X-KV-EncMethod", "M1", "X-KV-EncKey", FormatText("%d-%d", date, index) });
        return engine->Rc4Encrypt(engine->MakeKeyText(date, index), text).value_or("");
    }
    auto checkKey = m_checkKeys.find(record.UserIdText);
    auto loginInfo = engine->AesEncryptText(
        *key, FormatText("%s,%s,%s,%s", m_accountId, m_userId, m_loginInfo, record.UserIdText));
    // Names and values have to stay in pairs, so a user without a check key still sends an empty
    // one.
    headers.insert(headers.end(),
        {
            "X-KV-EncMethod",
            "M2",
            "X-KV-SSChkKey",
            checkKey == m_checkKeys.end() ? CString() : checkKey->second,
            "X-KV-SSLoginInfo",
            loginInfo,
            "X-KV-EncKey",
            loginInfo,
            "X-KV-SSUidList",
            engine->AesEncryptText(*key, record.UserIdText),
            "X-KV-SSAidList",
            engine->AesEncryptText(*key, record.AccountIdsText),
        });
    return engine->AesEncrypt(*key, text);
}

// Goes by the method that the reply itself names, not by that of the request. With neither M1 nor
// M2 named, the bytes pass unchanged; a named method without its key, or with unreadable key
// numbers, fails.
bool CReqMgr::DecryptReply(const TSTexts& headers, const CString& userId, std::string& bytes) const
{
    auto method = FindHeader(headers, "X-KV-EncMethod");
    std::optional<std::string> text;
    if (method == "M1") {
        int date = 0;
        int index = 0;
        if (auto engine = GetCipherEngine(); engine && ReadKeyNumbers(FindHeader(headers, "X-KV-EncKey"), date, index))
            text = engine->Rc4Decrypt(engine->MakeKeyText(date, index), bytes);
    } else if (method == "M2") {
        if (auto* key = FindAesKey(userId))
            text = CEncryptEngine::AesDecrypt(*key, std::move(bytes));
    } else {
        return true;
    }
    if (text)
        bytes = std::move(*text);
    return text.has_value();
}

bool CReqMgr::Send(TSRequestRecord& record)
{
    TSTexts headers { "Accept-Encoding", "gzip" };
    auto body = EncryptBody(record, headers, false);
    if (body.empty() && !record.Body.empty())
        return Fail(record, IdCannotEncipher);

    // A patience of 10 with a timeout of 120 gives 10,000 ms; 0 sets no limit of its own and gives
    // 120,000.
    auto limit
        = [&](int patience) { return (patience > 0 ? std::min(patience, record.Timeout) : record.Timeout) * 1000; };
    // Inflating is left to DecodeReply, which packet replies also pass through. Redirects are not
    // followed, so one ends as a status other than 200.
    HttpRequest request {
        .method = "POST",
        .address = SecureAddress(record.Url),
        .body = std::move(body),
        .connectTimeoutMs = limit(record.Patience.connecting),
        .receiveTimeoutMs = limit(record.Patience.silence),
        .totalTimeoutMs = record.Timeout * 1000,
        .maximumBytes = MaximumReply,
        .proxy = m_proxy,
        .proxyBypass = m_proxyBypass,
        .followsRedirects = false,
        .usesCookies = false,
        .inflates = false,
    };
    for (std::size_t i = 0; i < headers.size(); i += 2)
        request.headers.emplace_back(headers[i], headers[i + 1]);
    request.headers.emplace_back("Content-Type", "application/x-www-form-urlencoded");

    auto start = GetTickCount();
    auto reply = m_line.Send(request);
    record.Duration = static_cast<int>(GetTickCount() - start);
    // Recorded before the error checks, because SendAll needs it to mark a failed action as
    // unclear.
    record.WasSent = reply.wasSent;
    theSessionLog(LogInformation).Write("TimeCost: %d ms, URL: %s?%s", record.Duration, record.Url, record.BodyForLog);

    if (reply.error) {
        theSessionLog(LogError).Write(
            "HttpSendRequest Error: code= %d URL=%s %s", reply.error, record.Url, reply.errorText);
        return Fail(record, IdNetworkError, reply.error, reply.proxyFailure);
    }
    if (reply.status != 200) {
        theSessionLog(LogError).Write("nHttpStatus != 200, nHttpStatus = %d %s", reply.status, reply.errorText);
        return Fail(record, IdServerStatus, reply.status, reply.proxyFailure);
    }
    TSTexts replyHeaders;
    for (auto& [name, value] : reply.headers)
        replyHeaders.insert(replyHeaders.end(), { name, value });
    return DecodeReply(record, replyHeaders, std::move(reply.body));
}

bool CReqMgr::BuildSocketRequest(TSRequestRecord& record, TSTexts& headers, std::string& body)
{
    headers.clear();
    body = EncryptBody(record, headers, true);
    if (body.empty() && !record.Body.empty())
        return Fail(record, IdCannotEncipher);
    headers.insert(headers.end(), { "Accept-Encoding", "gzip" });
    return true;
}

bool CReqMgr::DecodeReply(TSRequestRecord& record, const TSTexts& headers, std::string bytes)
{
    // The compression lies outside the cipher, so it has to come off first.
    if (IsGzip(headers)) {
        auto inflated = Dari2A(bytes);
        if (!inflated)
            return Fail(record, IdCannotInflate);
        bytes = std::move(*inflated);
    }
    if (!DecryptReply(headers, record.UserIdText, bytes))
        return Fail(record, IdCannotDecipher);
    record.ReplyText = DecodeDocument(std::move(bytes));
    return true;
}

}
