#pragma once

#include "platform/base/types.h"

#include <memory>
#include <string_view>

constexpr int SSFILE_READ = 17;
constexpr int SSFILE_CREATE = 50; // replaces what there is

// Named items in one file: exported pages and settings. What is written takes effect when the file is released.
class IPackageFile {
public:
    virtual ~IPackageFile() = default;
    virtual BOOL Exists(std::string_view name) = 0;
    virtual BOOL Create(std::string_view name) = 0;
    virtual int GetSize(std::string_view name) = 0; // -1 when it is missing
    virtual int Read(std::string_view name, void* buffer, int size) = 0; // bytes read
    virtual BOOL Write(std::string_view name, const void* buffer, int size) = 0;
};
using SSFILEHANDLE = std::unique_ptr<IPackageFile>;

// Negative on failure.
int ssFileOpen(const char* path, const char* application, int, int mode, SSFILEHANDLE& handle);
