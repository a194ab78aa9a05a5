/*
 * Paints and measures bars, menus, their controls and list rows in a flat look, and holds the
 * theme that the process shares. Most drawing methods work in two passes: without `draw` they only
 * return a size, and with it they compute the same size again and then paint into the rectangle
 * that the control was given meanwhile. DrawControl picks the tool bar or the menu layout. Both
 * call DrawControlEntry first, which paints the state face and leaves the matching text color in
 * the device context for the caption and arrows that follow. Because these steps go through
 * virtual methods, a theme that replaces one of them changes the layouts built on it too.
 */
#include "platform/toolkit/core/PaintManager.h"

#include "platform/toolkit/barcontrols/ControlComboBox.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/core/Themes.h"
#include "platform/win/adapt.h"

IMPLEMENT_DYNAMIC(CXTPPaintManager, CObject)

namespace {

// Owned here and replaced by SetCustomTheme. Empty until XTPPaintManager is first called, and
// again after a reset to null.
std::unique_ptr<CXTPPaintManager> theTheme;

constexpr int CornerRadius = 3;
constexpr int MarkHeight = 2; // under the chosen tab
// Must stay different from SplitWidth: DrawControlToolBarParent compares the arrow's width with
// this value to tell a plain pop-up from a split button.
constexpr int ArrowWidth = 10;
constexpr int SplitWidth = 13;
constexpr int TextGap = 4; // between an icon and its caption
constexpr int KeyGap = 24; // between a caption and its key in menus
// Kept free at the right of each pop-up row, with or without a submenu, so that the keys of all
// rows end at the same place.
constexpr int SubMenuWidth = 18;

// As a menu without underlines writes it; "&&" is one ampersand.
CString WithoutMnemonic(const CString& text)
{
    std::string plain;
    for (std::size_t i = 0; i < text.Std().size(); ++i) {
        // The increment steps over the ampersand, and the character after it is copied unseen,
        // even if it is another ampersand. "Save && E&xit" becomes "Save & Exit". A single
        // ampersand at the very end is dropped, and the break keeps the index inside the text.
        if (text.Std()[i] == '&' && ++i == text.Std().size())
            break;
        plain += text.Std()[i];
    }
    return CString(plain);
}

bool ShowsIcon(CXTPControl* control, CXTPImageManagerIcon* icon)
{
    return icon && control->GetStyle() != xtpButtonCaption;
}

// Whether the caption appears on a tool bar. The two caption styles show it whenever it isn't
// empty. The other styles show it only when there is no icon to stand for the command, or when the
// bar puts texts below its icons.
bool ShowsCaption(CXTPControl* control, bool hasIcon)
{
    if (control->GetCaption().IsEmpty())
        return false;
    if (control->GetStyle() == xtpButtonCaption || control->GetStyle() == xtpButtonIconAndCaption)
        return true;
    return !hasIcon || control->GetParent()->IsTextBelowIcons();
}

// A control that belongs to command bars takes its icon from their image manager, others from the
// process-wide one. The result can be of another width than asked for, or null, so callers test it
// and draw it scaled to their rectangle.
CXTPImageManagerIcon* FindIcon(CXTPControl* control, int width)
{
    auto* bars = control->GetCommandBars();
    return (bars ? bars->GetImageManager() : XTPImageManager())->GetImage(control->GetIconId(), width);
}

// The order decides when several states hold: disabled hides pressed, and pressed hides selected.
XTPImageState ImageStateOf(CXTPControl* control)
{
    return !control->GetEnabled() ? xtpImageDisabled
        : control->GetPressed()   ? xtpImagePressed
        : control->GetSelected()  ? xtpImageHot
                                  : xtpImageNormal;
}

// Pop-ups that lie directly in a menu bar open without an arrow, and so does the overflow button.
// On other bars, pop-ups and split buttons get one.
bool HasArrow(CXTPControl* control)
{
    auto type = control->GetType();
    return (type == xtpControlPopup || type == xtpControlSplitButton)
        && !DYNAMIC_DOWNCAST(CXTPMenuBar, control->GetParent()) && control->GetID() != XTP_ID_OVERFLOW;
}

}

// Makes the office theme on demand. The pointer is good only until the next SetCustomTheme, so it
// should be asked for anew and not kept.
CXTPPaintManager* XTPPaintManager()
{
    if (!theTheme)
        theTheme = std::make_unique<CXTPOfficeTheme>();
    return theTheme.get();
}

// Takes ownership and deletes the theme set before, so `theme` must come from new and must not be
// the one already set. After null, the next XTPPaintManager call makes the default again.
void CXTPPaintManager::SetCustomTheme(CXTPPaintManager* theme)
{
    theTheme.reset(theme);
}

// The fonts exist before the constructor body of a derived theme runs, so that body may already
// measure with them.
CXTPPaintManager::CXTPPaintManager()
{
    LOGFONT font;
    theme::GetDefaultFont().GetLogFont(&font);
    SetFont(font);
}

// Sets all three fonts from one description. The icon font equals the regular one, and the bold
// one differs only in weight. Sizes that a theme derived from the old fonts are not touched here;
// that is the task of RefreshMetrics.
void CXTPPaintManager::SetFont(const LOGFONT& font)
{
    auto regular = font, bold = font;
    bold.lfWeight = FW_BOLD;
    m_regularFont.CreateFontIndirect(regular);
    m_iconFont.CreateFontIndirect(regular);
    m_boldFont.CreateFontIndirect(bold);
}

// Empty because this class keeps no sizes: each method measures with the current fonts when it is
// called. A theme that does keep measures has to override it.
void CXTPPaintManager::RefreshMetrics() { }

// ---- Faces ------------------------------------------------------------------------------------------------------

void CXTPPaintManager::Rectangle(CDC* dc, CRect rect, int borderIndex, int fillIndex)
{
    // The fill covers the whole rectangle, so the border has to come after it.
    dc->FillSolidRect(rect, GetColor(fillIndex));
    dc->Draw3dRect(rect, GetColor(borderIndex), GetColor(borderIndex));
}

void CXTPPaintManager::DrawRectangle(CDC* dc, CRect rect, int selected, int pressed, BOOL isEnabled, int checked,
    BOOL isPoppedUp, XTPBarType type, XTPBarPosition position)
{
    if (rect.IsRectEmpty())
        return;
    if (!isEnabled) {
        // The keyboard also walks over what can't be chosen.
        if (selected >= 2 || checked)
            dc->Draw3dRect(rect, GetColor(xtpColorSeparator), GetColor(xtpColorSeparator));
        // Other disabled controls get no face at all, so the ground of the bar stays visible.
        return;
    }
    // A control at rest paints nothing. Callers must have filled the ground before, or an earlier
    // hot face would remain.
    if (!selected && !pressed && !checked && !isPoppedUp)
        return;
    bool isOnPopup = position == xtpBarPopup || type == xtpBarTypePopup;
    // Pressed beats checked, and checked beats the rest. An open pop-up looks pressed on a tool
    // bar but only hot inside a menu, where the row merely leads to its submenu.
    auto fill = GetColor(checked && !pressed        ? xtpColorCheckedFill
            : pressed || (isPoppedUp && !isOnPopup) ? xtpColorPressed
                                                    : xtpColorHot);
    // The border has the color of the fill, except when a checked control is also selected. With
    // checked = 1, selected = 1 and pressed = 0, the checked fill gets an accent border, so that
    // hovering remains visible on it.
    theme::FillRoundRect(*dc, rect, CornerRadius, fill, fill, checked && selected ? GetColor(xtpColorAccent) : fill);
}

// Tests the states in an order that fits the faces of DrawRectangle: disabled, then pressed, then
// selected or checked. An open pop-up alone doesn't change the color. A change of precedence in
// one of the two methods needs the same in the other.
COLORREF CXTPPaintManager::GetRectangleTextColor(
    int selected, int pressed, BOOL isEnabled, int checked, BOOL isPoppedUp, XTPBarType type, XTPBarPosition position)
{
    if (!isEnabled)
        return GetColor(xtpColorDisabledControlText);
    if (pressed)
        return GetColor(xtpColorPressedText);
    if (selected || checked)
        return GetColor(xtpColorHotText);
    return GetColor(position == xtpBarPopup || type == xtpBarTypePopup ? xtpColorPopupText : xtpColorBarText);
}

// The bar type is derived from the position, as callers only know that. The text color and the
// transparent mode stay set in `dc` on return; the captions, keys and arrows drawn next rely on
// them.
void CXTPPaintManager::DrawControlEntry(CDC* dc, CRect rect, BOOL isEnabled, int selected, int pressed, int checked,
    BOOL isPoppedUp, XTPBarPosition position)
{
    auto type = position == xtpBarPopup ? xtpBarTypePopup : xtpBarTypeNormal;
    DrawRectangle(dc, rect, selected, pressed, isEnabled, checked, isPoppedUp, type, position);
    dc->SetTextColor(GetRectangleTextColor(selected, pressed, isEnabled, checked, isPoppedUp, type, position));
    dc->SetBkMode(TRANSPARENT);
}

void CXTPPaintManager::DrawControlEntry(CDC* dc, CXTPControl* control)
{
    // In menus the mark stands beside the caption.
    int checked = control->IsOnPopup() ? 0 : control->GetChecked();
    // Goes through the overload with single states, so a theme that overrides only that one also
    // changes the faces of controls.
    DrawControlEntry(dc, control->GetRect(), control->GetEnabled(), control->GetSelected(), control->GetPressed(),
        checked, control->IsPoppedUp(), control->GetParent()->GetPosition());
}

// ---- Texts and icons --------------------------------------------------------------------------------------------

CSize CXTPPaintManager::DrawControlText(CDC* dc, CXTPControl* control, CRect rect, BOOL draw, UINT format)
{
    // Default controls are bold, and measuring uses the same font as drawing, so the reserved
    // width fits.
    CContextObjHandler font(dc, control->IsDefault() ? &m_boldFont : &m_regularFont);
    CString text = control->GetCaption();
    // The part behind a tab is the key, which DrawControlPopupParent draws in its own column:
    // "Open\tCtrl+O" gives "Open".
    if (int tab = text.Find('\t'); tab >= 0)
        text = text.Left(tab);
    auto* bars = control->GetCommandBars();
    bool showsCues
        = !bars || bars->GetOptions()->alwaysShowKeyboardCues || control->GetParent()->IsSelectedByKeyboard();
    // The prefix flag must go together with the stripped text. "&&" has become a single "&" by
    // now, and DrawText would otherwise swallow it as a mnemonic mark.
    if (!showsCues) {
        text = WithoutMnemonic(text);
        format |= DT_NOPREFIX;
    }
    // Measured in a room far wider than usual captions, and with the same prefix handling as the
    // drawing, so that ampersands that aren't shown don't count. The returned size is that of the
    // full text, even if the drawn one is cut with an ellipsis. Callers that only measure may
    // therefore pass an empty rectangle.
    CRect measured { 0, 0, 4000, 0 };
    dc->DrawText(text, &measured, (format & DT_NOPREFIX) | DT_SINGLELINE | DT_CALCRECT);
    if (draw)
        dc->DrawText(text, &rect, format | (measured.Width() > rect.Width() ? DT_END_ELLIPSIS : 0));
    return measured.Size();
}

void CXTPPaintManager::DrawIcon(CDC* dc, CXTPControl* control, const CRect& rect)
{
    // Chosen by the width of the target and scaled into it; without an icon nothing is drawn.
    if (auto* icon = FindIcon(control, rect.Width()))
        icon->Draw(dc, rect, ImageStateOf(control));
}

void CXTPPaintManager::DrawDropDownGlyph(CDC* dc, const CRect& rect, COLORREF color)
{
    theme::DrawArrow(*dc, rect, theme::Arrow::Down, color);
}

// ---- Controls ---------------------------------------------------------------------------------------------------

CSize CXTPPaintManager::DrawControl(CDC* dc, CXTPControl* control, BOOL draw)
{
    return control->IsOnPopup() ? DrawControlPopupParent(dc, control, draw)
                                : DrawControlToolBarParent(dc, control, draw);
}

// Works out the size from icon, caption and arrow, then places these parts from the outside in:
// first the arrow at the right, then the icon, and the caption in what is left.
CSize CXTPPaintManager::DrawControlToolBarParent(CDC* dc, CXTPControl* control, BOOL draw)
{
    auto* bar = control->GetParent();
    auto iconSize = bar->GetIconSize();
    auto button = bar->GetButtonSize();
    auto* icon = control->GetType() == xtpControlStatic ? nullptr : FindIcon(control, iconSize.cx);
    bool hasIcon = ShowsIcon(control, icon);
    bool hasCaption = ShowsCaption(control, hasIcon);
    bool isBelow = hasIcon && hasCaption && bar->IsTextBelowIcons();
    int arrow = HasArrow(control) ? control->GetType() == xtpControlSplitButton ? SplitWidth : ArrowWidth : 0;
    CSize text = hasCaption ? DrawControlText(dc, control, CRect(), FALSE) : CSize();

    CSize size = button;
    if (isBelow)
        size = { std::max<int>(button.cx, text.cx + 8), iconSize.cy + text.cy + 8 };
    else if (hasCaption) {
        // Beside an icon of 16, a caption of 40 on an ordinary button needs 40 + 10 + 16 + 4 = 70
        // pixels. A split button adds 13 for its arrow, which makes 83.
        int padding = DYNAMIC_DOWNCAST(CXTPMenuBar, bar) ? 14 : control->GetType() == xtpControlStatic ? 6 : 10;
        size = { text.cx + padding + (hasIcon ? iconSize.cx + TextGap : 0), std::max<int>(button.cy, text.cy + 6) };
    }
    size.cx += arrow;
    // A width set on the control replaces the computed one including the arrow, so the arrow takes
    // its room from the caption then.
    if (control->GetWidth())
        size.cx = control->GetWidth();
    if (!draw)
        return size;

    // Has to precede the arrow and the caption, both of which use the text color it sets.
    DrawControlEntry(dc, control);
    CRect rect = control->GetRect();
    if (arrow) {
        CRect part = rect;
        part.left = rect.right - arrow;
        // Without the arrow's part, so that icon and caption are centered in the remaining room.
        rect.right -= arrow;
        // The line between button and arrow appears only on a face; a split button at rest looks
        // like one piece.
        if (control->GetType() == xtpControlSplitButton
            && (control->GetSelected() || control->GetPressed() || control->IsPoppedUp()))
            dc->FillSolidRect(part.left, part.top + 1, 1, part.Height() - 2, GetColor(xtpColorSite));
        // With the text below, the arrow stands level with the icon instead of the middle of the
        // whole button.
        if (isBelow)
            part.bottom = part.top + iconSize.cy + 6;
        part.OffsetRect(arrow == ArrowWidth ? -1 : 0, 0);
        DrawDropDownGlyph(dc, part, dc->GetTextColor());
    }
    if (hasIcon) {
        // An icon with its caption beside it starts 4 pixels from the left; otherwise it is
        // centered across. Then `rect` shrinks to the room for the caption. In the example of 70
        // pixels, the icon covers 4 to 20 and the caption gets 22 to 70, so its 40 pixels are
        // centered with 4 on either side.
        CRect place { rect.TopLeft(), iconSize };
        int free = rect.Width() - iconSize.cx;
        place.OffsetRect(hasCaption && !isBelow ? 4 : free / 2, isBelow ? 3 : (rect.Height() - iconSize.cy) / 2);
        DrawIcon(dc, control, place);
        (isBelow ? rect.top : rect.left) = isBelow ? place.bottom + 1 : place.right + TextGap - 2;
    }
    if (hasCaption)
        DrawControlText(dc, control, rect, TRUE);
    return size;
}

int CXTPPaintManager::GetPopupBarGripperWidth(CXTPCommandBar* bar)
{
    // The icon with 4 pixels on either side. Without a bar an icon of 16 is assumed, which gives
    // 24.
    return (bar ? bar->GetIconSize().cx : 16) + 8;
}

// A menu row has four columns: icon or mark, caption, key, submenu arrow. With icons of 16, a
// caption of 60 and a key of 40, the width is 24 + 6 + 60 + (40 + 24) + 18 = 172.
CSize CXTPPaintManager::DrawControlPopupParent(CDC* dc, CXTPControl* control, BOOL draw)
{
    auto* bar = control->GetParent();
    int column = GetPopupBarGripperWidth(bar);
    CSize text = DrawControlText(dc, control, CRect(), FALSE);
    CString key = control->GetShortcutText();
    bool hasSubMenu = control->GetType() == xtpControlPopup || control->GetType() == xtpControlSplitButton;
    int keyWidth = 0;
    if (!key.IsEmpty()) {
        CContextObjHandler font(dc, &m_regularFont);
        keyWidth = dc->GetTextExtent(key).cx + KeyGap;
    }
    CSize size { column + GetPopupBarTextPadding() + text.cx + keyWidth + SubMenuWidth,
        std::max<int>(bar->GetIconSize().cy + 6, text.cy + 10) };
    if (!draw)
        return size;

    CRect rect = control->GetRect();
    DrawControlEntry(dc, control);
    // Kept for the radio dot, the key of a disabled row and the submenu arrow, which are drawn
    // with an explicit color.
    auto color = dc->GetTextColor();

    CRect place { CPoint(rect.left + (column - bar->GetIconSize().cx) / 2,
                      rect.top + (rect.Height() - bar->GetIconSize().cy) / 2),
        bar->GetIconSize() };
    auto* icon = FindIcon(control, place.Width());
    // DrawControlEntry took the row as unchecked, so the checked face is painted here, two pixels
    // larger than the icon. A disabled row gets no such face, but still its dot or tick.
    if (control->GetChecked()) {
        CRect box = place;
        box.InflateRect(2, 2);
        if (control->GetEnabled())
            DrawRectangle(dc, box, 0, 0, TRUE, 1, FALSE, xtpBarTypePopup, xtpBarPopup);
        // An icon takes the place of the mark, and the box around it alone shows the state. Only
        // rows without one get a dot or tick.
        if (!icon && control->IsRadio()) {
            CRect dot { CPoint(place.CenterPoint().x - 3, place.CenterPoint().y - 3), CSize(6, 6) };
            theme::FillRoundRect(*dc, dot, 3, color, color, color);
        } else if (!icon) {
            // In the Marlett font the letter "a" is a check mark. DrawText takes it in the row's
            // text color.
            CFont marks("Marlett", 16);
            CContextObjHandler font(dc, &marks);
            dc->DrawText("a", &place, DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_NOPREFIX);
        }
    }
    if (icon && control->GetStyle() != xtpButtonCaption)
        DrawIcon(dc, control, place);

    // The key is aligned to the right edge of `room`. The caption ends earlier by the key and its
    // gap, so a long caption is cut before it reaches the key.
    CRect room = rect;
    room.left += column + GetPopupBarTextPadding();
    room.right -= SubMenuWidth;
    CRect caption = room;
    caption.right -= keyWidth;
    DrawControlText(dc, control, caption, TRUE, DT_SINGLELINE | DT_VCENTER);
    if (keyWidth) {
        CContextObjHandler font(dc, &m_regularFont);
        // On a disabled row the key takes the caption's color instead, so that it doesn't stand
        // out.
        CColorText dim(dc, control->GetEnabled() ? GetColor(xtpColorDimText) : color);
        dc->DrawText(key, &room, DT_SINGLELINE | DT_VCENTER | DT_RIGHT | DT_NOPREFIX);
    }
    if (hasSubMenu) {
        CRect arrow = rect;
        arrow.left = arrow.right - SubMenuWidth;
        theme::DrawArrow(*dc, arrow, theme::Arrow::Right, color);
    }
    return size;
}

COLORREF CXTPPaintManager::GetControlEditBackColor(CXTPControl* control)
{
    // Used for edits and combo boxes alike, so an override recolors both.
    return control->GetEnabled() ? GetColor(xtpColorWindow) : GetColor(xtpColorFace);
}

CSize CXTPPaintManager::DrawControlEdit(CDC* dc, CXTPControl* edit, BOOL draw)
{
    // The cast is unchecked: callers must pass a CXTPControlEdit.
    auto* control = static_cast<CXTPControlEdit*>(edit);
    CContextObjHandler font(dc, &m_regularFont);
    TEXTMETRIC metrics;
    dc->GetTextMetrics(&metrics);
    // The label gets the width asked for, but at least its text and 6 pixels. Without a set width,
    // a text of 40 gives a label of 46 and a control of 146; a set width includes the label.
    int label = control->IsLabelVisible()
        ? std::max<int>(control->GetLabelWidth(), DrawControlText(dc, control, CRect(), FALSE).cx + 6)
        : 0;
    CSize size { control->GetWidth() ? control->GetWidth() : 100 + label, static_cast<int>(metrics.tmHeight) + 6 };
    // Stored even when only measuring, so the control knows the label's width before it is
    // painted.
    control->SetLabelWidth(label);
    if (!draw)
        return size;

    CRect field = control->GetRect();
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(GetColor(control->GetEnabled() ? xtpColorBarText : xtpColorDisabledControlText));
    if (label) {
        CRect caption = field;
        caption.right = caption.left + label;
        DrawControlText(dc, control, caption, TRUE, DT_SINGLELINE | DT_VCENTER);
    }
    field.left += label;
    dc->FillSolidRect(field, GetControlEditBackColor(control));
    // Only the label, the ground and the border are painted here, not the text in the field.
    auto border = GetColor(control->GetSelected() || control->IsFocused() ? xtpColorAccent : xtpColorEditBorder);
    dc->Draw3dRect(field, border, border);
    return size;
}

CSize CXTPPaintManager::DrawControlComboBox(CDC* dc, CXTPControlComboBox* combo, BOOL draw)
{
    auto* bar = combo->GetParent();
    CContextObjHandler font(dc, &m_regularFont);
    TEXTMETRIC metrics;
    dc->GetTextMetrics(&metrics);
    CSize size { combo->GetWidth() ? combo->GetWidth() : 120, static_cast<int>(metrics.tmHeight) + 8 };
    // Styles with an icon may need more height: a font height of 15 gives 23, but an icon of 24
    // raises that to 28.
    if (combo->GetStyle() == xtpButtonIconAndCaption || combo->GetStyle() == xtpButtonIcon)
        size.cy = std::max<int>(size.cy, bar->GetIconSize().cy + 4);
    if (!draw)
        return size;

    bool isEnabled = combo->GetEnabled(), isDropped = combo->IsDropped();
    bool isHot = isEnabled && (combo->GetSelected() || combo->IsFocused() || isDropped);
    // The field's place comes from the combo box itself; what lies to the left of it is the
    // label's room.
    CRect rect = combo->GetRect(), field = combo->GetFieldRect();
    dc->SetBkMode(TRANSPARENT);
    if (combo->GetLabelWidth()) {
        CRect label = rect;
        label.right = field.left;
        dc->SetTextColor(GetColor(!isEnabled ? xtpColorDisabledControlText
                : combo->IsOnPopup()         ? xtpColorPopupText
                                             : xtpColorBarText));
        // The automatic style counts as one without an icon here, unlike on buttons. If there is
        // an icon, the label starts behind it.
        if (auto* icon = combo->GetStyle() == xtpButtonCaption || combo->GetStyle() == xtpButtonAutomatic
                ? nullptr
                : FindIcon(combo, bar->GetIconSize().cx)) {
            CRect place { CPoint(label.left + 2, label.top + (label.Height() - bar->GetIconSize().cy) / 2),
                bar->GetIconSize() };
            icon->Draw(dc, place, ImageStateOf(combo));
            label.left = place.right + 2;
        }
        if (combo->IsLabelVisible())
            DrawControlText(dc, combo, label, TRUE, DT_SINGLELINE | DT_VCENTER);
    }

    dc->FillSolidRect(field, GetControlEditBackColor(combo));
    auto border = GetColor(isHot ? xtpColorAccent : xtpColorEditBorder);
    dc->Draw3dRect(field, border, border);
    CRect thumb = field;
    thumb.left = thumb.right - combo->GetThumbWidth();
    CRect face = thumb;
    // Leaves out the border at the top, right and bottom, which is already painted and would be
    // covered by the fill.
    face.DeflateRect(0, 1, 1, 1);
    if (isHot)
        dc->FillSolidRect(face, GetColor(isDropped ? xtpColorPressed : xtpColorHot));
    DrawDropDownGlyph(dc, thumb, GetColor(isEnabled ? xtpColorBarText : xtpColorDisabledControlText));
    // With an edit control the text is left to that. Otherwise it is drawn here, clear of the
    // border and the drop-down button.
    if (!combo->GetEditCtrl()) {
        CRect text = field;
        text.DeflateRect(4, 1, combo->GetThumbWidth() + 1, 1);
        dc->SetTextColor(GetColor(isEnabled ? xtpColorText : xtpColorDisabledControlText));
        combo->DrawEditText(dc, text);
    }
    return size;
}

// ---- Bars -------------------------------------------------------------------------------------------------------

CRect CXTPPaintManager::GetCommandBarBorders(CXTPCommandBar* bar)
{
    if (bar->GetType() == xtpBarTypePopup)
        return { 2, 2, 2, 2 };
    // The menu bar has narrower borders above and below than tool bars.
    return DYNAMIC_DOWNCAST(CXTPMenuBar, bar) ? CRect { 2, 1, 2, 1 } : CRect { 2, 2, 2, 2 };
}

void CXTPPaintManager::FillCommandBarEntry(CDC* dc, CXTPCommandBar* bar)
{
    CXTPClientRect client(bar);
    if (bar->GetType() == xtpBarTypePopup)
        Rectangle(dc, client, xtpColorPopupBorder, xtpColorBar);
    else
        FillDockBar(dc, client, bar->IsVertical());
}

CSize CXTPPaintManager::DrawCommandBarGripper(CDC* dc, CXTPCommandBar* bar, BOOL draw)
{
    constexpr int Width = 8;
    bool isVertical = bar->IsVertical();
    // Only the extent along the bar is given; the zero says that the gripper makes no demand
    // across it.
    CSize size { isVertical ? 0 : Width, isVertical ? Width : 0 };
    if (!draw)
        return size;
    CXTPClientRect client(bar);
    int length = (isVertical ? client.Width() : client.Height()) - 10;
    // One dot of 2 pixels for each 4 of the length without margins, at least one on very small
    // bars. A height of 26 leaves 16, so there are 4 dots, starting at (26 - 16 + 1) / 2 = 5 and
    // then at 9, 13 and 17.
    int count = std::max(1, length / 4);
    int first = ((isVertical ? client.Width() : client.Height()) - count * 4 + 1) / 2;
    for (int i = 0; i < count; ++i) {
        int along = first + i * 4;
        CPoint at = isVertical ? CPoint(along, 3) : CPoint(3, along);
        dc->FillSolidRect(at.x, at.y, 2, 2, GetColor(xtpColorGripDot));
    }
    return size;
}

CSize CXTPPaintManager::DrawCommandBarSeparator(CDC* dc, CXTPCommandBar* bar, CXTPControl* control, BOOL draw)
{
    constexpr int Room = 6, MenuRoom = 5;
    bool isMenu = bar->GetType() == xtpBarTypePopup;
    bool isLineAcross = isMenu || bar->IsVertical();
    int room = isMenu ? MenuRoom : Room;
    // The room to leave in front of the control, along the direction in which the controls follow
    // each other.
    CSize size { isLineAcross ? 0 : room, isLineAcross ? room : 0 };
    if (!draw)
        return size;
    // This is the rectangle of the control behind the separator. The line lies 3 pixels before it,
    // so it is only right if the returned room was left free there.
    CRect rect = control->GetRect();
    auto line = GetColor(xtpColorSeparator);
    if (isMenu)
        dc->FillSolidRect(rect.left + 4, rect.top - 3, rect.Width() - 8, 1, line);
    else if (isLineAcross)
        dc->FillSolidRect(rect.left + 3, rect.top - 3, rect.Width() - 6, 1, line);
    else
        dc->FillSolidRect(rect.left - 3, rect.top + 3, 1, rect.Height() - 6, line);
    return size;
}

void CXTPPaintManager::FillDockBar(CDC* dc, const CRect& rect, BOOL)
{
    // One plain color for both directions; the orientation is passed for themes that need it.
    dc->FillSolidRect(rect, GetColor(xtpColorSite));
}

void CXTPPaintManager::FillStatusBar(CDC* dc, const CRect& rect)
{
    dc->FillSolidRect(rect, GetColor(xtpColorSite));
    dc->FillSolidRect(rect.left, rect.top, rect.Width(), 1, GetColor(xtpColorSeparator));
}

void CXTPPaintManager::DrawFloatingFrame(CDC* dc, const CRect& rect, const CRect& caption, const CString& title)
{
    // The frame fills the whole window, so the caption has to be painted after it.
    Rectangle(dc, rect, xtpColorFloatingFrame, xtpColorSite);
    dc->FillSolidRect(caption, GetColor(xtpColorCaption));
    CContextObjHandler font(dc, &m_boldFont);
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(GetColor(xtpColorBarText));
    CRect text = caption;
    text.DeflateRect(4, 0);
    dc->DrawText(title, &text, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS);
}

// The slices that a tab look is stretched from: plain, hovered, chosen.
bool CXTPPaintManager::DrawThemeImage(CDC* dc, const CRect& rect, std::string_view name, int state)
{
    if (name == "CONTEXTTABSEPARATOR") {
        dc->FillSolidRect(rect, GetColor(xtpColorSeparator));
        return true;
    }
    if (name != "CONTEXTTABBLUE")
        return false;
    // The states build on each other: from 3 on there is a fill, and from 4 on also the accent
    // mark at the bottom. Lower states paint nothing but still return true, because the name is
    // known.
    if (state >= 3)
        dc->FillSolidRect(rect, GetColor(xtpColorHot));
    if (state >= 4)
        dc->FillSolidRect(rect.left, rect.bottom - MarkHeight, rect.Width(), MarkHeight, GetColor(xtpColorAccent));
    return true;
}

// ---- Rows of lists ----------------------------------------------------------------------------------------------

int CXTPPaintManager::GetListRowHeight()
{
    // No control is needed for measuring: a null window gives the device context of the screen.
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, &m_regularFont);
    TEXTMETRIC metrics;
    dc.GetTextMetrics(&metrics);
    // At least 22, so that an icon of 16 has 3 pixels above and below. A font height of 15 stays
    // at 22, and one of 20 gives 26.
    return std::max<int>(22, metrics.tmHeight + 6);
}

void CXTPPaintManager::DrawListRow(CDC* dc, CXTPControl* control, const CRect& rect, BOOL isSelected)
{
    // Needed for unselected rows too, since DrawControlEntry paints no face for them and the old
    // selection would remain.
    dc->FillSolidRect(rect, GetColor(xtpColorWindow));
    CRect face = rect;
    face.DeflateRect(1, 0);
    // Drawn as an enabled entry whatever the control's state is. The call also sets the text color
    // for the caption below.
    DrawControlEntry(dc, face, TRUE, isSelected, 0, 0, FALSE, xtpBarPopup);
    auto* bars = control->GetCommandBars();
    if (auto* icon = (bars ? bars->GetImageManager() : XTPImageManager())->GetImage(control->GetIconId(), 16))
        icon->Draw(dc, CRect(CPoint(rect.left + 5, rect.top + (rect.Height() - 16) / 2), CSize(16, 16)));
    CContextObjHandler font(dc, &m_regularFont);
    CRect text = rect;
    // The icon covers 5 to 21; the captions start at 28 even in rows without one, so they line up.
    text.left += 28;
    dc->DrawText(
        WithoutMnemonic(control->GetCaption()), &text, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

CXTPPaintManagerColor::operator COLORREF() const
{
    // A color set by the program comes first, then the theme's color for the role, then the
    // standard one adapted to the scheme. It is looked up at each conversion, so a change of theme
    // takes effect without further steps. Assigning CLR_DEFAULT removes the program's color again.
    if (!IsDefaultValue())
        return m_custom;
    return m_role ? XTPPaintManager()->GetColor(*m_role) : theme::Adapt(m_standard);
}
