#pragma once

#include "demo/broker/HttpServer.h"

namespace broker {

class Core;

// The declaration for overseas real-time quotes: its form, and the signing. Only for a user who is logged in.
HttpReply AnswerDeclaration(Core& core, const HttpRequest& request);

}
