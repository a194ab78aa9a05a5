/*
 * A small local web site for tests. A test first sets pages, redirects or refusals by path, then
 * lets the program call Address. Answer logs each request and picks the reply, and GetTold and
 * WasTold search that log. One lock guards all of this, as requests may arrive while the test
 * reads or changes it.
 */
#pragma once

#include "demo/broker/HttpServer.h"
#include "platform/text/string.h"

#include <map>
#include <mutex>
#include <string>

// Serves the pages it was given, leads "/go?address" on to that address, and remembers all that it was told.
class TestSite {
public:
    CString Address(const char* path = "") const { return FormatText("http://127.0.0.1:%d%s", m_server.Port(), path); }

    void Put(const std::string& path, const CString& html)
    {
        std::lock_guard guard(m_lock);
        m_pages[path] = html.Std();
    }

    void Lead(const std::string& path, const CString& address)
    {
        std::lock_guard guard(m_lock);
        m_ways[path] = address.Std();
    }

    void Refuse(const std::string& path, int status)
    {
        std::lock_guard guard(m_lock);
        m_refusals[path] = status;
    }

    // What came behind it, up to the next comma or blank.
    std::string GetTold(std::string_view mark)
    {
        std::lock_guard guard(m_lock);
        auto at = m_told.find(mark);
        // A missing mark starts at the end of the log and so gives an empty text. With "id=7,x" in
        // the log, the mark "id=" gives "7".
        auto start = at == m_told.npos ? m_told.size() : at + mark.size();
        return m_told.substr(start, m_told.find_first_of(", \n", start) - start);
    }

    bool WasTold(std::string_view text)
    {
        std::lock_guard guard(m_lock);
        return m_told.find(text) != m_told.npos;
    }

private:
    broker::HttpReply Answer(const broker::HttpRequest& request)
    {
        std::lock_guard guard(m_lock);
        // Logged before a reply is chosen, so redirected and refused requests can be found too.
        m_told += request.path + "?" + request.query + " " + request.body + "\n";
        for (auto& [name, value] : request.headers)
            m_told += name + ": " + value + "\n";
        // A redirect wins over a refusal or page for the same path; an empty way means there is
        // none.
        if (auto way = request.path == "/go" ? request.query : m_ways[request.path]; !way.empty())
            return { .status = 302, .headers = { { "Location", way } } };
        auto refusal = m_refusals.find(request.path);
        bool isPdf = request.path.ends_with(".pdf");
        // An unknown path gets status 200 and an empty body, and a refused one still gets its
        // page.
        return { .status = refusal == m_refusals.end() ? 200 : refusal->second,
            .body = m_pages[request.path],
            .contentType = isPdf ? "application/pdf" : "text/html; charset=utf-8" };
    }

    std::mutex m_lock;
    std::map<std::string, std::string> m_pages, m_ways;
    std::map<std::string, int> m_refusals;
    std::string m_told;
    // Declared last, so it is built after the state that Answer uses and destroyed before it.
    broker::HttpServer m_server { 0, [](auto&) { return true; }, [this](auto& request) { return Answer(request); } };
};
