/*
 * Turns mouse positions and keys into points on a chart. MoveByKey works out the next point,
 * remembers it with its pixel and puts the cursor there; Locate gives that same point back while
 * the mouse rests on the pixel, because a pixel alone would yield a rounded value. LocateClick
 * adds the keys held during a click, which pull the point onto a price of its bar.
 */
#include "charts/tools/ChartPointer.h"

#include "pages/pane/ToolPaneBase.h"

namespace {

constexpr UINT HasCloses = 1, HasBars = 2; // of a pane's kind
constexpr int ShiftStep = 3, ControlStep = 20;
constexpr int KeysHeldWithClicks[] = { 'A', 'L', VK_PRIOR, 'Z', VK_NEXT, 'S', 'K', 'X' };

using Price = double LogicPoint::*;

bool IsDown(int key)
{
    // GetKeyState sets the high bit of its short while a key is down, which makes the value
    // negative.
    return GetKeyState(key) < 0;
}

// Between figures a plain letter begins a symbol.
Price GetPriceOfKey(UINT message, UINT key, bool isPlacing)
{
    bool isCharacter = message == WM_CHAR, takesLetters = isPlacing || IsDown(VK_CONTROL);
    // Clearing bit 0x20 turns 'q' (0x71) into 'Q' (0x51). Only characters need it, as WM_KEYDOWN
    // carries the capital's code for a letter.
    auto is = [&](char letter) { return takesLetters && (isCharacter ? key & ~0x20u : key) == UINT(letter); };
    if (is('Q') || key == VK_PRIOR || (isCharacter && key == ']'))
        return &LogicPoint::High;
    if (is('A') || key == VK_NEXT || (isCharacter && key == '\''))
        return &LogicPoint::Low;
    return is('W') || (isCharacter && key == '[') ? &LogicPoint::Close : nullptr;
}

std::optional<ChartPoint> SnapToPrice(const CToolPaneBase& host, ChartPoint point, UINT message, UINT key)
{
    auto price = GetPriceOfKey(message, key, host.IsToolMode());
    UINT kind = host.GetToolPaneKind();
    // Only area 0 holds prices, and the pane must have closes or bars to snap to.
    if (!price || point.area != 0 || !(kind & (HasCloses | HasBars)))
        return {};
    // A pane with closes alone has no high or low, so each of the price keys gives the close
    // there.
    point.logic.Value = kind & HasBars ? point.logic.*price : point.logic.Close;
    return point;
}

std::optional<ChartPoint> TakeStep(
    CToolPaneBase& host, const ChartPoint& from, CSize direction, ChartPointer::Step step)
{
    // Control wins over Shift if both are held: 20 steps, else 3, else 1.
    int length = IsDown(VK_CONTROL) ? ControlStep : IsDown(VK_SHIFT) ? ShiftStep : 1, rows = direction.cy * length;
    auto pixel = host.LogicToPixel(from.area, from.logic) + CSize(0, rows);
    // While a tool is in use, or on a step sideways, the point stays in its area.
    int area = rows == 0 || host.IsToolMode() ? -1 : host.HitTestArea(pixel, true);
    if (area >= 0 && area != from.area) {
        ChartPoint entered { area, from.logic };
        // The bar is kept; the value is read anew, since each area has its own scale.
        entered.logic.Value = host.YToValue(area, pixel.y);
        return entered;
    }
    auto logic = host.SnapPoint(from.area, from.logic, direction.cx * length, rows);
    if (!logic)
        return {};
    if (rows == 0 && step == ChartPointer::Step::AtTheSameValue)
        logic->Value = from.logic.Value;
    return ChartPoint { from.area, *logic };
}

}

CPoint GetPointerIn(const CWnd& window)
{
    CPoint point;
    GetCursorPos(&point);
    window.ScreenToClient(&point);
    return point;
}

void MovePointerTo(const CWnd& window, CPoint point)
{
    window.ClientToScreen(&point);
    SetCursorPos(point.x, point.y);
}

CSize GetArrowDirection(UINT key)
{
    // Each difference is 1, 0 or -1, so a key that is no arrow gives (0, 0).
    return { (key == VK_RIGHT) - (key == VK_LEFT), (key == VK_DOWN) - (key == VK_UP) };
}

std::optional<ChartPoint> ChartPointer::Locate(const CToolPaneBase& host, CPoint mouse, int area)
{
    // The last test catches a chart that was scrolled or rescaled under a resting mouse: the point
    // then lies at another pixel and is forgotten.
    if (m_steered && mouse == m_steeredPixel && host.LogicToPixel(m_steered->area, m_steered->logic) == mouse)
        return m_steered;
    m_steered.reset();
    if (area == AnyArea)
        area = host.HitTestArea(mouse);
    auto logic = host.PixelToLogic(area, mouse);
    return logic ? std::optional(ChartPoint { area, *logic }) : std::nullopt;
}

std::optional<ChartPoint> ChartPointer::LocateClick(const CToolPaneBase& host, CPoint mouse, int area)
{
    auto point = Locate(host, mouse, area);
    auto* held = std::ranges::find_if(KeysHeldWithClicks, IsDown);
    if (!point || held == std::end(KeysHeldWithClicks))
        return point;
    return SnapToPrice(host, *point, WM_KEYDOWN, static_cast<UINT>(*held));
}

std::optional<ChartPoint> ChartPointer::MoveByKey(
    CToolPaneBase& host, const ChartPoint& from, UINT message, UINT key, Step step)
{
    if (message == WM_KEYUP)
        return {};
    // Only WM_KEYDOWN carries key codes. As a character, the code of VK_RIGHT is the apostrophe,
    // which stands for the low.
    auto direction = message == WM_KEYDOWN ? GetArrowDirection(key) : CSize(0, 0);
    auto point
        = direction == CSize(0, 0) ? SnapToPrice(host, from, message, key) : TakeStep(host, from, direction, step);
    if (!point)
        return {};
    // Stored before the cursor is moved, so the mouse message that follows already finds the
    // steered point in Locate.
    m_steered = point;
    m_steeredPixel = host.LogicToPixel(point->area, point->logic);
    MovePointerTo(host, m_steeredPixel);
    return point;
}
