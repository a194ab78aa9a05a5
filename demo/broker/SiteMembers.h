#pragma once

#include "demo/broker/Core.h"
#include "demo/broker/HttpServer.h"

#include <optional>

namespace broker {

// Pages that know their visitor by the ticket that he gets at the trade login. Null: the path is none of these.
std::optional<HttpReply> AnswerMember(Core& core, const HttpRequest& request);

}
