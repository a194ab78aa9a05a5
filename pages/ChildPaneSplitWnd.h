#pragma once

#include "platform/afx.h"

// Base of the windows that a pane's splitter makes by their class. Paints nothing, and deletes itself.
class CChildPaneSplitWnd : public CWnd {
public:
    DECLARE_DYNCREATE(CChildPaneSplitWnd)

protected:
    void PostNcDestroy() override { DeleteSelf(); }
    void OnPaint() { CPaintDC validates(this); }

    DECLARE_MESSAGE_MAP()
};
