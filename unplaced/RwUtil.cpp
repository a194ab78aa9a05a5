/*
 * Fetches a page with the fetcher's headers and turns the reply into a code and a text, and splits
 * strings at a separator.
 */
#include "unplaced/RwUtil.h"

HttpReply CRwHttpFetcher::Fetch(const CString& address, int timeoutMs)
{
    HttpRequest request;
    request.address = address;
    request.headers = m_headers;
    // Zero or less keeps the request's own timeouts.
    if (timeoutMs > 0)
        request.connectTimeoutMs = request.receiveTimeoutMs = timeoutMs;
    return m_session.Send(request);
}

int RwUtil_gfnReadHTML(
    CRwHttpFetcher* fetcher, const char* address, std::string& page, CString& error, void*, int timeoutMs)
{
    page.clear();
    auto reply = fetcher->Fetch(address, timeoutMs);
    if (!reply) {
        error = reply.errorText.IsEmpty() ? CString(FormatText("HTTP %d", reply.status)) : reply.errorText;
        // Either a transport error or the HTTP status: an answer of 404 returns 404.
        return reply.error != HttpOk ? reply.error : reply.status;
    }
    error.Empty();
    page = std::move(reply.body);
    return 0;
}

int RwUtil_gfnSplit(const char* text, char separator, CStringArray& pieces)
{
    pieces.RemoveAll();
    CString all(text), separators(separator);
    // Tokenize moves start forward and sets it to -1 at the end, which ends the loop. "a,,b" gives
    // 2 pieces.
    for (int start = 0; start >= 0;) {
        if (auto piece = all.Tokenize(separators, start); !piece.IsEmpty())
            pieces.Add(piece);
    }
    return pieces.GetSize();
}
