#pragma once

#include "demo/broker/Core.h"
#include "demo/broker/HttpServer.h"

#include <optional>

namespace broker {

// The trust pages, which know a customer by the ticket that he gets at their login. Null: the path is none of these.
std::optional<HttpReply> AnswerMember(Core& core, const HttpRequest& request);

}
