#pragma once

#include "platform/base/types.h"
#include "ui/table/RowView.h"

// The selected headline of a list, and which of them are in sight. Counted from the newest, which is 0 and at the top.
class NewsCursor {
public:
    void SetPageRows(int rows);
    void SetList(int count, int selected, int top); // another one; -1: none is selected

    bool Select(int index); // false: there is none
    bool Move(UINT key); // true: an arrow or page key
    bool Scroll(int code, int thumbPosition) { return m_view.Scroll(code, thumbPosition, m_view.GetPageRows()); }

    const RowView& GetView() const { return m_view; }
    int GetSelected() const { return m_selected; }
    int GetTop() const { return m_view.GetPosition(); }
    int GetCount() const { return m_view.GetRowCount(); }
    bool IsAtNewest() const { return m_selected == 0 && GetTop() == 0; }

private:
    void ShowSelected();

    RowView m_view;
    int m_selected = 0;
};
