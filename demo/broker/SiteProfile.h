#pragma once

#include "demo/broker/SitePages.h"
#include "demo/broker/Text.h"

namespace broker {

// What the site tells of one symbol: all at a glance, or a section by itself. `path` is in lower case; null: none of
// these pages.
std::optional<HttpReply> AnswerProfile(const market::Feed& feed, const std::string& path, const Form& query);

}
