#pragma once

#include "platform/afx.h"

#include <climits>

// One control of a row. Its width always lies between its least and its greatest.
class CCtrlRowItem {
public:
    enum Alignment { Centre = 0, Left = 1, Right = 2 };

    CCtrlRowItem() = default;
    // As wide as the control is now, and fixed at that.
    CCtrlRowItem(const CWnd* parent, int id, bool isVisible = true, bool isEnabled = true, int alignment = Left);

    int GetId() const { return m_id; }
    bool IsVisible() const { return m_isVisible; }
    bool IsEnabled() const { return m_isEnabled; }
    void SetVisible(bool isVisible) { m_isVisible = isVisible; }
    void SetEnabled(bool isEnabled) { m_isEnabled = isEnabled; }

    const CRect& GetRect() const { return m_rect; }
    void SetRect(const CRect& rect);
    void SetWidth(int least);
    void SetMaxWidth(int greatest);

private:
    friend class CCtrlRowLayout;

    int m_id = 0;
    bool m_isVisible = false;
    bool m_isEnabled = false;
    CRect m_rect;
    int m_alignment = Centre;
    int m_minWidth = 0;
    int m_maxWidth = INT_MAX;
};

// Places a row of dialog controls in three groups, narrowing or widening them to fit.
class CCtrlRowLayout {
public:
    std::vector<CCtrlRowItem> items;
    int gap = 5; // at most, between controls and at the ends
    int margin = 1;

    CSize GetExtent(const CWnd* parent) const;
    int CountVisible() const;
    int GetGap(const CRect& area) const;
    // The height of the row. Nothing is moved when the controls can't be made to fit.
    int Arrange(const CRect& area, CWnd* parent);

private:
    int GetTotalWidth() const;
    bool FitWidths(int spare);
    std::vector<CCtrlRowItem*> GetGroup(int alignment, const CWnd& parent);
};

CCtrlRowItem FindRowItem(const std::vector<CCtrlRowLayout>& rows, int id); // an empty one when there is none
void UpdateRowItem(std::vector<CCtrlRowLayout>& rows, const CCtrlRowItem& item);
