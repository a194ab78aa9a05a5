#pragma once

#include "tests/broker/Core.h"
#include "tests/broker/HttpServer.h"

namespace broker {

// The pages of the news host.
class News {
public:
    explicit News(Core& core)
        : m_core(core)
    {
    }
    HttpReply Answer(const HttpRequest& request);

private:
    Core& m_core;
};

}
