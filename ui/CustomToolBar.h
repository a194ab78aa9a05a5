#pragma once

#include "platform/afx.h"

#include <optional>

class CRegConfig;

// A bar that the user puts together himself.
struct CustomToolBar {
    static constexpr int Count = 2;
    enum TextOption { NoText, TextAtRight, TextBelow };

    std::vector<UINT> commands; // 0: a separator
    int textOption = NoText;

    static std::optional<CustomToolBar> Load(const CRegConfig& settings, const CString& section); // none was stored
    void Save(CRegConfig& settings, const CString& section) const;
    bool operator==(const CustomToolBar&) const = default;
};

// Older versions offered it, and stored bars may still name it.
constexpr bool IsWithdrawnCommand(UINT command)
{
    return command == 7071 || command == 7086 || command == 7087;
}
