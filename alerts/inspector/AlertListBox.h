#pragma once

#include "platform/ctl/listbox.h"

class CFontRef;

struct AlertColumns {
    CRect number, time, condition, source; // client coordinates of the inspector; rows take left and right of them
};

// The rows of the alert inspector. They are for reading only.
class CAlertListBox : public CListBox {
public:
    struct Row {
        CString number, time, condition, source;
    };

    void SetRows(std::vector<Row> rows);
    const std::vector<Row>& GetRows() const { return m_rows; }
    void SetColumns(const AlertColumns& columns) { m_columns = columns; }

    void DrawItem(DRAWITEMSTRUCT* draw) override;

private:
    void OnLButtonDown(UINT, CPoint) { }

    std::vector<Row> m_rows;
    AlertColumns m_columns;

    DECLARE_MESSAGE_MAP()
};
