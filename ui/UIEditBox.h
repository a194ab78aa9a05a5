#pragma once

#include "platform/ctl/edit.h"

#include <string>

// A field for a decimal number. Only typing is held to that: a pasted text comes in as it is.
class CUIEditBox : public CEdit {
public:
    DECLARE_DYNCREATE(CUIEditBox)

    void SetRefusedChars(std::u32string characters) { m_refused = std::move(characters); }

private:
    void PreSubclassWindow() override { ModifyStyle(0, ES_DECIMAL); }
    bool Takes(char32_t character) const;

    void OnChar(UINT character, UINT repeat, UINT flags);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnContextMenu(CWnd*, CPoint) { }
    LRESULT OnPrint(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

    std::u32string m_refused;
};
