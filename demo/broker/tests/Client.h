/*
 * A small client for the broker's tests. LogIn stores the session and keys from its answer; Ask
 * builds a form with Form and sends it through Post, which wraps it in the envelope chosen by
 * method. Exchange carries the bytes, and Read unwraps the reply into an Answer. Copies of a
 * client share a session but no connection, so threads can each use their own copy.
 */
#pragma once

#include "demo/broker/Cipher.h"
#include "demo/broker/TestBroker.h"
#include "demo/broker/Text.h"

#include <arpa/inet.h>
#include <pugixml.hpp>
#include <sys/socket.h>
#include <unistd.h>
#include <zlib.h>

namespace broker {

struct Answer {
    int status = 0; // 0: the connection ended early
    std::map<std::string, std::string> headers;
    std::string text; // deciphered, UTF-8
    pugi::xml_document document;
    bool isXml = false;

    // Empty when there is no Error element, but also when the answer is not XML at all, so it does
    // not prove success by itself.
    std::string Error() const { return document.child("Result").child("Error").attribute("Code").value(); }
    // The nodes point into document, so the Answer has to outlive them: keep it in a variable
    // before looping over its rows.
    std::vector<pugi::xml_node> Rows(const char* type = nullptr) const
    {
        std::vector<pugi::xml_node> rows;
        for (auto data : document.child("Result").children("Data"))
            if (!type || std::string(data.attribute("Type").value()) == type)
                for (auto row : data.children("Row"))
                    rows.push_back(row);
        return rows;
    }
    // A missing row gives "no row" and a missing attribute an empty text, so that tests can tell
    // the two apart.
    std::string Get(const char* name, std::size_t row = 0) const
    {
        auto rows = Rows();
        return row < rows.size() ? rows[row].attribute(name).value() : "no row";
    }
};

// Speaks the protocol as the terminal does, over real connections.
class Client {
public:
    explicit Client(const TestBroker& server)
        : m_server(server)
    {
    }

    std::string method; // "", "M1", "M2"

    // Opens a connection for each request and reads until the server closes it. If connecting
    // fails the reply is empty, which Read turns into status 0.
    std::string Exchange(const std::string& request)
    {
        int socket = ::socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in address {};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        address.sin_port = htons(m_server.Port());
        std::string reply;
        if (!connect(socket, reinterpret_cast<sockaddr*>(&address), sizeof address)) {
            // MSG_NOSIGNAL keeps a connection that the server has already closed from ending the
            // test with SIGPIPE.
            send(socket, request.data(), request.size(), MSG_NOSIGNAL);
            char buffer[16384];
            for (ssize_t length; (length = recv(socket, buffer, sizeof buffer, 0)) > 0;)
                reply.append(buffer, std::size_t(length));
        }
        close(socket);
        return reply;
    }

    Answer Get(const std::string& target, const std::string& headers = {})
    {
        return Read(Exchange("GET " + target + " HTTP/1.1\r\nHost: x\r\n" + headers + "\r\n"));
    }

    Answer Post(const std::string& path, const std::string& form)
    {
        std::string headers = "Accept-Encoding: gzip\r\n";
        std::string body = ToBig5(form);
        Time now = Time::LocalNow();
        if (method == "M1") {
            // Minute plus second: at 09:15:30 this is 15 + 30 = 45. The header and the stream key
            // use one reading of the clock, so they agree even when the second changes meanwhile.
            int index = now.TimeOfDay() / 100 % 100 + now.TimeOfDay() % 100;
            headers += "X-KV-EncMethod: M1\r\nX-KV-EncKey: " + now.DateText() + "-" + std::to_string(index) + "\r\n";
            body = Rc4Text(StreamKey(m_server.SharedKeys(), now.Date(), index), body + "&Enc=M1");
        } else if (method == "M2") {
            // M2 needs an earlier login, whose answer supplies m_checkKey and m_cipherKey.
            headers += "X-KV-EncMethod: M2\r\nX-KV-SSChkKey: " + m_checkKey
                + "\r\nX-KV-SSUidList: " + Base64(EncipherBlocks(m_cipherKey, m_user)) + "\r\n";
            body = EncipherBlocks(m_cipherKey, body + "&Enc=M2");
        }
        // Content-Length is taken from the body as enciphered, since that is what is sent.
        return Read(
            Exchange("POST " + path + " HTTP/1.1\r\nHost: x\r\nContent-Type: application/x-www-form-urlencoded\r\n"
                + headers + "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body));
    }

    std::string Form(
        const std::string& account, const std::vector<std::string>& values, const std::string& password = {})
    {
        // The stamp uses the machine's clock and not the market's, so tests may move the latter
        // freely. It reads like 202601050915-30. The check value t1 is computed over the account
        // and this stamp, so both have to go out unchanged.
        Time now = Time::LocalNow();
        std::string stamp = now.DateText() + now.ClockText().substr(0, 4) + "-" + now.ClockText().substr(4);
        const Keys& keys = m_server.SharedKeys();
        std::string form = "u0=" + UrlEncode(account) + "&u1=" + (m_user.empty() ? UrlEncode(account) : m_user);
        if (!password.empty())
            form += "&u4=" + UrlEncode(EncipherField(keys, password));
        form += "&u5=&u6=5&u7=0&u8=&u9=" + m_session + "&u10=&u3=&t0=" + UrlEncode(stamp)
            + "&t1=" + UrlEncode(CheckValue(keys, account, stamp));
        for (std::size_t i = 0; i < values.size(); ++i)
            form += "&p" + std::to_string(i) + "=" + UrlEncode(ToBig5(values[i]));
        return form;
    }

    Answer Ask(const std::string& page, const std::string& account, const std::vector<std::string>& values = {})
    {
        return Post("/q/" + page + ".aspx", Form(account, values));
    }

    Answer LogIn(const std::string& user, const std::string& password)
    {
        // With no user set, Form writes the name being logged in into u1 as well as u0.
        m_user.clear();
        Answer answer = Post("/q/eLogin.aspx", Form(user, { "0", "", "1.0", "" }, password));
        auto data = answer.document.child("Result").child("Data");
        m_user = user;
        // A refused login has none of these attributes, which leaves the session, check key and
        // auth key empty.
        m_session = data.attribute("LoginInfo").value();
        m_checkKey = data.attribute("ChkKey").value();
        m_authKey = data.attribute("AuthKey").value();
        m_cipherKey = BlockKey(data.attribute("Seed").value());
        return answer;
    }
    Answer LogIn(const std::string& user) { return LogIn(user, m_server.Password(user)); }

    Answer Report(std::int64_t after)
    {
        return Get("/r/report?seq=" + std::to_string(after),
            "X-KV-UID: " + m_user + "\r\nX-KV-AUTHKEY: " + m_authKey + "\r\n");
    }

private:
    static std::string Inflate(const std::string& bytes)
    {
        z_stream stream {};
        // 15 is the largest window, and adding 16 asks for the gzip format.
        inflateInit2(&stream, 15 + 16);
        stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
        stream.avail_in = uInt(bytes.size());
        std::string result;
        int state = Z_OK;
        while (state == Z_OK) {
            char part[16384];
            stream.next_out = reinterpret_cast<Bytef*>(part);
            stream.avail_out = sizeof part;
            state = inflate(&stream, Z_NO_FLUSH);
            result.append(part, sizeof part - stream.avail_out);
        }
        // Z_STREAM_END means that the stream was complete and its checksum right. Otherwise what
        // was already unpacked is dropped, and a damaged body reads as empty.
        if (state != Z_STREAM_END)
            result.clear();
        inflateEnd(&stream);
        return result;
    }

    // Removes the layers in order: gzip, cipher, Big5, then XML. It returns early, with status
    // still 0, when the blank line is missing or the body is not as long as Content-Length says.
    Answer Read(const std::string& reply)
    {
        Answer answer;
        auto end = reply.find("\r\n\r\n");
        if (end == reply.npos)
            return answer;
        // Names are kept in lower case for the lookups below. The last header has no '\r' left, in
        // which case find gives npos and substr takes the rest of the line.
        for (auto& line : Split(reply.substr(0, end), '\n'))
            if (auto colon = line.find(": "); colon != line.npos)
                answer.headers[Lower(line.substr(0, colon))] = line.substr(colon + 2, line.find('\r') - colon - 2);
        std::string body = reply.substr(end + 4);
        if (answer.headers.count("content-length") && body.size() != std::stoul(answer.headers["content-length"]))
            return answer;
        // "HTTP/1.1 " takes nine characters, so the three digits start at 9.
        answer.status = std::stoi(reply.substr(9, 3));
        if (answer.headers["content-encoding"] == "gzip")
            body = Inflate(body);
        if (answer.headers["x-kv-encmethod"] == "M1") {
            // The answer names its own date and index, which need not be those of the request. The
            // deciphered text ends at its first zero byte.
            auto parts = Split(answer.headers["x-kv-enckey"], '-');
            body = Rc4(StreamKey(m_server.SharedKeys(), std::stoi(parts[0]), std::stoi(parts[1])), body);
            body = body.substr(0, body.find('\0'));
        } else if (answer.headers["x-kv-encmethod"] == "M2") {
            // A body that cannot be deciphered becomes empty and therefore counts as no XML.
            body = DecipherBlocks(m_cipherKey, body).value_or("");
        }
        answer.text = FromBig5(body);
        answer.isXml = bool(answer.document.load_string(answer.text.c_str()));
        if (!answer.isXml)
            answer.document.reset(); // never a part of it
        return answer;
    }

    const TestBroker& m_server;
    std::string m_user, m_session, m_checkKey, m_authKey, m_cipherKey;
};

}
