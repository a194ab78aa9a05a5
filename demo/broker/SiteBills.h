#pragma once

#include "demo/broker/SitePages.h"
#include "demo/broker/Text.h"

namespace broker {

// The pages that choose among the bills, above their trades (12) and below their chart (10). `path` is in lower case;
// null: none of them.
std::optional<HttpReply> AnswerBills(const std::string& path, const Form& query);

}
