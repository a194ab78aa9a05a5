#pragma once

#include "demo/broker/Core.h"
#include "demo/broker/HttpServer.h"

namespace broker {

// The pages below /control/, for tests that run in another process and know the token.
HttpReply AnswerControl(Core& core, const HttpRequest& request);

}
