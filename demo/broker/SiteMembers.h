#pragma once

#include "demo/broker/Core.h"
#include "demo/broker/HttpServer.h"

#include <optional>

namespace broker {

// What a customer sees of himself on the web site: the report of his day, which asks for his password, and the trust
// pages, which know him by the ticket that he gets at their login. Null: the path is none of these.
std::optional<HttpReply> AnswerMember(Core& core, const HttpRequest& request);

}
