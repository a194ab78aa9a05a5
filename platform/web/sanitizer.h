#pragma once

// For one source file of each program that shows web pages. The engine deletes objects of its own by the size of their
// base, which is harmless, and which the address sanitizer would end the program for.
extern "C" const char* __asan_default_options()
{
    return "new_delete_type_mismatch=0";
}
