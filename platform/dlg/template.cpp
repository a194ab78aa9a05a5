/*
 * Turns a dialog template into live child windows. CreateTemplateControls takes the pixel grid and
 * the shared font from the template's font size, makes each control hidden, gives it font and
 * picture and shows it only then. Frames and tab controls are remembered on the way and sent
 * behind their siblings at the end, so the order of creation can stay the tab order.
 */
#include "platform/dlg/template.h"

#include "platform/ctl/static.h"
#include "platform/res/module.h"
#include "platform/win/control.h"

#include <map>

namespace {

// Frames and tab controls stand around their neighbours, whatever their place in the tab order: the windows inside must
// lie above them.
bool IsBackground(const ControlTemplate& control)
{
    CString name(control.windowClass);
    return (name.CompareNoCase("BUTTON") == 0 && (control.style & BS_TYPEMASK) == BS_GROUPBOX)
        || name.CompareNoCase("SysTabControl32") == 0;
}

}

DialogUnits DialogUnits::ForFontSize(int points)
{
    if (points <= 9)
        return { 6, 12 };
    return points < 12 ? DialogUnits { 7, 13 } : DialogUnits { 8, 16 };
}

CRect DialogUnits::ToPixels(const TemplateRect& units) const
{
    // The edges are converted, not the size: controls that share an edge in units share it in
    // pixels too, whatever the rounding.
    return { X(units.x), Y(units.y), X(units.x + units.width), Y(units.y + units.height) };
}

std::optional<DialogTemplate> FindDialogTemplate(UINT id)
{
    auto* table = AfxFindResourceHandle(ResourceKind::Dialog, id);
    return table ? FindDialog(*table, id) : std::nullopt;
}

CFont* GetDialogFont(std::string_view face, int points)
{
    // Never destroyed: windows keep using them until the end.
    static auto* fonts = new std::map<std::pair<CString, int>, std::unique_ptr<CFont>>;
    // A new key gets an empty pointer here, so null means that the font is still to be made.
    auto& font = (*fonts)[{ CString(face), points }];
    if (!font) {
        font = std::make_unique<CFont>();
        // CreatePointFont counts in tenths of a point: 9 points are 90.
        font->CreatePointFont(points * 10, face.empty() ? "新細明體" : CString(face).GetString());
    }
    return font.get();
}

bool CreateTemplateControls(CWnd& parent, const DialogTemplate& dialog)
{
    auto units = DialogUnits::ForFontSize(dialog.fontSize);
    auto* font = GetDialogFont(dialog.fontFace, dialog.fontSize);
    std::vector<HWND> background;
    for (auto& control : dialog.controls) {
        auto style = control.style | WS_CHILD;
        // An id of -1, as labels have, becomes 65535 by the mask.
        auto* made = CreateTemplateControl(control.exStyle, CString(control.windowClass), CString(control.text),
            style & ~WS_VISIBLE, units.ToPixels(control.rect), &parent, static_cast<UINT>(control.id) & 0xFFFF);
        if (!made)
            return false;
        made->SetFont(font, FALSE);
        if (control.picture)
            made->SendMessage(
                STM_LOADPICTURE, (style & SS_TYPEMASK) == SS_ICON ? IMAGE_ICON : IMAGE_BITMAP, control.picture);
        if (style & WS_VISIBLE)
            made->ShowWindow(SW_SHOWNA);
        if (IsBackground(control))
            background.push_back(*made);
    }
    for (auto window : background)
        CWnd::FromHandle(window)->SetWindowPos(&CWnd::wndBottom, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    return true;
}
