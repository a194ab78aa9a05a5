#pragma once

#include "demo/broker/Core.h"
#include "demo/broker/HttpServer.h"

#include <optional>

namespace broker {

inline constexpr const char* CertificateNote = "憑證於示範環境啟動時核發，無須申請。已到期的憑證僅供展示，無法展期。";

// Pages that know their visitor by the ticket that he gets at the trade login. Null: the path is none of these.
std::optional<HttpReply> AnswerMember(Core& core, const HttpRequest& request);

}
