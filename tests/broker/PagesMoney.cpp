/*
 * Contributes no pages: the span that it returns is empty.
 */
#include "tests/broker/Pages.h"

namespace broker {

std::span<const Page> MoneyPages()
{
    return {};
}

}
