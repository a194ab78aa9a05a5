/*
 * Makes the rule of one gallery cell, places its two buttons and paints the rest of the cell
 * around them. SetPaneRect stores the cell's rectangle, which Draw later shifts by its own offset,
 * so it has to be called before painting. The buttons are child windows of the view and are moved
 * by the scroll position instead.
 */
#include "trade/strategy/StrategyPane.h"

#include "libs/controls/Pictures.h"
#include "libs/text/Texts.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/win/adapt.h"

namespace {

constexpr UINT CompareText = 38978;
constexpr CSize ButtonSize { 46, 22 };
constexpr int ButtonStep = 50, StrategyMargin = 8, BorderGap = 2;

// Compares in the parent's client coordinates and leaves a button that is already there alone, so
// the result says whether anything moved.
bool Place(CXTButton& button, const CRect& rect)
{
    CRect now;
    button.GetWindowRect(&now);
    button.GetParent()->ScreenToClient(&now);
    if (now == rect)
        return false;
    button.MoveWindow(rect);
    return true;
}

}

bool CStrategyPane::CreateRule(
    CRuntimeClass* rule, const CString& optionTarget, const CString& nearFutures, const CString& farFutures)
{
    // The check of the class makes the cast below valid. A null or foreign class empties m_rule,
    // and the caller gets false.
    auto* made = rule && rule->IsDerivedFrom(RUNTIME_CLASS(CRuleBase)) ? rule->CreateObject() : nullptr;
    m_rule.reset(static_cast<CRuleBase*>(made));
    if (m_rule)
        m_rule->SetSymbols(optionTarget, nearFutures, farFutures);
    return m_rule != nullptr;
}

bool CStrategyPane::CreateButtons(CWnd* view, UINT quickPickId, UINT compareId)
{
    auto create = [&](CXTButton& button, UINT textId, UINT id) {
        if (!button.Create(GetString(textId), WS_CHILD | WS_VISIBLE | BS_NOTIFY, CRect({}, ButtonSize), view, id))
            return false;
        button.SetFont(XTPPaintManager()->GetRegularFont());
        return true;
    };
    return create(m_quickPick, texts::QuickPick, quickPickId) && create(m_compare, CompareText, compareId);
}

bool CStrategyPane::SetPaneRect(const CRect& rect, int scrolledBy)
{
    m_rect = rect;
    // A cell without buttons still needs its rectangle for painting, which is why that is stored
    // first.
    if (!m_quickPick.m_hWnd || !m_compare.m_hWnd)
        return false;
    // Top left corner of the right button. A cell of 232 by 243 at the origin, not scrolled, gives
    // (178, 213); the other button starts 50 further left, which leaves a gap of 4.
    auto corner = rect.BottomRight() - CSize(StrategyMargin, StrategyMargin + scrolledBy) - ButtonSize;
    bool hasMoved = Place(m_quickPick, { corner, ButtonSize });
    // Place stands before `||` so that the second button is moved even when the first one has.
    return Place(m_compare, { corner - CSize(ButtonStep, 0), ButtonSize }) || hasMoved;
}

void CStrategyPane::Draw(CDC& dc, const Picture& picture, CPoint offset) const
{
    auto border = theme::Adapt(theme::Border);
    auto rect = m_rect;
    rect.OffsetRect(offset);
    rect.DeflateRect(BorderGap, BorderGap);
    dc.FillSolidRect(rect, theme::Adapt(theme::Field));
    dc.Draw3dRect(rect, border, border);
    rect.DeflateRect(StrategyMargin - BorderGap, StrategyMargin - BorderGap);

    dc.SetBkMode(TRANSPARENT);
    auto* regular = XTPPaintManager()->GetRegularFont();
    auto write = [&](const CString& text, int top, COLORREF color) {
        dc.SetTextColor(color);
        dc.DrawText(text, CRect(rect.left, rect.top + top, rect.right, rect.bottom),
            DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
    };
    CContextObjHandler selected(&dc, regular);
    write(Description, 22, theme::Adapt(theme::DimText));
    LOGFONT bold {};
    regular->GetLogFont(&bold);
    bold.lfHeight = 16;
    bold.lfWeight = 600;
    CFont title;
    title.CreateFontIndirect(&bold);
    {
        CContextObjHandler titleSelected(&dc, &title);
        write(Name, 0, theme::Adapt(theme::Text));
    }
    // Leaves exactly PictureSize inside: a cell of 232 by 243 is 216 by 227 within its margins,
    // the frame 208 by 157, and 2 pixels on each side make it 204 by 153. The 26 below hold the
    // buttons, 22 high, and a gap of 4.
    CRect frame(rect.left + 4, rect.top + 44, rect.right - 4, rect.bottom - 26);
    dc.Draw3dRect(frame, border, border);
    PaintPicture(dc, frame.TopLeft() + CSize(2, 2), picture);
}
