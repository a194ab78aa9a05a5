#pragma once

#include "platform/text/string.h"

#include <sys/stat.h>

// Tells whether a file is still the one that was read; every save of ours makes a new one.
struct FileStamp {
    ino_t file = 0;
    off_t size = -1;
    time_t seconds = 0;
    long nanoseconds = 0;
    bool operator==(const FileStamp&) const = default;

    static FileStamp Of(const CString& path) // a native one; of a missing file: that of a new FileStamp
    {
        struct stat status {};
        if (stat(path, &status) != 0)
            return {};
        return { status.st_ino, status.st_size, status.st_mtim.tv_sec, status.st_mtim.tv_nsec };
    }
};
