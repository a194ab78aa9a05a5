/*
 * Supplies the controls that the bars use and the fonts that they are drawn with. Text is measured
 * in the paint manager's regular font, both to find rows that are cut and to fit drop-down widths.
 * A width is therefore right just for the font in force when it was measured, and
 * ApplyCommandBarFonts belongs before FitDropDownWidth. The combo boxes also hand their list
 * windows to the popup filter, which needs the list box to exist first.
 */
#include "ui/BarControls.h"

#include "libs/program/Common.h"
#include "platform/ctl/behaviour.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "util/FontMgr2.h"
#include "util/Services.h"

IMPLEMENT_DYNCREATE(CQOControlButton, CXTPControlButton)
IMPLEMENT_DYNCREATE(CQOControlComboBox, CXTPControlComboBox)
IMPLEMENT_DYNCREATE(CQOControlTipComboBoxList, CXTPControlComboBoxList)
IMPLEMENT_DYNCREATE(CQOControlTipComboBox, CQOControlComboBox)
IMPLEMENT_DYNCREATE(CFullScreenButton, CXTPControlButton)
IMPLEMENT_DYNCREATE(CXTPControlCustomMsgDelayButton, CXTPControlCustom)

namespace {

int MeasureInListFont(CXTPPaintManager& look, const CString& text)
{
    // A screen DC serves here, so a text can be measured before its control has a window.
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, look.GetRegularFont());
    return dc.GetTextExtent(text).cx;
}

bool CreateBarFont(CFont* font, int extraPoints)
{
    constexpr int BarRange = 8, UsualPoints = 9, PixelsPerInch = 96, PointsPerInch = 72;
    if (!font)
        return false;
    auto* fonts = Services().GetFontMgr();
    LOGFONT description {};
    // Without the font manager the base is 9 points, and the zeroed description names no face.
    int points = (fonts ? fonts->GetRangeSize(BarRange) : UsualPoints) + extraPoints;
    // A negative height sets the size of the characters without the inner leading. 9 points give
    // -9 * 96 / 72 = -12. Multiplying first matters, as 96 / 72 alone would be cut to 1.
    description.lfHeight = -points * PixelsPerInch / PointsPerInch;
    if (fonts)
        CopyToBuffer(fonts->GetTextFace(), description.lfFaceName, sizeof description.lfFaceName);
    return font->CreateFontIndirect(description);
}

void DrawWindowOutline(CDC& dc, CRect rect, COLORREF color)
{
    dc.Draw3dRect(rect, color, color);
    // A second line right below the top edge makes that edge two pixels thick, like a title bar.
    dc.FillSolidRect(rect.left, rect.top + 1, rect.Width(), 1, color);
}

}

void CQOControlButton::OnCalcDynamicSize(DWORD mode)
{
    // Changes the vertical bit alone, so reasons to hide the button that others have set survive a
    // change of layout.
    SetHideFlags(mode & xtpLayoutVertical ? GetHideFlags() | xtpHideVertical : GetHideFlags() & ~xtpHideVertical);
}

void CQOControlComboBox::OnAdded()
{
    CXTPControlComboBox::OnAdded();
    if (GetList()->EnsureListBox())
        qoSetFilterPopupHwnd({ GetList()->GetSafeHwnd() }, 0);
}

BEGIN_MESSAGE_MAP(CQOControlTipComboBoxList, CXTPControlComboBoxList)
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
END_MESSAGE_MAP()

void CQOControlTipComboBoxList::OnMouseMove(UINT flags, CPoint point)
{
    constexpr int TextMargin = 3;
    // The base handler runs first, so the selection read below is the one it leaves behind.
    CXTPControlComboBoxList::OnMouseMove(flags, point);
    auto* box = GetComboBox();
    CRect row;
    // With no selection the row stays empty and contains no point, so the text stays empty too and
    // the tip is hidden.
    if (box && box->GetCurSel() >= 0)
        SendMessage(
            LB_GETITEMRECT, static_cast<WPARAM>(box->GetCurSel()), reinterpret_cast<LPARAM>(static_cast<RECT*>(row)));
    auto text = row.PtInRect(point) ? box->GetText(box->GetCurSel()) : CString();
    // In a row 100 pixels wide, a text of 97 counts as whole and one of 98 as cut.
    if (text.IsEmpty() || MeasureInListFont(*GetPaintManager(), text) <= row.Width() - TextMargin) {
        HideTip();
        return;
    }
    // Below the row: under the mouse the tip would take the click.
    CPoint place(row.left, row.bottom);
    ClientToScreen(&place);
    ShowTip(text, place);
}

void CQOControlTipComboBoxList::SetTrackingMode(BOOL on)
{
    // The tip is a window of its own, so it is taken down before the base class ends the tracking.
    if (!on)
        HideTip();
    CXTPControlComboBoxList::SetTrackingMode(on);
}

void CQOControlTipComboBoxList::ShowTip(const CString& text, CPoint screen)
{
    if (!m_tip.GetSafeHwnd() && !m_tip.Create(this, TTS_ALWAYSTIP | TTS_NOPREFIX))
        return;
    TOOLINFO tool {
        .uFlags = TTF_TRACK | TTF_ABSOLUTE, .hwnd = m_hWnd, .lpszText = const_cast<char*>(text.GetString())
    };
    m_tip.SendMessage(TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
    m_tip.SendMessage(TTM_TRACKPOSITION, 0, MAKELPARAM(screen.x, screen.y));
    m_tip.SendMessage(TTM_TRACKACTIVATE, TRUE, reinterpret_cast<LPARAM>(&tool));
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&track);
}

void CQOControlTipComboBoxList::HideTip()
{
    // Until a tip has been needed there is no window to pop, and the call does nothing.
    if (m_tip.GetSafeHwnd())
        m_tip.Pop();
}

CSize CFullScreenButton::GetSize(CDC*)
{
    return { 16, 15 };
}

void CFullScreenButton::Draw(CDC* dc)
{
    constexpr int Glyph = 8;
    GetPaintManager()->DrawControlEntry(dc, this);
    // Read after the entry is painted, so the glyph takes the text color that the painting left in
    // the DC.
    auto color = dc->GetTextColor();
    CRect glyph(GetRect().CenterPoint() - CSize(Glyph / 2, Glyph / 2), CSize(Glyph, Glyph));
    if (GetID() == Minimize) {
        dc->FillSolidRect(glyph.left, glyph.bottom - 2, Glyph, 2, color);
    } else if (GetID() == Restore) {
        // The rear window shows just its top and right edges, as the front one covers the rest.
        // With the glyph's left at 0, the top line fills x 2 to 8 and meets the right edge at x 8.
        dc->FillSolidRect(glyph.left + 2, glyph.top - 1, Glyph - 1, 1, color);
        dc->FillSolidRect(glyph.right, glyph.top - 1, 1, Glyph - 2, color);
        DrawWindowOutline(*dc, { glyph.left, glyph.top + 1, glyph.right - 1, glyph.bottom }, color);
    } else {
        // Any other ID gets the cross. Both diagonals grow together from the left, two pixels wide
        // in each row, so the last step fills columns 7 and 8.
        for (int step = 0; step < Glyph; ++step) {
            dc->FillSolidRect(glyph.left + step, glyph.top + step, 2, 1, color);
            dc->FillSolidRect(glyph.left + step, glyph.bottom - 1 - step, 2, 1, color);
        }
    }
}

void CXTPControlCustomMsgDelayButton::OnClick(BOOL, CPoint)
{
    // SendMessage returns after the hosted window has handled the click, so that window may act
    // before the bar goes on.
    if (auto window = GetHostedWindow())
        ::SendMessage(window, WM_LBUTTONDOWN);
}

BOOL CXTPControlCustomMsgDelayButton::OnSetSelected(int selected)
{
    auto window = GetHostedWindow();
    if (window)
        ::SendMessage(window, selected ? WM_MOUSEHOVER : WM_MOUSELEAVE);
    // Without a hosted window the control refuses the selection, and deselecting gives FALSE as
    // well.
    return window && selected;
}

void FitDropDownWidth(CXTPControlComboBox* box, int minimum, bool setsControlWidth)
{
    constexpr int Room = 10;
    int width = minimum;
    for (int i = 0; i < box->GetCount(); ++i)
        width = std::max(width, MeasureInListFont(*box->GetPaintManager(), box->GetText(i)));
    // The minimum applies to the text alone, before the extras. A longest text of 80 and a thumb
    // of 17 give a list of 107, and a label of 40 makes the control 147 wide.
    width += Room + box->GetThumbWidth();
    box->SetDropDownWidth(width);
    if (setsControlWidth)
        box->SetWidth(width + box->GetLabelWidth());
}

void SetFixedRowList(CXTPControlComboBox* box, int rows)
{
    constexpr int Fewest = 13, Most = 16;
    if (rows < Fewest || rows > Most)
        return;
    box->SetDropDownItemCount(rows);
    // A plain CXTPControlComboBox is accepted too, and it lacks the step that CQOControlComboBox
    // takes in OnAdded.
    if (box->GetList()->EnsureListBox())
        qoSetFilterPopupHwnd({ box->GetList()->GetSafeHwnd() }, 0);
}

bool CreateCommandBarRegularFont(CFont* font)
{
    return CreateBarFont(font, 0);
}

bool CreateCommandBarIconFont(CFont* font)
{
    // From the usual 9 points this makes 11, a height of -11 * 96 / 72 = -14 after the fraction is
    // cut.
    constexpr int LargerByPoints = 2;
    return CreateBarFont(font, LargerByPoints);
}

void ApplyCommandBarFonts()
{
    auto* look = XTPPaintManager();
    LOGFONT regular;
    // If the regular font can't be made or read back, SetFont is skipped, but the icon font is
    // still tried.
    if (CreateCommandBarRegularFont(look->GetRegularFont()) && look->GetRegularFont()->GetLogFont(&regular))
        look->SetFont(regular); // the bold one follows
    CreateCommandBarIconFont(look->GetIconFont());
}
