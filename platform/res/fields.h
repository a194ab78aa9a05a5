/*
 * Defines the byte layout of resource containers and reads templates back from it. The reader is
 * called with a template, whose VisitFields overload hands the fields back to it in stored order;
 * a Read overload is then chosen by the type of the field, and nested templates go through
 * VisitFields again. The only state is the unread rest of the bytes, so a field added or moved
 * here shifts whatever follows it.
 */
#pragma once

#include "platform/res/template.h"

#include <cstring>
#include <type_traits>

// How templates lie in a container: their fields in this order, numbers as 32 bits, texts and lists after their length.
// The resource compiler writes with the same functions that the program reads with.

template <class Archive> void VisitFields(Archive& archive, TemplateRect& rect)
{
    archive(rect.x, rect.y, rect.width, rect.height);
}

template <class Archive> void VisitFields(Archive& archive, ControlTemplate& control)
{
    archive(
        control.id, control.windowClass, control.text, control.rect, control.style, control.exStyle, control.picture);
}

template <class Archive> void VisitFields(Archive& archive, DialogTemplate& dialog)
{
    archive(dialog.id, dialog.className, dialog.title, dialog.fontFace, dialog.fontSize, dialog.rect, dialog.style,
        dialog.exStyle, dialog.controls);
}

template <class Archive> void VisitFields(Archive& archive, MenuItemTemplate& item)
{
    archive(item.id, item.isSeparator, item.isPopup, item.text, item.items);
}

template <class Archive> void VisitFields(Archive& archive, MenuTemplate& menu)
{
    archive(menu.id, menu.items);
}

template <class Archive> void VisitFields(Archive& archive, ToolBarTemplate& bar)
{
    archive(bar.id, bar.imageWidth, bar.imageHeight, bar.commands);
}

template <class Archive> void VisitFields(Archive& archive, AcceleratorTemplate& key)
{
    archive(key.modifiers, key.key, key.command);
}

template <class Archive> void VisitFields(Archive& archive, PictureTemplate& picture)
{
    archive(picture.id, picture.imageWidth, picture.imageHeight, picture.columns, picture.rows, picture.maskColor,
        picture.hotX, picture.hotY, picture.png, picture.png2x);
}

class TemplateReader {
public:
    explicit TemplateReader(ResourceBytes bytes)
        : m_rest(reinterpret_cast<const char*>(bytes.data()), bytes.size())
    {
    }

    template <class... Fields> void operator()(Fields&... fields) { (Read(fields), ...); }

private:
    template <class T> void Read(T& value)
    {
        if constexpr (std::is_integral_v<T>)
            value = static_cast<T>(ReadNumber());
        else
            VisitFields(*this, value);
    }
    void Read(std::string_view& text)
    {
        const size_t length = ReadNumber();
        // A length that passes the end is cut, so only what was really taken may be dropped from
        // the rest.
        text = m_rest.substr(0, length);
        m_rest.remove_prefix(text.size());
    }
    void Read(std::optional<uint32_t>& value)
    {
        // Both numbers are stored even when the flag is 0, so the field takes 8 bytes either way.
        const bool isSet = ReadNumber();
        const uint32_t number = ReadNumber();
        value = isSet ? std::optional(number) : std::nullopt;
    }
    template <class T> void Read(std::vector<T>& list)
    {
        // The check for an empty rest ends the loop when the count promises more than the data
        // holds.
        for (uint32_t count = ReadNumber(); count > 0 && !m_rest.empty(); --count)
            Read(list.emplace_back());
    }

    // Running out of bytes is no error: the rest is dropped, and this and later reads give 0 or
    // empty. These zeros replace the template's defaults, so a picture cut before its columns has
    // 0 of them, not 1.
    uint32_t ReadNumber()
    {
        uint32_t number = 0;
        if (m_rest.size() < sizeof number) {
            m_rest = {};
            return 0;
        }
        // Texts are not padded, so a number may lie unaligned and has to be copied out.
        std::memcpy(&number, m_rest.data(), sizeof number);
        m_rest.remove_prefix(sizeof number);
        return number;
    }

    std::string_view m_rest;
};

// A container is this header, `count` entries sorted by kind and id, then the data.
struct ContainerHeader {
    char mark[8] = { 'Q', 'O', 'R', 'E', 'S', '1', 0, 0 };
    uint32_t count = 0;
    uint32_t reserved = 0;
};

// The offset counts from the start of the container: after 2 entries, data can begin at 16 + 2 *
// 16 = 48.
struct ContainerEntry {
    uint32_t kind = 0;
    uint32_t id = 0;
    uint32_t offset = 0;
    uint32_t size = 0;
};
