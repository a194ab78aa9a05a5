#pragma once

#include "platform/res/template.h"

#include <string_view>
#include <vector>

// Places the controls of a dialog. All lengths are dialog units.

enum class LayoutKind { Control, Row, Column, Grid, Group, Stack, Buttons };

struct LayoutNode {
    LayoutKind kind = LayoutKind::Control;
    int control = -1; // index in the dialog; the frame of a group
    int label = -1; // static before the control, or above it
    int unit = -1; // static behind it
    int spinner = -1; // up-down inside its right end
    int gridColumns = 1;
    int width = 0; // of a control
    int height = 0;
    bool isLabelAbove = false;
    bool fillsWidth = false;
    bool fillsHeight = false;
    bool isIndented = false;
    bool isTight = false; // rows of a column stand close together
    bool isCentred = false; // controls of a column stand in the middle of its height
    std::vector<LayoutNode> children;

    int labelWidth = 0; // common to all labels of a column
    int neededWidth = 0;
    int neededHeight = 0;
};

struct LayoutSize {
    int width = 0;
    int height = 0;
};

int MeasureText(std::string_view text); // widest line, without mnemonic marks
int CountLines(std::string_view text);

// Gives every control its rectangle. `size` 0 asks for what the content needs, which is the result.
LayoutSize ArrangeDialog(DialogTemplate& dialog, LayoutNode& root, LayoutSize size, int left);
