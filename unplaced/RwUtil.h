/*
 * Keeps one HTTP session and a list of headers that go with each fetch, and declares the helpers
 * for reading and splitting.
 */
#pragma once

#include "platform/coll/arrays.h"
#include "platform/net/http.h"

// Fetches pages for the news service and others.
class CRwHttpFetcher {
public:
    int Init() { return 1; }
    // Appends without looking for the name, so adding it twice lists it twice.
    void AddHeader(const char* name, const char* value) { m_headers.emplace_back(name, value); }
    // Drops the headers only; the session stays.
    void Fini() { m_headers.clear(); }
    HttpReply Fetch(const CString& address, int timeoutMs);

private:
    HttpSession m_session;
    HttpHeaders m_headers;
};

// 0 = success.
int RwUtil_gfnReadHTML(
    CRwHttpFetcher* fetcher, const char* address, std::string& page, CString& error, void*, int timeoutMs);
// Without empty pieces.
int RwUtil_gfnSplit(const char* text, char separator, CStringArray& pieces);
