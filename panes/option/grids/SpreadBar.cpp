/*
 * Lets the user choose the kind of spread and the distance of its strikes, and keeps both in the
 * pane's option data. ShowSettings brings the stored choice to the controls; OnKind and OnGap take
 * it back, mark the pane as changed and have the spreads rebuilt. ApplyLooks measures the texts,
 * and OnSize places the controls by those widths, so the looks have to be applied before the bar
 * is given its size.
 */
#include "panes/option/grids/SpreadBar.h"

#include "libs/controls/FontRef.h"
#include "panes/option/grids/Spreads.h"
#include "panes/option/OptionModeData.h"
#include "ui/grid/GridColors.h"

BEGIN_MESSAGE_MAP(CSpreadBar, CWnd)
ON_WM_SIZE()
ON_WM_ERASEBKGND()
ON_WM_CTLCOLOR()
ON_COMMAND_RANGE(CmdSpreadCall, CmdSpreadBear, OnKind)
ON_CONTROL(CBN_SELCHANGE, StrikeGapComboId, OnGap)
END_MESSAGE_MAP()

namespace {

constexpr UINT ButtonTexts[] = { 43401, 43402, 43409, 43410 }; // from CmdSpreadCall on
constexpr UINT GapText = 43455;
// Sets the entries of the box, the limit for a stored gap and the height of the opened list.
constexpr int MostStrikes = 5;
constexpr int GapBoxWidth = 50, Space = 8, RadioMark = 20;

}

BOOL CSpreadBar::Create()
{
    constexpr DWORD Shown = WS_CHILD | WS_VISIBLE;
    if (!CWnd::Create(nullptr, "", Shown | WS_CLIPCHILDREN, CRect(), &m_pane.GetWnd(), SpreadBarId))
        return FALSE;
    // The ids run on from CmdSpreadCall in the order of ButtonTexts. WS_GROUP on buttons 0 and 2
    // makes two radio pairs, so that choosing a bull or bear does not clear call or put.
    for (UINT i = 0; i < m_buttons.size(); ++i) {
        if (!m_buttons[i].Create(GetString(ButtonTexts[i]), Shown | BS_AUTORADIOBUTTON | (i % 2 == 0 ? WS_GROUP : 0),
                CRect(), this, CmdSpreadCall + i))
            return FALSE;
    }
    // WS_GROUP on the label ends the second radio pair.
    if (!m_gapLabel.Create(GetString(GapText), Shown | SS_CENTERIMAGE | WS_GROUP, CRect(), this)
        || !m_gapBox.Create(Shown | WS_VSCROLL | CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_HASSTRINGS, CRect(), this,
            StrikeGapComboId))
        return FALSE;
    // Entry 0 stands for a gap of 1, entry 4 for 5; GetGap and ShowSettings count on this shift by
    // one.
    for (int gap = 1; gap <= MostStrikes; ++gap)
        m_gapBox.AddString(CString(FormatText("%d", gap)));
    ApplyLooks();
    ShowSettings();
    return TRUE;
}

void CSpreadBar::ApplyLooks()
{
    constexpr int RowMargins = 2;
    auto* font = m_pane.GetOptionData()->GetLargerFontRef(FontText);
    if (auto* colors = m_pane.GetColors()) {
        // A brush object holds one handle, so the old one has to go before another is created.
        m_backBrush.DeleteObject();
        m_backBrush.CreateSolidBrush(colors->GetColor(ColorPaneBack));
        m_gapBox.SetComboBackClr(colors->GetColor(ColorHeader));
        m_gapBox.SetComboForeClr(colors->GetColor(ColorHeaderText));
        m_gapBox.SetComboBorderClr(colors->GetColor(ColorHeaderLight));
    }
    // Without a font the colors above are still taken, and the widths stay as they were.
    if (!font)
        return;
    // Adds up what OnSize lays out: a space after each button, then label and box. The two must
    // change together.
    m_width = 0;
    for (std::size_t i = 0; i < m_buttons.size(); ++i) {
        m_buttons[i].SetFont(font->GetFont());
        m_buttonWidths[i] = RadioMark + font->CalcTextSizeCached(nullptr, GetString(ButtonTexts[i])).cx;
        m_width += m_buttonWidths[i] + Space;
    }
    m_gapLabel.SetFont(font->GetFont());
    m_labelWidth = font->CalcTextSizeCached(nullptr, GetString(GapText)).cx + Space / 2;
    m_width += m_labelWidth + GapBoxWidth;
    m_gapBox.SetFont(font->GetFont());
    // Item -1 is the closed field of the box, item 0 stands for the rows of its list.
    for (auto item : { -1, 0 })
        m_gapBox.SetItemHeight(item, static_cast<UINT>(font->GetHeight() + RowMargins));
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

void CSpreadBar::OnSize(UINT, int, int height)
{
    int left = 0;
    auto place = [&](CWnd& control, int width, int controlHeight) {
        control.MoveWindow(left, 0, width, controlHeight);
        left += width;
    };
    for (std::size_t i = 0; i < m_buttons.size(); ++i) {
        place(m_buttons[i], m_buttonWidths[i], height);
        left += Space;
    }
    place(m_gapLabel, m_labelWidth, height);
    // The height of a drop-down box includes its opened list: at a bar height of 20 it gets 140,
    // enough for five entries, the field and one row to spare.
    place(m_gapBox, GapBoxWidth, (MostStrikes + 2) * height);
}

BOOL CSpreadBar::OnEraseBkgnd(CDC* dc)
{
    CRect client;
    GetClientRect(client);
    if (auto* colors = m_pane.GetColors())
        dc->FillSolidRect(client, colors->GetColor(ColorPaneBack));
    return TRUE;
}

HBRUSH CSpreadBar::OnCtlColor(CDC* dc, CWnd*, UINT)
{
    dc->SetBkMode(TRANSPARENT);
    if (auto* colors = m_pane.GetColors())
        dc->SetTextColor(colors->GetColor(ColorPlain));
    // The control is painted with this brush after the call has returned, so it is a member and
    // not a local.
    return m_backBrush;
}

// ---- The choice

void CSpreadBar::ShowSettings()
{
    auto& settings = *m_pane.GetOptionData();
    auto isCall = IsCallSpread(settings.SpreadQuoteType), isBull = IsBullSpread(settings.SpreadQuoteType);
    CheckRadioButton(CmdSpreadCall, CmdSpreadPut, isCall ? CmdSpreadCall : CmdSpreadPut);
    CheckRadioButton(CmdSpreadBull, CmdSpreadBear, isBull ? CmdSpreadBull : CmdSpreadBear);
    // A stored gap outside the list is moved to its nearest end: 9 becomes 5 and entry 4, and text
    // that is no number counts as 0 and becomes 1.
    auto item = std::clamp(std::atoi(settings.GetPriceGapInfo()), 1, MostStrikes) - 1;
    m_gapBox.SetCurSel(item);
    m_gapBox.SetCurSelString(item);
}

int CSpreadBar::GetGap() const
{
    // With nothing selected the box answers -1, which gives a gap of 1.
    return std::max(m_gapBox.GetCurSel(), 0) + 1;
}

void CSpreadBar::OnKind(UINT)
{
    auto kind = GetSpreadKind(IsDlgButtonChecked(CmdSpreadCall), IsDlgButtonChecked(CmdSpreadBull));
    // Stores the new kind and compares it with the old in one step; a click on the button already
    // chosen ends here without a rebuild.
    if (std::exchange(m_pane.GetOptionData()->SpreadQuoteType, kind) == kind)
        return;
    m_pane.MarkChanged();
    m_pane.RebuildSpreads();
}

void CSpreadBar::OnGap()
{
    CString gap(FormatText("%d", GetGap()));
    if (gap == m_pane.GetOptionData()->GetPriceGapInfo())
        return;
    m_pane.GetOptionData()->SetPriceGapInfo(gap);
    m_pane.MarkChanged();
    m_pane.RebuildSpreads();
}
