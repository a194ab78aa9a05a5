#pragma once

#include "platform/afx.h"

class CRegConfig;

// A bar that the user puts together himself.
struct CustomToolBar {
    static constexpr int Count = 2;
    enum TextOption { NoText, TextAtRight, TextBelow };

    std::vector<UINT> commands; // 0: a separator
    int textOption = NoText;

    static CustomToolBar Load(const CRegConfig& settings, int index);
    void Save(CRegConfig& settings, int index) const;
    bool operator==(const CustomToolBar&) const = default;
};

// Older versions offered it, and stored bars may still name it.
constexpr bool IsWithdrawnCommand(UINT command)
{
    return command == 7071 || command == 7086 || command == 7087;
}
