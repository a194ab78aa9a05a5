/*
 * Draws one line with a symbol's title and its last trade, and lets the title be clicked. The key
 * and the font belong to the parent and are read afresh at each painting, so the parent must
 * invalidate this window after it changes either. GetTitleRect ties drawing and mouse together:
 * the same rectangle places the title, marks the hot area and decides whether a click counts.
 * PrintTo serves both the screen and the parent's printing.
 */
#include "web/profile/BaseAttrWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "pages/pane/PaneCommands.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "util/ColorSet.h"
#include "util/FontSize.h"
#include "util/NumberTexts.h"
#include "util/Values.h"

namespace {

using enum market::Field;

constexpr int Margin = 3, Gap = 10;
constexpr UINT FirstLabelText = 42061;
constexpr int ColorUpperLimitBack = 31, ColorLowerLimitBack = 33;
// The order matters: the label of each field is the next string after FirstLabelText, so the price
// has 42061 and the volume 42065.
constexpr int LabelledFields[] = { FieldPrice, FieldChange, FieldChangeRatio, FieldLastVolume, FieldVolume };

struct Cell {
    CString text;
    COLORREF color, background;
};

Cell ReadCell(const CColorSet& colors, CStockKey& key, int field)
{
    Cell cell { {}, colors.GetColor(ColorPlain), colors.GetColor(ColorPaneBack) };
    int value = key.GetFieldString(field, cell.text);
    // INT_MIN stands for no value; the cell then keeps the plain colours, and no mark or unit is
    // added to its text.
    if (value == INT_MIN)
        return cell;
    if (field == FieldPrice) {
        cell.text += GetPriceAgeMark(key);
        // The price is coloured by its own value, and at a limit its background changes too. The
        // lower limit is tested first, so it wins if both limits are equal.
        cell.color = GetPriceColor(&colors, &key, value, field);
        if (value == key.GetField(FieldDownLimit))
            cell.background = colors.GetColor(ColorLowerLimitBack);
        else if (value == key.GetField(FieldUpLimit))
            cell.background = colors.GetColor(ColorUpperLimitBack);
    } else if (field == FieldChange || field == FieldChangeRatio)
        cell.color = GetChangeColor(&key, &colors);
    else if (field != FieldTime) {
        FormatFieldVolumeText(&key, cell.text, value, field);
        CString unit;
        // A text that ends in a digit gets a unit behind it; one that already ends in a word is
        // left alone.
        if (std::isdigit(static_cast<unsigned char>(cell.text.Std().back()))) // an amount brings its own word
            GetVolumeUnitText(&key, value, unit);
        cell.text += unit;
    }
    return cell;
}

}

BEGIN_MESSAGE_MAP(CBaseAttrWnd, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_MOUSEMOVE()
ON_MESSAGE(WM_MOUSELEAVE, OnMouseLeave)
ON_WM_LBUTTONDOWN()
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

CString CBaseAttrWnd::GetSymbol() const
{
    CString symbol;
    if (m_key)
        m_key->GetID(symbol);
    return symbol;
}

int CBaseAttrWnd::GetHeight() const
{
    // Zero without a font, so the parent gives the line no room.
    return m_font.GetFontRef() ? m_font.GetFontRef()->GetHeight() + 2 * Margin : 0;
}

CRect CBaseAttrWnd::GetTitleRect() const
{
    auto* font = m_font.GetFontRef();
    // The empty rectangle tells PrintTo to draw nothing more, and no point lies in it, so clicks
    // and menus need no test of their own for a null key.
    if (!m_key || !font)
        return {};
    CClientDC dc(nullptr);
    int width = font->CalcTextSize(&dc, FormatSymbolTitle(GetSymbol(), {}, TRUE)).cx;
    return { Margin, Margin, Margin + width, Margin + font->GetHeight() };
}

void CBaseAttrWnd::OnPaint()
{
    CPaintDC dc(this);
    PrintTo(dc);
}

void CBaseAttrWnd::PrintTo(CDC& dc)
{
    auto* colors = GetColorSetOf(this);
    if (!colors)
        return;
    CRect client;
    GetClientRect(client);
    auto back = colors->GetColor(ColorPaneBack);
    dc.FillSolidRect(client, back);
    auto place = GetTitleRect();
    if (place.IsRectEmpty())
        return;
    CContextObjHandler font(&dc, m_font.GetFontRef()->GetFont());
    // Each cell is as wide as its text and moves the place on for the next. A title 80 wide covers
    // 3 to 83, and with a gap of 3 the time starts at 86.
    auto draw = [&](const Cell& cell, int gapBehind) {
        place.right = place.left + dc.GetTextExtent(cell.text).cx;
        dc.FillSolidRect(place, cell.background);
        dc.SetTextColor(cell.color);
        dc.DrawText(cell.text, place, DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
        place.left = place.right + gapBehind;
    };
    auto titleColor = GetSymbolColor(GetSymbol(), colors);
    draw({ FormatSymbolTitle(GetSymbol(), {}, TRUE), titleColor, back }, Margin);
    // Only the left edge has moved on by now; the right one is still the title's, so the underline
    // gets exactly the title's width.
    if (m_isHot)
        dc.FillSolidRect(Margin, place.bottom - 1, place.right - Margin, 1, titleColor);
    draw(ReadCell(*colors, *m_key, FieldTime), Gap);
    for (UINT label = FirstLabelText; int field : LabelledFields) {
        draw({ GetString(label++), colors->GetColor(ColorPlain), back }, Gap);
        draw(ReadCell(*colors, *m_key, field), Gap);
    }
}

void CBaseAttrWnd::SetHot(bool isHot)
{
    // Only a real change repaints, and only the title, as mouse moves come in quick succession.
    if (std::exchange(m_isHot, isHot) != isHot)
        InvalidateRect(GetTitleRect());
}

void CBaseAttrWnd::OnMouseMove(UINT, CPoint point)
{
    TRACKMOUSEEVENT leaving { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&leaving);
    SetHot(GetTitleRect().PtInRect(point));
}

LRESULT CBaseAttrWnd::OnMouseLeave(WPARAM, LPARAM)
{
    SetHot(false);
    return 1;
}

void CBaseAttrWnd::OnLButtonDown(UINT, CPoint point)
{
    if (auto* frame = GetMainFrameOf(this); frame && GetTitleRect().PtInRect(point))
        frame->SetSymbolBoxText(GetSymbol(), false);
}

void CBaseAttrWnd::OnContextMenu(CWnd*, CPoint point)
{
    auto title = GetTitleRect();
    // The point comes in screen coordinates, so the title is converted to match. The menu then
    // opens at its lower left corner, wherever the click was.
    ClientToScreen(title);
    auto* frame = GetMainFrameOf(this);
    auto menu = frame && title.PtInRect(point) ? frame->GetSymbolMenu(m_key.get()) : nullptr;
    if (!menu)
        return;
    // The menu's commands go to the frame's window and not to this one, so the frame must know the
    // symbol before the menu opens.
    frame->SetMenuSymbol(GetSymbol());
    menu->AppendMenu(MF_STRING, CmdAddToList, GetString(texts::AddToList));
    CXTPCommandBars::TrackPopupMenu(menu.get(), TPM_RIGHTBUTTON, title.left, title.bottom, frame->GetWnd());
}
