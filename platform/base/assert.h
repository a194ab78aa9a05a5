#pragma once

// What can't happen. Checked builds stop at once, with the place in the message; others go on.
[[noreturn]] void AssertFailed(const char* condition, const char* file, int line);

#ifdef NDEBUG
#define ASSERT(condition) static_cast<void>(sizeof(!(condition)))
#define VERIFY(condition) static_cast<void>(condition)
#else
#define ASSERT(condition) ((condition) ? static_cast<void>(0) : AssertFailed(#condition, __FILE__, __LINE__))
#define VERIFY(condition) ASSERT(condition)
#endif
