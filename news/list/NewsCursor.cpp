#include "news/list/NewsCursor.h"

#include "platform/afx.h"

void NewsCursor::SetPageRows(int rows)
{
    bool wasSeen = m_selected >= GetTop() && m_selected < GetTop() + m_view.GetPageRows();
    m_view.SetPageRows(rows);
    if (wasSeen)
        ShowSelected();
}

void NewsCursor::SetList(int count, int selected, int top)
{
    m_view.SetRowCount(count);
    m_view.ScrollTo(top);
    m_selected = selected;
}

bool NewsCursor::Select(int index)
{
    if (index < 0 || index >= GetCount())
        return false;
    m_selected = index;
    ShowSelected();
    return true;
}

bool NewsCursor::Move(UINT key)
{
    int page = std::max(m_view.GetPageRows(), 1);
    int step = key == VK_UP ? -1 : key == VK_DOWN ? 1 : key == VK_PRIOR ? -page : key == VK_NEXT ? page : 0;
    if (step == 0)
        return false;
    int target = std::clamp(m_selected + step, 0, std::max(GetCount() - 1, 0));
    if (key == VK_PRIOR || key == VK_NEXT)
        m_view.ScrollTo(target);
    Select(target);
    return true;
}

void NewsCursor::ShowSelected()
{
    int last = m_selected - std::max(m_view.GetPageRows(), 1) + 1;
    if (m_selected < GetTop())
        m_view.ScrollTo(m_selected);
    else if (last > GetTop())
        m_view.ScrollTo(last);
}
