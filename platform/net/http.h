#pragma once

#include "platform/text/string.h"

#include <functional>
#include <memory>
#include <utility>
#include <vector>

// HTTP over http and https. Certificates are always verified, with name and date.

using HttpHeaders = std::vector<std::pair<CString, CString>>; // in the order sent or received
// The first with this name, whatever its case; empty when missing.
CString FindHeader(const HttpHeaders& headers, std::string_view name);

// What goes wrong, by the numbers that users read in messages.
enum HttpError : int {
    HttpOk = 0,
    HttpTimedOut = 12002,
    HttpInvalidAddress = 12005,
    HttpUnknownScheme = 12006,
    HttpNameNotResolved = 12007,
    HttpInternalError = 12004,
    HttpCancelled = 12017,
    HttpCannotConnect = 12029,
    HttpConnectionAborted = 12030,
    HttpConnectionReset = 12031,
    HttpCertificateExpired = 12037,
    HttpCertificateOfOther = 12038,
    HttpCertificateUnknown = 12045,
    HttpInvalidReply = 12152,
    HttpRedirectFailed = 12156,
    HttpSecureChannel = 12157,
};

struct HttpRequest {
    CString method = "GET";
    CString address;
    HttpHeaders headers; // sent as they are, in this order
    std::string body;
    CString user; // with a password: basic authentication
    CString password;

    int connectTimeoutMs = 30'000;
    int receiveTimeoutMs = 30'000; // of silence
    int totalTimeoutMs = 0; // 0: as long as something comes
    int lostAfterMs = 0; // without any sign of the peer's machine, also while it has nothing to say; 0: the system's
    int connectRetries = 0; // only while connecting: nothing is ever sent twice
    std::int64_t maximumBytes = 256 << 20; // a longer reply fails

    // "user:password@host:port"; empty: those that FindProxies names, until one can be reached.
    // Hosts of the bypass list, separated by ";", are reached without, and so is this machine.
    CString proxy;
    CString proxyBypass;

    bool followsRedirects = true; // never from https to http
    bool usesCookies = true;
    bool inflates = true; // false: a compressed reply stays as it came
    std::int64_t resumeFrom
        = 0; // bytes that the caller has already; the reply's status is 206, or 200 for all of it again

    // Takes the body of a successful reply piece by piece in place of HttpReply::body; false ends the request.
    std::function<bool(std::string_view)> onData;
};

struct HttpReply {
    int error = HttpOk;
    CString errorText; // for logs
    CString proxyFailure; // for the user, and in the log too: which proxy has let the request down, and how
    int status = 0; // 0: none came
    CString address; // after redirects
    HttpHeaders headers;
    CString rawHeaders; // with the status line
    std::string body;
    // The peer may have seen the request. After an error this decides whether asking again is safe.
    bool wasSent = false;

    explicit operator bool() const { return error == HttpOk && status >= 200 && status < 300; }
    CString GetHeader(std::string_view name) const { return FindHeader(headers, name); }
};

// Keeps connections for the next request. One request at a time; Cancel may come from any thread.
class HttpSession {
public:
    HttpSession();
    HttpSession(const HttpSession&) = delete;
    HttpSession& operator=(const HttpSession&) = delete;
    ~HttpSession();

    // Blocks until the reply is complete.
    HttpReply Send(const HttpRequest& request);
    // Ends the running request and all later ones.
    void Cancel();

private:
    struct Impl;
    std::unique_ptr<Impl> m_impl;
};

// One request with a session of its own.
HttpReply SendHttp(const HttpRequest& request);

struct HttpAddress {
    CString scheme; // "http" or "https"
    CString host;
    int port = 0;
    CString path; // with the query
    CString canonical; // all of it, escaped where needed
};
// False for anything but http and https.
bool SplitHttpAddress(const CString& address, HttpAddress& parts);
