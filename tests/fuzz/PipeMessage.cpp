#include "host/companion/CompanionMessage.h"

// What another program of the user writes into the pipe of the companion.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    CString text(reinterpret_cast<const char*>(data), static_cast<int>(size));
    auto message = ReadMessage(text, "key");
    if (!message)
        return -1;
    message->Describe();
    FormatMessage(*message, "key");
    return 0;
}
