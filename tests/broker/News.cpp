#include "tests/broker/News.h"

namespace broker {

HttpReply News::Answer(const HttpRequest&)
{
    return { .status = 404 };
}

}
