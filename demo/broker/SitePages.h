#pragma once

#include "demo/broker/HttpServer.h"

#include <optional>
#include <string>
#include <vector>

namespace market {
class Feed;
struct Symbol;
}

namespace broker {

// The firm's web site, which the terminal shows in its browser panes. Null: the path is none of its pages.
std::optional<HttpReply> AnswerSite(const market::Feed& feed, const HttpRequest& request);

// A page in the terminal's colors, marked as a demonstration. Elements with data-symbol and data-field show that
// field of the live quote; a row with data-symbol takes clicks as a row of the terminal does. Only the title is
// escaped.
HttpReply SitePage(const std::string& title, const std::string& body, const std::string& script = {});
std::string EscapeHtml(std::string_view text);

// ---- Parts of a page: texts are escaped, rows and attributes are markup
std::string Row(const std::vector<std::string>& texts, const std::string& cell = "td");
std::string Section(const std::string& title, const std::string& rows, const std::string& attributes = {});
std::string Live(const std::string& tag, int field, const std::string& attributes = {}); // of the data-symbol around
std::string QuoteHeading();
std::string QuoteRows(const market::Feed& feed, const std::vector<std::string>& ids); // unknown ones are left out
std::string TitleOf(const market::Symbol& symbol);
std::string Fixed(double value, int decimals);
std::string DateText(int date); // of yyyymmdd

}
