#pragma once

#include "demo/broker/SitePages.h"

namespace broker {

// The pages of the warrant search. `path` is in lower case; null: none of them.
std::optional<HttpReply> AnswerWarrants(const market::Feed& feed, const std::string& path);

}
