#pragma once

#include "demo/broker/HttpServer.h"

#include <optional>

namespace market {
class Feed;
}

namespace broker {

// The firm's web site, which the terminal shows in its browser panes. Null: the path is none of its pages.
std::optional<HttpReply> AnswerSite(const market::Feed& feed, const HttpRequest& request);

// A page in the terminal's colours, marked as a demonstration. Elements with data-symbol and data-field show that
// field of the live quote; a row with data-symbol takes clicks as a row of the terminal does. Only the title is
// escaped.
HttpReply SitePage(const std::string& title, const std::string& body, const std::string& script = {});
std::string EscapeHtml(std::string_view text);

}
