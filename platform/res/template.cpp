/*
 * Turns the bytes of a resource into template values. The Find functions fetch the bytes from the
 * table and pass them to ReadTemplate, which gives nothing for a missing resource, while cut data
 * still gives a template with zeros and empty texts at its end.
 */
#include "platform/res/template.h"

#include "platform/res/fields.h"

#include <algorithm>
#include <cstdlib>

namespace {

template <class Template> std::optional<Template> ReadTemplate(ResourceBytes bytes)
{
    if (bytes.empty())
        return {};
    Template result;
    TemplateReader { bytes }(result);
    return result;
}

}

std::optional<DialogTemplate> FindDialog(const ResourceTable& table, uint32_t id)
{
    return ReadTemplate<DialogTemplate>(table.FindResource(ResourceKind::Dialog, id));
}

std::optional<MenuTemplate> FindMenu(const ResourceTable& table, uint32_t id)
{
    return ReadTemplate<MenuTemplate>(table.FindResource(ResourceKind::Menu, id));
}

std::optional<ToolBarTemplate> FindToolBar(const ResourceTable& table, uint32_t id)
{
    return ReadTemplate<ToolBarTemplate>(table.FindResource(ResourceKind::ToolBar, id));
}

std::vector<AcceleratorTemplate> FindAccelerators(const ResourceTable& table, uint32_t id)
{
    const auto bytes = table.FindResource(ResourceKind::Accelerator, id);
    // Stored as a bare list; a missing table gives an empty one, just like a table without keys.
    return ReadTemplate<std::vector<AcceleratorTemplate>>(bytes).value_or(std::vector<AcceleratorTemplate> {});
}

std::optional<PictureTemplate> FindPicture(const ResourceTable& table, ResourceKind kind, uint32_t id, int size)
{
    auto pictures = ReadTemplate<std::vector<PictureTemplate>>(table.FindResource(kind, id));
    if (!pictures || pictures->empty())
        return {};
    if (size <= 0)
        return pictures->front();
    // Compares widths only, and the first wins a tie: of 16, 32 and 48, size 40 takes 32. The copy
    // outlives the list because its image data points into the table.
    return *std::ranges::min_element(
        *pictures, {}, [size](const PictureTemplate& picture) { return std::abs(picture.imageWidth - size); });
}
