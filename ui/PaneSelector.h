#pragma once

#include "libs/controls/ComboBoxes.h"

class CColorSet;
class CFontRef;

// A list to choose from at the head of a pane, in its font and colors. It tells the pane by CBN_SELENDOK.
class CPaneSelector : public CQOCustomizeComboBox {
public:
    BOOL Create(CWnd* pane, UINT id);
    void ApplyFont(CFontRef& font);
    void ApplyColors(const CColorSet& colors);

    void SetItems(std::vector<CString> items, int selected);
    const std::vector<CString>& GetItems() const { return m_items; }
    void Select(int index); // an open list keeps its mark

    void Place(const CRect& rect); // as high as its font asks for; empty: hidden
    CRect GetPlace() const; // in the pane; empty while hidden
    int GetClosedHeight() const;
    int GetWidthOfItems() const; // of the closed box

private:
    void FitDroppedWidth();

    std::vector<CString> m_items;
};
