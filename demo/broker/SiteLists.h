#pragma once

#include "demo/broker/SitePages.h"
#include "demo/broker/Text.h"

namespace broker {

// Quotes of what belongs together, and the firm's notices. `path` is in lower case; null: none of these pages.
std::optional<HttpReply> AnswerLists(const market::Feed& feed, const std::string& path, const Form& query);

}
