#pragma once

#include "demo/broker/Core.h"
#include "demo/broker/HttpServer.h"

#include <optional>

namespace broker {

// The broker's pages for browsers, and its permit server. Null: the path is none of theirs.
std::optional<HttpReply> AnswerWebSite(Core& core, const HttpRequest& request);

}
