#pragma once

#include "platform/ctl/listbox.h"

struct CAppMenuItem;

// The firm's programs on this machine, each under its icon. For reading only.
class CAppMenuListBox : public CListBox {
public:
    void AddProgram(const CAppMenuItem& program); // before the list is shown

    void DrawItem(DRAWITEMSTRUCT* draw) override;

private:
    struct Row {
        HICON icon;
        std::vector<CString> lines;
    };

    void OnLButtonDown(UINT, CPoint) { }

    std::vector<Row> m_rows;

    DECLARE_MESSAGE_MAP()
};
