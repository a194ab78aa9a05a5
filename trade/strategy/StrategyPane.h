#pragma once

#include "platform/toolkit/dialogs/Button.h"
#include "trade/strategy/RuleBase.h"

// One strategy in a gallery: its rule, its texts and picture, and the buttons "快選" and "比較". No window: the gallery
// paints it and is the parent of the buttons.
class CStrategyPane {
public:
    static constexpr CSize CellSize { 232, 243 }, PictureSize { 204, 153 };

    bool CreateRule(
        CRuntimeClass* rule, const CString& optionTarget, const CString& nearFutures, const CString& farFutures);
    bool CreateButtons(CWnd* view, UINT quickPickId, UINT compareId);
    // In the unscrolled coordinates of the view. True when a button has moved.
    bool SetPaneRect(const CRect& rect, int scrolledBy);
    void Draw(CDC& dc, const Picture& picture, CPoint offset) const;

    CRuleBase* GetRule() const { return m_rule.get(); }
    const CRect& GetPaneRect() const { return m_rect; }

    CString Name, Description;
    int IconIndex = -1;
    int Type = 0; // else a click anywhere starts its wizard, and it has no buttons

private:
    std::unique_ptr<CRuleBase> m_rule;
    CXTButton m_quickPick, m_compare;
    CRect m_rect;
};
