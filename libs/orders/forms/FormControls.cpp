/*
 * Draws and drives the controls of an order form: buttons, choice boxes, entry boxes and tables.
 * CFormControl::WindowProc turns mouse messages into numbered parts and hands them to OnClick,
 * while keys go to OnKey and painting to Draw. What the user does leaves through callbacks such as
 * onChoice or onStep. A choice box doesn't change its own value then: its owner answers with Set,
 * which repaints it. Colours and the background come from the parent window, which must be an
 * IFormSurface, or the cast to it throws.
 */
#include "libs/orders/forms/FormControls.h"

#include "libs/controls/SpinBox.h"
#include "platform/ctl/popup.h"
#include "platform/ctl/takenwhole.h"
#include "platform/text/number.h"
#include "platform/win/adapt.h"
#include "platform/win/scheme.h"

#include <cmath>
#include <numeric>

namespace {

constexpr COLORREF ControlWhite = RGB(255, 255, 255);
constexpr int Corner = 4;
constexpr int Padding = 9;
constexpr int ControlPartWidth = 22;
constexpr int CodeWidth = 58; // what a symbol's code needs at least, beside its name

// The halves are signed: while the mouse is captured it may be left of the window or above it, and
// 0xFFFB is -5 then, not 65531.
CPoint PointOf(LPARAM lParam)
{
    return { static_cast<short>(LOWORD(lParam)), static_cast<short>(HIWORD(lParam)) };
}

// One step for each message, however far the wheel has turned; only the sign of the high word
// counts.
int WheelSteps(WPARAM wParam)
{
    return static_cast<short>(HIWORD(wParam)) > 0 ? 1 : -1;
}

TradeLook MakeLook(ColorScheme scheme, COLORREF buy, COLORREF sell, COLORREF warning)
{
    auto color = [=](XTPColor role) { return GetSchemeColor(scheme, role); };
    auto isBlue = scheme == ColorScheme::Blue; // whose pop-ups are nearly white, as its fields
    return { color(isBlue ? xtpColorSite : xtpColorBar), color(isBlue ? xtpColorCaption : xtpColorSite),
        color(xtpColorWindow), color(xtpColorEditBorder), color(xtpColorText), color(xtpColorDimText),
        color(xtpColorAccent), buy, sell, warning };
}

}

const TradeLook TradeLook::Light = MakeLook(ColorScheme::Light, RGB(204, 32, 42), RGB(0, 126, 66), RGB(172, 92, 0));
const TradeLook TradeLook::Blue = MakeLook(ColorScheme::Blue, RGB(196, 24, 36), RGB(0, 112, 58), RGB(156, 80, 0));
const TradeLook TradeLook::Dark = MakeLook(ColorScheme::Dark, RGB(255, 104, 104), RGB(56, 208, 122), RGB(255, 190, 84));

const TradeLook& TradeLook::Around(const CWnd& window)
{
    auto scheme = GetWindowScheme(window);
    return scheme == ColorScheme::Dark ? Dark : scheme == ColorScheme::Blue ? Blue : Light;
}

// The tone's value is the index, so the colours must stand in the order of the enumeration.
COLORREF TradeLook::TextOf(Tone tone) const
{
    const COLORREF colors[] = { text, dim, accent, buy, sell, warning };
    return colors[static_cast<int>(tone)];
}

// Taken from the light look in every scheme, since the text on a fill is white: the pale red and
// green that the dark look has for text would hardly show it.
COLORREF TradeLook::FillOf(Tone tone)
{
    return Light.TextOf(tone == Tone::Plain ? Tone::Dim : tone);
}

Tone ToneOfSide(int side)
{
    return side == 'B' ? Tone::Buy : side == 'S' ? Tone::Sell : Tone::Plain;
}

// From 0 percent, which is the base, to 100, which is the tint. The division drops fractions: 255
// towards 0 by 10 percent is 255 - 25 = 230.
COLORREF Blend(COLORREF base, COLORREF tint, int percent)
{
    auto mix = [&](int from, int to) { return static_cast<BYTE>(from + (to - from) * percent / 100); };
    return RGB(mix(GetRValue(base), GetRValue(tint)), mix(GetGValue(base), GetGValue(tint)),
        mix(GetBValue(base), GetBValue(tint)));
}

CFont& GetFormFont(FormFont font)
{
    constexpr auto Face = "Microsoft JhengHei";
    // Never destroyed: windows hold them until the program's end.
    static auto* fonts = new CFont[] { { Face, -12 }, { Face, -14 }, { Face, -14, FW_BOLD }, { Face, -20, FW_BOLD } };
    return fonts[static_cast<int>(font)];
}

int MeasureFormText(const CString& text, FormFont font)
{
    // The screen's context, so that a text can be measured before its control has a window.
    CClientDC dc(nullptr);
    CContextObjHandler selected(&dc, &GetFormFont(font));
    return dc.GetTextExtent(text).cx;
}

void DrawFormText(CDC& dc, const CString& text, CRect rect, COLORREF color, FormFont font, UINT alignment)
{
    CContextObjHandler selected(&dc, &GetFormFont(font));
    CColorText colored(&dc, color);
    dc.SetBkMode(TRANSPARENT);
    // Text that wraps can't be centred vertically or kept to a single line by DrawText, so it
    // begins at the top of its rectangle.
    auto lines = alignment & DT_WORDBREAK ? 0 : DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS;
    dc.DrawText(text, &rect, alignment | DT_NOPREFIX | static_cast<UINT>(lines));
}

BOOL CFormControl::Create(CWnd& parent, UINT id, bool takesTab)
{
    // Clipping the children keeps Paint, which fills the whole area, from drawing over the edit
    // inside an entry box.
    DWORD style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | (takesTab ? WS_TABSTOP : 0);
    // The class asks for double clicks, which WindowProc handles, and for a full repaint at each
    // change of size, because the parts move with the width.
    return CWnd::Create(AfxRegisterWndClass(CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW), "", style, CRect(), &parent, id);
}

const TradeLook& CFormControl::GetLook() const
{
    return dynamic_cast<IFormSurface&>(*GetParent()).GetLook();
}

CRect CFormControl::GetArea() const
{
    CRect area;
    GetClientRect(&area);
    return area;
}

// The child counts too: in an entry box the edit has the keyboard, not the box itself.
bool CFormControl::HasFocus() const
{
    auto* focus = GetFocus();
    return focus && (focus == this || IsChild(focus));
}

void CFormControl::DrawBox(CDC& dc, const CRect& rect, COLORREF fill, COLORREF border) const
{
    theme::FillRoundRect(dc, rect, Corner, fill, fill, border);
}

// The first part that holds the point, or -1. An empty rectangle holds none, so a part that isn't
// shown can't be hit.
int CFormControl::PartAt(CPoint point) const
{
    for (int part = 0; part < CountParts(); ++part) {
        if (GetPartRect(part).PtInRect(point))
            return part;
    }
    return -1;
}

void CFormControl::SetHot(int part)
{
    if (std::exchange(m_hot, part) == part)
        return;
    // Windows tells of the mouse leaving only once for each request, so it is asked for again with
    // each new part. Without it the last part would stay lit after the mouse has gone.
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    if (part >= 0)
        TrackMouseEvent(&track);
    Invalidate();
}

void CFormControl::Paint()
{
    CPaintDC dc(this);
    // The parent tells its background by a point in its own coordinates. Filling with that first
    // lets the corners outside a rounded box look like what lies around them.
    auto place = GetArea();
    MapWindowPoints(GetParent(), &place);
    dc.FillSolidRect(GetArea(), dynamic_cast<IFormSurface&>(*GetParent()).GetBackAt(place.CenterPoint()));
    Draw(dc, GetLook());
}

void CFormControl::OnRelease(CPoint point)
{
    // A click needs the press and the release on the same part; whoever slides off before letting
    // go cancels it. The press is forgotten first, and OnClick comes last, since its handler may
    // do away with the control.
    int pressed = std::exchange(m_pressed, -1);
    if (::GetCapture() == m_hWnd)
        ReleaseCapture();
    if (pressed >= 0 && pressed == PartAt(point))
        OnClick(pressed);
}

LRESULT CFormControl::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_PAINT:
        return Paint(), 0;
    case WM_ERASEBKGND:
        // Nothing is erased beforehand, as Paint covers the whole area; erasing would only
        // flicker.
        return TRUE;
    case WM_GETDLGCODE:
        // Otherwise the dialog's keyboard handling would take the arrows to move between controls,
        // and OnKey wouldn't get them.
        return DLGC_WANTARROWS;
    case WM_MOUSEMOVE:
        return SetHot(PartAt(PointOf(lParam))), 0;
    case WM_MOUSELEAVE:
        return SetHot(-1), 0;
    case WM_LBUTTONDBLCLK:
    case WM_LBUTTONDOWN:
        // The second press of a quick pair comes as a double click. Where it doesn't count, -1
        // makes the release that follows do nothing.
        m_pressed = message == WM_LBUTTONDOWN || CountsSecondClick() ? PartAt(PointOf(lParam)) : -1;
        SetCapture();
        return 0;
    case WM_LBUTTONUP:
        return OnRelease(PointOf(lParam)), 0;
    case WM_KEYDOWN:
        // The repeat flag says that the key was down already. A key that OnKey refuses goes on to
        // the default handling.
        if (OnKey(static_cast<UINT>(wParam), HIWORD(lParam) & KF_REPEAT))
            return 0;
        break;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
    case WM_ENABLE:
        Invalidate();
        break;
    }
    return CWnd::WindowProc(message, wParam, lParam);
}

void CFormButton::Set(const CString& text, Face face, Tone tone)
{
    SetWindowText(text);
    m_face = face;
    m_tone = tone;
    Invalidate();
}

bool CFormButton::OnKey(UINT key, bool isRepeated)
{
    if (key != VK_RETURN && key != VK_SPACE)
        return false;
    // A held key is taken but clicks only once, so holding Return doesn't repeat the action.
    if (!isRepeated)
        OnClick(0);
    return true;
}

void CFormButton::OnClick(int)
{
    if (IsWindowEnabled())
        std::function { onClick }(); // a copy: the button may not outlive it
}

void CFormButton::Draw(CDC& dc, const TradeLook& look)
{
    CString text;
    GetWindowText(text);
    auto area = GetArea();
    if (m_face == Face::Link)
        return DrawFormText(
            dc, text, area, IsHot(0) || HasFocus() ? look.accent : look.dim, FormFont::Small, DT_CENTER);
    // A disabled button loses its fill and is drawn as an outline with dim text.
    bool isFilled = m_face == Face::Filled && IsWindowEnabled();
    auto fill = Blend(isFilled ? TradeLook::FillOf(m_tone) : look.back, look.text, IsHot(0) ? 10 : 0);
    DrawBox(dc, area, fill, HasFocus() ? (isFilled ? look.text : look.accent) : isFilled ? fill : look.border);
    area.DeflateRect(4, 0);
    auto color = isFilled ? ControlWhite : IsWindowEnabled() ? look.TextOf(m_tone) : look.dim;
    DrawFormText(dc, text, area, color, isFilled ? FormFont::Strong : FormFont::Normal, DT_CENTER);
}

// Gives the value of the choice, not its index, or nothing if the menu is dismissed. An empty
// `under` stands for the whole window.
std::optional<int> PickChoice(CWnd& window, const std::vector<FormChoice>& choices, int current, CRect under)
{
    CMenu menu;
    menu.CreatePopupMenu();
    UINT id = 0, currentId = 0;
    for (auto& choice : choices) {
        bool isCurrent = choice.value == current;
        // Identifiers begin at 1, because 0 means that nothing was picked: the third choice has 3
        // and is found as offered[2] below.
        menu.AppendMenu(MF_STRING | (isCurrent ? MF_CHECKED : 0u), ++id, EscapeMenuText(choice.text));
        if (isCurrent)
            currentId = id;
    }
    if (under.IsRectEmpty())
        window.GetClientRect(&under);
    window.ClientToScreen(&under);
    // Messages are handled while the menu is open, so the window may be gone when it closes; the
    // pick is dropped then.
    WindowGuard alive(&window);
    auto offered = choices; // they may change while the menu is open
    id = offered.empty() ? 0 : DropPopupMenu(menu, under, window, currentId);
    return id && alive ? std::optional(offered[id - 1].value) : std::nullopt;
}

void CChoiceBox::Set(std::vector<FormChoice> choices, int value, const CString& textWithout)
{
    // With nothing new there is no repaint, so this may be called at every update.
    if (choices == m_choices && value == m_value && textWithout == m_textWithout)
        return;
    m_choices = std::move(choices);
    m_value = value;
    m_textWithout = textWithout;
    Invalidate();
}

// -1 if the value is none of the choices; a list shows its substitute text then.
int CChoiceBox::GetIndex() const
{
    auto found = std::ranges::find(m_choices, m_value, &FormChoice::value);
    return found == m_choices.end() ? -1 : static_cast<int>(found - m_choices.begin());
}

int CChoiceBox::GetNaturalWidth() const
{
    int sum = 0, widest = MeasureFormText(m_textWithout) + 2 * Padding;
    for (auto& choice : m_choices) {
        // Measured in the bold font of the chosen one, so that the width doesn't change with the
        // choice.
        int width = MeasureFormText(choice.text, FormFont::Strong) + 2 * Padding;
        sum += width;
        widest = std::max(widest, width);
    }
    // A list needs its widest text, with the arrow in place of the right padding. Tabs are as wide
    // as their own texts, while the parts of the other face are all alike and have 4 more for the
    // gap around their fill.
    if (m_face == Face::List)
        return widest + ControlPartWidth - Padding;
    return m_face == Face::Tabs ? sum : (widest + 4) * CountParts();
}

CRect CChoiceBox::GetPartRect(int part) const
{
    auto rect = GetArea();
    // Both edges come from the same formula, so neighbours meet whatever the rounding: 100 pixels
    // in three parts give 0 to 33, 33 to 66 and 66 to 100.
    if (m_face != Face::Tabs)
        return { rect.Width() * part / CountParts(), 0, rect.Width() * (part + 1) / CountParts(), rect.bottom };
    // Rounded up, so that the tabs fit: if 200 are needed and 190 are there, each of three gives
    // up 4 and they take 188. In a wider box it is negative, and the tabs grow.
    int missing = (GetNaturalWidth() - rect.Width() + CountParts() - 1) / CountParts(); // for each
    rect.right = 0;
    for (int i = 0; i <= part; ++i) {
        rect.left = rect.right;
        rect.right += MeasureFormText(m_choices[i].text, FormFont::Strong) + 2 * Padding - missing;
    }
    return rect;
}

bool CChoiceBox::OnKey(UINT key, bool)
{
    int step = key == VK_LEFT || key == VK_UP ? -1 : key == VK_RIGHT || key == VK_DOWN || key == VK_SPACE;
    if (!step || m_choices.empty())
        return false;
    int count = static_cast<int>(m_choices.size()), index = GetIndex();
    // With none chosen, a step back takes the first and a step forward the last. Else it goes
    // round: adding the count keeps the remainder from being negative, so from the first of three
    // a step back gives (0 - 1 + 3) % 3 = 2.
    index = index < 0 ? (step < 0 ? 0 : count - 1) : (index + step + count) % count;
    // The handler may destroy the box, or move the keyboard elsewhere; only a box that still
    // exists takes it back.
    WindowGuard alive(this);
    onChoice(m_choices[index].value);
    if (alive)
        Focus(); // for the next step
    return true;
}

void CChoiceBox::OnClick(int part)
{
    // Outside a list each choice is a part of its own, so the part is its index. An empty list
    // without onEmpty does nothing, as PickChoice opens no menu then.
    if (m_face != Face::List)
        onChoice(m_choices[part].value);
    else if (m_choices.empty() && onEmpty)
        onEmpty();
    else if (auto value = PickChoice(*this, m_choices, m_value))
        onChoice(*value);
}

void CChoiceBox::DrawList(CDC& dc, const TradeLook& look)
{
    auto area = GetArea();
    DrawBox(dc, area, look.field, HasFocus() ? look.accent : IsHot(0) ? look.dim : look.border);
    CRect arrow(area.right - ControlPartWidth, 0, area.right - 2, area.bottom);
    theme::DrawArrow(dc, arrow, theme::Arrow::Down, look.dim);
    int index = GetIndex();
    auto shown = index < 0 ? FormChoice { 0, m_textWithout, Tone::Dim } : m_choices[index];
    // The accent tone is plain text here; in the other faces it marks a choice that is dim until
    // it is chosen or under the mouse.
    auto color = !IsWindowEnabled() ? look.dim : shown.tone == Tone::Accent ? look.text : look.TextOf(shown.tone);
    DrawFormText(dc, shown.text, { Padding, 0, arrow.left + 2, area.bottom }, color);
}

void CChoiceBox::Draw(CDC& dc, const TradeLook& look)
{
    if (m_face == Face::List)
        return DrawList(dc, look);
    bool isTabs = m_face == Face::Tabs;
    if (!isTabs)
        DrawBox(dc, GetArea(), look.field, HasFocus() ? look.accent : look.border);
    for (int part = 0; auto& choice : m_choices) {
        // Before the next line, which moves `part` on to the next choice.
        auto rect = GetPartRect(part);
        bool isChosen = choice.value == m_value, isHot = IsHot(part++);
        auto color = choice.tone != Tone::Accent ? look.TextOf(choice.tone) : isHot || isChosen ? look.text : look.dim;
        if (isChosen && isTabs) {
            // Tabs have no box whose border could show the focus, so the line under the chosen one
            // gets thicker instead.
            int width = MeasureFormText(choice.text, FormFont::Strong), height = HasFocus() ? 4 : 2;
            dc.FillSolidRect(rect.CenterPoint().x - width / 2, rect.bottom - height, width, height, look.accent);
        } else if (!isTabs && (isChosen || isHot)) {
            auto fill = isChosen ? TradeLook::FillOf(choice.tone) : Blend(look.field, look.text, 8);
            rect.DeflateRect(2, 2);
            DrawBox(dc, rect, fill, fill);
            color = isChosen ? ControlWhite : color;
        }
        DrawFormText(dc, choice.text, rect, color, isChosen ? FormFont::Strong : FormFont::Normal, DT_CENTER);
    }
}

BOOL CEntryBox::Create(CWnd& parent, UINT id, bool isNumber)
{
    constexpr int LongestText = 24;
    m_isNumber = isNumber;
    DWORD style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | ES_AUTOHSCROLL | (isNumber ? ES_CENTER : ES_UPPERCASE);
    // The box itself is no tab stop, the edit in it is. WS_EX_CONTROLPARENT below lets the Tab key
    // find its way inside.
    if (!CFormControl::Create(parent, id, false))
        return FALSE;
    if (isNumber)
        m_edit = std::make_unique<TakenWhole<CNumEdit>>();
    else
        m_edit = std::make_unique<TakenWhole<CEdit>>();
    if (!m_edit->Create(style, CRect(), this, 1))
        return FALSE;
    ModifyStyleEx(0, WS_EX_CONTROLPARENT);
    m_edit->SetFont(&GetFormFont(FormFont::Strong));
    m_edit->LimitText(LongestText);
    return TRUE;
}

void CEntryBox::SetText(const CString& text)
{
    // Only where the user is typing are the numbers compared, so his 12.50 isn't turned into 12.5
    // under the cursor. Without the keyboard the box takes the text as it is given.
    auto number = m_isNumber && HasFocus() ? ParseEntry(text) : std::nullopt;
    if (text == GetText() || (number && number == GetNumber())) // a number that reads the same stays as typed
        return;
    // Setting the text reports a change at once, as typing does. The flag keeps WindowProc from
    // passing it to onEdit as if the user had made it.
    m_isSetting = true;
    m_edit->SetWindowText(text);
    m_isSetting = false;
    if (HasFocus()) // the next number typed replaces this one
        m_edit->SetSel(0, -1);
    PlaceEdit();
}

CString CEntryBox::GetText() const
{
    CString text;
    m_edit->GetWindowText(text);
    return text;
}

void DrawStepMark(CDC& dc, const CRect& rect, bool isPlus, COLORREF color)
{
    auto centre = rect.CenterPoint();
    dc.FillSolidRect(centre.x - 5, centre.y - 1, 10, 2, color);
    if (isPlus)
        dc.FillSolidRect(centre.x - 1, centre.y - 5, 2, 10, color);
}

std::optional<double> ParseEntry(const CString& entry)
{
    auto text = ToPlainNumber(entry).Std();
    bool isCode = text.size() > 1 && text[0] == '0' && std::isdigit(static_cast<unsigned char>(text[1]));
    return isCode ? std::nullopt : ReadNumber(text);
}

void CEntryBox::SetNote(const CString& note)
{
    // The note takes its room from the edit, so a new one means placing that anew, which repaints
    // as well.
    if (std::exchange(m_note, note) != note)
        PlaceEdit();
}

void CEntryBox::Fix(bool isFixed)
{
    m_isFixed = isFixed;
    m_edit->SetReadOnly(isFixed);
    Invalidate();
}

void CEntryBox::Focus()
{
    m_edit->SetFocus();
    m_edit->SetSel(0, -1);
}

// Down is at the left edge, Up at the right one, unless More has that place. At a width of 200, Up
// goes from 160 to 182 and More from 182 to 200. A button without its callback has an empty
// rectangle, which PartAt, Draw and GetInner all pass over.
CRect CEntryBox::GetPartRect(int part) const
{
    auto area = GetArea();
    if (!m_hasButtons || (part == More ? !onMore : !onStep))
        return {};
    int right = part == Down ? ControlPartWidth : part == Up && onMore ? area.right - ControlPartWidth + 4 : area.right;
    return { right - ControlPartWidth + (part == More && onStep ? 4 : 0), 0, right, area.bottom };
}

CRect CEntryBox::GetInner() const
{
    constexpr int TextHeight = 18;
    auto inner = GetArea();
    // The margin above and below is between 1 and 5: a height of 22 leaves 2 on each side, and one
    // of 40 leaves 5, with a taller edit.
    inner.DeflateRect(6, std::clamp((inner.Height() - TextHeight) / 2, 1, 5));
    inner.left = std::max(inner.left, GetPartRect(Down).right);
    // More comes before Up, which is further inside, so that the innermost edge remains.
    for (int part : { More, Up })
        inner.right = GetPartRect(part).IsRectEmpty() ? inner.right : GetPartRect(part).left;
    return inner;
}

// Divides the inside between the edit and the note to its right. A code keeps the width that it
// needs and the note is cut short instead; a number yields all the room that the note asks for.
void CEntryBox::PlaceEdit()
{
    auto rect = GetInner();
    int needed = m_isNumber ? 0 : std::max(CodeWidth, MeasureFormText(GetText(), FormFont::Strong) + Padding);
    // From 6 to 194 with a note of 120, the edit would end at 194 - 124 = 70. A code that needs 80
    // moves that to 86, and the note gets the rest.
    if (!m_note.IsEmpty())
        rect.right = std::min<int>(rect.right, std::max(rect.left + needed, rect.right - MeasureFormText(m_note) - 4));
    m_edit->MoveWindow(rect);
    Invalidate();
}

bool CEntryBox::OnKey(UINT key, bool)
{
    if (!onStep || m_isFixed || (key != VK_UP && key != VK_DOWN))
        return false;
    onStep(key == VK_UP ? 1 : -1);
    return true;
}

// The arrows are sent to the edit, which has the keyboard. They are caught here on their way to
// it; what isn't taken goes on as usual. The wheel steps only in the box that has the keyboard, so
// that turning it elsewhere doesn't change a number.
BOOL CEntryBox::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_MOUSEWHEEL && onStep && !m_isFixed && HasFocus())
        return onStep(WheelSteps(message->wParam)), TRUE;
    return message->message == WM_KEYDOWN && OnKey(static_cast<UINT>(message->wParam), false);
}

void CEntryBox::OnClick(int part)
{
    // After a click on a number, what is typed is for it.
    auto* focus = dynamic_cast<CNumEdit*>(GetFocus());
    // Only from another number field of the same parent: a keyboard that is in a code, or in
    // another window, stays there.
    if (m_isNumber && focus && !HasFocus() && GetParent()->IsChild(focus))
        Focus();
    if (m_isFixed)
        return;
    if (part == More)
        std::function { onMore }();
    else
        onStep(part == Up ? 1 : -1);
}

LRESULT CEntryBox::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    // An edit that is read-only asks for its colours as a static control does, so both messages
    // are answered.
    if (message == WM_CTLCOLOREDIT || message == WM_CTLCOLORSTATIC) {
        auto& look = GetLook();
        auto back = m_isFixed ? look.back : look.field;
        auto* dc = CDC::FromHandle(reinterpret_cast<HDC>(wParam));
        dc->SetTextColor(look.text);
        dc->SetBkColor(back);
        // The edit paints with the brush after this returns, so a member holds it. It is made anew
        // each time, as the colour follows the look and Fix.
        m_fieldBrush.DeleteObject();
        m_fieldBrush.CreateSolidBrush(back);
        return reinterpret_cast<LRESULT>(m_fieldBrush.GetSafeHandle());
    }
    if (message == WM_COMMAND && lParam) {
        // The edit also reports that it gets or loses the keyboard, which the border shows and the
        // box itself isn't told.
        Invalidate();
        if (HIWORD(wParam) == EN_CHANGE && !m_isSetting && onEdit) {
            onEdit();
            // The new text may need another width, and the handler may have changed what stands
            // beside it.
            PlaceEdit();
        }
        return 0;
    }
    // The box may get its size before the edit is made.
    if (message == WM_SIZE && m_edit)
        PlaceEdit();
    // A click on the note or on the margin beside the edit is meant for the edit, too.
    if (message == WM_LBUTTONDOWN && GetInner().PtInRect(PointOf(lParam)))
        Focus();
    return CFormControl::WindowProc(message, wParam, lParam);
}

void CEntryBox::Draw(CDC& dc, const TradeLook& look)
{
    DrawBox(dc, GetArea(), m_isFixed ? look.back : look.field, HasFocus() ? look.accent : look.border);
    CRect edit;
    m_edit->GetWindowRect(&edit);
    ScreenToClient(&edit);
    // The note gets what PlaceEdit has left between the edit and the buttons, so the edit's actual
    // place is asked for and brought into the box's coordinates.
    CRect note(edit.right, 0, GetInner().right, GetArea().bottom);
    DrawFormText(dc, m_note, note, m_isNumber ? look.dim : look.text, FormFont::Normal, DT_CENTER);
    for (int part : { Down, Up, More }) {
        auto rect = GetPartRect(part);
        if (rect.IsRectEmpty())
            continue;
        auto color = m_isFixed ? look.border : IsHot(part) ? look.accent : look.dim;
        if (part == More)
            theme::DrawArrow(dc, rect, theme::Arrow::Down, color);
        else
            DrawStepMark(dc, rect, part == Up, color);
    }
}

// Each row needs a cell for every column, as they are read without a check. Cells are measured in
// bold, so a column's width doesn't depend on their tones.
void CFormTable::Set(std::vector<Column> columns, std::vector<Row> rows)
{
    m_columns = std::move(columns);
    m_rows = std::move(rows);
    m_widths.clear();
    for (std::size_t column = 0; column < m_columns.size(); ++column) {
        int widest = MeasureFormText(m_columns[column].caption, FormFont::Small);
        for (auto& row : m_rows)
            widest = std::max(widest, MeasureFormText(row[column].text, FormFont::Strong));
        m_widths.push_back(widest + 2 * Padding);
    }
    // There may be fewer rows than before. This brings the top row back into range, sets the
    // scroll bar and repaints.
    ScrollTo(m_top);
}

// Without any caption the head takes no room, and the rows begin at the top.
int CFormTable::GetHeadHeight() const
{
    return std::ranges::all_of(m_columns, &CString::IsEmpty, &Column::caption) ? 0 : RowHeight;
}

int CFormTable::GetPageRows() const
{
    // Only whole rows count, but at least one, so that scrolling still works in a window that is
    // too low.
    return std::max(1, (GetArea().Height() - GetHeadHeight()) / RowHeight);
}

CSize CFormTable::GetNaturalSize() const
{
    return { std::reduce(m_widths.begin(), m_widths.end()),
        GetHeadHeight() + static_cast<int>(m_rows.size()) * RowHeight };
}

// Every change of the top row comes through here, so it stays in range: 20 rows in pages of 8
// allow 0 to 12. The scroll bar, told the last row and the page, ends at 12 as well.
void CFormTable::ScrollTo(int top)
{
    int count = static_cast<int>(m_rows.size());
    m_top = std::clamp(top, 0, std::max(0, count - GetPageRows()));
    SCROLLINFO info { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS, .nMax = count - 1, .nPos = m_top };
    info.nPage = static_cast<UINT>(GetPageRows());
    SetScrollInfo(SB_VERT, &info);
    Invalidate();
}

void CFormTable::CentreOn(int row)
{
    m_pickedRow = row;
    // Row 10 in a page of 8 puts row 6 on top. Near either end ScrollTo holds it back, and the row
    // isn't in the middle.
    ScrollTo(row - GetPageRows() / 2);
}

// Row -1 is the head. Columns share the whole width in proportion to what they need: 60 and 40 in
// a window of 200 give 0 to 120 and 120 to 200.
CRect CFormTable::GetCellRect(int row, int column) const
{
    int total = std::max(1, GetNaturalSize().cx), width = GetArea().Width();
    int before = std::reduce(m_widths.begin(), m_widths.begin() + column);
    int top = row < 0 ? 0 : GetHeadHeight() + (row - m_top) * RowHeight;
    return { before * width / total, top, (before + m_widths[column]) * width / total, top + RowHeight };
}

void CFormTable::Draw(CDC& dc, const TradeLook& look)
{
    auto drawCell = [&](int row, int column, const Cell& cell) {
        auto rect = GetCellRect(row, column);
        if (row < 0 || cell.isMarked)
            dc.FillSolidRect(rect, row < 0 ? look.band : Blend(look.back, look.accent, 18));
        dc.FillSolidRect(rect.left, rect.bottom - 1, rect.Width(), 1, look.band);
        rect.DeflateRect(Padding - 1, 0);
        // This relies on the order of the tones: those after Dim are bold.
        auto font = row < 0 ? FormFont::Small : cell.tone > Tone::Dim ? FormFont::Strong : FormFont::Normal;
        DrawFormText(dc, cell.text, rect, look.TextOf(cell.tone), font, m_columns[column].alignment);
    };
    // One row beyond the page, since the last may be visible in part.
    int end = std::min(static_cast<int>(m_rows.size()), m_top + GetPageRows() + 1);
    for (int column = 0; auto& head : m_columns) {
        if (GetHeadHeight())
            drawCell(-1, column, { head.caption, Tone::Dim });
        for (int row = m_top; row < end; ++row)
            drawCell(row, column, m_rows[row][column]);
        ++column;
    }
}

void CFormTable::Pick(CPoint point, bool isDouble)
{
    int row = m_top + (point.y - GetHeadHeight()) / RowHeight;
    // A point in the head must be refused by its height: the division above rounds towards zero
    // and would take it for the top row.
    if (!onPick || point.y < GetHeadHeight() || row >= std::ssize(m_rows))
        return;
    // So that the arrows go on from the row that was clicked.
    SetFocus();
    for (int column = 0; column < std::ssize(m_columns); ++column) {
        if (GetCellRect(row, column).PtInRect(point))
            return onPick(m_pickedRow = row, m_pickedColumn = column, isDouble);
    }
}

bool CFormTable::OnKey(UINT key, bool)
{
    // The four arrows have consecutive codes, from left to down.
    if (key < VK_LEFT || key > VK_DOWN || m_rows.empty())
        return false;
    int step = key == VK_DOWN ? 1 : key == VK_UP ? -1 : 0;
    // Where nothing can be picked, up and down scroll; left and right are taken without effect.
    if (!onPick)
        return ScrollTo(m_top + step), true;
    // Left goes to the first column and right to the last, not by one, and the row stays.
    if (!step)
        m_pickedColumn = key == VK_LEFT ? 0 : static_cast<int>(m_columns.size()) - 1;
    m_pickedRow = std::clamp(m_pickedRow + step, 0, static_cast<int>(m_rows.size()) - 1);
    // Scrolls no further than the row needs: for row 12 in a page of 8 the top must be from 5 to
    // 12, so from 0 it moves to 5.
    ScrollTo(std::clamp(m_top, m_pickedRow - GetPageRows() + 1, m_pickedRow));
    onPick(m_pickedRow, m_pickedColumn, false);
    return true;
}

void CFormTable::OnScroll(UINT code)
{
    SCROLLINFO info;
    GetScrollInfo(SB_VERT, &info);
    int page = GetPageRows();
    // In the order of the scroll codes: a line up or down, a page up or down, and the thumb
    // released or dragged. Later codes are ignored. The thumb's place is asked for because the
    // message has only 16 bits for it.
    const int tops[] = { m_top - 1, m_top + 1, m_top - page, m_top + page, info.nTrackPos, info.nTrackPos };
    if (code < std::size(tops))
        ScrollTo(tops[code]);
}

LRESULT CFormTable::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    constexpr int WheelRows = 3;
    switch (message) {
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        // A table picks at the press, not at the release, and so bypasses the clicks of
        // CFormControl.
        return Pick(PointOf(lParam), message == WM_LBUTTONDBLCLK), 0;
    case WM_MOUSEWHEEL:
        return ScrollTo(m_top - WheelRows * WheelSteps(wParam)), TRUE;
    case WM_VSCROLL:
        return OnScroll(LOWORD(wParam)), 0;
    case WM_SIZE:
        // Another height means another page, so the top row and the scroll bar are set anew.
        return ScrollTo(m_top), 0;
    default:
        return CFormControl::WindowProc(message, wParam, lParam);
    }
}
