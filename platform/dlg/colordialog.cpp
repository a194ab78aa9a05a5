/*
 * Lets the user choose a color from a palette, a hue and saturation field, a brightness strip or
 * three number fields. State holds the choice twice, as a COLORREF and as a Shade, and each way of
 * picking updates both and calls Show to refresh the rest. DoModal builds the dialog template;
 * OnInitDialog then creates the four ColorPicker windows, and Connect gives them their draw and
 * pick functions. Typed numbers arrive through OnCommand, which ignores changes made by Show
 * itself.
 */
#include "platform/ctl/button.h"
#include "platform/ctl/edit.h"
#include "platform/dlg/common.h"
#include "platform/res/texts.h"
#include "platform/win/adapt.h"

#include <cmath>

IMPLEMENT_DYNAMIC(CColorDialog, CDialog)

namespace {

constexpr int PaletteId = 720;
constexpr int FieldId = 710;
constexpr int BrightnessId = 702;
constexpr int PreviewId = 709;
constexpr int FirstPartId = 706; // red, green, blue
constexpr DWORD Shown = WS_CHILD | WS_VISIBLE;

struct Shade {
    double hue = 0; // 0..1 each
    double saturation = 0;
    double value = 0;

    static Shade From(COLORREF color)
    {
        double r = GetRValue(color) / 255.0, g = GetGValue(color) / 255.0, b = GetBValue(color) / 255.0;
        double most = std::max({ r, g, b }), spread = most - std::min({ r, g, b });
        // Black has no largest part to divide by, so its saturation is set to 0.
        Shade shade { 0, most > 0 ? spread / most : 0, most };
        if (spread > 0) {
            // The largest part chooses a third of the color circle, counted in sixths: pure blue
            // gives 4 + 0, so hue 4/6. Grays have no spread and keep hue 0.
            double turn = most == r ? (g - b) / spread : most == g ? 2 + (b - r) / spread : 4 + (r - g) / spread;
            // Adding a full turn brings negatives into range: magenta has turn -1, which becomes
            // 5/6.
            shade.hue = std::fmod(turn / 6 + 1, 1);
        }
        return shade;
    }

    COLORREF ToColor() const
    {
        // Each part is the same curve, shifted by its offset: full where the clamp gives 0,
        // lowered by the saturation where it gives 1. For hue 0 at full saturation and value, k is
        // 5, 3 and 1, the clamp gives 0, 1 and 1, and the result is 255, 0, 0.
        auto part = [this](double offset) {
            double k = std::fmod(offset + hue * 6, 6);
            return static_cast<int>(
                std::lround(255 * (value - value * saturation * std::clamp(std::min(k, 4 - k), 0.0, 1.0))));
        };
        return RGB(part(5), part(3), part(1));
    }
};

std::vector<COLORREF> MakePalette()
{
    // Five rows of eight hues and one of grays from black to white, 48 in all. The eight must
    // match the columns in PaletteCell.
    std::vector<COLORREF> colors;
    for (auto [saturation, value] :
        { std::pair(0.3, 1.0), std::pair(0.65, 1.0), std::pair(1.0, 1.0), std::pair(1.0, 0.7), std::pair(1.0, 0.42) }) {
        for (int i = 0; i < 8; ++i)
            colors.push_back(Shade { i / 8.0, saturation, value }.ToColor());
    }
    for (int i = 0; i < 8; ++i)
        colors.push_back(RGB(i * 255 / 7, i * 255 / 7, i * 255 / 7));
    return colors;
}

}

// A part that the user picks a color in; it tells the dialog.
class ColorPicker : public CWnd {
public:
    // Must be set before the window first paints, since calling an empty std::function throws.
    std::function<void(CDC&, const CRect&)> draw;
    // May stay empty, as for the preview, which then ignores the mouse.
    std::function<void(CPoint)> pick;

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        switch (message) {
        case WM_ERASEBKGND:
            // The draw functions cover the whole area, so erasing first would only flicker.
            return TRUE;
        case WM_PAINT: {
            CPaintDC dc(this);
            CRect rect;
            GetClientRect(&rect);
            draw(dc, rect);
            return 0;
        }
        case WM_LBUTTONDOWN:
            // With the capture a drag goes on outside the window, so pick may get points beyond
            // its edges.
            SetCapture();
            [[fallthrough]];
        case WM_MOUSEMOVE:
            if (pick && GetCapture() == this)
                pick(CPoint(lParam));
            return 0;
        case WM_LBUTTONUP:
            ::ReleaseCapture();
            return 0;
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

struct CColorDialog::State {
    COLORREF color = 0;
    // Kept beside color because a gray or black COLORREF no longer tells the hue, or for black the
    // saturation, that the markers show.
    Shade shade;
    bool isShowing = false;
    DialogTemplate dialog;
    std::vector<COLORREF> palette = MakePalette();
    ColorPicker paletteBox;
    ColorPicker field;
    ColorPicker brightness;
    ColorPicker preview;

    void Show(CDialog& window, bool withParts = true)
    {
        // SetDlgItemInt sends EN_CHANGE before it returns; the flag keeps OnCommand from taking
        // half-written parts as input.
        isShowing = true;
        const int parts[] = { GetRValue(color), GetGValue(color), GetBValue(color) };
        for (int i = 0; withParts && i < 3; ++i)
            window.SetDlgItemInt(FirstPartId + i, static_cast<UINT>(parts[i]));
        isShowing = false;
        for (auto* box : { &paletteBox, &field, &brightness, &preview })
            box->Invalidate(FALSE);
    }

    // Keeps the shade as picked instead of deriving it from the rounded color, so dragging the
    // brightness down to black and up again restores the hue.
    void Take(CDialog& window, const Shade& next)
    {
        shade = next;
        color = shade.ToColor();
        Show(window);
    }

    // Index 10 is column 2 in row 1, at 48, 22. Steps of 24 by 22 around cells of 20 by 18 leave
    // gaps of 4, where a click picks nothing.
    CRect PaletteCell(int index) const { return { CPoint(index % 8 * 24, index / 8 * 22), CSize(20, 18) }; }
    void Connect(CDialog& window);
};

CColorDialog::CColorDialog(COLORREF color, DWORD, CWnd* parent)
    : CDialog(0, parent)
    , m_state(std::make_unique<State>())
{
    m_state->color = color;
    m_state->shade = Shade::From(color);
}

CColorDialog::~CColorDialog() = default;

// Gives the latest pick even after Cancel, so callers go by the result of DoModal first.
COLORREF CColorDialog::GetColor() const
{
    return m_state->color;
}

INT_PTR CColorDialog::DoModal()
{
    auto& dialog = m_state->dialog;
    // Starts afresh, or a second DoModal would add all the controls again.
    dialog = {};
    dialog.title = dialog_text::Color;
    dialog.rect = { 0, 0, 290, 144 };
    dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
    auto add = [&](int id, std::string_view name, std::string_view text, TemplateRect rect, DWORD style) {
        dialog.controls.push_back({ id, name, text, rect, style | Shown });
    };
    add(-1, "STATIC", dialog_text::BasicColors, { 7, 7, 60, 10 }, 0);
    constexpr DialogText names[] = { dialog_text::Red, dialog_text::Green, dialog_text::Blue };
    for (int i = 0; i < 3; ++i) {
        add(-1, "STATIC", names[i], { 220, 82 + i * 17, 28, 10 }, 0);
        add(FirstPartId + i, "EDIT", "", { 248, 80 + i * 17, 35, 14 }, WS_TABSTOP | WS_BORDER | ES_NUMBER);
    }
    add(IDOK, "BUTTON", dialog_text::Ok, { 7, 123, 50, 14 }, WS_TABSTOP | BS_DEFPUSHBUTTON);
    add(IDCANCEL, "BUTTON", dialog_text::Cancel, { 61, 123, 50, 14 }, WS_TABSTOP);
    // The template lies in m_state, so it outlasts this call and the modal loop that uses it.
    InitModalIndirect(&dialog, m_pParentWnd);
    return CDialog::DoModal();
}

BOOL CColorDialog::OnInitDialog()
{
    auto& state = *m_state;
    auto make = [&](ColorPicker& box, int id, const CRect& rect) {
        box.Create(nullptr, "", Shown, rect, this, static_cast<UINT>(id));
    };
    make(state.paletteBox, PaletteId, { 10, 30, 202, 162 });
    make(state.field, FieldId, { 222, 12, 402, 102 });
    make(state.brightness, BrightnessId, { 410, 12, 424, 102 });
    make(state.preview, PreviewId, { 222, 112, 314, 192 });
    state.Connect(*this);
    for (int i = 0; i < 3; ++i)
        static_cast<CEdit*>(GetDlgItem(FirstPartId + i))->LimitText(3);
    // Comes last, since it fills the number fields and invalidates the pickers created above.
    state.Show(*this);
    return TRUE;
}

void CColorDialog::State::Connect(CDialog& window)
{
    paletteBox.draw = [this](CDC& dc, const CRect& rect) {
        dc.FillSolidRect(rect, theme::Adapt(theme::Face));
        for (int i = 0; i < std::ssize(palette); ++i) {
            auto cell = PaletteCell(i);
            auto own = palette[i];
            theme::FillRoundRect(dc, cell, 2, own, own, own == color ? theme::Text : theme::Border);
        }
    };
    paletteBox.pick = [this, &window](CPoint point) {
        for (int i = 0; i < std::ssize(palette); ++i) {
            // Cells don't overlap, so at most one matches although the loop runs on.
            if (!PaletteCell(i).PtInRect(point))
                continue;
            color = palette[i];
            shade = Shade::From(color);
            Show(window);
        }
    };
    field.draw = [this](CDC& dc, const CRect& rect) {
        // Hue runs from left to right, and saturation falls from top to bottom. A value of at
        // least 0.35 keeps the field's colors visible when the chosen color is dark.
        Surface picture(rect.Width(), rect.Height());
        for (int y = 0; y < rect.Height(); ++y) {
            for (int x = 0; x < rect.Width(); ++x)
                picture.Row(y)[x] = ToPixel(Shade { static_cast<double>(x) / rect.Width(),
                    1 - static_cast<double>(y) / rect.Height(), std::max(shade.value, 0.35) }
                        .ToColor());
        }
        dc.DrawSurface(0, 0, picture);
        CPoint at(static_cast<int>(shade.hue * rect.Width()), static_cast<int>((1 - shade.saturation) * rect.Height()));
        // A frame in the field color around one in the text color, so the marker stands out on
        // both light and dark shades.
        dc.Draw3dRect(CRect(at.x - 4, at.y - 4, at.x + 4, at.y + 4), theme::Field, theme::Field);
        dc.Draw3dRect(CRect(at.x - 3, at.y - 3, at.x + 3, at.y + 3), theme::Text, theme::Text);
        dc.Draw3dRect(rect, theme::Border, theme::Border);
    };
    field.pick = [this, &window](CPoint point) {
        CRect rect;
        field.GetClientRect(&rect);
        // Points outside are clamped to the edge. Hue stops short of 1, which would be the same
        // red as 0, and value is at least 0.05, so a pick made from black doesn't stay black.
        Take(window,
            { std::clamp(static_cast<double>(point.x) / rect.Width(), 0.0, 0.9999),
                std::clamp(1 - static_cast<double>(point.y) / rect.Height(), 0.0, 1.0), std::max(shade.value, 0.05) });
    };
    brightness.draw = [this](CDC& dc, const CRect& rect) {
        for (int y = 0; y < rect.Height(); ++y)
            dc.FillSolidRect(0, y, rect.Width(), 1,
                Shade { shade.hue, shade.saturation, 1 - static_cast<double>(y) / rect.Height() }.ToColor());
        // Value 1 lies at the top row and 0 at the last, height - 1.
        int at = static_cast<int>((1 - shade.value) * (rect.Height() - 1));
        dc.FillSolidRect(0, at - 1, rect.Width(), 3, theme::Field);
        dc.FillSolidRect(0, at, rect.Width(), 1, theme::Text);
        dc.Draw3dRect(rect, theme::Border, theme::Border);
    };
    brightness.pick = [this, &window](CPoint point) {
        CRect rect;
        brightness.GetClientRect(&rect);
        Take(window,
            { shade.hue, shade.saturation, std::clamp(1 - static_cast<double>(point.y) / rect.Height(), 0.0, 1.0) });
    };
    preview.draw = [this](CDC& dc, const CRect& rect) {
        dc.FillSolidRect(rect, theme::Adapt(theme::Face));
        theme::FillRoundRect(dc, rect, 3, color, color, theme::Border);
    };
}

BOOL CColorDialog::OnCommand(WPARAM wParam, LPARAM lParam)
{
    auto& state = *m_state;
    int id = LOWORD(wParam);
    if (id >= FirstPartId && id < FirstPartId + 3 && HIWORD(wParam) == EN_CHANGE && !state.isShowing) {
        int parts[3];
        for (int i = 0; i < 3; ++i)
            parts[i] = std::min(255, static_cast<int>(GetDlgItemInt(FirstPartId + i)));
        state.color = RGB(parts[0], parts[1], parts[2]);
        state.shade = Shade::From(state.color);
        // Leaves the number fields alone, as rewriting them would disturb the one being typed in.
        state.Show(*this, false);
        return TRUE;
    }
    return CDialog::OnCommand(wParam, lParam);
}
