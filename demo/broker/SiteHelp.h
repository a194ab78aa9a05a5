#pragma once

#include "demo/broker/HttpServer.h"

#include <optional>

namespace broker {

// The manual, whose menu the terminal shows in its side panel. `path` is in lower case; null: none of its pages.
std::optional<HttpReply> AnswerHelp(const std::string& path);

}
