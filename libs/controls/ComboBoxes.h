#pragma once

#include "platform/ctl/combobox.h"

// A flat list to choose from, in the colors of a pane.
class CQOCustomizeComboBox : public CComboBox {
public:
    DECLARE_DYNCREATE(CQOCustomizeComboBox)

    void SetCurSelString(int index); // what shows while the list is closed; -1: nothing
    void SetComboBackClr(COLORREF color) { SetColor(m_back, color); }
    void SetComboForeClr(COLORREF color) { SetColor(m_text, color); }
    void SetComboBorderClr(COLORREF color) { SetColor(m_border, color); }
    // A new choice goes to the owner, not to the parent.
    void SetNotifyToOwner(BOOL notify) { m_tellsOwner = notify; }
    void Printing(CDC* dc, int offset = 0);

    void DrawItem(DRAWITEMSTRUCT* draw) override;
    void MeasureItem(MEASUREITEMSTRUCT* measure) override;

protected:
    void OnPaint();
    LRESULT OnPrintClient(WPARAM wParam, LPARAM lParam);
    BOOL OnSelChange();
    DECLARE_MESSAGE_MAP()

private:
    void SetColor(COLORREF& which, COLORREF color);
    void Draw(CDC& dc, CRect rect);

    CString m_shown;
    COLORREF m_back = RGB(255, 255, 255);
    COLORREF m_text = RGB(0, 0, 0);
    COLORREF m_border = RGB(160, 160, 160);
    BOOL m_tellsOwner = FALSE;
    bool m_isTelling = false;
};

// Rows whose texts are drawn as lines.
class CQoLineComboBox : public CComboBox {
public:
    void DrawItem(DRAWITEMSTRUCT* draw) override;
    void MeasureItem(MEASUREITEMSTRUCT* measure) override;

protected:
    void PreSubclassWindow() override;
    virtual void DrawLine(CDC& dc, const CRect& rect, int value) = 0;
};

// The texts "1" to "5" are widths.
class CQoLineWidthComboBox : public CQoLineComboBox {
public:
    DECLARE_DYNCREATE(CQoLineWidthComboBox)

protected:
    void DrawLine(CDC& dc, const CRect& rect, int value) override;
};

// The texts "0" to "4" are pen styles.
class CQoLineStyleComboBox : public CQoLineComboBox {
public:
    DECLARE_DYNCREATE(CQoLineStyleComboBox)

protected:
    void DrawLine(CDC& dc, const CRect& rect, int value) override;
};
