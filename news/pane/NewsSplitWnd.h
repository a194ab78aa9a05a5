#pragma once

#include "pages/pane/PaneSplitWnd.h"

class CNewsDetailWnd;
class CNewsPaneWnd;
class CNewsTitleWnd;

// The headlines of a news pane and the text below them, with a bar to drag between them.
class CNewsSplitWnd : public CPaneSplitWnd {
public:
    explicit CNewsSplitWnd(CNewsPaneWnd& pane)
        : m_pane(pane)
    {
    }

    // Keeps the parts that are there already. False: one of them can't be made.
    bool ShowParts(bool hasTitles, bool hasText);
    CNewsTitleWnd* GetTitles() const; // null while it isn't shown
    CNewsDetailWnd* GetText() const;
    void UpdateColors();

protected:
    void OnAction(int action) override;
    int GetDragLimit() const override;

private:
    CPaneLayout GetLayout(bool hasTitles, bool hasText) const;

    CNewsPaneWnd& m_pane;
};
