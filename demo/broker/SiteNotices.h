#pragma once

#include "demo/broker/SitePages.h"
#include "demo/broker/Text.h"

namespace broker {

// What the terminal opens by itself: a notice, the messages of the past, and who traded a stock between two days.
// `path` is in lower case; null: none of these pages.
std::optional<HttpReply> AnswerNotices(const market::Feed& feed, const std::string& path, const Form& query);

}
