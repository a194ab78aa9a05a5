#include "pages/pane/tests/PageWorld.h"
#include "platform/testing/modal.h"

// The panes of a page file, with whatever settings they get.

static PageWorld* world;

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    world = new PageWorld;
    new ModalUser; // closes what opens
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    return world->ShowXml({ reinterpret_cast<const char*>(data), static_cast<int>(size) }) ? 0 : -1;
}
