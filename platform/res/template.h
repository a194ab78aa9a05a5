#pragma once

#include "platform/res/resource.h"

#include <optional>

// Templates as plain values. Their texts point into the table that they come from.

// In dialog units: x = units * base width / 4, y = units * base height / 8.
struct TemplateRect {
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;

    bool operator==(const TemplateRect&) const = default;
};

struct ControlTemplate {
    int id = -1;
    std::string_view
        windowClass; // "BUTTON", "EDIT", "STATIC", "COMBOBOX", "SysListView32", ... or a class of the program
    std::string_view text;
    TemplateRect rect; // the height of a combo box is that of its dropped state
    uint32_t style = 0; // as CreateWindow takes it
    uint32_t exStyle = 0;
    int picture = 0; // bitmap or icon (by style) that a static shows
};

struct DialogTemplate {
    int id = 0;
    std::string_view className; // C++ class that owns the dialog
    std::string_view title;
    std::string_view fontFace;
    int fontSize = 9;
    TemplateRect rect;
    uint32_t style = 0;
    uint32_t exStyle = 0;
    std::vector<ControlTemplate> controls; // in tab order
};

struct MenuItemTemplate {
    uint32_t id = 0; // 0 for separators and most popups
    bool isSeparator = false;
    bool isPopup = false;
    std::string_view text; // with '&' for the mnemonic; the key stands after '\t'
    std::vector<MenuItemTemplate> items;
};

// A menu bar holds its popups; a context menu holds one popup, which callers take as the first submenu.
struct MenuTemplate {
    int id = 0;
    std::vector<MenuItemTemplate> items;
};

struct ToolBarTemplate {
    int id = 0; // also the bitmap whose n-th image belongs to the n-th command
    int imageWidth = 16;
    int imageHeight = 16;
    std::vector<uint32_t> commands; // 0 = separator
};

struct AcceleratorTemplate {
    uint8_t modifiers = 0; // FVIRTKEY 1, FSHIFT 4, FCONTROL 8, FALT 16
    uint16_t key = 0; // virtual key
    uint32_t command = 0;
};

// A bitmap, icon or cursor: `columns` x `rows` images in one PNG, with alpha, in normal and double resolution.
struct PictureTemplate {
    int id = 0;
    int imageWidth = 0; // at normal resolution, as for all sizes here
    int imageHeight = 0;
    int columns = 1;
    int rows = 1;
    std::optional<uint32_t> maskColor; // 0x00BBGGRR: for callers that want a copy without alpha
    int hotX = 0; // cursors
    int hotY = 0;
    std::string_view png;
    std::string_view png2x;
};

std::optional<DialogTemplate> FindDialog(const ResourceTable& table, uint32_t id);
std::optional<MenuTemplate> FindMenu(const ResourceTable& table, uint32_t id);
std::optional<ToolBarTemplate> FindToolBar(const ResourceTable& table, uint32_t id);
std::vector<AcceleratorTemplate> FindAccelerators(const ResourceTable& table, uint32_t id);
// `kind` is Bitmap, Icon or Cursor. An icon id may hold several sizes; the one that fits `size` best is taken.
std::optional<PictureTemplate> FindPicture(const ResourceTable& table, ResourceKind kind, uint32_t id, int size = 0);
