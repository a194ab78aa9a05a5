#include "pages/pane/PaneWnd.h"

// A pane that shows nothing; it is only made by its name.
class CWellChosePaneWnd : public CPaneWnd {
public:
    DECLARE_DYNCREATE(CWellChosePaneWnd)
};

IMPLEMENT_DYNCREATE(CWellChosePaneWnd, CPaneWnd)
