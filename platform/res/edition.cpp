/*
 * Keeps one atomic flag that threads can set and read without a lock.
 */
#include "platform/res/edition.h"

#include <atomic>

namespace {

std::atomic<bool> isSimplified = false;

}

void SetSimplifiedResources(bool areSimplified)
{
    isSimplified = areSimplified;
}

bool HasSimplifiedResources()
{
    return isSimplified;
}
