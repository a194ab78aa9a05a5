#pragma once

#include "platform/ctl/edit.h"

// A field for a number. It takes no letters that are typed; a text that is no number stays for its owner to refuse.
class CUIEditBox : public CEdit {
public:
    DECLARE_DYNCREATE(CUIEditBox)

private:
    void PreSubclassWindow() override { ModifyStyle(0, ES_DECIMAL); }

    void OnChar(UINT character, UINT repeat, UINT flags);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnContextMenu(CWnd*, CPoint) { }
    LRESULT OnPrint(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()
};
