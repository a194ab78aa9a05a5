#pragma once

#include "platform/res/template.h"
#include "platform/win/wnd.h"

// Windows from dialog templates: dialogs, property pages, form views and dialog bars.

// Pixels of the dialog units; fixed for a font size, whatever font is installed.
struct DialogUnits {
    int baseWidth = 6;
    int baseHeight = 12;

    static DialogUnits ForFontSize(int points);
    int X(int units) const { return MulDiv(units, baseWidth, 4); }
    int Y(int units) const { return MulDiv(units, baseHeight, 8); }
    CRect ToPixels(const TemplateRect& units) const;
};

// The template of that number in the resources of the running module; none when it does not exist.
std::optional<DialogTemplate> FindDialogTemplate(UINT id);

// The font of a template, shared by all dialogs with the same one.
CFont* GetDialogFont(std::string_view face, int points);

// Makes the controls inside the window, in tab order, with the template's font. False when one fails.
bool CreateTemplateControls(CWnd& parent, const DialogTemplate& dialog);
