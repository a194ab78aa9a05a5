#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

// The standard kinds have the numbers that programs write; those named by a word follow from 1001.
enum class ResourceKind : uint16_t {
    Cursor = 1,
    Bitmap = 2,
    Icon = 3,
    Menu = 4,
    Dialog = 5,
    String = 6,
    Accelerator = 9,
    RcData = 10,
    Version = 16,
    ToolBar = 241,
    AniGif = 1001,
    Wave = 1002,
    File = 1003,
    Xml = 1004,
};

using ResourceBytes = std::span<const std::byte>;

// The resources of one library: a read-only view of its container, valid as long as the library is loaded.
// Whatever does not exist is empty; the program depends on that.
class ResourceTable {
public:
    constexpr ResourceTable() = default;
    constexpr explicit ResourceTable(ResourceBytes container)
        : m_container(container)
    {
    }

    ResourceBytes FindResource(ResourceKind kind, uint32_t id) const;
    std::string_view FindString(uint32_t id) const;
    std::string_view FindText(ResourceKind kind, uint32_t id) const; // files, XML and the version data

    std::vector<uint32_t> ListIds(ResourceKind kind) const;

private:
    ResourceBytes m_container;
};

// What a resource library exports.
using ResourceTableFunction = const ResourceTable*();
