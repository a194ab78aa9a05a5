/*
 * Looks resources up in a container without copying their data. EntriesOf checks the header and
 * gives the sorted entries, FindResource searches them and cuts out the bytes, and the text
 * functions only view these bytes as characters. A damaged container or entry looks the same as a
 * missing resource: empty.
 */
#include "platform/res/resource.h"

#include "platform/res/fields.h"

#include <algorithm>
#include <tuple>

namespace {

std::span<const ContainerEntry> EntriesOf(ResourceBytes container)
{
    ContainerHeader header;
    if (container.size() < sizeof header || std::memcmp(container.data(), header.mark, sizeof header.mark) != 0)
        return {};
    std::memcpy(&header, container.data(), sizeof header);
    // Dividing avoids an overflow of count * 16: a container of 64 bytes has room for (64 - 16) /
    // 16 = 3 entries.
    if (header.count > (container.size() - sizeof header) / sizeof(ContainerEntry))
        return {};
    return { reinterpret_cast<const ContainerEntry*>(container.data() + sizeof header), header.count };
}

std::string_view AsText(ResourceBytes bytes)
{
    return { reinterpret_cast<const char*>(bytes.data()), bytes.size() };
}

}

ResourceBytes ResourceTable::FindResource(ResourceKind kind, uint32_t id) const
{
    const auto entries = EntriesOf(m_container);
    const std::pair wanted { static_cast<uint32_t>(kind), id };
    const auto key = [](const ContainerEntry& entry) { return std::pair { entry.kind, entry.id }; };
    const auto found = std::ranges::lower_bound(entries, wanted, {}, key);
    // lower_bound gives the first entry that is not smaller, which may be another resource.
    if (found == entries.end() || key(*found) != wanted)
        return {};
    // The offset is checked first so that the subtraction cannot wrap. With 100 bytes, offset 90
    // and size 20 fail, as 20 > 10.
    if (found->offset > m_container.size() || found->size > m_container.size() - found->offset)
        return {};
    return m_container.subspan(found->offset, found->size);
}

std::string_view ResourceTable::FindString(uint32_t id) const
{
    return FindText(ResourceKind::String, id);
}

std::string_view ResourceTable::FindText(ResourceKind kind, uint32_t id) const
{
    return AsText(FindResource(kind, id));
}

std::vector<uint32_t> ResourceTable::ListIds(ResourceKind kind) const
{
    std::vector<uint32_t> ids;
    for (const auto& entry : EntriesOf(m_container)) {
        if (entry.kind == static_cast<uint32_t>(kind))
            ids.push_back(entry.id);
    }
    // Ascending, as the entries are sorted by kind and id.
    return ids;
}
