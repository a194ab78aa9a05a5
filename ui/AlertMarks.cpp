/*
 * Keeps the alert marks of one window registered with the symbol alert manager and passes drawing
 * and mouse events on to it. Place swaps the registered set as a whole. Draw and the mouse
 * handlers ask AreShown at each call, so they stop at once when the manager or the display mode
 * rules marks out.
 */
#include "ui/AlertMarks.h"

#include "shell/IMainFrame.h"

bool AlertMarks::AreShown() const
{
    return GetIWVSymbolAlertMgr() && !IsMainFrameDispMode2(&m_window);
}

void AlertMarks::Place(SymbolAlertMarks marks)
{
    auto isSame = [](auto& one, auto& other) { return one.symbol == other.symbol && one.rect == other.rect; };
    // A layout with equal symbols and rectangles in the same order ends here, so nothing is
    // registered anew.
    if (std::ranges::equal(marks, m_marks, isSame))
        return;
    auto* alerts = GetIWVSymbolAlertMgr();
    auto* frame = GetMainFrameOf(&m_window);
    // m_marks keeps its old value here, so a later call with the same new marks tries again.
    if (!alerts || !frame)
        return;
    if (!m_marks.empty())
        alerts->Remove(m_window, {});
    m_marks = std::move(marks);
    if (!m_marks.empty())
        alerts->Register(m_window, m_marks, 0, frame->GetAlertInspector(), &m_toolTip);
}

void AlertMarks::Draw(CDC& dc) const
{
    if (AreShown() && !m_marks.empty())
        GetIWVSymbolAlertMgr()->Draw(m_window, &dc, m_marks);
}

void AlertMarks::OnMouse(CPoint point, bool isClick) const
{
    if (AreShown())
        GetIWVSymbolAlertMgr()->OnMouse(isClick, m_window, point);
}

void AlertMarks::OnMouseLeave() const
{
    if (AreShown())
        GetIWVSymbolAlertMgr()->OnMouseLeave(m_window);
}
