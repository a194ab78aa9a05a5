#pragma once

#include "platform/ctl/seenplaces.h"
#include "platform/toolkit/barcontrols/ControlComboBox.h"

// What drops from a symbol box: ids with their names. The user makes it taller by its lower edge, and it stays so.
class CSymbolComboBoxList : public CXTPControlComboBoxList {
public:
    DECLARE_DYNCREATE(CSymbolComboBoxList)

    static constexpr const char* WidestId = "XXXXXXXXXXX.XX";

    BOOL CreateListBox() override;
    BOOL Popup(CXTPControlPopup* control, BOOL selectFirst = FALSE) override;
    int OnHookKeyDown(UINT key, LPARAM lParam) override;
    void SetHighlight(const CString& text) { m_highlight = text; } // drawn bold in the rows
    void NoteRows() { m_rows.Show(ListRows(), false); }

protected:
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnNcCalcSize(BOOL, RECT* rect);
    UINT OnNcHitTest(CPoint screen);
    void OnNcPaint();
    void OnNcLButtonUp(UINT hitTest, CPoint point);
    void OnSizing(UINT edge, RECT* rect);
    DECLARE_MESSAGE_MAP()

private:
    CString GetRow(int index) const;
    SeenPlaces::Places ListRows() const;
    void DrawRow(CDC& dc, CRect rect, const CString& row, bool isSelected);
    int GetMinimumHeight() const;

    CString m_highlight;
    bool m_isCrossed = false; // the marked row: the mouse has moved there
    SeenPlaces m_rows; // others may come under the mouse
};
